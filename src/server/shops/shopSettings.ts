/** The owner's settings of the shop: what bills, menus and messages say about it. */
import { isDatabaseConfigured } from "../../db/client.ts";
import { nowIso } from "../../shared/clock.ts";
import { createInitialState } from "../../utils/restaurantOmniEngine/floor.ts";
import type { RestaurantMeta } from "../../utils/restaurantOmniEngine/types.ts";
import { firstText } from "../accounts/identifiers.ts";
import { proveShopEmail } from "../accounts/proof.ts";
import { accounts, type Tenant } from "../accounts/store.ts";
import type { Call } from "../http/route.ts";
import { changeServerCopy, readBooks } from "../restaurant/snapshots.ts";
import { refuseNewCategory, storedPhone } from "./ownShop.ts";
import { profileCopies } from "./profileCopies.ts";

export async function handleUpdateTenantProfileOrSettings(call: Call) {
  const { tenant: caller, body } = call;
  refuseNewCategory(body);
  const changes = readRow(body);
  // Bills show the new address at once. Codes that sign people in follow it once somebody has proven who he is.
  if (firstText(body, "currentPassword", "otp")) await proveShopEmail(call, changes.email);
  else delete changes.email;
  const { tenantId } = caller;
  const header = readHeader(body);
  const fields = readFields(body.fields);
  if (fields) {
    const { restaurantMeta: before } = await readBooks(tenantId, ["restaurantMeta"]);
    header.profileFields = { ...before?.profileFields, ...fields };
  }
  const restaurantMeta = await saveHeader(tenantId, header);
  const given = givenTexts(body);
  const copied = { tagline: given("tagline"), address: given("address"), phone: given("phone") || undefined };
  for (const copy of profileCopies) await copy.save(tenantId, copied);

  if (Object.keys(changes).length === 0) return { tenantId, restaurantMeta };
  const tenant = await accounts().changeTenant(tenantId, changes);
  return isDatabaseConfigured ? { tenant, restaurantMeta } : { tenantId, restaurantMeta };
}

/** What a device that is new to the shop shows, prints and sends; the PIN's hash stays here. */
export async function readShopSettings({ tenant }: Call) {
  const { restaurantMeta = {} } = await readBooks(tenant.tenantId, ["restaurantMeta"]);
  const { tagline, phone, ownerEmail, address, gstin, fssai, headerNote, footerNote, showLogo } = restaurantMeta;
  // How the shop taxes stands in the header; an older page, which also told it here, would take up what held then.
  const profileFields = Object.fromEntries(
    Object.entries(restaurantMeta.profileFields ?? {}).filter(([field]) => !field.startsWith("gst.")),
  );
  return { tagline, phone, ownerEmail, address, gstin, fssai, headerNote, footerNote, showLogo, profileFields };
}

/** A few dozen short fields under plain names; anything else a device sends is left out. */
function readFields(given: unknown): RestaurantMeta["profileFields"] {
  if (typeof given !== "object" || !given) return undefined;
  const isKept = ([name, value]: [string, unknown]) =>
    /^[a-zA-Z]+[0-9]?(?:\.[a-zA-Z]+[0-9]?)?$/.test(name) &&
    (["number", "boolean"].includes(typeof value) || (typeof value === "string" && value.length <= 2000));
  return Object.fromEntries(Object.entries(given).filter(isKept).slice(0, 60));
}

/** The header of every bill and menu; the shop's devices take it with their next pull. */
async function saveHeader(tenantId: string, restaurantMeta: RestaurantMeta): Promise<RestaurantMeta> {
  await changeServerCopy(tenantId, "profile_update", async (books) => {
    if (!books.head) books.begin(createInitialState(tenantId));
    // Each line gets its time, or one that a device has typed long ago would come after it.
    await books.joinDocument({ restaurantMeta });
  });
  return (await readBooks(tenantId, ["restaurantMeta"])).restaurantMeta ?? {};
}

/** A field of the body, trimmed; undefined when it was not given as a text. */
const givenTexts =
  (body: Record<string, unknown>) =>
  (field: string): string | undefined => {
    const value = body[field];
    return typeof value === "string" ? value.trim() : undefined;
  };

/** Names and contacts are never emptied; the address, the GSTIN and the logo can be. */
function readRow(body: Record<string, unknown>): Partial<Tenant> {
  const given = givenTexts(body);
  const changes: Partial<Tenant> = {};
  for (const field of ["tradeName", "legalName", "email"] as const) {
    const text = given(field);
    if (text) changes[field] = text;
  }
  const phone = given("phone");
  if (phone) changes.phone = storedPhone(phone);
  const address = given("address");
  if (address !== undefined) changes.address = address;
  const gstin = given("gstin");
  if (gstin !== undefined) changes.taxIdentifier = gstin || null;
  if ("logoUrl" in body) changes.logoUrl = given("logoUrl") || null;
  return changes;
}

const headerTexts = {
  tagline: "tagline",
  phone: "phone",
  email: "ownerEmail",
  address: "address",
  gstin: "gstin",
  fssai: "fssai",
  headerNote: "headerNote",
  footerNote: "footerNote",
} as const;

function readHeader(body: Record<string, unknown>): RestaurantMeta {
  const given = givenTexts(body);
  const header: RestaurantMeta = {};
  const name = given("tradeName");
  if (name) header.name = name;
  for (const [field, place] of Object.entries(headerTexts)) {
    const text = given(field);
    if (text !== undefined) header[place] = text;
  }
  // A removed logo is said outright: a missing field would leave the old one on every device.
  for (const field of ["logoUrl", "monoLogoUrl"] as const) {
    if (field in body) header[field] = given(field) || null;
  }
  if (typeof body.showLogo === "boolean") header.showLogo = body.showLogo;
  if ("logoZoomPercent" in body) {
    header.logoZoomPercent = Math.min(Math.max(Math.round(Number(body.logoZoomPercent)) || 100, 50), 150);
  }
  // What was typed without a network may have been typed anew on another device since.
  const times = Object.entries(Object(body.changedAt)).filter(
    ([field, at]) => field in header && typeof at === "string" && at <= nowIso(),
  );
  header.changedAt = Object.fromEntries(times) as Record<string, string>;
  return header;
}
