/** The owner's sign-in, kept beside the page's stores for the day on which those are empty. */
import { rmSync } from "node:fs";
import { nowIso, nowMs } from "../src/shared/clock.ts";
import { asJson, dataFile, readJsonFile, replaceFile } from "./files.ts";

export const SESSION_FILE = "session.json";
/** Written by earlier releases. */
export const LEGACY_SESSION_FILE = "auth-session.json";

/**
 * Each field is optional because the record comes from disk or from the page without validation.
 * The index signature lets fields that this program doesn't know survive reading and merging.
 */
export interface DesktopSessionFile {
  token?: string;
  expiresAt?: string;
  user?: object;
  tenant?: { id?: string };
  tenantId?: string;
  updatedAt?: string;
  [field: string]: unknown;
}

export const getSessionFilePath = (): string => dataFile(SESSION_FILE);

/**
 * Only undefined from the current file leads to the legacy one; a stored null is returned as it
 * is. A legacy record with a token is written under the new name, so later reads find it there.
 * That write can throw, which is why the callers here read inside their try.
 */
export function readSessionJson(): DesktopSessionFile | null {
  const stored = readJsonFile(getSessionFilePath());
  if (stored !== undefined) return stored as DesktopSessionFile | null;
  const legacy = readJsonFile(dataFile(LEGACY_SESSION_FILE)) as DesktopSessionFile | null | undefined;
  if (!legacy?.token) return null;
  // A legacy record with no tenantId but with tenant.id "t1" is stored with tenantId "t1"; with
  // neither, the field is an empty text.
  const migrated = { ...legacy, tenantId: legacy.tenantId || legacy.tenant?.id || "" };
  writeSessionJson(migrated);
  return migrated;
}

export function writeSessionJson(record: DesktopSessionFile): void {
  replaceFile(getSessionFilePath(), asJson(record));
}

/** For the page: the whole record while it is good for a sign-in. */
export function getAuthSession(): DesktopSessionFile | null {
  try {
    const record = readSessionJson();
    // A record without expiresAt doesn't expire by time, and one whose moment is exactly now is
    // already expired.
    const isExpired = !!record?.expiresAt && Date.parse(record.expiresAt) <= nowMs();
    return record?.token && record.user && record.tenant && !isExpired ? record : null;
  } catch {
    return null;
  }
}

export function saveAuthSession(payload: unknown): { saved: boolean } {
  const session = payload as DesktopSessionFile | null | undefined;
  if (!session?.token) return { saved: false };
  try {
    const found = readSessionJson();
    // A file holding a bare number or text has no fields to merge and is dropped. Null passes the
    // test, and spreading it adds nothing.
    const stored = typeof found === "object" ? found : null;
    // Later entries win: the payload replaces stored fields of the same name and leaves the
    // others. The tenantId comes after both spreads so that an empty one in the payload can't
    // erase a known one. A payload with only tenant.id "t2" over a stored "t1" gives "t2".
    writeSessionJson({
      ...stored,
      ...session,
      tenantId: session.tenantId || session.tenant?.id || stored?.tenantId || "",
      updatedAt: nowIso(),
    });
    return { saved: true };
  } catch {
    return { saved: false };
  }
}

export function clearAuthSession(): { cleared: boolean } {
  try {
    // The legacy file must go too, or the next readSessionJson would migrate it and bring the
    // sign-in back. With force, a missing file is no error.
    for (const name of [SESSION_FILE, `${SESSION_FILE}.tmp`, LEGACY_SESSION_FILE])
      rmSync(dataFile(name), { force: true });
    return { cleared: true };
  } catch {
    return { cleared: false };
  }
}
