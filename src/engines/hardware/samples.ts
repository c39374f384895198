/** What a counter begins with: a device of each kind, a template for each paper, a profile for each document. */
import type { HardwareDevice, PrinterProfile, PrinterProfileSettings, PrintTemplate } from "./types.ts";

/**
 * Shared by the sample printer and the drawer attached to it, so that both carry the same command.
 */
const drawerOpenCommand = "ESC p 0 25 250";
const sampleUpiId = "tolvenu.store@upi";
const branchId = "branch_main";

/** Nobody has made it the shop's own yet. */
export const isSampleDevice = ({ id, businessId, createdAt, updatedAt }: HardwareDevice): boolean =>
  id.startsWith("dev_") && id.endsWith(`_${businessId}`) && createdAt === updatedAt;

/**
 * The ids are built from a fixed name and the shop's id, for example dev_prn_80mm_biz_gupta.
 * `sampleProfiles` and the drawer spell out the same pattern to point at these devices, and
 * `isSampleDevice` tests for it, so a change of pattern has to be made in all of these places.
 */
export function sampleDevices(businessId: string, now: string): HardwareDevice[] {
  // `own` follows the defaults and can override them, as the mobile printer does with its status.
  // The times come after it and are equal on purpose: `isSampleDevice` takes a device with two
  // different times as one that the shop has changed.
  const device = (
    id: string,
    deviceName: string,
    own: Pick<HardwareDevice, "deviceType" | "connectionType" | "configuration"> & Partial<HardwareDevice>,
  ): HardwareDevice => ({
    id: `dev_${id}_${businessId}`,
    businessId,
    branchId,
    deviceName,
    status: "CONNECTED",
    isDefault: false,
    ...own,
    lastSeenAt: now,
    createdAt: now,
    updatedAt: now,
  });
  // One device of each type is the default: the 80 mm printer, the scanner and the drawer. The
  // mobile printer starts as DISCONNECTED, so jobs for its profile fail until its status is
  // changed.
  return [
    device("prn_80mm", "Counter 1 - Epson TM-T82 (80mm Thermal)", {
      deviceType: "PRINTER",
      connectionType: "SYSTEM_PRINT",
      counterId: "counter_01",
      isDefault: true,
      manufacturer: "Epson",
      model: "TM-T82",
      configuration: { paperWidth: "80MM", characterSet: "PC437", dpi: 203, drawerOpenCommand },
    }),
    device("prn_58mm", "Mobile POS - Rongta RPP02 (58mm Bluetooth)", {
      deviceType: "PRINTER",
      connectionType: "BLUETOOTH",
      counterId: "counter_02",
      status: "DISCONNECTED",
      manufacturer: "Rongta",
      model: "RPP02",
      configuration: {
        paperWidth: "58MM",
        bluetoothServiceUuid: "000018f0-0000-1000-8000-00805f9b34fb",
        pairedDeviceName: "RPP02",
      },
    }),
    device("prn_a4", "Admin Office - HP LaserJet (A4 Laser)", {
      deviceType: "PRINTER",
      connectionType: "SYSTEM_PRINT",
      manufacturer: "HP",
      model: "LaserJet",
      configuration: { paperWidth: "A4", dpi: 600 },
    }),
    device("prn_kitchen", "Kitchen KOT - Xprinter XP-80 (LAN)", {
      deviceType: "PRINTER",
      connectionType: "NETWORK",
      manufacturer: "Xprinter",
      model: "XP-80",
      configuration: { paperWidth: "80MM", host: "192.168.1.200", port: 9100, protocol: "RAW_TCP" },
    }),
    device("scan_01", "Counter 1 - TVS BS-C101 (USB Scanner)", {
      deviceType: "BARCODE_SCANNER",
      connectionType: "USB",
      counterId: "counter_01",
      isDefault: true,
      manufacturer: "TVS Electronics",
      model: "BS-C101",
      configuration: {
        scannerPrefix: "",
        scannerSuffix: "Enter",
        minBarcodeLength: 4,
        supportedSymbologies: ["EAN_13", "EAN_8", "UPC_A", "CODE_128", "CODE_39", "QR_CODE"],
      },
    }),
    device("drawer_01", "Counter 1 - Heavy Duty Steel Cash Drawer (RJ11)", {
      deviceType: "CASH_DRAWER",
      connectionType: "SYSTEM_PRINT",
      counterId: "counter_01",
      isDefault: true,
      configuration: { attachedToPrinterId: `dev_prn_80mm_${businessId}`, drawerOpenCommand },
    }),
  ];
}

/**
 * The inner `as const` keeps each name as a literal type, from which the helpers below build
 * records with exactly these keys. A flag that is added to the templates' header belongs here as
 * well, or the sample headers will lack it.
 */
const headerFields = [
  ...(["showLogo", "showBusinessName", "showLegalName", "showAddress", "showPhone"] as const),
  ...(["showEmail", "showGstin", "showInvoiceTitle"] as const),
];
/**
 * The same for the 14 flags of a template's body. `compactRows` is about layout and not about
 * showing something, but it is switched in the same way.
 */
const bodyFields = [
  ...(["showItemIndex", "showHsnCode", "showUnit", "showItemDiscount", "showItemTaxRate", "showTaxBreakdown"] as const),
  ...(["compactRows", "showCustomerDetails", "showCustomerGstin", "showBillingAddress"] as const),
  ...(["showShippingAddress", "showPaymentDetails", "showOutstandingBalance", "showTotalSavings"] as const),
];

/** Each field with whether it is shown. */
const flags = <Field extends string>(fields: readonly Field[], isOn: (field: Field) => boolean) =>
  Object.fromEntries(fields.map((field) => [field, isOn(field)])) as Record<Field, boolean>;
/**
 * Everything on except the names given; with no names, everything is on. For the 58 mm header
 * three of the eight fields are left out, so five are true. `NoInfer` makes the compiler take the
 * field names from the list alone, so a misspelt name is a type error and does not widen the type.
 */
const allBut = <Field extends string>(fields: readonly Field[], ...left: NoInfer<Field>[]) =>
  flags(fields, (field) => !left.includes(field));
/**
 * The reverse: everything off except the names given. The KOT body names `showItemIndex`, so one
 * flag is true and the other 13 are false, and each key is still present.
 */
const only = <Field extends string>(fields: readonly Field[], ...shown: NoInfer<Field>[]) =>
  flags(fields, (field) => shown.includes(field));

/**
 * A base to spread first, with a template's own values after it. The 80 mm footer turns terms and
 * the UPI code on that way, and the KOT footer turns `showPoweredBy` off; with the order reversed
 * these would be lost.
 */
const plainFooter = {
  showTermsAndConditions: false,
  showBankDetails: false,
  showUpiQrCode: false,
  showAuthorizedSignature: false,
  showPoweredBy: true,
};

/**
 * `businessName` goes into the A4 signature label as finished text, for example "For Gupta Stores
 * (Authorized Signatory)". It is fixed when the templates are made and is not looked up again from
 * the business profile here.
 */
export function sampleTemplates(businessId: string, businessName: string, now: string): PrintTemplate[] {
  // Makes the id in the pattern that `sampleProfiles` uses for `templateId`, so
  // tmpl_58mm_biz_gupta is found from the profile that names "58mm". The type of `own` leaves out
  // the four fields set here.
  const template = (id: string, own: Omit<PrintTemplate, "id" | "businessId" | "createdAt" | "updatedAt">) => ({
    id: `tmpl_${id}_${businessId}`,
    businessId,
    ...own,
    createdAt: now,
    updatedAt: now,
  });
  // The 80 mm receipt is the only default among the four. The flags are complete for each
  // template, whether a field is shown or not, so no reader has to guess at a missing one.
  return [
    template("80mm", {
      name: "Standard 80mm Retail Receipt Template",
      templateType: "RECEIPT",
      paperSize: "80MM",
      isDefault: true,
      header: {
        ...allBut(headerFields),
        logoPosition: "CENTER",
        invoiceTitle: "TAX INVOICE / RETAIL RECEIPT",
      },
      body: allBut(bodyFields, "showHsnCode", "showBillingAddress", "showShippingAddress", "compactRows"),
      footer: {
        ...plainFooter,
        showTermsAndConditions: true,
        termsText: "Goods once sold cannot be returned without original receipt. Exchange within 7 days.",
        showUpiQrCode: true,
        upiId: sampleUpiId,
        thankYouMessage: "Thank you for shopping with us! Please visit again.",
      },
    }),
    template("58mm", {
      name: "Compact 58mm Mobile Thermal Receipt",
      templateType: "RECEIPT",
      paperSize: "58MM",
      isDefault: false,
      header: {
        ...allBut(headerFields, "showLogo", "showLegalName", "showEmail"),
        logoPosition: "CENTER",
        invoiceTitle: "CASH RECEIPT",
      },
      body: only(bodyFields, "compactRows", "showItemDiscount", "showCustomerDetails", "showPaymentDetails"),
      footer: { ...plainFooter, thankYouMessage: "Thank you! Visit again." },
    }),
    template("a4", {
      name: "Professional A4 GST Tax Invoice",
      templateType: "INVOICE",
      paperSize: "A4",
      isDefault: false,
      header: { ...allBut(headerFields), logoPosition: "LEFT", invoiceTitle: "TAX INVOICE" },
      body: allBut(bodyFields, "compactRows"),
      footer: {
        showTermsAndConditions: true,
        termsText:
          "1. Payment due within 15 days of invoice date.\n2. Interest @ 18% p.a. will be charged on overdue payments.\n3. Subject to local jurisdiction only.",
        showBankDetails: true,
        bankDetailsText: "Bank: Sample Bank | A/C: 000000000000 | IFSC: SAMP0000000 | Branch: Main",
        showUpiQrCode: true,
        upiId: sampleUpiId,
        showAuthorizedSignature: true,
        signatureLabel: `For ${businessName} (Authorized Signatory)`,
        thankYouMessage: "Thank you for your valued business partnership.",
        showPoweredBy: true,
      },
    }),
    template("kot", {
      name: "Restaurant Kitchen Order Ticket (KOT)",
      templateType: "KOT",
      paperSize: "80MM",
      isDefault: false,
      header: {
        ...only(headerFields, "showBusinessName", "showInvoiceTitle"),
        logoPosition: "CENTER",
        invoiceTitle: "KITCHEN ORDER TICKET (KOT)",
      },
      body: only(bodyFields, "showItemIndex"),
      footer: { ...plainFooter, showPoweredBy: false, thankYouMessage: "--- END OF KOT ---" },
    }),
  ];
}

/**
 * A complete set with the extras off, to be spread beneath a profile's own settings. A field that
 * is added to the settings type needs its value here, and the sample profiles then get it without
 * further change.
 */
export const plainSettings: PrinterProfileSettings = {
  autoCut: false,
  openDrawerBeforePrint: false,
  openDrawerAfterPrint: false,
  density: "NORMAL",
  feedLinesBeforeCut: 0,
  headerSpace: 0,
  footerSpace: 0,
  printBarcodeOnReceipt: false,
  printQrCodeOnReceipt: false,
};

/**
 * Links each sample profile to a device and a template by building their ids, without looking them
 * up. The names used here must therefore match those in `sampleDevices` and `sampleTemplates`, and
 * all three must be called with the same `businessId`.
 */
export function sampleProfiles(businessId: string, now: string): PrinterProfile[] {
  // The pair holds short names, and "prn_" is added to the device's. For biz_gupta, "kot" with
  // ["kitchen", "kot"] gives the profile prof_kot_biz_gupta, the device dev_prn_kitchen_biz_gupta
  // and the template tmpl_kot_biz_gupta.
  const profile = (
    id: string,
    [device, template]: [device: string, template: string],
    own: Omit<PrinterProfile, "id" | "businessId" | "createdAt" | "updatedAt" | "settings"> & {
      /**
       * Partial, so that a sample names just what differs from `plainSettings`. The merged
       * `settings` must stay below the spread of `own`, which would otherwise put the incomplete
       * object back.
       */
      settings: Partial<PrinterProfileSettings>;
    },
  ): PrinterProfile => ({
    id: `prof_${id}_${businessId}`,
    businessId,
    branchId,
    ...own,
    deviceId: `dev_prn_${device}_${businessId}`,
    templateId: `tmpl_${template}_${businessId}`,
    settings: { ...plainSettings, ...own.settings },
    createdAt: now,
    updatedAt: now,
  });
  // Each document type has one default here: "pos" for RECEIPT, "a4" for INVOICE and "kot" for
  // KOT. "mob" is a second RECEIPT profile and so not a default. The A4 profile has 2 copies,
  // which a job takes over when its request gives no number.
  return [
    profile("pos", ["80mm", "80mm"], {
      name: "Counter 1 - Fast POS Receipt (80mm)",
      counterId: "counter_01",
      documentType: "RECEIPT",
      paperWidth: "80MM",
      connectionType: "SYSTEM_PRINT",
      isDefault: true,
      copies: 1,
      autoPrint: true,
      settings: {
        autoCut: true,
        openDrawerAfterPrint: true,
        feedLinesBeforeCut: 3,
        headerSpace: 1,
        footerSpace: 2,
        printBarcodeOnReceipt: true,
        printQrCodeOnReceipt: true,
      },
    }),
    profile("mob", ["58mm", "58mm"], {
      name: "Counter 2 - Mobile Thermal 58mm",
      counterId: "counter_02",
      documentType: "RECEIPT",
      paperWidth: "58MM",
      connectionType: "BLUETOOTH",
      isDefault: false,
      copies: 1,
      autoPrint: false,
      settings: { density: "DARK", feedLinesBeforeCut: 2, footerSpace: 1 },
    }),
    profile("a4", ["a4", "a4"], {
      name: "B2B & Office Tax Invoice (A4)",
      documentType: "INVOICE",
      paperWidth: "A4",
      connectionType: "SYSTEM_PRINT",
      isDefault: true,
      copies: 2,
      autoPrint: false,
      settings: { printQrCodeOnReceipt: true },
    }),
    profile("kot", ["kitchen", "kot"], {
      name: "Kitchen Display & KOT Printer (80mm LAN)",
      documentType: "KOT",
      paperWidth: "80MM",
      connectionType: "NETWORK",
      isDefault: true,
      copies: 1,
      autoPrint: true,
      settings: { autoCut: true, density: "DARK", feedLinesBeforeCut: 3, headerSpace: 1, footerSpace: 1 },
    }),
  ];
}
