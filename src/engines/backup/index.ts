/** A shop's back office in one file: taken, checked, looked at, and put back whole or not at all. */
export {
  type BackupAuditEntry,
  canPerformBackupAction,
  getBackupAuditLogs,
  logBackupAudit,
  SYSTEM_ACTOR_EMAIL,
} from "./audit.ts";
export type { OnProgress } from "./breathe.ts";
export { computeBackupChecksum } from "./checksum.ts";
export { type BackupOptions, createBackup } from "./createBackup.ts";
export {
  buildCsv,
  type CsvImportPreview,
  escapeCsvCell,
  exportCustomersCsv,
  exportExpensesCsv,
  exportProductsCsv,
  exportPurchasesCsv,
  exportSalesInvoicesCsv,
  exportStockBalancesCsv,
  exportStockMovementsCsv,
  exportSuppliersCsv,
  parseCsv,
  previewCsvImport,
} from "./csvLists.ts";
export { executeRestore, type RestoreOptions, type RestoreResult } from "./restore.ts";
export { type BackupStorage, type BackupSummary, backupStorage } from "./storage.ts";
export { BACKUP_VERSION, type BackupPackage, type RollbackSnapshot } from "./types.ts";
export { type BackupValidationResult, previewRestore, type RestorePreview, validateBackupPackage } from "./validate.ts";
