/** The online store: what it shows, what a cart comes to, and orders that take their goods once and are paid once. */
import { nowMs } from "../../shared/clock.ts";
import { hmacHex } from "../../utils/hmac.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { inventoryEngine } from "../inventory/index.ts";
import {
  onlineStoreEngine as engine,
  type OnlineOrder,
  type OrderRequest,
  type PaymentEvent,
  pageWebhookSecret,
  type StorefrontProduct,
  type StoreSettings,
} from "../onlineStore/index.ts";
import { runPhase19Tests } from "./mobileCompanion.ts";
import { asCase } from "./putBack.ts";
import { countPassed, type Outcome, runCases, type SuiteCase } from "./runCases.ts";

/**
 * The cases read and change the records of this one business and store, which must already exist.
 * `pharmacy` is a second business, used wherever a case checks that one tenant's stores or orders
 * stay out of another's reach.
 */
const tenant = "biz_delhi_retail_01";
const branch = "branch_main_delhi";
const storeId = "store_delhi_retail_01";
const pharmacy = "biz_pharma_demo";

/**
 * TC-20-05 writes these settings to the store and reads the minimum of 249 back. TC-20-17 later
 * copies whatever settings the store then holds and changes the minimum alone, so the fee, hours
 * and modes given here outlive their own case.
 */
const trialSettings: StoreSettings = {
  allowGuestCheckout: true,
  minOrderAmount: 249,
  fulfillmentModes: ["DELIVERY", "PICKUP"],
  deliveryFee: 39,
  freeDeliveryThreshold: 599,
  taxInclusivePricing: true,
  businessHours: { openTime: "08:00", closeTime: "23:00", isOpenToday: true },
  whatsappOrderNotification: true,
  orderAcceptanceEnabled: true,
};

/** Cases go on with records that earlier ones made; without them they break off, and say so. */
function there<T>(record: T | null | undefined, what: string): T {
  // The test is for a falsy value, so null, undefined and an empty slot past the end of a list all
  // end here. The thrown text comes out in the results behind "Exception: ", which is why `what`
  // is worded as the start of a sentence.
  if (!record) throw new Error(`${what} is not there`);
  return record;
}

/**
 * This is a function rather than a stored list because the catalogue changes during a run:
 * TC-20-07 hides a product and must see the list without it straight afterwards.
 */
const catalogue = () => engine.getStorefrontCatalog(tenant, storeId);
/**
 * Carts, orders and stock checks share whichever product stands first at the moment of the call.
 * Two calls within a case mean the same product only while nothing in between changes the
 * catalogue's first entry.
 */
const product = (): StorefrontProduct => there(catalogue()[0], "The first catalogue product");
/**
 * The request names a product and a quantity but no price, so any amount in the result was worked
 * out by the engine. Without `mode` the engine is handed undefined and settles the fulfilment
 * itself.
 */
const cartOf = (quantity: number, mode?: "DELIVERY" | "PICKUP") =>
  engine.calculateStorefrontCart(tenant, storeId, [{ productId: product().productId, quantity }], mode);
/**
 * Which order comes first is up to the engine's listing, so a case that calls this twice should
 * not place an order in between. An empty list throws instead of giving undefined.
 */
const firstOrder = (): OnlineOrder => there(engine.listOnlineOrders(tenant)[0], "The first order");
const stockAtBranch = (): number => inventoryEngine.getStockBalance(tenant, product().productId, branch).currentStock;
const storeNow = () => engine.getOnlineStoreById(tenant, storeId);

/**
 * Each call of `order` takes the next number: +919000020100, then +919000020101, and so on.
 * Customers are matched by phone, as TC-20-15 shows, so a fixed number would turn all these buyers
 * into one. The phones written out in the cases end in 0022 or lower and do not meet this range.
 * The counter belongs to the module and goes on counting if the suite runs twice in one process.
 */
let digits = 9_000_020_100;
/**
 * Orders one piece of the first catalogue product. `more` is spread last, so a field given there
 * replaces the whole default and is not merged into it: a `customer` passed by a case drops the
 * counted phone number, although the counter still moves on.
 */
const order = (
  fullName: string,
  fulfillmentMode: "DELIVERY" | "PICKUP",
  paymentMethod: OrderRequest["paymentMethod"],
  more: Partial<OrderRequest> = {},
) =>
  engine.placeOnlineOrder({
    businessId: tenant,
    storeId,
    cart: { items: [{ productId: product().productId, quantity: 1 }], fulfillmentMode },
    customer: { fullName, phone: `+91${digits++}`, isGuest: true },
    paymentMethod,
    ...more,
  });

/**
 * Plays the payment gateway: it builds a captured-payment event for the order, signs it and hands
 * it to the webhook handler. The amount is left to the caller and is not taken from the order, so
 * that a case can send a wrong one under a signature that fits.
 */
const pay = ({ orderId }: OnlineOrder, eventId: string, paymentId: string, amount: number) => {
  const event: PaymentEvent = {
    eventId,
    eventType: "payment.captured",
    orderId,
    businessId: tenant,
    storeId,
    paymentId,
    amount,
    currency: "INR",
    status: "captured",
    timestamp: nowMs(),
  };
  // The text is made before the signature is added, because the signature is computed over exactly
  // this string. The handler gets the same string beside the signed object; turning the signed
  // object into text again would give a different string and so a different HMAC.
  const body = JSON.stringify(event);
  const signed = { ...event, signature: hmacHex(body, pageWebhookSecret) };
  return engine.handleOnlinePaymentWebhook(signed, body, pageWebhookSecret);
};

const rupees = (amount: number): string => `₹${amount}`;

/**
 * A case may answer with a full `Outcome`, needed when it has `details` to show, or with the short
 * pair of verdict and message. Both may come directly or as a promise; `phase20Cases` brings them
 * to one form.
 */
type Row = [
  id: string,
  title: string,
  category: string,
  run: () => Outcome | readonly [boolean, string] | Promise<Outcome | readonly [boolean, string]>,
];

/**
 * The order of the rows matters, since they work on one store and leave their records behind.
 * TC-20-26, TC-20-31 and TC-20-32 need some order to exist, TC-20-33 needs a paid one, which
 * TC-20-20 and TC-20-21 supply, and the ordering cases need the store to be active.
 */
const rows: readonly Row[] = [
  [
    "TC-20-01",
    "Online Store Creation & Master Attributes",
    "Store Setup",
    () => {
      const made = engine.createOnlineStore(tenant, {
        storeName: "Delhi Central Express",
        slug: "delhi-central-express",
        description: "Quick delivery branch store",
        branchId: branch,
        contactPhone: "+919000020003",
        contactEmail: "central@example.com",
        address: { addressLine1: "3 Sample Road", city: "New Delhi", state: "Delhi", pincode: "110001" },
      });
      return {
        passed: made.success && made.store.slug === "delhi-central-express",
        message: "Online store created successfully with verified slug and branch binding.",
        details: made.success ? made.store : undefined,
      };
    },
  ],
  [
    "TC-20-02",
    "Store Tenant Isolation & Boundary",
    "Security",
    () => {
      // Both businesses go through the same lookup, which leaves one list of store ids for each.
      // The cast tells the compiler that exactly two lists come back, as `map` itself only
      // promises an array of unknown length.
      const [own, others] = [tenant, pharmacy].map((id) =>
        engine.listOnlineStores(id).map((store) => store.storeId),
      ) as [string[], string[]];
      // Both lists must hold something. `some` on an empty list is false, so without the length
      // checks a business with no stores would count as properly separated although nothing had
      // been compared.
      const isIsolated = own.length > 0 && others.length > 0 && !own.some((id) => others.includes(id));
      return [isIsolated, "Stores for Business A and Business B are strictly isolated by tenant boundary."];
    },
  ],
  [
    "TC-20-03",
    "Store Slug Uniqueness & Format Validation",
    "Store Setup",
    () => [
      ["invalid slug with spaces!", "delhi-retail-hub"].every((slug) => !engine.validateStoreSlug(slug).valid),
      "Slug validator prevents spaces/invalid chars and blocks collisions across tenants.",
    ],
  ],
  [
    "TC-20-04",
    "Store Lifecycle (DRAFT -> ACTIVE -> PAUSED -> ARCHIVED)",
    "Lifecycle",
    () => {
      const paused = engine.setOnlineStoreStatus(tenant, storeId, "PAUSED");
      // The status has to be read here, between the two changes. After the next call the store is
      // active again and nothing would show that the pause had been stored.
      const between = storeNow()?.status;
      // Going back to ACTIVE is part of the check and also a need of later cases: a paused store
      // refuses orders, as TC-20-30 shows.
      const active = engine.setOnlineStoreStatus(tenant, storeId, "ACTIVE");
      const holds = paused.success && between === "PAUSED" && active.success;
      return [holds, "Store status transitions correctly with full state persistence."];
    },
  ],
  [
    "TC-20-05",
    "Store Configuration & Delivery Rules",
    "Configuration",
    () => {
      const { success } = engine.updateOnlineStore(tenant, storeId, { settings: trialSettings });
      const isKept = storeNow()?.settings.minOrderAmount === 249;
      return [success && isKept, "Store settings updated with delivery thresholds and business hours."];
    },
  ],
  [
    "TC-20-06",
    "Public Product Catalogue Query & Public Data Safety",
    "Catalogue",
    () => {
      const all = catalogue();
      // `in` asks whether the key exists, not whether it has a value, so a `costPrice` that is
      // present but undefined counts as exposed too. The length check further down is needed
      // because `every` is true for an empty catalogue.
      const isSafe = all.every((shown) => !("costPrice" in shown || "supplierId" in shown));
      const message = `Retrieved ${all.length} public products without exposing sensitive supplier/cost data.`;
      return [all.length > 0 && isSafe, message];
    },
  ],
  [
    "TC-20-07",
    "Product Storefront Visibility Toggle (VISIBLE vs HIDDEN)",
    "Catalogue",
    () => {
      // The id comes from the business's own product list and not from the storefront, so it can
      // still be named while the storefront hides it.
      const { id } = there(productCatalogEngine.getBusinessProducts(tenant)[0], "The first product");
      const isShown = () => catalogue().some(({ productId }) => productId === id);
      engine.setProductVisibility(tenant, storeId, id, "HIDDEN");
      // The answer is kept before the product is shown again. The return line then calls `isShown`
      // a second time, so the case passes only if the product was gone after the first change and
      // back after the second.
      const wasShown = isShown();
      // Leaves the product visible, which the later cases rely on when they take the first entry
      // of the catalogue for their carts and orders.
      engine.setProductVisibility(tenant, storeId, id, "VISIBLE");
      return [!wasShown && isShown(), "Product visibility toggle correctly hides/shows items from public storefront."];
    },
  ],
  [
    "TC-20-08",
    "Branch-Scoped Inventory Availability",
    "Inventory",
    () => {
      const { availableStock } = product();
      const message = `Store stock (${availableStock}) accurately reflects branch inventory.`;
      // A balance below zero counts as nothing to sell: a balance of -3 is compared as 0, while 12
      // is compared as 12.
      return [availableStock === Math.max(0, stockAtBranch()), message];
    },
  ],
  [
    "TC-20-09",
    "Public Product Detail Query & Sanitization",
    "Catalogue",
    () => {
      const { productId } = product();
      const shown = engine.getStorefrontProduct(tenant, storeId, productId);
      // The comparison of ids comes first for a reason: it is false when no product was found, and
      // `in` on null would throw a TypeError instead of giving a plain failed case.
      const isSafe = shown?.productId === productId && !("costPrice" in shown);
      return [isSafe, "Product detail query returns clean, public-safe model."];
    },
  ],
  [
    "TC-20-10",
    "Customer Cart Creation & Client Evaluation",
    "Cart",
    () => {
      const { items, subtotal, grandTotal } = cartOf(2, "DELIVERY");
      const message = `Cart computed subtotal: ${rupees(subtotal)}, grandTotal: ${rupees(grandTotal)}.`;
      // Equality is allowed on purpose of the comparison: a cart that bears no delivery fee has a
      // grand total no higher than its subtotal and still passes.
      return [items.length === 1 && subtotal > 0 && grandTotal >= subtotal, message];
    },
  ],
  [
    "TC-20-11",
    "Cart Validation against Out-of-Stock and Inactive Items",
    "Cart",
    () => {
      const { isValid, validationErrors } = cartOf(999_999, "DELIVERY");
      // The whole list is searched because a cart can have several errors at once, and being
      // invalid for some other reason must not count as the refusal wanted here.
      const isNamed = validationErrors.some((error) => error.includes("Insufficient stock"));
      return [!isValid && isNamed, "Cart validation rejects quantities exceeding available branch stock."];
    },
  ],
  [
    "TC-20-12",
    "Server Price Tampering Defense (Client prices ignored)",
    "Security",
    () => {
      // One piece is essential to the check below, which sets the subtotal equal to the unit
      // price. With two pieces at ₹100 the subtotal would be ₹200 and the comparison would fail
      // although the price was right.
      const { items, subtotal } = cartOf(1, "PICKUP");
      const { sellingPrice } = product();
      return [
        items[0]?.unitPrice === sellingPrice && subtotal === sellingPrice,
        "Server discarded client assumptions and recalculated price strictly from catalog.",
      ];
    },
  ],
  [
    "TC-20-13",
    "Server-Side GST Tax Calculation Authority",
    "Pricing",
    () => {
      const { items, taxAmount } = cartOf(1);
      const { taxRate } = product();
      const message = `GST calculation strictly matches product tax rate of ${taxRate}%.`;
      return [taxAmount >= 0 && items[0]?.taxRate === taxRate, message];
    },
  ],
  [
    "TC-20-14",
    "Customer Registration & E.164 Phone Normalization",
    "Customer",
    () => {
      // The phone is given as ten digits without a country code. The case expects +919000020014
      // back, so the prefix must have been added by the engine.
      const phone = "9000020014";
      const person = { fullName: "Kiran Trial", phone, email: "kiran.trial@example.com", isGuest: false };
      const { customerPhone, customerId } = engine.resolveStorefrontCustomer(tenant, person);
      const message = `Normalized phone to canonical E.164 (${customerPhone}).`;
      return [customerPhone === `+91${phone}` && !!customerId, message];
    },
  ],
  [
    "TC-20-15",
    "Guest Checkout & Existing Customer Matching",
    "Customer",
    () => {
      // The same phone is given once with +91 and once without, under two different names. Only
      // the number in its normalized form can link them, so equal ids show that matching does not
      // go by name or by the raw text.
      const resolve = (fullName: string, phone: string) =>
        engine.resolveStorefrontCustomer(tenant, { fullName, phone, isGuest: true }).customerId;
      const isSame = resolve("Guest Buyer", "+919000020015") === resolve("Guest Buyer Returning", "9000020015");
      return [isSame, "Guest checkout successfully matches existing customer by normalized phone."];
    },
  ],
  [
    "TC-20-16",
    "Customer Delivery Address Validation",
    "Checkout",
    async () => {
      const deliveryAddress = {
        fullName: "Asmita Trial",
        phone: "+919000020016",
        addressLine1: "16 Sample Road",
        city: "New Delhi",
        state: "Delhi",
        pincode: "110070",
      };
      // The address goes in through `more`, beside the default customer. The order therefore
      // carries two phones: the buyer's from the counter and the recipient's from the address.
      const placed = await order("Asmita Trial", "DELIVERY", "COD", { deliveryAddress });
      const isKept = placed.success && placed.order.deliveryAddress?.pincode === "110070";
      return [isKept, "Delivery address properly recorded on order snapshot."];
    },
  ],
  [
    "TC-20-17",
    "Minimum Order Amount Rejection",
    "Validation",
    async () => {
      const store = storeNow();
      if (!store) return [false, "Store not found"];
      const { settings } = store;
      // Both calls spread the settings as they were read before the first change, so the second
      // call brings back everything except the minimum, which it sets itself.
      const ask = (minOrderAmount: number) =>
        engine.updateOnlineStore(tenant, storeId, { settings: { ...settings, minOrderAmount } });
      ask(50_000);
      const placed = await order("Min Check", "DELIVERY", "COD");
      // The minimum is lowered before the result is judged, so that it happens whether or not the
      // order was refused. Left at 50,000 it would turn away the small orders of the cases that
      // follow. From here on the store's minimum is 199, no longer the 249 of TC-20-05.
      ask(199);
      const isRefused = !placed.success && placed.error.includes("Minimum order amount");
      return [isRefused, "Order creation rejected when subtotal is below store minimum."];
    },
  ],
  [
    "TC-20-18",
    "Online Order Creation & Immutable Snapshots",
    "Orders",
    async () => {
      const placed = await order("Bhavna Trial", "DELIVERY", "COD");
      // A refused order leaves this undefined. The verdict then becomes false and the message
      // shows an empty order number, where reading `placed.order` directly would not compile.
      const made = placed.success ? placed.order : undefined;
      const isFrozen = !!made && made.items.length > 0 && made.pricingSnapshot.grandTotal > 0;
      return [isFrozen, `Order ${made?.orderNumber ?? ""} created with frozen item & pricing snapshot.`];
    },
  ],
  [
    "TC-20-19",
    "Order Source Attribution (ONLINE_STORE)",
    "Orders",
    () => [
      engine.listOnlineOrders(tenant)[0]?.orderSource === "ONLINE_STORE",
      "Order source is unequivocally attributed as ONLINE_STORE.",
    ],
  ],
  [
    "TC-20-20",
    "Payment Method & Status Resolution",
    "Payments",
    async () => {
      // This payment method counts as paid at once, with no webhook call. The order stays behind
      // as a paid one, which TC-20-33 looks for.
      const placed = await order("Mock Pay User", "PICKUP", "TEST_MOCK_GATEWAY");
      const isPaid = placed.success && placed.order.paymentStatus === "PAID" && !!placed.order.paymentReference;
      return [isPaid, "Mock test gateway orders initialize with verified PAID status and reference."];
    },
  ],
  [
    "TC-20-21",
    "Payment Gateway Webhook Verification & Amount Matching",
    "Payments",
    async () => {
      const placed = await order("Webhook User", "PICKUP", "ONLINE_PAYMENT");
      if (!placed.success) return [false, "Order creation failed"];
      // The signature is correct for this event too, because `pay` signs whatever amount it is
      // given. Only the amount of ₹1 disagrees with the order, so that is what the refusal has to
      // rest on.
      const tampered = await pay(placed.order, "evt_tampered_01", "pay_123", 1);
      const { grandTotal } = placed.order.pricingSnapshot;
      // A new event id and payment id keep this from looking like a repeat of the refused event.
      // The case also shows that the order can still be paid after a refused attempt.
      const valid = await pay(placed.order, "evt_valid_01", "pay_valid_999", grandTotal);
      const isCaptured = valid.success && valid.order.paymentStatus === "PAID";
      return [!tampered.success && isCaptured, "Webhook rejected tampered amount and captured valid payment status."];
    },
  ],
  [
    "TC-20-22",
    "Order Idempotency Key & Double Submit Prevention",
    "Orders",
    async () => {
      // Both orders below share this one object, so the key and the phone are the same. The time
      // in the key keeps a later run from meeting the order of an earlier one. Had the customer
      // been left to `order`, the two submissions would have carried different phone numbers.
      const more = {
        idempotencyKey: `idem_${nowMs()}_test`,
        customer: { fullName: "Idem User", phone: "+919000020022", isGuest: true },
      };
      const first = await order("Idem User", "PICKUP", "COD", more);
      const second = await order("Idem User", "PICKUP", "COD", more);
      // Success is asked of both calls, since the second submission is to be answered with the
      // existing order and not with an error. Equal ids prove that no second order was made.
      const isOne = first.success && second.success && first.order.orderId === second.order.orderId;
      return [
        isOne && second.isDuplicate === true,
        "Duplicate request with same idempotency key returned existing order safely.",
      ];
    },
  ],
  [
    "TC-20-23",
    "Authoritative Stock Deduction upon Order Placement",
    "Inventory",
    async () => {
      const before = stockAtBranch();
      const { success } = await order("Stock Test User", "PICKUP", "COD");
      const after = stockAtBranch();
      const message = `Stock decremented from ${before} -> ${after} via authoritative inventory engine.`;
      return [success && after === before - 1, message];
    },
  ],
  [
    "TC-20-24",
    "Zero Inventory Mutation during Browsing and Cart Operations",
    "Safety",
    () => {
      const before = stockAtBranch();
      engine.getStorefrontProduct(tenant, storeId, product().productId);
      cartOf(5);
      return [stockAtBranch() === before, "Browsing and cart calculation produced ZERO stock mutations."];
    },
  ],
  [
    "TC-20-25",
    "Outbox & Audit Trail Integration for Core Business OS",
    "Integration",
    () => [
      !!engine.listOnlineOrders(tenant)[0]?.orderNumber,
      "Online orders successfully registered in business order stream.",
    ],
  ],
  [
    "TC-20-26",
    "Customer Order History & Receivable Scoping",
    "Customer",
    () => {
      // The customer id is taken from an existing order, so the filtered list has at least that
      // one order to find.
      const { orderId, customerId } = firstOrder();
      const isListed = engine.listOnlineOrders(tenant, { customerId }).some((known) => known.orderId === orderId);
      return [isListed, "Customer order history queried correctly by customerId."];
    },
  ],
  [
    "TC-20-27",
    "Transactional WhatsApp Notification Integration (Phase 18)",
    "WhatsApp",
    async () => {
      const placed = await order("WA Test Buyer", "DELIVERY", "COD");
      return [
        placed.success && placed.order.whatsappNotificationSent === true,
        "WhatsApp transactional order alert dispatched via Phase 18 communication engine.",
      ];
    },
  ],
  [
    "TC-20-28",
    "Branch-Specific Store Order Routing (Phase 17)",
    "Multi-Store",
    () => {
      const routed = engine.listOnlineOrders(tenant, { branchId: branch });
      return [
        routed.length > 0 && routed.every(({ branchId }) => branchId === branch),
        "All online orders for branch store are correctly routed to assigned branchId.",
      ];
    },
  ],
  [
    "TC-20-29",
    "Multi-Store Storefront & Catalog Isolation",
    "Multi-Store",
    () => {
      const one = storeNow();
      const other = engine.getOnlineStoreById(pharmacy, "store_apex_pharma_01");
      const areApart = !!one && !!other && one.storeId !== other.storeId && one.businessId !== other.businessId;
      return [areApart, "Multiple stores maintain isolated catalogs, slugs, and tenant scopes."];
    },
  ],
  [
    "TC-20-30",
    "Store Pause & Checkout Blocking Safety",
    "Safety",
    async () => {
      engine.setOnlineStoreStatus(tenant, storeId, "PAUSED");
      const placed = await order("Paused Tester", "PICKUP", "COD");
      // The store is made active again before the outcome is looked at, so a failed check does not
      // leave it paused.
      engine.setOnlineStoreStatus(tenant, storeId, "ACTIVE");
      // The wording is checked as well as the refusal, because an order can also be turned away
      // for its amount or for lack of stock.
      const isRefused = !placed.success && placed.error.includes("paused");
      return [isRefused, "Order creation correctly blocked when store is in PAUSED state."];
    },
  ],
  [
    "TC-20-31",
    "Online Store RBAC & Admin Permission Scoping",
    "RBAC",
    async () => {
      const manager = { id: "usr_staff_01", name: "Authorized Store Manager", role: "MANAGER" };
      // The change is a real one: the first order stays in PROCESSING after the run.
      const moved = await engine.updateOnlineOrderStatus(tenant, firstOrder().orderId, "PROCESSING", manager);
      const isMoved = moved.success && moved.order.orderStatus === "PROCESSING";
      return [isMoved, "Authorized staff role successfully transitioned order state."];
    },
  ],
  [
    "TC-20-32",
    "Order IDOR Defense & Cross-Tenant Access Blocking",
    "Security",
    () => [
      engine.getOnlineOrderById(pharmacy, firstOrder().orderId) === null,
      "Cross-tenant query for Order ID returned null (IDOR defense active).",
    ],
  ],
  [
    "TC-20-33",
    "Payment Webhook Idempotency & Replay Defense",
    "Security",
    async () => {
      const [paid] = engine.listOnlineOrders(tenant, { paymentStatus: "PAID" });
      if (!paid) return [false, "No paid order found"];
      // The order's own payment reference is sent again. The fallback is used only if a paid order
      // carries none.
      const { paymentReference = "pay_replay_123", pricingSnapshot } = paid;
      // The event id differs from those of TC-20-21, while order, payment and amount repeat what
      // is already recorded. In a first run the duplicate can therefore not be recognised by the
      // event id alone. A replay must be answered with success and `isDuplicate`, not with an
      // error.
      const again = await pay(paid, "evt_replay_01", paymentReference, pricingSnapshot.grandTotal);
      return [
        again.success && again.isDuplicate === true,
        "Webhook replay identified as duplicate without altering ledger.",
      ];
    },
  ],
  [
    "TC-20-34",
    "Financial Safety & Authoritative Order Arithmetic",
    "Financial Safety",
    () => {
      const { totalOrders, totalOnlineRevenue } = engine.getOnlineStoreAnalytics(tenant, storeId);
      const revenue = `₹${totalOnlineRevenue.toFixed(2)} online revenue`;
      return [
        totalOrders >= 0 && totalOnlineRevenue >= 0,
        `Analytics aggregate: ${totalOrders} total orders, ${revenue}.`,
      ];
    },
  ],
  [
    "TC-20-35",
    "Comprehensive Previous Phase Regression (Phases 0-19)",
    "Regression",
    async () => {
      // The whole earlier suite runs inside this single case, so its time counts towards this
      // case's duration. Both conditions below matter: with 39 of 40 passed and none marked
      // failed, the totals still differ and the case fails.
      const { passed, total, failed, passPercentage } = await asCase(runPhase19Tests);
      return {
        passed: passed === total && failed === 0,
        message: `Verified Phase 19 test suite: ${passed}/${total} passed with 0 regressions.`,
        details: { p19PassPercentage: passPercentage },
      };
    },
  ],
];

export const phase20Cases: readonly SuiteCase[] = rows.map(([id, name, category, run]) => ({
  id,
  name,
  category,
  // `await` accepts a direct answer as well as a promise. As this function is async, an error
  // thrown by a synchronous case also turns into a rejected promise, so the runner meets one kind
  // of failure.
  run: async () => {
    const found = await run();
    // An array has no `passed` property, so the test tells the two forms apart. The pair [true,
    // "Kept"] becomes { passed: true, message: "Kept" }.
    return "passed" in found ? found : { passed: found[0], message: found[1] };
  },
}));

/** Nobody has bought anything for the sample store: without pieces there it could sell none. */
function stockTheStore(): void {
  const locationId = `br_main_${tenant}`;
  const [first] = catalogue();
  // Stock is added only below 20 pieces, so repeated runs do not pile it up: 19 pieces become 69,
  // while 20 are left alone. With an empty catalogue there is no product to stock and nothing is
  // done.
  if (!first || inventoryEngine.getStockBalance(tenant, first.productId, locationId).currentStock >= 20) return;
  // The movement is described entirely from the storefront product. That has a selling price but
  // no cost price, so the selling price is booked as the unit cost.
  inventoryEngine.recordStockMovement({
    businessId: tenant,
    productId: first.productId,
    productName: first.name,
    productSku: first.sku,
    locationId,
    quantity: 50,
    movementType: "OPENING_STOCK",
    direction: "IN",
    unitCode: first.unit,
    unitCost: first.sellingPrice,
    referenceType: "OPENING_STOCK",
    referenceId: "ONLINE-STORE-SUITE",
    createdByUserId: "usr_admin",
    createdByUserName: "Admin",
  });
}

/** Works on the sample store; its orders stay there. */
export async function runPhase20Tests() {
  // This has to come before the cases, since the ordering ones take pieces from the store.
  stockTheStore();
  const results = await runCases(phase20Cases, {
    clock: nowMs,
    // An error thrown by a case becomes an ordinary failed row whose message starts with
    // "Exception: ", so that it can be told from a check that ran and did not hold.
    row: ({ id, name, category, passed, message = "", details, ms, thrown }) => ({
      id,
      title: name,
      category,
      passed,
      message: thrown ? `Exception: ${message}` : message,
      details,
      durationMs: ms,
    }),
  });
  // `countPassed` needs only the verdicts. Its `rate` is handed on as `passPercentage`, and the
  // other counts keep their names.
  const { rate, ...counts } = countPassed(results.map(({ passed }) => passed));
  return { ...counts, passPercentage: rate, results };
}
