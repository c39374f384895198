/**
 * Lists of the back office that stand as a JSON array of their own, as `<prefix><businessId>`: stock movements, money
 * movements, events. New records go to the end, and a list of years costs no more to add to than a new one.
 */
import { raiseEvent } from "../../shared/events.ts";
import { append, withoutHoles } from "../../shared/lists.ts";
import { type Book, type BookFate, defineBook } from "../documents/index.ts";
import { withOlder } from "./older.ts";

export type RecordList<T extends object> = Book<readonly T[]>;

export interface RecordListSpec<T extends object> extends BookFate<never> {
  /** The storage key up to the business id. */
  prefix: string;
  /** The window event on which open screens read again. */
  updatedEvent?: string;
  /** What a business without a stored list reads. */
  begin?(businessId: string): readonly T[];
  /** What records lack that were stored before a field was added. */
  older?: Partial<T>;
  /** Numbers that add up what happened, as in `BookSpec`. */
  totals?: readonly (keyof T & string)[];
  /** How many records are saved together, as in `BookSpec`. */
  rowLength?: number;
}

export function defineRecordList<T extends object>(spec: RecordListSpec<T>): RecordList<T> {
  const { prefix, updatedEvent, begin = () => [], older, ...rest } = spec;
  const list = defineBook<readonly T[]>({
    ...rest,
    keyOf: (businessId) => `${prefix}${businessId}`,
    isKey: (key) => key.startsWith(prefix),
    blank: begin,
    complete: (found) => {
      if (!Array.isArray(found)) throw new TypeError("not a list");
      return withOlder(withoutHoles<T>(found), older);
    },
  });
  if (updatedEvent) list.subscribe((businessId) => raiseEvent(updatedEvent, { businessId }));
  return list;
}

export function addTo<T extends object>(list: RecordList<T>, businessId: string, records: readonly T[]): void {
  if (records.length > 0) list.advance(businessId, append(list.read(businessId), records));
}
