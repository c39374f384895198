/**
 * How copies of the restaurant's books become one, on the page and in the server alike.
 *
 * Records carry the time of their last change and the later one wins; a deletion is a fact that travels; what grows
 * from many hands (a table's order, a khata, the payments of a booking, the plates in stock) is added up from parts,
 * each counted once. The server joins what devices push; a device takes the server's word for everything that it has
 * not changed itself since the server last accepted it.
 */
import { listOf } from "../../../shared/lists.ts";
import type { RestaurantMeta, RestaurantOmniState, RestaurantTableSlot } from "../types.ts";
import { freeEmptyTables } from "./emptyTables.ts";
import { settleKhata, settleTables, showKhata } from "./figures.ts";
import { categoryFields, counterNames, counters, recordLists } from "./listRules.ts";
import { isClosedIn, type JoinedBooks, joinList } from "./lists.ts";
import { joinClearings, joinDeletions, type NewMarks, own } from "./marks.ts";
import { joinMeta, metaFieldsOf } from "./meta.ts";
import { joinMirror, mirrors } from "./mirrors.ts";
import { keepChangedOrders, newTableBills, payOnce } from "./payOnce.ts";
import { withJoinedFields } from "./plainCopies.ts";
import { findById, isSame, withRecords } from "./records.ts";
import { joinSlots } from "./runningOrder.ts";
import { cookAsPaid, keepPaidPlates } from "./takenBack.ts";

export type { JoinedBooks } from "./lists.ts";
export { changesOfDocument, withJoinedFields } from "./plainCopies.ts";

type Arrived = Partial<RestaurantOmniState>;

export interface JoinOptions {
  /** On a device: the records changed here that the server has not accepted. Absent: the server joins. */
  unsent?: Record<string, string>;
  /** New records stand last, as they were stored; a device places them by their time. */
  keepsOrder?: boolean;
}

export function joinCopies(before: RestaurantOmniState, arrived: Arrived, options: JoinOptions = {}): JoinedBooks {
  const { unsent } = options;
  const stored = withJoinedFields(before);
  const joined: JoinedBooks = { state: { ...stored }, changed: [], corrected: [], leftAccounts: [] };

  const marks = joinMarks(joined, arrived);
  // Before a guest's unbilled plates take a ticket number of their own.
  joinCounters(joined, stored, arrived);
  const newBills = unsent ? [] : newTableBills(stored, arrived.bills);
  for (const list of recordLists) joinList(joined, list, arrived[list], marks, options);
  if (newBills.length > 0) payOnce(joined, stored, newBills);
  if (!unsent) {
    keepPaidPlates(joined, stored, arrived.kots);
    keepChangedOrders(joined, stored, arrived.kots);
    cookAsPaid(joined, arrived);
  }
  settleTables(joined, marks);
  if (!unsent) freeEmptyTables(joined);
  settleKhata(joined, marks);

  joinHeader(joined, arrived, unsent);
  joinCategories(joined, arrived, !!unsent);
  for (const name of mirrors) joinMirror(joined, name, arrived[name], marks, unsent);
  takeOtherFields(joined, arrived);
  return joined;
}

function joinMarks({ state, changed, corrected }: JoinedBooks, arrived: Arrived): NewMarks | undefined {
  const deletions = joinDeletions(state.deletedIds, arrived.deletedIds);
  if (deletions.changed.length > 0) state.deletedIds = deletions.marks;
  changed.push(...deletions.changed.map((id) => `deletedIds/${id}`));
  for (const [id, mark] of Object.entries(arrived.deletedIds ?? {})) {
    if (!isSame(own(state.deletedIds, id), mark)) corrected.push(`deletedIds/${id}`);
  }

  const clearedLists = joinClearings(state.clearedLists, arrived.clearedLists);
  const areListsCleared = !isSame(clearedLists, state.clearedLists ?? {});
  if (areListsCleared) {
    state.clearedLists = clearedLists;
    changed.push("clearedLists/");
  }
  return changed.length > 0 ? { ids: new Set(deletions.changed), areListsCleared } : undefined;
}

/**
 * Two windows of one device have changed the books at the same moment, and `joined` has every record of both. A table
 * or an account that both changed is joined as between two devices: by its tickets and its khata entries.
 */
export function joinWindows(
  joined: RestaurantOmniState,
  mine: Partial<RestaurantOmniState>,
  theirs: RestaurantOmniState,
): RestaurantOmniState {
  const changedByBoth = <Record extends { id: string }>(list: "tables" | "khataCustomers"): Record[] => {
    const known = new Set<unknown>([...listOf(mine[list]), ...listOf(theirs[list])]);
    return listOf<Record>(joined[list]).filter((record) => !known.has(record));
  };
  const state = { ...joined };
  const isClosed = isClosedIn(state);
  const tables = changedByBoth<RestaurantTableSlot>("tables").map((slot) =>
    joinSlots(findById(theirs.tables, slot.id) ?? slot, findById(mine.tables, slot.id) ?? slot, isClosed),
  );
  state.tables = withRecords(state.tables, tables);
  showKhata(state, new Set(changedByBoth("khataCustomers").map(({ id }) => id)));
  return state;
}

/** Numbers only grow, until a data reset starts them again; a copy from before the reset does not carry them on. */
function joinCounters({ state, changed }: JoinedBooks, stored: RestaurantOmniState, arrived: Arrived): void {
  for (const field of counterNames) {
    const { first, list } = counters[field];
    const ours = Number(stored[field]) || first;
    const theirs = Number(arrived[field]) || first;
    const clearedHere = own(stored.clearedLists, list) ?? "";
    const clearedThere = arrived.clearedLists ? (own(arrived.clearedLists, list) ?? "") : clearedHere;
    const next = clearedHere === clearedThere ? Math.max(ours, theirs) : clearedHere > clearedThere ? ours : theirs;
    if (next !== stored[field]) changed.push(`${field}/`);
    state[field] = next;
  }
}

function joinHeader(joined: JoinedBooks, arrived: Arrived, unsent?: Record<string, string>): void {
  const { state, changed, corrected } = joined;
  const stored = state.restaurantMeta;
  let meta = joinMeta(stored, arrived.restaurantMeta, unsent ? "stored" : "arrived");
  const { gallaClearedAtIso } = arrived.restaurantMeta ?? {};
  // Older pages have left clearings that a wrong clock had dated years ahead: the drawer would stay empty until then.
  if (gallaClearedAtIso && unsent && own(unsent, "restaurantMeta/gallaClearedAtIso") === undefined) {
    meta = { ...meta, gallaClearedAtIso };
  }
  const isAs = (other: RestaurantMeta | undefined) => (field: keyof RestaurantMeta) =>
    isSame(meta?.[field] ?? undefined, other?.[field] ?? undefined) &&
    (!other?.changedAt || other.changedAt[field] === meta?.changedAt?.[field]);
  const isAsArrived = isAs(arrived.restaurantMeta);
  // The server reads single fields, and may have read none with a time.
  const isAsStored = isAs({ changedAt: {}, ...stored });
  for (const field of metaFieldsOf(arrived.restaurantMeta)) {
    if (!isAsArrived(field)) corrected.push(`restaurantMeta/${field}`);
  }
  if (!meta || isSame(meta, stored)) return;
  for (const field of metaFieldsOf(meta)) if (!isAsStored(field)) changed.push(`restaurantMeta/${field}`);
  state.restaurantMeta = meta;
}

/** The category list is one decision of the shop: the later edit holds whole. */
function joinCategories(joined: JoinedBooks, arrived: Arrived, isDevice: boolean): void {
  if (!arrived.menuCategories && !arrived.customCategories) return;
  const { state, changed, corrected } = joined;
  const ours = state.categoriesChangedAt ?? "";
  const theirs = arrived.categoriesChangedAt ?? "";
  if (ours > theirs) {
    corrected.push("categories/");
    return;
  }
  const before = [state.menuCategories, state.customCategories, state.categoriesChangedAt] as const;
  const isUndecided = !ours && !theirs && isDevice;
  if (theirs > ours || arrived.menuCategories?.length || (arrived.menuCategories && !isDevice)) {
    state.menuCategories = arrived.menuCategories;
  }
  const custom = listOf<string>(arrived.customCategories ?? before[1]);
  state.customCategories = isUndecided ? [...new Set([...custom, ...listOf<string>(before[1])])] : custom;
  if (theirs) state.categoriesChangedAt = theirs;
  const after = [state.menuCategories, state.customCategories, state.categoriesChangedAt];
  if (!isSame(before, after)) changed.push("categories/");
}

const others = ["businessId", "restaurantMeta", "deletedIds", "clearedLists", "deviceSync", "__proto__"];
/** Of any field that is not among these the last word holds. */
export const joinedFields = new Set([...recordLists, ...mirrors, ...counterNames, ...categoryFields, ...others]);

function takeOtherFields({ state, changed }: JoinedBooks, arrived: Arrived): void {
  for (const [field, value] of Object.entries(arrived)) {
    if (joinedFields.has(field) || isSame(value, state[field as keyof RestaurantOmniState])) continue;
    Object.assign(state, { [field]: value });
    changed.push(`${field}/`);
  }
}
