/** Printing as the screens use it: slips from the shop's books, the printer's settings, and the way to the paper. */

export {
  detectAllPrinters,
  isLikely58mmPrinter,
  listDesktopPrinters,
  requestThermalDriverInstall,
  scanDesktopBluetoothPrinters,
} from "../../utils/printing/detection.ts";
export { buildEscPosReceiptBytes } from "../../utils/printing/escPosBuilder.ts";
export type {
  DetectedPrinter,
  DriverInstallResult,
  PrintQueue,
} from "../../utils/printing/transports/desktopBridge.ts";
export { PrintFailure } from "../../utils/printing/transports/failure.ts";
export type {
  PaperWidth,
  ReceiptFraming,
  ReceiptItem,
  ReceiptPayload,
  ReceiptPaymentPart,
  ThermalPrinterPrefs,
} from "../../utils/printing/types.ts";
export {
  counterReceipt,
  kotReceipt,
  type PrintableBill,
  type PrintableKot,
  type RetailReceiptOptions,
  restaurantReceipt,
  retailReceipt,
} from "./billReceipts.ts";
export { buildReceiptHtml } from "./document/index.ts";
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
  isPrinterChosen,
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
export { type PrintResult, printHtmlViaBrowser } from "./transports/printDialog.ts";
export { connectWebSerialPrinter } from "./transports/serialPort.ts";
