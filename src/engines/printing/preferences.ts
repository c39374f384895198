/** How this counter prints: kept for each business, and once more for the device as a whole. */
import { raiseEvent } from "../../shared/events.ts";
import { callServer } from "../../utils/callServer.ts";
import { getBusinessProfile, updateBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { clamped } from "../../utils/printing/receiptFacts.ts";
import type { ReceiptFraming, ThermalPrinterPrefs } from "../../utils/printing/types.ts";
import { safeStorage } from "../../utils/safeStorage.ts";

export const PRINTER_PREFS_STORAGE_KEY = "zr_thermal_printer_prefs_v1";
export const PRINTER_PREFS_UPDATED_EVENT = "zr:thermal-printer-prefs-updated";

export const DEFAULT_PRINTER_PREFS: ThermalPrinterPrefs = {
  mode: "WIFI",
  paperWidth: "80mm",
  wifiIp: "192.168.1.100",
  wifiPort: 9100,
  bluetoothDeviceName: "",
  bluetoothDeviceId: "",
  bluetoothPort: "",
  bluetoothTransport: "SYSTEM_DESKTOP",
  bluetoothAutoConnect: true,
  usbDeviceName: "",
  usbTransport: "SYSTEM_DESKTOP",
  autoPrintOnSave: false,
  autoPrintKot: false,
  cleanKotMode: true,
  receiptTemplate: "CLASSIC_CLEAN",
  printBrightness: "NORMAL",
  removeDarkBars: false,
  marginLeftMm: 1,
  marginRightMm: 1,
  fontScale: "NORMAL",
  lineSpacing: "NORMAL",
  cutFeedLines: 4,
  logoZoomPercent: 100,
};

/** The preferences of a business, else of the one that is open, else those saved last on this device. */
export function getThermalPrinterPrefs(tenantId?: string): ThermalPrinterPrefs {
  const tenant = tenantOf(tenantId);
  try {
    const profileZoom = tenant ? getBusinessProfile(tenant)?.invoiceSettings?.logoZoomPercent : undefined;
    const stored = readStored(tenant);
    return stored
      ? complete({ ...stored, logoZoomPercent: stored.logoZoomPercent ?? profileZoom })
      : { ...DEFAULT_PRINTER_PREFS, logoZoomPercent: zoom(profileZoom) };
  } catch {
    return { ...DEFAULT_PRINTER_PREFS };
  }
}

const tenantOf = (tenantId?: string): string =>
  tenantId?.trim() || safeStorage.getItem("zr_active_tenant_id")?.trim() || "";

const keyOf = (tenant: string) => (tenant ? `${PRINTER_PREFS_STORAGE_KEY}_${tenant}` : PRINTER_PREFS_STORAGE_KEY);

interface StoredPrefs extends Partial<Record<keyof ThermalPrinterPrefs, unknown>> {
  /** False while only other settings were saved: the address in the record is then the sample one. */
  lanPrinterChosen?: boolean;
}

function readStored(tenant: string): StoredPrefs | undefined {
  const text = safeStorage.getItem(keyOf(tenant)) ?? safeStorage.getItem(PRINTER_PREFS_STORAGE_KEY);
  const stored = text ? JSON.parse(text) : undefined;
  return stored && typeof stored === "object" ? stored : undefined;
}

const zoom = (percent: unknown) => Math.round(clamped(typeof percent === "number" ? percent : undefined, 50, 150, 100));

/** Whatever was stored, by this version or an older one, as a whole and valid record. */
function complete(stored: StoredPrefs): ThermalPrinterPrefs {
  const usual = DEFAULT_PRINTER_PREFS;
  const oneOf = <T extends string>(value: unknown, usualValue: T, ...others: T[]): T =>
    others.includes(value as T) ? (value as T) : usualValue;
  const text = (value: unknown) => (typeof value === "string" ? value : "");
  const number = (value: unknown) => (typeof value === "number" ? value : undefined);
  const port = Number(stored.wifiPort);
  return {
    mode: oneOf(stored.mode, usual.mode, "BLUETOOTH", "USB"),
    paperWidth: oneOf(stored.paperWidth, usual.paperWidth, "58mm"),
    wifiIp: text(stored.wifiIp).trim() || usual.wifiIp,
    wifiPort: Number.isFinite(port) && port > 0 ? port : usual.wifiPort,
    bluetoothDeviceName: text(stored.bluetoothDeviceName),
    bluetoothDeviceId: text(stored.bluetoothDeviceId),
    bluetoothPort: text(stored.bluetoothPort),
    bluetoothTransport: oneOf(stored.bluetoothTransport, usual.bluetoothTransport, "WEB_BLUETOOTH"),
    bluetoothAutoConnect: stored.bluetoothAutoConnect !== false,
    usbDeviceName: text(stored.usbDeviceName),
    usbTransport: oneOf(stored.usbTransport, usual.usbTransport, "WEB_SERIAL", "BROWSER_PRINT"),
    autoPrintOnSave: !!stored.autoPrintOnSave,
    autoPrintKot: !!stored.autoPrintKot,
    cleanKotMode: stored.cleanKotMode !== false,
    receiptTemplate: oneOf(stored.receiptTemplate, usual.receiptTemplate, "COMPACT_SAVER", "BOLD_HEADER"),
    printBrightness: oneOf(stored.printBrightness, usual.printBrightness, "LIGHT", "DARK"),
    removeDarkBars: !!stored.removeDarkBars,
    marginLeftMm: clamped(number(stored.marginLeftMm), 0, 8, usual.marginLeftMm),
    marginRightMm: clamped(number(stored.marginRightMm), 0, 8, usual.marginRightMm),
    fontScale: oneOf(stored.fontScale, usual.fontScale, "COMPACT", "LARGE"),
    lineSpacing: oneOf(stored.lineSpacing, usual.lineSpacing, "TIGHT", "RELAXED"),
    cutFeedLines: Math.round(clamped(number(stored.cutFeedLines), 1, 8, usual.cutFeedLines)),
    logoZoomPercent: zoom(stored.logoZoomPercent),
  };
}

export function saveThermalPrinterPrefs(changes: Partial<ThermalPrinterPrefs>, tenantId?: string): ThermalPrinterPrefs {
  const tenant = tenantOf(tenantId);
  const before = getThermalPrinterPrefs(tenant);
  const changesZoom = "logoZoomPercent" in changes;
  const logoZoomPercent = changesZoom ? zoom(Number(changes.logoZoomPercent) || 100) : before.logoZoomPercent;
  const merged: ThermalPrinterPrefs = { ...before, ...changes, logoZoomPercent };

  const namesLanPrinter = "wifiIp" in changes || "wifiPort" in changes;
  const record = JSON.stringify({ ...merged, lanPrinterChosen: namesLanPrinter || isLanPrinterChosen(tenant) });
  safeStorage.setItem(keyOf(tenant), record);
  const openShop = tenantOf();
  if (!openShop || openShop === tenant) safeStorage.setItem(PRINTER_PREFS_STORAGE_KEY, record);
  if (tenant && changesZoom) shareLogoZoom(tenant, logoZoomPercent);
  raiseEvent(PRINTER_PREFS_UPDATED_EVENT, merged);
  return merged;
}

/**
 * Whether somebody has named a network printer here. A new shop's record holds a sample address, also after a look
 * at the network settings, and waiting for it would hold up every bill.
 */
export function isLanPrinterChosen(tenantId?: string): boolean {
  try {
    const stored = readStored(tenantOf(tenantId));
    return stored !== undefined && stored.lanPrinterChosen !== false;
  } catch {
    return false;
  }
}

/** Whether this counter has a printer of its own; any other one prints by the system's dialog. */
export function isPrinterChosen(): boolean {
  const { mode, bluetoothDeviceName, bluetoothPort, usbDeviceName, usbTransport } = getThermalPrinterPrefs();
  if (mode === "WIFI") return isLanPrinterChosen();
  return mode === "USB"
    ? usbTransport !== "BROWSER_PRINT" && usbDeviceName !== ""
    : bluetoothDeviceName !== "" || bluetoothPort !== "";
}

/** The logo's size also belongs to the shop, so that its other devices print it alike. */
function shareLogoZoom(tenant: string, logoZoomPercent: number): void {
  const profile = getBusinessProfile(tenant);
  if (profile) {
    const invoiceSettings = { ...profile.invoiceSettings, logoZoomPercent };
    updateBusinessProfile(tenant, { invoiceSettings }, profile.ownerEmail || "printer_prefs");
  }
  // A lost network leaves the size on this device; the next change sends it again.
  void callServer("/api/tenants/settings", { businessId: tenant, body: { logoZoomPercent } });
}

export function getReceiptFraming(prefs: ThermalPrinterPrefs = getThermalPrinterPrefs()): Required<ReceiptFraming> {
  const { marginLeftMm, marginRightMm, fontScale, lineSpacing, cutFeedLines } = prefs;
  const { receiptTemplate, printBrightness, removeDarkBars, cleanKotMode, logoZoomPercent } = prefs;
  return {
    marginLeftMm,
    marginRightMm,
    fontScale,
    lineSpacing,
    cutFeedLines,
    receiptTemplate,
    printBrightness,
    removeDarkBars,
    cleanKotMode,
    logoZoomPercent,
  };
}
