import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { clearAllAuthSessions } from "../../utils/authSession.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { exportLocalStorageSnapshot } from "../backup/clientSnapshot.ts";
import { setPassword } from "./accounts.ts";
import { allBusinesses, users } from "./books.ts";
import {
  SEED_RESTAURANT_ID as outlet,
  type PartnerActor,
  restaurantEngine as partner,
  SEED_RESTAURANT_BUSINESS_ID as shop,
} from "./index.ts";
import { resetDelivery, sendResetCode } from "./resetDelivery.ts";

const owner: PartnerActor = { id: "u1", email: "owner@example.com", role: "RESTAURANT_OWNER" };
const staff: PartnerActor = { ...owner, id: "u2", role: "RESTAURANT_STAFF" };
const startMs = Date.parse("2026-12-26T13:00:00Z");

beforeEach(() => {
  safeStorage.clear();
  setClock(startMs);
  partner.initializeSeedData();
});
afterEach(() => {
  setClock();
  vi.unstubAllEnvs();
});

const seed = () => partner.getRestaurantProfile(outlet, shop)!;

function signUp(changes: object = {}) {
  const result = partner.signupRestaurantPartner({
    ownerName: " Neha Verma ",
    ownerEmail: "Neha@Example.com",
    ownerPhone: "98111-00077",
    password: "paneer1",
    restaurantName: "Swad",
    businessId: "biz_swad",
    ...changes,
  });
  if (!result.success) throw new Error(result.error);
  return result.session;
}

test("a payout account keeps its mark only while its number and code stay the same", () => {
  const { bankDetails, gstDetails } = seed();
  const bank = (changes: object) => {
    const result = partner.updateRestaurantBankDetails(outlet, shop, { ...bankDetails, ...changes }, owner);
    return result.success ? result.profile.bankDetails.isVerified : result.error;
  };
  expect(bank({ bankName: "Same account, other spelling" })).toBe(true);
  expect(bank({ accountNumber: "ABCDEFGH" })).toBe("Valid bank account number is required (min 8 digits)");
  expect(bank({ accountNumber: "99999999", isVerified: true })).toBe(false);
  // Back to the number that was once verified: somebody has to look again.
  expect(bank({ isVerified: true })).toBe(false);
  const updates = { gstDetails: { ...gstDetails, gstin: "27AAAAA0000A1Z5", isVerified: true } };
  const result = partner.updateRestaurantProfile(outlet, shop, updates, owner);
  expect(result.success && result.profile.gstDetails.isVerified).toBe(false);
});

test("restaurant staff change neither bank, GST nor licences, by whatever door", () => {
  const before = JSON.stringify([seed(), partner.getRestaurantDocuments(outlet, shop)]);
  const { bankDetails, gstDetails } = seed();
  const [licence] = partner.getRestaurantDocuments(outlet, shop);
  const tries = [
    partner.updateRestaurantBankDetails(outlet, shop, bankDetails, staff),
    partner.updateRestaurantGstDetails(outlet, shop, gstDetails, staff),
    partner.updateRestaurantProfile(outlet, shop, { description: "x", bankDetails }, staff),
    partner.uploadRestaurantDocument(outlet, shop, "PAN_CARD", "a.pdf", 1, "", "", "", staff),
    partner.deleteRestaurantDocument(licence!.id, outlet, shop, staff),
  ];
  expect(tries.map(({ success }) => success)).toEqual([false, false, false, false, false]);
  expect(JSON.stringify([seed(), partner.getRestaurantDocuments(outlet, shop)])).toBe(before);
  expect(partner.updateRestaurantProfile(outlet, shop, { description: "x" }, staff).success).toBe(true);
});

test("a signed-in partner changes nothing of another business, also with its right ids", () => {
  const { user, restaurant } = signUp();
  const [licence] = partner.getRestaurantDocuments(outlet, shop);
  const before = JSON.stringify([seed(), partner.getRestaurantDocuments(outlet, shop)]);
  const tries = [
    partner.updateRestaurantProfile(outlet, shop, { description: "mine" }, user),
    partner.updateRestaurantProfile(outlet, "biz_swad", { description: "mine" }, user),
    partner.setRestaurantOperationalStatus(outlet, shop, "CLOSED", user),
    partner.submitRestaurantForApproval(outlet, shop, user),
    partner.uploadRestaurantDocument(outlet, shop, "PAN_CARD", "a.pdf", 1, "", "", "", user),
    partner.deleteRestaurantDocument(licence!.id, outlet, shop, user),
    partner.deleteRestaurantDocument(licence!.id, outlet, "biz_swad", user),
  ];
  expect(tries.every(({ success }) => !success)).toBe(true);
  expect(JSON.stringify([seed(), partner.getRestaurantDocuments(outlet, shop)])).toBe(before);
  expect(restaurant.businessId).toBe("biz_swad");
});

test("what only the review and the status switch set is not taken from a partner's update", () => {
  const { restaurant, user } = signUp();
  const updates = { approvalStatus: "APPROVED", operationalStatus: "OPEN", id: "x", description: "Thali" } as const;
  const result = partner.updateRestaurantProfile(restaurant.id, "biz_swad", updates, user);
  const { approvalStatus, operationalStatus, description } = partner.getRestaurantProfile(restaurant.id)!;
  expect([approvalStatus, operationalStatus, description]).toEqual(["DRAFT", "CLOSED", "Thali"]);
  expect(result.success && partner.getRestaurantSession()?.restaurant.description).toBe("Thali");
  const open = partner.setRestaurantOperationalStatus(restaurant.id, "biz_swad", "OPEN", user);
  expect(open).toMatchObject({
    error: "Cannot open restaurant until account is APPROVED (current status: DRAFT)",
  });
  const [latest] = partner.getRestaurantAuditLogs("biz_swad");
  expect(latest).toMatchObject({ action: "PROFILE_UPDATED", metadata: { updatedFields: ["description"] } });
});

test("a session lasts seven days, travels in no backup, and ends with the shop's own sign-out", () => {
  const { user } = signUp();
  expect(user).not.toHaveProperty("passwordHash");
  partner.requestPartnerPasswordReset({ emailOrPhone: "9811100077" });
  expect(JSON.stringify(exportLocalStorageSnapshot())).not.toMatch(/sess_token|rst_/);
  setClock(startMs + 7 * 24 * 3600_000);
  expect(partner.getRestaurantSession()).not.toBeNull();
  setClock(startMs + 7 * 24 * 3600_000 + 1);
  expect(partner.getRestaurantSession()).toBeNull();
  partner.loginRestaurantPartner({ emailOrPhone: "neha@example.COM ", password: "paneer1" });
  expect(partner.getRestaurantSession()?.user.name).toBe("Neha Verma");
  clearAllAuthSessions();
  expect(partner.getRestaurantSession()).toBeNull();
});

test("only the account's own password signs in; an older form is renewed, an empty one admits nobody", () => {
  const account = () => users.read(allBusinesses).find(({ id }) => id === "usr_rest_owner_01")!;
  const signIn = (password: string) => {
    const result = partner.loginRestaurantPartner({ emailOrPhone: account().email, password });
    return result.success || result.error;
  };
  const store = (passwordHash: string) =>
    users.advance(
      allBusinesses,
      users.read(allBusinesses).map((user) => (user.id === account().id ? { ...user, passwordHash } : user)),
    );
  expect(signIn("anything")).toBe("Invalid password");
  store("hash_biryani_old-salt");
  expect(signIn("biryani")).toBe("Invalid password");
  vi.stubEnv("VITE_PARTNER_LEGACY_SALT", "old-salt");
  expect(signIn("biryani")).toBe(true);
  expect(account().passwordHash).toMatch(/^scrypt\$/);
  expect(signIn("biryani")).toBe(true);
  setPassword(account(), "second one");
  expect([signIn("biryani"), signIn("second one")]).toEqual(["Invalid password", true]);
});

test("a reset code works once and for an hour", () => {
  signUp();
  const request = () => {
    const result = partner.requestPartnerPasswordReset({ emailOrPhone: "neha@example.com" });
    return result.success ? result.resetToken : "";
  };
  const reset = (resetToken: string, newPassword = "new one") => {
    const result = partner.resetPartnerPassword({ resetToken, newPassword });
    return result.success || result.error;
  };
  const first = request();
  const second = request();
  expect([reset(first, "short"), reset(` ${first} `), reset(first)]).toEqual([
    "New password must be at least 6 characters",
    true,
    "Invalid or expired password reset token",
  ]);
  expect(reset("__proto__")).toBe("Invalid or expired password reset token");
  setClock(startMs + 3600_001);
  expect(reset(second)).toBe("Reset token has expired. Please request a new one.");
});

test("a reset code goes to the account's owner alone, and nobody is told that it went when it did not", async () => {
  signUp();
  const sent: string[][] = [];
  const refusal = await sendResetCode("neha@example.com");
  expect(refusal).toMatchObject({ success: false, errorCode: "NOT_SENT" });
  expect(JSON.stringify(refusal)).not.toContain("rst_");
  vi.spyOn(resetDelivery, "send").mockImplementation(async (...code) => Boolean(sent.push(code)));
  expect(await sendResetCode(" neha@example.com ")).toEqual({ success: true });
  expect(sent).toEqual([["neha@example.com", expect.stringMatching(/^rst_/)]]);
  expect((await sendResetCode("nobody@example.com")).success).toBe(false);
});

test("the trail keeps the newest 500, and each business reads its own", () => {
  for (let at = 0; at <= 500; at++) partner.logRestaurantAuditEvent("biz_a", "r", "u", "e", "ADMIN", `A${at}`);
  const trail = partner.getRestaurantAuditLogs("biz_a");
  expect([trail.length, trail[0]!.action, trail.at(-1)!.action]).toEqual([500, "A500", "A1"]);
  expect(partner.getRestaurantAuditLogs("biz_b")).toEqual([]);
});

test.each([
  [{ openTime: "22:00", closeTime: "10:00" }, /^Closing time must be after opening time for MONDAY/],
  [{ openTime: "", closeTime: "10:00" }, /^Open and close time required for MONDAY/],
  [{ openTime: "0900" }, /^Invalid time format for MONDAY/],
  [{ openTime: "09:" }, undefined],
  [{ isOpen: false, openTime: "" }, undefined],
  [{ is24Hours: true, closeTime: "" }, undefined],
])("hours %j", (changes, fault) => {
  const hours = partner.getDefaultBusinessHours();
  const { isValid, error } = partner.validateBusinessHours({ ...hours, MONDAY: { ...hours.MONDAY, ...changes } });
  expect(isValid).toBe(!fault);
  if (fault) expect(error).toMatch(fault);
});
