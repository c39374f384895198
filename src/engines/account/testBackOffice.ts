/** What a shop of any kind does in its back office in a random week; each deed answers what a notebook would say of it. */
import { nowIso } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import type { diceOf } from "../../shared/testDice.ts";
import type { EventOrder, EventPayment } from "../../utils/restaurantOmniEngine/index.ts";
import type { Till } from "./testTills.ts";

const owner = { id: "u1", name: "Asha", role: "OWNER" };

interface Sale {
  productId: string;
  quantity: number;
  customerId: string;
  customerName: string;
}

/** A tax invoice, with or without tax, discount and paise to round, paid whole, in part or not at all. */
export function sellByInvoice(till: Till, shop: string, { upTo, pick }: ReturnType<typeof diceOf>, sale: Sale) {
  if (!till.getBusinessProfile(shop)) till.saveProfileOverride(shop, till.buildFallbackProfile(shop));
  const { productId, quantity, customerId, customerName } = sale;
  if (till.inventoryEngine.getStockBalance(shop, productId).currentStock < quantity) return undefined;
  const { name: productName, sku, unitCode } = till.catalog.getProductById(shop, productId)!;
  const taxConfig = pick([
    { taxType: "TAX_EXEMPT", gstRate: 0 } as const,
    { taxType: "TAXABLE", gstRate: 5, isInclusiveOfTax: true } as const,
    { taxType: "TAXABLE", gstRate: 5 } as const,
  ])!;
  const empty = till.salesEngine.createPosCart(shop, "u1", "Asha");
  const line = { id: `line ${nowIso()}`, productId, productName, sku, quantity };
  const price = { unitCode, unitPrice: pick([100, 99.45])!, mrp: 100, taxConfig };
  const items = [{ ...line, ...price, discountType: "FIXED", discountValue: 20 * upTo(1) } as never];
  const customer = { ...empty.customer, customerId, customerName, isWalkIn: false };
  const cart = till.salesEngine.recalculateCart({ ...empty, items, customer });
  const { netPayable: sales, totalTax: gst } = cart.summary;
  const [cash, upi, credit] = pick([
    [sales, 0, 0] as const,
    [0, sales, 0] as const,
    [0, 0, sales] as const,
    [30, 20, roundPaise(sales - 50)] as const,
  ])!;
  const payments = [
    { method: "CASH", amount: cash } as const,
    { method: "UPI", amount: upi } as const,
    { method: "STORE_CREDIT", amount: credit } as const,
  ].filter((payment) => payment.amount > 0);
  const done = till.salesEngine.completeSale({
    businessId: shop,
    cart,
    payments,
    idempotencyKey: `key ${nowIso()}`,
    actorUser: owner,
  });
  if (!done.success) throw new Error(done.message);
  return { id: done.saleId, sales, gst, cash, upi, credit };
}

export function voidInvoice(till: Till, businessId: string, saleId: string): void {
  const done = till.salesEngine.voidSaleCascade({ businessId, saleId, reason: "wapas", actorUser: owner });
  if (!done.success) throw new Error(done.message);
}

/** Pays on a plan that still runs, or begins one first. Of what it repays a part is interest and fee. */
export async function payInstalment(till: Till, shop: string, { upTo, pick }: ReturnType<typeof diceOf>) {
  const running = till.EmiEngine.getContracts(shop).find(({ remainingBalance }) => remainingBalance > 0);
  const asset = { assetName: "Phone", assetTotalAmount: 6000, downPayment: 0, processingFee: 100 };
  const person = { customerId: "c9", customerName: "Deepak", customerPhone: "9826011876" };
  const { id, installments, remainingBalance, totalPaid, totalPayable, interestAmountTotal, processingFee } =
    running ?? till.EmiEngine.createContract({ tenantId: shop, ...person, ...asset, tenureMonths: 5 });
  const amount = Math.min(remainingBalance, 100 + upTo(900));
  const method = pick(["CASH", "UPI"] as const)!;
  const done = await till.collectInstallmentAndSave(
    shop,
    {
      contractId: id,
      installmentId: installments.find(({ status }) => status !== "PAID")!.id,
      paidAmount: amount,
      paymentMethod: method,
      receiptNumber: till.EmiEngine.drawReceiptNumber(),
      shownPaid: totalPaid,
    },
    { server: "leave out" },
  );
  if (!done.success) throw new Error(done.message);
  const earnedBy = (repaid: number) =>
    roundPaise((repaid * interestAmountTotal) / totalPayable) + roundPaise((repaid * processingFee) / totalPayable);
  return { amount, method, earned: roundPaise(earnedBy(totalPaid + amount) - earnedBy(totalPaid)) };
}

/** An order of the online store goes out, is paid at the door, or comes back. */
export async function sellOnline(till: Till, shop: string, { pick }: ReturnType<typeof diceOf>, productId: string) {
  const address = { addressLine1: "", city: "Pune", state: "", pincode: "" };
  const contact = { contactPhone: "9826012345", contactEmail: "", address };
  const slug = shop.toLowerCase();
  let [store] = till.onlineStoreEngine.listOnlineStores(shop);
  if (!store) {
    const made = till.onlineStoreEngine.createOnlineStore(shop, {
      storeName: "Online",
      slug,
      description: "",
      ...contact,
      settings: { minOrderAmount: 0 },
    });
    if (!made.success) throw new Error(made.error);
    store = made.store;
  }
  const placed = await till.onlineStoreEngine.placeOnlineOrder({
    businessId: shop,
    storeId: store.storeId,
    cart: { items: [{ productId, quantity: 2 }], fulfillmentMode: "PICKUP" },
    customer: { fullName: "Geeta", phone: "9826099999", isGuest: true },
    paymentMethod: "COD",
    wantsUpdates: false,
  });
  if (!placed.success) throw new Error(placed.error);
  const { orderId, pricingSnapshot } = placed.order;
  const status = pick(["COMPLETED", "CANCELLED"] as const)!;
  const method = pick(["CASH", "UPI"] as const)!;
  const done = await till.onlineStoreEngine.updateOnlineOrderStatus(shop, orderId, status, owner, method);
  if (!done.success) throw new Error(done.error);
  const isSold = status === "COMPLETED";
  return { id: orderId, method, amount: isSold ? pricingSnapshot.grandTotal : 0, pieces: isSold ? 2 : 0 };
}

/** When a party was sold, and on which later day that was taken back. */
export type PartiesSold = Map<string, { day: string; takenBackOn?: string }>;

/** A party is booked, pays, is over, is reopened, called off or deleted. */
export function holdParty(
  till: Till,
  shop: string,
  { upTo, pick }: ReturnType<typeof diceOf>,
  isRestaurant: boolean,
  parties: PartiesSold,
  /** Payments whose cash has been taken out of the drawer since. */
  cleared: ReadonlySet<string> = new Set(),
) {
  const book = (entry: () => unknown) => void till.bookEventOrder(shop, { actor: owner, isRestaurant }, entry);
  const orders = () => till.restaurant.getEventOrders(shop);
  const isSold = (one: EventOrder | undefined) => one?.status === "COMPLETED" && one.totalPaid >= one.totalAmount;
  const sums = () => {
    const paidBy = (mode: string) =>
      sumOf(
        orders().flatMap(({ payments }) => payments.filter((payment) => payment.mode === mode)),
        ({ amount }) => amount,
      );
    return { CASH: paidBy("CASH"), UPI: paidBy("UPI") };
  };
  const before = sums();
  const order = pick(orders());
  const mode = pick(["CASH", "UPI"] as const)!;
  const host = { hostName: "Verma", hostPhone: "9826012347", eventType: "SHAADI", eventDate: "2026-12-01" } as const;
  const menuItems = [{ itemName: "Thali", quantity: 10, unit: "Plate", rate: 200 }];
  const update = (status: "BOOKED" | "COMPLETED" | "CANCELLED") =>
    book(() => till.restaurant.updateEventOrder(shop, order!.id, { status }));
  const begin = () =>
    book(() => {
      const advance = { advanceAmount: 1 + upTo(900), advanceMode: mode };
      return till.restaurant.createEventOrder(shop, { ...host, menuItems, ...advance });
    });
  const steps = [
    () => book(() => till.restaurant.recordEventPayment(shop, order!.id, { amount: order!.remainingBalance, mode })),
    () => update("COMPLETED"),
    () => update("COMPLETED"),
    () => update("BOOKED"),
    () => update("CANCELLED"),
    () => {
      // A restaurant's past days and emptied drawers lose the money of a booking that is deleted, as its own list has it.
      const isOver = ({ id, paymentDate }: EventPayment) => paymentDate !== todayKey() || cleared.has(id);
      if (isRestaurant && order!.payments.some(isOver)) return;
      book(() => till.restaurant.deleteEventOrder(shop, order!.id));
    },
  ];
  if (order && upTo(3) > 0) pick(steps)!();
  else begin();
  const after = sums();
  const next = orders().find(({ id }) => id === order?.id);
  const { day, takenBackOn } = (order && parties.get(order.id)) ?? {};
  const wasSold = !!day && !takenBackOn;
  const sales = 2000 * (Number(isSold(next)) - Number(wasSold));
  // What an earlier day sold is its bill again where it is completed on the day on which it was reopened.
  const isOlder = !!day && (wasSold ? day !== todayKey() : takenBackOn === todayKey());
  if (sales > 0) parties.set(order!.id, { day: isOlder ? day : todayKey() });
  if (sales < 0 && isOlder) parties.set(order!.id, { day, takenBackOn: todayKey() });
  else if (sales < 0) parties.delete(order!.id);
  // Seven rupees of ten are what dishes cost that nobody has a price of.
  return {
    bills: isOlder ? 0 : Math.sign(sales),
    sales,
    pieces: sales / 200,
    cost: roundPaise(sales * 0.7),
    CASH: after.CASH - before.CASH,
    UPI: after.UPI - before.UPI,
  };
}
