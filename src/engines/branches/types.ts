/** The places of a business: its branches with their billing counters, and what moves between them. */
import type { Refusal } from "../../shared/refused.ts";

export type BranchType = "MAIN_STORE" | "BRANCH" | "WAREHOUSE" | "SERVICE_CENTER";
export type BranchStatus = "ACTIVE" | "INACTIVE" | "SUSPENDED" | "ARCHIVED";

export interface BranchSettings {
  /** "09:00 AM - 09:00 PM" */
  businessHours: string;
  timezone: string;
  currency: string;
  invoicePrefix?: string;
  receiptHeader?: string;
  receiptFooter?: string;
  allowNegativeStock: boolean;
}

export interface Branch {
  branchId: string;
  businessId: string;
  /** In capitals; no two branches of a business share one, archived ones included. */
  branchCode: string;
  name: string;
  displayName: string;
  type: BranchType;
  address: string;
  city: string;
  state: string;
  pincode: string;
  phone: string;
  email: string;
  gstin?: string;
  managerEmployeeId?: string;
  managerName?: string;
  status: BranchStatus;
  isDefault: boolean;
  settings: BranchSettings;
  createdAt: string;
  updatedAt: string;
}

export interface BillingCounter {
  counterId: string;
  businessId: string;
  branchId: string;
  /** In capitals; no two counters of a branch share one. */
  counterCode: string;
  name: string;
  status: "ACTIVE" | "INACTIVE";
  /** The cashier. */
  assignedEmployeeId?: string;
  assignedEmployeeName?: string;
  printerDeviceId?: string;
  scannerDeviceId?: string;
  cashDrawerDeviceId?: string;
  isDefault: boolean;
  createdAt: string;
  updatedAt: string;
}

export interface NewBranch
  extends Pick<Branch, "businessId" | "branchCode" | "name" | "type" | "city">,
    Partial<
      Pick<
        Branch,
        | "displayName"
        | "address"
        | "state"
        | "pincode"
        | "phone"
        | "email"
        | "gstin"
        | "managerEmployeeId"
        | "managerName"
        | "settings"
        | "isDefault"
      >
    > {
  actorUserId?: string;
  actorUserName?: string;
}

export interface NewCounter
  extends Pick<BillingCounter, "businessId" | "branchId" | "counterCode" | "name">,
    Partial<
      Pick<
        BillingCounter,
        | "assignedEmployeeId"
        | "assignedEmployeeName"
        | "printerDeviceId"
        | "scannerDeviceId"
        | "cashDrawerDeviceId"
        | "isDefault"
      >
    > {
  actorUserId?: string;
  actorUserName?: string;
}

export interface BranchFilter {
  /** "ALL" and nothing admit every one. */
  status?: BranchStatus | "ALL";
  type?: BranchType | "ALL";
  searchQuery?: string;
}

export type BranchOutcome = { success: true; branch: Branch } | Refusal;
export type CounterOutcome = { success: true; counter: BillingCounter } | Refusal;

export type BranchEventType =
  | "BRANCH_CREATED"
  | "BRANCH_UPDATED"
  | "BRANCH_DEFAULT_CHANGED"
  | "COUNTER_CREATED"
  | "COUNTER_UPDATED"
  | "COUNTER_ASSIGNED"
  | "STOCK_TRANSFER_CREATED"
  | "STOCK_TRANSFER_REQUESTED"
  | "STOCK_TRANSFER_APPROVED"
  | "STOCK_TRANSFER_DISPATCHED"
  | "STOCK_TRANSFER_RECEIVED";

export interface BranchAuditLog {
  logId: string;
  businessId: string;
  eventType: BranchEventType;
  actorId: string;
  actorName: string;
  branchId?: string;
  counterId?: string;
  transferId?: string;
  details: string;
  before?: Branch | BillingCounter | StockTransfer;
  after?: Branch | BillingCounter | StockTransfer;
  timestamp: string;
}

/** Where the user works at the moment; "ALL" stands for every branch, or every register of one. */
export interface ActiveStoreContext {
  businessId: string;
  activeBranchId: string;
  activeBranchName: string;
  activeCounterId: string;
  activeCounterName: string;
  isAllBranchesView: boolean;
}

export type TransferStatus = "DRAFT" | "REQUESTED" | "APPROVED" | "IN_TRANSIT" | "RECEIVED";

export interface StockTransferItem {
  productId: string;
  productName: string;
  productSku: string;
  quantityRequested: number;
  quantityApproved: number;
  quantityDispatched: number;
  quantityReceived: number;
  unitCost: number;
  unitCode: string;
}

export interface StockTransfer {
  transferId: string;
  businessId: string;
  /** "TRF-2026-4711" */
  transferNumber: string;
  sourceBranchId: string;
  sourceBranchName: string;
  destinationBranchId: string;
  destinationBranchName: string;
  status: TransferStatus;
  items: readonly StockTransferItem[];
  requestedBy: string;
  requestedByName: string;
  requestedAt: string;
  notes?: string;
  createdAt: string;
  updatedAt: string;
  approvedBy?: string;
  approvedByName?: string;
  approvedAt?: string;
  dispatchedBy?: string;
  dispatchedByName?: string;
  dispatchedAt?: string;
  receivedBy?: string;
  receivedByName?: string;
  receivedAt?: string;
}

export interface NewTransfer {
  businessId: string;
  sourceBranchId: string;
  destinationBranchId: string;
  items: readonly (Pick<StockTransferItem, "productId" | "productName" | "productSku" | "quantityRequested"> &
    Partial<Pick<StockTransferItem, "unitCost" | "unitCode">>)[];
  requestedBy: string;
  requestedByName: string;
  notes?: string;
  /** Without it the transfer begins as a draft. */
  autoRequest?: boolean;
}

export type TransferOutcome = { success: true; transfer: StockTransfer } | Refusal;

export interface BranchPerformanceSummary {
  branchId: string;
  branchName: string;
  branchCode: string;
  type: BranchType;
  status: BranchStatus;
  todaySales: number;
  todayPurchases: number;
  stockValue: number;
  totalProductsCount: number;
  activeCountersCount: number;
  assignedStaffCount: number;
  expensesMonthToDate: number;
  receivables: number;
  payables: number;
}
