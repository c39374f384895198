/**
 * How often one caller may ask. A shop's tills, waiters and guests sit behind one router, so each signed-in device
 * and each guest table counts for itself, and so does each photo of a menu; the ceiling stops whoever invents tokens
 * and tables. Devices that are really signed in have a ceiling of their own, or a guest's phone could stop the tills.
 */
import type { Request, RequestHandler } from "express";
import { SecurityHardeningEngine } from "../../utils/securityHardeningEngine.ts";
import { extractBearerToken, hashSessionToken } from "../accounts/secrets.ts";
import { countedAddress } from "./clientAddress.ts";

const windowMs = 60_000;
const perCaller = 120;
/** The phones of everybody at a long table, each of which asks every five seconds. */
const perTable = 600;
const perAddress = 3_000;

export const limitRate: RequestHandler = (request, response, next) => {
  const address = countedAddress(request);
  const token = extractBearerToken(request);
  const device = token && hashSessionToken(token);
  const crowd = signedIn.has(device) ? "devices" : "all";
  const all = SecurityHardeningEngine.checkRateLimit(`${crowd}_${address}`, perAddress, windowMs);
  // Beyond the ceiling nothing more is noted: invented tokens would push the ceiling's own count out of the table.
  const [caller, most] = device ? [`session_${device}`, perCaller] : strangerAt(address, request);
  const verdict = all.allowed ? SecurityHardeningEngine.checkRateLimit(caller, most, windowMs) : all;
  const retryAfterSeconds = Math.ceil(verdict.resetMs / 1000);
  response.set({
    "X-RateLimit-Limit": String(most),
    "X-RateLimit-Remaining": String(verdict.remaining),
    "X-RateLimit-Reset": String(retryAfterSeconds),
  });
  if (verdict.allowed) return next();
  response.status(429).json({
    error: "RATE_LIMIT_EXCEEDED",
    message: "Too many requests. Please slow down and try again shortly.",
    retryAfterSeconds,
  });
};

function strangerAt(address: string, { path }: Request): [caller: string, most: number] {
  const table = /^\/public\/(?:menu|order|photo)\/([^/]+\/[^/]+)/.exec(path)?.[1];
  return table ? [`table_${address}_${table.toLowerCase()}`, perTable] : [`ip_${address}`, perCaller];
}

/** By the hash of their token, the one that asked last at the end. */
const signedIn = new Set<string>();
const mostDevices = 50_000;

/** Told of each session that was found to be one. */
export function noteSignedIn(tokenHash: string): void {
  signedIn.delete(tokenHash);
  signedIn.add(tokenHash);
  if (signedIn.size > mostDevices) signedIn.delete(signedIn.keys().next().value!);
}
