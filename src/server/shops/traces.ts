/**
 * Where a shop leaves something outside the database. Each place adds its line here and is told when a shop is deleted
 * for good; rows of any table that names a shop go by themselves.
 */
import { eq, getTableColumns, is } from "drizzle-orm";
import { type PgColumn, PgTable } from "drizzle-orm/pg-core";
import { db } from "../../db/client.ts";
import * as schema from "../../db/schema.ts";
import { clearStaffActivities } from "../activity/staffActivity.ts";
import { removeShopClosings } from "../closing/archive.ts";
import { removeContracts } from "../emi/register.ts";
import { removeStaffPayroll } from "../payroll/payrollStore.ts";
import { forgetSlugsOf } from "../restaurant/slugs.ts";
import { removeOmniSnapshot } from "../restaurant/snapshots.ts";
import { removeShopReviews } from "../reviews/index.ts";
import { removeShopWhatsApp } from "../whatsapp/index.ts";

const traces: readonly { name: string; remove(tenantId: string): void | Promise<void> }[] = [
  { name: "WhatsApp", remove: removeShopWhatsApp },
  { name: "Google reviews", remove: removeShopReviews },
  { name: "restaurant books", remove: removeOmniSnapshot },
  { name: "address on the web", remove: forgetSlugsOf },
  { name: "payroll", remove: removeStaffPayroll },
  { name: "instalments", remove: removeContracts },
  { name: "activity", remove: clearStaffActivities },
  { name: "closing reports", remove: removeShopClosings },
];

/** One place that fails keeps none of the others. */
export async function removeTraces(tenantId: string): Promise<void> {
  for (const { name, remove } of traces) {
    await Promise.resolve(tenantId)
      .then(remove)
      .catch((error) => console.error(`[Shops] The ${name} of a deleted shop could not be removed:`, error));
  }
}

/** Belongs into the transaction that deletes the shop. */
export async function deleteRowsOf(tenantId: string): Promise<void> {
  for (const table of Object.values(schema)) {
    if (!is(table, PgTable)) continue;
    const { shop, tenantId: owner = shop } = getTableColumns(table) as Record<string, PgColumn | undefined>;
    if (owner) await db.delete(table).where(eq(owner, tenantId));
  }
}
