/** What a member of the shop may see of its books and change in them, whatever the page in his hand sends. */

import { listOf } from "../../shared/lists.ts";
import { isAdminRoleCode, type StaffModuleKey } from "../../shared/staffModules.ts";
import { later, stampAfter } from "../../shared/stamps.ts";
import { dishPrice } from "../../utils/restaurantOmniEngine/lines.ts";
import { knowsMoreOfSale } from "../../utils/restaurantOmniEngine/merge/dishes.ts";
import { isBillEntry } from "../../utils/restaurantOmniEngine/merge/khata.ts";
import {
  cashModules,
  categoryFields,
  counterNames,
  counters,
  rulesOf,
} from "../../utils/restaurantOmniEngine/merge/listRules.ts";
import { isDeletedFrom, own } from "../../utils/restaurantOmniEngine/merge/marks.ts";
import { pinFields } from "../../utils/restaurantOmniEngine/merge/meta.ts";
import { findById, isSame, type Rec } from "../../utils/restaurantOmniEngine/merge/records.ts";
import { guardedLists, mayWrite } from "../../utils/restaurantOmniEngine/merge/rights.ts";
import type { DeletionMark } from "../../utils/restaurantOmniEngine/merge/types.ts";
import { allKeysOf, listsWith } from "../../utils/restaurantOmniEngine/merge/wire.ts";
import type {
  MenuDish,
  MirroredBook,
  MirroredPayment,
  OrderPart,
  RestaurantBill,
  RestaurantMeta,
  RestaurantOmniState,
  RestaurantTableSlot,
  TableOrderItem,
} from "../../utils/restaurantOmniEngine/types.ts";
import { seesPayroll } from "../accounts/guards.ts";
import type { Deed } from "../activity/staffActivity.ts";
import type { TenantContext } from "../http/route.ts";
import type { OpenBooks } from "./books/openBooks.ts";
import type { Books } from "./books/pieces.ts";
import { deletedBy } from "./books/touched.ts";
import type { Head } from "./books/types.ts";
import { deedsIn, signRecords } from "./signatures.ts";

type Changes = Partial<RestaurantOmniState>;

const isStaff = ({ userRole }: TenantContext): boolean => !isAdminRoleCode(userRole);

/** The owner's PIN is typed in where bills are corrected and the drawer is cleared. Nobody else's phone gets to know it. */
const needsPin = (member: TenantContext): boolean =>
  !isStaff(member) || cashModules.some((module) => member.allowedModules.includes(module));

/** Who has the counter's screens: nobody else uses up the numbers of its bills. */
export const makesBills = (member: TenantContext): boolean =>
  !isStaff(member) || mayWrite("bills/", member.allowedModules);

/** The drawer needs the payments of salaries, not whose they are. */
export function visibleTo(member: TenantContext, books: Changes): Changes {
  const state =
    books.restaurantMeta && !needsPin(member) ? { ...books, restaurantMeta: withoutPin(books.restaurantMeta) } : books;
  if (!state.staffPayrollState || seesPayroll(member)) return state;
  const payments = listOf<MirroredPayment>(state.staffPayrollState.payments).map(
    ({ id, amount, mode, paymentDate, createdAt }) => ({ id, amount, mode, paymentDate, createdAt }),
  );
  return { ...state, staffPayrollState: { payments } };
}

function withoutPin(meta: RestaurantMeta): RestaurantMeta {
  const shown = { ...meta };
  for (const field of pinFields) delete shown[field];
  return shown;
}

/** Beside the owner's own contacts, the evening's figures go to these. */
const reportAddresses = ["ownerEmail", "phone"] as const;

export interface Permitted {
  changes: Changes;
  /** What was not taken as it came; the sender has to hear how it stands. */
  refused: string[];
  /** What he may not write: it stays on his device until somebody signs in there who may. */
  notTaken: string[];
  /** For the shop's log, once the changes are stored. */
  deeds: Deed[];
}

/**
 * Only the owner clears test data. Staff approve no bill and make none disappear, set no PIN and no rule, and their
 * phones don't know better than the stored header what the shop is called, also not through a push.
 */
export function permittedFor(
  member: TenantContext,
  stored: RestaurantOmniState | undefined,
  sent: Changes,
  { isWholeDocument = false } = {},
): Permitted {
  const changes: Changes = { ...sent };
  if (member.userRole !== "OWNER" && sent.clearedLists) {
    changes.clearedLists = noLaterThan(stored?.clearedLists, sent.clearedLists);
  }
  const push: StaffPush = {
    stored,
    sent,
    changes,
    refused: [],
    notTaken: [],
    deeds: [],
    may: (...modules) => modules.some((module) => member.allowedModules.includes(module)),
  };
  if (member.userRole !== "OWNER") keepHeader(push, member);
  if (!isStaff(member)) return push;

  keepLists(push, member);
  // In a whole document, a dish that is missing was deleted.
  if (isWholeDocument && !push.may("MENU_CATEGORIES")) delete changes.menu;
  else if (!mayWrite("categories/", member.allowedModules)) keepMenu(push);
  keepNumbers(push);
  if (!push.may("POS_BILLING")) keepPrices(push);
  keepBills(push);
  keepDeleted(push, member);
  if (changes.staffPayrollState && !seesPayroll(member)) {
    changes.staffPayrollState = newPaymentsOf(changes.staffPayrollState, stored?.staffPayrollState);
  }
  push.refused.push(...signRecords(stored, changes, member));
  // Signed first, as what nobody may change any more is there as it was, and no deed.
  push.deeds = deedsIn(stored, changes);
  return push;
}

/** What has to be known of the books to judge a push: what it deletes, whose debts it changes, and the dishes on its tables. */
export function keysToJudge(member: TenantContext, sent: Changes, head: Head, books: OpenBooks): string[] {
  if (!isStaff(member)) return [];
  const lines = listOf<RestaurantTableSlot>(sent.tables).flatMap(linesOn);
  const entries = listOf<Rec | null>(sent.khataEntries);
  const known = entries.length > 0 ? listOf<Rec>(books.state.khataEntries) : [];
  const accounts = [...entries, ...known].map((entry) => `khataCustomers/${entry?.accountId}`);
  return [...deletedBy(sent as Books, head), ...lines.map((line) => `menu/${line?.dishId}`), ...accounts];
}

/** What a member of the staff has sent, and what is made of it. */
interface StaffPush extends Permitted {
  stored: RestaurantOmniState | undefined;
  sent: Changes;
  may(...modules: StaffModuleKey[]): boolean;
}

/**
 * Whoever bills takes plates off the stock, and switches off what has run out; the rest of a dish stays. Another one's phone
 * would take every dish off the menu by saying that all were sold, or that there are none. What a cashier has sold or switched
 * off on a shared device waits there for her.
 */
function keepMenu({ stored, sent, changes, refused, notTaken, may }: StaffPush): void {
  if (!sent.menu) return;
  const isSeller = may("POS_BILLING");
  const keptOf = (there: MenuDish, { isAvailable, updatedAt = "", ...dish }: MenuDish): MenuDish => {
    const isSwitched = typeof isAvailable === "boolean" && isAvailable !== there.isAvailable;
    // An older page dates the whole dish, and leaves this time as it has found it.
    const datedAt = updatedAt > (there.updatedAt ?? "") ? updatedAt : "";
    const availabilityChangedAt = later(dish.availabilityChangedAt, datedAt) ?? "";
    const isLater = availabilityChangedAt > (there.availabilityChangedAt ?? "");
    return isSwitched && isLater && isSeller ? { ...there, isAvailable, availabilityChangedAt } : there;
  };
  changes.menu = listOf<MenuDish>(sent.menu).flatMap((dish) => {
    const key = `menu/${dish?.id}`;
    const there = findById(stored?.menu, String(dish?.id));
    const kept = there && keptOf(there, dish);
    const stock = isSeller ? dish?.stock : there?.stock;
    if (there && !isSeller && knowsMoreOfSale(dish, there)) notTaken.push(key);
    if (!isSame(dish, kept && { ...kept, stock, stockQty: dish.stockQty })) refused.push(key);
    return kept ? [{ ...kept, ...(stock && { stock }) }] : [];
  });
}

/** Each list takes only what the sender's modules allow. */
function keepLists({ stored, sent, changes, refused, notTaken }: StaffPush, { allowedModules }: TenantContext): void {
  const isTheirs = (key: string) => mayWrite(key, allowedModules);
  const barred = guardedLists.filter((list) => !isTheirs(`${list}/`)) as (keyof Changes)[];
  const known = new Set(allKeysOf(Object.fromEntries(barred.map((list) => [list, stored?.[list]]))));
  for (const key of allKeysOf(Object.fromEntries(barred.map((list) => [list, sent[list]])))) {
    (known.has(key) ? refused : notTaken).push(key);
  }
  for (const list of barred) delete changes[list];
  if (isTheirs("categories/")) return;
  for (const field of categoryFields) delete changes[field];
}

/** More than any till prints while it is out of touch. */
const mostNumbersOfTill = 10_000;

/**
 * Each new record has taken one number, and a till's printed bills theirs before they are paid. After a leap every later
 * bill would have a number of sixteen digits, or the same one as the next.
 */
function keepNumbers({ stored, sent, changes, may }: StaffPush): void {
  const room = may("POS_BILLING") ? mostNumbersOfTill : 0;
  for (const field of counterNames) {
    const made = listOf(changes[counters[field].list]).length;
    const most = (Number(stored?.[field]) || Number.POSITIVE_INFINITY) + made + room;
    if (Number(sent[field]) > most) changes[field] = most;
  }
}

/**
 * A dish costs what the menu says, whatever a waiter's phone has sent. A lower price is the till's to give, such as
 * nothing for a replacement; where it has, the phone repeats it. So is what a printed bill takes off.
 */
function keepPrices({ stored, sent, changes, refused }: StaffPush): void {
  if (!sent.tables) return;
  const given = new Set(listOf<RestaurantTableSlot>(stored?.tables).flatMap(linesOn).map(priceKey));
  const asOnMenu = (line: TableOrderItem): TableOrderItem => {
    const dish = findById(stored?.menu, String(line?.dishId));
    const price = dish ? dishPrice(dish, line.portion) : 0;
    return !dish || line.unitPrice >= price || given.has(priceKey(line)) ? line : { ...line, unitPrice: price };
  };
  const priced = (lines: unknown) => listOf<TableOrderItem>(lines).map(asOnMenu);
  changes.tables = listOf<RestaurantTableSlot>(sent.tables).map(({ printedTerms: _, ...slot }) => {
    if (linesOn(slot).every((line) => asOnMenu(line) === line)) return slot;
    refused.push(`tables/${slot.id}`);
    return {
      ...slot,
      activeItems: priced(slot.activeItems),
      ...(slot.heldDraftItems && { heldDraftItems: priced(slot.heldDraftItems) }),
      ...(slot.orderParts && {
        orderParts: listOf<OrderPart>(slot.orderParts).map((part) => ({ ...part, lines: priced(part.lines) })),
      }),
    };
  });
}

const priceKey = (line: TableOrderItem): string => `${line?.dishId} ${line?.portion} ${line?.unitPrice}`;

const linesOn = (slot: RestaurantTableSlot | null): TableOrderItem[] => [
  ...listOf<TableOrderItem>(slot?.activeItems),
  ...listOf<TableOrderItem>(slot?.heldDraftItems),
  ...listOf<OrderPart>(slot?.orderParts).flatMap((part) => listOf<TableOrderItem>(part?.lines)),
];

/**
 * The shop's header is the owner's: his partners change what concerns the work, and staff begin the day. They empty the
 * drawer with a clearance, which names them, and not by its mark alone.
 */
function keepHeader({ stored, sent, changes, refused }: StaffPush, member: TenantContext): void {
  if (!sent.restaurantMeta) return;
  const isCleared = () => listOf<Rec>(sent.gallaClearances).some(({ id }) => !findById(stored?.gallaClearances, id));
  const isPermitted = (field: string) =>
    isStaff(member)
      ? mayWrite(`restaurantMeta/${field}`, member.allowedModules) && (field !== "gallaClearedAtIso" || isCleared())
      : !reportAddresses.some((address) => address === field);
  const fields = Object.entries(sent.restaurantMeta);
  changes.restaurantMeta = Object.fromEntries(fields.filter(([field]) => isPermitted(field))) as RestaurantMeta;
  for (const [field] of fields) if (!isPermitted(field)) refused.push(`restaurantMeta/${field}`);
}

function keepBills({ stored, changes, refused }: StaffPush): void {
  if (!changes.bills) return;
  const needsApproval = !!stored?.restaurantMeta?.requireAdminApprovalForStaffBills;
  changes.bills = listOf<RestaurantBill>(changes.bills).map((bill) => {
    const there = findById(stored?.bills, String(bill?.id));
    const permitted = permittedBill(bill, there, needsApproval);
    if (permitted !== bill) refused.push(`bills/${bill.id}`);
    return permitted;
  });
}

/**
 * A deletion that is not his may still be somebody's: after a restore, or on a shared device, he is the first to tell of
 * it. So nothing is written against it, and it waits for whoever may.
 */
function keepDeleted(
  { stored, sent, changes, refused, notTaken, may }: StaffPush,
  { allowedModules }: TenantContext,
): void {
  const isTheirs = (list: string): boolean => {
    if (rulesOf(list)?.isKept) return false;
    return list === "menu" ? may("MENU_CATEGORIES") : mayWrite(`${list}/`, allowedModules);
  };
  if (!stored || !sent.deletedIds) return;
  const marks = Object.entries(sent.deletedIds).flatMap(([id, mark]): [string, DeletionMark][] => {
    const lists = listsWith(stored, id).filter((list) => isDeletedFrom(sent, list.split(".")[0]!, id));
    if (!mark?.deleted) return [[id, mark]];
    if (lists.length > 0 && lists.every(isTheirs)) return [[id, { ...mark, isUnheardOf: undefined }]];
    if (lists.length > 0) {
      notTaken.push(`deletedIds/${id}`);
      return [];
    }
    // Made and deleted out of touch, or since the backup: it may still arrive from another till.
    if (!may(...cashModules)) return [];
    refused.push(`deletedIds/${id}`);
    const known = own(stored.deletedIds, id);
    if (isForeseeable(id) && !known?.deleted) return [[id, { at: stampAfter(mark.at, mark.at), deleted: false }]];
    // Said twice, it is still the first deletion that knows whether the record was ever here.
    return [[id, { ...(known?.deleted ? known : { ...mark, isUnheardOf: true }), at: mark.at }]];
  });
  changes.deletedIds = Object.fromEntries(marks);
}

/**
 * The ids of a diner's account, of a bill's debt and of a party's sale are known before they come, and nobody deletes them
 * ahead: one with a space in it follows from another record's. Those of other records hold the moment when they were made,
 * and that of a name may be all digits, too.
 */
const isForeseeable = (id: string): boolean => isBillEntry(id) || id.includes(" ") || !/[_-]\d{13}([_-]|$)/.test(id);

const noLaterThan = (stored: Record<string, string> = {}, sent: Record<string, string>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(sent).flatMap(([list, at]) => {
      const known = own(stored, list);
      return known ? [[list, [at, known].sort()[0]!]] : [];
    }),
  );

function permittedBill(
  sent: RestaurantBill,
  there: RestaurantBill | undefined,
  needsApproval: boolean,
): RestaurantBill {
  // One with this time stands in no total any more, as if it had been deleted.
  const bill = sent.deletedAt === there?.deletedAt ? sent : { ...sent, deletedAt: there?.deletedAt };
  const status = bill.approvalStatus ?? "APPROVED";
  if (!there) {
    if (!needsApproval || status !== "APPROVED") return bill;
    const { approvedBy: _, approvedAt: __, ...pending } = bill;
    return { ...pending, approvalStatus: "PENDING_APPROVAL", udhaarApplied: false };
  }
  const storedStatus = there.approvalStatus ?? "APPROVED";
  if (status === storedStatus || status === "REJECTED") return bill;
  const { approvalStatus, approvedBy, approvedAt, rejectedReason, udhaarApplied } = there;
  return { ...bill, approvalStatus, approvedBy, approvedAt, rejectedReason, udhaarApplied };
}

/** He sees payments without names; what he sends of known ones would take the names away. */
function newPaymentsOf(sent: MirroredBook, stored: MirroredBook | undefined): MirroredBook {
  const payments = listOf<MirroredPayment>(sent.payments);
  return { payments: payments.filter((payment) => !findById(stored?.payments, payment.id)) };
}

/** Whether two members get the same answer; part of the answer's tag. */
export const viewOf = (member: TenantContext): string =>
  seesPayroll(member) ? "full" : needsPin(member) ? "staff" : "floor";
