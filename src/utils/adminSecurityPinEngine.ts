/**
 * The admin PIN: 4 to 6 digits that the counter asks for before it clears the drawer or touches a finished bill.
 * Only a slow hash is kept, one record a business, with a copy in each counter document that travels to other devices.
 */

import { scrypt } from "@noble/hashes/scrypt.js";
import { sha256 } from "@noble/hashes/sha2.js";
import { bytesToHex, utf8ToBytes } from "@noble/hashes/utils.js";
import { nowIso } from "../shared/clock.ts";
import { raiseEvent } from "../shared/events.ts";
import { cleanBizId, randomBase36 } from "../shared/ids.ts";
import { Refused } from "../shared/refused.ts";
import { stampAfter } from "../shared/stamps.ts";
import { callServer } from "./callServer.ts";
import { readJson, writeJson } from "./documents/index.ts";

export const ADMIN_SECURITY_PIN_UPDATED_EVENT = "zr:admin-security-pin-updated";
const PIN_KEY_PREFIX = "zr_admin_security_pin_v1_";

export interface AdminSecurityPinRecord {
  pinHash: string;
  pinLength: number;
  updatedAt: string;
  updatedBy: string;
}

/** The fields in which a counter document carries the hash along. */
export interface AdminPinCopy {
  adminSecurityPinHash?: string;
  adminSecurityPinLength?: number;
  adminSecurityPinUpdatedAt?: string;
  adminSecurityPinUpdatedBy?: string;
}

/** The newest of the record and its copies: a PIN changed on one device replaces the old one on all. */
export function getAdminSecurityPinRecord(businessId: string): AdminSecurityPinRecord | undefined {
  const own = readJson<AdminSecurityPinRecord | null>(pinKey(businessId), null);
  let newest = own?.pinHash ? own : undefined;
  for (const readCopy of Object.values(copies)) {
    const copy = readCopy(businessId);
    const isNewer = !newest || (copy?.adminSecurityPinUpdatedAt ?? "") > (newest.updatedAt ?? "");
    if (!copy || !isNewer || (copy.adminSecurityPinHash?.length ?? 0) < 16) continue;
    newest = {
      pinHash: copy.adminSecurityPinHash!,
      pinLength: copy.adminSecurityPinLength || 4,
      updatedAt: copy.adminSecurityPinUpdatedAt || nowIso(),
      updatedBy: copy.adminSecurityPinUpdatedBy || "Owner",
    };
  }
  if (newest && newest !== own) writeJson(pinKey(businessId), newest);
  return newest;
}

export const hasAdminSecurityPin = (businessId: string): boolean => !!getAdminSecurityPinRecord(businessId);

export const isValidAdminSecurityPin = (pin: unknown): boolean => /^[0-9]{4,6}$/.test(String(pin ?? "").trim());

/** Hand the record to `syncAdminSecurityPinMeta` of both counter engines afterwards. */
export function setAdminSecurityPin(businessId: string, newPin: string, updatedBy = "Owner"): AdminSecurityPinRecord {
  const pin = String(newPin ?? "").trim();
  if (!isValidAdminSecurityPin(pin))
    throw new Refused("INVALID", "Admin Security PIN must be 4 to 6 digits (numbers only).");
  const record: AdminSecurityPinRecord = {
    pinHash: slowHash(businessId, pin, randomBase36(16)),
    pinLength: pin.length,
    updatedAt: stampAfter(nowIso(), getAdminSecurityPinRecord(businessId)?.updatedAt),
    updatedBy: updatedBy.trim() || "Owner",
  };
  keepRecord(businessId, record);
  return record;
}

function keepRecord(businessId: string, record: AdminSecurityPinRecord): void {
  writeJson(pinKey(businessId), record);
  raiseEvent(ADMIN_SECURITY_PIN_UPDATED_EVENT, { businessId, record });
}

export function verifyAdminSecurityPin(businessId: string, candidate: string): boolean {
  const record = getAdminSecurityPinRecord(businessId);
  if (!record || !isValidAdminSecurityPin(candidate)) return false;
  const [scheme, salt = ""] = record.pinHash.split("$");
  if (scheme === slowly) return slowHash(businessId, candidate, salt) === record.pinHash;
  if (hashAdminSecurityPin(businessId, candidate) !== record.pinHash) return false;
  // Ten thousand PINs are tried against the old form in no time: it goes with the first correct entry.
  const renewed = {
    ...record,
    pinHash: slowHash(businessId, candidate, randomBase36(16)),
    updatedAt: stampAfter(record.updatedAt, record.updatedAt),
  };
  keepRecord(businessId, renewed);
  for (const share of Object.values(sharing)) share(businessId, renewed);
  return true;
}

export function changeAdminSecurityPin(
  businessId: string,
  currentPin: string,
  newPin: string,
  updatedBy = "Owner",
): { ok: true } | { ok: false; error: string } {
  if (hasAdminSecurityPin(businessId)) {
    if (!verifyAdminSecurityPin(businessId, currentPin)) {
      return { ok: false, error: "Current Admin Security PIN is incorrect." };
    }
    if (!isValidAdminSecurityPin(newPin)) return { ok: false, error: "New PIN must be 4 to 6 numeric digits." };
  }
  setAdminSecurityPin(businessId, newPin, updatedBy);
  return { ok: true };
}

export type AdminCredentials =
  { mode: "PASSWORD"; password: string } | { mode: "OTP"; identifier: string; otp: string };

/** Asks the server whether the owner is who they say, before a forgotten PIN is replaced. */
export async function verifyAdminCredentials(request: AdminCredentials): Promise<{ ok: boolean; message: string }> {
  const refused = "Verification failed. Please check your password or Gmail OTP.";
  const answer = await callServer<{ verified?: boolean; message?: string }>("/api/auth/verify-admin-credentials", {
    body: request,
    refused,
    lost: "Unable to verify Admin credentials right now.",
  });
  const ok = answer.success && answer.verified === true;
  return { ok, message: answer.message || (ok ? "Verified successfully." : refused) };
}

export const sha256Hex = (text: string): string => bytesToHex(sha256(utf8ToBytes(text)));

const slowly = "scrypt14";
/** A guarded action asks twice for one PIN: the dialog, and the operation itself. */
let lastHashed: { input: string; hash: string } | undefined;

/** Takes a tenth of a second, and so does every guess of whoever got hold of it. */
function slowHash(businessId: string, pin: string, salt: string): string {
  const input = [cleanBizId(businessId), pin.trim(), salt].join("::");
  if (lastHashed?.input !== input) {
    const key = bytesToHex(scrypt(input, salt, { N: 2 ** 14, r: 8, p: 1, dkLen: 32 }));
    lastHashed = { input, hash: [slowly, salt, key].join("$") };
  }
  return lastHashed.hash;
}

/** How PINs were hashed before. The business is part of it, so that the same PIN looks different in every shop. */
export const hashAdminSecurityPin = (businessId: string, pin: string): string =>
  sha256Hex(["qw_gate_lock_r9", cleanBizId(businessId), pin.trim()].join("::"));

const pinKey = (businessId: string): string => `${PIN_KEY_PREFIX}${cleanBizId(businessId)}`;

type ReadCopy = (businessId: string) => AdminPinCopy | undefined;

/** Read from the stored text until the document's own engine offers a quicker way. */
const copies: Record<"restaurant" | "counter", ReadCopy> = {
  restaurant: (businessId) =>
    readJson<{ restaurantMeta?: AdminPinCopy } | null>(`zr_${cleanBizId(businessId)}_restaurant_omni_v1`, null)
      ?.restaurantMeta,
  counter: (businessId) =>
    readJson<AdminPinCopy | null>(`zr_${cleanBizId(businessId)}_dukan_store_v1`, null) ?? undefined,
};

type Share = (businessId: string, record: AdminSecurityPinRecord) => void;
const sharing: Partial<Record<keyof typeof copies, Share>> = {};

/** An engine that holds its document in memory says here where the copy stands; a year of bills is slow to parse. */
export function keepAdminPinCopyBy(document: keyof typeof copies, read: ReadCopy, share: Share): void {
  copies[document] = read;
  sharing[document] = share;
}
