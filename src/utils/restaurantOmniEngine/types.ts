/**
 * The restaurant's books: one document per business, kept alike on every device and on the server.
 * Fields marked "sync" exist so that copies can be joined; screens neither read nor write them.
 */
import type { PayMode } from "../../shared/bill.ts";
import type { WayToPay } from "../../shared/waysToPay.ts";
import type { GstPreferences } from "../gstBilling.ts";
import type { LateChange } from "../lateChanges.ts";
import type { Clearable, OwnedParts } from "./merge/types.ts";

export type TableSlotType = "TABLE" | "PARCEL" | "ONLINE";
export type TableOrderType = "DINE_IN" | "PARCEL" | "ZOMATO_SWIGGY";
export type TableStatus = "VACANT" | "OCCUPIED" | "BILL_PRINTED" | "BOOKED";
export type DishPortion = "HALF" | "FULL";
export type RestaurantKotStatus = "NEW" | "PREPARING" | "READY" | "SERVED";
export type KotOrderSource = "ADMIN" | "WAITER" | "QR_CUSTOMER";
export type RestaurantPaymentMode = PayMode;
export type BillApprovalStatus = "PENDING_APPROVAL" | "APPROVED" | "REJECTED";
export type OnlinePlatform = "ZOMATO" | "SWIGGY";
export type OnlinePaymentStatus = "ONLINE_PAID" | "COD";
export type EventOrderStatus = "BOOKED" | "IN_PREPARATION" | "COMPLETED" | "CANCELLED";
export type CateringEventType =
  "SHAADI" | "ENGAGEMENT" | "BIRTHDAY_PARTY" | "BHANDARA_CATERING" | "OFFICE_EVENT" | "OTHER";
export type KitchenExpenseCategory = "SABZI_DAIRY" | "RATION_OIL" | "GAS_CYLINDER" | "STAFF_WAGES" | "PACKAGING_RENT";

export interface RestaurantOmniState extends OwnedParts {
  businessId: string;
  nextKotNumber: number;
  nextBillNumber: number;
  nextEventNumber: number;
  tables: RestaurantTableSlot[];
  menu: MenuDish[];
  customCategories: string[];
  /** The ordered category list once the shop has edited it. */
  menuCategories?: string[];
  /** Every kitchen ticket, oldest first. */
  kots: RestaurantKot[];
  /** Settled bills, newest first; so are the lists below. */
  bills: RestaurantBill[];
  khataCustomers: RestaurantKhataCustomer[];
  kitchenExpenses: KitchenExpense[];
  gallaMoneyInEntries: RestaurantGallaMoneyIn[];
  gallaClearances: RestaurantGallaClearance[];
  eventOrders: EventOrder[];
  restaurantMeta?: RestaurantMeta;
  /** What records of days that were over counted for before and after they were changed, newest first. */
  lateChanges?: RestaurantLateChange[];
  /** Money that the back office and the counter's own book moved, newest first: every till and the server count it. */
  otherMoney?: OtherMoney[];
  /** Copies of the supplier and payroll books; their cash payments leave the drawer. */
  rawMaterialState?: MirroredBook;
  staffPayrollState?: MirroredBook;
  /** Orders taken by the server's WhatsApp bot, newest first, at most 50. */
  whatsappOrders?: WhatsAppOrder[];
}

export interface TableOrderItem {
  dishId: string;
  name: string;
  portion: DishPortion;
  unitPrice: number;
  unitMakingCost: number;
  qty: number;
  isVeg: boolean;
  itemNote?: string;
}

export interface RestaurantTableSlot {
  id: string;
  code: string;
  label: string;
  slotType: TableSlotType;
  orderType: TableOrderType;
  floorZone?: string;
  seats?: number;
  status: TableStatus;
  /** The running order: sent to the kitchen, or added when the bill was printed. */
  activeItems: TableOrderItem[];
  /** Picked and not yet sent. */
  heldDraftItems?: TableOrderItem[];
  isOnHold?: boolean;
  heldUpdatedAt?: string;
  draftNote: string;
  startedAt: string | null;
  activeKotNumbers: number[];
  /** Reserved when the bill was printed, used at settlement. */
  lastBillNumber?: string;
  /** What that bill takes off and rounds: every till asks for the sum that the guest has in hand. */
  printedTerms?: PrintedTerms;
  assignedWaiter?: string;
  customerName?: string;
  customerPhone?: string;
  bookedGuestName?: string;
  bookedTimeSlot?: string;
  bookedPhone?: string;
  /** The booking of a table at which somebody picks dishes: it stands again if he takes them back. */
  bookingBefore?: Booking;
  /** The guests' latest order. */
  qrSession?: QrOrderSession | null;
  /** Sync: orders that other phones at the table sent before it; each runs its own five minutes. */
  earlierQrSessions?: QrOrderSession[];
  /** Not on the floor plan: it began with a guest's order for an unknown table. */
  isGuestMade?: boolean;
  updatedAt?: string;
  /** Sync: what `activeItems` adds up from, each part counted once however many devices bring it. */
  orderParts?: OrderPart[];
  /** Sync: when the table was last freed; parts of an earlier order are not brought back. */
  freedAt?: string;
  /** Sync: the last additions that went with a closed order; one that is not among them is still to be paid. */
  closedParts?: string[];
  /** Sync: the parts on the printed bill; an order that arrived later waits for the settlement. */
  printedParts?: string[];
  /** Sync: last change of the held order; of label, seats and zone; of who sits there. */
  heldChangedAt?: string;
  /** The device that changed it, and the last form from elsewhere that this device had seen. */
  heldBy?: string;
  heldOver?: { at: string; by?: string | undefined; lines: TableOrderItem[] };
  placeChangedAt?: string;
  guestChangedAt?: string;
}

export type Booking = Pick<
  RestaurantTableSlot,
  "bookedGuestName" | "bookedTimeSlot" | "bookedPhone" | "assignedWaiter"
>;

export interface PrintedTerms
  extends Pick<RestaurantBill, "discountType" | "discountValue" | "offerLabel" | "roundOffAdjustment"> {
  at: string;
}

/** One addition to or correction of a table's running order; a negative quantity takes plates off. */
export interface OrderPart {
  /** The id of the kitchen ticket that brought the lines, else an id of its own. */
  id: string;
  at: string;
  lines: TableOrderItem[];
  /** Set for a ticket; the number stands in `activeKotNumbers`. */
  kotNumber?: number;
  /**
   * Plates of other parts that one guest has paid for, or that were taken back; where the part has a line, they have
   * become that one.
   */
  from?: OrderTake[];
  /** The plates in `from` were not paid but taken off the order; their tickets say so, too. */
  isTakenBack?: boolean;
  /** For a correction: the `freedAt` of the order it belongs to. */
  since?: string;
  /** Put on the bill without a ticket: the kitchen has still to hear of them, or the cashier to say that it need not. */
  unsent?: TableOrderItem[];
  /** The ticket by which the kitchen knows of them, where they have none of their own. */
  sentAs?: string;
  updatedAt?: string;
}

/** Plates that a bill took from one part; `seen` is how many the till knew of. */
export interface OrderTake {
  part: string;
  /** With which they were cooked, where the part is no ticket itself. */
  ticket?: string;
  lines: TakenLine[];
}
/** Named as they were ordered. */
export interface TakenLine extends Pick<TableOrderItem, "dishId" | "portion" | "unitPrice" | "qty"> {
  seen: number;
  /** What they had become before they were taken. */
  as?: Pick<TableOrderItem, "portion" | "unitPrice">;
}

export interface PublicOrderLine extends Omit<TableOrderItem, "itemNote"> {}

export interface QrOrderSession {
  sessionId: string;
  startedAt: string;
  editExpiresAt: string;
  status: "EDITABLE" | "CONFIRMED";
  kotNumber: number;
  kotId?: string;
  customerName?: string;
  customerPhone?: string;
  note?: string;
  items: PublicOrderLine[];
  confirmedAt?: string;
  updatedAt?: string;
}

export interface KotLine {
  dishId: string;
  name: string;
  portion: DishPortion;
  qty: number;
  isVeg: boolean;
  itemNote?: string;
}

/** Plates taken off a ticket after it was sent (a negative quantity), or added to it. */
export interface KotChange extends KotLine {
  id: string;
  at: string;
  /** The part of the order that has these plates more, or fewer. */
  part?: string;
  /** What the plates were before: another portion, or with another wish. */
  was?: Pick<KotLine, "portion" | "itemNote">;
  /** In which portion they were ordered, where they had become another one before they were taken off. */
  ordered?: DishPortion;
  /** The change that came too late, since somebody had paid for the plates: they are wanted again. */
  undoes?: string;
}

export interface RestaurantKot extends Clearable {
  id: string;
  kotNumber: number;
  tableId: string;
  tableLabel: string;
  orderType: TableOrderType;
  waiterName?: string;
  orderSource: KotOrderSource;
  createdByName?: string;
  createdByRole?: string;
  actorLabel?: string;
  items: KotLine[];
  note?: string;
  createdAt: string;
  status: RestaurantKotStatus;
  startedPreparingAt?: string;
  readyAt?: string;
  servedAt?: string;
  qrConfirmed?: boolean;
  qrConfirmedAt?: string;
  updatedAt?: string;
  /** Sync: when the guest last changed the order. */
  itemsChangedAt?: string;
  /** Sync: the guest's phone names its order, and its last change, so that a repeated call is known again. */
  orderKey?: string;
  changeKey?: string;
  /** What the counter has changed since it was sent; `items` stay as the kitchen first got them. */
  changes?: KotChange[];
  /** Sync: when its lines were billed or cancelled; no copy puts them back on the table. */
  offTableAt?: string;
  /** Its plates are on a bill: it left the table by that and not because it was cancelled. */
  isPaid?: boolean;
  /** Sync: what was billed before the kitchen heard of it, by the part of the order that had it. */
  billedParts?: Record<string, KotLine[]>;
  /** Sync: by a printer's address the device that prints it there. */
  printedBy?: Record<string, string>;
}

export interface RestaurantBill extends Clearable {
  id: string;
  billNumber: string;
  tableLabel: string;
  orderType: TableOrderType;
  platform?: OnlinePlatform;
  externalOrderId?: string;
  packagingCharge?: number;
  platformPayoutAmount?: number;
  onlinePaymentStatus?: OnlinePaymentStatus;
  items: TableOrderItem[];
  subTotalBeforeDiscount: number;
  discountAmount: number;
  discountType?: "FLAT" | "PERCENT";
  discountValue?: number;
  offerLabel?: string;
  roundOffAdjustment: number;
  gstEnabled: boolean;
  /** The lines are marked with the tax in them; `subTotalBeforeDiscount` is without it. */
  isTaxInPrice?: boolean;
  gstSlabPercent: number;
  gstAmount: number;
  cgstAmount: number;
  sgstAmount: number;
  grossTotal: number;
  makingCostTotal: number;
  paymentMode: RestaurantPaymentMode;
  cashPaid?: number;
  upiPaid?: number;
  cardPaid?: number;
  udhaarAmount?: number;
  customerName?: string;
  customerPhone?: string;
  khataCustomerId?: string;
  khataCustomerName?: string;
  khataCustomerPhone?: string;
  /** Missing means approved. */
  approvalStatus?: BillApprovalStatus;
  createdByRole: string;
  createdByName: string;
  actorLabel: string;
  approvedBy?: string;
  approvedAt?: string;
  rejectedReason?: string;
  /** Sync: how often it was void. Whoever restores the bill has seen that. */
  voids?: number;
  udhaarApplied?: boolean;
  createdAt: string;
  updatedAt?: string;
  editedByName?: string;
  editedByRole?: string;
  actorEditedLabel?: string;
  /** Settled on the device's present day; set anew when the document is read. */
  isToday: boolean;
  /** On a copy in the recycle bin: when it was deleted. Such a bill counts nowhere. */
  deletedAt?: string;
  /** Sync: the parts of the order that it closed, on the bill of a whole table. */
  closedParts?: string[];
  /** Sync: which plates it took from which part of the order. */
  takes?: OrderTake[];
  /** What the server took off it, because it was paid on another bill or no longer wanted. */
  takenOff?: TableOrderItem[];
  /** Sync: the bill of another till that closed the same parts, or some of them; the server has compared the two. */
  sharesOrderWith?: string;
}

export interface MenuDish {
  id: string;
  name: string;
  category: string;
  isVeg: boolean;
  supportsHalf: boolean;
  halfPrice?: number;
  fullPrice: number;
  halfMakingCost?: number;
  fullMakingCost: number;
  makingCost: number;
  stockQty: number;
  isAvailable: boolean;
  imageUrl?: string | null;
  foodIcon: string;
  sortOrder?: number;
  updatedAt?: string;
  /** Sync: when it was last taken off sale or put back; the rest of the dish may have been edited meanwhile. */
  availabilityChangedAt?: string;
  /** Sync: the dish's place in the stored list, the same on every device. */
  listRank?: number;
  /** Sync: what `stockQty` is worked out from, so that plates sold at two tills are both taken off. */
  stock?: DishStock;
}

export interface DishStock {
  counted: number;
  countedAt: string;
  /** Plates sold since, by device; below nothing what a void second bill had taken off again, by its id. */
  sold: Record<string, number>;
  /** Counted by the owner: at nothing left the dish is sold out. Else nobody knows how many there are. */
  isSet?: boolean;
}

export interface RestaurantKhataCustomer {
  id: string;
  name: string;
  phone: string;
  accountTag: string;
  totalBilled: number;
  totalPaid: number;
  totalUdhaar: number;
  lastBillDate: string;
  createdAt: string;
  billHistory?: KhataBillEntry[];
  recoveryHistory?: KhataRecoveryEntry[];
  directUdhaarEntries?: DirectUdhaarEntry[];
  updatedAt?: string;
  /** Paid beyond what was due, when a paid bill was voided later; the next credit uses it first. */
  advance?: number;
}

export interface KhataBillEntry {
  billNumber: string;
  dateIso: string;
  itemsSummary: string;
  grandTotal: number;
  paidAmount: number;
  udhaarAmount: number;
  customerPhone?: string;
}

export interface KhataRecoveryEntry {
  id: string;
  dateIso: string;
  amount: number;
  mode: string;
  remainingAfter: number;
  note?: string;
  recordedByName?: string;
  recordedByRole?: string;
  actorLabel?: string;
}

export interface DirectUdhaarEntry {
  id: string;
  amount: number;
  dateIso: string;
  note: string;
}

export interface KitchenExpense extends Clearable {
  id: string;
  category: KitchenExpenseCategory;
  categoryLabel: string;
  amount: number;
  note: string;
  paymentMode?: "CASH" | "UPI";
  addedByName?: string;
  addedByRole?: string;
  actorLabel?: string;
  createdAt: string;
  isToday: boolean;
  updatedAt?: string;
  deletedAt?: string;
}

export interface RestaurantGallaMoneyIn extends Clearable {
  id: string;
  amount: number;
  reason: string;
  addedBy: string;
  addedByRole?: string;
  actorLabel?: string;
  createdAt: string;
  updatedAt?: string;
}

export interface RestaurantLateChange extends LateChange, Clearable {
  /** What it brought into the drawer, or took out of it, after the record's own cash had been cleared. */
  drawerCash?: number;
  /** Void or deleted by it. */
  isTakenOut?: true;
  updatedAt?: string;
}

export interface OtherMoney extends Clearable {
  id: string;
  createdAt: string;
  purpose: "PURCHASE" | "EXPENSE" | "COLLECTION" | "SALE" | "OTHER_IN" | "OTHER_OUT";
  /** What it was for, where the purpose does not say it. */
  label?: string;
  text: string;
  /** What came in; below zero what was paid. */
  cash: number;
  upi: number;
  /** By which way it reached or left the bank, where that was not UPI. */
  way?: WayToPay;
  /** What it cost the shop to run, which may be owed, or paid from the owner's pocket. */
  running?: number;
  /** On a bill of the quick counter and on a tax invoice. */
  sale?: { count: number; sales: number; gst: number; cost: number; udhaar: number };
  customerName?: string;
  customerPhone?: string;
  /** What was changed that day of an earlier one. */
  isLateChange?: true;
  /** The dishes of a party, before and after that day. */
  sold?: RestaurantLateChange["sold"];
  /** Whose books have it: only that device knows when it is gone. */
  deviceId?: string;
  updatedAt?: string;
}

export interface RestaurantGallaClearance {
  id: string;
  clearedAmount: number;
  clearedAt: string;
  clearedBy: string;
  note: string;
  updatedAt?: string;
  /** Sync: what the drawer held when it was cleared, as "<list>/<id>"; gone once the server has taken it out. */
  counted?: string[];
  /** What came to more than a message holds: everything that counts up to this time. */
  countedBefore?: { upTo: string; cash: number };
  /** Cash of catering, suppliers and salaries that it took along. */
  otherCash?: Record<string, number>;
  /** Of what it counted, what the server has not seen yet. */
  awaited?: string[];
  /** What it had not counted and what is older than it all the same: in the drawer from then on. */
  left?: string[];
}

export interface EventMenuLine {
  id: string;
  itemName: string;
  quantity: number;
  unit: string;
  rate: number;
  total: number;
}

export interface EventPayment {
  id: string;
  receiptNumber: string;
  amount: number;
  mode: string;
  paymentDate: string;
  createdAt?: string;
  isAdvance: boolean;
  remainingAfter: number;
  note: string;
}

export interface EventOrder {
  id: string;
  bookingNumber: string;
  hostName: string;
  hostPhone: string;
  eventType: CateringEventType;
  eventDate: string;
  servingTime: string;
  venueAddress: string;
  guestCount?: number;
  menuItems: EventMenuLine[];
  totalAmount: number;
  advancePaid: number;
  totalPaid: number;
  remainingBalance: number;
  /** Oldest first. */
  payments: EventPayment[];
  status: EventOrderStatus;
  notes?: string;
  createdAt: string;
  updatedAt: string;
  /** Sync: when something else than its payments was last changed. */
  editedAt?: string;
}

/** The shop's header on bills and on the guests' menu, and the marks of drawer and day. */
export interface RestaurantMeta {
  name?: string;
  tagline?: string;
  phone?: string;
  ownerEmail?: string;
  address?: string;
  gstin?: string;
  /** How new bills are taxed, at every till. */
  gstBilling?: GstPreferences;
  fssai?: string;
  headerNote?: string;
  footerNote?: string;
  logoUrl?: string | null;
  monoLogoUrl?: string | null;
  showLogo?: boolean;
  logoZoomPercent?: number;
  /** Every further field of the shop's profile by its place there, such as "address.city": for its next device. */
  profileFields?: Readonly<Record<string, string | number | boolean>>;
  slug?: string;
  requireAdminApprovalForStaffBills?: boolean;
  adminSecurityPinHash?: string;
  adminSecurityPinLength?: number;
  adminSecurityPinUpdatedAt?: string;
  adminSecurityPinUpdatedBy?: string;
  gallaClearedAtIso?: string;
  dayStartCutoffIso?: string;
  dayStartCutoffDateKey?: string;
  /** Sync: when each field was last changed. */
  changedAt?: Record<string, string>;
}

/** A book of another area carried along whole; its lists hold records with an `id`. */
export interface MirroredBook {
  payments?: MirroredPayment[];
  [field: string]: unknown;
}

export interface MirroredPayment {
  id: string;
  amount: number;
  mode?: string;
  paymentDate?: string;
  createdAt?: string;
  [field: string]: unknown;
}

export interface WhatsAppOrder {
  id: string;
  orderNumber: string;
  kotNumber: number;
  customerName: string;
  customerPhone: string;
  items: { dishId: string; name: string; qty: number; unitPrice: number }[];
  total: number;
  createdAt: string;
  status: string;
}
