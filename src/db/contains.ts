import { type Column, ilike, type SQL, sql } from "drizzle-orm";
import { last10 } from "../shared/phones.ts";

/** Whatever its case; "%" and "_" are characters here, not patterns. */
export const contains = (column: Column, text: string): SQL => ilike(column, `%${text.replace(/[\\%_]/g, "\\$&")}%`);

/** A number as it is said on the telephone, "098260 12345", however it was written down; nothing for other texts. */
export function containsPhone(column: Column, text: string): SQL | undefined {
  const digits = /^[\d\s()+-]+$/.test(text) ? last10(text).replace(/^0+/, "") : "";
  return digits.length < 4 ? undefined : sql`regexp_replace(${column}, '\\D', '', 'g') like ${`%${digits}%`}`;
}
