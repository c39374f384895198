/**
 * Accounts without a database: every person owns one shop and has no password, and all is gone when the process ends.
 */
import { randomBytes } from "node:crypto";
import { nowMs } from "../../shared/clock.ts";
import { nameKey } from "../../shared/phones.ts";
import { isSamePhone } from "./identifiers.ts";
import type { Account, AccountStore, Membership, NewCode, Session, Tenant, User } from "./records.ts";

type Code = NewCode & { id: string; attempts: number; verifiedAt: Date | null };

const memoryTenants = new Map<string, Tenant>();
const memoryUsers = new Map<string, User & { tenantId: string }>();
const memorySessions = new Map<string, Session>();
const memoryOtps = new Map<string, Code[]>();
const codesKeptPerKey = 10;

const newMemoryId = (prefix: string, bytes: number) => `${prefix}_${randomBytes(bytes).toString("hex")}`;

function toAccount(kept: (User & { tenantId: string }) | undefined): Account | undefined {
  const tenant = kept && memoryTenants.get(kept.tenantId);
  if (!tenant) return undefined;
  const { tenantId, ...user } = kept;
  const owner: Membership = {
    id: `own_${user.id}`,
    createdAt: user.createdAt,
    tenantId,
    userId: user.id,
    roleId: "OWNER",
    staffTitle: null,
    fullName: null,
    phoneNumber: null,
    email: null,
    passwordHash: null,
    needsShopPassword: false,
    allowedModules: [],
    status: "ACTIVE",
    tenant,
    role: { code: "OWNER", name: "" },
  };
  return { user, memberships: [owner] };
}

const find = (isWanted: (user: User & { tenantId: string }) => boolean): Account | undefined =>
  toAccount([...memoryUsers.values()].find(isWanted));

export const memoryStore: AccountStore = {
  async findSession(tokenHash) {
    const session = memorySessions.get(tokenHash);
    const account = session && toAccount(memoryUsers.get(session.userId));
    return account && { session, account };
  },
  async addSession(values) {
    const { tokenHash, userId, tenantId = null, expiresAt } = values;
    memorySessions.set(tokenHash, {
      id: newMemoryId("ses", 6),
      createdAt: new Date(nowMs()),
      tokenHash,
      userId,
      tenantId,
      expiresAt,
      isShopOnly: false,
      ipAddress: null,
      userAgent: null,
    });
  },
  async changeSession(tokenHash, changes) {
    const session = memorySessions.get(tokenHash);
    if (session) Object.assign(session, changes);
  },
  async removeSession(tokenHash) {
    memorySessions.delete(tokenHash);
  },
  async removeSessionsOf(userId, but) {
    for (const { tokenHash, userId: holder } of memorySessions.values()) {
      if (holder === userId && tokenHash !== but?.tokenHash) memorySessions.delete(tokenHash);
    }
  },
  async isSignedInFrom() {
    return false;
  },
  async rememberDevice() {},
  async isKnownDevice() {
    return false;
  },

  async findAccount({ kind, key, text }) {
    if (kind === "email") return find((user) => user.email === key) ?? find((user) => shopOf(user)?.email === key);
    if (kind === "phone") return find((user) => isSamePhone(user.phoneNumber, key));
    const named = [...memoryUsers.values()].filter((user) => nameKey(user.fullName) === nameKey(text));
    return named.length === 1 ? toAccount(named[0]) : undefined;
  },
  async findById(userId) {
    return toAccount(memoryUsers.get(userId));
  },
  async findByGoogle(googleSub, email) {
    return find((user) => user.googleSub === googleSub) ?? find((user) => user.email === email);
  },
  async isTaken({ email, phone }, exceptUserId) {
    return [...memoryUsers.values()].some(
      (user) =>
        user.id !== exceptUserId &&
        ((email && user.email === email) || (phone && isSamePhone(user.phoneNumber, phone))),
    );
  },

  async addOwner(person, shop) {
    const tenant = newTenant(shop);
    const user = { ...blankUser, ...person, id: newMemoryId("usr", 6), createdAt: new Date(nowMs()) };
    memoryUsers.set(user.id, { ...user, passwordHash: null, tenantId: tenant.id });
    return toAccount(memoryUsers.get(user.id))!;
  },
  async openShop(userId) {
    // Every account here was made together with its shop.
    const membership = toAccount(memoryUsers.get(userId))?.memberships[0];
    if (!membership) throw new Error("Account not found.");
    return { membership, isNewShop: false };
  },
  async changeUser(userId, changes) {
    return Object.assign(memoryUsers.get(userId)!, changes);
  },
  async changeTenant(tenantId, changes) {
    return Object.assign(memoryTenants.get(tenantId)!, changes);
  },
  async changeShopPassword() {},

  async addCode(code) {
    const id = newMemoryId("otp", 6);
    const codes = [...(memoryOtps.get(code.phoneNumber) ?? []), { ...code, id, attempts: 0, verifiedAt: null }];
    memoryOtps.set(code.phoneNumber, codes.slice(-codesKeptPerKey));
    return id;
  },
  async removeCode(id) {
    for (const [key, codes] of memoryOtps) {
      if (codes.some((code) => code.id === id)) {
        memoryOtps.set(
          key,
          codes.filter((code) => code.id !== id),
        );
      }
    }
  },
  async useCode(key, codeHash, { device, onlyFor, triesFor }) {
    const code = memoryOtps
      .get(key)
      ?.findLast(
        (each) =>
          !each.verifiedAt &&
          each.device === device &&
          (!onlyFor || each.userId === onlyFor.userId || (each.tenantId ?? "") === onlyFor.tenantId),
      );
    if (!code || code.expiresAt.getTime() <= nowMs()) return "missing";
    if (code.attempts >= (await triesFor(code.userId))) return "exhausted";
    if (code.codeHash !== codeHash) {
      code.attempts++;
      return "wrong";
    }
    code.verifiedAt = new Date(nowMs());
    return { userId: code.userId, tenantId: code.tenantId };
  },
};

/** Whose name or id on the web this is, while no database knows the shops. */
export function shopInMemory(slugOrId: string): string | undefined {
  const name = slugOrId.toLowerCase();
  return [...memoryTenants.values()].find(({ id, slug }) => id.toLowerCase() === name || slug === name)?.id;
}

const shopOf = (user: { tenantId: string }) => memoryTenants.get(user.tenantId);

function newTenant(shop: Parameters<AccountStore["addOwner"]>[1]): Tenant {
  const id = newMemoryId("biz", 4);
  const tenant = { ...blankTenant, ...shop, id, createdAt: new Date(nowMs()) };
  memoryTenants.set(id, tenant);
  return tenant;
}

const blankUser = {
  email: null,
  emailSince: null,
  phoneNumber: null,
  username: null,
  passwordHash: null,
  authProvider: "PASSWORD",
  fullName: "",
  avatarUrl: null,
  googleSub: null,
  status: "ACTIVE",
  onboardingCompleted: false,
  signupSource: "WEB",
  emailVerifiedAt: null,
  isPlatformAdmin: false,
  deletedAt: null,
  deletedBy: null,
} satisfies Omit<User, "id" | "createdAt">;

const blankTenant = {
  city: null,
  emailSince: null,
  industryType: "STANDARD_RETAIL",
  businessCategory: null,
  phone: null,
  email: null,
  address: null,
  logoUrl: null,
  taxIdentifier: null,
  status: "ACTIVE",
  currencyCode: "INR",
  signupSource: "WEB",
  onboardingCompleted: false,
  deletedAt: null,
  deletedBy: null,
} satisfies Partial<Tenant>;
