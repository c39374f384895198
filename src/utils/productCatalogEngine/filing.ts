/** Where products are filed and how they are measured: categories, brands and units. */

import { SYSTEM_UNITS } from "../../data/productCatalogData.ts";
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { prepend, replaced } from "../../shared/lists.ts";
import { nameKey } from "../../shared/phones.ts";
import { refused } from "../../shared/refused.ts";
import { withLog } from "../books/bookSteps.ts";
import { changeCatalog, logged, readCatalog } from "./catalogBook.ts";
import type {
  Brand,
  CatalogActor,
  CategoryInput,
  CategoryOutcome,
  MessageOutcome,
  ProductCategory,
  UnitInput,
  UnitOfMeasure,
  UnitOutcome,
} from "./types.ts";

const isLive = ({ status }: { status: string }): boolean => status !== "ARCHIVED";

export const getBusinessCategories = (businessId: string): ProductCategory[] =>
  readCatalog(businessId).categories.filter(isLive);
export const getBusinessBrands = (businessId: string): Brand[] => readCatalog(businessId).brands.filter(isLive);

/** The units that every business shares, then its own. */
export const getBusinessUnits = (businessId: string): UnitOfMeasure[] => [
  ...SYSTEM_UNITS,
  ...readCatalog(businessId).units.filter(({ status }) => status === "ACTIVE"),
];

/** "Bakery & Snacks" → "bakery---snacks" */
const slugOf = (name: string): string =>
  name
    .toLowerCase()
    .trim()
    .replace(/[^a-z0-9]/g, "-");

/** A name in another script leaves a slug of dashes only, which says nothing; then the names themselves are compared. */
const isSameCategory = (category: ProductCategory, name: string): boolean =>
  /[a-z0-9]/.test(slugOf(name)) ? category.slug === slugOf(name) : nameKey(category.name) === nameKey(name);

export function createCategory(businessId: string, input: CategoryInput, actor: CatalogActor): CategoryOutcome {
  const name = input.name?.trim();
  if (!name) return refused("INVALID", "Category name is required.");
  return changeCatalog<CategoryOutcome>(businessId, (catalog) => {
    if (catalog.categories.some((known) => isLive(known) && isSameCategory(known, name))) {
      return [catalog, refused("ALREADY_EXISTS", `Category "${input.name}" already exists in your business catalog.`)];
    }
    const now = nowIso();
    const parent = catalog.categories.find(({ id }) => id === input.parentId);
    const category: ProductCategory = {
      id: newId("cat", 3),
      businessId,
      name,
      slug: slugOf(name),
      description: input.description ?? "",
      parentId: input.parentId || null,
      parentName: parent?.name,
      status: "ACTIVE",
      productCount: 0,
      createdAt: now,
      updatedAt: now,
    };
    const entry = logged(businessId, actor, {
      entityType: "CATEGORY",
      entityId: category.id,
      action: "CREATE",
      details: `Created product category "${name}".`,
    });
    const categories = prepend(category, catalog.categories);
    return [withLog({ ...catalog, categories }, entry), { success: true, category }];
  });
}

export function archiveCategory(businessId: string, categoryId: string, actor: CatalogActor): MessageOutcome {
  return changeCatalog<MessageOutcome>(businessId, (catalog) => {
    const category = catalog.categories.find(({ id }) => id === categoryId);
    if (!category) return [catalog, refused("NOT_FOUND", "Category not found or unauthorized.")];
    const { name } = category;
    const count = catalog.products.filter((product) => isLive(product) && product.categoryId === categoryId).length;
    if (count > 0) {
      const why = `It is currently assigned to ${count} active products.`;
      const what = "Please reassign or archive those products first.";
      return [catalog, refused("WRONG_STATE", `Cannot archive category "${name}". ${why} ${what}`)];
    }
    const archived: ProductCategory = { ...category, status: "ARCHIVED", updatedAt: nowIso() };
    const entry = logged(businessId, actor, {
      entityType: "CATEGORY",
      entityId: categoryId,
      action: "ARCHIVE",
      details: `Archived category "${name}".`,
    });
    const categories = replaced(catalog.categories, category, archived);
    const message = `Category "${name}" archived safely.`;
    return [withLog({ ...catalog, categories }, entry), { success: true, message }];
  });
}

export function createUnit(businessId: string, input: UnitInput, actor: CatalogActor): UnitOutcome {
  const name = input.name?.trim();
  const code = input.code?.trim().toUpperCase();
  if (!name || !code) return refused("INVALID", "Unit name and short code are required.");
  if (getBusinessUnits(businessId).some((unit) => unit.code.toUpperCase() === code)) {
    return refused("ALREADY_EXISTS", `Unit code "${code}" already exists.`);
  }
  return changeCatalog<UnitOutcome>(businessId, (catalog) => {
    const now = nowIso();
    const unit: UnitOfMeasure = {
      id: newId("unit", 3),
      businessId,
      name,
      code,
      allowDecimal: Boolean(input.allowDecimal),
      isSystemDefault: false,
      status: "ACTIVE",
      createdAt: now,
      updatedAt: now,
    };
    const entry = logged(businessId, actor, {
      entityType: "UNIT",
      entityId: unit.id,
      action: "CREATE",
      details: `Created custom unit "${name}" (${code}, Decimal: ${unit.allowDecimal}).`,
    });
    const units = prepend(unit, catalog.units);
    return [withLog({ ...catalog, units }, entry), { success: true, unit }];
  });
}
