import { groupIndian } from "./money.ts";

/** "1 bill", "2 bills", "1 dish", "2 dishes" */
export const countOf = (count: number, one: string, many = `${one}s`): string =>
  `${groupIndian(count, "upToThree")} ${count === 1 ? one : many}`;
