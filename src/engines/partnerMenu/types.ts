/** The menu that a partner restaurant sells online: categories, dishes with their sizes and choices, add-ons. */

export type FoodType = "VEG" | "NON_VEG" | "EGG" | "VEGAN";
export type MenuAvailability = "AVAILABLE" | "OUT_OF_STOCK" | "TEMP_UNAVAILABLE";
export type PublishState = "DRAFT" | "PUBLISHED" | "UNPUBLISHED";

/** To which business and which of its outlets a record belongs. */
export interface OutletRecord {
  businessId: string;
  restaurantId: string;
}

export interface MenuCategory extends OutletRecord {
  categoryId: string;
  name: string;
  description: string;
  image?: string;
  displayOrder: number;
  isActive: boolean;
  isArchived: boolean;
  createdAt: string;
  updatedAt: string;
}

/** An extra for any order line: a dip, a drink, a larger portion. */
export interface MenuAddon extends OutletRecord {
  addonId: string;
  name: string;
  price: number;
  foodType: FoodType;
  isVeg: boolean;
  isActive: boolean;
  displayOrder: number;
  createdAt: string;
  updatedAt: string;
}

/** A size or portion. An order line that names it costs its price. */
export interface MenuItemVariant extends OutletRecord {
  variantId: string;
  itemId: string;
  name: string;
  price: number;
  compareAtPrice?: number;
  displayOrder: number;
  isActive: boolean;
  isAvailable: boolean;
}

export interface MenuCustomizationOption {
  optionId: string;
  name: string;
  /** On top of the dish's price. */
  price: number;
  isDefault?: boolean;
  isVeg?: boolean;
  foodType?: FoodType;
  isAvailable?: boolean;
}

/** A choice that the guest makes, such as how hot the dish shall be. */
export interface MenuCustomizationGroup extends OutletRecord {
  groupId: string;
  itemId: string;
  name: string;
  selectionType: "SINGLE" | "MULTIPLE";
  minSelection: number;
  maxSelection: number;
  displayOrder: number;
  isRequired: boolean;
  isActive: boolean;
  options: readonly MenuCustomizationOption[];
  linkedAddonIds?: readonly string[];
}

export interface MenuItem extends OutletRecord {
  itemId: string;
  categoryId: string;
  name: string;
  description: string;
  shortDescription: string;
  image?: string;
  galleryImages?: readonly string[];
  price: number;
  /** What it cost before, shown struck through. */
  compareAtPrice?: number;
  foodType: FoodType;
  isVeg: boolean;
  isAvailable: boolean;
  availabilityStatus: MenuAvailability;
  isActive: boolean;
  isArchived: boolean;
  displayOrder: number;
  taxRatePercent: number;
  taxInclusive: boolean;
  schedule: { isAlwaysAvailable: boolean };
  variants?: readonly MenuItemVariant[];
  customizationGroups?: readonly MenuCustomizationGroup[];
  publishState: PublishState;
  createdAt: string;
  updatedAt: string;
}

export type MenuPermission =
  "menu.view" | "menu.create" | "menu.update" | "menu.delete" | "menu.availability" | "menu.publish";

/** On whose behalf the menu changes, and where this person belongs. */
export interface MenuActor extends OutletRecord {
  id: string;
  email: string;
  role: string;
}

/** A record as its maker hands it in: what is known, the rest gets its usual value. */
type Given<T, Needed extends keyof T> = Pick<T, Needed> & Partial<T>;

export type NewMenuCategory = Given<
  Omit<MenuCategory, "categoryId" | "isArchived" | "createdAt" | "updatedAt">,
  "businessId" | "restaurantId" | "name"
>;
export type NewMenuAddon = Given<
  Omit<MenuAddon, "addonId" | "createdAt" | "updatedAt">,
  "businessId" | "restaurantId" | "name" | "price"
>;
export type NewMenuItemVariant = Given<MenuItemVariant, "name" | "price">;
export type NewCustomizationOption = Given<MenuCustomizationOption, "name" | "price">;
export type NewCustomizationGroup = Given<
  Omit<MenuCustomizationGroup, "options">,
  "name" | "minSelection" | "maxSelection"
> & {
  options: readonly NewCustomizationOption[];
};

type DishFields = Omit<
  MenuItem,
  "itemId" | "isArchived" | "createdAt" | "updatedAt" | "variants" | "customizationGroups"
>;
export type NewMenuItem = Given<DishFields, "businessId" | "restaurantId" | "categoryId" | "name" | "price"> & {
  variants?: readonly NewMenuItemVariant[];
  customizationGroups?: readonly NewCustomizationGroup[];
};

export type MenuCategoryChanges = Partial<
  Pick<MenuCategory, "name" | "description" | "image" | "displayOrder" | "isActive">
>;
export type MenuAddonChanges = Partial<
  Pick<MenuAddon, "name" | "price" | "foodType" | "isVeg" | "isActive" | "displayOrder">
>;
/** Null takes an earlier price or a photo away. */
export type MenuItemChanges = Partial<
  Omit<
    MenuItem,
    "itemId" | "businessId" | "restaurantId" | "isArchived" | "createdAt" | "updatedAt" | "compareAtPrice" | "image"
  >
> & { compareAtPrice?: number | null; image?: string | null };

/** "ALL" or nothing lets every dish through. */
export interface MenuItemQuery {
  categoryId?: string;
  search?: string;
  foodType?: FoodType | "ALL";
  availabilityStatus?: MenuAvailability | "ALL";
  publishState?: PublishState | "ALL";
  isActive?: boolean;
  isArchived?: boolean;
  page?: number;
  limit?: number;
}

export interface MenuItemPage {
  items: MenuItem[];
  total: number;
  page: number;
  limit: number;
}

export interface MenuManifest extends OutletRecord {
  menuId: string;
  name: string;
  version: number;
  publishStatus: PublishState;
  publishedAt?: string;
  publishedBy?: string;
  lastModified: string;
  totalCategories: number;
  totalItems: number;
  publishedItemsCount: number;
  validationErrors: readonly string[];
}
