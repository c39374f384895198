/** The counter's devices, what prints on which of them, and the record of it all. */

export interface HardwareActor {
  id: string;
  name: string;
  role: string;
}

export type DeviceType = "PRINTER" | "BARCODE_SCANNER" | "CASH_DRAWER";
export type ConnectionType = "SYSTEM_PRINT" | "BLUETOOTH" | "USB" | "NETWORK" | "LOCAL_BRIDGE";
export type PaperSize = "58MM" | "80MM" | "A4";
/**
 * A delivery note can have a printer profile, but templateType below has no value for it.
 */
export type PrintedDocument = "RECEIPT" | "INVOICE" | "KOT" | "DELIVERY_NOTE";

export interface DeviceConfiguration {
  /**
   * The test print names this width when no profile is passed, and 80MM when this is missing too.
   */
  paperWidth?: PaperSize;
  characterSet?: string;
  dpi?: number;
  drawerOpenCommand?: string;
  bluetoothServiceUuid?: string;
  pairedDeviceName?: string;
  host?: string;
  port?: number;
  protocol?: "RAW_TCP";
  bridgeEndpoint?: string;
  scannerPrefix?: string;
  scannerSuffix?: string;
  minBarcodeLength?: number;
  supportedSymbologies?: string[];
  /** The printer that drives a cash drawer. */
  attachedToPrinterId?: string;
}

/**
 * What devices, profiles and templates have in common. Importing a snapshot replaces businessId
 * but leaves id and both times as they were, so a record keeps its id under another business.
 */
interface Kept {
  id: string;
  businessId: string;
  createdAt: string;
  updatedAt: string;
}

export interface HardwareDevice extends Kept {
  branchId?: string;
  counterId?: string;
  deviceName: string;
  deviceType: DeviceType;
  connectionType: ConnectionType;
  manufacturer?: string;
  model?: string;
  status: "CONNECTED" | "DISCONNECTED" | "ERROR";
  /** At most one device of each type. */
  isDefault: boolean;
  configuration: DeviceConfiguration;
  lastSeenAt?: string;
}

export interface PrinterProfileSettings {
  autoCut: boolean;
  openDrawerBeforePrint: boolean;
  openDrawerAfterPrint: boolean;
  density: "NORMAL" | "DARK";
  feedLinesBeforeCut: number;
  headerSpace: number;
  footerSpace: number;
  printBarcodeOnReceipt: boolean;
  printQrCodeOnReceipt: boolean;
}

export interface PrinterProfile extends Kept {
  branchId?: string;
  counterId?: string;
  name: string;
  documentType: PrintedDocument;
  paperWidth: PaperSize;
  connectionType: ConnectionType;
  deviceId?: string;
  /** At most one profile of each document type. */
  isDefault: boolean;
  copies: number;
  autoPrint: boolean;
  templateId?: string;
  settings: PrinterProfileSettings;
}

/**
 * The slips read a part of these settings. The 58 mm receipt follows the address, phone, GSTIN and
 * customer switches; the 80 mm invoice takes its title and footer from here and prints the shop's
 * details whatever the switches say.
 */
export interface PrintTemplate extends Kept {
  name: string;
  templateType: "RECEIPT" | "INVOICE" | "KOT";
  paperSize: PaperSize;
  header: {
    showLogo: boolean;
    logoPosition: "CENTER" | "LEFT";
    showBusinessName: boolean;
    showLegalName: boolean;
    showAddress: boolean;
    showPhone: boolean;
    showEmail: boolean;
    showGstin: boolean;
    showInvoiceTitle: boolean;
    /**
     * An empty title gives way to the slip's own, such as "CASH RECEIPT" on 58 mm paper.
     */
    invoiceTitle: string;
  };
  body: {
    showItemIndex: boolean;
    showHsnCode: boolean;
    showUnit: boolean;
    showItemDiscount: boolean;
    showItemTaxRate: boolean;
    showTaxBreakdown: boolean;
    compactRows: boolean;
    showCustomerDetails: boolean;
    showCustomerGstin: boolean;
    showBillingAddress: boolean;
    showShippingAddress: boolean;
    showPaymentDetails: boolean;
    showOutstandingBalance: boolean;
    showTotalSavings: boolean;
  };
  footer: {
    showTermsAndConditions: boolean;
    /**
     * Any text here brings its heading and a closing rule onto the 80 mm invoice.
     */
    termsText?: string;
    showBankDetails: boolean;
    bankDetailsText?: string;
    /**
     * Has an effect on the 80 mm invoice only together with a upiId.
     */
    showUpiQrCode: boolean;
    upiId?: string;
    showAuthorizedSignature: boolean;
    signatureLabel?: string;
    thankYouMessage: string;
    showPoweredBy: boolean;
  };
  isDefault: boolean;
}

/** What a job prints, as it was when the job was made. */
export interface HardwarePrintPayload {
  documentType: string;
  documentId: string;
  /**
   * When this is empty, the invoice and the kitchen ticket print documentId in its place; the
   * ticket looks at kotNumber before either.
   */
  documentNumber: string;
  businessSnapshot: {
    businessName: string;
    legalName?: string;
    gstin?: string;
    address?: string;
    phone?: string;
    email?: string;
  };
  /**
   * The name decides: without it the receipt and the invoice print no customer line, even if a
   * mobile number or GSTIN is given.
   */
  customerSnapshot?: { name?: string; mobile?: string; gstin?: string };
  items: {
    name: string;
    hsnCode?: string;
    quantity: number;
    rate: number;
    discount?: number;
    /** In per cent. */
    taxRate?: number;
    taxAmount?: number;
    /**
     * Printed as given. The slips never multiply quantity by rate, so discount and tax must
     * already be settled here.
     */
    amount: number;
  }[];
  /**
   * The slips add nothing up either; whoever makes the payload answers for the totals agreeing
   * with the items.
   */
  summary: {
    subtotal: number;
    discountTotal: number;
    taxTotal: number;
    grandTotal: number;
    /**
     * On the 80 mm invoice, this or sgstTotal being given takes the place of the single taxTotal
     * line.
     */
    cgstTotal?: number;
    sgstTotal?: number;
    /**
     * May be negative: -0.4 prints as "Rs. -0.40", while 0 prints no line.
     */
    roundOff?: number;
    /**
     * 0 and undefined differ: 0 prints a paid line of 0.00, undefined hides the paid line and the
     * balance with it.
     */
    paidAmount?: number;
    balanceDue?: number;
    paymentMode?: string;
  };
  restaurantDetails?: {
    tableNumber?: string;
    kotNumber?: string;
    serverName?: string;
    orderType?: string;
    kotItems?: { name: string; quantity: number; notes?: string }[];
  };
}

export type PrintType = "ORIGINAL" | "REPRINT" | "TEST";

export interface PrintJob {
  id: string;
  businessId: string;
  branchId?: string;
  counterId?: string;
  printerProfileId: string;
  deviceId?: string;
  documentType: string;
  documentId: string;
  printType: PrintType;
  copies: number;
  /**
   * A job ends as COMPLETED where its history record says SUCCESS, so the two fields cannot be
   * compared directly.
   */
  status: "QUEUED" | "PRINTING" | "COMPLETED" | "FAILED";
  payload: HardwarePrintPayload;
  /** Failed runs so far. */
  retryCount: number;
  errorMessage?: string;
  createdAt: string;
  startedAt?: string;
  completedAt?: string;
  requestedBy: HardwareActor;
}

/**
 * Carries the printer's and the user's names as text, so it can be read without the job. That
 * matters in a snapshot, which holds history but no jobs: printJobId may then lead nowhere.
 */
export interface PrintHistoryRecord {
  id: string;
  printJobId: string;
  businessId: string;
  branchId?: string;
  counterId?: string;
  documentType: string;
  documentId: string;
  documentNumber: string;
  printType: PrintType;
  printerName: string;
  paperWidth: PaperSize;
  status: "SUCCESS" | "FAILED";
  copies: number;
  userName: string;
  userRole: string;
  timestamp: string;
  errorMessage?: string;
}

export interface HardwareAuditRecord {
  id: string;
  businessId: string;
  actorId: string;
  actorName: string;
  actorRole: string;
  /** Such as "DEVICE_ADDED"; callers may give their own. */
  action: string;
  deviceId?: string;
  deviceName?: string;
  documentId?: string;
  documentType?: string;
  timestamp: string;
  details: string;
  metadata?: Record<string, unknown>;
}

/**
 * Two names differ from the book's: devices is hardwareDevices there, and auditLogs is
 * hardwareAuditLogs. Export and import translate between them by hand, so a new list has to be
 * added in both.
 */
export interface HardwareSnapshot {
  devices: HardwareDevice[];
  printerProfiles: PrinterProfile[];
  printTemplates: PrintTemplate[];
  printHistory: PrintHistoryRecord[];
  auditLogs: HardwareAuditRecord[];
}

export interface ConnectionCheckResult {
  success: boolean;
  latencyMs: number;
  error?: string;
}

export interface DiagnosticCheck {
  id: string;
  name: string;
  category: "CONNECTIVITY" | "CAPABILITY" | "COMMUNICATION" | "HARDWARE_ACTION";
  status: "PASS" | "FAIL" | "UNSUPPORTED";
  latencyMs: number;
  message: string;
}

export interface DeviceDiagnosticsReport {
  deviceId: string;
  deviceName: string;
  deviceType: DeviceType;
  connectionType: ConnectionType;
  overallStatus: DiagnosticCheck["status"];
  testedAt: string;
  checks: DiagnosticCheck[];
  recommendations: string[];
}

/** A refusal says why; nothing was changed then. */
export type HardwareAnswer<Result = object> = { success: boolean; error?: string } & Partial<Result>;
