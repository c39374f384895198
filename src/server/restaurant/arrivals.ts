/**
 * What a device sends, looked at once before it meets the books. A record that would break whoever reads it is named and
 * stays where it came from; and nothing counts from a day that has not come, or it would decide until then.
 */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { isMap } from "../../utils/documents/records.ts";
import { type CashList, cashLists, movesCash } from "../../utils/restaurantOmniEngine/merge/drawerCash.ts";
import type { Rec } from "../../utils/restaurantOmniEngine/merge/records.ts";
import type { Books } from "./books/pieces.ts";

export interface Arrival {
  state: Books;
  /** Keys of the records that can't be used. */
  unusable: string[];
  /** Keys of what had a time to come. */
  redated: string[];
}

export function lookThrough(sent: Books): Arrival {
  const arrival: Arrival = { state: {}, unusable: [], redated: [] };
  const fields = Object.entries(sent).filter(([name, value]) => !maps.has(name) || isMap(value));
  arrival.state = Object.fromEntries(
    fields.map(([name, value]) => [name, Array.isArray(value) ? usableIn(name, value, arrival) : value]),
  );
  redateMarks(arrival);
  return arrival;
}

const dayMs = 24 * 60 * 60 * 1000;
/** Clocks are wrong by hours. Whoever is further ahead is taken to mean now. */
const isAhead = (time: unknown): boolean => typeof time === "string" && time > new Date(nowMs() + dayMs).toISOString();
/** Of two changes the later one holds. After such a time there is no later one, and nobody could change the record again. */
const isLastEver = (time: unknown): boolean =>
  typeof time === "string" &&
  time > nowIso() &&
  (time > new Date(nowMs() + 36_500 * dayMs).toISOString() || stampAfter("", time) <= time);

function redateMarks({ state, redated }: Arrival): void {
  for (const field of ["gallaClearedAtIso", "dayStartCutoffIso"] as const) {
    if (!isAhead(state.restaurantMeta?.[field])) continue;
    state.restaurantMeta = { ...state.restaurantMeta, [field]: nowIso() };
    redated.push(`restaurantMeta/${field}`);
  }
  const cleared = Object.entries(state.clearedLists ?? {});
  if (cleared.some(([, at]) => isAhead(at))) {
    state.clearedLists = Object.fromEntries(cleared.map(([list, at]) => [list, isAhead(at) ? nowIso() : at]));
  }
  for (const [id, mark] of Object.entries(state.deletedIds ?? {})) {
    if (!isLastEver(mark?.at)) continue;
    state.deletedIds = { ...state.deletedIds, [id]: { ...mark, at: nowIso() } };
    redated.push(`deletedIds/${id}`);
  }
}

const maps = new Set(["deletedIds", "clearedLists", "restaurantMeta", "rawMaterialState", "staffPayrollState"]);

function usableIn(list: string, values: unknown[], { unusable, redated }: Arrival): unknown[] {
  const fits: Fits = (record) => isDated(record) && (forms[list]?.(record) ?? true);
  return values.flatMap((value): unknown[] => {
    // The names of categories.
    if (typeof value === "string") return [value];
    if (typeof value !== "object" || value === null) return [];
    const record = (list === "tables" ? withoutHoles(value) : value) as Rec;
    const key = `${list}/${record.id}`;
    if (!fits(record)) {
      unusable.push(key);
      return [];
    }
    const ofDrawer = isOfDrawer(list, record) ? times : [];
    const ahead = Object.keys(record).filter(
      (field) =>
        (ofDrawer.includes(field) && isAhead(record[field])) || (/At$/.test(field) && isLastEver(record[field])),
    );
    if (ahead.length === 0) return [record];
    redated.push(key);
    return [{ ...record, ...Object.fromEntries(ahead.map((field) => [field, nowIso()])) }];
  });
}

const times = ["createdAt", "dateIso", "at", "countsFrom"];

/** The drawer is cleared up to the latest of them. A voucher's cost alone may be dated ahead. */
const isOfDrawer = (list: string, record: Rec): boolean =>
  cashLists.includes(list as CashList) && (list !== "otherMoney" || movesCash(list, record));

/** An order has lists inside its lists. */
function withoutHoles(value: unknown): unknown {
  if (Array.isArray(value)) return value.filter((each) => each !== null).map(withoutHoles);
  if (!isMap(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, withoutHoles(inner)]));
}

type Fits = (value: unknown) => boolean;

const isText: Fits = (value) => typeof value === "string";
const isTextIfSent: Fits = (value) => value === undefined || isText(value);
const isTime: Fits = (value) => !value || (Number.isFinite(Date.parse(String(value))) && !isLastEver(value));
const maybe =
  (fits: Fits): Fits =>
  (value) =>
    value === undefined || value === null || fits(value);
const listWith = (fits: Fits): Fits => maybe((value) => Array.isArray(value) && value.every(fits));
const mapWith =
  (fields: Readonly<Record<string, Fits>> = {}): Fits =>
  (value) =>
    isMap(value) && Object.entries(fields).every(([name, fits]) => fits(value[name]));

const text = maybe(isText);
/** Every screen that lists a record asks for its day. */
const isDated = mapWith({ createdAt: text, updatedAt: text, dateIso: text, at: text, of: text });
const keys = listWith(isText);
const lines = listWith(mapWith({ portion: text }));
const plates = listWith(mapWith({ lines: (value) => Array.isArray(value) && lines(value) }));

/** Whatever joining, drawer, closing and the others' screens go into. Other sums and names are read with care, and may be anything. */
const forms: Readonly<Record<string, Fits>> = {
  kots: mapWith({ items: lines, changes: lines }),
  tables: mapWith({
    label: isTextIfSent,
    code: isTextIfSent,
    activeItems: lines,
    heldDraftItems: lines,
    orderParts: listWith(mapWith({ lines, from: plates })),
    printedParts: keys,
  }),
  bills: mapWith({ billNumber: text, tableLabel: text, paymentMode: text, items: lines, takes: plates }),
  menu: mapWith({
    name: isTextIfSent,
    category: text,
    foodIcon: text,
    stock: maybe(mapWith({ countedAt: isTime, sold: mapWith() })),
  }),
  gallaClearances: mapWith({ clearedAt: isTime, counted: keys, awaited: keys, left: keys }),
  eventOrders: mapWith({
    bookingNumber: text,
    servingTime: text,
    venueAddress: text,
    menuItems: listWith(mapWith()),
    payments: listWith(mapWith({ receiptNumber: text })),
  }),
  lateChanges: mapWith({ was: mapWith(), is: mapWith() }),
};
