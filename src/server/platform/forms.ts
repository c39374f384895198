/** Forms that anybody may send: only texts count, and each is cut to what somebody will read. */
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
