/**
 * The sign-ins that a shop gives its staff. A login is a person's account joined to the shop, with a password for this
 * shop alone: the same account can work in several shops, and none of them opens another.
 */
import { and, asc, eq, isNull, or, sql } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { isTaken } from "../../db/failures.ts";
import { role, session, tenant, tenantMember, user } from "../../db/schema.ts";
import { last10 } from "../../shared/phones.ts";
import {
  getDefaultModulesForRoleCode,
  MAX_CO_ADMINS_PER_SHOP,
  MAX_TOTAL_ADMINS_PER_SHOP,
  sanitizeAllowedModules,
} from "../../shared/staffModules.ts";
import { type Call, created, refuse, type TenantContext } from "../http/route.ts";
import { disconnectWhatsAppSession, getWhatsAppSessionStatus } from "../whatsapp/sessions.ts";
import { sameText } from "./databaseStore.ts";
import { endReportsTo, welcomeBackToReports } from "./formerStaff.ts";
import { seesPayroll } from "./guards.ts";
import { noteNewSecret } from "./guessing.ts";
import { firstText, isSamePhone } from "./identifiers.ts";
import { accessEnded } from "./records.ts";
import { forgetAccount } from "./rememberedSessions.ts";
import { ensureRole, type Role } from "./roles.ts";
import { hashStaffPassword } from "./secrets.ts";
import { isTeamMember, knownAs, titleOf } from "./sessions.ts";
import { parseAccessLevel, readStaffLogin, type StaffLogin, staffRoles } from "./staffLogins.ts";
import type { Membership, User } from "./store.ts";

const MAX_VERIFIED_STAFF = 25;

export async function listStaff({ tenant: caller }: Call) {
  const places = isDatabaseConfigured ? await readTeam(caller.tenantId) : [];
  const coAdminsCount = places.filter(isCoAdmin).length;
  const isKnownTo = ({ userId }: TeamMember) => seesPayroll(caller) || userId === caller.userId;
  return {
    maxStaffLimit: MAX_VERIFIED_STAFF,
    adminCounts: { totalAdmins: 1 + coAdminsCount, coAdminsCount, maxAdmins: MAX_TOTAL_ADMINS_PER_SHOP },
    staff: places.map((place) => ({
      ...toRecord(place),
      ...(!isKnownTo(place) && { email: null, phoneNumber: null }),
    })),
  };
}

export async function addStaff({ body, tenant: caller }: Call) {
  requireDatabase();
  const level = parseAccessLevel(body.accessLevel);
  if (level === "CO_ADMIN") requirePrimaryOwner(caller, "create Co-Admin accounts");
  const fullName = firstText(body, "name");
  const login = readStaffLogin(body);
  const password = firstText(body, "password");
  if (!fullName) refuse(400, "VALIDATION_ERROR", "Full name is required.");
  if (!login.email && !login.phone) {
    const message = "Provide a valid Username / Login ID, Email ID, or 10-digit Mobile Number.";
    refuse(400, "VALIDATION_ERROR", message);
  }
  requireLength(password);
  const staffRole = await ensureRole(staffRoles[level]);
  const passwordHash = password ? await hashStaffPassword(password) : null;

  const added = await db
    .transaction(async () => {
      await lockTeam(caller.tenantId);
      const team = await readTeam(caller.tenantId);
      if (level === "CO_ADMIN") requireRoomForAdmin(team);
      if (team.length >= MAX_VERIFIED_STAFF) {
        const message = `Maximum ${MAX_VERIFIED_STAFF} team members allowed per business.`;
        refuse(400, "STAFF_LIMIT_REACHED", message);
      }
      // Somebody else may have this number for an account of his own by now.
      if (team.some((one) => isSamePhone(one.phoneNumber, login.phone) || (one.email && one.email === login.email))) {
        refuseMember();
      }
      const known = await findPerson(login);
      if (known) await requireFree(known, login, caller);
      const person = known ? await welcomeBack(known, fullName) : await addPerson(login, fullName, password !== "");
      const [place] = await db
        .insert(tenantMember)
        .values({
          tenantId: caller.tenantId,
          userId: person.id,
          roleId: staffRole.id,
          staffTitle: firstText(body, "staffTitle") || staffRole.name,
          fullName,
          phoneNumber: login.phone || null,
          email: login.email || null,
          passwordHash,
          needsShopPassword: known !== undefined && !isSameMailbox(known, login),
          allowedModules: sanitizeAllowedModules(body.allowedModules, staffRole.code),
        })
        .returning();
      await forgetAccount(person.id);
      return { ...place!, user: person, role: staffRole };
    })
    .catch((error) => {
      // Two shops adding the same new person at once.
      if (isTaken(error)) refuseTakenLogin();
      throw error;
    });
  await welcomeBackToReports(caller.tenantId, [added.user.email, added.user.phoneNumber]);
  if (passwordHash) await noteNewSecret(added);
  return created({ staff: toRecord(added), passwordChanged: passwordHash !== null });
}

export async function changeStaff({ body, params, tenant: caller }: Call) {
  requireDatabase();
  const level = firstText(body, "accessLevel") ? parseAccessLevel(body.accessLevel) : undefined;
  const password = firstText(body, "password");
  requireLength(password);
  const newRole = level ? await ensureRole(staffRoles[level]) : undefined;
  const passwordHash = password ? await hashStaffPassword(password) : undefined;
  const fullName = firstText(body, "name") || undefined;
  const status = ["ACTIVE", "SUSPENDED"].find((each) => each === body.status);

  const { place, passwordChanged } = await db.transaction(async () => {
    await lockTeam(caller.tenantId);
    const before = await findMember(caller, params.memberId!, "Staff or Co-Admin member not found.");
    if (isCoAdmin(before) || level === "CO_ADMIN") requirePrimaryOwner(caller, "modify Co-Admin accounts");
    if (level === "CO_ADMIN" && !isCoAdmin(before)) requireRoomForAdmin(await readTeam(caller.tenantId));
    if (fullName && (await isOnlyOurs(before))) {
      await db.update(user).set({ fullName }).where(eq(user.id, before.userId));
    }
    await db
      .update(tenantMember)
      .set({
        roleId: newRole?.id ?? before.roleId,
        staffTitle: firstText(body, "staffTitle") || before.staffTitle,
        fullName,
        allowedModules: modulesAfter(before, newRole ?? before.role, body.allowedModules),
        passwordHash,
        status,
      })
      .where(eq(tenantMember.id, before.id));
    const place = (await readTeam(caller.tenantId)).find(({ id }) => id === before.id);
    const passwordChanged = passwordHash !== undefined;
    if (place?.status === "SUSPENDED") await endAccess(before);
    else if (passwordChanged) await endSessions(before);
    await forgetAccount(before.userId);
    return { place: place ?? refuseMissing("Staff or Co-Admin member not found."), passwordChanged };
  });
  if (passwordChanged) await noteNewSecret(place);
  return { staff: toRecord(place), passwordChanged };
}

export async function removeStaff({ params, tenant: caller }: Call) {
  requireDatabase();
  const { user: person, ...given } = await db.transaction(async () => {
    await lockTeam(caller.tenantId);
    const place = await findMember(caller, params.memberId!, "Staff member not found.");
    if (isCoAdmin(place)) requirePrimaryOwner(caller, "remove a Co-Admin");
    await endAccess(place);
    await db.delete(tenantMember).where(eq(tenantMember.id, place.id));
    // Whoever comes back one day, or opens a shop, proves anew who they are.
    if (await isOnlyOurs(place)) {
      await db.update(user).set({ passwordHash: null }).where(eq(user.id, place.userId));
    }
    await forgetAccount(place.userId);
    return place;
  });
  await endReportsTo(caller.tenantId, [person.email, person.phoneNumber, given.email, given.phoneNumber]);
  for (const phone of new Set([person.phoneNumber, given.phoneNumber])) await unlinkPhoneOf(caller.tenantId, phone);
  return { success: true };
}

/** Everything that the shop writes to its customers stands on the phone that it is linked to, and so do its reports. */
async function unlinkPhoneOf(tenantId: string, phone: string | null): Promise<void> {
  const link = await getWhatsAppSessionStatus(tenantId).catch(() => undefined);
  if (phone && isSamePhone(link?.phoneNumber, phone)) await disconnectWhatsAppSession(tenantId);
}

type TeamMember = Omit<Membership, "tenant" | "role"> & { user: User; role: Pick<Role, "code" | "name"> };

const isCoAdmin = (place: Pick<TeamMember, "role">): boolean => place.role.code === "CO_ADMIN";

/** With the contacts that the shop itself wrote down: what another one knows of the person is not told. */
const toRecord = ({ user: person, ...place }: TeamMember) => ({
  id: place.id,
  userId: place.userId,
  name: knownAs(person, place).fullName,
  email: knownAs(person, place).email,
  phoneNumber: knownAs(person, place).phoneNumber,
  accessLevel: parseAccessLevel(place.role.code),
  roleCode: place.role.code,
  staffTitle: titleOf(place),
  allowedModules: sanitizeAllowedModules(place.allowedModules, place.role.code),
  hasPassword: Boolean(place.passwordHash || (person.passwordHash && !place.needsShopPassword)),
  status: place.status,
  createdAt: place.createdAt.toISOString(),
});

/** Everyone but the owner, the oldest first. */
async function readTeam(tenantId: string): Promise<TeamMember[]> {
  const places = await db.query.tenantMember.findMany({
    where: eq(tenantMember.tenantId, tenantId),
    with: { user: true, role: true },
    orderBy: asc(tenantMember.createdAt),
  });
  return places.filter(isTeamMember);
}

async function findMember(caller: TenantContext, memberId: string, message: string): Promise<TeamMember> {
  const team = await readTeam(caller.tenantId);
  return team.find(({ id }) => id === memberId) ?? refuseMissing(message);
}

/** Counting the team and adding to it must not overlap with another such request. */
const lockTeam = (tenantId: string) =>
  db.select({ id: tenant.id }).from(tenant).where(eq(tenant.id, tenantId)).for("update");

const sessionsIn = ({ userId, tenantId }: TeamMember) =>
  and(eq(session.userId, userId), eq(session.tenantId, tenantId));
const endSessions = (place: TeamMember) => db.delete(session).where(sessionsIn(place));
const endAccess = (place: TeamMember) => db.update(session).set({ expiresAt: accessEnded }).where(sessionsIn(place));

/** Demoted admins lose what only admins had; otherwise the ticks stay until new ones come. */
function modulesAfter(before: TeamMember, newRole: Pick<Role, "code">, ticked: unknown) {
  if (Array.isArray(ticked)) return sanitizeAllowedModules(ticked, newRole.code);
  const isDemoted = isCoAdmin(before) && newRole.code !== "CO_ADMIN";
  return isDemoted ? getDefaultModulesForRoleCode(newRole.code) : before.allowedModules;
}

const readPlaces = (userId: string) =>
  db
    .select({ tenantId: tenantMember.tenantId, code: role.code })
    .from(tenantMember)
    .innerJoin(role, eq(role.id, tenantMember.roleId))
    .innerJoin(tenant, eq(tenant.id, tenantMember.tenantId))
    .where(and(eq(tenantMember.userId, userId), isNull(tenant.deletedAt)));

/** Whether the shop may set the person's name and password: nothing else opens with them. */
const isOnlyOurs = async ({ user: person, tenantId }: TeamMember): Promise<boolean> =>
  !person.isPlatformAdmin && (await readPlaces(person.id)).every((place) => place.tenantId === tenantId);

async function findPerson({ email, phone }: StaffLogin): Promise<User | undefined> {
  const [found] = await db
    .select()
    .from(user)
    .where(
      and(
        isNull(user.deletedAt),
        or(
          email ? sameText(user.email, email) : undefined,
          phone ? sql`right(${user.phoneNumber}, 10) = ${last10(phone)}` : undefined,
        ),
      ),
    )
    .orderBy(asc(user.createdAt))
    .limit(1);
  return found;
}

async function requireFree(person: User, login: StaffLogin, caller: TenantContext): Promise<void> {
  const places = await readPlaces(person.id);
  if (places.some(({ tenantId }) => tenantId === caller.tenantId)) {
    refuseMember();
  }
  if (places.some(({ code }) => code === "OWNER")) {
    const message =
      "This Email/Mobile already owns a separate shop account. Use a dedicated staff Email or mobile number.";
    refuse(409, "OWNS_ANOTHER_SHOP", message);
  }
  // A short login id such as "ravi" says nothing about the person: in another shop it is another Ravi.
  const isKnownByNameOnly = login.isMadeUp && person.email === login.email;
  // Who runs the platform belongs to no shop, and no shop may choose that password.
  if ((isKnownByNameOnly && places.length > 0) || person.isPlatformAdmin) refuseTakenLogin();
}

/** Who belongs to no other shop is called as this one calls them. */
async function welcomeBack(person: User, fullName: string): Promise<User> {
  if ((await readPlaces(person.id)).length > 0) return person;
  const [changed] = await db.update(user).set({ fullName }).where(eq(user.id, person.id)).returning();
  return changed!;
}

/** A phone number says nothing about the mailbox that another shop, or nobody knows who, put beside it. */
const isSameMailbox = (person: User, { email }: StaffLogin): boolean =>
  email !== "" && email.toLowerCase() === person.email?.toLowerCase();

async function addPerson({ email, phone }: StaffLogin, fullName: string, hasPassword: boolean): Promise<User> {
  const [made] = await db
    .insert(user)
    .values({
      email: email || null,
      phoneNumber: phone || null,
      authProvider: hasPassword ? "PASSWORD" : email ? "GOOGLE" : "OTP",
      fullName,
      onboardingCompleted: true,
      signupSource: "STAFF_INVITE",
    })
    .returning();
  return made!;
}

function requirePrimaryOwner({ isPrimaryOwner }: TenantContext, deed: string): void {
  if (!isPrimaryOwner) refuse(403, "PRIMARY_OWNER_ONLY", `Only the 1st Primary Shop Owner can ${deed}.`);
}
function requireRoomForAdmin(team: TeamMember[]): void {
  if (team.filter(isCoAdmin).length < MAX_CO_ADMINS_PER_SHOP) return;
  const message = `Maximum ${MAX_TOTAL_ADMINS_PER_SHOP} Admins allowed per shop (1 Primary Owner + ${MAX_CO_ADMINS_PER_SHOP} Co-Admins).`;
  refuse(400, "ADMIN_LIMIT_REACHED", message);
}
function requireLength(password: string): void {
  if (password && password.length < 4) refuse(400, "VALIDATION_ERROR", "Password must be at least 4 characters.");
}
function requireDatabase(): void {
  if (!isDatabaseConfigured) refuse(503, "DB_UNAVAILABLE", "PostgreSQL database is required.");
}
const refuseMissing = (message: string): never => refuse(404, "NOT_FOUND", message);
const refuseMember = (): never =>
  refuse(409, "ALREADY_MEMBER", "This Email or Mobile number is already added to your shop team.");
const refuseTakenLogin = (): never =>
  refuse(409, "LOGIN_ID_IN_USE", `This Login ID is already in use. Choose another one, or add the mobile number.`);
