/** Each business's catalog document and the log that every change of it leaves. */
import {
  INITIAL_AUDIT_LOGS,
  INITIAL_BRANDS,
  INITIAL_CATEGORIES,
  INITIAL_CUSTOM_UNITS,
  INITIAL_PRODUCTS,
} from "../../data/productCatalogData.ts";
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { defineBackOfficeBook } from "../books/backOfficeBook.ts";
import { type Step, takeStep } from "../books/bookSteps.ts";
import type { CatalogActor, CatalogAuditLog, CatalogSnapshot, CatalogState } from "./types.ts";

export const PRODUCT_CATALOG_UPDATED_EVENT = "tolvenu:product-catalog-updated";

const lists = ["products", "categories", "brands", "units", "auditLogs"] as const;

export const book = defineBackOfficeBook<CatalogState>({
  area: "product_catalog",
  updatedEvent: PRODUCT_CATALOG_UPDATED_EVENT,
  begin: (businessId) => {
    const isOwn = (record: { businessId: string | null }) => record.businessId === businessId;
    return {
      products: INITIAL_PRODUCTS.filter(isOwn),
      categories: INITIAL_CATEGORIES.filter(isOwn),
      brands: INITIAL_BRANDS.filter(isOwn),
      units: INITIAL_CUSTOM_UNITS.filter(isOwn),
      auditLogs: INITIAL_AUDIT_LOGS.filter(isOwn),
    };
  },
  totals: { products: ["currentStock"] },
  // A purchase changes the cost of a few products all over the list.
  rowLength: 16,
  backup: "shop",
  reset: "never",
});

export const readCatalog = (businessId: string): CatalogState => book.read(businessId);

export const changeCatalog = <Result>(businessId: string, step: Step<CatalogState, Result>): Result =>
  takeStep(book, businessId, step);

type Deed = Pick<CatalogAuditLog, "entityType" | "entityId" | "action" | "details">;
const marks: Readonly<Record<string, string>> = { CATEGORY: "_cat", UNIT: "_unit" };
const deeds: Readonly<Record<string, string>> = {
  PRICE_CHANGE: "_price",
  UPDATE: "_update",
  ARCHIVE: "_archive",
  RESTORE: "_restore",
};

export const logged = (businessId: string, actor: CatalogActor, deed: Deed): CatalogAuditLog => ({
  id: newId(`log${marks[deed.entityType] ?? ""}${deeds[deed.action] ?? ""}`, 3),
  businessId,
  ...deed,
  actorUserId: actor.id,
  actorUserName: actor.name,
  timestamp: nowIso(),
});

/** The business's whole catalog, of every status. Later changes do not touch it. */
export const exportCatalogSnapshot = (businessId: string): CatalogState => ({ ...readCatalog(businessId) });

/** Puts the lists of a snapshot in the place of the business's own; a list that it lacks stays as it is. */
export function importCatalogSnapshot(businessId: string, snapshot: CatalogSnapshot): void {
  changeCatalog(businessId, (catalog) => {
    const taken = lists
      .filter((list) => Array.isArray(snapshot[list]))
      .map((list) => [list, snapshot[list]!.map((record) => ({ ...withTexts(record), businessId }))]);
    return [{ ...catalog, ...Object.fromEntries(taken) }, undefined];
  });
}

const texts = ["name", "sku", "barcode", "code", "categoryName", "brandName"];

/** A barcode or a name such as "555" may have come back from a spreadsheet as a number, and no scan would find it. */
const withTexts = <T extends object>(record: T): T => {
  const numbers = Object.entries(record).filter(([key, value]) => texts.includes(key) && typeof value === "number");
  return { ...record, ...Object.fromEntries(numbers.map(([key, value]) => [key, String(value)])) };
};
