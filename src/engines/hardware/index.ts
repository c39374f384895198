/**
 * The counter's devices: their register, who may change it, what prints where, and a record of every print and pulse.
 * It stands beside the printing of bills, which has its own settings and reaches the real printer.
 */
import {
  getHardwareDevice,
  listHardwareDevices,
  registerHardwareDevice,
  removeHardwareDevice,
  updateHardwareDevice,
} from "./devices.ts";
import { checkDeviceConnection, openCashDrawer, runAllDeviceDiagnostics, runDeviceDiagnostics } from "./diagnostics.ts";
import { hasHardwarePermission, listHardwareAuditLogs, logHardwareAudit, seedDefaultHardware } from "./hardwareBook.ts";
import { createPrintJob, createReprintJob, executePrintJob, listPrintHistory, listPrintJobs } from "./jobs.ts";
import {
  createPrinterProfile,
  deletePrinterProfile,
  getPrinterProfile,
  getPrintTemplate,
  listPrinterProfiles,
  listPrintTemplates,
} from "./profiles.ts";
import { formatDiagnosticsTestPrint, formatInvoice80mm, formatKotTicket, formatReceipt58mm } from "./slips.ts";
import { exportHardwareSnapshot, importHardwareSnapshot } from "./snapshot.ts";

export { HARDWARE_UPDATED_EVENT } from "./hardwareBook.ts";
export { isSampleDevice } from "./samples.ts";
export { BarcodeScannerListener, type Symbology } from "./scannerListener.ts";
export type * from "./types.ts";

export const HardwareEngine = {
  seedDefaultHardware,
  hasHardwarePermission,

  listHardwareDevices,
  getHardwareDevice,
  registerHardwareDevice,
  updateHardwareDevice,
  removeHardwareDevice,

  listPrinterProfiles,
  getPrinterProfile,
  createPrinterProfile,
  deletePrinterProfile,
  listPrintTemplates,
  getPrintTemplate,

  formatReceipt58mm,
  formatInvoice80mm,
  formatKotTicket,
  formatDiagnosticsTestPrint,

  createPrintJob,
  createReprintJob,
  executePrintJob,
  listPrintJobs,
  listPrintHistory,

  checkDeviceConnection,
  openCashDrawer,
  runDeviceDiagnostics,
  runAllDeviceDiagnostics,

  logHardwareAudit,
  listHardwareAuditLogs,
  exportHardwareSnapshot,
  importHardwareSnapshot,
};
