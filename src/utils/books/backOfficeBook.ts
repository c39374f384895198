/**
 * Books of the back office (catalog, customers, purchases ...): one document a business, as
 * `tolvenu_<area>_v1_<businessId>`. A demonstration business is kept in memory only and begins anew at each load.
 */
import { create } from "mutative";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { raiseEvent } from "../../shared/events.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { withoutHoles } from "../../shared/lists.ts";
import { type Book, type BookFate, defineBook } from "../documents/index.ts";

/** What records of a list lack that were stored before a field was added. */
type OlderRecords<State> = { [List in keyof State]?: State[List] extends readonly (infer T)[] ? Partial<T> : never };

export interface BackOfficeSpec<State extends object> extends BookFate<keyof State & string> {
  area: string;
  /** The window event on which open screens read again. */
  updatedEvent: string;
  /** What a business begins with: samples for a demonstration business, defaults for every other. */
  begin(businessId: string): State;
  older?: OlderRecords<State>;
  /** Top-level lists of records with an `id` that grow for years. */
  longLists?: readonly (keyof State & string)[];
  /** How many records are saved together, as in `BookSpec`. */
  rowLength?: number;
}

export interface BackOfficeBook<State extends object> extends Book<State> {
  /** Lets the demonstration businesses begin anew; a real one is never touched. */
  resetDemonstrations(): void;
}

export function defineBackOfficeBook<State extends object>(spec: BackOfficeSpec<State>): BackOfficeBook<State> {
  const prefix = `tolvenu_${spec.area}_v1_`;
  const stored = defineBook<State>({
    keyOf: (businessId) => `${prefix}${cleanBizId(businessId)}`,
    isKey: (key) => key.startsWith(prefix),
    blank: spec.begin,
    complete: (found, businessId) => completed(spec.begin(businessId), found),
    longLists: spec.longLists,
    rowLength: spec.rowLength,
  });

  stored.subscribe((businessId) => raiseEvent(spec.updatedEvent, { businessId }));

  const samples = new Map<string, State>();
  const listeners = new Set<(businessId: string, state: State) => void>();
  const readSample = (businessId: string): State => {
    const known = samples.get(businessId) ?? spec.begin(businessId);
    samples.set(businessId, known);
    return known;
  };
  const putSample = (businessId: string, state: State): State => {
    samples.set(businessId, state);
    for (const listener of listeners) listener(businessId, state);
    raiseEvent(spec.updatedEvent, { businessId });
    return state;
  };

  return {
    read: (businessId) => (isDemonstrationBusiness(businessId) ? readSample(businessId) : stored.read(businessId)),
    change: (businessId, recipe) => {
      if (!isDemonstrationBusiness(businessId)) return stored.change(businessId, recipe);
      const before = readSample(businessId);
      const after = create(before, (draft) => {
        recipe(draft as State);
      }) as State;
      return after === before ? before : putSample(businessId, after);
    },
    advance: (businessId, next) =>
      isDemonstrationBusiness(businessId) ? putSample(businessId, next) : stored.advance(businessId, next),
    replace: (businessId, state) =>
      isDemonstrationBusiness(businessId) ? putSample(businessId, state) : stored.replace(businessId, state),
    exists: (businessId) => (isDemonstrationBusiness(businessId) ? samples.has(businessId) : stored.exists(businessId)),
    subscribe: (listener) => {
      listeners.add(listener);
      const stop = stored.subscribe(listener);
      return () => {
        listeners.delete(listener);
        stop();
      };
    },
    resetDemonstrations: () => {
      for (const businessId of [...samples.keys()]) putSample(businessId, spec.begin(businessId));
    },
  };
}

/** Fields that a stored document lacks, or holds in another shape, are as in a new one. */
function completed<State extends object>(fresh: State, found: Record<string, unknown>): State {
  if (Array.isArray(fresh)) return withoutHoles(found) as State;
  const fields = Object.entries(fresh).map(([field, value]) => {
    const there = found[field];
    if (Array.isArray(value)) return [field, withoutHoles(there)];
    return [field, typeof there === typeof value && !Array.isArray(there) ? there : value];
  });
  return { ...found, ...Object.fromEntries(fields) } as State;
}
