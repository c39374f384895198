/** What a counter remembers of an order beside the books: whether it stood open, and the discount typed for it. */
import { readJson, writeJson } from "../documents/index.ts";
import { safeStorage } from "../safeStorage.ts";
import type { RestaurantTableSlot } from "./types.ts";

/** By table. The next order at the same table begins without any. */
type TypedFor = Readonly<Record<string, { order: string; adjustments: object }>>;

const typedKeyOf = (businessId: string): string => `zr_pos_table_adjustments_${businessId}`;
const openKeyOf = (businessId: string): string => `zr_pos_selected_table_${businessId}`;
/** What a till had typed before the bill was printed is on the bill, or was given up. */
const orderOf = ({ freedAt = "", printedTerms }: RestaurantTableSlot): string =>
  printedTerms ? `${freedAt} ${printedTerms.at}` : freedAt;

let last: { text: string | null; typed: TypedFor } = { text: null, typed: {} };

/** The same until something is typed, as the bill asks with every tap; maybe in another window. */
function typedIn(businessId: string): TypedFor {
  const key = typedKeyOf(businessId);
  const text = safeStorage.getItem(key);
  if (last.text !== text) last = { text, typed: readJson<TypedFor>(key, {}) };
  return last.typed;
}

/** They outlive a look at another table and a restart: the guest may hold a printed bill that names the discount. */
export function typedFor<Adjustments extends object>(
  businessId: string,
  slot: RestaurantTableSlot,
): Adjustments | undefined {
  const known = typedIn(businessId)[slot.id];
  return known?.order === orderOf(slot) ? (known.adjustments as Adjustments) : undefined;
}

export function keepTyped(businessId: string, slot: RestaurantTableSlot, adjustments: object | undefined): void {
  const { [slot.id]: _, ...others } = typedIn(businessId);
  const order = orderOf(slot);
  writeJson(typedKeyOf(businessId), adjustments ? { ...others, [slot.id]: { order, adjustments } } : others);
}

export const openTableOf = (businessId: string): string | null => safeStorage.getItem(openKeyOf(businessId));

export const rememberTable = (businessId: string, tableId: string): void =>
  safeStorage.setItem(openKeyOf(businessId), tableId);

/** An order that goes on at another place takes all of it along, whichever screen is open. */
export function takeAlong(businessId: string, from: RestaurantTableSlot, to: RestaurantTableSlot): void {
  const adjustments = typedFor(businessId, from);
  if (adjustments) {
    keepTyped(businessId, from, undefined);
    keepTyped(businessId, to, adjustments);
  }
  if (openTableOf(businessId) === from.id) rememberTable(businessId, to.id);
}
