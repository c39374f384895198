/** When the counter's bills were last put into a file, and what has been sold since. */
import { nowIso } from "../../shared/clock.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { readJson, writeJson } from "../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import type { BusinessDataset } from "./types.ts";

interface BillsFile {
  /** Empty before the first file. */
  savedAt: string;
}

/** The newest bill, payment and kharcha in the file, by their ids; empty where it had none. */
interface BillsNote extends BillsFile {
  newest?: { bill: string; payment: string; expense: string };
}

const keyOf = (businessId: string) => `zr_${cleanBizId(businessId)}_bills_file_v1`;

/** To be told once the file has left the page; building one saves nothing yet. */
export function noteBillsFile(businessId: string, file: Pick<BusinessDataset, "exportedAt" | "dukanSnapshot">): void {
  const { bills, udhaarPayments, expenses } = file.dukanSnapshot ?? DukanStoreEngine.getState(businessId);
  const [bill = "", payment = "", expense = ""] = [bills, udhaarPayments, expenses].map(([newest]) => newest?.id);
  const note: BillsNote = { savedAt: file.exportedAt, newest: { bill, payment, expense } };
  writeJson(keyOf(businessId), note);
}

/** How many bills are in no file yet, and whether money was collected or spent since. */
export function billsOutsideFile(businessId: string): BillsFile & { count: number; hasNewMoney: boolean } {
  const { savedAt, newest } = readJson<BillsNote>(keyOf(businessId), { savedAt: "" });
  const { bills, udhaarPayments, expenses } = DukanStoreEngine.getState(businessId);
  const payments = countSince(udhaarPayments, newest?.payment, ({ paidAt }) => paidAt <= savedAt);
  const spent = countSince(expenses, newest?.expense, ({ createdAt }) => createdAt <= savedAt);
  const count = countSince(bills, newest?.bill, ({ createdAt }) => createdAt <= savedAt);
  return { savedAt, count, hasNewMoney: payments + spent > 0 };
}

/**
 * How many of the records, the newest first, came after the newest one in the file. Times tell it only where that one is
 * gone or was not noted: with a wrong clock, what is sold after the file may be dated before it.
 */
function countSince<Entry extends { id: string }>(
  records: readonly Entry[],
  newest: string | undefined,
  isInFile: (record: Entry) => boolean,
): number {
  if (newest === "") return records.length;
  const known = records.findIndex(({ id }) => id === newest);
  const inFile = known < 0 ? records.findIndex(isInFile) : known;
  return inFile < 0 ? records.length : inFile;
}

const copyKeyOf = (businessId: string) => `zr_${cleanBizId(businessId)}_copy_file_v1`;

/**
 * To be told once a copy of stock, suppliers and settings has left the browser: one within it is lost along with it.
 * An older one changes nothing, unless what was noted is yet to come, by a clock that was wrong.
 */
export function noteCopyFile(businessId: string, builtAt: string): void {
  const last = copyOutside(businessId);
  if (builtAt > last || last > nowIso()) writeJson(copyKeyOf(businessId), { savedAt: builtAt } satisfies BillsFile);
}

export const copyOutside = (businessId: string): string =>
  readJson<BillsFile>(copyKeyOf(businessId), { savedAt: "" }).savedAt;
