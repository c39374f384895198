/**
 * Long texts between two threads. A text is copied on its way while its sender serves nobody; bytes are handed over. No
 * table holds bytes of its own, so that whatever comes as bytes is a text.
 */
import { type Results, types } from "@electric-sql/pglite";

const shortest = 100_000;

export const isLongText = (value: unknown): value is string => typeof value === "string" && value.length > shortest;

export const asBytes = (value: unknown): unknown => (isLongText(value) ? new TextEncoder().encode(value) : value);

export const asText = (value: unknown): unknown =>
  value instanceof Uint8Array ? new TextDecoder().decode(value) : value;

/** What has to be named to be handed over. */
export const bytesIn = (values: readonly unknown[]): ArrayBuffer[] =>
  values.flatMap((value) => (value instanceof Uint8Array ? [value.buffer as ArrayBuffer] : []));

type Row = Record<string | number, unknown>;

/** Where JSON stands in the rows of a result. */
export function* jsonIn({ fields, rows }: Results<unknown>): Generator<[row: Row, place: string | number]> {
  for (const [at, { name, dataTypeID }] of fields.entries()) {
    if (dataTypeID !== types.JSON && dataTypeID !== types.JSONB) continue;
    for (const row of rows as Row[]) yield [row, Array.isArray(row) ? at : name];
  }
}
