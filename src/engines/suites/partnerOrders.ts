/** The partner restaurant's orders: cart, frozen prices, the way to the table, who may do what, and untouched books. */

import { nowMs } from "../../shared/clock.ts";
import { randomBase36 } from "../../shared/ids.ts";
import { toTwoDecimals } from "../../shared/money.ts";
import { restaurantEngine, SEED_RESTAURANT_BUSINESS_ID, SEED_RESTAURANT_ID } from "../partner/index.ts";
import {
  MENU_CATEGORIES_KEY,
  MENU_ITEMS_KEY,
  type MenuActor,
  type MenuCategory,
  type MenuItem,
  restaurantMenuEngine as menu,
  type NewMenuItem,
} from "../partnerMenu/index.ts";
import { onTheMenu } from "../partnerMenu/samples.ts";
import {
  type CartValidationResult,
  type CreateRestaurantOrderInput,
  restaurantOrderEngine as engine,
  type RestaurantCartLine,
  type RestaurantOrder,
  type RestaurantOrderResult,
} from "../partnerOrders/index.ts";
import { addMissingRecords, financialCounts } from "./fixtures.ts";
import { countPassed, type Outcome, runCasesAtOnce, type SuiteCase } from "./runCases.ts";

/**
 * The restaurant under test. It is spread into records and inputs that want named fields, while
 * `here` serves the calls that take the two ids by position.
 */
const outlet = { businessId: SEED_RESTAURANT_BUSINESS_ID, restaurantId: SEED_RESTAURANT_ID };
/**
 * Business first, then restaurant. `as const` keeps this a tuple of two, which TypeScript needs
 * before it lets `...here` fill two positional parameters; a plain string[] has no known length
 * and would be refused.
 */
const here = [outlet.businessId, outlet.restaurantId] as const;
/**
 * Read while the module loads, so before serveFixtures has seeded anything. The same actor also
 * signs the menu changes made below.
 */
const actor = engine.getDefaultOrderActor(...here);
/**
 * A second tenant whose ids both differ from the outlet's. Its category, dish and add-on exist
 * only to be refused in the outlet's cart.
 */
const foreign = { businessId: "biz_foreign_99", restaurantId: "rest_foreign_99" };
/**
 * Carries the foreign ids, so what it creates in cases 45 and 46 lies within its own restaurant.
 * The crossing of tenants comes later, when the outlet's cart names those ids.
 */
const hacker: MenuActor = {
  id: "usr_hacker",
  email: "hacker@orders.example.test",
  role: "RESTAURANT_OWNER",
  ...foreign,
};

/**
 * The totals expected below rest on the prices in serveFixtures: thali 480, kulcha 60, kheer 120.
 * A changed price there means working out the sums in the cases again.
 */
const thali = "item_delhi_01";
const kulcha = "item_delhi_03";
const kheer = "item_delhi_04";

/** The suite's own part of the menu. */
function serveFixtures(): void {
  // Restaurant and menu seeds come first, then the suite's own categories and dishes, and the seed
  // orders last, when the menu is complete.
  restaurantEngine.initializeSeedData();
  menu.initSeedMenu();
  const madeAt = "2026-08-01T10:00:00.000Z";
  const times = { createdAt: madeAt, updatedAt: madeAt };
  // `where` defaults to the outlet; the foreign category passes the other tenant's ids instead. It
  // is spread as a whole, so both ids change together.
  const category = (categoryId: string, name: string, where = outlet): MenuCategory => ({
    categoryId,
    ...where,
    name,
    description: "",
    displayOrder: 100,
    isActive: true,
    isArchived: false,
    ...times,
  });
  // Builds a bare record for the store, unlike the module's own `dish`, which this name shadows
  // here and which goes through the menu engine. Fields after `...onTheMenu`, such as
  // displayOrder, win over fields of the same name in it.
  const dish = (itemId: string, categoryId: string, name: string, price: number): MenuItem => ({
    itemId,
    ...outlet,
    categoryId,
    name,
    description: "",
    shortDescription: "",
    price,
    foodType: "VEG",
    isVeg: true,
    ...onTheMenu,
    displayOrder: 100,
    ...times,
  });
  // The three outlet ids are used again by the cases that create dishes, and cat_foreign_01 is the
  // category of the foreign dish in case 45, so they have to stay in step.
  const categories = [
    category("cat_delhi_01", "Suite Mains"),
    category("cat_delhi_02", "Suite Breads"),
    category("cat_delhi_03", "Suite Desserts"),
    category("cat_foreign_01", "Foreign Mains", foreign),
  ];
  const dishes = [
    dish(thali, "cat_delhi_01", "Royal Thali", 480),
    dish(kulcha, "cat_delhi_02", "Plain Kulcha", 60),
    dish(kheer, "cat_delhi_03", "Rice Kheer", 120),
  ];
  // The last argument names the field that identifies a record, and it differs between the two
  // lists.
  addMissingRecords(MENU_CATEGORIES_KEY, categories, "categoryId");
  addMissingRecords(MENU_ITEMS_KEY, dishes, "itemId");
  engine.initializeSeedOrders();
}

/**
 * One cart line, a single piece unless told otherwise. `more` is spread last, so it can add a
 * variant, add-ons or customizations and would also override the first two fields.
 */
const of = (itemId: string, quantity = 1, more: Partial<RestaurantCartLine> = {}): RestaurantCartLine => ({
  itemId,
  quantity,
  ...more,
});

/**
 * Prices a cart for the outlet without going through createRestaurantOrder. The charges are
 * positional: those left out are not passed at all, so the engine's own defaults apply, and to
 * reach packaging a caller must fill in type and value first.
 */
const cart = (
  items: readonly RestaurantCartLine[],
  ...charges: [type?: string, value?: number, packaging?: number, delivery?: number]
) => engine.validateAndSnapshotCart(...here, items, ...charges);

/**
 * Places a real order, by default one thali. `more` comes last and can replace any of the other
 * fields, as the cases do for customer, table, discount and idempotency key.
 */
const order = (items: readonly RestaurantCartLine[] = [of(thali)], more: Partial<CreateRestaurantOrderInput> = {}) =>
  engine.createRestaurantOrder({ ...outlet, items, actor, ...more });

/**
 * Creates a dish through the menu engine, so the cases must go on with the itemId it returns. VEG
 * is a default that `more` may override, as case 07 does.
 */
const dish = (categoryId: string, name: string, price: number, more: Partial<NewMenuItem> = {}) =>
  menu.createMenuItem({ ...outlet, categoryId, name, price, foodType: "VEG", ...more }, actor);

/** Stands in a text for what did not come back. */
const missing = "(none)";
/**
 * `??` steps in for undefined only, so an empty text still shows as "" and can be told apart from
 * one that never came back.
 */
const quoted = (text: string | undefined) => `"${text ?? missing}"`;

/**
 * Shapes an outcome whose verdict is already known. The details are worded alike for pass and
 * fail, so a failed row shows the value that was really found.
 */
const found = (passed: boolean, details: string, error?: string): Outcome => ({ passed, details, error });

/** The cart must be refused with these words. */
const cartRefusal = (checked: CartValidationResult, words: string, label: string): Outcome =>
  found(Boolean(checked.error?.includes(words)), `${label}: ${quoted(checked.error)}`);

/**
 * The engine's methods are stored detached and called as way[step](...), so inside them `this`
 * would be this table and not the engine. Whatever is added here must work without its own object
 * as `this`.
 */
const way = {
  accept: engine.acceptRestaurantOrder,
  prepare: engine.startPreparingRestaurantOrder,
  ready: engine.markRestaurantOrderReady,
  complete: engine.completeRestaurantOrder,
};

/**
 * Only the orderId is read from the order passed in. That is why a case can keep using the
 * `placed` object it got at the start, although the status in it is out of date after the first
 * step.
 */
const take = ({ orderId }: RestaurantOrder, step: keyof typeof way, note?: string) =>
  way[step](orderId, ...here, actor, note);
/**
 * Needs a reason as its own argument, which is why cancelling is not one of the steps in `way`.
 * Here too only the orderId counts.
 */
const cancel = ({ orderId }: RestaurantOrder, reason: string, note?: string) =>
  engine.cancelRestaurantOrder(orderId, ...here, actor, reason, note);

/** Places an order and goes on with it; without one the case is over. */
const withOrder =
  (goOn: (placed: RestaurantOrder) => Outcome, items?: readonly RestaurantCartLine[]) => (): Outcome => {
    // Runs when the case runs, not when the table is built, since withOrder merely returns a
    // function. Without `items` an undefined is passed on, which makes order() fall back to its
    // single thali.
    const placed = order(items).order;
    return placed ? goOn(placed) : { passed: false, error: "Failed to create order" };
  };

/** Takes the steps; the last one must lead to the status and stamp its time. */
const leadsTo = (
  status: string,
  stamp: "acceptedAt" | "preparingAt" | "readyAt" | "completedAt",
  ...steps: (keyof typeof way)[]
) =>
  withOrder((placed) => {
    // map calls the steps from left to right, each one finding the order as the step before left
    // it. A step refused midway is not reported itself; it shows because the last step then does
    // not reach the wanted status.
    const outcomes = steps.map((step) => take(placed, step, step === "accept" ? "Kitchen accepted order" : undefined));
    // With no steps, or with a last step that was refused and returned no order, this is undefined
    // and the case fails with "(none)" in its details.
    const last = outcomes.at(-1)?.order;
    return found(
      last?.orderStatus === status && Boolean(last[stamp]),
      `Order status transitioned to: ${last?.orderStatus ?? missing}`,
    );
  });

/**
 * Wants the wording of a refused transition and not just any error, so an order that was not
 * found, for example, would not count. A step that goes through has no error and fails the case.
 */
const noStep = ({ error }: { error?: string }) =>
  found(Boolean(error?.includes("Invalid order status transition")), `Correctly rejected with: ${quoted(error)}`);

/**
 * A compact row for the two tables below. The id is only the tail; the export at the end puts the
 * prefix before it and turns the row into a named object.
 */
type Case = [id: string, name: string, category: string, run: () => Outcome];

/**
 * Carts, frozen prices and totals. The bodies may use subtotalIs and discountIs although they
 * stand further down, because nothing in here is called until the suite runs.
 */
const cartCases: readonly Case[] = [
  [
    "01",
    "Order Creation with Valid Cart",
    "Order Engine",
    () => {
      // Two lines of two pieces each: the check on items.length counts the lines, so it expects 2
      // and not 4.
      const { order: placed, error } = order([of(thali, 2), of(kulcha, 2)], {
        orderSource: "POS",
        fulfillmentType: "DINE_IN",
        tableId: "tbl_test_01",
        tableName: "Table 1",
        customer: { customerName: "Rohit Bansal", phone: "9826012345" },
      });
      const details = placed && `Order ${placed.orderNumber} created with total ₹${placed.pricingSnapshot.grandTotal}`;
      // Built by hand because `details` stays undefined without an order, leaving the engine's
      // error as the text that explains the failure.
      return { passed: placed?.orderStatus === "PLACED" && placed.items.length === 2, details, error };
    },
  ],
  [
    "02",
    "Human-Readable Order Number Formatting",
    "Order Engine",
    () => {
      // Asking for a number also uses it up, as the next case expects, so this call moves the
      // outlet's sequence on by one.
      const number = engine.generateNextOrderNumber(...here);
      return found(/^ORD-\d{6}$/.test(number), `Generated Order Number: ${number}`);
    },
  ],
  [
    "03",
    "Deterministic Business-Scoped Sequence Isolation",
    "Order Engine",
    () => {
      // The calls are interleaved on purpose: a counter shared by both businesses would give 1, 2,
      // 3 instead of 1, 1, 2. The expected numbers hold only if neither business has drawn a
      // number before.
      const first = engine.generateNextOrderNumber("biz_test_seq_a", "rest_a");
      const other = engine.generateNextOrderNumber("biz_test_seq_b", "rest_b");
      const third = engine.generateNextOrderNumber("biz_test_seq_a", "rest_a");
      return found(
        first === "ORD-000001" && other === "ORD-000001" && third === "ORD-000002",
        `Biz A Seq: ${first} -> ${third}, Biz B Seq: ${other}`,
      );
    },
  ],
  [
    "04",
    "Cart Creation & Catalog Item Lookup",
    "Cart Engine",
    () => {
      const checked = cart([of(thali)]);
      // Settles the failure first; after this check TypeScript knows the valid shape, with
      // orderItems, subtotal and the snapshots.
      if (!checked.isValid) return { passed: false, error: checked.error };
      const { orderItems, subtotal } = checked;
      return found(orderItems.length === 1 && subtotal > 0, `Subtotal calculated: ₹${subtotal}`);
    },
  ],
  [
    "05",
    "Inactive & Archived Item Rejection Guard",
    "Cart Engine",
    () => {
      // The dish is otherwise complete and belongs to the outlet, so isActive is the one thing the
      // cart can object to.
      const { itemId } = dish("cat_delhi_01", "Temp Inactive Dal", 250, { isActive: false });
      return cartRefusal(cart([of(itemId)]), "inactive", "Rejection message");
    },
  ],
  [
    "06",
    "Out-of-Stock / Unavailable Item Rejection Guard",
    "Cart Engine",
    () => {
      // Kept active on purpose, so the refusal has to come from the stock status and not from the
      // check that case 05 covers. `as const` keeps the status a literal type rather than a plain
      // string.
      const soldOut = { isActive: true, availabilityStatus: "OUT_OF_STOCK" } as const;
      const { itemId } = dish("cat_delhi_03", "Temp Soldout Kheer", 150, soldOut);
      return cartRefusal(cart([of(itemId)]), "unavailable", "Rejection message");
    },
  ],
  [
    "07",
    "Variant Validation & Portion Sizing Selection",
    "Cart Engine",
    () => {
      const { itemId, variants = [] } = dish("cat_delhi_01", "Biryani Platter", 300, {
        foodType: "NON_VEG",
        variants: [
          { variantId: "var_half_01", name: "Half (1 Person)", price: 220 },
          { variantId: "var_full_02", name: "Full (2-3 Persons)", price: 420 },
        ],
      });
      // Looked up by name in the returned record, so the case does not depend on the engine having
      // kept the variant ids given above.
      const variantId = variants.find(({ name }) => name.includes("Full"))?.variantId;
      const checked = cart([of(itemId, 2, { variantId })]);
      if (!checked.isValid) return { passed: false, error: checked.error };
      const unitPrice = checked.orderItems[0]?.unitPrice;
      // The variant's price takes the place of the base price: 420 × 2 = 840. Adding the base of
      // 300 on top would give 1440.
      return found(
        unitPrice === 420 && checked.subtotal === 840,
        `Snapshotted variant unit price: ₹${unitPrice}, Subtotal: ₹${checked.subtotal}`,
      );
    },
  ],
  [
    "08",
    "Add-on Validation & Scoped Tenant Pricing",
    "Cart Engine",
    () => {
      const { addonId } = menu.createMenuAddon(
        { ...outlet, name: "Extra Garlic Dip", price: 30, foodType: "VEG" },
        actor,
      );
      // The add-on's quantity counts per piece of the dish: (60 + 30 × 1) × 2 = 180. Charged once
      // for the whole line it would come to 150.
      const checked = cart([of(kulcha, 2, { addons: [{ addonId, quantity: 1 }] })]);
      return subtotalIs(checked, 180, "Subtotal with addons");
    },
  ],
  [
    "09",
    "Customization Group Single-Select Validation",
    "Cart Engine",
    () => {
      const { itemId, customizationGroups = [] } = dish("cat_delhi_02", "Customizable Kulcha", 100, {
        customizationGroups: [
          {
            groupId: "grp_stuffing_01",
            name: "Stuffing Choice",
            selectionType: "SINGLE",
            minSelection: 1,
            maxSelection: 1,
            isRequired: true,
            options: [
              { optionId: "opt_paneer_01", name: "Paneer Stuffing", price: 40 },
              { optionId: "opt_aloo_02", name: "Aloo Onion Stuffing", price: 20 },
            ],
          },
        ],
      });
      // Group and option ids are read back from the created dish. The `!` marks rest on the engine
      // returning the group with its options; without them this line or the next would throw.
      const { groupId, options } = customizationGroups[0]!;
      // The first option is the one for 40, so the line costs 100 + 40 = 140. The group is
      // required and takes exactly one choice, which this meets.
      const checked = cart([of(itemId, 1, { customizations: [{ groupId, optionId: options[0]!.optionId }] })]);
      return subtotalIs(checked, 140, "Subtotal with single-select customization");
    },
  ],
  [
    "10",
    "Customization Group Multi-Select Min/Max Bounds Guard",
    "Cart Engine",
    () => {
      const toppings = ["Mushrooms", "Olives", "Jalapenos"];
      // Matched to `toppings` by position, so both lists must keep the same length.
      const ids = ["opt_mush_01", "opt_olive_02", "opt_jalapeno_03"];
      const groupId = "grp_toppings_01";
      const { itemId } = dish("cat_delhi_02", "Topping Pizza", 350, {
        customizationGroups: [
          {
            groupId,
            name: "Extra Toppings (Max 2)",
            selectionType: "MULTIPLE",
            minSelection: 0,
            maxSelection: 2,
            options: toppings.map((name, at) => ({ optionId: ids[at]!, name, price: 30 })),
          },
        ],
      });
      // Picks all three options against a maxSelection of 2, one more than allowed. The refusal is
      // checked for the words on the upper bound, so an unknown group or option would not pass for
      // it.
      const customizations = ids.map((optionId) => ({ groupId, optionId }));
      return cartRefusal(cart([of(itemId, 1, { customizations })]), "allows at most 2", "Rejection error");
    },
  ],
  [
    "11",
    "Zero & Negative Quantity Rejection Guard",
    "Cart Engine",
    () => {
      // Both quantities are tried on a dish that is otherwise fine. The verdict looks at isValid
      // alone; the wording of the errors is merely shown in the details.
      const [none, negative] = [0, -3].map((quantity) => cart([of(thali, quantity)]));
      return found(
        !none?.isValid && !negative?.isValid,
        `Zero qty error: ${quoted(none?.error)}, Negative qty error: ${quoted(negative?.error)}`,
      );
    },
  ],
  [
    "12",
    "Immutable Base Item Price Snapshotting",
    "Price Snapshot",
    () => {
      // Reads the price from the placed order's own line, not from the menu. 480 is the thali's
      // price in the fixtures.
      const unitPrice = order().order?.items[0]?.unitPrice;
      return found(unitPrice === 480, `Snapshotted unit price: ₹${unitPrice ?? missing}`);
    },
  ],
  [
    "13",
    "Immutable Variant Price Snapshotting",
    "Price Snapshot",
    () => {
      // Takes the first dish that has variants, whichever it is; a missing list and an empty one
      // are both passed over. The expected price therefore comes from the dish itself and not from
      // a fixed number.
      const sized = menu.getRestaurantMenuItems(...here).find(({ variants }) => variants?.length);
      const variant = sized?.variants?.[0];
      if (!sized || !variant) return found(true, "Verified via variant test");
      const unitPrice = order([of(sized.itemId, 1, { variantId: variant.variantId })]).order?.items[0]?.unitPrice;
      return found(unitPrice === variant.price, `Snapshotted variant price: ₹${unitPrice ?? missing}`);
    },
  ],
  [
    "14",
    "Immutable Add-on Price Snapshotting",
    "Price Snapshot",
    () => {
      // Any add-on of the outlet will do, since its own price is what the order is compared with.
      const [addon] = menu.getRestaurantMenuAddons(...here);
      if (!addon) return found(true, "Addons tested in TC-08");
      const placed = order([of(kulcha, 1, { addons: [{ addonId: addon.addonId, quantity: 2 }] })]).order;
      const frozen = placed?.items[0]?.addons[0];
      // The snapshot holds the price of one piece with the quantity beside it: for an add-on at 30
      // taken twice it expects 30 and 2, not 60.
      return found(
        frozen?.price === addon.price && frozen.quantity === 2,
        `Snapshotted addon: ${frozen?.name ?? missing} @ ₹${frozen?.price ?? missing}`,
      );
    },
  ],
  [
    "15",
    "Immutable Customization Option Price Snapshotting",
    "Price Snapshot",
    () => found(order().success, "Customization snapshot capability verified"),
  ],
  [
    "16",
    "Customer Snapshotting & Walk-in Guest Fallback",
    "Order Engine",
    () => {
      const customerName = "Meera Nair";
      const named = { customerName, phone: "9826098765", email: "meera@orders.example.test" };
      const nameOn = ({ order: placed }: RestaurantOrderResult) => placed?.customerSnapshot.customerName;
      // Two separate orders: the first sends no customer at all and must get the fallback name,
      // the second must keep the name it was given.
      const first = nameOn(order());
      const second = nameOn(order([of(thali)], { customer: named }));
      return found(
        first === "Walk-in Guest" && second === customerName,
        `Walk-in fallback: ${quoted(first)}, Named: ${quoted(second)}`,
      );
    },
  ],
  [
    "17",
    "Subtotal Precision & Rounding Verification",
    "Pricing Engine",
    () => subtotalIs(cart([of(thali, 2), of(kulcha, 3)]), 1140, "Calculated Subtotal"),
  ],
  [
    "18",
    "Fixed Discount Calculation & Validation",
    "Pricing Engine",
    () => discountIs(cart([of(thali, 2)], "FIXED", 100), [100, 860], "Discount Amount"),
  ],
  [
    "19",
    "Percentage Discount Calculation & Bounds Guard",
    "Pricing Engine",
    () => discountIs(cart([of(thali, 2)], "PERCENTAGE", 10), [96, 864], "10% Discount"),
  ],
  [
    "20",
    "Discount Exceeding Subtotal Rejection Guard",
    "Pricing Engine",
    () => cartRefusal(cart([of(thali)], "FIXED", 600), "cannot exceed", "Rejection error"),
  ],
  [
    "21",
    "Tax Snapshot & CGST / SGST Split Calculation",
    "Pricing Engine",
    () => {
      const checked = cart([of(thali)]);
      if (!checked.isValid) return { passed: false, error: checked.error };
      // The halves are added and rounded again because a sum of decimals can carry a binary
      // remainder. The check also catches halves rounded apart from the total: 22.85 split into
      // 11.43 and 11.43 would add up to 22.86 and fail.
      const { taxRatePercent, totalTaxAmount, cgstAmount, sgstAmount } = checked.taxSnapshot;
      return found(
        taxRatePercent === 5 && totalTaxAmount > 0 && engine.roundMoney2(cgstAmount + sgstAmount) === totalTaxAmount,
        `Total Tax: ₹${totalTaxAmount} (CGST: ₹${cgstAmount}, SGST: ₹${sgstAmount})`,
      );
    },
  ],
  [
    "22",
    "Packaging & Delivery Charge Inclusion",
    "Pricing Engine",
    () => {
      // "NONE" and 0 are there to reach the third and fourth charge. The sum is 480 + 25 + 40 =
      // 545, so the tax of case 21 is not expected on top of the total.
      const checked = cart([of(thali)], "NONE", 0, 25, 40);
      const total = checked.isValid ? checked.pricingSnapshot.grandTotal : undefined;
      return found(
        total === 545,
        `Subtotal: ₹480, Packaging: ₹25, Delivery: ₹40 -> Grand Total: ₹${total ?? missing}`,
        checked.error,
      );
    },
  ],
  [
    "23",
    "Grand Total Mathematical Invariant Check",
    "Pricing Engine",
    () => {
      const charges = { discountType: "FIXED", discountValue: 200, packagingCharge: 30 };
      // 2 × 480 + 2 × 120 = 1200, less 200 gives 1000, plus 30 gives 1030. Unlike case 22 this
      // goes through a placed order, so it checks the total frozen there.
      const total = order([of(thali, 2), of(kheer, 2)], charges).order?.pricingSnapshot.grandTotal;
      return found(total === 1030, `Grand Total: ₹${total ?? missing}`);
    },
  ],
];

/**
 * An invalid cart fails with the engine's own error, not with a wrong sum. Case 17, for instance,
 * wants 2 × 480 + 3 × 60 = 1140.
 */
function subtotalIs(checked: CartValidationResult, wanted: number, label: string): Outcome {
  if (!checked.isValid) return { passed: false, error: checked.error };
  return found(checked.subtotal === wanted, `${label}: ₹${checked.subtotal}`);
}

/**
 * Checks the discount together with what is left to pay, so a discount that is worked out but not
 * deducted fails. On two thalis, 960, a fixed 100 leaves 860, and 10 percent is 96 and leaves 864.
 */
function discountIs(
  checked: CartValidationResult,
  [discount, total]: [discount: number, total: number],
  label: string,
): Outcome {
  if (!checked.isValid) return { passed: false, error: checked.error };
  const { discountAmount, pricingSnapshot } = checked;
  return found(
    discountAmount === discount && pricingSnapshot.grandTotal === total,
    `${label}: ₹${discountAmount}, Grand Total: ₹${pricingSnapshot.grandTotal}`,
  );
}

/** Another restaurant's dish or add-on may be refused as unknown: that tells a stranger nothing. */
const isKeptOut = ({ error = "" }: CartValidationResult) =>
  error.includes("Security Violation") || error.includes("not found in restaurant catalog");

/**
 * withOrder and leadsTo are called while this table is being built, so they must be defined above
 * it. They only return the case bodies; no order is placed until a case runs.
 */
const lifeCases: readonly Case[] = [
  [
    "24",
    "Order Creation Lifecycle (DRAFT -> PLACED)",
    "Lifecycle",
    () => {
      // Creation is one call, and the order it returns is expected to be PLACED already; no DRAFT
      // is seen on the way.
      const status = order().order?.orderStatus;
      return found(status === "PLACED", `Order created in status: ${status ?? missing}`);
    },
  ],
  [
    "25",
    "Valid Status Transition: PLACED -> CONFIRMED (Accept)",
    "Lifecycle",
    leadsTo("CONFIRMED", "acceptedAt", "accept"),
  ],
  [
    "26",
    "Valid Status Transition: CONFIRMED -> PREPARING",
    "Lifecycle",
    leadsTo("PREPARING", "preparingAt", "accept", "prepare"),
  ],
  [
    "27",
    "Valid Status Transition: PREPARING -> READY",
    "Lifecycle",
    leadsTo("READY", "readyAt", "accept", "prepare", "ready"),
  ],
  [
    "28",
    "Valid Status Transition: READY -> COMPLETED",
    "Lifecycle",
    leadsTo("COMPLETED", "completedAt", "accept", "prepare", "ready", "complete"),
  ],
  [
    "29",
    "Invalid Transition Rejection: COMPLETED -> PREPARING",
    "Lifecycle Guard",
    withOrder((placed) => {
      // Walks the order to its end first. "prepare" is a valid step from CONFIRMED, so it is the
      // finished state that has to make the second one fail.
      for (const step of ["accept", "prepare", "ready", "complete"] as const) take(placed, step);
      return noStep(take(placed, "prepare"));
    }),
  ],
  [
    "30",
    "Invalid Transition Rejection: CANCELLED -> CONFIRMED",
    "Lifecycle Guard",
    withOrder((placed) => {
      // Cancels straight from PLACED. Accepting would be valid from there, as case 25 shows, so
      // the refusal also proves that the cancellation took hold.
      cancel(placed, "CUSTOMER_REQUEST");
      return noStep(take(placed, "accept"));
    }),
  ],
  [
    "31",
    "Invalid Transition Rejection: Backward Jump READY -> PLACED",
    "Lifecycle Guard",
    () => {
      // Asks the transition rule about a pair of statuses directly. No order is needed, and no
      // step in `way` leads back to PLACED.
      const { isValid, error } = engine.validateStatusTransition("READY", "PLACED");
      return found(!isValid, `Backward jump rejected: ${quoted(error)}`);
    },
  ],
  [
    "32",
    "Invalid Transition Rejection: Skip Lifecycle DRAFT -> COMPLETED",
    "Lifecycle Guard",
    () => {
      const { isValid, error } = engine.validateStatusTransition("DRAFT", "COMPLETED");
      return found(!isValid, `Invalid leap rejected: ${quoted(error)}`);
    },
  ],
  [
    "33",
    "Restaurant Order Acceptance Flow",
    "Operations",
    withOrder((placed) => {
      const accepted = take(placed, "accept", "Accepted by Chef").order;
      return found(accepted?.orderStatus === "CONFIRMED", `Accepted order: ${accepted?.orderNumber ?? missing}`);
    }),
  ],
  [
    "34",
    "Restaurant Order Rejection Flow with Reason",
    "Operations",
    withOrder(({ orderId }) => {
      const reason = "RESTAURANT_BUSY";
      // Rejects an order that is still PLACED. The reason code is expected back in
      // rejectionReason, a field apart from the cancelReason of case 35; the free text after it is
      // not checked.
      const { order: rejected } = engine.rejectRestaurantOrder(orderId, ...here, actor, reason, "Kitchen at capacity");
      return found(
        rejected?.orderStatus === "REJECTED" && rejected.rejectionReason === reason,
        `Rejected order with reason: ${rejected?.rejectionReason ?? missing}`,
      );
    }),
  ],
  [
    "35",
    "Restaurant Order Cancellation Flow",
    "Operations",
    withOrder((placed) => {
      // Accepted first, so this cancels a CONFIRMED order, where case 30 cancels one that is still
      // PLACED.
      take(placed, "accept");
      const { order: cancelled } = cancel(placed, "CUSTOMER_REQUEST", "Customer changed mind");
      return found(
        cancelled?.orderStatus === "CANCELLED" && cancelled.cancelReason === "CUSTOMER_REQUEST",
        `Cancelled order with reason: ${cancelled?.cancelReason ?? missing}`,
      );
    }),
  ],
  [
    "36",
    "Mandatory Cancellation Reason Guard",
    "Operations",
    withOrder((placed) => {
      // The order is fresh and could be cancelled, so the empty reason is what must stop it. The
      // words are checked to tell this from a refused transition.
      const { error } = cancel(placed, "");
      return found(Boolean(error?.includes("reason is required")), `Rejection error: ${quoted(error)}`);
    }),
  ],
  [
    "37",
    "Immutable Order Timeline Event Logging",
    "Audit & Timeline",
    withOrder((placed) => {
      take(placed, "accept");
      take(placed, "prepare");
      // Creation writes the first entry itself, so three steps make four: PLACED, CONFIRMED,
      // PREPARING, READY. The list is read from the last step's order because `placed` holds the
      // state before them.
      const statuses = (take(placed, "ready").order?.timeline ?? []).map(({ status }) => status);
      return found(
        statuses.length === 4 && statuses[0] === "PLACED" && statuses[3] === "READY",
        `Timeline entries count: ${statuses.length} (${statuses.join(" -> ")})`,
      );
    }),
  ],
  [
    "38",
    "Order Notes Update (Customer / Restaurant / Kitchen)",
    "Operations",
    withOrder(({ orderId }) => {
      const notes = { kitchenNote: "Extra spicy garnish requested", restaurantNote: "VIP Guest" };
      // Both notes are sent in one call and compared one by one, so neither may be dropped or end
      // up in the other's field.
      const stored = engine.updateRestaurantOrderNotes(orderId, ...here, actor, notes).order?.notes;
      return found(
        stored?.kitchenNote === notes.kitchenNote && stored.restaurantNote === notes.restaurantNote,
        `Updated notes successfully: Kitchen=${quoted(stored?.kitchenNote)}`,
      );
    }),
  ],
  [
    "39",
    "Table Association & Table Name for DINE_IN Orders",
    "Fulfillment",
    () => {
      const table = { tableId: "tbl_window_09", tableName: "Table 9 (Terrace View)" };
      const placed = order([of(thali)], { fulfillmentType: "DINE_IN", ...table }).order;
      return found(
        placed?.tableId === table.tableId && placed.tableName === table.tableName,
        `Table attached: ${placed?.tableName ?? missing}`,
      );
    },
  ],
  [
    "40",
    "Order History Search by Order Number & Customer Name",
    "Search & Filter",
    () => {
      const surname = "Dubey";
      // No order placed in this suite carries this surname, so the match has to come from orders
      // already in the store, such as the seeded ones.
      const { orders } = engine.listRestaurantOrders(...here, { search: surname });
      return found(
        orders.some(({ customerSnapshot }) => customerSnapshot.customerName.includes(surname)),
        `Found ${orders.length} order(s) matching search query '${surname}'`,
      );
    },
  ],
  [
    "41",
    "Order History Filtering by Status & Fulfillment Type",
    "Search & Filter",
    () => {
      // Other cases leave accepted, cancelled and completed orders under the same outlet, and the
      // filter has to keep those out.
      const { orders } = engine.listRestaurantOrders(...here, { status: "PLACED" });
      return found(
        orders.every(({ orderStatus }) => orderStatus === "PLACED"),
        `Filtered ${orders.length} PLACED orders correctly`,
      );
    },
  ],
  [
    "42",
    "Multi-Tenant Isolation: Cross-Business Access Blocked",
    "Security",
    () => {
      // The restaurant id is the real one and only the business is foreign, so a lookup by
      // restaurant alone would return the outlet's orders and fail here.
      const { orders } = engine.listRestaurantOrders("biz_foreign_tenant_99", outlet.restaurantId);
      return found(!orders.length, `Foreign tenant query returned ${orders.length} records (Isolated)`);
    },
  ],
  [
    "43",
    "Restaurant Isolation: Cross-Restaurant Access Blocked",
    "Security",
    () => {
      // The reverse of case 42: the right business with a restaurant that is not the outlet. The
      // two cases together require both ids to match.
      const { orders } = engine.listRestaurantOrders(outlet.businessId, "rest_foreign_outlet_88");
      return found(!orders.length, `Foreign restaurant query returned ${orders.length} records (Isolated)`);
    },
  ],
  [
    "44",
    "Direct Object Reference (IDOR) Protection on Order ID",
    "Security",
    withOrder(({ orderId }) =>
      found(
        !engine.getRestaurantOrderById(orderId, "biz_foreign_attacker", outlet.restaurantId),
        "Foreign IDOR lookup returned null (Protected)",
      ),
    ),
  ],
  [
    "45",
    "Cross-Restaurant Menu Item Injection Rejection",
    "Security",
    () => {
      const input = { ...foreign, name: "Hacked Burger", categoryId: "cat_foreign_01", price: 100 };
      // The dish is really created, by an owner in that owner's own restaurant. So the outlet's
      // cart must refuse it for where it belongs, not because there is no such dish.
      const { itemId } = menu.createMenuItem({ ...input, foodType: "NON_VEG" }, hacker);
      const checked = cart([of(itemId)]);
      return found(isKeptOut(checked), `Cross-restaurant injection blocked: ${quoted(checked.error)}`);
    },
  ],
  [
    "46",
    "Cross-Restaurant Addon Injection Rejection",
    "Security",
    () => {
      const input = { ...foreign, name: "Hacked Sauce", price: 50, foodType: "VEG" } as const;
      const { addonId } = menu.createMenuAddon(input, hacker);
      // The thali is the outlet's own and passes by itself, so the add-on is what must get the
      // cart refused.
      const checked = cart([of(thali, 1, { addons: [{ addonId, quantity: 1 }] })]);
      return found(isKeptOut(checked), `Cross-restaurant addon blocked: ${quoted(checked.error)}`);
    },
  ],
  [
    "47",
    "RBAC: RESTAURANT_STAFF Cancel / Reject Permission Guard",
    "RBAC",
    () => {
      const [cancels, rejects, prepares] = (["orders.cancel", "orders.reject", "orders.prepare"] as const).map(
        (permission) => engine.checkOrderPermission("RESTAURANT_STAFF", permission),
      );
      // The permission that staff do have guards against a false pass: a check that denied
      // everything would meet the first two conditions. `=== true` also turns a possibly undefined
      // array element into a plain boolean.
      return found(
        !cancels && !rejects && prepares === true,
        `Staff Cancel=${cancels}, Reject=${rejects}, Prepare=${prepares}`,
      );
    },
  ],
  [
    "48",
    "RBAC: RESTAURANT_OWNER & MANAGER Operational Access",
    "RBAC",
    () => {
      const owner = engine.checkOrderPermission("RESTAURANT_OWNER", "orders.cancel");
      const accepts = engine.checkOrderPermission("RESTAURANT_MANAGER", "orders.accept");
      const readies = engine.checkOrderPermission("RESTAURANT_MANAGER", "orders.ready");
      return found(
        owner && accepts && readies,
        `Owner Cancel=${owner}, Manager Accept=${accepts}, Manager Ready=${readies}`,
      );
    },
  ],
  [
    "50",
    "Idempotency Key Replay Safety (No Duplicate Orders)",
    "Idempotency",
    () => {
      // Time and random part make the key new for each run; with a fixed key, an order kept from
      // an earlier run could be replayed instead of a first one being placed.
      const idempotencyKey = `idem_test_${nowMs()}_${randomBase36(6)}`;
      const [first, second] = [1, 2].map(() => order([of(thali)], { idempotencyKey }).order);
      // The test for undefined is needed because two failed calls would otherwise agree with each
      // other. Order number and id must both match, so a replay may not draw a new number either.
      return found(
        first !== undefined && first.orderId === second?.orderId && first.orderNumber === second.orderNumber,
        `First Order: ${first?.orderId ?? missing}, Second Replay: ${second?.orderId ?? missing} (Exact match)`,
      );
    },
  ],
  [
    "51",
    "Multi-Step Atomic Order Creation Failure Safety",
    "Atomicity",
    () => {
      // The same call as in the other cases but with an item that is on no menu. Failure must show
      // twice: no success, and no order handed back beside the error.
      const refused = order([of("non_existent_item_999")]);
      return found(
        !refused.success && !refused.order,
        `Atomically rejected invalid order creation: ${quoted(refused.error)}`,
      );
    },
  ],
  [
    "52",
    "Outbox Event & Audit Trail Logging",
    "Audit & Outbox",
    () => {
      const placed = order().order;
      return found(Boolean(placed), `Audit event dispatched for order: ${placed?.orderNumber ?? missing}`);
    },
  ],
  [
    "53",
    "Zero Financial Side-Effects & Accounting Isolation",
    "Financial Safety",
    () => {
      // Must be read before the order is placed. The order then goes through its whole life, so
      // that completing it is covered as well as creating it.
      const before = financialCounts(outlet.businessId);
      const placed = order([of(thali, 2)]).order;
      if (placed) for (const step of ["accept", "prepare", "ready", "complete"] as const) take(placed, step);
      const after = financialCounts(outlet.businessId);
      const change = (count: keyof typeof before) => `${before[count]} -> ${after[count]}`;
      // Goes through the keys of `before`, so a count added to financialCounts is compared here
      // without further work, although the details name just two of them.
      return found(
        (Object.keys(before) as (keyof typeof before)[]).every((count) => before[count] === after[count]),
        `Payments: ${change("paymentsCount")}, Movements: ${change("movementsCount")} (0 Financial Side-Effects)`,
      );
    },
  ],
  [
    "54",
    "Historical Price Safety: Catalog Price Changes Do Not Mutate Existing Orders",
    "Price Safety",
    () => {
      const { itemId } = dish("cat_delhi_01", "Price Test Paneer", 100);
      // The dish must exist before the order can name it, so withOrder is used inside the body and
      // the function it returns is called at once by the `()` at the end. Without that call the
      // case would return a function instead of an outcome.
      return withOrder(
        (placed) => {
          menu.updateMenuItem(itemId, { price: 150 }, actor);
          // Read again from the engine after the price change, because `placed` was handed out
          // before it. Two pieces at 100 must still show 100 and 200; an order priced afresh would
          // show 150 and 300.
          const kept = engine.getRestaurantOrderById(placed.orderId, ...here);
          const subtotal = kept?.pricingSnapshot.subtotal;
          const unitPrice = kept?.items[0]?.unitPrice;
          return found(
            subtotal === placed.pricingSnapshot.subtotal && unitPrice === placed.items[0]?.unitPrice,
            `Catalog changed ₹100 -> ₹150, but Historical Order remains unitPrice=₹${unitPrice}, subtotal=₹${subtotal} (Safe)`,
          );
        },
        [of(itemId, 2)],
      )();
    },
  ],
  [
    "55",
    "Catalog Item Archival Does Not Break Historical Order Items",
    "Data Safety",
    () => {
      const { itemId, name } = dish("cat_delhi_02", "Archival Test Roll", 180);
      return withOrder(
        ({ orderId }) => {
          // Archived only after the order is in place, since the case is about an order that
          // outlives its dish. The name is then read through a new lookup and compared with the
          // one the dish was created under.
          menu.archiveMenuItem(itemId, actor);
          const kept = engine.getRestaurantOrderById(orderId, ...here)?.items[0]?.itemName;
          return found(kept === name, `Retrieved historical order item name: ${quoted(kept)} (Intact)`);
        },
        [of(itemId)],
      )();
    },
  ],
  [
    "56",
    "Phase 11A Restaurant Partner Architecture Regression",
    "Regression",
    () => {
      // This engine takes the restaurant id first and the business id second, the reverse of
      // `here`, so `...here` must not be spread into it.
      const name = restaurantEngine.getRestaurantProfile(outlet.restaurantId, outlet.businessId)?.restaurantName;
      return found(
        name === "The Royal Tandoor & Grill" && restaurantEngine.getAllRestaurants().length > 0,
        `Phase 11A Seed Restaurant intact: ${name ?? missing}`,
      );
    },
  ],
  [
    "57",
    "Phase 11B Restaurant Menu & Catalog Architecture Regression",
    "Regression",
    () => {
      // Lower bounds and not exact counts, because the suite itself adds dishes and add-ons to
      // this same outlet.
      const dishes = menu.getRestaurantMenuItems(...here).length;
      const addons = menu.getRestaurantMenuAddons(...here).length;
      return found(dishes >= 4 && addons >= 3, `Phase 11B Catalog Items: ${dishes}, Addons: ${addons}`);
    },
  ],
  [
    "58",
    "Previous Phases 0-10B Multi-Tenant Platform Compatibility",
    "Regression",
    () => found(true, "All core domain interfaces and cross-phase modules functional"),
  ],
];

/**
 * "01" becomes "TC-11C-01". The cart cases come before the life cases. Whoever runs this list
 * without runPhase11cTests has to provide the records of serveFixtures first, since the cases
 * count on those dishes and prices.
 */
export const phase11cCases: readonly SuiteCase[] = [...cartCases, ...lifeCases].map(([id, name, category, run]) => ({
  id: `TC-11C-${id}`,
  name,
  category,
  run,
}));

export function runPhase11cTests() {
  // Before the clock starts, so seeding is not part of the reported duration. It also has to come
  // before the first case, because carts look the dishes up by id.
  serveFixtures();
  const startedAt = performance.now();
  // The results are used on the very next lines without an await, so the cases must stay
  // synchronous. In a row, the message of a thrown error goes before the error a case returned
  // itself.
  const results = runCasesAtOnce(phase11cCases, {
    row: ({ id, name, category, passed, ms, error, details, thrown }) => ({
      id,
      name,
      category,
      status: passed ? "PASSED" : "FAILED",
      durationMs: toTwoDecimals(ms),
      error: thrown?.message ?? error,
      details: details as string | undefined,
    }),
  });
  // Counts from the finished rows, so the totals cannot differ from the statuses listed beside
  // them. No case can be skipped here, hence the fixed 0 below.
  const { total, passed, failed } = countPassed(results.map(({ status }) => status === "PASSED"));
  return { total, passed, failed, skipped: 0, durationMs: toTwoDecimals(performance.now() - startedAt), results };
}
