import { type Refusal, refused } from "../../shared/refused.ts";

/** These engines put the code before the sentence: "VALIDATION_FAILED: Rule name is required." */
export const failed = (sentence: string): Refusal =>
  refused(/^[A-Z_]+(?=:)/.exec(sentence)?.[0] ?? "REFUSED", sentence);
