/** The stores of a business: opened, named, paused, and what each of them hides. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { append, replaced } from "../../shared/lists.ts";
import { normalizePhoneNumber } from "../../shared/phones.ts";
import { refused } from "../../shared/refused.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { branchEngine } from "../branches/index.ts";
import { logStoreAudit, stores, storesPrefix, visibility } from "./books.ts";
import { sampleBusinesses, usualSettings } from "./samples.ts";
import type {
  NewStore,
  OnlineStore,
  ProductVisibility,
  StoreActor,
  StoreOutcome,
  StoreStatus,
  VisibilityMap,
} from "./types.ts";

const admin: StoreActor = { id: "usr_admin", name: "Admin User" };

export const listOnlineStores = (businessId: string): readonly OnlineStore[] => stores.read(businessId);

export const getOnlineStoreById = (businessId: string, storeId: string): OnlineStore | null =>
  stores.read(businessId).find((store) => store.storeId === storeId) ?? null;

const asSlug = (slug: string): string => slug.trim().toLowerCase();

/** Addresses are one for all shops, so the stores of every business on this device are looked through. */
export function validateStoreSlug(
  slug: string,
  exceptStoreId?: string,
): { valid: true } | { valid: false; error: string } {
  const sought = asSlug(slug ?? "");
  const no = (error: string) => ({ valid: false, error }) as const;
  if (!/^[a-z0-9-]+$/.test(sought)) return no("Slug may only contain lowercase letters, numbers, and hyphens.");
  if (sought.length < 3 || sought.length > 50) return no("Slug must be between 3 and 50 characters long.");
  const isTaken = businesses().some((businessId) =>
    stores.read(businessId).some((store) => store.storeId !== exceptStoreId && asSlug(store.slug) === sought),
  );
  return isTaken ? no(`The store URL slug "${sought}" is already in use.`) : { valid: true };
}

function businesses(): readonly string[] {
  const stored: string[] = [];
  for (let at = 0; at < safeStorage.length; at++) {
    const key = safeStorage.key(at);
    if (key?.startsWith(storesPrefix)) stored.push(key.slice(storesPrefix.length));
  }
  return [...new Set([...sampleBusinesses, ...stored])];
}

export function createOnlineStore(businessId: string, input: NewStore, actor = admin): StoreOutcome {
  const storeName = input.storeName.trim();
  if (!storeName) return refused("NAME", "Store Name is required.");
  const slug = validateStoreSlug(input.slug);
  if (!slug.valid) return refused("SLUG", slug.error);

  const known = stores.read(businessId);
  const now = nowIso();
  const branchName = input.branchId && branchEngine.getBranchById(businessId, input.branchId)?.name;
  const store: OnlineStore = {
    storeId: newStoreId(businessId, known),
    businessId,
    ...(input.branchId && { branchId: input.branchId }),
    ...(branchName && { branchName }),
    storeName,
    slug: asSlug(input.slug),
    description: input.description.trim(),
    contactPhone: normalizePhoneNumber(input.contactPhone),
    contactEmail: input.contactEmail.trim().toLowerCase(),
    address: input.address,
    currency: "INR",
    status: "ACTIVE",
    visibility: "PUBLIC",
    settings: { ...usualSettings, ...input.settings },
    createdAt: now,
    updatedAt: now,
  };
  stores.advance(businessId, append(known, [store]));
  const what = `Created Online Store "${storeName}" with slug "/store/${store.slug}".`;
  logStoreAudit(businessId, store.storeId, "STORE_CREATED", what, actor);
  return { success: true, store };
}

function newStoreId(businessId: string, known: readonly OnlineStore[]): string {
  const ids = new Set(known.map(({ storeId }) => storeId));
  for (let ms = nowMs(); ; ms++) {
    const id = `store_${businessId}_${ms}`;
    if (!ids.has(id)) return id;
  }
}

const unknown = () => refused("NOT_FOUND", "Store not found or unauthorized.");

export function updateOnlineStore(
  businessId: string,
  storeId: string,
  changes: Partial<OnlineStore>,
  actor = admin,
): StoreOutcome {
  const before = getOnlineStoreById(businessId, storeId);
  if (!before) return unknown();
  if (changes.slug !== undefined) {
    const slug = validateStoreSlug(changes.slug, storeId);
    if (!slug.valid) return refused("SLUG", slug.error);
  }
  const slug = asSlug(changes.slug ?? before.slug);
  const store: OnlineStore = { ...before, ...changes, slug, storeId, businessId, updatedAt: nowIso() };
  stores.advance(businessId, replaced(stores.read(businessId), before, store));
  const what = `Updated store configuration for "${store.storeName}".`;
  logStoreAudit(businessId, storeId, "STORE_UPDATED", what, actor);
  return { success: true, store };
}

export function setOnlineStoreStatus(
  businessId: string,
  storeId: string,
  status: StoreStatus,
  actor = admin,
): StoreOutcome {
  const before = getOnlineStoreById(businessId, storeId);
  if (!before) return unknown();
  const store: OnlineStore = { ...before, status, updatedAt: nowIso() };
  stores.advance(businessId, replaced(stores.read(businessId), before, store));
  const what = `Store status transitioned from ${before.status} -> ${status}.`;
  logStoreAudit(businessId, storeId, "STORE_STATUS_CHANGED", what, actor);
  return { success: true, store };
}

export const getProductVisibilityMap = (businessId: string, storeId: string): VisibilityMap =>
  visibility.read(businessId)[storeId] ?? visibilityApart(businessId, storeId);

/** Copies from elsewhere keep the map of each store in a document of its own. */
const visibilityApart = (businessId: string, storeId: string): VisibilityMap =>
  visibility.read(`${storeId}_${businessId}`) as unknown as VisibilityMap;

export function setProductVisibility(
  businessId: string,
  storeId: string,
  productId: string,
  wanted: ProductVisibility,
  actor: StoreActor = { id: "usr_admin", name: "Admin" },
): { success: true } {
  const known = visibility.read(businessId);
  visibility.advance(businessId, {
    ...known,
    [storeId]: { ...getProductVisibilityMap(businessId, storeId), [productId]: wanted },
  });
  const what = `Product ${productId} visibility updated to ${wanted}.`;
  logStoreAudit(businessId, storeId, "PRODUCT_VISIBILITY_CHANGED", what, actor);
  return { success: true };
}
