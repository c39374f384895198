/** How failures are answered: `{error, message}` unless a route says otherwise, never a stack, a statement or a path of this machine. */
import type { ErrorRequestHandler, Request, Response } from "express";
import { diskFull, isDatabaseError, isOutOfRoom, isUnreachable, reportOf } from "../../db/failures.ts";
import { Refusal, type Route } from "./route.ts";

export function answerFailure(
  error: unknown,
  request: Request,
  response: Response,
  route: Partial<Pick<Route, "failureCode" | "refusedWith" | "errorIsSentence">> = {},
): void {
  const { failureCode = "SERVER_ERROR", refusedWith, errorIsSentence } = route;
  const { status, code, message, extra } = error instanceof Refusal ? error : describe(error, failureCode);
  if (status >= 500 && !(error instanceof Refusal)) log(error, request);
  if (response.headersSent) {
    // Half an answer is on its way; closing the connection is the only way to say that it is not whole.
    response.destroy();
    return;
  }
  response
    .status(status)
    .json(errorIsSentence ? { success: false, error: message } : { error: code, message, ...refusedWith, ...extra });
}

const tryAgain = "The server could not complete this. Please try again.";
const refused = "The database refused this change. Nothing was saved.";

function describe(error: unknown, failureCode: string): Refusal {
  if (isUnreachable(error)) {
    return new Refusal(503, "DB_UNAVAILABLE", "The database cannot be reached right now. Please try again shortly.");
  }
  if (isDatabaseError(error)) {
    const { code } = reportOf(error);
    // A zero character or half an emoji, from a broken scanner or a file: JSON can carry it, the database cannot.
    if (code === "22021" || code === "22P05" || code === "22P02") {
      return new Refusal(400, "VALIDATION_ERROR", "A text holds a character that cannot be saved.");
    }
    return new Refusal(500, failureCode, isOutOfRoom(error) ? diskFull : refused);
  }
  // A failing file or connection names paths and addresses of this machine.
  const isSystemError = error instanceof Error && "syscall" in error;
  const message = error instanceof Error && !isSystemError && !isOfLanguage(error) ? error.message : "";
  const isDiskFull = (error as NodeJS.ErrnoException)?.code === "ENOSPC";
  return new Refusal(500, failureCode, message || (isDiskFull ? diskFull : tryAgain));
}

/** "fetch failed" or "x is not a function" helps whoever reads the log, and nobody at a counter. */
export const isOfLanguage = (error: Error): boolean =>
  [TypeError, RangeError, ReferenceError, SyntaxError, URIError].some((kind) => error instanceof kind);

function log(error: unknown, request: Request): void {
  // The text of a failed statement holds its values; the database's own report does not.
  const text = isDatabaseError(error) ? reportOf(error).message : ((error as Error)?.stack ?? String(error));
  console.error(
    `[HTTP] ${request.method} ${request.path} failed for ${request.get("x-tenant-id") ?? "no shop"}:`,
    text,
  );
}

/** For what fails before a route runs: a body that is too large or no JSON, an address that cannot be decoded. */
export const lastErrorHandler: ErrorRequestHandler = (error, request, response, _next) => {
  const status = Number(error?.status);
  if (status >= 400 && status < 500) {
    return answerFailure(new Refusal(status, "INVALID_REQUEST", "The request cannot be read."), request, response);
  }
  answerFailure(error, request, response);
};
