/** For tests: the same throws for the same seed, which a failing test prints. */
export function diceOf(seed: number) {
  let state = seed;
  const roll = () => {
    state = (state + 0x6d2b79f5) | 0;
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state);
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed;
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const upTo = (most: number) => Math.floor(roll() * (most + 1));
  return { upTo, pick: <T>(list: readonly T[]): T | undefined => list[upTo(list.length - 1)] };
}

/** New histories at every run; `SEED=123` begins with those of a failed one, `SEEDS=1000` plays a thousand. */
export function seedsOf(usualCount: number): number[] {
  const first = Number(process.env.SEED) || Date.now() % 1_000_000;
  return Array.from({ length: Number(process.env.SEEDS) || usualCount }, (_, at) => first + at);
}
