/** The server is there and no longer has this page's code. */
export class OutdatedPage extends Error {}

const pauseMs = 500;

/**
 * Fetches a part of the page that is loaded late. One lost answer of a thin line or a busy server costs nobody their tap:
 * unless there is no network at all, it is asked for again. A counter stays open for weeks, and the files of earlier
 * versions go one day: then only a reload brings the new ones, and it would be wrong to blame the network.
 */
export async function fetchCode<Code>(load: () => Promise<Code>): Promise<Code> {
  try {
    return await load();
  } catch (error) {
    const server = await lookForServer();
    if (server === "away") throw error;
    const again = () => new Promise((done) => setTimeout(done, pauseMs)).then(load);
    return load()
      .catch(again)
      .catch(() => {
        if (server === "busy") throw error;
        throw new OutdatedPage("The server no longer has this page's code.", { cause: error });
      });
  }
}

async function lookForServer(): Promise<"there" | "busy" | "away"> {
  try {
    const { ok } = await fetch("/", { method: "HEAD", cache: "no-store", signal: AbortSignal.timeout(4000) });
    return ok ? "there" : "away";
  } catch (error) {
    return /^(Timeout|Abort)Error$/.test((error as Error).name) ? "busy" : "away";
  }
}
