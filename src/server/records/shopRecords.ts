/**
 * The routes of a shop's own records, from one definition of what such a record is:
 *
 *     const products = shopRecords("product", {
 *       path: "/api/inventory/products",
 *       guard: { modules: ["INVENTORY_STOCK"] },
 *       answers: ["product", "products"],
 *       fields: { name: text(), sellingPrice: amount(), barcode: optionalText },
 *       required: [["name", "sellingPrice"], "Product name and sellingPrice are required"],
 *     });
 *     export const inventoryRoutes: Route[] = [products.list(), products.read, products.create, products.change];
 *
 * Only the listed fields are stored, each checked by `fields.ts`. The shop is always the caller's; another shop's
 * record answers 403, a missing one 404. A route with a rule of its own stands beside these and takes its record from
 * `find`: within `allOrNothing` nobody else changes that record until the end (see `routes/khata.ts`).
 */
import {
  type Filter,
  type ModelName,
  PostgresRepositoryAdapter,
  type RecordData,
  type StoredRecord,
} from "../../db/repositories/index.ts";
import { assertTenantBoundary } from "../accounts/guards.ts";
import { type Call, created, type Guard, type Route, refuse } from "../http/route.ts";
import { type Field, type Fields, isEmpty, readFields, unreadable } from "./fields.ts";

interface Definition<Model extends ModelName> {
  path: string;
  guard: Guard;
  /** What the answers call one record, and a list of them. */
  answers: readonly [one: string, many: string];
  /** In the order in which a record is filled: a standard value may come from the fields above it. */
  fields: { readonly [Name in keyof RecordData<Model>]?: Field };
  /** What a new record can't do without, and the sentence for whoever left it out. */
  required: readonly [fields: readonly (keyof RecordData<Model> & string)[], sentence: string];
  /** What every new record begins with, whatever the body says. */
  first?: () => RecordData<Model>;
}

interface ListOptions<Model extends ModelName> {
  /** `?q=` finds the records that hold this text in one of these fields. */
  search?: readonly (keyof StoredRecord<Model>)[];
  /** A query field of this name selects the records with exactly its value. */
  filter?: keyof StoredRecord<Model> & string;
  newestFirst?: boolean;
}

export function shopRecords<Model extends ModelName>(model: Model, definition: Definition<Model>) {
  const { path, guard, fields, required, first } = definition;
  const [one, many] = definition.answers;
  const title = `${one[0]!.toUpperCase()}${one.slice(1)}`;
  const records = new PostgresRepositoryAdapter(model);

  /** The record that the path names. */
  async function find({ tenant, params }: Pick<Call, "tenant" | "params">): Promise<StoredRecord<Model>> {
    const record = await records.findById(params.id!);
    if (!record) refuse(404, "NOT_FOUND", `${title} not found`);
    assertTenantBoundary(tenant.tenantId, (record as { tenantId?: string }).tenantId);
    return record;
  }

  const list = ({ search = [], filter, newestFirst }: ListOptions<Model> = {}): Route => ({
    method: "GET",
    path,
    guard,
    async handle({ tenant, query }) {
      const wanted = (filter && query[filter] ? { [filter]: query[filter] } : {}) as Filter<Model>;
      const all = await records.findMany(wanted, {}, tenant.tenantId);
      const found =
        query.q?.trim() && search.length > 0 ? all.filter(holding<StoredRecord<Model>>(query.q, search)) : all;
      return { count: found.length, [many]: newestFirst ? found.reverse() : found };
    },
  });
  const create: Route = {
    method: "POST",
    path,
    guard,
    async handle({ tenant, body }) {
      requireFields(body, fields, required);
      const record = { ...readFields(body, fields), ...first?.() } as RecordData<Model>;
      return created({ [one]: await records.create(record, tenant.tenantId) });
    },
  };
  const read: Route = {
    method: "GET",
    path: `${path}/:id`,
    guard,
    handle: async (call) => ({ [one]: await find(call) }),
  };
  const change: Route = {
    method: "PUT",
    path: `${path}/:id`,
    guard,
    async handle(call) {
      await find(call);
      const changes = readChanges(call.body, fields) as RecordData<Model>;
      return { [one]: await records.update(call.params.id!, changes, call.tenant.tenantId) };
    },
  };
  const remove: Route = {
    method: "DELETE",
    path: `${path}/:id`,
    guard,
    async handle(call) {
      await find(call);
      await records.delete(call.params.id!, call.tenant.tenantId);
      return { message: `${title} deleted` };
    },
  };
  return { records, find, list, create, read, change, remove };
}

type Values = Record<string, unknown>;

function holding<Row>(typed: string, fields: readonly (keyof Row)[]): (record: Row) => boolean {
  const wanted = typed.toLowerCase();
  return (record) =>
    fields.some((field) =>
      String(record[field] ?? "")
        .toLowerCase()
        .includes(wanted),
    );
}

/** A price of null is stored as 0; an empty name is none. */
function requireFields(body: Values, fields: Fields, [names, sentence]: readonly [readonly string[], string]): void {
  const isMissing = (name: string) => (body[name] === null ? fields[name]?.standard({}) === "" : isEmpty(body[name]));
  if (names.some(isMissing)) refuse(400, "VALIDATION_ERROR", sentence);
}

/** What the body lacks stays as it is. */
function readChanges(body: Values, fields: Fields): Values {
  const given = Object.entries(fields).filter(([name]) => body[name] !== undefined);
  return Object.fromEntries(
    given.map(([name, field]) => {
      if (!isEmpty(body[name])) return [name, field!.read(body[name], name)];
      return field!.isOptional ? [name, null] : unreadable(name, "filled in");
    }),
  );
}
