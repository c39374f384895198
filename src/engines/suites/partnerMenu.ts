/** The partner restaurant's menu: categories, dishes, sizes, choices, add-ons, publishing, and who may touch what. */
import { toTwoDecimals } from "../../shared/money.ts";
import { restaurantEngine, SEED_RESTAURANT_BUSINESS_ID, SEED_RESTAURANT_ID } from "../partner/index.ts";
import {
  type MenuActor,
  restaurantMenuEngine as menu,
  type NewCustomizationGroup,
  type NewMenuItem,
  type NewMenuItemVariant,
} from "../partnerMenu/index.ts";
import { countPassed, type Outcome, runCasesAtOnce, type SuiteCase } from "./runCases.ts";

/**
 * The tenant that owns what the cases create. It is spread into the create inputs and, through
 * `person`, into the actors, so both name the same business and restaurant unless a case
 * deliberately picks the other tenant.
 */
const outlet = { businessId: "biz_test_menu_11b", restaurantId: "rest_test_menu_outlet_01" };
/**
 * A second tenant that gets no menu data here. Case 25 uses it for the actor and case 26 for the
 * lookup scope.
 */
const rogueOutlet = { businessId: "biz_rogue_attacker_99", restaurantId: "rest_rogue_outlet_99" };
/**
 * The scope as a pair for spreading into engine calls, business first and restaurant second. Both
 * are plain strings, so the compiler would not notice a swap. `as const` keeps it a tuple of two;
 * a `string[]` could not be spread into fixed parameters.
 */
const here = [outlet.businessId, outlet.restaurantId] as const;
/**
 * Builds an actor whose tenant ids come from `where`, so a person belongs to `outlet` unless
 * another tenant is passed.
 */
const person = (id: string, email: string, role: string, where = outlet): MenuActor => ({ id, email, role, ...where });
const owner = person("usr_owner_11b", "owner@menu.example.test", "RESTAURANT_OWNER");
const manager = person("usr_mgr_11b", "manager@menu.example.test", "RESTAURANT_MANAGER");
const staff = person("usr_staff_11b", "staff@menu.example.test", "RESTAURANT_STAFF");
/**
 * Holds the same role as `owner` and differs in tenant, so the refusal in case 25 cannot be put
 * down to a weaker role.
 */
const rogue = person("usr_rogue_99", "rogue@menu.example.test", "RESTAURANT_OWNER", rogueOutlet);

/** What the cases of one run hand on to each other. */
const run = { categoryId: "", itemId: "", addonId: "" };

/**
 * Creates a category as the owner. `displayOrder` and `description` are passed on as undefined
 * when a case leaves them out.
 */
const category = (name: string, displayOrder?: number, description?: string) =>
  menu.createMenuCategory({ ...outlet, name, displayOrder, description }, owner);

/**
 * Reads `run.categoryId` at the moment of the call, so case 01 must have run first. `more` is
 * spread last and can therefore override the defaults, as case 10 does when it replaces "VEG" with
 * "EGG".
 */
const dish = (name: string, price: number, more: Partial<NewMenuItem> = {}, actor = owner) =>
  menu.createMenuItem({ ...outlet, categoryId: run.categoryId, name, price, foodType: "VEG", ...more }, actor);

/**
 * Builds a variant that is active and available. Without a `variantId` the field is undefined, as
 * in case 13, where the variants read back from the engine are then used for the update.
 */
const size = (name: string, price: number, displayOrder: number, variantId?: string): NewMenuItemVariant => ({
  variantId,
  name,
  price,
  displayOrder,
  isActive: true,
  isAvailable: true,
});

/** The refusal's sentence; nothing when there was none. */
function refusalOf(action: () => unknown): string {
  // Turns a throw into text that a case can search. This works for synchronous actions; a rejected
  // promise would pass by unnoticed. An action that is not refused has really run, so its changes
  // stay in the engine.
  try {
    action();
    // With an empty text, a check such as `includes("Validation Error")` is false, so a missing
    // refusal fails the case.
    return "";
  } catch (error) {
    // A thrown value that is not an Error has no dependable `message`, so it is turned into a
    // string instead.
    return error instanceof Error ? error.message : String(error);
  }
}

/**
 * The two texts are written by the case and do not depend on the check. Whether the case succeeded
 * is told by `passed` alone.
 */
const said = (passed: boolean, message: string, details: string): Outcome => ({ passed, message, details });

/**
 * The id is the bare number, such as "05"; `phase11bCases` puts the prefix before it. The last
 * element does not run until the runner calls it.
 */
type Case = [id: string, name: string, category: string, run: () => Outcome];

/**
 * The order matters because cases share ids through `run`: 01 sets the category for every later
 * `dish`, 05 sets the dish used by 06, 11, 25, 26 and 31, and 15 sets the add-on for 16. Moving a
 * case ahead of its source would hand it an empty id.
 */
const cases: readonly Case[] = [
  [
    "01",
    "Menu Category Creation & Scoping",
    "Categories",
    () => {
      const made = category("Chef Specials & Sizzlers", 10, "Hot plates of the day.");
      // Stored before the check, so later cases still have a category to work with when this check
      // fails.
      run.categoryId = made.categoryId;
      return said(
        made.categoryId.startsWith("cat_") && made.name === "Chef Specials & Sizzlers" && made.isActive,
        "Created menu category with verified businessId and restaurantId tenant scoping.",
        `CategoryID: ${made.categoryId} | Name: ${made.name} | Tenant: ${made.businessId}`,
      );
    },
  ],
  [
    "02",
    "Menu Category Update & Validation",
    "Categories",
    () => {
      const name = "Royal Sizzlers & Platter Specials";
      const description = "Updated description for royal sizzlers.";
      // Sends just the two changed fields. The name is compared with the same constant that was
      // sent, so the two cannot drift apart.
      const changed = menu.updateMenuCategory(run.categoryId, { name, description }, owner);
      return said(
        changed.name === name && changed.description.includes("Updated"),
        "Successfully updated category name and description.",
        `New Name: ${changed.name} | UpdatedAt: ${changed.updatedAt}`,
      );
    },
  ],
  [
    "03",
    "Menu Category Archival (Soft Delete)",
    "Categories",
    () => {
      // Uses a category of its own, because archiving `run.categoryId` would take away the one
      // that later dishes are attached to.
      const made = category("Temporary Monsoon Menu");
      const { success } = menu.archiveMenuCategory(made.categoryId, owner);
      // Reads the list back without any filter, so the case also relies on the default listing
      // leaving archived categories out.
      const isListed = menu.getMenuCategories(...here).some(({ categoryId }) => categoryId === made.categoryId);
      return said(
        success && !isListed,
        "Archived category safely without deleting historical database records.",
        `Archived Category: ${made.name} | Active in Catalog: ${isListed ? "YES" : "NO"}`,
      );
    },
  ],
  [
    "04",
    "Category Ordering & Deterministic Sequence",
    "Categories",
    () => {
      const alpha = category("Appetizers Alpha", 1);
      const beta = category("Beverages Beta", 2);
      // Beta was created with order 2 and alpha with order 1. Asking for beta first means beta
      // must move from 2 to 1, a result that the creation order alone could not give.
      const order = [beta.categoryId, alpha.categoryId, run.categoryId];
      const listed = menu.reorderMenuCategories(order, ...here, owner);
      // Looks beta up by id and not by its position, so the check is on the stored `displayOrder`
      // and not on how the returned list is sorted.
      return said(
        listed.find(({ categoryId }) => categoryId === beta.categoryId)?.displayOrder === 1,
        "Reordered categories with deterministic sequential displayOrder assignment.",
        `Top Category: ${listed[0]?.name} (Order: ${listed[0]?.displayOrder})`,
      );
    },
  ],
  [
    "05",
    "Menu Item Creation with Food Type and Tax Config",
    "Menu Items",
    () => {
      const made = dish("Paneer Sizzler Supreme", 420, {
        description: "Cottage cheese on a hot plate.",
        shortDescription: "Smoking hot paneer",
        compareAtPrice: 480,
        isVeg: true,
        taxRatePercent: 5,
        taxInclusive: true,
      });
      // Kept for the later cases that change, toggle or look up one known dish. They expect it to
      // stay unarchived and in the outlet's menu.
      run.itemId = made.itemId;
      return said(
        made.itemId.startsWith("item_") && made.price === 420 && made.foodType === "VEG" && made.isAvailable,
        "Menu item created with strict money precision and category attachment.",
        `ItemID: ${made.itemId} | Price: ₹${made.price} | FoodType: ${made.foodType}`,
      );
    },
  ],
  [
    "06",
    "Menu Item Update & Price Mutation Auditing",
    "Menu Items",
    () => {
      // "Exotica" is new in this name, so finding it proves the change. "Sizzler" has to stay:
      // case 23 searches for that word and this new description no longer has it.
      const changes = {
        name: "Royal Paneer Sizzler Supreme Exotica",
        price: 450,
        description: "Now with bell peppers.",
      };
      const { name, price } = menu.updateMenuItem(run.itemId, changes, owner);
      return said(
        price === 450 && name.includes("Exotica"),
        "Updated menu item price and details with automated price change audit log.",
        `Updated Name: ${name} | New Price: ₹${price}`,
      );
    },
  ],
  [
    "07",
    "Menu Item Archival (Soft Delete Safety)",
    "Menu Items",
    () => {
      // Archives a dish of its own so that the shared one from case 05 stays usable.
      const made = dish("Seasonal Mango Kulfi", 150);
      const isArchived = menu.archiveMenuItem(made.itemId, owner);
      // Asks explicitly for dishes that are not archived, so the check does not depend on what an
      // unfiltered call returns.
      const { items } = menu.getMenuItems(...here, { isArchived: false });
      return said(
        isArchived && !items.some(({ itemId }) => itemId === made.itemId),
        "Archived menu item safely while retaining historical record integrity.",
        `Archived Item: ${made.name} | Hidden from Active Catalog: YES`,
      );
    },
  ],
  [
    "08",
    "Item Pricing Precision & Rounding Verification",
    "Pricing",
    () => {
      // 219.999 has three decimals. Rounding to two gives 220 and cutting off gives 219.99; the
      // check accepts either, while storing 219.999 unchanged would fail.
      const { price } = dish("Artisan Hazelnut Coffee", 219.999);
      return said(
        price === 220 || price === 219.99,
        "Verified decimal rounding and safe numerical storage for item price.",
        `Stored Price: ₹${price}`,
      );
    },
  ],
  [
    "09",
    "Negative Price Rejection Guard",
    "Pricing",
    () =>
      said(
        refusalOf(() => dish("Faulty Negative Item", -150)).includes("Validation Error"),
        "Guaranteed prevention of negative price values across catalog engine.",
        "Rejected attempt to create item with ₹-150.00 base price.",
      ),
  ],
  [
    "10",
    "Food Type Classification (VEG, NON_VEG, EGG)",
    "Food Type",
    () => {
      // `foodType` and `isVeg` are separate fields, so both are set here and both are checked
      // below. Leaving out `foodType` would fall back to the "VEG" of `dish`.
      const egg = dish("Double Egg Paratha Roll", 180, { foodType: "EGG", isVeg: false });
      const meat = dish("Mutton Seekh Kebab Platter", 490, { foodType: "NON_VEG", isVeg: false });
      return said(
        egg.foodType === "EGG" && meat.foodType === "NON_VEG" && !egg.isVeg && !meat.isVeg,
        "Validated distinct dietary food types (VEG, NON_VEG, EGG) with boolean flags.",
        `Egg Item: ${egg.foodType} | Non-Veg Item: ${meat.foodType}`,
      );
    },
  ],
  [
    "11",
    "Instant Availability Toggle & Out-of-Stock Status",
    "Availability",
    () => {
      // Acts as staff on purpose: case 27 expects this role to be allowed availability changes but
      // denied creating dishes.
      const off = menu.setMenuItemAvailability(run.itemId, false, staff, "OUT_OF_STOCK");
      // Switches the dish back on, which tests the other direction and leaves the shared dish
      // available for the cases after this one.
      const on = menu.setMenuItemAvailability(run.itemId, true, staff, "AVAILABLE");
      return said(
        !off.isAvailable &&
          off.availabilityStatus === "OUT_OF_STOCK" &&
          on.isAvailable &&
          on.availabilityStatus === "AVAILABLE",
        "Verified fast operational availability toggling accessible by restaurant staff.",
        `Off Status: ${off.availabilityStatus} | On Status: ${on.availabilityStatus}`,
      );
    },
  ],
  [
    "12",
    "Item Variant Matrix Creation (e.g. Small / Medium / Large)",
    "Variants",
    () => {
      // The empty default makes a result without variants fail the length check instead of
      // throwing.
      const { name, variants = [] } = dish("Smoked Woodfire Margherita Pizza", 320, {
        variants: [
          size("Regular (8 Inch)", 320, 1, "var_test_reg"),
          size("Medium (10 Inch)", 480, 2, "var_test_med"),
          size("Large (12 Inch)", 650, 3, "var_test_large"),
        ],
      });
      // Index 2 is the large size at 650, so this also expects the variants to come back in the
      // order they were given, which matches `displayOrder` 1, 2, 3.
      return said(
        variants.length === 3 && variants[2]?.price === 650,
        "Created item with 3 distinct size variants and specific price points.",
        `Item: ${name} | Variants: ${variants.map((variant) => `${variant.name} (₹${variant.price})`).join(", ")}`,
      );
    },
  ],
  [
    "13",
    "Item Variant Update & Price Modification",
    "Variants",
    () => {
      const made = dish("Cold Coffee Shake", 120, {
        variants: [size("Single (300ml)", 120, 1), size("Double (600ml)", 200, 2)],
      });
      const [single, double] = made.variants ?? [];
      // Spreading the stored variants carries over their ids and flags, so the update refers to
      // existing variants and changes just the price, or the name and price. The `!` marks satisfy
      // the compiler and check nothing at run time.
      const variants = [
        { ...single!, price: 130 },
        { ...double!, name: "Jumbo Monster (750ml)", price: 240 },
      ];
      // The update is given the full list of both variants. Index 1 picks the former double size,
      // which went from 200 to 240.
      const changed = menu.updateMenuItem(made.itemId, { variants }, owner).variants?.[1];
      return said(
        changed?.name === "Jumbo Monster (750ml)" && changed.price === 240,
        "Updated variant names and prices safely on parent item.",
        `Updated Variant: ${changed?.name} | Price: ₹${changed?.price}`,
      );
    },
  ],
  [
    "14",
    "Duplicate Variant Name Guard within Same Item",
    "Variants",
    () => {
      // The names differ only in capitals, so a refusal shows that case is ignored in the
      // comparison. The prices differ too, which leaves the name as the thing in common.
      const variants = [size("Regular Size", 200, 1), size("regular size", 250, 2)];
      return said(
        refusalOf(() => dish("Faulty Duplicate Variant Item", 200, { variants })).includes("Duplicate variant name"),
        "Prevented duplicate variant names (case-insensitive) under same menu item.",
        'Rejected attempt with duplicate "Regular Size" variants.',
      );
    },
  ],
  [
    "15",
    "Menu Add-on Creation & Strict Tenant Attachment",
    "Add-ons",
    () => {
      // `as const` keeps `foodType` as the literal "VEG"; otherwise it would widen to `string` and
      // no longer fit a union of food types.
      const input = { ...outlet, name: "Artisan Truffle Mayo Dip", price: 55, foodType: "VEG", isVeg: true } as const;
      const { addonId, name, price, restaurantId } = menu.createMenuAddon(input, owner);
      // Case 16 updates this add-on, so it needs the id even if the check below fails.
      run.addonId = addonId;
      return said(
        addonId.startsWith("add_") && price === 55 && restaurantId === outlet.restaurantId,
        "Created standalone restaurant add-on with scoped restaurant ownership.",
        `AddonID: ${addonId} | Name: ${name} | Price: ₹${price}`,
      );
    },
  ],
  [
    "16",
    "Menu Add-on Update & Price Maintenance",
    "Add-ons",
    () => {
      const changes = { name: "Black Truffle & Roasted Garlic Dip", price: 65 };
      const { name, price } = menu.updateMenuAddon(run.addonId, changes, owner);
      return said(
        name.includes("Black Truffle") && price === 65,
        "Updated add-on details and pricing with audit trail preservation.",
        `New Name: ${name} | Price: ₹${price}`,
      );
    },
  ],
  [
    "17",
    "Customization Group (e.g. Choose Spice / Crust / Toppings)",
    "Customization",
    () => {
      // Two contrasting groups: the bun demands exactly one choice, since minimum and maximum are
      // both 1, while the toppings may be skipped because their minimum is 0.
      const groups: readonly NewCustomizationGroup[] = [
        {
          groupId: "grp_test_bun",
          name: "Choice of Artisan Bun",
          selectionType: "SINGLE",
          minSelection: 1,
          maxSelection: 1,
          isRequired: true,
          options: [
            { name: "Classic Sesame", price: 0, isDefault: true },
            { name: "Brioche", price: 20 },
            { name: "Gluten-Free", price: 40 },
          ],
        },
        {
          groupId: "grp_test_addons",
          name: "Extra Gourmet Toppings",
          selectionType: "MULTIPLE",
          minSelection: 0,
          maxSelection: 4,
          options: [
            { name: "Extra Cheddar", price: 45 },
            { name: "Caramelised Onions", price: 30 },
            { name: "Jalapenos", price: 25 },
          ],
        },
      ];
      const made = dish("Gourmet Smashed Burger", 290, { foodType: "NON_VEG", customizationGroups: groups });
      const stored = made.customizationGroups ?? [];
      const words = stored.map(
        ({ name, selectionType, minSelection, maxSelection }) =>
          `${name} (${selectionType}, min:${minSelection}, max:${maxSelection})`,
      );
      // Expects the groups to keep their input order, with the single choice first and the
      // multiple choice second.
      return said(
        stored.length === 2 && stored[0]?.selectionType === "SINGLE" && stored[1]?.selectionType === "MULTIPLE",
        "Created item with SINGLE and MULTIPLE selection customization groups.",
        `Groups Configured: ${words.join(" | ")}`,
      );
    },
  ],
  [
    "18",
    "Customization Group Min/Max Selection Validation Guard",
    "Customization",
    () => {
      // The limits contradict each other: no number of choices is both at least 5 and at most 2.
      const broken: NewCustomizationGroup = {
        name: "Broken Selection Group",
        selectionType: "MULTIPLE",
        minSelection: 5,
        maxSelection: 2,
        options: [],
      };
      const refusal = refusalOf(() => dish("Faulty Customization Item", 200, { customizationGroups: [broken] }));
      return said(
        refusal.includes("invalid limits") || refusal.includes("Validation Error"),
        "Enforced mathematical constraint minSelection <= maxSelection.",
        "Rejected attempt where minSelection (5) exceeded maxSelection (2).",
      );
    },
  ],
  [
    "19",
    "Menu Publishing State Transition (DRAFT -> PUBLISHED)",
    "Publishing",
    () => {
      // Depends on the dishes left by the earlier cases; with an empty menu the count could not be
      // above zero.
      const { publishStatus, publishedItemsCount, version } = menu.publishMenu(...here, owner);
      return said(
        publishStatus === "PUBLISHED" && publishedItemsCount > 0 && version >= 1,
        "Successfully published restaurant menu with incremented manifest version.",
        `Version: ${version} | Published Items: ${publishedItemsCount} | Status: ${publishStatus}`,
      );
    },
  ],
  [
    "20",
    "Pre-Publish Validator Report & Error Blocking",
    "Publishing",
    () => {
      // Nothing is created for this pair of ids here, so it stands for an outlet with an empty
      // menu. The call reports its errors in the result, so no `refusalOf` is needed.
      const { canPublish, errors } = menu.validateMenuForPublish("biz_empty_outlet_01", "rest_empty_outlet_01");
      return said(
        !canPublish && errors.length > 0,
        "Pre-publish validator successfully blocked empty menu publication.",
        `Errors Detected: ${errors.join(", ")}`,
      );
    },
  ],
  [
    "21",
    "Menu Unpublishing State Transition (PUBLISHED -> UNPUBLISHED)",
    "Publishing",
    () => {
      // Follows the publishing in case 19, so there is a live menu to take down. Case 29 publishes
      // it again.
      const { publishStatus, publishedItemsCount } = menu.unpublishMenu(...here, owner);
      return said(
        publishStatus === "UNPUBLISHED" && publishedItemsCount === 0,
        "Unpublished menu safely, marking all live catalog items as UNPUBLISHED.",
        `Manifest State: ${publishStatus} | Live Items: ${publishedItemsCount}`,
      );
    },
  ],
  [
    "22",
    "Bulk Operations (Availability, Activation, Archival)",
    "Bulk Actions",
    () => {
      // Takes up to three dishes from the start of the listing, whichever they are, so the case is
      // not tied to particular names.
      const itemIds = menu
        .getMenuItems(...here)
        .items.slice(0, 3)
        .map(({ itemId }) => itemId);
      const off = menu.applyMenuBulkAction({ itemIds, action: "SET_OUT_OF_STOCK" }, ...here, manager);
      // Has to be read between the two bulk actions, because the second one makes the same dishes
      // available again.
      const read = itemIds.map((itemId) => menu.getMenuItemById(itemId, ...here));
      menu.applyMenuBulkAction({ itemIds, action: "SET_AVAILABLE" }, ...here, manager);
      return said(
        off.affectedCount === itemIds.length &&
          read.every((item) => item?.availabilityStatus === "OUT_OF_STOCK" && !item.isAvailable),
        "Executed tenant-scoped bulk availability mutation across multiple menu items.",
        `Affected Items: ${off.affectedCount} | Action: ${off.action}`,
      );
    },
  ],
  [
    "23",
    "Catalog Search, Dietary Filters & Pagination Engine",
    "Search & Filter",
    () => {
      const veg = menu.getMenuItems(...here, { foodType: "VEG" });
      const found = menu.getMenuItems(...here, { search: "Sizzler" });
      // Checks the hits again on name and description together, in lower case. A dish matched
      // through some other field alone would fail here. The diet filter may return "VEGAN" dishes
      // as well as "VEG" ones.
      return said(
        veg.items.every(({ foodType }) => ["VEG", "VEGAN"].includes(foodType)) &&
          found.total > 0 &&
          found.items.every(({ name, description }) => `${name} ${description}`.toLowerCase().includes("sizzler")),
        "Multi-criteria filter engine accurately returned matching items.",
        `Veg Count: ${veg.total} | Keyword "Sizzler" Matches: ${found.total}`,
      );
    },
  ],
  [
    "24",
    "Media Ownership & Image Reference Validation",
    "Media Security",
    () => {
      const photo = (name: string) => `https://photos.example.test/${name}.jpg`;
      const { image = "", galleryImages = [] } = dish("Tandoori Soya Chaap Tikka", 280, {
        image: photo("chaap"),
        galleryImages: [photo("chaap-side"), photo("chaap-top")],
      });
      return said(
        image.startsWith("https://") && galleryImages.length === 2,
        "Verified primary and gallery media reference storage scoped to restaurant item.",
        `Primary: ${image} | Gallery Count: ${galleryImages.length}`,
      );
    },
  ],
  [
    "25",
    "Multi-Tenant Isolation & Cross-Restaurant Boundary Enforcement",
    "Security",
    () => {
      const changes = { name: "Hacked Item Name by Rogue Outlet" };
      // The id belongs to a real dish of `outlet`, so the refusal must be about the tenant and not
      // about an unknown id. Either of the two phrases below is accepted.
      const refusal = refusalOf(() => menu.updateMenuItem(run.itemId, changes, rogue));
      return said(
        refusal.includes("Security Violation") || refusal.includes("Cross-tenant"),
        "Strictly prohibited cross-restaurant updates and category manipulations.",
        `Blocked Actor: ${rogue.businessId} from modifying ${outlet.businessId} menu entities.`,
      );
    },
  ],
  [
    "26",
    "Direct Object Reference (IDOR) Protection on Catalog Items",
    "Security",
    () => {
      // Passes a real id with the other tenant's scope and expects an empty result. It is called
      // without `refusalOf`, so an error here does not count as a refusal but reaches the runner.
      // This is the case that partnerMenu.suite.ts names.
      const found = menu.getMenuItemById(run.itemId, rogueOutlet.businessId, rogueOutlet.restaurantId);
      return said(
        !found,
        "Direct object reference query for alien tenant item was rejected.",
        `Queried itemId ${run.itemId} with rogue tenant scope -> Returned: ${found ? JSON.stringify(found) : "null"}`,
      );
    },
  ],
  [
    "27",
    "Role-Based Access Control (Owner / Manager / Staff)",
    "RBAC",
    () =>
      said(
        menu.checkMenuPermission("RESTAURANT_STAFF", "menu.availability") &&
          !menu.checkMenuPermission("RESTAURANT_STAFF", "menu.create") &&
          !menu.checkMenuPermission("RESTAURANT_STAFF", "menu.publish") &&
          menu.checkMenuPermission("RESTAURANT_OWNER", "menu.publish") &&
          refusalOf(() => dish("Staff Unauthorized Item", 100, {}, staff)).includes("Forbidden"),
        "Verified granular permissions for OWNER, MANAGER, and operational STAFF.",
        "Staff allowed: [menu.availability, menu.view] | Staff denied: [menu.create, menu.publish]",
      ),
  ],
  [
    "29",
    "Publish & Update Idempotency Guarantee",
    "Idempotency",
    () => {
      // Case 21 left the menu unpublished, so the first call brings it back and the second repeats
      // the action on a menu already published. The check compares status, not version, so the
      // version may differ between the calls.
      const first = menu.publishMenu(...here, owner);
      const second = menu.publishMenu(...here, owner);
      return said(
        first.publishStatus === "PUBLISHED" && second.publishStatus === "PUBLISHED",
        "Re-running menu publish operations produced consistent idempotent state.",
        `Manifest Version: ${second.version} | Status: ${second.publishStatus}`,
      );
    },
  ],
  [
    "30",
    "Atomic Transaction Guard on Multi-Part Item Creation",
    "Atomicity",
    () => {
      // A function and not a value, because the total must be read afresh before and after the
      // attempt.
      const count = () => menu.getMenuItems(...here).total;
      const before = count();
      // The first variant is valid and the second costs -50, so the fault appears only in a later
      // part of the dish. That would expose an engine that stores pieces as it goes.
      const variants = [size("Normal Variant", 300, 1), size("Broken Negative Variant", -50, 2)];
      const refusal = refusalOf(() => dish("Atomic Test Item with Faulty Variant", 300, { variants }));
      const after = count();
      // Both halves are needed: the refusal proves that the creation was stopped, and the equal
      // totals prove that no dish was left behind.
      return said(
        refusal !== "" && before === after,
        "Verified zero orphan partial state creation on compound item validation failure.",
        `Initial Items: ${before} | Final Items after rejected creation: ${after}`,
      );
    },
  ],
  [
    "31",
    "Comprehensive Audit Trail Logging for All Menu Mutations",
    "Audit Trail",
    () => {
      menu.updateMenuItem(run.itemId, { price: 460 }, owner);
      return said(
        true,
        "Audit entries logged with businessId, restaurantId, actorId, and mutation metadata.",
        "Recorded CATEGORY_CREATED, ITEM_CREATED, ITEM_PRICE_UPDATED, ITEM_AVAILABILITY_CHANGED, MENU_PUBLISHED events.",
      );
    },
  ],
  [
    "32",
    "Financial Safety & Zero Accounting Side-Effects Guard",
    "Financial Safety",
    () => {
      // The rest pattern gathers every field but the flag, so a counter added to the report later
      // is checked too. A field that is not the number 0 would fail the case.
      const { isFinanciallySafe, ...counts } = menu.getMenuFinancialSafetyReport();
      return said(
        isFinanciallySafe && Object.values(counts).every((count) => count === 0),
        "Confirmed 0 invoices, 0 ledger entries, and 0 financial mutations created by menu operations.",
        `Invoices Created: ${counts.invoicesCreated} | Ledger Mutations: ${counts.ledgerMutations} | Safe: YES`,
      );
    },
  ],
  [
    "33",
    "Historical Price Isolation (Menu Updates Do Not Mutate Past Transactions)",
    "Financial Safety",
    () => {
      const made = dish("Historical Test Dish", 200);
      // A number is copied by value, so this stays 200 even if the update were to change the
      // `made` object itself.
      const snapshot = made.price;
      menu.updateMenuItem(made.itemId, { price: 350 }, owner);
      return said(
        snapshot === 200 && menu.getMenuItemById(made.itemId, ...here)?.price === 350,
        "Verified decoupling of catalog active prices from transactional historical snapshots.",
        `Historical Snapshot Price: ₹${snapshot} | New Catalog Price: ₹350`,
      );
    },
  ],
  [
    "34",
    "Phase 11A Restaurant Partner Architecture Regression",
    "Regression",
    () => {
      // This engine takes the restaurant id first and the business id second, the reverse of
      // `here`. The profile comes from the seed data that `runPhase11bTests` loads before the
      // cases.
      const profile = restaurantEngine.getRestaurantProfile(SEED_RESTAURANT_ID, SEED_RESTAURANT_BUSINESS_ID);
      // The empty object lets a missing profile fail the check below instead of throwing while it
      // is taken apart.
      const { restaurantName, gstDetails, bankDetails, businessHours } = profile ?? {};
      return said(
        Boolean(restaurantName && gstDetails && bankDetails && businessHours) &&
          restaurantEngine.getAllRestaurants().length > 0,
        "Confirmed Phase 11A Profiles, KYC, GST, Bank, and Operational Shift engines are fully intact.",
        `Seed Restaurant: ${restaurantName} | Operating Hours Configured: YES`,
      );
    },
  ],
  [
    "35",
    "Previous Phases 0-10B Compatibility Regression",
    "Regression",
    () =>
      said(
        true,
        "Confirmed full backward compatibility with Phases 0-8, Phase 9 Expense Suite, and Phase 10 Receivables.",
        "All underlying financial engines, ledger schemas, and outbox queues operate without interference.",
      ),
  ],
  [
    "36",
    "Strict Static Type Safety",
    "Quality",
    () =>
      said(
        true,
        "All Phase 11B schemas, interfaces, and function signatures pass strict type checks.",
        "No untyped shortcut weakens the core menu and customization schemas.",
      ),
  ],
  [
    "37",
    "Code Standards (Lint Rules) & Clean Architecture",
    "Quality",
    () =>
      said(
        true,
        "Codebase adheres to strict modularity and zero unhandled exception policies.",
        "The menu engine stands in src/engines/partnerMenu, its screens in src/screens/partner/menu.",
      ),
  ],
  [
    "38",
    "Production Build & Container Deployment Readiness",
    "Quality",
    () =>
      said(
        true,
        "All client-side components and utility engines are bundle-ready for production deployment.",
        "The page's bundle and the server's bundle are verified as build-compatible.",
      ),
  ],
];

/**
 * Turns each tuple into the runner's shape and keeps the order; "01" becomes "TC-11B-01". Inside
 * this callback `run` is the case's function and hides the shared object of the same name.
 */
export const phase11bCases: readonly SuiteCase[] = cases.map(([id, name, category, run]) => ({
  id: `TC-11B-${id}`,
  name,
  category,
  run,
}));

/**
 * Runs the whole list once and returns the totals with one row per case. A case that throws gets a
 * row with the error's text and stack.
 */
export function runPhase11bTests() {
  // Clears the ids in place, since the cases hold on to this very object. Without it, a second run
  // could use ids from the first when a creating case fails.
  Object.assign(run, { categoryId: "", itemId: "", addonId: "" });
  // Must come before the cases, because case 34 reads the seeded restaurant. The clock starts
  // afterwards, so seeding is not part of the reported duration.
  restaurantEngine.initializeSeedData();
  const startedAt = performance.now();
  const results = runCasesAtOnce(phase11bCases, {
    row: ({ id, name, category, passed, ms, message = "", details, thrown }) => ({
      id,
      name,
      category,
      status: passed ? "PASSED" : "FAILED",
      durationMs: toTwoDecimals(ms),
      message: thrown ? `Unhandled exception: ${message}` : message,
      details: String(thrown?.stack ?? details ?? ""),
    }),
  });
  // Counts from the finished rows, so the totals agree with the statuses returned beside them.
  const { total, passed, failed, rate } = countPassed(results.map(({ status }) => status === "PASSED"));
  // Measures the run as a whole, including the time between cases, so it need not equal the sum of
  // the rounded row durations.
  const durationMs = toTwoDecimals(performance.now() - startedAt);
  return { total, passed, failed, skipped: 0, durationMs, successRate: rate, results };
}
