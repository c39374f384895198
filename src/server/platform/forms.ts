/** Forms that anybody may send: only texts count, and each is cut to what somebody will read. */
import { isAllowedAgain } from "../accounts/guessing.ts";
import { countedAddress } from "../http/clientAddress.ts";
import { type Call, refuse } from "../http/route.ts";

const fieldLength = 250;
export const notesLength = 2_000;
const largestPayload = 20 * 1024;

export const cutText = (value: unknown, length = fieldLength): string =>
  typeof value === "string" || typeof value === "number" ? String(value).trim().slice(0, length).trimEnd() : "";

/** The first of the fields that holds something. */
export function firstCut(form: Record<string, unknown>, ...fields: string[]): string {
  return fields.map((field) => cutText(form[field])).find(Boolean) ?? "";
}

/** Kept to look things up later; what is larger was no form. */
export const keptPayload = (payload: unknown): unknown =>
  Buffer.byteLength(JSON.stringify(payload ?? {})) <= largestPayload ? (payload ?? {}) : { isTooLarge: true };

const hourMs = 60 * 60_000;
/** Far more than people write, and far less than a program would fill the disk with. */
const formsPerHour = 40;

export async function limitForms(form: string, request: Call["request"]): Promise<void> {
  if (await isAllowedAgain(`${form} ${countedAddress(request)}`, formsPerHour, hourMs)) return;
  refuse(429, "RATE_LIMIT_EXCEEDED", "Too many messages came from here. Please try again in an hour.");
}
