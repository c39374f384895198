/** The shop's own record, as the generic routes read and change it. Nobody ever sees another shop's. */
import { isDatabaseConfigured } from "../../db/client.ts";
import { PostgresRepositoryAdapter, type RecordData, type StoredRecord } from "../../db/repositories/index.ts";
import { firstText, normalizeIndianPhone } from "../accounts/identifiers.ts";
import { proveShopEmail } from "../accounts/proof.ts";
import { type Call, created, refuse } from "../http/route.ts";

type Shop = StoredRecord<"tenant">;
const shops = new PostgresRepositoryAdapter("tenant");

export async function readCurrentShop({ tenant }: Call) {
  const { tenantId: id } = tenant;
  const stub = { id, slug: id, name: `Tenant ${id}`, status: "ACTIVE", currency: "INR" };
  return { tenant: (await shops.findById(id)) ?? stub };
}

export async function listShops({ tenant }: Call) {
  const found = await shops.findById(tenant.tenantId);
  const tenants = found ? [found] : [];
  return { count: tenants.length, tenants };
}

export async function readShop({ tenant, params }: Call) {
  requireSame(tenant.tenantId, params.id);
  return { tenant: (await shops.findById(tenant.tenantId)) ?? refuse(404, "NOT_FOUND", "Tenant not found") };
}

/** With a database the record exists since sign-up; what is given then changes it, except the kind of business. */
export async function createShop(call: Call) {
  const { tenant, body } = call;
  const name = firstText(body, "name");
  const id = firstText(body, "id");
  const givenSlug = firstText(body, "slug");
  if (!name || (!givenSlug && !id)) refuse(400, "VALIDATION_ERROR", "Tenant name and slug are required.");
  if (id) requireSame(tenant.tenantId, id);

  const tradeName = firstText(body, "tradeName") || name;
  const gstin = firstText(body, "gstin") || null;
  const phone = firstText(body, "phone") || null;
  const email = firstText(body, "email") || null;
  if (isDatabaseConfigured) {
    await proveShopEmail(call, email);
    const given = { legalName: name, tradeName, taxIdentifier: gstin, phone: phone && storedPhone(phone), email };
    const changed = await shops.update(tenant.tenantId, withoutMissing(given));
    return created({ tenant: inGenericNames(changed) });
  }
  const slug = givenSlug || tenant.tenantId;
  const industry = firstText(body, "industry") || "RETAIL";
  const record = { id: tenant.tenantId, slug, name, tradeName, gstin, phone, email, industry };
  return created({
    tenant: await shops.create({ ...record, status: "ACTIVE", currency: "INR" } as RecordData<"tenant">),
  });
}

export async function changeShop(call: Call) {
  const { tenant, params, body } = call;
  if (params.id !== tenant.tenantId) {
    refuse(403, "CROSS_TENANT_ACCESS_DENIED", "Cannot update records of a foreign tenant.");
  }
  refuseNewCategory(body);
  const changes = readShopFields(body);
  await proveShopEmail(call, changes.email as string | null | undefined);
  return { tenant: await shops.update(tenant.tenantId, changes) };
}

/** The kind of business decides about taxes, screens and stored books, so it stays what it was at sign-up. */
export function refuseNewCategory(body: Record<string, unknown>): void {
  if (!["businessCategory", "industryType", "industry"].some((field) => field in body)) return;
  const message = "Business Category is permanently locked after signup and cannot be changed.";
  refuse(403, "CATEGORY_LOCKED", message);
}

/** A number that can be called is stored in the form by which people sign in; anything else as it was typed. */
export const storedPhone = (phone: string): string => normalizeIndianPhone(phone) || phone;

const required = ["tradeName", "legalName"] as const;
const optional = ["address", "phone", "email", "taxIdentifier", "logoUrl"] as const;

function readShopFields(body: Record<string, unknown>): RecordData<"tenant"> {
  const changes: RecordData<"tenant"> = {};
  for (const field of required) {
    if (typeof body[field] === "string") changes[field] = body[field];
  }
  for (const field of optional) {
    const value = body[field];
    if (typeof value === "string" || value === null) changes[field] = value;
  }
  if (changes.phone) changes.phone = storedPhone(changes.phone);
  return changes;
}

function requireSame(boundId: string, id: string | undefined): void {
  if (id === boundId) return;
  const message = `Tenant '${boundId}' is forbidden from accessing tenant '${id}'.`;
  refuse(403, "CROSS_TENANT_ACCESS_DENIED", message);
}

const withoutMissing = (fields: RecordData<"tenant">): RecordData<"tenant"> =>
  Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== null));

const inGenericNames = (shop: Shop) => ({
  id: shop.id,
  slug: shop.slug,
  name: shop.legalName,
  tradeName: shop.tradeName,
  gstin: shop.taxIdentifier,
  phone: shop.phone,
  email: shop.email,
  industry: shop.industryType,
  status: shop.status,
  currency: shop.currencyCode,
});
