import type { DukanState } from "../../utils/dukanStoreEngine/types.ts";
import type { BackupPackage } from "../backup/index.ts";

export interface DailyBill {
  /** The visible sheets of a workbook don't name it. */
  id?: string;
  date: string;
  billNo: string;
  customer: string;
  /** "Tea x2, Samosa x1" */
  items: string;
  total: number;
  paid: number;
  /** What stayed on credit. */
  udhaari: number;
  mode: string;
  source: "RETAIL" | "RESTAURANT" | "ENTERPRISE";
}

export interface DailyResult {
  date: string;
  billCount: number;
  revenue: number;
  /** What the goods had cost; in a file of bills an estimate. */
  cogs: number;
  expenses: number;
  netProfit: number;
}

export interface UdhaariRow {
  customerName: string;
  phone: string;
  totalCredit: number;
  paidAmount: number;
  pendingUdhaari: number;
  lastDate: string;
  note: string;
}

export interface PayableRow {
  vendorName: string;
  phone: string;
  category: string;
  totalPurchases: number;
  paidAmount: number;
  pendingDue: number;
  lastDate: string;
}

export interface StockRow {
  itemName: string;
  category: string;
  quantity: number;
  unit: string;
  buyingRate: number;
  sellingRate: number;
  stockValue: number;
}

export interface StaffRow {
  staffName: string;
  role: string;
  presentDays: number;
  earnedSalary: number;
  advanceAndKharcha: number;
  salaryPaid: number;
  netPayable: number;
}

export interface BusinessTotals {
  totalBills: number;
  /** What the bills came to, as customers paid it and the dashboard tells it. */
  billedSales: number;
  /** The days' revenue, from which the profit follows; of live books without GST. */
  totalSales: number;
  totalCogs: number;
  totalExpenses: number;
  netProfit: number;
  totalUdhaariPending: number;
  totalVendorDue: number;
  totalStockValue: number;
  totalStaffPayable: number;
}

/** A whole business as people look at it, from its live books or from a file. */
export interface BusinessDataset {
  sourceName: string;
  fileKind: "LIVE" | "JSON" | "XLSX";
  businessId: string;
  shopName: string;
  exportedAt: string;
  kpis: BusinessTotals;
  dailyBills: readonly DailyBill[];
  dailyPnl: readonly DailyResult[];
  customerUdhaari: readonly UdhaariRow[];
  vendorPayables: readonly PayableRow[];
  inventory: readonly StockRow[];
  staffHisab: readonly StaffRow[];
  /** The counter's whole document, from which it can be put back as it was. */
  dukanSnapshot: DukanState | null;
  /** Set when the dataset was made from one. */
  backupPackage?: BackupPackage;
  /** Everything that the other device kept, by key, when the file is a copy by the Windows program. */
  entries?: Readonly<Record<string, string>>;
}
