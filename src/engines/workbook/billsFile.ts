/** When the counter's bills were last put into a file, and what has been sold since. */
import { nowIso } from "../../shared/clock.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { readJson, writeJson } from "../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";

interface BillsFile {
  /** Empty before the first file. */
  savedAt: string;
}

const keyOf = (businessId: string) => `zr_${cleanBizId(businessId)}_bills_file_v1`;

/** To be told once the file has left the page; building one saves nothing yet. */
export const noteBillsFile = (businessId: string, builtAt = nowIso()): void =>
  writeJson(keyOf(businessId), { savedAt: builtAt } satisfies BillsFile);

/** How many bills are in no file yet, and whether money was collected or spent since. */
export function billsOutsideFile(businessId: string): BillsFile & { count: number; hasNewMoney: boolean } {
  const { savedAt } = readJson<BillsFile>(keyOf(businessId), { savedAt: "" });
  const { bills, udhaarPayments, expenses } = DukanStoreEngine.getState(businessId);
  const oldest = bills.findIndex(({ createdAt }) => createdAt <= savedAt);
  const hasNewMoney = (udhaarPayments[0]?.paidAt ?? "") > savedAt || (expenses[0]?.createdAt ?? "") > savedAt;
  return { savedAt, count: oldest < 0 ? bills.length : oldest, hasNewMoney };
}

const copyKeyOf = (businessId: string) => `zr_${cleanBizId(businessId)}_copy_file_v1`;

/** To be told once a copy of stock, suppliers and settings has left the browser: one within it is lost along with it. */
export const noteCopyFile = (businessId: string, builtAt: string): void =>
  writeJson(copyKeyOf(businessId), { savedAt: builtAt } satisfies BillsFile);

export const copyOutside = (businessId: string): string =>
  readJson<BillsFile>(copyKeyOf(businessId), { savedAt: "" }).savedAt;
