import { expect, test } from "vitest";
import { answerForPhone } from "./phoneStyles.ts";

const holds = "(min-width: 0px)";
const fails = "(max-width: 0px)";

test.each([
  ["(max-width: 599.98px)", holds],
  ["(max-width: 37.49em), (min-width: 62em) and (max-width: 74.99em)", `${holds}, ${fails} and ${holds}`],
  ["(width >= 600px)", fails],
  ["(width <= 37.49rem)", holds],
  ["screen and (max-height: 47.99em) and (min-width: 64em)", `screen and ${fails} and ${fails}`],
  ["print", "print"],
  ["(prefers-reduced-motion: reduce)", "(prefers-reduced-motion: reduce)"],
])("a phone of 390 × 844 answers %s", (query, answer) => expect(answerForPhone(query)).toBe(answer));
