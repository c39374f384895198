/** Work under one key waits for the work before it; work under other keys does not. */
export function takingTurns(): <T>(key: string, work: () => Promise<T>) => Promise<T> {
  const last = new Map<string, Promise<unknown>>();
  return (key, work) => {
    const turn = (last.get(key) ?? Promise.resolve()).then(work, work);
    last.set(key, turn);
    const leave = () => last.get(key) === turn && last.delete(key);
    turn.then(leave, leave);
    return turn;
  };
}

/** Under one key so many are inside at once, and the others wait; the answer is how one leaves. */
export function placesFor(atOnce: number): (key: string) => Promise<() => void> {
  const inside = new Map<string, { running: number; waiting: (() => void)[] }>();
  return async (key) => {
    const gate = inside.get(key) ?? { running: 0, waiting: [] };
    inside.set(key, gate);
    if (gate.running < atOnce) gate.running++;
    else await new Promise<void>((resolve) => gate.waiting.push(resolve));
    return () => {
      const next = gate.waiting.shift();
      if (next) next();
      else if (--gate.running === 0) inside.delete(key);
    };
  };
}
