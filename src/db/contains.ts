import { type Column, ilike, type SQL } from "drizzle-orm";

/** Whatever its case; "%" and "_" are characters here, not patterns. */
export const contains = (column: Column, text: string): SQL => ilike(column, `%${text.replace(/[\\%_]/g, "\\$&")}%`);
