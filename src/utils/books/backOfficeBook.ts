/**
 * Books of the back office (catalog, customers, purchases ...): one document a business, as
 * `tolvenu_<area>_v1_<businessId>`. A demonstration business is kept in memory only and begins anew at each load.
 */
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { raiseEvent } from "../../shared/events.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { withoutHoles } from "../../shared/lists.ts";
import { type Book, type BookFate, type BookSpec, defineBook } from "../documents/index.ts";
import { withOlder } from "./older.ts";

/** What records of a list lack that were stored before a field was added. */
type OlderRecords<State> = { [List in keyof State]?: State[List] extends readonly (infer T)[] ? Partial<T> : never };

export interface BackOfficeSpec<State extends object> extends BookFate<keyof State & string> {
  area: string;
  /** The window event on which open screens read again. */
  updatedEvent: string;
  /** What a business begins with: samples for a demonstration business, defaults for every other. */
  begin(businessId: string): State;
  older?: OlderRecords<State>;
  /** Numbers that add up what happened, as in `BookSpec`. */
  totals?: BookSpec<State>["totals"];
  /** How many records are saved together, as in `BookSpec`. */
  rowLength?: number;
}

export interface BackOfficeBook<State extends object> extends Book<State> {
  /** Lets the demonstration businesses begin anew; a real one is never touched. */
  resetDemonstrations(): void;
}

export function defineBackOfficeBook<State extends object>(spec: BackOfficeSpec<State>): BackOfficeBook<State> {
  const { area, updatedEvent, begin, older, ...rest } = spec;
  const prefix = `tolvenu_${area}_v1_`;
  const samples = new Set<string>();
  const book = defineBook<State>({
    ...rest,
    keyOf: (businessId) => `${prefix}${cleanBizId(businessId)}`,
    isKey: (key) => key.startsWith(prefix),
    blank: (businessId) => {
      if (isDemonstrationBusiness(businessId)) samples.add(businessId);
      return begin(businessId);
    },
    complete: (found, businessId) => completed(begin(businessId), found, older),
    isSample: isDemonstrationBusiness,
  });
  book.subscribe((businessId) => raiseEvent(updatedEvent, { businessId }));
  return Object.assign(book, {
    resetDemonstrations: () => {
      for (const businessId of samples) book.advance(businessId, begin(businessId));
    },
  });
}

/** Fields that a stored document lacks, or holds in another shape, are as in a new one. */
function completed<State extends object>(
  fresh: State,
  found: Record<string, unknown>,
  older: OlderRecords<State> = {},
): State {
  if (Array.isArray(fresh)) return withoutHoles(found) as State;
  const fields = Object.entries(fresh).map(([field, value]) => {
    const there = found[field];
    if (Array.isArray(value)) return [field, withOlder(withoutHoles<object>(there), older[field as keyof State])];
    return [field, typeof there === typeof value && !Array.isArray(there) ? there : value];
  });
  return { ...found, ...Object.fromEntries(fields) } as State;
}
