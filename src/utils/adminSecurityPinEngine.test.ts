/*
 * Drives the PIN engine through its exported functions and the documents it reads, so the tests
 * cover the record and its travelling copies together. A PIN goes in through a setter or as a
 * stored document, and `verifyAdminSecurityPin` then shows which one counts. Storage and the clock
 * are shared by the tests, and the stamps taken from that clock decide which copy is newest.
 */
import { afterEach, expect, test, vi } from "vitest";
import { setClock } from "../shared/clock.ts";
import {
  changeAdminSecurityPin,
  getAdminSecurityPinRecord,
  hashAdminSecurityPin,
  setAdminSecurityPin,
  sha256Hex,
  verifyAdminCredentials,
  verifyAdminSecurityPin,
} from "./adminSecurityPinEngine.ts";
import { writeJson } from "./documents/index.ts";
import { DukanStoreEngine } from "./dukanStoreEngine/index.ts";
import { safeStorage } from "./safeStorage.ts";

// A PIN left behind for "shop" would break the change test further down, which expects its first
// change to need no present PIN.
afterEach(() => {
  setClock();
  safeStorage.clear();
  vi.unstubAllGlobals();
});

test("a PIN is four to six digits, and until one is set nothing verifies", () => {
  expect(verifyAdminSecurityPin("shop", "1234")).toBe(false);
  // Trimming takes away outer blanks only, so "12 34" still has its inner one and fails the digit
  // pattern, as the sign in "+123" does.
  for (const pin of ["123", "1234567", "12a4", "+123", "12 34", ""]) {
    expect(() => setAdminSecurityPin("shop", pin)).toThrow("Admin Security PIN must be 4 to 6 digits (numbers only).");
  }
  // The length is taken after trimming: 4, not the 6 characters typed.
  expect(setAdminSecurityPin("shop", " 1234 ")).toMatchObject({ pinLength: 4, updatedBy: "Owner" });
  expect(["1234", " 1234", "1235", "123"].map((pin) => verifyAdminSecurityPin("shop", pin))).toEqual([
    true,
    true,
    false,
    false,
  ]);
  // The business is part of the storage key, so "other" has no record at all.
  expect(verifyAdminSecurityPin("other", "1234")).toBe(false);
});

test("hashes are the standard ones, and differ between shops", () => {
  expect(sha256Hex("abc")).toBe("ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
  // The id is cleaned before it is hashed, "a/b" becoming "a_b", just as it is for the storage
  // key.
  expect(hashAdminSecurityPin("a/b", "1234")).toBe(sha256Hex("qw_gate_lock_r9::a_b::1234"));
});

test("a PIN is stored slowly hashed, and one from before is replaced everywhere at its next correct entry", () => {
  const pinHash = hashAdminSecurityPin("shop", "2580");
  // A hash without "$" splits into a single piece that is not the slow scheme's name, which sends
  // the check down the older path.
  writeJson("zr_admin_security_pin_v1_shop", { pinHash, pinLength: 4, updatedAt: "2026-01-01T00:00:00.000Z" });
  // A wrong entry must leave the record as it was; only a match proves the digits from which the
  // slow hash can be made.
  expect(verifyAdminSecurityPin("shop", "2581")).toBe(false);
  expect(getAdminSecurityPinRecord("shop")!.pinHash).toBe(pinHash);
  expect(verifyAdminSecurityPin("shop", "2580")).toBe(true);
  const renewed = getAdminSecurityPinRecord("shop")!;
  expect(renewed.pinHash).toMatch(/^scrypt14\$/);
  // The counter document has to receive the new hash too, because its copy is compared with the
  // record at each read.
  expect(DukanStoreEngine.getState("shop").adminSecurityPinHash).toBe(renewed.pinHash);
  expect(["2580", "2581"].map((pin) => verifyAdminSecurityPin("shop", pin))).toEqual([true, false]);
  expect(setAdminSecurityPin("other", "2580").pinHash).not.toBe(renewed.pinHash);
});

test("a change needs the present PIN; the first one needs none", () => {
  // While no record exists, the present PIN is not looked at.
  expect(changeAdminSecurityPin("shop", "", "1111")).toEqual({ ok: true });
  expect(changeAdminSecurityPin("shop", "2222", "3333")).toMatchObject({
    ok: false,
    error: "Current Admin Security PIN is incorrect.",
  });
  // The present PIN is right here, so the refusal is about the new one, and it comes back as a
  // result instead of being thrown.
  expect(changeAdminSecurityPin("shop", "1111", "x")).toMatchObject({
    ok: false,
    error: "New PIN must be 4 to 6 numeric digits.",
  });
  expect(verifyAdminSecurityPin("shop", "1111")).toBe(true);
});

test("a PIN changed on another device replaces this one's, whichever counter document brings it", () => {
  const at = (minute: number) => new Date(Date.UTC(2026, 11, 30, 10, minute)).toISOString();
  setClock(Date.parse(at(5)));
  setAdminSecurityPin("shop", "1111");
  // Builds the fields as a counter document brings them, with the older hash form. Its 64 hex
  // characters pass the minimum of 16 below which a copy is ignored.
  const arrives = (pin: string, minute: number) => ({
    adminSecurityPinHash: hashAdminSecurityPin("shop", pin),
    adminSecurityPinLength: 4,
    adminSecurityPinUpdatedAt: at(minute),
  });
  // Minute 1 lies before the own record's minute 5, so this copy loses.
  writeJson("zr_shop_restaurant_omni_v1", { restaurantMeta: arrives("2222", 1) });
  expect(verifyAdminSecurityPin("shop", "1111")).toBe(true);
  // Minute 9 beats minute 5. The correct entry of "3333" then also renews the hash, with a stamp
  // that must stay below minute 10 for the next step to win.
  writeJson("zr_shop_restaurant_omni_v1", { restaurantMeta: arrives("3333", 9) });
  expect([verifyAdminSecurityPin("shop", "3333"), verifyAdminSecurityPin("shop", "1111")]).toEqual([true, false]);
  const { pinHash, ...record } = getAdminSecurityPinRecord("shop")!;
  DukanStoreEngine.syncAdminSecurityPinMeta("shop", {
    ...record,
    pinHash: hashAdminSecurityPin("shop", "4444"),
    updatedAt: at(10),
  });
  expect(verifyAdminSecurityPin("shop", "4444")).toBe(true);
});

test("a PIN set on a device whose clock is behind still replaces the one before", () => {
  setClock(Date.parse("2026-12-30T10:00:00Z"));
  DukanStoreEngine.setAdminSecurityPin("shop", "1111");
  setClock(Date.parse("2020-01-01T00:00:00Z"));
  // Stamped plainly with 2020, this record would lose to a copy from 2026 and "1111" would be
  // valid again. `stampAfter` places it behind the record it replaces.
  setAdminSecurityPin("shop", "2222");
  expect([verifyAdminSecurityPin("shop", "2222"), verifyAdminSecurityPin("shop", "1111")]).toEqual([true, false]);
});

// The second row matters most: a successful call without `verified: true` proves nothing about the
// owner.
test.each([
  [{ verified: true }, 200, { ok: true, message: "Verified successfully." }],
  [{ success: true }, 200, { ok: false, message: "Verification failed. Please check your password or Gmail OTP." }],
  [{ message: "Too many tries." }, 429, { ok: false, message: "Too many tries." }],
])("the owner is who the server says: %j", async (answer, status, outcome) => {
  vi.stubGlobal("fetch", async () => Response.json(answer, { status }));
  expect(await verifyAdminCredentials({ mode: "PASSWORD", password: "x" })).toEqual(outcome);
});
