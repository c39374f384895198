/** A kitchen's raw materials (kachha maal), what brought them in, and its own small vendor ledger. Newest first. */

export interface KitchenInventoryState {
  businessId: string;
  materials: readonly RawMaterial[];
  purchases: readonly RawMaterialPurchase[];
  suppliers: readonly KitchenVendor[];
  supplierPurchases: readonly KitchenVendorPurchase[];
  supplierPayments: readonly KitchenVendorPayment[];
}

export interface RawMaterial {
  id: string;
  name: string;
  /** The spice mix, by which two materials called "Masale" differ. */
  masalaName?: string;
  unit: string;
  availableQty: number;
  minAlertQty: number;
  lastRate: number;
  lastSupplierName: string;
  updatedAt: string;
}

export interface RawMaterialPurchase {
  id: string;
  materialId: string;
  materialName: string;
  masalaName?: string;
  supplierId?: string;
  supplierName: string;
  purchaseDate: string;
  quantity: number;
  unit: string;
  rate: number;
  totalCost: number;
  paidAmount: number;
  balanceDue: number;
  paymentMode: string;
  note?: string;
  createdAt: string;
}

export interface KitchenVendor {
  id: string;
  name: string;
  phone: string;
  supplierCategory: string;
  totalPurchased: number;
  totalPaid: number;
  remainingBalance: number;
  createdAt: string;
}

export interface KitchenVendorPurchase {
  id: string;
  supplierId: string;
  supplierName: string;
  date: string;
  items: string;
  quantity: string;
  billAmount: number;
  createdAt: string;
}

export interface KitchenVendorPayment {
  id: string;
  supplierId: string;
  supplierName: string;
  date: string;
  amount: number;
  paymentMode: string;
  note?: string;
  createdAt: string;
}

export interface RawMaterialPurchaseInput {
  materialName: string;
  masalaName?: string;
  unit: string;
  quantity: number | string;
  rate: number | string;
  supplierName: string;
  supplierPhone?: string;
  supplierCategory?: string;
  purchaseDate?: string;
  paidAmount?: number | string;
  paymentMode?: string;
  minAlertQty?: number | string;
  note?: string;
}

export interface BoughtItem {
  itemName: string;
  quantity: number | string;
  unit?: string;
  ratePerUnit?: number | string;
}
