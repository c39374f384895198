/**
 * How engines say no. An expected refusal is a value with a sentence that a cashier understands and a code that a program
 * can test; whatever an operation answers for a success stays its own.
 */
export interface Refusal<Code extends string = string> {
  success: false;
  errorCode: Code;
  error: string;
  /** The same sentence: some callers look for it under this name. */
  message: string;
}

export const refused = <Code extends string>(errorCode: Code, sentence: string): Refusal<Code> => ({
  success: false,
  errorCode,
  error: sentence,
  message: sentence,
});

/** Where a program outside knows the answer without a code. */
export const declined = (sentence: string) => ({ success: false, error: sentence }) as const;

/** Thrown by operations that answer with a record and not with an outcome. Screens show only its sentence. */
export class Refused extends Error {
  constructor(
    readonly code: string,
    sentence: string,
  ) {
    super(sentence);
  }
}

/** What a person reads of a failure: the sentence of a refusal, and of anything that nobody expected only `otherwise`. */
export function sentenceOf(failure: unknown, otherwise = "That did not work. Please try again."): string {
  if (failure instanceof Refused && failure.message) return failure.message;
  console.error(failure);
  return otherwise;
}
