/** Records in the process's memory, for a server without a database: gone when it ends. */
import { AsyncLocalStorage } from "node:async_hooks";
import { newId } from "../../shared/ids.ts";
import {
  type Filter,
  type FindOptions,
  type ModelName,
  type RecordData,
  RecordNotFound,
  type Repository,
  type StoredRecord,
} from "./repository.ts";

type Plain = Record<string, unknown> & { id: string; tenantId?: string | null };

/** One store for each entity name, shared by all repositories of that name, in the order of creation. */
const globalStores = new Map<string, Map<string, Plain>>();

export class MemoryRepository<Model extends ModelName> implements Repository<Model> {
  private readonly store: Map<string, Plain>;

  constructor(readonly entityName: Model) {
    this.store = globalStores.get(entityName) ?? new Map();
    globalStores.set(entityName, this.store);
  }

  async findById(id: string, tenantId?: string) {
    return this.answer(this.visible(id, tenantId));
  }

  async findOne(filter: Filter<Model>, tenantId?: string) {
    return this.answer(this.matching(filter, tenantId)[0]);
  }

  async findMany(filter: Filter<Model> = {}, { limit = 0, offset = 0 }: FindOptions<Model> = {}, tenantId?: string) {
    const from = Math.max(0, offset);
    const found = this.matching(filter, tenantId).slice(from, limit > 0 ? from + limit : undefined);
    return found.map((record) => copy(record) as StoredRecord<Model>);
  }

  async createMany(records: readonly RecordData<Model>[], tenantId?: string) {
    await memoryTransaction(async () => {
      for (const data of records) await this.create(data, tenantId);
    });
  }

  async create(data: RecordData<Model>, tenantId?: string) {
    const given = data as Partial<Plain>;
    const id = given.id ?? newId("rec", 5);
    if (this.store.has(id) && !this.visible(id, tenantId)) throw new Error(`The id '${id}' is taken.`);
    const record = copy({ ...given, id, tenantId: tenantId ?? given.tenantId });
    this.put(id, record);
    return this.answer(record) as StoredRecord<Model>;
  }

  async update(id: string, data: RecordData<Model>, tenantId?: string) {
    const present = this.visible(id, tenantId);
    if (!present) throw new RecordNotFound(id, this.entityName);
    const changed = copy({ ...present, ...data, id, tenantId: present.tenantId });
    this.put(id, changed);
    return this.answer(changed) as StoredRecord<Model>;
  }

  async delete(id: string, tenantId?: string) {
    if (!this.visible(id, tenantId)) return false;
    this.put(id, undefined);
    return true;
  }

  async count(filter: Filter<Model> = {}, tenantId?: string) {
    return this.matching(filter, tenantId).length;
  }

  private visible(id: string, tenantId?: string): Plain | undefined {
    const record = this.store.get(id);
    return record && isVisible(record, tenantId) ? record : undefined;
  }

  private matching(filter: Filter<Model>, tenantId?: string): Plain[] {
    const wanted = Object.entries(filter);
    return [...this.store.values()].filter(
      (record) =>
        isVisible(record, tenantId) && wanted.every(([field, value]) => (record[field] ?? null) === (value ?? null)),
    );
  }

  private put(id: string, record: Plain | undefined): void {
    const before = this.store.get(id);
    undoing.getStore()?.push(() => this.set(id, before));
    this.set(id, record);
  }

  private set(id: string, record: Plain | undefined): void {
    if (record) this.store.set(id, record);
    else this.store.delete(id);
  }

  private answer(record: Plain | undefined): StoredRecord<Model> | null {
    return record ? (copy(record) as StoredRecord<Model>) : null;
  }
}

const isVisible = (record: Plain, tenantId?: string) => !tenantId || !record.tenantId || record.tenantId === tenantId;

/** Through JSON, as the record will travel: dates become texts, and nobody outside holds a part of the store. */
const copy = <T>(record: T): T => JSON.parse(JSON.stringify(record));

const undoing = new AsyncLocalStorage<(() => void)[]>();
let lastTransaction: Promise<unknown> = Promise.resolve();

/** One after the other; what a failed one has written is taken back. */
export function memoryTransaction<T>(work: () => Promise<T>): Promise<T> {
  if (undoing.getStore()) return work();
  const undo: (() => void)[] = [];
  const result = lastTransaction.then(() =>
    undoing.run(undo, work).catch((error) => {
      for (const step of undo.reverse()) step();
      throw error;
    }),
  );
  lastTransaction = result.catch(() => {});
  return result;
}

/** For tests, each of which begins with empty books. */
export function clearMemoryStores(): void {
  for (const store of globalStores.values()) store.clear();
}
