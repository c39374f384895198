/** The owner's phone app as the page plays it. */

export interface MobileUser {
  id: string;
  name: string;
  email: string;
  mobile: string;
  photoUrl: string;
  role: string;
  /**
   * Dotted names from area to action, such as "sales.invoice.view".
   */
  permissions: readonly string[];
  createdAt: string;
  activeSessions: readonly unknown[];
}

/**
 * Who is at the phone, and for which business, branch and counter. Changing the scope replaces the
 * branch and counter but keeps the business, which takes a new session to change.
 */
export interface MobileSession {
  sessionId: string;
  userId: string;
  businessId: string;
  branchId: string;
  counterId: string;
  /**
   * A label for the token, not its value.
   */
  tokenRef: string;
  refreshTokenRef: string;
  /**
   * ISO time, set once when the session is made; a change of scope doesn't extend it.
   */
  expiresAt: string;
  biometricUnlocked: boolean;
  user: MobileUser;
}

export type NetworkState = "ONLINE" | "OFFLINE";

export interface MobileDeviceInfo {
  deviceId: string;
  deviceModel: string;
  osVersion: string;
  appVersion: string;
  platform: "ANDROID";
  biometricsSupported: boolean;
  biometricsEnrolled: boolean;
  pushToken?: string;
  /**
   * The one device field that has a setter here; the others keep their starting values.
   */
  networkState: NetworkState;
  batteryLevel: number;
  isCharging: boolean;
}

export interface MobileHardwareState {
  bluetoothPrinterConnected: boolean;
  printerName: string;
  printerAddress: string;
  barcodeScannerActive: boolean;
  scannerMode: "CAMERA";
}

export interface MobilePushNotification {
  id: string;
  businessId: string;
  title: string;
  body: string;
  type: "SALE" | "LOW_STOCK" | "PAYMENT";
  /** Ids of the record concerned. */
  data: Readonly<Record<string, string>>;
  deepLink: string;
  isRead: boolean;
  timestamp: string;
}

export interface MobileApiError {
  code: string;
  message: string;
  /** As a server would number it. */
  status: number;
}

/**
 * Success tells the two shapes apart. Each also declares the other's member as undefined, so a
 * caller may write answer.data?.summary or answer.error?.code without checking success first.
 */
export type MobileApiResponse<Data> =
  | { success: true; data: Data; error?: undefined; timestamp: string }
  | { success: false; data?: undefined; error: MobileApiError; timestamp: string };

export interface MobileSaleItem {
  productId: string;
  productName: string;
  sku: string;
  price: number;
  quantity: number;
  /**
   * A percentage, not a fraction: 18 on a line of 2 at 100 gives a tax of 36.
   */
  taxRate: number;
  taxAmount: number;
  total: number;
  unit: string;
}

/** Whatever totals it carries, the answer works them out again. */
export interface MobileSale {
  customerId?: string;
  customerName?: string;
  items: readonly MobileSaleItem[];
  subtotal: number;
  taxTotal: number;
  discountAmount: number;
  /**
   * Says how to read discountAmount: 10 as PERCENTAGE takes 20 off a subtotal of 200.
   */
  discountType: "FIXED" | "PERCENTAGE";
  grandTotal: number;
  paymentMode: string;
}

export interface MobileInvoice {
  id: string;
  invoiceNumber: string;
  businessId: string;
  branchId: string;
  counterId: string;
  /**
   * The customer's details as they are written into the invoice itself, beside the id.
   */
  customerSnapshot: { customerId: string; customerName: string; mobile: string };
  items: readonly MobileSaleItem[];
  /**
   * Worked out from the items and the discount: for 200 of goods, 36 of tax and 20 off, netPayable
   * is 216.
   */
  summary: { subtotal: number; taxTotal: number; discountTotal: number; netPayable: number; grandTotal: number };
  payments: readonly { id: string; amount: number; paymentMethod: string; status: "COMPLETED" }[];
  createdAt: string;
  createdByName: string;
}
