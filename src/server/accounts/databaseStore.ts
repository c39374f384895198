/** Accounts as rows of the database. */
import { and, asc, desc, eq, gt, inArray, isNull, lt, ne, not, notInArray, or, type SQL, sql } from "drizzle-orm";
import { db } from "../../db/client.ts";
import { knownDevice, otpChallenge, role, session, tenant, tenantMember, user } from "../../db/schema.ts";
import { nowMs } from "../../shared/clock.ts";
import { last10 } from "../../shared/phones.ts";
import { staffLoginEmail } from "../../shared/staffLogin.ts";
import {
  type Account,
  type AccountStore,
  accessEnded,
  type Door,
  type Identifier,
  isWithin,
  type Membership,
  type NewUser,
  type Place,
  type User,
} from "./records.ts";
import { forgetAccount, rememberSession } from "./rememberedSessions.ts";
import { ensureOwnerRole } from "./roles.ts";

/** Texts are compared lower-cased and never as patterns: "%" or "_" in a sign-in name is just a character. */
export const sameText = (column: SQL.Aliased | Parameters<typeof eq>[0], value: string): SQL =>
  sql`lower(${column}) = lower(${value})`;
export const endsInPhone = (
  column: typeof user.phoneNumber | typeof tenant.phone | typeof tenantMember.phoneNumber,
  phone: string,
): SQL => sql`right(${column}, 10) = ${last10(phone)}`;

/** What a read of a person brings along. */
export const memberships = {
  memberships: { with: { tenant: true, role: true }, orderBy: asc(tenantMember.createdAt) },
} as const;

const placesWithoutLogos = {
  memberships: { ...memberships.memberships, with: { tenant: { columns: { logoUrl: false } }, role: true } },
} as const;

export function toAccount<Held extends Place>(row: User & { memberships: Held[] }): Account<Held> {
  const { memberships, ...person } = row;
  return { user: person, memberships: memberships.filter((membership) => !membership.tenant.deletedAt) };
}

async function findUser(where: SQL | undefined, first?: SQL): Promise<Account | undefined> {
  const row = await db.query.user.findFirst({
    where,
    with: memberships,
    orderBy: [sql`${user.deletedAt} is not null`, ...(first ? [sql`${first} desc`] : []), asc(user.createdAt)],
  });
  return row && toAccount(row);
}

/** The person's own e-mail, phone or login id. */
export function findOwn({ kind, key, text }: Identifier): Promise<Account | undefined> {
  if (kind === "email") return findUser(sameText(user.email, key));
  if (kind === "phone") return findUser(endsInPhone(user.phoneNumber, key), eq(user.phoneNumber, key));
  return findUser(or(sameText(user.username, text), sameText(user.email, staffLoginEmail(text))));
}

/** The owner of the shop that has this e-mail or phone, and since when it has that e-mail. */
async function findByShopContact({ kind, key }: Identifier): Promise<{ account?: Account; since: Date } | undefined> {
  if (kind === "name") return undefined;
  const since = sql`coalesce(${tenant.emailSince}, ${tenant.createdAt})`.mapWith(tenant.createdAt);
  const [owner] = await db
    .select({ userId: user.id, since })
    .from(tenantMember)
    .innerJoin(tenant, eq(tenant.id, tenantMember.tenantId))
    .innerJoin(role, eq(role.id, tenantMember.roleId))
    .innerJoin(user, eq(user.id, tenantMember.userId))
    .where(
      and(
        eq(role.code, "OWNER"),
        isNull(tenant.deletedAt),
        isNull(user.deletedAt),
        kind === "email" ? sameText(tenant.email, key) : endsInPhone(tenant.phone, key),
      ),
    )
    .orderBy(kind === "email" ? asc(since) : asc(tenantMember.createdAt))
    .limit(1);
  return owner && { account: await findUser(eq(user.id, owner.userId)), since: owner.since };
}

/** A name or title counts only when a single living person has it: "ravi" works in many shops. */
async function findByUniqueName({ kind, key, text }: Identifier): Promise<Account | undefined> {
  if (kind !== "name") return undefined;
  const found = await db.query.user.findMany({
    where: and(
      isNull(user.deletedAt),
      or(
        sameText(user.fullName, text),
        sql`starts_with(lower(${user.email}), ${`${key}@`})`,
        inArray(
          user.id,
          db.select({ userId: tenantMember.userId }).from(tenantMember).where(sameText(tenantMember.staffTitle, text)),
        ),
      ),
    ),
    with: memberships,
    limit: 2,
  });
  return found.length === 1 ? toAccount(found[0]!) : undefined;
}

async function findById(userId: string): Promise<Account | undefined> {
  return findUser(eq(user.id, userId));
}

/** The sessions, codes and passwords of a person stay usable only while this row lives; a missing one is a fault. */
const changed = <Row>(rows: Row[]): Row => {
  if (!rows[0]) throw new Error("The record to change no longer exists.");
  return rows[0];
};

const readMemberships = (userId: string) =>
  db.query.tenantMember.findMany({
    where: eq(tenantMember.userId, userId),
    with: { tenant: true, role: true },
    orderBy: asc(tenantMember.createdAt),
  });

/** On a staff list, and never signed in by anything that was not the shop's. */
const isOnlyInvited = and(
  eq(user.signupSource, "STAFF_INVITE"),
  isNull(user.passwordHash),
  isNull(user.googleSub),
  isNull(user.emailVerifiedAt),
  eq(user.isPlatformAdmin, false),
)!;

const teamOf = (userId: string) => {
  const shops = db.select({ id: tenantMember.tenantId }).from(tenantMember).where(eq(tenantMember.userId, userId));
  return db.select({ id: tenantMember.userId }).from(tenantMember).where(inArray(tenantMember.tenantId, shops));
};

/** Not to a colleague: their shop knows which of the two it has hired. */
const givesWayTo = (userId: string) => and(isOnlyInvited, notInArray(user.id, teamOf(userId)))!;

/** Whoever is only invited gives an e-mail or phone up to the person who now says that it is theirs, and nothing else. */
async function freeContacts({ email, phoneNumber }: Partial<NewUser>, forUserId = ""): Promise<void> {
  const isGivenUp = (isContact: SQL) =>
    and(isContact, isNull(user.deletedAt), ne(user.id, forUserId), givesWayTo(forUserId));
  if (email) {
    await db
      .update(user)
      .set({ email: null })
      .where(isGivenUp(sameText(user.email, email)));
  }
  if (phoneNumber) {
    await db
      .update(user)
      .set({ phoneNumber: null })
      .where(isGivenUp(endsInPhone(user.phoneNumber, phoneNumber)));
  }
}

async function addShop(userId: string, shop: typeof tenant.$inferInsert): Promise<void> {
  const ownerRole = await ensureOwnerRole();
  const [made] = await db.insert(tenant).values(shop).returning();
  await db.insert(tenantMember).values({ tenantId: made!.id, userId, roleId: ownerRole.id, status: "ACTIVE" });
  await forgetAccount(userId);
}

async function readSession(tokenHash: string) {
  const row = await db.query.session.findFirst({
    where: eq(session.tokenHash, tokenHash),
    with: { user: { with: placesWithoutLogos } },
  });
  if (!row) return undefined;
  const { user: person, ...found } = row;
  const account = toAccount(person);
  return {
    session: found,
    account: { ...account, memberships: account.memberships.filter((place) => isWithin(place, found)) },
  };
}

export const databaseStore: AccountStore = {
  findSession: (tokenHash) => rememberSession(tokenHash, () => readSession(tokenHash)),
  async addSession(values) {
    await db.insert(session).values(values);
    const theirs = eq(session.userId, values.userId);
    const older = db.select({ id: session.id }).from(session).where(theirs);
    await db.delete(session).where(inArray(session.id, older.orderBy(desc(session.expiresAt)).offset(mostDevices)));
  },
  async changeSession(tokenHash, changes) {
    // One that the shop has just ended must not begin again.
    const isOpen = gt(session.expiresAt, accessEnded);
    await db
      .update(session)
      .set(changes)
      .where(and(eq(session.tokenHash, tokenHash), isOpen));
    await forgetAccount(tokenHash);
  },
  async removeSession(tokenHash) {
    await db.delete(session).where(eq(session.tokenHash, tokenHash));
    await forgetAccount(tokenHash);
  },
  async removeSessionsOf(userId, { tokenHash = "", tenantId } = {}) {
    const isThere = tenantId ? eq(session.tenantId, tenantId) : undefined;
    await db.delete(session).where(and(eq(session.userId, userId), ne(session.tokenHash, tokenHash), isThere));
    const isKnownThere = tenantId ? sql`${knownDevice.device} like ${`% ${tenantId}`}` : undefined;
    await db.delete(knownDevice).where(and(eq(knownDevice.userId, userId), isKnownThere));
    await forgetAccount(userId);
  },
  async isSignedInFrom({ userId, tenantId }, address) {
    const isTheirs = and(eq(session.userId, userId), eq(session.ipAddress, address));
    const isThisDoor = tenantId ? eq(session.tenantId, tenantId) : eq(session.isShopOnly, false);
    return (await db.$count(session, and(isTheirs, isThisDoor, gt(session.expiresAt, new Date(nowMs()))))) > 0;
  },
  async rememberDevice(door, device) {
    await db.insert(knownDevice).values(deviceAt(door, device)).onConflictDoNothing();
    const theirs = eq(knownDevice.userId, door.userId);
    const older = db.select({ device: knownDevice.device }).from(knownDevice).where(theirs);
    const gone = older.orderBy(desc(knownDevice.createdAt)).offset(mostDevices);
    await db.delete(knownDevice).where(and(theirs, inArray(knownDevice.device, gone)));
  },
  async isKnownDevice(door, device) {
    const known = deviceAt(door, device);
    const isIt = and(eq(knownDevice.userId, known.userId), eq(knownDevice.device, known.device));
    return (await db.$count(knownDevice, isIt)) > 0;
  },

  async findAccount(identifier) {
    const own = await findOwn(identifier);
    const isLive = own && !own.user.deletedAt;
    if (isLive && (identifier.kind !== "email" || own.user.emailVerifiedAt)) return own;
    const owner = await findByShopContact(identifier);
    if (isLive && !(owner && owner.since < (own.user.emailSince ?? own.user.createdAt))) return own;
    return owner?.account ?? (await findByUniqueName(identifier)) ?? own;
  },
  findById,
  findByGoogle(googleSub, email) {
    return findUser(
      and(isNull(user.deletedAt), or(eq(user.googleSub, googleSub), sameText(user.email, email))),
      sql`${user.googleSub} is not distinct from ${googleSub}`,
    );
  },
  async isTaken({ email, phone }, exceptUserId = "") {
    if (!email && !phone) return false;
    const holder = await db.query.user.findFirst({
      columns: { id: true },
      where: and(
        isNull(user.deletedAt),
        ne(user.id, exceptUserId),
        not(givesWayTo(exceptUserId)),
        or(email ? sameText(user.email, email) : undefined, phone ? endsInPhone(user.phoneNumber, phone) : undefined),
      ),
    });
    return holder !== undefined;
  },

  async addOwner(person, shop) {
    const userId = await db.transaction(async () => {
      await freeContacts(person);
      const [made] = await db.insert(user).values(person).returning({ id: user.id });
      await addShop(made!.id, shop);
      return made!.id;
    });
    return (await findById(userId))!;
  },
  async openShop(userId, shop) {
    return db.transaction(async () => {
      // Two first requests of one person wait for each other here.
      await db.select({ id: user.id }).from(user).where(eq(user.id, userId)).for("update");
      const before = (await readMemberships(userId)).find((place) => isOpen(place));
      if (before) return { membership: before, isNewShop: false };
      await addShop(userId, shop);
      const made = (await readMemberships(userId)).findLast((place) => isOpen(place));
      return { membership: made!, isNewShop: true };
    });
  },
  async changeUser(userId, changes) {
    const values = { ...changes, ...emailSince(user, changes) };
    const person = await db.transaction(async () => {
      await freeContacts(changes, userId);
      return changed(await db.update(user).set(values).where(eq(user.id, userId)).returning());
    });
    await forgetAccount(userId);
    return person;
  },
  async changeTenant(tenantId, changes) {
    const values = { ...changes, ...emailSince(tenant, changes) };
    const shop = changed(await db.update(tenant).set(values).where(eq(tenant.id, tenantId)).returning());
    await forgetAccount(tenantId);
    return shop;
  },
  async changeShopPassword(membershipId, passwordHash) {
    await db.update(tenantMember).set({ passwordHash }).where(eq(tenantMember.id, membershipId));
  },

  async addCode(code) {
    const isOld = lt(otpChallenge.expiresAt, new Date(nowMs() - 24 * 60 * 60_000));
    await db.delete(otpChallenge).where(and(eq(otpChallenge.phoneNumber, code.phoneNumber), isOld));
    // The newest counts, also when the clock was set back since the one before.
    const createdAt = sql`greatest(clock_timestamp(), (select max(created_at) + interval '1 millisecond'
      from otp_challenge where phone_number = ${code.phoneNumber}))`;
    const [made] = await db
      .insert(otpChallenge)
      .values({ ...code, createdAt })
      .returning({ id: otpChallenge.id });
    return made!.id;
  },
  async removeCode(id) {
    await db.delete(otpChallenge).where(eq(otpChallenge.id, id));
  },
  async useCode(key, codeHash, { device, onlyFor, triesFor }) {
    const newest = () =>
      db.query.otpChallenge.findFirst({
        where: and(
          eq(otpChallenge.phoneNumber, key),
          eq(otpChallenge.device, device),
          isNull(otpChallenge.verifiedAt),
          onlyFor && or(eq(otpChallenge.userId, onlyFor.userId), eq(otpChallenge.tenantId, onlyFor.tenantId ?? "")),
        ),
        orderBy: desc(otpChallenge.createdAt),
      });
    const challenge = await newest();
    const now = new Date(nowMs());
    if (!challenge?.userId || challenge.expiresAt <= now) return "missing";
    const tries = await triesFor(challenge.userId);
    const isRight = sql`${otpChallenge.codeHash} = ${codeHash}`;
    const [tried] = await db
      .update(otpChallenge)
      .set({
        verifiedAt: sql`case when ${isRight} then ${now.toISOString()}::timestamptz end`,
        attempts: sql`${otpChallenge.attempts} + case when ${isRight} then 0 else 1 end`,
      })
      .where(
        and(
          eq(otpChallenge.id, challenge.id),
          isNull(otpChallenge.verifiedAt),
          sql`${otpChallenge.attempts} < ${tries}`,
        ),
      )
      .returning();
    if (!tried) return (await newest())?.id === challenge.id ? "exhausted" : "missing";
    if (!tried.verifiedAt) return "wrong";
    const { userId, tenantId } = challenge;
    const places = tenantId ? await readMemberships(userId) : [];
    const isElsewhere = places.some((place) => place.tenantId !== tenantId && !place.tenant.deletedAt);
    return isElsewhere ? "missing" : { userId, tenantId };
  },
};

/** Of one person: whoever signs in again and again fills no table with it. */
const mostDevices = 1_000;

const deviceAt = ({ userId, tenantId }: Door, device: string) => ({
  userId,
  device: tenantId ? `${device} ${tenantId}` : device,
});

/** An address that was there already keeps its time. */
function emailSince(table: typeof user | typeof tenant, { email }: { email?: string | null }) {
  if (email === undefined) return {};
  const now = new Date(nowMs()).toISOString();
  const isSame = sql`lower(${table.email}) is not distinct from lower(${email})`;
  return { emailSince: sql`case when ${isSame} then ${table.emailSince} else ${now}::timestamptz end` };
}

const isOpen = ({ status, tenant }: Membership) => status === "ACTIVE" && !tenant.deletedAt;
