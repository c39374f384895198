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

export function billsOutsideFile(businessId: string): BillsFile & { count: number } {
  const { savedAt } = readJson<BillsFile>(keyOf(businessId), { savedAt: "" });
  const { bills } = DukanStoreEngine.getState(businessId);
  const oldest = bills.findIndex(({ createdAt }) => createdAt <= savedAt);
  return { savedAt, count: oldest < 0 ? bills.length : oldest };
}
