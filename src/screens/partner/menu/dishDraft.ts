/** A dish while somebody edits it: every field as typed, and what of it has to be saved. */
import { dequal } from "dequal";
import type {
  FoodType,
  MenuAvailability,
  MenuCategory,
  MenuCustomizationGroup,
  MenuCustomizationOption,
  MenuItem,
  MenuItemChanges,
  MenuItemVariant,
  NewMenuItem,
  OutletRecord,
} from "../../../engines/partnerMenu/index.ts";
import { newId } from "../../../shared/ids.ts";
import { parseAmount } from "../../../shared/money.ts";
import { isMuchTyped } from "../../../ui/kit/fields/isMuchTyped.ts";

export interface VariantDraft {
  id: string;
  name: string;
  price: string;
  compareAtPrice: string;
  /** What the form does not show. */
  rest: Omit<MenuItemVariant, "name" | "price" | "compareAtPrice">;
}

export interface OptionDraft {
  id: string;
  name: string;
  price: string;
  rest: Omit<MenuCustomizationOption, "name" | "price">;
}

export interface GroupDraft {
  name: string;
  selectionType: "SINGLE" | "MULTIPLE";
  minSelection: string;
  maxSelection: string;
  isRequired: boolean;
  options: readonly OptionDraft[];
  rest: Omit<
    MenuCustomizationGroup,
    "name" | "selectionType" | "minSelection" | "maxSelection" | "isRequired" | "options"
  >;
}

export interface DishDraft {
  name: string;
  categoryId: string;
  description: string;
  shortDescription: string;
  foodType: FoodType;
  price: string;
  compareAtPrice: string;
  image: string;
  taxRatePercent: number;
  taxInclusive: boolean;
  availabilityStatus: MenuAvailability;
  variants: readonly VariantDraft[];
  groups: readonly GroupDraft[];
}

const typed = (amount: number | undefined): string => (amount === undefined || amount === null ? "" : String(amount));

/** A new dish joins the category that is listed, else the first one. */
const categoryFor = (categories: readonly MenuCategory[], listedId?: string): MenuCategory | undefined =>
  categories.find(({ categoryId }) => categoryId === listedId) ??
  categories.find(({ isArchived }) => !isArchived) ??
  categories[0];

export const draftOf = (
  item: MenuItem | undefined,
  categories: readonly MenuCategory[],
  listedId?: string,
): DishDraft => ({
  name: item?.name ?? "",
  categoryId: item?.categoryId ?? categoryFor(categories, listedId)?.categoryId ?? "",
  description: item?.description ?? "",
  shortDescription: item?.shortDescription ?? "",
  foodType: item?.foodType ?? "VEG",
  price: typed(item?.price),
  compareAtPrice: typed(item?.compareAtPrice),
  image: item?.image ?? "",
  taxRatePercent: item?.taxRatePercent ?? 5,
  taxInclusive: item?.taxInclusive ?? true,
  availabilityStatus: item?.availabilityStatus ?? "AVAILABLE",
  variants: (item?.variants ?? []).map(({ name, price, compareAtPrice, ...rest }) => ({
    id: rest.variantId,
    name,
    price: typed(price),
    compareAtPrice: typed(compareAtPrice || undefined),
    rest,
  })),
  groups: (item?.customizationGroups ?? []).map(
    ({ name, selectionType, minSelection, maxSelection, isRequired, options, ...rest }) => ({
      name,
      selectionType,
      minSelection: typed(minSelection),
      maxSelection: typed(maxSelection),
      isRequired,
      options: options.map(optionDraft),
      rest,
    }),
  ),
});

/** Options of two groups may carry the same id, and rows of one list need their own. */
const optionDraft = ({ name, price, ...rest }: MenuCustomizationOption): OptionDraft => ({
  id: rest.optionId,
  name,
  price: typed(price),
  rest,
});

interface DishOwner extends OutletRecord {
  itemId: string;
}

/** A further size starts at the dish's own price. */
export function newVariant(draft: DishDraft, owner: DishOwner): VariantDraft {
  const variantId = newId("var", 5);
  const displayOrder = draft.variants.length + 1;
  return {
    id: variantId,
    name: "",
    price: String(parseAmount(draft.price)),
    compareAtPrice: "",
    rest: { variantId, ...owner, displayOrder, isActive: true, isAvailable: true },
  };
}

export const newGroup = (draft: DishDraft, owner: DishOwner): GroupDraft => ({
  name: "Spice Level",
  selectionType: "SINGLE",
  minSelection: "1",
  maxSelection: "1",
  isRequired: true,
  options: [
    optionDraft({ optionId: "opt_1", name: "Mild", price: 0, isDefault: true }),
    optionDraft({ optionId: "opt_2", name: "Medium Spicy", price: 0 }),
    optionDraft({ optionId: "opt_3", name: "Extra Hot", price: 0 }),
  ],
  rest: { groupId: newId("grp", 5), ...owner, displayOrder: draft.groups.length + 1, isActive: true },
});

export const newOption = (): OptionDraft =>
  optionDraft({ optionId: newId("opt", 4), name: "", price: 0, isDefault: false });

export type EditorTab = "BASIC" | "VARIANTS" | "CUSTOMIZATIONS" | "MEDIA_TAX";

/** The first thing that is not right yet, and on which tab it stands. */
export function faultIn(draft: DishDraft): { tab: EditorTab; sentence: string } | undefined {
  const basic = (sentence: string) => ({ tab: "BASIC" as const, sentence });
  if (!draft.name.trim()) return basic("Dish / item name is required.");
  if (!draft.categoryId) return basic("Please assign this item to a valid category.");
  if (!isAmount(draft.price)) return basic("Please enter a valid non-negative base price.");
  if (draft.compareAtPrice && !isAmount(draft.compareAtPrice)) {
    return basic("Compare-at price must be a valid non-negative number.");
  }
  for (const { name, price } of draft.variants) {
    const tab = "VARIANTS";
    if (!name.trim()) return { tab, sentence: "All variants must have a non-empty name." };
    // An emptied price would give the portion away.
    if (!isAmount(price)) return { tab, sentence: `Variant "${name}" has an invalid price.` };
  }
  for (const { name, minSelection, maxSelection } of draft.groups) {
    const tab = "CUSTOMIZATIONS";
    if (!name.trim()) return { tab, sentence: "Customization group title cannot be empty." };
    const min = parseAmount(minSelection);
    const max = parseAmount(maxSelection);
    if (min > max) {
      const sentence = `Group "${name}" has min selection (${min}) greater than max selection (${max}).`;
      return { tab, sentence };
    }
  }
  return undefined;
}

export const isAmount = (text: string): boolean => text.trim() !== "" && Number(text) >= 0;

const variantsOf = (drafts: readonly VariantDraft[]): MenuItemVariant[] =>
  drafts.map(({ name, price, compareAtPrice, rest }) => ({
    ...rest,
    name,
    price: parseAmount(price),
    compareAtPrice: parseAmount(compareAtPrice) || undefined,
  }));

const groupsOf = (drafts: readonly GroupDraft[]): MenuCustomizationGroup[] =>
  drafts.map(({ minSelection, maxSelection, options, rest, ...group }) => ({
    ...rest,
    ...group,
    minSelection: parseAmount(minSelection),
    maxSelection: parseAmount(maxSelection),
    options: options.map((option) => ({ ...option.rest, name: option.name, price: parseAmount(option.price) })),
  }));

export function newDishOf(draft: DishDraft, outlet: OutletRecord): NewMenuItem {
  const { price, compareAtPrice, image, variants, groups, ...rest } = draft;
  return {
    ...outlet,
    ...rest,
    price: parseAmount(price),
    compareAtPrice: compareAtPrice ? parseAmount(compareAtPrice) : undefined,
    image: image.trim() || undefined,
    variants: variantsOf(variants),
    customizationGroups: groupsOf(groups),
    publishState: "DRAFT",
  };
}

/** Whether so much was typed that nobody should lose it unasked: sizes and choices are much by themselves. */
export function hasMuchNew(before: DishDraft, after: DishDraft): boolean {
  const typed = (Object.keys(before) as (keyof DishDraft)[]).filter((field) => !dequal(before[field], after[field]));
  return isMuchTyped(typed.length) || typed.includes("variants") || typed.includes("groups");
}

/**
 * Only what somebody changed here: meanwhile the kitchen may have marked the dish out of stock. Null takes an emptied price
 * or photo away.
 */
export function changesOf(before: DishDraft, after: DishDraft): MenuItemChanges {
  const changes: MenuItemChanges = {};
  const has = (field: keyof DishDraft) => !dequal(before[field], after[field]);
  const { price, compareAtPrice, image, variants, groups } = after;
  if (has("name")) changes.name = after.name;
  if (has("categoryId")) changes.categoryId = after.categoryId;
  if (has("description")) changes.description = after.description;
  if (has("shortDescription")) changes.shortDescription = after.shortDescription;
  if (has("foodType")) changes.foodType = after.foodType;
  if (has("price")) changes.price = parseAmount(price);
  if (has("compareAtPrice")) changes.compareAtPrice = compareAtPrice ? parseAmount(compareAtPrice) : null;
  if (has("image")) changes.image = image.trim() || null;
  if (has("taxRatePercent")) changes.taxRatePercent = after.taxRatePercent;
  if (has("taxInclusive")) changes.taxInclusive = after.taxInclusive;
  if (has("availabilityStatus")) changes.availabilityStatus = after.availabilityStatus;
  if (has("variants")) changes.variants = variantsOf(variants);
  if (has("groups")) changes.customizationGroups = groupsOf(groups);
  return changes;
}
