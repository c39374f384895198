/** One day's closing as the server compiles it and the owner's page works it out; the names are the wire format. */
import type { DayKey } from "../../shared/days.ts";

/** Rupees, summed as they were stored. */
export interface ClosingTotals {
  billsCount: number;
  totalSales: number;
  /** The same as people read it: what was given back for bills of earlier days stands in the outflow instead. */
  billedSales: number;
  /** What the day's bills brought; orders of Zomato and Swiggy are paid out by the platform and stay outside. */
  cashReceived: number;
  upiReceived: number;
  cardReceived: number;
  totalCollection: number;
  newUdhaarGiven: number;
  udhaarRecovered: number;
  cashRecovered: number;
  upiRecovered: number;
  rawMaterialPurchasesTotal: number;
  vendorPayoutsTotal: number;
  vendorPayoutsCash: number;
  vendorPayoutsUpi: number;
  staffPayoutsTotal: number;
  staffPayoutsCash: number;
  staffPayoutsUpi: number;
  kitchenExpensesTotal: number;
  kitchenExpensesCash: number;
  kitchenExpensesUpi: number;
  gallaMoneyInTotal: number;
  /** What else came in, by what it was for: "Party order". */
  otherReceipts: ClosingReceipt[];
  /** Given back today for bills of earlier days; it stands in the outflow, and never lowers what came in. */
  refundsCash: number;
  refundsUpi: number;
  cashInflow: number;
  cashOutflow: number;
  netCashInHand: number;
  upiInflow: number;
  upiOutflow: number;
  netUpiInBank: number;
  totalNetBalance: number;
  netProfit: number;
  /** Absent where the books of the time since the last clearance are not at hand. */
  drawer?: DrawerOfDay;
}

export interface ClosingReceipt {
  name: string;
  cash: number;
  upi: number;
}

/** The day's galla: what lay in it in the morning, what was taken out of it whole, and what lies in it in the evening. */
export interface DrawerOfDay {
  opening: number;
  cleared: number;
  closing: number;
}

export interface ClosingBillLine {
  billNumber: string;
  tableLabel: string;
  orderType: string;
  customerName: string;
  itemsSummary: string;
  grossTotal: number;
  paymentMode: string;
  createdAt: string;
  /** One, unless it is said here: what only tells how a bill changed is no bill. */
  count?: number | undefined;
  /** No bill of this day, but what was changed today of an earlier one. */
  isLateChange?: true;
  /** What the day had when it ended, and a later day took back or corrected. */
  isChangedLater?: true;
}

export interface ClosingPurchase {
  supplierName: string;
  category: string;
  itemName: string;
  quantity: number;
  unit: string;
  amount: number;
}

export interface ClosingVendorPayout {
  voucherNumber?: string;
  supplierName: string;
  mode: string;
  amount: number;
}

export interface ClosingStaffPayout {
  slipNumber?: string;
  staffName: string;
  payType?: string;
  mode: string;
  amount: number;
}

export interface ClosingExpense {
  categoryLabel: string;
  note: string;
  amount: number;
  /** CASH left the drawer, every other way the bank; what the owner paid from his own pocket is in neither. */
  paymentMode: string;
}

interface ClosingLists {
  bills: ClosingBillLine[];
  rawPurchases: ClosingPurchase[];
  vendorPayouts: ClosingVendorPayout[];
  staffPayouts: ClosingStaffPayout[];
  expenses: ClosingExpense[];
}

/** The page's own closing. */
export interface LocalClosingSummary extends ClosingTotals, ClosingLists {
  dateKey: DayKey;
  zomatoTotal: number;
  zomatoCount: number;
  swiggyTotal: number;
  swiggyCount: number;
}

/** The server's. */
export interface DailyClosingReport extends ClosingTotals, ClosingLists {
  tenantId: string;
  shopName: string;
  shopPhone: string;
  shopAddress: string;
  dateKey: DayKey;
  generatedAt: string;
  hourlySeries: { hour: number; label: string; sales: number; moneyIn: number }[];
  tenDaySeries: { dateKey: DayKey; label: string; sales: number; expenses: number; billsCount: number }[];
  channelBreakdown: { channel: string; billsCount: number; amount: number }[];
  portionBreakdown: PortionBreakdown;
  itemsSold: { name: string; portion: string; category: string; qty: number; amount: number }[];
  categoryBreakdown: { category: string; qty: number; amount: number }[];
  gallaEntries: { time: string; amount: number; reason: string; addedBy: string }[];
  udhaarEntries: {
    customerName: string;
    customerPhone: string;
    billNumber: string;
    amount: number;
    time: string;
  }[];
  recoveryEntries: { customerName: string; mode: string; amount: number; remainingAfter: number; time: string }[];
}

export interface PortionBreakdown {
  fullQty: number;
  fullAmount: number;
  halfQty: number;
  halfAmount: number;
  otherQty: number;
  otherAmount: number;
}
