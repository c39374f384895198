/** A shop's shelf on its customers' phones: the stores, what they show, and what was ordered there. */
import type { Refusal } from "../../shared/refused.ts";

export type StoreStatus = "ACTIVE" | "PAUSED" | "ARCHIVED" | "SUSPENDED" | "DRAFT";
export type FulfillmentMode = "DELIVERY" | "PICKUP";

export interface StoreSettings {
  allowGuestCheckout: boolean;
  /** A cart below it is refused. */
  minOrderAmount: number;
  fulfillmentModes: readonly FulfillmentMode[];
  deliveryFee: number;
  /** From this subtotal on delivery is free; 0 means never. */
  freeDeliveryThreshold: number;
  /** Selling prices contain GST. */
  taxInclusivePricing: boolean;
  businessHours: { openTime: string; closeTime: string; isOpenToday: boolean };
  whatsappOrderNotification: boolean;
  orderAcceptanceEnabled: boolean;
  bannerMessage?: string;
}

export interface StoreAddress {
  addressLine1: string;
  city: string;
  state: string;
  pincode: string;
}

export interface OnlineStore {
  storeId: string;
  businessId: string;
  /** The branch whose stock it sells; without one the shop's own. */
  branchId?: string;
  branchName?: string;
  storeName: string;
  /** Its word in addresses; no two stores share one. */
  slug: string;
  description: string;
  contactPhone: string;
  contactEmail: string;
  address: StoreAddress;
  currency: "INR";
  status: StoreStatus;
  visibility: "PUBLIC";
  settings: StoreSettings;
  createdAt: string;
  updatedAt: string;
}

export interface NewStore
  extends Pick<OnlineStore, "storeName" | "slug" | "description" | "contactPhone" | "contactEmail" | "address"> {
  branchId?: string | undefined;
  settings?: Partial<StoreSettings>;
}

export type StoreOutcome = { success: true; store: OnlineStore } | Refusal;

export interface StoreActor {
  id: string;
  name: string;
}

export type StoreEventType =
  | "STORE_CREATED"
  | "STORE_UPDATED"
  | "STORE_STATUS_CHANGED"
  | "PRODUCT_VISIBILITY_CHANGED"
  | "ORDER_PLACED"
  | "ORDER_STATUS_CHANGED"
  | "WEBHOOK_RECEIVED";

export interface StoreAuditEntry {
  id: string;
  businessId: string;
  storeId: string;
  eventType: StoreEventType;
  description: string;
  actor: StoreActor;
  timestamp: string;
  metadata?: Readonly<Record<string, unknown>> | undefined;
}

export type ProductVisibility = "VISIBLE" | "HIDDEN";
/** By product id; what is not named is visible. */
export type VisibilityMap = Readonly<Record<string, ProductVisibility>>;

/** What everybody may know of a product: no cost, no supplier. */
export interface StorefrontProduct {
  productId: string;
  businessId: string;
  branchId?: string | undefined;
  name: string;
  description: string;
  category: string;
  sku: string;
  barcode: string;
  sellingPrice: number;
  taxRate: number;
  /** Said of this very product, also where the store adds the tax to its other prices. */
  isTaxInPrice?: true | undefined;
  unit: string;
  imageUrl: string;
  storefrontVisibility: "VISIBLE";
  /** Without end where it is work. */
  availableStock: number;
  isAvailable: boolean;
}

export interface OrderedProduct {
  productId: string;
  quantity: number;
}

export interface CartLine extends OrderedProduct {
  productName: string;
  sku: string;
  unitPrice: number;
  taxRate: number;
  unit: string;
  imageUrl: string;
  lineSubtotal: number;
  lineTax: number;
  lineTotal: number;
}

export interface StorefrontCart {
  cartId: string;
  businessId: string;
  storeId: string;
  branchId?: string | undefined;
  sessionId: string;
  items: readonly CartLine[];
  itemCount: number;
  subtotal: number;
  taxAmount: number;
  discountAmount: number;
  deliveryFee: number;
  grandTotal: number;
  fulfillmentMode: FulfillmentMode;
  isValid: boolean;
  validationErrors: readonly string[];
  updatedAt: string;
}

export interface StorefrontPerson {
  registeredCustomerId?: string;
  fullName: string;
  phone: string;
  email?: string;
  isGuest?: boolean;
  /** Whether a new customer wants offers; who was not asked gets none of his own will. */
  wantsOffers?: boolean;
}

export interface ResolvedCustomer {
  customerId: string;
  customerName: string;
  customerPhone: string;
  isNew: boolean;
}

export interface DeliveryAddress {
  fullName: string;
  phone: string;
  addressLine1: string;
  addressLine2?: string;
  city: string;
  state: string;
  pincode: string;
  landmark?: string;
}

export type PaymentMethod = "COD" | "ONLINE_PAYMENT" | "TEST_MOCK_GATEWAY";
export type OrderStatus = "CONFIRMED" | "PROCESSING" | "READY" | "COMPLETED" | "CANCELLED" | "REJECTED";

export interface OrderLine extends OrderedProduct {
  productName: string;
  sku: string;
  unitPrice: number;
  taxRate: number;
  taxAmount: number;
  lineSubtotal: number;
  lineTotal: number;
  unit: string;
}

export interface OnlineOrder {
  orderId: string;
  /** "ORD-ONL-2026-0001" */
  orderNumber: string;
  businessId: string;
  storeId: string;
  /** Where its goods left from. */
  branchId: string;
  customerId: string;
  customerName: string;
  customerPhone: string;
  customerEmail?: string | undefined;
  isGuestOrder: boolean;
  orderSource: "ONLINE_STORE";
  fulfillmentMode: FulfillmentMode;
  deliveryAddress?: DeliveryAddress;
  /** As they were ordered, whatever the catalogue says later. */
  items: readonly OrderLine[];
  pricingSnapshot: {
    subtotal: number;
    taxTotal: number;
    discountTotal: number;
    deliveryFee: number;
    roundingAdjustment: number;
    grandTotal: number;
    currency: string;
  };
  paymentMethod: PaymentMethod;
  paymentStatus: "PENDING" | "PAID";
  /** Of an order that was paid when the goods were handed over. */
  paidBy?: PaidBy;
  paymentReference?: string | undefined;
  orderStatus: OrderStatus;
  cancellationReason?: string;
  /** The customer brought the goods of a delivered order back and has his money again. */
  returned?: { at: string; reason: string; by: string };
  createdAt: string;
  updatedAt: string;
  idempotencyKey?: string | undefined;
  whatsappNotificationSent?: boolean;
  whatsappMessageId?: string;
}

export type PaidBy = "CASH" | "UPI";

export interface OrderRequest {
  businessId: string;
  storeId: string;
  cart: { items: readonly OrderedProduct[]; fulfillmentMode: FulfillmentMode };
  customer: StorefrontPerson;
  deliveryAddress?: DeliveryAddress;
  paymentMethod: PaymentMethod;
  idempotencyKey?: string;
  paymentReference?: string;
  /** What the customer saw and agreed to; another sum is not charged without asking. */
  shownTotal?: number;
  /** `false` from who wants no WhatsApp messages about the order. */
  wantsUpdates?: boolean;
}

export type OrderOutcome = { success: true; order: OnlineOrder; isDuplicate?: boolean } | Refusal;

export interface OrderFilter {
  storeId?: string;
  branchId?: string;
  customerId?: string;
  orderStatus?: OrderStatus | "ALL";
  paymentStatus?: OnlineOrder["paymentStatus"] | "ALL";
}

export interface OnlineStoreAnalytics {
  totalOrders: number;
  completedOrders: number;
  cancelledOrders: number;
  totalOnlineRevenue: number;
  avgOrderValue: number;
  uniqueCustomers: number;
  deliveryOrders: number;
  pickupOrders: number;
}

/** As the gateway tells it. */
export interface PaymentEvent {
  eventId: string;
  eventType: string;
  /** An order's id or number. */
  orderId: string;
  businessId: string;
  storeId: string;
  paymentId: string;
  amount: number;
  currency: string;
  status: string;
  signature?: string;
  timestamp: number;
}
