/** The workbook that goes to the accountant, and from which the counter comes back. */
import { nowIso } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import type { DukanState } from "../../utils/dukanStoreEngine/types.ts";
import type { OnProgress } from "../backup/breathe.ts";
import { encodedPieces } from "../backup/textPieces.ts";
import { besideThePage } from "./besideThePage.ts";
import { buildBusinessDataset } from "./dataset.ts";
import type { BusinessDataset } from "./types.ts";

export const workbookType = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";

export interface ExportedWorkbook {
  blob: Blob;
  filename: string;
  data: BusinessDataset;
}

export async function exportBusinessExcelBackup(
  businessId: string,
  shopName?: string,
  onProgress?: OnProgress,
): Promise<ExportedWorkbook> {
  const data = buildBusinessDataset(businessId, shopName);
  const { dukanSnapshot, backupPackage: _, ...dataset } = data;
  const { exportedAt } = data;
  const record = {
    businessId,
    shopName: data.shopName,
    exportedAt,
    dukanSnapshot: dukanSnapshot && withoutPin(dukanSnapshot),
  };
  onProgress?.(0.1);
  const input = { dataset, exportedAtText: new Date(exportedAt).toLocaleString("en-IN"), today: todayKey() };
  const given = [await bytesOf(input), await bytesOf(record, forCells)];
  onProgress?.(0.4);
  const file = await besideThePage("write", given);
  onProgress?.(1);
  const name = data.shopName.replace(/[^A-Za-z0-9]+/g, "-").replace(/^-|-$/g, "") || "Quenvo";
  return {
    blob: new Blob(file, { type: workbookType }),
    filename: `${name}-Full-Backup-${todayKey()}.xlsx`,
    data,
  };
}

/** The file is made to be shared, and a PIN of a few digits is soon found from its hash. */
export function withoutPin(counter: DukanState): DukanState {
  const kept = Object.entries(counter).filter(([field]) => !field.startsWith("adminSecurityPin"));
  return Object.fromEntries(kept) as unknown as DukanState;
}

/** Spreadsheets read "_x0041_" as a letter, and no cell holds every sign; written as JSON may, they all stay whole. */
const forCells = (text: string): string =>
  text.replace(/_x|[\u007f-\u009f\ufffe\uffff]/g, (found) =>
    found === "_x" ? "\\u005fx" : `\\u${found.charCodeAt(0).toString(16).padStart(4, "0")}`,
  );

async function bytesOf(value: unknown, change?: (text: string) => string): Promise<ArrayBuffer> {
  const pieces: Uint8Array<ArrayBuffer>[] = [];
  for await (const { bytes } of encodedPieces(value, change)) pieces.push(bytes);
  return new Blob(pieces).arrayBuffer();
}

export const exportedNow = (time: number | undefined): string => (time ? new Date(time).toISOString() : nowIso());
