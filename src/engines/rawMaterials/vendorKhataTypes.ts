/** What a business buys on credit, from whom, and every payment to a vendor as a numbered voucher. Newest first. */

export interface RawMaterialSupplierState {
  businessId: string;
  nextVoucherNumber: number;
  customCategories: readonly string[];
  suppliers: readonly RawMaterialSupplier[];
  purchases: readonly RawMaterialPurchaseEntry[];
  payments: readonly SupplierPaymentVoucher[];
}

export interface RawMaterialSupplier {
  id: string;
  name: string;
  mobile: string;
  category: string;
  note?: string;
  createdAt: string;
}

export interface RawMaterialPurchaseEntry {
  id: string;
  supplierId: string;
  supplierName: string;
  supplierMobile: string;
  category: string;
  itemName: string;
  quantity: number;
  unit: string;
  ratePerUnit: number;
  purchaseAmount: number;
  purchaseDate: string;
  /** The same for all rows of one bill. */
  billId?: string;
  createdAt: string;
  note?: string;
}

export interface SupplierPaymentVoucher {
  id: string;
  voucherNumber: string;
  supplierId: string;
  supplierName: string;
  supplierMobile: string;
  category: string;
  itemName?: string;
  linkedPurchaseId?: string;
  linkedPurchaseSummary?: string;
  /** The three balances as they were when the payment was made. */
  totalBillBefore: number;
  paidTillDateAfter: number;
  remainingBalanceAfter: number;
  amount: number;
  mode: string;
  paymentDate: string;
  paidBy: string;
  paidTo: string;
  createdAt: string;
  note?: string;
  /** Its vendor was deleted. The money left the drawer all the same, so drawer and closing report count it. */
  isHidden?: boolean;
}

export interface RawMaterialSupplierSummary extends RawMaterialSupplier {
  totalPurchased: number;
  totalPaid: number;
  remainingPayable: number;
  lastPurchaseDate: string | null;
  lastPaymentDate: string | null;
}

/** What one item of a vendor came to, and what of it is paid. */
export interface VendorItemSummary {
  itemName: string;
  /** "50.5 Kg + 2 Crate": what was bought in other units stands beside it. */
  quantity: string;
  purchased: number;
  paid: number;
  remaining: number;
}

type Typed = number | string;

/** Who was paid, when and how; shared by purchases and instalments. */
interface PurchaseDetails {
  supplierId?: string;
  supplierName: string;
  supplierMobile?: string;
  category: string;
  purchaseDate?: string;
  paidNowAmount?: Typed;
  paidNowMode?: string;
  paidBy?: string;
  paidTo?: string;
  note?: string;
}

export interface PurchaseEntryInput extends PurchaseDetails {
  itemName: string;
  quantity?: Typed;
  unit: string;
  ratePerUnit?: Typed;
  purchaseAmount: Typed;
}

export interface PurchaseBillItem {
  itemName: string;
  quantity: Typed;
  unit?: string;
  ratePerUnit?: Typed;
  rowTotal?: Typed;
}

export interface MultiItemPurchaseInput extends PurchaseDetails {
  items: readonly PurchaseBillItem[];
}

export interface SupplierPaymentInput {
  supplierId: string;
  amount: Typed;
  mode?: string;
  paymentDate?: string;
  linkedPurchaseId?: string;
  itemName?: string;
  paidBy?: string;
  paidTo?: string;
  note?: string;
}
