import { nowIso } from "../../shared/clock.ts";
import { Refused } from "../../shared/refused.ts";
import { SESSION_TOKEN_KEY } from "../../utils/apiClient.ts";
import {
  AUTH_SESSION_CACHE_KEY,
  AUTH_TOKEN_STORAGE_KEY,
  RESTAURANT_RESET_TOKENS_KEY,
  RESTAURANT_SESSION_KEY,
} from "../../utils/authSession.ts";
import { whenBooksOpen } from "../../utils/documents/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";

export interface LocalStorageExport {
  exportedAt: string;
  keyCount: number;
  /** The stored text of every exported key. */
  entries: Record<string, string>;
}

const ownPrefixes = ["quenvo", "dukan", "xq_", "zr_", "tolvenu_"];
/** A backup file may be copied anywhere, so nobody's sign-in travels in it. */
const leftOut = new Set([
  AUTH_TOKEN_STORAGE_KEY,
  AUTH_SESSION_CACHE_KEY,
  SESSION_TOKEN_KEY,
  "zr_super_admin_token",
  RESTAURANT_SESSION_KEY,
  RESTAURANT_RESET_TOKENS_KEY,
]);

/** Everything the page keeps for its shops, as the desktop shell puts it into a backup. */
export function exportLocalStorageSnapshot(): LocalStorageExport {
  const entries: Record<string, string> = {};
  for (let index = 0; index < safeStorage.length; index++) {
    const key = safeStorage.key(index);
    if (!key || leftOut.has(key) || !ownPrefixes.some((prefix) => key.startsWith(prefix))) continue;
    const text = safeStorage.getItem(key);
    if (text !== null) entries[key] = text;
  }
  return { exportedAt: nowIso(), keyCount: Object.keys(entries).length, entries };
}

const openingLimitMs = 30_000;

/** The same once the bills of years have been read: a copy without them would pass for a whole one. */
export async function copyOfBooks(): Promise<LocalStorageExport> {
  let limit: ReturnType<typeof setTimeout> | undefined;
  const tooLate = new Promise<never>((_, fail) => {
    limit = setTimeout(() => fail(new Refused("BOOKS_CLOSED", "The saved books did not open.")), openingLimitMs);
  });
  try {
    await Promise.race([whenBooksOpen(), tooLate]);
    return exportLocalStorageSnapshot();
  } finally {
    clearTimeout(limit);
  }
}
