/** What a screen hands over, made fit for the books: no blank texts, no amounts below nothing, and no more fields than are meant. */
import { roundRupee } from "./money.ts";

export const trimmed = (text: string | undefined | null): string | undefined => text?.trim() || undefined;

export const positive = (value: unknown): number => Math.max(0, Number(value) || 0);
export const wholeRupees = (value: unknown): number => Math.max(0, roundRupee(Number(value) || 0));

/** No field stands there with nothing in it. */
export const withoutBlanks = <T extends object>(record: T): T =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as T;

/** These fields of a record, where it has them. */
export const only =
  <Field extends string>(...fields: Field[]) =>
  <T extends { [F in Field]?: unknown }>(record: T): Pick<T, Field> =>
    withoutBlanks(Object.fromEntries(fields.map((field) => [field, record[field]])) as Pick<T, Field>);
