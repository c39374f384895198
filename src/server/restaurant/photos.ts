/**
 * The books keep a photo as text (a data URL). Guests get it from an address of its own, which changes with the photo:
 * the menu arrives at once, and a phone fetches each photo that it shows, and only once.
 */
import { createHash } from "node:crypto";

export interface Photo {
  type: string;
  bytes: Buffer;
}

const photoText = /^data:(image\/(?:jpeg|jpg|png|webp|gif|avif|svg\+xml))(?:;charset=[\w-]+)?(;base64)?,/i;

/** A photo that is no data URL has an address already; text of any other kind is no photo. */
export function photoAddress(tenantId: string, name: string, stored: string | null | undefined): string | undefined {
  if (!stored || !/^data:/i.test(stored)) return stored || undefined;
  if (!photoText.test(stored)) return undefined;
  return `/api/public/photo/${encodeURIComponent(tenantId)}/${encodeURIComponent(name)}/${photoVersion(stored)}`;
}

export const photoVersion = (stored: string): string =>
  createHash("sha1").update(stored).digest("base64url").slice(0, 12);

export function readPhoto(stored: string | null | undefined): Photo | undefined {
  const [start, type, isBase64] = photoText.exec(stored ?? "") ?? [];
  if (!stored || !start || !type) return undefined;
  const text = stored.slice(start.length);
  try {
    return { type, bytes: isBase64 ? Buffer.from(text, "base64") : Buffer.from(decodeURIComponent(text)) };
  } catch {
    return undefined;
  }
}
