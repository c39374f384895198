/** What the engine's operations are given and what they answer. */
import type {
  CateringEventType,
  DishPortion,
  EventOrderStatus,
  KitchenExpense,
  KitchenExpenseCategory,
  MenuDish,
  OnlinePaymentStatus,
  OnlinePlatform,
  RestaurantBill,
  RestaurantGallaClearance,
  RestaurantMeta,
  RestaurantPaymentMode,
  TableOrderItem,
  TableOrderType,
} from "./types.ts";

export interface NewTable {
  label?: string;
  seats?: number;
  floorZone?: string;
  orderType?: TableOrderType;
}

export interface TableBooking {
  guestName: string;
  timeSlot: string;
  phone?: string;
  waiter?: string;
}

export interface HeldOrder {
  draftItems: TableOrderItem[];
  draftNote?: string;
  customerName?: string;
  customerPhone?: string;
  waiterName?: string;
  explicitHold?: boolean;
}

export type RunningLineUpdates = Partial<Pick<TableOrderItem, "qty" | "portion" | "unitPrice" | "itemNote">> & {
  /** Why it became less; the owner reads it. */
  reason?: string | undefined;
};

export interface BillSettleOptions {
  /** The screen's unsent lines, billed too. */
  pendingDraftItems?: TableOrderItem[];
  /** Dishes without a ticket stay without one: water from the fridge, or food that was eaten long ago. */
  leavesUnsent?: boolean;
  splitSuffix?: string;
  discountAmount?: number;
  discountType?: "FLAT" | "PERCENT";
  discountValue?: number;
  offerLabel?: string;
  roundOffAdjustment?: number;
  gstEnabled?: boolean;
  isTaxInPrice?: boolean;
  gstSlabPercent?: number;
  gstAmount?: number;
  cgstAmount?: number;
  sgstAmount?: number;
  packagingCharge?: number;
  grossTotalOverride?: number;
  cashPaid?: number;
  upiPaid?: number;
  cardPaid?: number;
  udhaarAmount?: number;
  khataCustomerId?: string;
  customerName?: string;
  customerPhone?: string;
  platform?: OnlinePlatform;
  externalOrderId?: string;
  platformPayoutAmount?: number;
  onlinePaymentStatus?: OnlinePaymentStatus;
}

/** Which lines one guest pays for; `unitPrice` tells a free plate from a charged one of the same dish. */
export interface SplitLine {
  dishId: string;
  portion: DishPortion;
  qty: number;
  unitPrice?: number;
}

export interface BillEditUpdates {
  items?: TableOrderItem[];
  discountAmount?: number;
  gstEnabled?: boolean;
  gstSlabPercent?: number;
  roundOffAdjustment?: number;
  paymentMode?: RestaurantPaymentMode;
  cashPaid?: number;
  upiPaid?: number;
  cardPaid?: number;
  udhaarAmount?: number;
  customerName?: string;
  customerPhone?: string;
  khataCustomerId?: string;
  tableLabel?: string;
  offerLabel?: string;
}

export type NewDish = Partial<Omit<MenuDish, "id" | "sortOrder">> & { name: string };
export type MenuImportItem = Partial<
  Pick<
    MenuDish,
    | "name"
    | "category"
    | "isVeg"
    | "supportsHalf"
    | "halfPrice"
    | "fullPrice"
    | "fullMakingCost"
    | "makingCost"
    | "halfMakingCost"
    | "imageUrl"
    | "foodIcon"
  >
>;

export interface RestaurantResetOptions {
  keepMenu?: boolean;
  clearBills?: boolean;
  clearKots?: boolean;
  clearUdhaar?: boolean;
  clearExpenses?: boolean;
  clearSuppliers?: boolean;
  resetTables?: boolean;
}

export interface NewKhataCustomer {
  name: string;
  phone: string;
  accountTag: string;
  initialUdhaar?: number;
}

export interface KhataCustomerUpdates {
  name?: string;
  phone?: string;
  totalUdhaar?: number;
}

export interface NewKitchenExpense {
  category: KitchenExpenseCategory;
  categoryLabel: string;
  amount: number;
  note: string;
  paymentMode?: "CASH" | "UPI";
  /** For money that left on an earlier day; else now. */
  createdAt?: string;
}

export type KitchenExpenseUpdates = Partial<Pick<KitchenExpense, "amount" | "note" | "categoryLabel" | "paymentMode">>;

export interface NewGallaMoneyIn {
  amount: number;
  reason: string;
  addedBy?: string;
}

export interface NewEventLine {
  itemName: string;
  quantity: number;
  unit?: string;
  rate: number;
}

export interface NewEventOrder {
  hostName: string;
  hostPhone: string;
  eventType: CateringEventType;
  eventDate: string;
  servingTime?: string;
  venueAddress?: string;
  guestCount?: number;
  notes?: string;
  menuItems: NewEventLine[];
  advanceAmount?: number;
  advanceMode?: string;
  advanceDate?: string;
}

export type EventOrderUpdates = Partial<Omit<NewEventOrder, "advanceAmount" | "advanceMode" | "advanceDate">> & {
  status?: EventOrderStatus;
};

export interface NewEventPayment {
  amount: number;
  mode?: string;
  paymentDate?: string;
  note?: string;
  isAdvance?: boolean;
}

export interface OnlinePlatformOrder {
  platform: OnlinePlatform;
  externalOrderId?: string;
  items: TableOrderItem[];
  packagingCharge?: number;
  platformPayoutAmount?: number;
  paymentStatus?: OnlinePaymentStatus;
  customerName?: string;
  customerPhone?: string;
  /** Cooked and handed over by now; else the kitchen gets its ticket. */
  leavesUnsent?: boolean;
}

export type ShopHeader = Omit<
  RestaurantMeta,
  | "logoZoomPercent"
  | "adminSecurityPinHash"
  | "adminSecurityPinLength"
  | "adminSecurityPinUpdatedAt"
  | "adminSecurityPinUpdatedBy"
  | "gallaClearedAtIso"
  | "dayStartCutoffIso"
  | "dayStartCutoffDateKey"
  | "changedAt"
>;

export interface RestaurantProfitSummary {
  period: string;
  billCount: number;
  totalSelling: number;
  rawMaterialCost: number;
  kitchenKharcha: number;
  netAsliMunafa: number;
  profitMarginPct: number;
}

export interface RestaurantDashboardStats {
  todaySelling: number;
  todayBillsCount: number;
  occupiedTablesCount: number;
  busyTablesCount: number;
  bookedTablesCount: number;
  vacantTablesCount: number;
  totalTablesCount: number;
  dineInTotalCount: number;
  runningKotsCount: number;
  availableMenuCount: number;
  outOfStockMenuCount: number;
  todayNetProfit: number;
  monthNetProfit: number;
  totalKhataPending: number;
}

export interface CarriedGallaBalance {
  carriedGallaCash: number;
  cashInflowSinceClear: number;
  cashOutflowSinceClear: number;
  gallaClearedAtIso?: string;
  lastClearance?: RestaurantGallaClearance;
  /** Cash of bills that wait for approval: it lies in the drawer and is in no figure above. */
  pendingApprovalCash: number;
}

export interface ParcelOrderRow {
  id: string;
  billNumber: string;
  dateKey: string;
  timeLabel: string;
  createdAt: string;
  customerName: string;
  customerPhone: string;
  tableLabel: string;
  items: TableOrderItem[];
  itemsSummary: string;
  grossTotal: number;
  paidAmount: number;
  udhaarAmount: number;
  paymentMode: RestaurantBill["paymentMode"];
}

export interface ParcelOrdersSummary {
  totalParcelsCount: number;
  totalParcelSales: number;
  parcelPaidAmount: number;
  parcelUdhaarAmount: number;
  orders: ParcelOrderRow[];
}
