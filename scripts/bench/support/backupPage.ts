/** A shop whose books go into a package and a workbook and come back, with somebody selling all the while. */
import { createBackup, executeRestore } from "../../../src/engines/backup/index.ts";
import { completedSales, invoices } from "../../../src/engines/sales/salesBooks.ts";
import { sampleCreditInvoice, sampleSaleOf } from "../../../src/engines/sales/sampleCreditInvoice.ts";
import {
  exportBusinessExcelBackup,
  parseBusinessBackupFile,
  restoreBusinessBackup,
} from "../../../src/engines/workbook/index.ts";
import type { Customer } from "../../../src/utils/customerEngine/index.ts";
import { openDocuments, whenSaved } from "../../../src/utils/documents/index.ts";
import { safeStorage } from "../../../src/utils/safeStorage.ts";
import { booksOfBusyShop } from "./busyYear.ts";

/** How long something took, and the longest time in which the page could do nothing else. */
async function timed<Result>(act: () => Promise<Result>): Promise<{ result: Result; took: number; halt: number }> {
  // Stays 0 as long as the watch comes round on time. A tick 45 ms after the last one counts as a
  // halt of 40, as 5 of them were the planned gap.
  let halt = 0;
  let last = performance.now();
  const watch = setInterval(() => {
    halt = Math.max(halt, performance.now() - last - 5);
    last = performance.now();
  }, 5);
  const start = performance.now();
  const result = await act();
  const took = performance.now() - start;
  // A tick held up by the end of the work can only run once the page is free. Without this rest
  // the watch would be cleared first and the last halt lost; the time taken is already noted, so
  // the rest adds nothing to it.
  await new Promise((rest) => setTimeout(rest, 20));
  clearInterval(watch);
  return { result, took, halt };
}

const actor = { actorEmail: "asha@example.test", actorRole: "OWNER" };

const backupShop = {
  /** A year of the counter's bills, and as many back-office sales as wanted. */
  async fill(businessId: string, sales: number) {
    safeStorage.setItem(`zr_${businessId}_dukan_store_v1`, JSON.stringify(booksOfBusyShop()));
    const customer = { id: "cus_1", businessId, name: "Ravi", customerCode: "CUS-1", mobile: "9800000001" } as Customer;
    // Totals run from 100 to 999 and days from 0 to 364, then both begin again: sale 365 is of
    // today once more, with a total of 465. The sample's own ids are overwritten by the position,
    // so that no two sales share one.
    const issued = Array.from({ length: sales }, (_, at) => ({
      ...sampleCreditInvoice({ customer, total: 100 + (at % 900), daysAgo: at % 365 }),
      id: `inv_${at}`,
      saleId: `sale_${at}`,
      invoiceNumber: `INV-2026-${String(at).padStart(5, "0")}`,
    }));
    invoices.replace(businessId, issued);
    completedSales.replace(businessId, issued.map(sampleSaleOf));
    await whenSaved();
  },

  // Each step feeds a later one: the workbook written first is the file that is read, and what was
  // read is restored. The package goes to another shop than the workbook, so that the second
  // restore doesn't meet the books of the first.
  async time(businessId: string) {
    const written = await timed(() => exportBusinessExcelBackup(businessId, "Sharma Stores"));
    const file = new File([written.result.blob], written.result.filename);
    const read = await timed(() => parseBusinessBackupFile(file, businessId));
    const request = { parsed: read.result, targetBusinessId: "empty", ...actor };
    const restored = await timed(() => restoreBusinessBackup(request));
    const packed = await timed(() => createBackup({ businessId, ...actor }));
    const targetBusinessId = "other";
    const unpacked = await timed(() =>
      executeRestore({ backupPackage: packed.result, targetBusinessId, confirmationToken: targetBusinessId, ...actor }),
    );
    // Leaves the blob, the parsed books and the package behind, so that only plain numbers go back
    // to the caller.
    const figure = ({ took, halt }: { took: number; halt: number }) => ({ took, halt });
    return {
      bills: restored.result.restoredBills,
      status: unpacked.result.status,
      megabytes: packed.result.metadata.sizeBytes / 1e6,
      written: figure(written),
      read: figure(read),
      restored: figure(restored),
      packed: figure(packed),
      unpacked: figure(unpacked),
    };
  },
};

declare global {
  interface Window {
    backupShop?: typeof backupShop;
  }
}

// The page sets hasStarted only after this module has finished, so whoever waits for that finds
// the documents open and the shop on the window.
await openDocuments();
window.backupShop = backupShop;
