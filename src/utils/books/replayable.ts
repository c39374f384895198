/** A second press, or a repeated request, must not book money again: it gets the first answer once more. */

interface Answer {
  success: boolean;
}

/** Where the first answers are kept, such as a field of the book that the operation changes. */
export interface KnownAnswers<Result> {
  find(key: string): Result | undefined;
  keep(key: string, result: Result): void;
}

/** Only a success is kept: after a refusal the same key may try again. Without a key each call is a new one. */
export function replayable<Result extends Answer>(
  key: string | undefined,
  answers: KnownAnswers<Result>,
  act: () => Result,
): Result & { isIdempotentReplay?: boolean } {
  const known = key ? answers.find(key) : undefined;
  if (known) return { ...known, isIdempotentReplay: true };
  const result = act();
  if (key && result.success) answers.keep(key, result);
  return result;
}
