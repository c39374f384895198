/** Printing as the screens use it: slips from the shop's books, the printer's settings, and the way to the paper. */
export {
  kotReceipt,
  type PrintableBill,
  type PrintableKot,
  type RetailReceiptOptions,
  restaurantReceipt,
  retailReceipt,
} from "./billReceipts.ts";
export {
  detectAllPrinters,
  isLikely58mmPrinter,
  listDesktopPrinters,
  requestThermalDriverInstall,
  scanDesktopBluetoothPrinters,
} from "./detection.ts";
export { buildReceiptHtml } from "./document/index.ts";
export { buildEscPosReceiptBytes } from "./escPosBuilder.ts";
export {
  autoReconnectBluetoothPrinter,
  getConnectedPrinterLabel,
  isPrinterConnected,
  pairBluetoothPrinter,
} from "./pairing.ts";
export {
  DEFAULT_PRINTER_PREFS,
  getReceiptFraming,
  getThermalPrinterPrefs,
  isLanPrinterChosen,
  PRINTER_PREFS_UPDATED_EVENT,
  saveThermalPrinterPrefs,
} from "./preferences.ts";
export {
  printReceipt,
  printReceiptViaPrinter,
  printViaBluetooth,
  printViaNetwork,
  printViaUsb,
} from "./printService.ts";
export { printWindow } from "./printWindow.ts";
export { buildSampleTestReceipt, getReceiptShopHeader, type ReceiptShopHeader, shopDetails } from "./shopHeader.ts";
export { connectWebBluetoothPrinter } from "./transports/bluetoothLowEnergy.ts";
export type { DetectedPrinter, DriverInstallResult, PrintQueue } from "./transports/desktopBridge.ts";
export { type PrintResult, printHtmlViaBrowser } from "./transports/printDialog.ts";
export { connectWebSerialPrinter } from "./transports/serialPort.ts";
export type {
  PaperWidth,
  ReceiptFraming,
  ReceiptItem,
  ReceiptPayload,
  ReceiptPaymentPart,
  ThermalPrinterPrefs,
} from "./types.ts";
