/**
 * Shops' records by model, in the database or, without one, in memory:
 *
 *     const customers = new PostgresRepositoryAdapter("customer");
 *     const customer = await customers.findById(id, tenant.tenantId);
 *
 * A balance or a stock changes together with its entry, or not at all. Inside, a record that was read alone
 * (`findById`, `findOne`) is nobody else's to change until the end, so that what is computed from it still holds:
 *
 *     await allOrNothing(tenantId, async () => {
 *       const customer = await customers.findById(id, tenantId);
 *       …
 *     });
 */
import { sql } from "drizzle-orm";
import { db, isDatabaseConfigured, isInTransaction } from "../client.ts";
import { memoryTransaction } from "./memory.ts";

export { clearMemoryStores, MemoryRepository } from "./memory.ts";
export { PostgresRepositoryAdapter } from "./postgres.ts";
export type {
  Filter,
  FindOptions,
  ModelName,
  RecordData,
  Repository,
  StoredRecord,
} from "./repository.ts";

/** Such changes of one shop take turns; those of different shops never wait for each other. */
export function allOrNothing<T>(tenantId: string, work: () => Promise<T>): Promise<T> {
  if (!isDatabaseConfigured) return memoryTransaction(work);
  if (isInTransaction()) return work();
  return db.transaction(async (tx) => {
    await tx.execute(sql`select pg_advisory_xact_lock(hashtextextended(${tenantId}, 0))`);
    return work();
  });
}
