/**
 * Reads a request's JSON once its guard has let the caller in, up to the length that the route needs. A few megabytes
 * of brackets would hold up every shop for seconds and fill the memory, so they are counted before anything is made of them.
 */
import express, { type Request, type Response } from "express";
import { parseInPieces, TooLongText, TooManyParts } from "../../db/longJson.ts";
import { letOthersIn } from "../../db/longWork.ts";
import { Refusal, type Route, refuse } from "./route.ts";

declare module "express-serve-static-core" {
  interface Request {
    /** The JSON body exactly as it was sent; webhook signatures are computed over it. */
    rawBody?: string;
    /** Its length in bytes. */
    rawLength?: number;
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

export async function readBody(
  request: Request,
  response: Response,
  { guard, largestBody, longestText = picture }: Route,
): Promise<Record<string, unknown>> {
  const limit = largestBody ?? (guard === "public" ? fromAnyone : usual);
  const sent = await receive(request, response, limit);
  if (!sent?.length) return {};
  request.rawLength = sent.length;
  // Turned into text only when somebody asks: a restaurant's books pass here all day and nobody does.
  Object.defineProperty(request, "rawBody", { configurable: true, get: () => sent.toString("utf8") });
  if (sent.length > usual) await letOthersIn();
  try {
    const body = await parseInPieces(sent, { ...mostParts, text: longestText });
    if (typeof body === "object" && body !== null) return body as Record<string, unknown>;
  } catch (error) {
    if (error instanceof TooLongText) throw tooLarge("One text of the request", longestText);
    if (error instanceof TooManyParts) {
      refuse(400, "INVALID_REQUEST", "The request holds more parts than this server reads at once.");
    }
  }
  return refuse(400, "INVALID_REQUEST", "The request body is not valid JSON.");
}

/** Beyond any book: a year of a busy restaurant has 250,000 records in 12 MB, four levels deep. */
const mostParts = { depth: 60, records: 300_000, fields: 2_000_000 };

/** The bytes of a request that brings JSON. */
function receive(request: Request, response: Response, limit: number): Promise<Buffer | undefined> {
  const read = express.raw({ limit, type: "application/json" });
  return new Promise((resolve, reject) => {
    read(request, response, (error?: unknown) => {
      if (error) reject(toRefusal(error, limit));
      else resolve(Buffer.isBuffer(request.body) ? request.body : undefined);
    });
  });
}

function toRefusal(error: unknown, limit: number): unknown {
  const { status, type } = error as { status?: number; type?: string };
  if (status === 413) return tooLarge("The request", limit);
  if (!type || !status || status >= 500) return error;
  return new Refusal(status, "INVALID_REQUEST", "The request body is not valid JSON.");
}

function tooLarge(what: string, limit: number): Refusal {
  const size = limit < 1024 * kilobyte ? `${limit / kilobyte} KB` : `${limit / kilobyte / 1024} MB`;
  return new Refusal(413, "PAYLOAD_TOO_LARGE", `${what} is larger than ${size}.`);
}
