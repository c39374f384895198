/** Records in the database; without one, the same operations in memory. */
import { and, asc, type Column, desc, eq, getTableColumns, gte, isNull, lt, type SQL, sql } from "drizzle-orm";
import type { PgTable } from "drizzle-orm/pg-core";
import { db, isDatabaseConfigured, isInTransaction } from "../client.ts";
import { mapInPieces } from "../longWork.ts";
import * as schema from "../schema.ts";
import { MemoryRepository } from "./memory.ts";
import {
  type Filter,
  type FindOptions,
  type ModelName,
  type RecordData,
  RecordNotFound,
  type Repository,
  type StoredRecord,
} from "./repository.ts";

type Row = Record<string, unknown>;

export class PostgresRepositoryAdapter<Model extends ModelName> implements Repository<Model> {
  private readonly fallbackMemory: MemoryRepository<Model>;
  private readonly table: PgTable;
  private readonly columns: Record<string, Column>;

  constructor(readonly modelName: Model) {
    this.fallbackMemory = new MemoryRepository(modelName);
    // biome-ignore lint/performance/noDynamicNamespaceImportAccess: every table is in the bundle anyway.
    this.table = schema[modelName];
    this.columns = getTableColumns(this.table);
  }

  findById(id: string, tenantId?: string) {
    return this.findOne({ id } as Filter<Model>, tenantId);
  }

  async findOne(filter: Filter<Model>, tenantId?: string) {
    if (!isDatabaseConfigured) return this.fallbackMemory.findOne(filter, tenantId);
    const query = this.select(filter, tenantId).limit(1);
    const [row] = await (isInTransaction() ? query.for("update") : query);
    return row ? toRecord<Model>(row) : null;
  }

  async findMany(filter: Filter<Model> = {}, options: FindOptions<Model> = {}, tenantId?: string) {
    if (!isDatabaseConfigured) return this.fallbackMemory.findMany(filter, options, tenantId);
    const { limit = 0, offset = 0, orderBy = {} } = options;
    const query = this.select(filter, tenantId, Object.entries(orderBy)).$dynamic();
    if (limit > 0) query.limit(limit);
    if (offset > 0) query.offset(offset);
    return mapInPieces(await query, toRecord<Model>);
  }

  async create(data: RecordData<Model>, tenantId?: string) {
    if (!isDatabaseConfigured) return this.fallbackMemory.create(data, tenantId);
    const row = this.toRow(data);
    const [created] = await db
      .insert(this.table)
      .values(tenantId ? { ...row, tenantId } : row)
      .returning();
    return toRecord<Model>(created as Row);
  }

  async createMany(records: readonly RecordData<Model>[], tenantId?: string) {
    if (!isDatabaseConfigured) return this.fallbackMemory.createMany(records, tenantId);
    if (records.length === 0) return;
    const rows = records.map((data) => ({ ...this.toRow(data), ...(tenantId && { tenantId }) }));
    // A transaction of its own, also within another one: after a refusal the rest of that one may go on.
    await db.transaction(() => db.insert(this.table).values(rows));
  }

  async update(id: string, data: RecordData<Model>, tenantId?: string) {
    if (!isDatabaseConfigured) return this.fallbackMemory.update(id, data, tenantId);
    const { id: _id, tenantId: _shop, ...changes } = this.toRow(data);
    const where = this.where({ id }, tenantId);
    const [row] = Object.keys(changes).length
      ? await db.update(this.table).set(changes).where(where).returning()
      : await db.select().from(this.table).where(where);
    if (!row) throw new RecordNotFound(id, this.modelName);
    return toRecord<Model>(row);
  }

  async delete(id: string, tenantId?: string) {
    if (!isDatabaseConfigured) return this.fallbackMemory.delete(id, tenantId);
    return (await db.delete(this.table).where(this.where({ id }, tenantId)).returning()).length > 0;
  }

  async count(filter: Filter<Model> = {}, tenantId?: string) {
    if (!isDatabaseConfigured) return this.fallbackMemory.count(filter, tenantId);
    return db.$count(this.table, this.where(filter, tenantId));
  }

  private select(filter: Row, tenantId?: string, orderBy: [string, unknown][] = []) {
    const wanted = orderBy.flatMap(([field, direction]) => {
      const column = this.columns[field];
      return column ? [direction === "desc" ? desc(column) : asc(column)] : [];
    });
    // Rows made in the same moment stay as they came.
    const order = [...wanted, ...(this.columns.createdAt ? [asc(this.columns.createdAt)] : []), sql`ctid`];
    return db
      .select()
      .from(this.table)
      .where(this.where(filter, tenantId))
      .orderBy(...order);
  }

  private where(filter: Row, tenantId?: string): SQL | undefined {
    const conditions = Object.entries(filter).map(([field, value]) => equals(this.columns[field], value));
    const { tenantId: shop } = this.columns;
    return and(...conditions, tenantId && shop ? eq(shop, tenantId) : undefined);
  }

  private toRow(data: RecordData<Model>): Row {
    const known = Object.entries(data).filter(([field]) => this.columns[field]);
    return Object.fromEntries(
      known.map(([field, value]) => {
        const isTimeText = this.columns[field]?.dataType === "date" && typeof value === "string";
        return [field, isTimeText ? new Date(value) : value];
      }),
    );
  }
}

/** As strict as in memory: the text "5" is not the number 5, and an object is never an operator. */
function equals(column: Column | undefined, value: unknown): SQL {
  if (column && (value ?? null) === null) return isNull(column);
  if (column?.dataType === "date") return isMoment(column, value);
  if (!column || typeof value !== column.dataType) return sql`false`;
  return eq(column, value);
}

/** Records leave with their times as texts to the millisecond; the database keeps what lies between two of them. */
function isMoment(column: Column, value: unknown): SQL {
  const from = new Date(typeof value === "string" ? value : Number.NaN);
  if (Number.isNaN(from.getTime()) || from.toISOString() !== value) return sql`false`;
  return sql`${gte(column, from)} and ${lt(column, new Date(from.getTime() + 1))}`;
}

/** In the row itself, which is nobody else's: of a long list every copy counts. */
function toRecord<Model extends ModelName>(row: Row): StoredRecord<Model> {
  for (const [field, value] of Object.entries(row)) if (value instanceof Date) row[field] = value.toISOString();
  return row as StoredRecord<Model>;
}
