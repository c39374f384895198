/** Goods sold on instalments: one contract for each sale, with a schedule of monthly instalments. */
import type { KhataWay } from "../../shared/waysToPay.ts";

export type DeviceType = "MOBILE" | "AUTO";
export type DeviceState = "ACTIVE" | "OVERDUE" | "LOCKED";
export type InstallmentStatus = "PENDING" | "PARTIAL" | "OVERDUE" | "PAID";

export interface EmiInstallment {
  id: string;
  emiContractId: string;
  tenantId: string;
  installmentNumber: number;
  dueDate: string;
  baseEmiAmount: number;
  /** The fine that its latest collection charged. */
  lateFineApplied: number;
  /** All that was paid on it, fines included. */
  paidAmount: number;
  /** What of it was paid as a fine. Older records do not say it. */
  finePaid?: number;
  status: InstallmentStatus;
  daysOverdue: number;
  /** The fine so far, whether anybody will charge it or not. */
  calculatedLateFine: number;
  paymentDate?: string;
  paymentMethod?: KhataWay;
  receiptNumber?: string;
  notes?: string;
  createdAt: string;
  updatedAt: string;
}

/** What the screen of a locked device shows. */
export interface KioskLockPayload {
  shopName: string;
  shopkeeperPhone: string;
  balanceDue: number;
  message: string;
  lockedAt: string;
  emergencyNumber: "112";
}

/** One payment, also when it was spread over several instalments. */
export interface EmiReceipt {
  /** The receipt's number. */
  id: string;
  installmentId: string;
  amount: number;
  /** Part of the amount: it repays nothing. Older receipts do not say it. */
  fine?: number;
  method: KhataWay;
  paidAt: string;
}

/** The goods came back, or the plan was a mistake: nothing is owed on it any more, and what was paid is given back. */
export interface EmiEnd {
  at: string;
  reason: "BILL_VOIDED" | "MISTAKE";
  /** All that had been paid. */
  paidBack: number;
  paidBackBy: "CASH" | "KHATA";
  /** Where it became credit: that entry of the customer's ledger. */
  creditEntryId?: string;
  /** The bill was restored, and the plan with it. */
  undoneAt?: string;
}

export interface EmiContract {
  id: string;
  tenantId: string;
  customerId: string;
  customerName: string;
  customerPhone: string;
  /** The bill that it pays for: the plan ends when that is voided. */
  invoiceId?: string;
  /** The entry of the customer's ledger by which the bill's credit left his khata. */
  khataEntryId?: string;
  assetName: string;
  imeiNumber?: string;
  deviceType: DeviceType;
  deviceRestrictionState: DeviceState;
  lockPayload?: KioskLockPayload;
  assetTotalAmount: number;
  downPayment: number;
  principalFinanced: number;
  /** Per month, on the whole of what was financed. */
  interestRatePercentage: number;
  interestAmountTotal: number;
  processingFee: number;
  totalPayable: number;
  totalPaid: number;
  remainingBalance: number;
  tenureMonths: number;
  monthlyInstallmentEmi: number;
  startDate: string;
  nextDueDate: string;
  status: "ACTIVE" | "CLOSED";
  lateFinePerDay: number;
  graceDays: number;
  notes?: string;
  createdAt: string;
  updatedAt: string;
  installments: readonly EmiInstallment[];
  /** Every payment once; one that is sent a second time is known by its number. Older contracts have none. */
  receipts?: readonly EmiReceipt[];
  /** The last one holds unless it was undone. */
  ends?: readonly EmiEnd[];
}
