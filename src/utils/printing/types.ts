/** What every billing screen hands to printing, and how a printer is set up. */

export type PaperWidth = "58mm" | "80mm";

export interface ReceiptItem {
  name: string;
  quantity: number;
  /** Of one unit; 0 on a kitchen ticket. */
  price: number;
  /** "Kg", "Dozen"; pieces need none. */
  unit?: string | undefined;
  /** Percent, on a GST bill. */
  gstRate?: number;
  isTaxInPrice?: true | undefined;
  /** Under the item: a wish for the kitchen, or batch and MRP. */
  note?: string | undefined;
}

export interface ReceiptPaymentPart {
  /** Printed as given, such as "CASH" or "Udhaar Due". */
  method: string;
  amount: number;
}

export type ReceiptTemplate = "CLASSIC_CLEAN" | "COMPACT_SAVER" | "BOLD_HEADER";
export type PrintBrightness = "LIGHT" | "NORMAL" | "DARK";
export type FontScale = "COMPACT" | "NORMAL" | "LARGE";
export type LineSpacing = "TIGHT" | "NORMAL" | "RELAXED";

/** How a slip is laid out; a copy of these printer settings travels with each print. */
export interface ReceiptFraming {
  marginLeftMm?: number;
  marginRightMm?: number;
  fontScale?: FontScale;
  lineSpacing?: LineSpacing;
  cutFeedLines?: number;
  receiptTemplate?: ReceiptTemplate;
  printBrightness?: PrintBrightness;
  removeDarkBars?: boolean;
  cleanKotMode?: boolean;
  logoZoomPercent?: number;
}

/** A bill or a kitchen ticket, ready to print. Amounts are rupees. */
export interface ReceiptPayload {
  shopName?: string;
  tagline?: string;
  logoUrl?: string;
  /** Black and white; preferred where a logo is drawn. */
  monoLogoUrl?: string;
  showLogo?: boolean;
  address?: string;
  phone?: string;
  gstin?: string;
  fssai?: string;
  headerNote?: string;
  /** Replaces the title that the kind of bill gives. */
  billTypeLabel?: string;
  billNumber: string;
  createdAtIso?: string;
  /** Read when there is no readable `createdAtIso`. */
  dateText?: string;
  isKot?: boolean;
  cleanKotMode?: boolean;
  kitchenNote?: string;
  tableLabel?: string;
  orderType?: string;
  cashierName?: string;
  customerName?: string;
  customerPhone?: string;
  items: readonly ReceiptItem[];
  subTotal?: number;
  discountAmount?: number;
  offerLabel?: string;
  roundOffAdjustment?: number;
  /** Only an explicit `false` makes a GST bill. */
  noGst?: boolean;
  /** The prices on the slip have the tax in them. */
  isTaxInPrice?: boolean | undefined;
  gstTotal?: number;
  gstRatePercent?: number;
  cgstAmount?: number;
  sgstAmount?: number;
  igstAmount?: number;
  /** "GST" is the whole tax in one line. */
  taxMode?: "CGST_SGST" | "IGST" | "GST";
  grandTotal: number;
  /** Paid now, when a part stays on credit. */
  advancePaid?: number;
  balanceDue?: number;
  /** The customer's whole khata with this bill; below zero what is kept for him. */
  khataBalance?: number | undefined;
  /** When there are any, they stand in the place of `paymentMode`. */
  splitPayments?: readonly ReceiptPaymentPart[];
  paymentMode?: string;
  footerText?: string;
  email?: string | undefined;
  terms?: string | undefined;
  qrText?: string;
  framing?: ReceiptFraming;
}

export interface ThermalPrinterPrefs extends Required<ReceiptFraming> {
  mode: "WIFI" | "BLUETOOTH" | "USB";
  paperWidth: PaperWidth;
  wifiIp: string;
  wifiPort: number;
  bluetoothDeviceName: string;
  bluetoothDeviceId: string;
  /** A COM port such as "COM5". */
  bluetoothPort: string;
  bluetoothTransport: "SYSTEM_DESKTOP" | "WEB_BLUETOOTH";
  bluetoothAutoConnect: boolean;
  /** A print queue's name, or the label of a serial device. */
  usbDeviceName: string;
  usbTransport: "SYSTEM_DESKTOP" | "WEB_SERIAL" | "BROWSER_PRINT";
  autoPrintOnSave: boolean;
  autoPrintKot: boolean;
}
