/** Tells database failures apart. Their own texts hold statements and values, so nobody outside may read them. */
import { DrizzleQueryError } from "drizzle-orm/errors";

function codeOf(error: unknown): string {
  for (let current = error; current instanceof Error; current = current.cause) {
    const code = (current as NodeJS.ErrnoException).code;
    if (code) return code;
    if (current instanceof AggregateError) return codeOf(current.errors[0]);
  }
  return "";
}

/** No answer from the server, or one that it is starting, stopping or full. */
const unreachable = /^(ECONN\w+|ENOTFOUND|EAI_AGAIN|ETIMEDOUT|EHOSTUNREACH|ENETUNREACH|EPIPE|08\w{3}|57P\d\d|53300)$/;
const brokenConnection = /timeout exceeded when trying to connect|connection terminated|not queryable|is closed/i;

export function isUnreachable(error: unknown): boolean {
  if (unreachable.test(codeOf(error))) return true;
  const cause = error instanceof Error && error.cause instanceof Error ? error.cause : error;
  return cause instanceof Error && brokenConnection.test(cause.message);
}

export const isDatabaseError = (error: unknown): boolean =>
  error instanceof DrizzleQueryError || /^[0-9A-Z]{5}$/.test(codeOf(error));

/** Another row holds this value already; `constraint` names the index that said so. */
export function isTaken(error: unknown, constraint?: string): boolean {
  if (codeOf(error) !== "23505") return false;
  return !constraint || JSON.stringify(error, Object.getOwnPropertyNames(error)).includes(constraint);
}
