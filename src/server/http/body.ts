/**
 * Reads a request's JSON once its guard has let the caller in, up to the length that the route needs. A few megabytes
 * of brackets would hold up every shop for seconds and fill the memory, so they are counted before anything is made of them.
 */
import express, { type Request, type Response } from "express";
import { Refusal, type Route } from "./route.ts";

declare module "express-serve-static-core" {
  interface Request {
    /** The JSON body exactly as it was sent; webhook signatures are computed over it. */
    rawBody?: string;
  }
}

const kilobyte = 1024;
/** A form without pictures. */
const usual = 256 * kilobyte;
/** From people whom nobody knows. */
const fromAnyone = 64 * kilobyte;

/** For routes that take pictures, or a shop's whole books. */
export const picture = 4096 * kilobyte;
export const wholeBooks = 12 * 1024 * kilobyte;

export function readBody(request: Request, response: Response, route: Route): Promise<Record<string, unknown>> {
  const limit = route.largestBody ?? (route.guard === "public" ? fromAnyone : usual);
  const read = express.json({ limit, verify: look });
  return new Promise((resolve, reject) => {
    read(request, response, (error?: unknown) => {
      if (error) reject(toRefusal(error, limit));
      else resolve((request.body ?? {}) as Record<string, unknown>);
    });
  });
}

function toRefusal(error: unknown, limit: number): unknown {
  const { status, type } = error as { status?: number; type?: string };
  if (status === 413) {
    const size = limit < 1024 * kilobyte ? `${limit / kilobyte} KB` : `${limit / kilobyte / 1024} MB`;
    return new Refusal(413, "PAYLOAD_TOO_LARGE", `The request is larger than ${size}.`);
  }
  if (type === "entity.verify.failed") {
    return new Refusal(400, "INVALID_REQUEST", "The request holds more parts than this server reads at once.");
  }
  if (!type || !status || status >= 500) return error;
  return new Refusal(status, "INVALID_REQUEST", "The request body is not valid JSON.");
}

/** Beyond any book: a year of a busy restaurant has 250,000 records in 12 MB, four levels deep. */
const deepest = 60;
const mostRecords = 300_000;
const mostFields = 2_000_000;

function look(request: object, _response: unknown, sent: Buffer): void {
  // Turned into text only when somebody asks: a restaurant's books pass here all day and nobody does.
  Object.defineProperty(request as Request, "rawBody", { configurable: true, get: () => sent.toString("utf8") });
  let depth = 0;
  let records = 0;
  let fields = 0;
  for (let at = 0; at < sent.length; at++) {
    const sign = sent[at];
    if (sign === quote) at = endOfText(sent, at);
    else if (sign === comma) fields++;
    else if (sign === openBrace || sign === openBracket) {
      records++;
      if (++depth > deepest) throw new Error("Too deep.");
    } else if (sign === closeBrace || sign === closeBracket) depth--;
  }
  if (records > mostRecords || fields > mostFields) throw new Error("Too many.");
}

const [quote, backslash, comma, openBrace, closeBrace, openBracket, closeBracket] = Buffer.from('"\\,{}[]');

function endOfText(sent: Buffer, start: number): number {
  for (let at = start + 1; ; at++) {
    at = sent.indexOf(quote!, at);
    if (at < 0) return sent.length;
    let escapes = 0;
    while (sent[at - 1 - escapes] === backslash) escapes++;
    if (escapes % 2 === 0) return at;
  }
}
