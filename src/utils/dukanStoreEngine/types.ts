/** The working books of one retail counter, and the records they hold. Lists run newest first. */

import type { PayMode } from "../../shared/bill.ts";
import type { DayKey } from "../../shared/days.ts";
import type { KhataWay } from "../../shared/waysToPay.ts";
import type { ActorRole } from "../actor.ts";
import type { LateChange } from "../lateChanges.ts";

export interface DukanState {
  /** Cash put or collected into the drawer since its last clearance, bill takings apart. */
  openingCash: number;
  moneyInEntries: readonly GallaMoneyIn[];
  gallaClearances: readonly GallaClearance[];
  lastBillSequence: number;
  bills: readonly QuickBill[];
  expenses: readonly PettyExpense[];
  customers: readonly UdhaarAccount[];
  udhaarPayments: readonly UdhaarPayment[];
  stockOverrides: Readonly<Record<string, StockItem>>;
  /** Always 0 here; the summary has the live figures. */
  stockValue: number;
  stockCount: number;
  lowStockItemsCount: number;
  usedCars: readonly UsedCarDeal[];
  mobileJobs: readonly MobileRepairJob[];
  recycleBin: readonly RecycleBinEntry[];
  businessCategory: BusinessCategory;
  gallaClearedAtIso?: string;
  dayStartCutoffIso?: string;
  dayStartCutoffDateKey?: string;
  /** What records of days that were over counted for before and after they were changed. */
  lateChanges?: readonly LateChange[];
  /** Pairs of ids that share a name and are two all the same, as the owner has said. */
  keptApart?: readonly string[];
  /** Pairs that the owner has seen and left as one; there as soon as he was told what was joined. */
  sameAs?: readonly string[];
  /** What the back office paid after this counts in the drawer; up to here it was never in it. */
  booksJoinedAt?: string;
  adminSecurityPinHash?: string;
  adminSecurityPinLength?: number;
  adminSecurityPinUpdatedAt?: string;
}

export type BusinessCategory = "RETAIL" | "USED_CARS" | "MOBILE_REPAIR";

/** SPLIT is cash and UPI, with any remainder on udhaar. */
export type BillPaymentMode = Exclude<PayMode, "CARD">;

export interface DrawerRecord {
  /** When its cash moved, where its own time would put it before a clearance that it came after. */
  inDrawerAt?: string;
}

export interface QuickBill extends DrawerRecord {
  id: string;
  billNumber: string;
  customerName: string;
  customerPhone?: string;
  items: readonly QuickBillItem[];
  /** Before discount. */
  subTotal: number;
  discountAmount?: number;
  gstTotal: number;
  grandTotal: number;
  paymentMode: BillPaymentMode;
  cashPaid: number;
  upiPaid: number;
  udhaarAmount: number;
  isGstBill: boolean;
  /** The lines are marked with the tax in them; `subTotal` is without it. */
  isTaxInPrice?: boolean;
  /** The buyer is in another state: the tax is IGST. */
  isInterState?: boolean;
  /** Rung up at a counter that asks for whole rupees. Older bills don't say so. */
  isInRupees?: true;
  /** Sold in instalments: what is due is asked for by a plan and not by the khata. */
  isOnPlan?: true;
  /** The number printed by the detailed GST register. */
  invoiceNumber?: string;
  createdByName: string;
  createdByRole: ActorRole;
  actorLabel: string;
  createdAt: string;
  updatedAt?: string;
  editedAt?: string;
  /** A rejected bill is void and counts nowhere. */
  approvalStatus?: "APPROVED" | "REJECTED";
  voidedReason?: string;
  voidedBy?: string;
  voidedAt?: string;
  khataPosting?: KhataPosting;
  /** Lines that moved a stock item under another id: line id → stock id. */
  stockIds?: Readonly<Record<string, string>>;
}

/**
 * What a bill has put on an udhaar account. A voided or deleted bill keeps what was really taken off again,
 * and gets back just that.
 */
export interface KhataPosting {
  accountId?: string;
  credit: number;
  /** Paid at the counter with a bill that left credit. */
  paid: number;
}

export interface QuickBillItem {
  id: string;
  name: string;
  price: number;
  quantity: number;
  /** "Kg", "Pc"; older bills have none. */
  unit?: string;
  gstRate?: number;
  /** This line alone is marked with the tax in it; `isTaxInPrice` of the bill says it of all. */
  isTaxInPrice?: true | undefined;
  /** Printed under the item: "Batch B-12 · MRP 250". */
  detail?: string;
  /** What one had cost when it was sold. */
  cost?: number;
}

/** What a bill leaves on credit, and with whom. */
export type BillCredit = Pick<QuickBill, "udhaarAmount" | "customerName" | "customerPhone">;

/** What a screen hands over to ring up a bill; its further fields stay with the bill. */
export type NewQuickBill = Omit<
  QuickBill,
  | "id"
  | "billNumber"
  | "createdAt"
  | "createdByName"
  | "createdByRole"
  | "actorLabel"
  | "khataPosting"
  | "stockIds"
  | "inDrawerAt"
  | "approvalStatus"
> &
  Partial<Pick<QuickBill, "createdByName" | "createdByRole" | "actorLabel">>;

export type QuickBillUpdates = Partial<
  Pick<
    QuickBill,
    | "customerName"
    | "customerPhone"
    | "items"
    | "discountAmount"
    | "isGstBill"
    | "paymentMode"
    | "cashPaid"
    | "upiPaid"
    | "udhaarAmount"
  >
>;

export interface GallaMoneyIn extends DrawerRecord {
  id: string;
  amount: number;
  reason: string;
  addedBy: string;
  createdAt: string;
}

export interface GallaClearance {
  id: string;
  /** Negative when more cash was spent than came in. */
  clearedAmount: number;
  clearedAt: string;
  /** The drawer's `gallaClearedAtIso` after it: later than the clearance where a record was dated later. */
  upTo?: string;
  /** Of the cash that it took, what the back office had dated later. Its journal bears no marks. */
  datedAhead?: number;
  clearedBy: string;
  note: string;
}

/** Money from the drawer, by UPI, or from the owner's own pocket. */
export type PaymentSource = "GALLAH" | "UPI" | "OWNER_PERSONAL";

export interface PettyExpense extends DrawerRecord {
  id: string;
  createdAt: string;
  amount: number;
  category: string;
  categoryLabel: string;
  note?: string;
  paymentSource: PaymentSource;
  paidBy: string;
  addedByName: string;
  addedByRole: ActorRole;
  actorLabel: string;
  updatedAt?: string;
  /** The supplier's or salary payment that went to the recycle bin with it, and comes back with it. */
  payout?: { readonly id: string };
}

export type PettyExpenseUpdates = Partial<
  Pick<PettyExpense, "amount" | "category" | "note" | "paymentSource" | "createdAt">
>;

export interface UdhaarAccount {
  id: string;
  name: string;
  phone: string;
  /** What the customer owes now. */
  totalUdhaar: number;
  /** Paid beyond the due; the next credit uses it first. Absent when there never was any. */
  advance?: number;
  totalUdhaarGiven: number;
  totalPaid: number;
  /** Absent in accounts of older books. */
  createdAt?: string;
  udhaarGivenAt: string;
  billItemNote: string;
  billHistory: readonly UdhaarBillRecord[];
  lastBillDate: string;
}

export interface UdhaarBillRecord {
  billNumber: string;
  dateIso: string;
  items: readonly { name: string; quantity: number; price: number; total: number }[];
  grandTotal: number;
  cashPaid: number;
  upiPaid: number;
  paidAmount: number;
  udhaarAmount: number;
  note: string;
}

export interface UdhaarPayment extends DrawerRecord {
  id: string;
  customerId: string;
  customerName: string;
  customerPhone: string;
  amountPaid: number;
  paymentMode: KhataWay;
  remainingBalanceAfter: number;
  paidAt: string;
  note: string;
  updatedAt?: string;
}

/** Who gets credit or gives it back: an account's id when it is known, else the person's mobile and name. */
export interface UdhaarPerson {
  customerId?: string;
  customerName: string;
  customerPhone?: string;
}

export interface UdhaarDebitInput extends UdhaarPerson {
  amount: number;
  dateIso?: string;
  billItemNote?: string;
  billRecord?: UdhaarBillRecord;
}

export interface UdhaarReversalInput extends UdhaarPerson {
  amount: number;
  note?: string;
  dateIso?: string;
}

/** How another counter's books move an account here; each figure is a signed difference in rupees. */
export interface UdhaarMirrorInput extends UdhaarPerson {
  /** That counter knows who else has this person's mobile. */
  isOfAnother?(account: UdhaarAccount): boolean;
  /** Credit given (or, negative, taken back). */
  credit?: number;
  /** Repaid at the other counter (or, negative, a repayment undone). Its cash lies in the other drawer. */
  repaid?: number;
  /** Paid at once with a credit bill; it never lowered the due. */
  paidAtBill?: number;
  dateIso?: string;
  note?: string;
  billRecord?: UdhaarBillRecord;
}

export interface StockItem {
  id: string;
  /** Absent: shown in every industry. */
  industryId?: string;
  name: string;
  category: string;
  buyingRate: number;
  sellingRate: number;
  availableQty: number;
  minStockLevel: number;
  unit: string;
  /** As the scanner reads it. */
  barcode?: string;
  /** Percent; absent: the shop's usual rate. Where the thing is in the catalogue, that says it. */
  gstRate?: number;
  /** The same thing in the catalogue. */
  productId?: string;
  /** Found there only by its name. */
  isNamesake?: true;
  /** How much of the back office's balance has come onto this shelf already. */
  shelved?: number;
  /** How much of the item's own unit another one holds, as somebody has said: 12 Pc in a "box". */
  packs?: Readonly<Record<string, number>>;
  /** Goods that came in such a unit before anybody had said it. */
  waiting?: Readonly<Record<string, number>>;
  /** Sold of goods whose purchase was deleted that day: typed anew, they no longer have it. */
  soldBefore?: { day: DayKey; quantity: number };
  /** The last purchases that its buying price is the average of, so that a slip can be taken out again. */
  bought?: readonly PricedPurchase[];
}

export interface PricedPurchase {
  id: string;
  quantity: number;
  unit: string;
  /** What all of it cost. */
  sum: number;
  /** How much of it went back, or never came. */
  back?: number;
  /** What lay on the shelf before, and what one of it cost. */
  stock: number;
  rate: number;
}

export type StockItemInput = Pick<StockItem, "name"> & Partial<StockItem>;

export interface RecycleBinEntry {
  id: string;
  originalId: string;
  /** BILL, EXPENSE, UDHAAR_DEBIT and UDHAAR_PAYMENT are this counter's; other engines register their own. */
  originalType: string;
  businessId: string;
  title: string;
  subtitle: string;
  amount: number;
  deletedAt: string;
  deletedBy: string;
  /** The removed record, whole. */
  payload: unknown;
}

export type RecycleBinInput = Omit<RecycleBinEntry, "id" | "deletedAt">;

/** Puts a deleted record of another engine back; false leaves the entry in the bin. */
export type ExternalRestoreHandler = (entry: RecycleBinEntry) => boolean;

export interface UsedCarDealInput {
  purchasePrice: number;
  detailingPolishCost: number;
  mechanicalRepairsCost: number;
  accessoriesFittingCost: number;
  salePrice: number;
}

export interface UsedCarDeal extends UsedCarDealInput {
  id: string;
  totalCostPrice: number;
  netMargin: number;
  createdAt: string;
}

export interface MobileRepairJobInput {
  totalCharge: number;
  sparePartsCost: number;
}

export interface MobileRepairJob extends MobileRepairJobInput {
  id: string;
  jobCardNumber: string;
  netProfit: number;
  createdAt: string;
}

export interface DukanSummary {
  activeDateKey: string;
  selectedDateBills: readonly QuickBill[];
  /** Less what was taken back today of earlier days' bills, which `todayRefunds` names. */
  todaySales: number;
  todayRefunds: number;
  /** Of the day's own bills. */
  billedSales: number;
  /** Of older bills that were corrected to another way to pay; it stands with the day's cash, UPI or udhaar. */
  todayPaidOtherwise: number;
  /** Of the sales, what had been paid ahead: for parties, whose money came as it was taken. */
  todayPaidAhead: number;
  invoiceCount: number;
  selectedCashSales: number;
  cashSales: number;
  selectedUpiSales: number;
  upiSales: number;
  selectedUdhaarSales: number;
  todayMoneyIn: number;
  todayUdhaarRecovered: number;
  todayCashRecovered: number;
  todayUpiRecovered: number;
  todayExpenses: number;
  todayCashExpenses: number;
  todayUpiExpenses: number;
  selectedDateCashInflow: number;
  selectedDateNetCash: number;
  selectedDateUpiInflow: number;
  selectedDateNetUpi: number;

  /** The drawer since its last clearance. */
  openingCash: number;
  cashRecovered: number;
  baseOpeningCash: number;
  cashInflow: number;
  cashOutflow: number;
  /** Negative when more cash was spent than came in. */
  netCashBalance: number;
  cashInHand: number;

  upiRecovered: number;
  upiInflow: number;
  upiExpenses: number;
  upiOutflow: number;
  netUpiBalance: number;
  totalNetBalance: number;

  allTimeSales: number;
  allTimeInvoiceCount: number;
  totalMoneyIn: number;
  moneyInEntries: readonly GallaMoneyIn[];
  totalAllExpenses: number;
  totalUdhaar: number;
  customersWithUdhaar: number;

  stockValue: number;
  stockCount: number;
  lowStockItemsCount: number;
  healthyStockCount: number;
  totalAvailableQty: number;

  recycleBinCount: number;
  businessCategory: BusinessCategory;
  gallaClearedAtIso?: string;
  gallaClearances: readonly GallaClearance[];
  dayStartCutoffIso?: string;
  dayStartCutoffDateKey?: string;
}
