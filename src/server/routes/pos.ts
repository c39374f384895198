/** Point-of-sale records that the server keeps for a shop: orders, invoices, and a checkout that takes goods off the shelf. */
import { randomInt } from "node:crypto";
import {
  allOrNothing,
  PostgresRepositoryAdapter,
  type RecordData,
  type StoredRecord,
} from "../../db/repositories/index.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { roundPaise, roundRupee, sumOf } from "../../shared/money.ts";
import { type Call, created, type Route, refuse } from "../http/route.ts";
import { getPaymentProvider } from "../payments/paymentGatewayProvider.ts";
import { amount, list, optionalText, text } from "../records/fields.ts";
import { shopRecords } from "../records/shopRecords.ts";

const guard = { modules: ["POS_BILLING"] } as const;
const products = new PostgresRepositoryAdapter("product");

export const orderFields = {
  orderNumber: text(),
  customerId: optionalText,
  orderType: text("POS"),
  subtotalAmount: amount(),
  discountAmount: amount(),
  taxAmount: amount(),
  totalAmount: amount(),
  paymentMode: text("CASH"),
};

const orders = shopRecords("order", {
  path: "/api/pos/orders",
  guard,
  answers: ["order", "orders"],
  fields: { ...orderFields, items: list },
  required: [
    ["orderNumber", "subtotalAmount", "totalAmount"],
    "orderNumber, subtotalAmount, and totalAmount are required",
  ],
  first: () => ({ status: "COMPLETED", createdAt: nowIso() }),
});

const invoices = shopRecords("invoice", {
  path: "/api/pos/invoices",
  guard,
  answers: ["invoice", "invoices"],
  fields: {
    invoiceNumber: text(),
    orderId: optionalText,
    customerId: optionalText,
    grandTotal: amount(),
    subtotal: amount(({ grandTotal }) => Number(grandTotal)),
    cgstAmount: amount(),
    sgstAmount: amount(),
    igstAmount: amount(),
    cessAmount: amount(),
    totalTax: amount(({ cgstAmount, sgstAmount, igstAmount }) =>
      sumOf([cgstAmount, sgstAmount, igstAmount], (tax) => Number(tax)),
    ),
    roundOff: amount(),
    // Only an absent amount means that all was paid: 0 is an unpaid invoice.
    paidAmount: amount(({ grandTotal }) => Number(grandTotal)),
    customerGstin: optionalText,
    placeOfSupply: text("27"),
    forensicSealHash: optionalText,
    items: list,
  },
  required: [["invoiceNumber", "grandTotal"], "invoiceNumber and grandTotal are required"],
  first: () => ({ status: "PAID", createdAt: nowIso() }),
});

export const posRoutes: Route[] = [
  { method: "POST", path: "/api/pos/checkout", guard, handle: checkOut },
  orders.list({ newestFirst: true }),
  orders.create,
  invoices.list({ newestFirst: true }),
  invoices.read,
  invoices.create,
  { method: "POST", path: "/api/pos/calculate", guard, handle: calculate },
  {
    method: "POST",
    path: "/api/pos/payments/create-order",
    guard,
    failureCode: "PAYMENT_ORDER_ERROR",
    handle: createPaymentOrder,
  },
];

/** One checkout of a shop after the other, so that the second one sees what the first has left on the shelf. */
export const acquireStockLock = <T>(tenantId: string, work: () => Promise<T>): Promise<T> =>
  allOrNothing(tenantId, work);

/** Every shop's database waits while a bill takes its goods off the shelf. */
const mostLines = 1_000;

type Item = Record<string, unknown>;
const invalid = (message: string): never => refuse(400, "VALIDATION_ERROR", message);

const itemsIn = (items: unknown): Item[] | undefined =>
  Array.isArray(items)
    ? items.map((item) => (item && typeof item === "object" ? (item as Item) : invalid("items must be records")))
    : undefined;

const numberIn = (value: unknown, name: string): number => amount().read(value, name);

async function checkOut({ tenant: { tenantId }, body }: Call) {
  const items = itemsIn(body.items);
  if (!items?.length) return invalid("items must be a non-empty array");
  if (items.length > mostLines) return invalid(`One bill has at most ${mostLines} lines`);
  const wanted = items.map((item) => {
    const productId = String(item.productId || item.id || invalid("productId is required in item"));
    const quantity = numberIn(item.quantity || 1, "quantity");
    return quantity > 0 ? { productId, quantity } : invalid("quantity must be above 0");
  });
  const typedTotal = body.grandTotal === undefined || body.grandTotal === null ? undefined : body.grandTotal;
  const grandTotal = typedTotal === undefined ? undefined : numberIn(typedTotal, "grandTotal");

  return acquireStockLock(tenantId, async () => {
    const sold = new Map<string, StoredRecord<"product">>();
    let worth = 0;
    for (const { productId, quantity } of wanted) {
      const product = sold.get(productId) ?? (await products.findById(productId, tenantId));
      if (!product) return refuse(404, "PRODUCT_NOT_FOUND", `Product '${productId}' not found`);
      const stock = Number(product.currentStock) || 0;
      if (stock < quantity) {
        const figures = `In stock: ${stock}, Requested: ${quantity}`;
        const message = `Insufficient stock for product '${product.name}'. ${figures}`;
        return refuse(409, "OUT_OF_STOCK", message, { availableStock: stock, requestedQuantity: quantity });
      }
      worth += (Number(product.sellingPrice) || 100) * quantity;
      sold.set(productId, { ...product, currentStock: Number((stock - quantity).toPrecision(15)) });
    }
    for (const [id, { currentStock }] of sold) {
      sold.set(id, await products.update(id, { currentStock }, tenantId));
    }
    const totalAmount = grandTotal ?? roundPaise(worth);
    const both = {
      customerId: optionalText.read(body.customerId ?? "", "customerId") || null,
      items,
      createdAt: nowIso(),
    };
    const number = (prefix: string) => `${prefix}-${nowMs()}-${randomInt(100, 1000)}`;
    const order = await orders.records.create(
      {
        ...both,
        orderNumber: number("ORD"),
        status: "COMPLETED",
        totalAmount,
        paymentMode: String(body.paymentMode || "CASH"),
      } as RecordData<"order">,
      tenantId,
    );
    const invoice = await invoices.records.create(
      {
        ...both,
        orderId: order.id,
        invoiceNumber: String(body.invoiceNumber || number("INV")),
        status: "PAID",
        grandTotal: totalAmount,
        paidAmount: totalAmount,
      } as RecordData<"invoice">,
      tenantId,
    );
    const product = sold.get(wanted[0]!.productId)!;
    return created({ order, invoice, product, remainingStock: Number(product.currentStock) });
  });
}

/** What a bill comes to with its GST; the discount does not lower the tax. */
function calculate({ body }: Call) {
  const items = itemsIn(body.items);
  if (!items) return invalid("items must be an array");
  const { supplierStateCode, customerStateCode } = body;
  const isIntraState = !customerStateCode || customerStateCode === supplierStateCode;
  const lineItems = items.map((item) => {
    const quantity = numberIn(item.quantity || 1, "quantity");
    const price = numberIn(item.unitPrice || item.sellingPrice || 0, "unitPrice");
    const rate = numberIn(item.taxRate || 0, "taxRate");
    const lineSubtotal = roundPaise(quantity * price);
    const tax = rate > 0 ? roundPaise((lineSubtotal * rate) / 100) : 0;
    const cgst = isIntraState ? roundPaise(tax / 2) : 0;
    const sgst = isIntraState ? roundPaise(tax - cgst) : 0;
    const igst = isIntraState ? 0 : tax;
    return { ...item, lineSubtotal, cgst, sgst, igst, total: roundPaise(lineSubtotal + tax) };
  });
  const discountTotal = numberIn(body.discountTotal || 0, "discountTotal");
  const subtotal = sumOf(lineItems, ({ lineSubtotal }) => lineSubtotal);
  const netSubtotal = Math.max(0, roundPaise(subtotal - discountTotal));
  const cgst = sumOf(lineItems, (line) => line.cgst);
  const sgst = sumOf(lineItems, (line) => line.sgst);
  const igst = sumOf(lineItems, (line) => line.igst);
  const totalTax = roundPaise(cgst + sgst + igst);
  const exact = roundPaise(netSubtotal + totalTax);
  const grandTotal = roundRupee(exact);
  return {
    calculation: {
      subtotal,
      discountTotal,
      netSubtotal,
      cgst,
      sgst,
      igst,
      totalTax,
      roundOff: roundPaise(grandTotal - exact),
      grandTotal,
      isIntraState,
      lineItems,
    },
  };
}

async function createPaymentOrder({ tenant: { tenantId }, body }: Call) {
  const rupees = Number(body.amount);
  if (!(rupees > 0) || !Number.isFinite(rupees)) return invalid("Valid positive amount is required");
  const notes = Object.entries(body.notes && typeof body.notes === "object" ? body.notes : {});
  const texts = notes.filter(([, value]) => ["string", "number"].includes(typeof value));
  const order = await getPaymentProvider(String(body.provider || "RAZORPAY")).createOrder({
    orderId: `pos_${tenantId}_${nowMs()}`,
    amount: rupees,
    currency: String(body.currency || "INR"),
    receipt: String(body.receipt || `rec_${nowMs()}`),
    // The shop is the caller's, whatever the notes say.
    notes: { ...Object.fromEntries(texts.map(([name, value]) => [name, String(value)])), tenantId },
  });
  return created(order);
}
