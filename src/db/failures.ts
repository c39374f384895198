/** Tells database failures apart. Their own texts hold statements and values, so nobody outside may read them. */
import { DrizzleQueryError } from "drizzle-orm/errors";

/** No connection could be had from the pool. */
export class DatabaseUnreachable extends Error {}

/** A failed statement, a failed connection, or what the database itself reported. */
export const isDatabaseError = (error: unknown): error is Error =>
  error instanceof DrizzleQueryError ||
  error instanceof DatabaseUnreachable ||
  (error instanceof Error && "severity" in error);

/** The database's own report, without the statement that it answers. */
export const reportOf = (error: unknown): { code?: string; constraint?: string; message?: string } =>
  (error instanceof DrizzleQueryError && error.cause) || (error as Error);

// Whoever logs a failed statement would log its values, too: a shop's books, or the keys of its WhatsApp.
Object.defineProperty(DrizzleQueryError.prototype, Symbol.for("nodejs.util.inspect.custom"), {
  // Tests load this module anew beside the same class.
  configurable: true,
  value(this: DrizzleQueryError) {
    return this.cause?.stack ?? "A statement failed.";
  },
});

/** No answer from the server, or one that it is starting, stopping or full. */
const awayCodes = /^(E[A-Z_]{3,}|08\w{3}|57P\d\d|53300)$/;
const awayTexts = /timeout exceeded when trying to connect|connection terminated|not queryable|PGlite is clos/i;

export function isUnreachable(error: unknown): boolean {
  if (!isDatabaseError(error)) return false;
  const report = reportOf(error);
  if (report instanceof DatabaseUnreachable) return true;
  const { code, message } = report;
  return awayCodes.test(code ?? "") || awayTexts.test(message ?? "");
}

export const diskFull = "The server's disk is full. Make room on it, then try again.";
export const isOutOfRoom = (error: unknown): boolean => reportOf(error).code === "53100";

/** Another row holds this value already; `constraint` names the index that said so. */
export function isTaken(error: unknown, constraint?: string): boolean {
  const report = reportOf(error);
  return report?.code === "23505" && (!constraint || report.constraint === constraint);
}
