/** What a repository does, whether its records stand in the database or in the process's memory. */
import type { PgTable } from "drizzle-orm/pg-core";
import type * as schema from "../schema.ts";

type Tables = {
  [Name in keyof typeof schema as (typeof schema)[Name] extends PgTable ? Name : never]: (typeof schema)[Name];
};
export type ModelName = keyof Tables;

/** A row as it leaves the server: times are ISO texts. */
export type StoredRecord<Model extends ModelName> = AsJson<Tables[Model]["$inferSelect"]>;
/** What a caller may write; times may be given either way. The shop is the call's, never the data's. */
export type RecordData<Model extends ModelName> = WithTimesAsText<Tables[Model]["$inferInsert"]>;

type AsJson<Row> = {
  [Field in keyof Row]: Row[Field] extends Date ? string : Row[Field] extends Date | null ? string | null : Row[Field];
};
type WithTimesAsText<Row> = { [Field in keyof Row]?: Date extends Row[Field] ? Row[Field] | string : Row[Field] };

/** Every field equals its value; null and a missing field are the same, and an object or a list matches nothing. */
export type Filter<Model extends ModelName> = { [Field in keyof StoredRecord<Model>]?: unknown };

export interface FindOptions<Model extends ModelName> {
  /** 0 or none: no limit. */
  limit?: number;
  offset?: number;
  /** The database's order; records in memory stay in the order in which they were made. */
  orderBy?: { [Field in keyof StoredRecord<Model>]?: "asc" | "desc" };
}

/** With a `tenantId` an operation sees and touches only that shop's records. */
export interface Repository<Model extends ModelName> {
  findById(id: string, tenantId?: string): Promise<StoredRecord<Model> | null>;
  findOne(filter: Filter<Model>, tenantId?: string): Promise<StoredRecord<Model> | null>;
  findMany(filter?: Filter<Model>, options?: FindOptions<Model>, tenantId?: string): Promise<StoredRecord<Model>[]>;
  create(data: RecordData<Model>, tenantId?: string): Promise<StoredRecord<Model>>;
  /** Many of them, all or none. */
  createMany(records: readonly RecordData<Model>[], tenantId?: string): Promise<void>;
  /** Throws `RecordNotFound` when the record is missing or another shop's. */
  update(id: string, data: RecordData<Model>, tenantId?: string): Promise<StoredRecord<Model>>;
  delete(id: string, tenantId?: string): Promise<boolean>;
  count(filter?: Filter<Model>, tenantId?: string): Promise<number>;
}

export class RecordNotFound extends Error {
  constructor(id: string, entityName: string) {
    super(`Record with id '${id}' not found in entity '${entityName}'`);
  }
}
