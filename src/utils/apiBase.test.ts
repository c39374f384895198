/*
 * Plays out who counts as signed in when an owner's and a staff member's session lie in storage
 * together, and what follows for server calls and for the names in the books. The tests store
 * sessions, move the clock past their expiry and ask again through the public functions. Storage
 * and clock are set afresh before each test, since every expiry is reckoned from the same fixed
 * instant.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { setClock } from "../shared/clock.ts";
import { currentActor } from "./actor.ts";
import {
  AUTH_SESSION_CACHE_KEY,
  type AuthSession,
  apiFetch,
  clearAllAuthSessions,
  clearStaffSession,
  getCachedAuthSession,
  getEffectiveAuthSession,
  getStoredAuthToken,
  getStoredTokens,
  isOwnerLocked,
  refreshStoredSession,
  restoreAuthSession,
  storeAuthSession,
  storeStaffSession,
} from "./apiBase.ts";
import { safeStorage } from "./safeStorage.ts";

const now = Date.parse("2026-12-30T10:00:00Z");
const day = 24 * 60 * 60 * 1000;

/**
 * User and shop ids are derived from the token, so one word tells in an assertion whose session
 * was used. It runs out one day after `now` unless `more` says otherwise.
 */
const session = (token: string, role: string, more: Partial<AuthSession> = {}): AuthSession => ({
  token,
  user: { id: `user-${token}`, role, fullName: token },
  tenant: { id: `shop-${token}` },
  expiresAt: new Date(now + day).toISOString(),
  ...more,
});
const owner = session("asha", "OWNER");
const waiter = session("ravi", "STAFF_WAITER");

beforeEach(() => {
  setClock(now);
  safeStorage.clear();
});
afterEach(() => {
  setClock();
  vi.unstubAllGlobals();
});

// Missing, unreadable and already past: none of them is a usable expiry, so each gets the default.
test.each([undefined, "soon", "2020-01-01T00:00:00Z"])(
  "a session that expires %s lasts 90 days from now",
  (expiresAt) => {
    storeAuthSession({ ...owner, expiresAt });
    expect(Date.parse(getCachedAuthSession()!.expiresAt!)).toBe(now + 90 * day);
  },
);

test("when a staff session runs out, nobody becomes the owner until the owner is asked for", async () => {
  // The owner's nine days outlast the waiter's one. On day 2 the owner's session is still good, so
  // the null below comes from the staff session standing in front of it.
  storeAuthSession({ ...owner, expiresAt: new Date(now + 9 * day).toISOString() });
  storeStaffSession(waiter);
  expect(getEffectiveAuthSession()?.token).toBe("ravi");

  setClock(now + 2 * day);
  expect(getEffectiveAuthSession()).toBeNull();
  expect([getStoredAuthToken(), await restoreAuthSession()]).toEqual([null, null]);
  // The expired person still signs the books. Were the user null here, `currentActor` would answer
  // OWNER and the waiter's work would appear under the owner.
  expect(currentActor()).toMatchObject({ role: "STAFF", label: "Staff (ravi)" });
  // It was the device's clock, and it is put right.
  setClock(now);
  // Reading an expired session does not delete it, so it counts again once the clock is back.
  expect(getEffectiveAuthSession()?.token).toBe("ravi");
  setClock(now + 2 * day);

  // Only this explicit step uncovers the owner's session, which has seven of its nine days left.
  clearStaffSession();
  expect(getEffectiveAuthSession()?.token).toBe("asha");
});

test("a server answer that arrives after the person changed brings nobody back", () => {
  storeAuthSession(owner);
  expect(refreshStoredSession({ ...owner, tenant: { id: "shop-asha", name: "Asha Sweets" } })).toBe(true);
  expect(getCachedAuthSession()?.tenant.name).toBe("Asha Sweets");

  storeStaffSession(waiter);
  // The owner's late answer may not push the waiter from the till.
  refreshStoredSession(owner);
  expect([getEffectiveAuthSession()?.token, isOwnerLocked()]).toEqual(["ravi", true]);

  // The person at the till comes first, the owner behind.
  expect(getStoredTokens()).toEqual(["ravi", "asha"]);
  clearAllAuthSessions();
  // After a sign-out there is no session left to refresh, and storing the answer would sign the
  // owner in again.
  expect(refreshStoredSession(owner)).toBe(false);
  expect(getEffectiveAuthSession()).toBeNull();
});

test("damaged and incomplete records are no session", () => {
  // Broken JSON, a valid null, and a token whose user has no id and which names no shop.
  for (const text of ["{", "null", '{"token":"x","user":{}}']) {
    safeStorage.setItem(AUTH_SESSION_CACHE_KEY, text);
    expect(getEffectiveAuthSession()).toBeNull();
  }
});

test("the desktop shell's copy brings a session back, except after a sign-out", async () => {
  const kept = { ...session("kept", "OWNER"), expiresAt: undefined };
  // The shell fails to erase its copy and goes on offering it, so the sign-out has to hold on the
  // page's side.
  const bridge = { getAuthSession: async () => kept, clearAuthSession: () => Promise.reject(new Error("busy")) };
  vi.stubGlobal("window", Object.assign(new EventTarget(), { quenvoDesktop: bridge }));
  expect((await restoreAuthSession())?.token).toBe("kept");
  // Restoring also stores the session, so later reads find it without asking the shell.
  expect(getEffectiveAuthSession()?.token).toBe("kept");
  clearAllAuthSessions();
  expect(await restoreAuthSession()).toBeNull();
  // A new sign-in ends the effect of the sign-out, and the stored session goes before the shell's
  // "kept".
  storeAuthSession(owner);
  expect((await restoreAuthSession())?.token).toBe("asha");
});

test("calls carry the person at the till; public calls and the caller's own headers stay as they are", async () => {
  const calls: Headers[] = [];
  vi.stubGlobal("fetch", async (_url: string, options: RequestInit) => {
    calls.push(options.headers as Headers);
    return new Response();
  });
  storeAuthSession(owner);
  storeStaffSession(waiter);
  await apiFetch("/api/x", { method: "POST", body: "{}" });
  // Only the shop is replaced by the caller; the token is still added. Without a body no content
  // type is set.
  await apiFetch("/api/x", { headers: { "X-Tenant-Id": "other" } });
  // A public path: neither of the two stored sessions may show in its headers.
  await apiFetch("/api/auth/staff-login", { method: "POST", body: "{}" });
  const seen = calls.map((headers) =>
    ["authorization", "x-tenant-id", "content-type"].map((name) => headers.get(name)),
  );
  expect(seen).toEqual([
    ["Bearer ravi", "shop-ravi", "application/json"],
    ["Bearer ravi", "other", null],
    [null, null, "application/json"],
  ]);
});

// The last column differs from the one before it only for staff without a title: Ravi is "Staff"
// on the label but STAFF_WAITER in the activity log. A role nobody knows, such as GUEST, counts as
// staff.
test.each([
  [null, "OWNER", "Admin (Shop Owner)", "Primary Admin", "Primary Admin"],
  [{ id: "1", role: "owner", fullName: " Asha " }, "OWNER", "Admin (Asha)", "Primary Admin", "Primary Admin"],
  [{ id: "2", role: "CO_ADMIN", name: "Dev" }, "CO_ADMIN", "Co-Admin (Dev)", "Co-Admin", "Co-Admin"],
  [{ id: "3", role: "STAFF_WAITER", name: "Ravi" }, "STAFF", "Staff (Ravi)", "Staff", "STAFF_WAITER"],
  [{ id: "4", role: "GUEST", name: "X", staffTitle: "Captain" }, "STAFF", "Captain (X)", "Captain", "Captain"],
] as const)("%j signs the books as %s", (user, role, label, roleLabel, activityLabel) => {
  expect(currentActor(user)).toMatchObject({ role, label, roleLabel, activityLabel });
});
