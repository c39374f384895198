/** The menu of the demonstration restaurant. */
import type { RecordList } from "../../utils/books/recordList.ts";
import { allBusinesses } from "../partner/books.ts";
import { SEED_RESTAURANT_BUSINESS_ID, SEED_RESTAURANT_ID } from "../partner/index.ts";
import { addons, categories, dishes } from "./books.ts";
import type { MenuAddon, MenuCategory, MenuItem, MenuItemVariant } from "./types.ts";

const owner = { businessId: SEED_RESTAURANT_BUSINESS_ID, restaurantId: SEED_RESTAURANT_ID };
/**
 * A fixed time keeps the samples the same on every run.
 */
const madeAt = "2026-08-01T10:00:00Z";
const times = { createdAt: madeAt, updatedAt: madeAt };

/**
 * The number gives both the place in the menu and the id, so 3 becomes "cat_sample_03". The dish
 * helper builds its categoryId by the same pattern, and the two have to stay alike or the dishes
 * lose their category.
 */
const category = (displayOrder: number, name: string, description: string): MenuCategory => ({
  categoryId: `cat_sample_0${displayOrder}`,
  ...owner,
  name,
  description,
  displayOrder,
  isActive: true,
  isArchived: false,
  ...times,
});

/**
 * Dishes refer to these by number, so renumbering a category here also changes which dishes belong
 * to it.
 */
export const SEED_CATEGORIES: readonly MenuCategory[] = [
  category(1, "Starters & Kebabs", "Straight from the clay oven, with mint chutney."),
  category(2, "Main Gravies", "Slow-cooked curries for two."),
  category(3, "Biryani & Rice", "Sealed pots, long-grain rice."),
  category(4, "Breads", "Naan, roti and kulcha, baked to order."),
  category(5, "Desserts & Drinks", "Something sweet, something cold."),
];

/**
 * The price is stored as given, without passing through priceOf, so the numbers below must already
 * be valid and rounded.
 */
const addon = (displayOrder: number, name: string, price: number): MenuAddon => ({
  addonId: `add_sample_0${displayOrder}`,
  restaurantId: owner.restaurantId,
  businessId: owner.businessId,
  name,
  price,
  foodType: "VEG",
  isVeg: true,
  isActive: true,
  displayOrder,
  ...times,
});

export const SEED_ADDONS: readonly MenuAddon[] = [
  addon(1, "Mint Chutney", 30),
  addon(2, "Boondi Raita", 45),
  addon(3, "Masala Onion Salad", 25),
  addon(4, "Sweet Lassi", 65),
];

/**
 * What a sample has to state itself; the other fields of a dish are optional. The category is one
 * of the five numbers used in SEED_CATEGORIES, so the compiler refuses a sixth.
 */
type Given = Pick<
  MenuItem,
  "itemId" | "name" | "foodType" | "price" | "displayOrder" | "shortDescription" | "description"
> &
  Partial<MenuItem> & { category: 1 | 2 | 3 | 4 | 5 };

/** A dish that guests can order at any time. */
export const onTheMenu = {
  isAvailable: true,
  availabilityStatus: "AVAILABLE",
  isActive: true,
  isArchived: false,
  taxRatePercent: 5,
  taxInclusive: true,
  schedule: { isAlwaysAvailable: true },
  publishState: "PUBLISHED",
} as const satisfies Partial<MenuItem>;

/**
 * The category number is taken out first and turned into an id, so 2 becomes "cat_sample_02". The
 * given fields are spread last and therefore win over every default, including those of onTheMenu.
 */
const dish = ({ category: place, ...given }: Given): MenuItem => ({
  ...owner,
  categoryId: `cat_sample_0${place}`,
  isVeg: given.foodType === "VEG",
  ...onTheMenu,
  ...times,
  ...given,
});

/**
 * Forms the variant's id from that of its dish: "item_paneer_tikka_01" with order 1 drops "item_"
 * and becomes "var_paneer_tikka_01_1". The cut goes by length alone, so an itemId has to begin
 * with "item_".
 */
const size = (
  itemId: string,
  displayOrder: 1 | 2,
  name: string,
  price: number,
  compareAtPrice: number,
): MenuItemVariant => ({
  variantId: `var_${itemId.slice("item_".length)}_${displayOrder}`,
  itemId,
  ...owner,
  name,
  price,
  compareAtPrice,
  displayOrder,
  isActive: true,
  isAvailable: true,
});

/**
 * These three ids have names because the dish and its sizes must carry the same one. Dishes
 * without sizes write theirs in place.
 */
const paneerTikka = "item_paneer_tikka_01";
const malaiKebab = "item_malai_kebab_02";
const butterChicken = "item_butter_chicken_04";

/**
 * The displayOrder starts again at 1 in each category. Where a dish has sizes, its own price
 * equals that of one of them: Paneer Tikka costs 340 like its "Full", Butter Chicken 450 like its
 * "Regular". A price changed here has to be changed in both places.
 */
export const SEED_ITEMS: readonly MenuItem[] = [
  dish({
    itemId: paneerTikka,
    category: 1,
    name: "Paneer Tikka",
    shortDescription: "Charcoal-grilled cottage cheese with bell peppers",
    description: "Cottage cheese in a yoghurt marinade, grilled in the clay oven.",
    foodType: "VEG",
    price: 340,
    compareAtPrice: 380,
    displayOrder: 1,
    variants: [size(paneerTikka, 1, "Half", 220, 250), size(paneerTikka, 2, "Full", 340, 380)],
    customizationGroups: [
      {
        groupId: "grp_paneer_tikka_spice",
        itemId: paneerTikka,
        ...owner,
        name: "Spice Level",
        selectionType: "SINGLE",
        minSelection: 1,
        maxSelection: 1,
        displayOrder: 1,
        isRequired: true,
        isActive: true,
        options: [
          { optionId: "opt_spice_mild", name: "Mild", price: 0 },
          { optionId: "opt_spice_medium", name: "Medium Spicy", price: 0, isDefault: true },
          { optionId: "opt_spice_hot", name: "Extra Hot", price: 0 },
        ],
      },
    ],
  }),
  dish({
    itemId: malaiKebab,
    category: 1,
    name: "Chicken Malai Kebab",
    shortDescription: "Creamy, mild and smoky",
    description: "Chicken in cream, cardamom and green chilli, off the skewer.",
    foodType: "NON_VEG",
    price: 390,
    compareAtPrice: 440,
    displayOrder: 2,
    variants: [size(malaiKebab, 1, "Half", 260, 290), size(malaiKebab, 2, "Full", 390, 440)],
  }),
  dish({
    itemId: "item_dal_makhani_03",
    category: 2,
    name: "Dal Makhani",
    shortDescription: "Black lentils, simmered overnight",
    description: "Black lentils with butter and tomato, on the coals since last evening.",
    foodType: "VEG",
    price: 295,
    compareAtPrice: 320,
    displayOrder: 1,
  }),
  dish({
    itemId: butterChicken,
    category: 2,
    name: "Butter Chicken",
    shortDescription: "Tandoori chicken in tomato gravy",
    description: "Tandoori chicken in a gravy of tomato, butter and fenugreek.",
    foodType: "NON_VEG",
    price: 450,
    compareAtPrice: 490,
    displayOrder: 2,
    variants: [size(butterChicken, 1, "Regular", 450, 490), size(butterChicken, 2, "Family Pack", 780, 850)],
  }),
  dish({
    itemId: "item_mutton_biryani_05",
    category: 3,
    name: "Mutton Dum Biryani",
    shortDescription: "Sealed pot, served with raita",
    description: "Mutton and long-grain rice, sealed with dough and steamed.",
    foodType: "NON_VEG",
    price: 520,
    compareAtPrice: 580,
    displayOrder: 1,
  }),
  dish({
    itemId: "item_butter_naan_06",
    category: 4,
    name: "Garlic Butter Naan",
    shortDescription: "One piece, brushed with butter",
    description: "Leavened bread with garlic and coriander.",
    foodType: "VEG",
    price: 75,
    displayOrder: 1,
  }),
  dish({
    itemId: "item_gulab_jamun_07",
    category: 5,
    name: "Gulab Jamun",
    shortDescription: "Two pieces, warm",
    description: "Milk dumplings in rose and cardamom syrup.",
    foodType: "VEG",
    price: 120,
    displayOrder: 1,
  }),
];

/** Call it once the stored documents are open. Each list gets its samples only while it holds nothing at all. */
export function initSeedMenu(): void {
  // Writes straight to the list, without the checks, the actor and the log entry of
  // createMenuItem. The test looks at the records of all businesses together, so a single dish of
  // any outlet keeps the sample dishes out. Once a list has been filled, a second call leaves it
  // alone.
  const fill = <T extends object>(list: RecordList<T>, samples: readonly T[]) => {
    if (list.read(allBusinesses).length === 0) list.advance(allBusinesses, samples);
  };
  fill(categories, SEED_CATEGORIES);
  fill(addons, SEED_ADDONS);
  fill(dishes, SEED_ITEMS);
}
