/** The day-books that were drawn: one file for each shop and day, the newest drawing of it. */
import { readdir, readFile, rm } from "node:fs/promises";
import { dirname } from "node:path";
import { eq } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { closingReport } from "../../db/schema.ts";
import type { DayKey } from "../../shared/days.ts";
import { dataPath, writeFileWhole } from "../jsonFiles.ts";

/** A name of dots alone would lead out of the folder. */
const fileName = (name: string): string => name.replace(/[^A-Za-z0-9._-]/g, "_").replace(/^\.+$/, "") || "default";

export const getArchivedClosingPdfPath = (tenantId: string, day: DayKey): string =>
  dataPath("closing_pdfs", fileName(tenantId), `${fileName(day.slice(0, 10))}.pdf`);

export async function saveClosingPdfToArchive(tenantId: string, day: DayKey, pdf: Uint8Array): Promise<string> {
  const path = getArchivedClosingPdfPath(tenantId, day);
  await writeFileWhole(path, pdf);
  return path;
}

export const readArchivedClosingPdf = (tenantId: string, day: DayKey): Promise<Buffer | undefined> =>
  readFile(getArchivedClosingPdfPath(tenantId, day)).catch(() => undefined);

/** Newest first. */
export async function listArchivedClosingPdfDates(tenantId: string): Promise<DayKey[]> {
  const names = await readdir(dirname(getArchivedClosingPdfPath(tenantId, "x"))).catch(() => [] as string[]);
  return names
    .filter((name) => /^\d{4}-\d{2}-\d{2}\.pdf$/.test(name))
    .map((name) => name.slice(0, 10))
    .sort()
    .reverse();
}

/** When a shop is deleted for good: its day-books, and the note of which nights it was told. */
export async function removeShopClosings(tenantId: string): Promise<void> {
  await rm(dirname(getArchivedClosingPdfPath(tenantId, "x")), { recursive: true, force: true });
  if (isDatabaseConfigured) await db.delete(closingReport).where(eq(closingReport.shop, tenantId));
}
