/** Takes a shop out of service with the people who work nowhere else, brings it back whole, or erases it for good. */
import { and, asc, desc, eq, inArray, isNotNull, isNull, ne } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../../db/client.ts";
import { legalHold, session, tenant, tenantMember, user } from "../../../db/schema.ts";
import { extractCityFromAddress } from "../../../shared/address.ts";
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { forgetAccount } from "../../accounts/rememberedSessions.ts";
import { findShopOwner } from "../../accounts/shopOwner.ts";
import { accounts } from "../../accounts/store.ts";
import { type Call, Refusal, refuse } from "../../http/route.ts";
import { deleteRowsOf, removeTraces } from "../../shops/traces.ts";
import { pauseWhatsAppLink, resumeWhatsAppLink } from "../../whatsapp/index.ts";
import { cutText } from "../forms.ts";
import { type ConsoleShop, categoryOf, nameOf, readShop, withPeople } from "./list.ts";

export async function moveToBin({ params, body }: Call) {
  const tenantId = params.tenantId!;
  if (!isDatabaseConfigured) return { tenantId, message: "Moved to Recycle Bin (local memory mode)." };
  const shop = (await readShop(tenantId)) ?? refuse(404, "TENANT_NOT_FOUND", "Shop account not found.");
  const marks = { deletedAt: new Date(nowMs()), deletedBy: cutText(body.deletedBy) || "Super Admin" };
  await db
    .transaction(async () => {
      await db
        .update(tenant)
        .set({ ...marks, status: "ARCHIVED" })
        .where(eq(tenant.id, tenantId));
      await db.delete(session).where(eq(session.tenantId, tenantId));
      const leaving = await peopleOnlyOf(shop, { amongLive: true });
      if (leaving.length > 0) await db.update(user).set(marks).where(inArray(user.id, leaving));
    })
    .catch(failing("SOFT_DELETE_FAILED", "Unable to move account to Recycle Bin."));
  await forgetAccount(tenantId);
  await pauseWhatsAppLink(tenantId);
  return { tenantId, message: `${nameOf(shop)} moved to Recycle Bin.` };
}

export async function listBin() {
  if (!isDatabaseConfigured) return { items: [] };
  const shops = await db.query.tenant.findMany({
    ...withPeople,
    where: isNotNull(tenant.deletedAt),
    orderBy: desc(tenant.deletedAt),
  });
  return { items: shops.map(toDeletedAccount) };
}

function toDeletedAccount(shop: ConsoleShop) {
  const login = findShopOwner(shop.members)?.user;
  return {
    tenantId: shop.id,
    shopName: nameOf(shop),
    ownerName: login?.fullName || shop.legalName || "Shop Owner",
    phoneNumber: login?.phoneNumber || shop.phone || "",
    email: login?.email || shop.email || "",
    businessCategory: categoryOf(shop),
    city: extractCityFromAddress(shop.address),
    deletedAt: shop.deletedAt?.toISOString() ?? nowIso(),
    deletedBy: shop.deletedBy || "Super Admin",
    createdAt: shop.createdAt.toISOString(),
  };
}

export async function restoreFromBin({ params }: Call) {
  const tenantId = params.tenantId!;
  if (!isDatabaseConfigured) return { tenantId, message: "Restored account cleanly." };
  const shop = (await readShop(tenantId)) ?? refuse(404, "TENANT_NOT_FOUND", "Account not found in Recycle Bin.");
  const live = { deletedAt: null, deletedBy: null };
  await db
    .transaction(async () => {
      await db
        .update(tenant)
        .set({ ...live, status: "ACTIVE" })
        .where(eq(tenant.id, tenantId));
      for (const { user: login } of shop.members) {
        // Who was only invited, and has an account of his own since, does not come back beside it.
        if (!login.deletedAt || login.deletedBy === "SIGNUP") continue;
        await requireFreeContacts(login);
        await db.update(user).set(live).where(eq(user.id, login.id));
      }
    })
    .catch(failing("RESTORE_FAILED", "Unable to restore account."));
  await forgetAccount(tenantId);
  await resumeWhatsAppLink(tenantId);
  return { tenantId, message: `${nameOf(shop)} restored successfully.` };
}

/** Two live accounts with one phone: a code for it could open the wrong shop. */
async function requireFreeContacts({ id, email, phoneNumber }: typeof user.$inferSelect): Promise<void> {
  const isTaken = (contact: { email?: string; phone?: string }) => accounts().isTaken(contact, id);
  const taken =
    (email && (await isTaken({ email })) && email) ||
    (phoneNumber && (await isTaken({ phone: phoneNumber })) && phoneNumber);
  if (!taken) return;
  refuse(
    400,
    "RESTORE_FAILED",
    `Another live account uses ${taken} now. Change it there first, then restore this shop.`,
  );
}

export async function deleteForGood({ params }: Call) {
  const tenantId = params.tenantId!;
  if (!isDatabaseConfigured) return { tenantId, message: "Permanently deleted." };
  const shop = (await readShop(tenantId)) ?? refuse(404, "TENANT_NOT_FOUND", "Account not found.");
  const failed = "PERMANENT_DELETE_FAILED";
  await db
    .transaction(async () => {
      // A colleague may have restored it since the list was opened.
      const [present] = await db
        .select({ deletedAt: tenant.deletedAt })
        .from(tenant)
        .where(eq(tenant.id, tenantId))
        .for("update");
      if (!present?.deletedAt) refuse(400, failed, "This shop is in use. Move it to the Recycle Bin first.");
      const holds = await db.$count(legalHold, and(eq(legalHold.tenantId, tenantId), eq(legalHold.status, "ACTIVE")));
      if (holds > 0) refuse(400, failed, "Records of this shop are under a legal hold and must be kept.");
      const orphans = await peopleOnlyOf(shop, { amongLive: false });
      await deleteRowsOf(tenantId);
      await db.delete(tenant).where(eq(tenant.id, tenantId));
      if (orphans.length > 0) await db.delete(user).where(inArray(user.id, orphans));
    })
    .catch(failing(failed, "Unable to permanently delete account."));
  await forgetAccount(tenantId);
  await removeTraces(tenantId);
  return { tenantId, message: `${nameOf(shop)} permanently erased from database.` };
}

/** Members who belong to no other shop, or to no other live one. Whoever runs the platform is never among them. */
async function peopleOnlyOf({ id, members }: ConsoleShop, { amongLive }: { amongLive: boolean }): Promise<string[]> {
  const ids = members.filter(({ user }) => !user.isPlatformAdmin).map(({ userId }) => userId);
  if (ids.length === 0) return [];
  const elsewhere = await db
    .select({ userId: tenantMember.userId })
    .from(tenantMember)
    .innerJoin(tenant, eq(tenant.id, tenantMember.tenantId))
    .where(and(inArray(tenantMember.userId, ids), ne(tenant.id, id), amongLive ? isNull(tenant.deletedAt) : undefined))
    .orderBy(asc(tenantMember.userId));
  return ids.filter((userId) => !elsewhere.some((place) => place.userId === userId));
}

/** Nothing was changed; the database's own words stay in the log. */
const failing =
  (code: string, message: string) =>
  (error: unknown): never => {
    if (error instanceof Refusal) throw error;
    console.error(`[Console] ${code}:`, error instanceof Error ? (error.cause ?? error.message) : error);
    return refuse(400, code, message);
  };
