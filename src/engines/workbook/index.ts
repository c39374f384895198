/** The whole business as a spreadsheet, and the way back from it. */
export { billsOutsideFile, copyOutside, noteBillsFile, noteCopyFile } from "./billsFile.ts";
export { buildBarChartXml, buildLineChartXml } from "./charts.ts";
export { changesBy, openRollback, purchasesIn, type RestoreChanges } from "./compare.ts";
export { buildBusinessDataset } from "./dataset.ts";
export { type ExportedWorkbook, exportBusinessExcelBackup, workbookType } from "./exportWorkbook.ts";
export { parseBusinessBackupFile, summarizeBackupPackage } from "./readBackup.ts";
export { type BackupRestored, restoreBusinessBackup } from "./restoreBackup.ts";
export type * from "./types.ts";
