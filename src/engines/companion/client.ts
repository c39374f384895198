/**
 * The phone app's way to its server, played in the page: each call answers as a server would and obeys the same session
 * and shop. What it shows comes from the shop's own books; what it is told changes none of them.
 */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { randomNumber } from "../../shared/ids.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import type { Customer } from "../../utils/customerEngine/types.ts";
import { type Product, productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { debtors } from "../account/people.ts";
import { analyzeProfitability } from "../analytics/profitability.ts";
import { restaurantEngine } from "../partner/index.ts";
import { listRestaurantOrders, type RestaurantOrder } from "../partnerOrders/index.ts";
import { type Receivable, receivablesEngine } from "../receivables/index.ts";
import { buildInventoryReport, buildSalesReport, resolveReportPeriod } from "../reports/index.ts";
import { countedSales } from "../reports/records.ts";
import type { SalesInvoice } from "../sales/index.ts";
import { WhatsAppEngine, type WhatsAppMessage } from "../whatsappBusiness/index.ts";
import { answered, denied, phone } from "./session.ts";
import type { MobileApiResponse, MobileInvoice, MobilePushNotification, MobileSale } from "./types.ts";

export interface MobileDashboard {
  todaySales: number;
  todayInvoicesCount: number;
  todayCash: number;
  todayUpi: number;
  totalReceivables: number;
  stockValue: number;
  grossMarginPct: number;
  recentInvoices: readonly SalesInvoice[];
}

/** A demonstration's phone shows them where its books have no figure yet; cash, UPI and stock value always are. */
const sampleFigures = {
  todaySales: 18_450,
  todayInvoicesCount: 14,
  todayCash: 8200,
  todayUpi: 10_250,
  stockValue: 284_500,
  grossMarginPct: 32.5,
};

type Answer<Data> = Promise<MobileApiResponse<Data>>;

const otherShop = () => denied("FORBIDDEN_CROSS_TENANT", "Cross-tenant data access rejected server-side.", 403);

/** Answers only for the shop that is signed in on the phone. */
const forShop = async <Data>(
  businessId: string,
  answer: () => Data | MobileApiResponse<Data> | Promise<MobileApiResponse<Data>>,
  refusal = otherShop,
): Answer<Data> => {
  if (phone.now.session?.businessId !== businessId) return refusal();
  const found = await answer();
  return isAnswer(found) ? found : answered(found);
};

const isAnswer = <Data>(found: Data | MobileApiResponse<Data>): found is MobileApiResponse<Data> =>
  typeof found === "object" && found !== null && "success" in found && "timestamp" in found;

const includes = (text: string | undefined, sought: string): boolean => !!text?.toLowerCase().includes(sought);

export const MobileApiClient = {
  /** Any other call: it echoes its body, since no server stands behind it. */
  async request<Body>(_path: string, method = "GET", body?: Body, tenantId?: string): Answer<Body | undefined> {
    const { session, device } = phone.now;
    if (!session) return denied("UNAUTHORIZED", "No active mobile session found.", 401);
    if (device.networkState === "OFFLINE" && method !== "GET") {
      const reason = "Write operations are blocked while offline to preserve financial integrity.";
      return denied("OFFLINE_MUTATION_BLOCKED", reason, 503);
    }
    if (tenantId && tenantId !== session.businessId) return otherShop();
    return answered(body);
  },

  getDashboardSummary: (businessId: string, _branchId?: string): Answer<MobileDashboard> =>
    forShop<MobileDashboard>(
      businessId,
      () => {
        try {
          return dashboardOf(businessId);
        } catch (error) {
          return denied("DASHBOARD_ERROR", error instanceof Error ? error.message : String(error), 500);
        }
      },
      () => denied("UNAUTHORIZED", "Unauthorized business access.", 401),
    ),

  getSales: (businessId: string, _branchId?: string, search = ""): Answer<readonly SalesInvoice[]> =>
    forShop<readonly SalesInvoice[]>(
      businessId,
      () => {
        const sought = search.toLowerCase();
        const bills = billsOf(businessId);
        if (!sought) return bills;
        return bills.filter(
          ({ invoiceNumber, customerSnapshot: { customerName, mobile } }) =>
            includes(invoiceNumber, sought) || includes(customerName, sought) || mobile?.includes(search),
        );
      },
      () => denied("FORBIDDEN", "Tenant mismatch", 403),
    ),

  submitPosSale: (businessId: string, sale: MobileSale): Answer<MobileInvoice> =>
    forShop<MobileInvoice>(
      businessId,
      () =>
        sale.items?.length ? invoiceOf(businessId, sale) : denied("VALIDATION_ERROR", "Cart cannot be empty.", 422),
      () => denied("UNAUTHORIZED", "Unauthorized POS dispatch", 401),
    ),

  getProducts: (businessId: string, search = ""): Answer<readonly Product[]> =>
    forShop<readonly Product[]>(businessId, () => productCatalogEngine.searchProducts({ businessId, search }).products),

  getCustomers: (businessId: string, search = ""): Answer<readonly Customer[]> =>
    forShop<readonly Customer[]>(businessId, () => {
      const sought = search.toLowerCase();
      return debtors(businessId).filter(
        ({ name, mobile, companyName }) =>
          includes(name, sought) || mobile.includes(search) || includes(companyName, sought),
      );
    }),

  getReceivables: (businessId: string): Answer<readonly Receivable[]> =>
    forShop<readonly Receivable[]>(businessId, () => receivablesEngine.queryReceivables({ businessId })),

  /** Of all its outlets, the newest first. */
  getRestaurantOrders: (businessId: string): Answer<readonly RestaurantOrder[]> =>
    forShop<readonly RestaurantOrder[]>(businessId, () =>
      restaurantEngine
        .getRestaurantsByBusinessId(businessId)
        .flatMap(({ id }) => listRestaurantOrders(businessId, id).orders)
        .sort((a, b) => b.createdAt.localeCompare(a.createdAt)),
    ),

  sendWhatsAppInvoice: (businessId: string, invoiceId: string, mobile?: string): Answer<WhatsAppMessage | undefined> =>
    forShop<WhatsAppMessage | undefined>(businessId, async () => {
      const { success, message, error } = await WhatsAppEngine.sendInvoiceViaWhatsApp(businessId, invoiceId, mobile);
      if (success) return answered(message);
      return denied("WHATSAPP_DISPATCH_FAILED", error || "Failed to dispatch WhatsApp", 400);
    }),

  getNotifications: (businessId: string): Answer<readonly MobilePushNotification[]> =>
    forShop<readonly MobilePushNotification[]>(businessId, () =>
      phone.now.notifications.filter((notification) => notification.businessId === businessId),
    ),

  async markNotificationRead(notificationId: string): Answer<boolean> {
    const { notifications, session } = phone.now;
    phone.now.notifications = notifications.map((notification) =>
      notification.id === notificationId && notification.businessId === session?.businessId
        ? { ...notification, isRead: true }
        : notification,
    );
    return answered(true);
  },
};

/** Of the counter, the tables and the back office, newest first; a later day's correction is no bill of its own. */
const billsOf = (businessId: string): readonly SalesInvoice[] =>
  countedSales(businessId).filter(({ isLateChange }) => !isLateChange);

function dashboardOf(businessId: string): MobileDashboard {
  const { summary, sold } = buildSalesReport({ businessId, preset: "TODAY" });
  const bills = billsOf(businessId);
  const { grossMarginPercentage } = analyzeProfitability(businessId, resolveReportPeriod("THIS_MONTH"));
  if (!isDemonstrationBusiness(businessId)) {
    return {
      todaySales: sold.amount,
      todayInvoicesCount: summary.invoiceCount,
      todayCash: sold.cash,
      todayUpi: sold.upi,
      stockValue: buildInventoryReport({ businessId }).valuation.totalStockValuation,
      totalReceivables: sumOf(receivablesEngine.queryReceivables({ businessId }), (due) => due.outstandingAmount),
      grossMarginPct: grossMarginPercentage,
      recentInvoices: bills.slice(0, 5),
    };
  }
  return {
    ...sampleFigures,
    todaySales: sold.amount || sampleFigures.todaySales,
    todayInvoicesCount: bills.length || sampleFigures.todayInvoicesCount,
    totalReceivables: sumOf(receivablesEngine.queryReceivables({ businessId }), (due) => due.outstandingAmount),
    grossMarginPct: grossMarginPercentage || sampleFigures.grossMarginPct,
    recentInvoices: bills.slice(0, 5),
  };
}

function invoiceOf(businessId: string, sale: MobileSale): MobileInvoice {
  const items = sale.items.map((item) => {
    const subtotal = item.price * item.quantity;
    const taxAmount = (subtotal * item.taxRate) / 100;
    return { ...item, subtotal, taxAmount, total: subtotal + taxAmount };
  });
  const subtotal = items.reduce((sum, item) => sum + item.subtotal, 0);
  const taxTotal = items.reduce((sum, item) => sum + item.taxAmount, 0);
  const { discountAmount = 0, discountType } = sale;
  const discountTotal = discountType === "PERCENTAGE" ? (subtotal * discountAmount) / 100 : discountAmount;
  const netPayable = roundPaise(subtotal + taxTotal - discountTotal);
  const session = phone.now.session!;
  return {
    id: `inv_mbl_${nowMs()}`,
    invoiceNumber: randomNumber("INV-MBL-", () => false),
    businessId,
    branchId: session.branchId,
    counterId: session.counterId || "counter_01",
    customerSnapshot: {
      customerId: sale.customerId || "cust_walkin",
      customerName: sale.customerName || "Walk-in Customer",
      mobile: "+91 90000 19002",
    },
    items,
    summary: { subtotal, taxTotal, discountTotal, netPayable, grandTotal: netPayable },
    payments: [{ id: `pay_${nowMs()}`, amount: netPayable, paymentMethod: sale.paymentMode, status: "COMPLETED" }],
    createdAt: nowIso(),
    createdByName: session.user.name,
  };
}
