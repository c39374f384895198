/** Long work on the page goes in short stretches, so that whoever sells at the counter never waits for it. */

const stretchMs = 12;

/** Told how far the work has come, from 0 to 1. */
export type OnProgress = (share: number) => void;

/** Answers a function to await often: mostly it returns at once, now and then it lets the page do something else. */
export function breather(): () => Promise<void> | undefined {
  let since = performance.now();
  return () => {
    if (performance.now() - since < stretchMs) return undefined;
    return rest().then(() => {
      since = performance.now();
    });
  };
}

/** A timer would wait a whole second in a window that nobody looks at. */
const rest = (): Promise<void> =>
  new Promise((resume) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resume();
    };
    port2.postMessage(null);
  });
