/** What a member of the shop may see of its books and change in them, whatever the page in his hand sends. */

import { listOf } from "../../shared/lists.ts";
import { isAdminRoleCode, type StaffModuleKey } from "../../shared/staffModules.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { dishPrice } from "../../utils/restaurantOmniEngine/lines.ts";
import { isBillEntry } from "../../utils/restaurantOmniEngine/merge/khata.ts";
import { isRecordList, mirrors } from "../../utils/restaurantOmniEngine/merge/mirrors.ts";
import { findById, isSame, type Rec } from "../../utils/restaurantOmniEngine/merge/records.ts";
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
import type { TenantContext } from "../http/route.ts";
import type { Books } from "./books/pieces.ts";
import { deletedBy } from "./books/touched.ts";
import type { Head } from "./books/types.ts";

type Changes = Partial<RestaurantOmniState>;

const isStaff = ({ userRole }: TenantContext): boolean => !isAdminRoleCode(userRole);

/** The drawer needs the payments of salaries, not whose they are. */
export function visibleTo(member: TenantContext, state: Changes): Changes {
  if (!state.staffPayrollState || seesPayroll(member)) return state;
  const payments = listOf<MirroredPayment>(state.staffPayrollState.payments).map(
    ({ id, amount, mode, paymentDate, createdAt }) => ({ id, amount, mode, paymentDate, createdAt }),
  );
  return { ...state, staffPayrollState: { payments } };
}

/** What staff's own work changes in the header: the day was begun. */
const staffMarks = new Set<string>(["dayStartCutoffIso", "dayStartCutoffDateKey", "changedAt"]);
const adminsOnly = /^(requireAdminApproval|adminSecurityPin)/;

/** Bills are voided, tickets closed and tables freed; no page deletes them for its staff. */
const neverDeleted = new Set(["bills", "kots", "tables", "whatsappOrders"]);
const counters = [
  ["nextKotNumber", "kots"],
  ["nextBillNumber", "bills"],
  ["nextEventNumber", "eventOrders"],
] as const;

const khataModules: StaffModuleKey[] = ["POS_BILLING", "CUSTOMERS_KHATA", "PAYMENTS_EXPENSES"];

/** What went into the drawer and out of it, beside the bills. */
const cashBooks = [
  ...(["kitchenExpenses", "gallaMoneyInEntries", "gallaClearances"] as const),
  ...(["eventOrders", "lateChanges", "otherMoney"] as const),
] as const;
/** Whose screens book it. Who has none of them, such as a waiter or a cook, takes nothing out of these books. */
const cashModules: StaffModuleKey[] = [
  "DASHBOARD",
  "POS_BILLING",
  "CUSTOMERS_KHATA",
  "PAYMENTS_EXPENSES",
  "RAW_MATERIALS",
  "REPORTS_CLOSING",
];

export interface Permitted {
  changes: Changes;
  /** What was not taken as it came; the sender has to hear how it stands. */
  refused: string[];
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
  if (!isStaff(member)) return { changes, refused: [] };

  const push: StaffPush = {
    stored,
    sent,
    changes,
    refused: [],
    may: (...modules) => modules.some((module) => member.allowedModules.includes(module)),
  };
  // In a whole document, a dish that is missing was deleted.
  if (isWholeDocument && !push.may("MENU_CATEGORIES")) delete changes.menu;
  else if (!push.may("MENU_CATEGORIES", "INVENTORY_STOCK")) keepMenu(push);
  if (!push.may(...khataModules)) keepKhata(push);
  if (!push.may(...cashModules)) keepCashBooks(push);
  if (!push.may("POS_BILLING")) {
    keepNumbers(push);
    keepPrices(push);
  }
  keepHeader(push);
  keepBills(push);
  keepDeleted(push);
  if (sent.staffPayrollState && !seesPayroll(member)) {
    changes.staffPayrollState = newPaymentsOf(sent.staffPayrollState, stored?.staffPayrollState);
  }
  return { changes, refused: push.refused };
}

/** What has to be known of the books to judge a push: whatever it deletes, and the dishes that it puts on tables. */
export function keysToJudge(member: TenantContext, sent: Changes, head: Head): string[] {
  if (!isStaff(member)) return [];
  const lines = listOf<RestaurantTableSlot>(sent.tables).flatMap(linesOn);
  return [...deletedBy(sent as Books, head), ...lines.map((line) => `menu/${line?.dishId}`)];
}

/** What a member of the staff has sent, and what is made of it. */
interface StaffPush extends Permitted {
  stored: RestaurantOmniState | undefined;
  sent: Changes;
  may(...modules: StaffModuleKey[]): boolean;
}

/** What he sells is taken off the stock; everything else about a dish stays as it is. */
function keepMenu({ stored, sent, changes, refused }: StaffPush): void {
  if (!sent.menu) return;
  changes.menu = listOf<MenuDish>(sent.menu).flatMap((dish) => {
    const there = findById(stored?.menu, String(dish?.id));
    if (!isSame(dish, there && { ...there, stock: dish.stock, stockQty: dish.stockQty }))
      refused.push(`menu/${dish?.id}`);
    return there ? [{ ...there, ...(dish.stock && { stock: dish.stock }) }] : [];
  });
}

function keepKhata({ stored, sent, changes, refused }: StaffPush): void {
  for (const list of ["khataCustomers", "khataEntries"] as const) {
    const isNew = (record: Rec | null) => {
      const isKnown = !!record && !!findById(stored?.[list] as Rec[] | undefined, String(record.id));
      // A bill's own entry follows from the bill, whoever sends it.
      const isAllowed = !!record && !isKnown && (list === "khataCustomers" || isBillEntry(String(record.id)));
      if (record && !isAllowed) refused.push(`${list}/${record.id}`);
      return isAllowed;
    };
    if (sent[list]) Object.assign(changes, { [list]: listOf<Rec | null>(sent[list]).filter(isNew) });
  }
}

/** A new record is taken: on a shared device it may be the cashier's, from before the internet was back. */
function keepCashBooks({ stored, sent, changes, refused }: StaffPush): void {
  const asStored = (name: string, value: unknown, known: unknown): unknown => {
    if (!isRecordList(value)) return known ?? value;
    return value.map((record) => {
      const there = findById(listOf<Rec>(known), record.id);
      if (there && !isSame(there, record)) refused.push(`${name}/${record.id}`);
      return there ?? record;
    });
  };
  for (const list of cashBooks) {
    if (sent[list]) Object.assign(changes, { [list]: asStored(list, sent[list], stored?.[list]) });
  }
  if (!sent.rawMaterialState) return;
  const known = stored?.rawMaterialState ?? {};
  changes.rawMaterialState = Object.fromEntries(
    Object.entries(sent.rawMaterialState).map(([field, value]) => [
      field,
      asStored(`rawMaterialState.${field}`, value, known[field]),
    ]),
  );
}

/** Each new record has taken one number; a leap would leave every later bill with a number of sixteen digits. */
function keepNumbers({ stored, sent, changes }: StaffPush): void {
  for (const [field, list] of counters) {
    const most = (Number(stored?.[field]) || Number.POSITIVE_INFINITY) + listOf(sent[list]).length;
    if (Number(sent[field]) > most) changes[field] = most;
  }
}

/**
 * A dish costs what the menu says, whatever a waiter's phone has sent. A lower price is the till's to give, such as
 * nothing for a replacement; where it has, the phone repeats it.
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
  changes.tables = listOf<RestaurantTableSlot>(sent.tables).map((slot) => {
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

function keepHeader({ stored, sent, changes, refused, may }: StaffPush): void {
  if (!sent.restaurantMeta) return;
  const there: RestaurantMeta = stored?.restaurantMeta ?? {};
  const isPermitted = (field: string) => {
    if (field === "gallaClearedAtIso") return may(...cashModules);
    return staffMarks.has(field) || (!adminsOnly.test(field) && there[field as keyof RestaurantMeta] === undefined);
  };
  const fields = Object.entries(sent.restaurantMeta);
  changes.restaurantMeta = Object.fromEntries(fields.filter(([field]) => isPermitted(field))) as RestaurantMeta;
  for (const [field] of fields) if (!isPermitted(field)) refused.push(`restaurantMeta/${field}`);
}

function keepBills({ stored, sent, changes, refused, may }: StaffPush): void {
  if (!sent.bills) return;
  const needsApproval = !!stored?.restaurantMeta?.requireAdminApprovalForStaffBills;
  changes.bills = listOf<RestaurantBill>(sent.bills).map((bill) => {
    const there = findById(stored?.bills, String(bill?.id));
    // Amounts and voids are the cashier's; a waiter at most brings a new bill.
    const permitted = there && !may("POS_BILLING") ? there : permittedBill(bill, there, needsApproval);
    if (permitted !== bill) refused.push(`bills/${bill.id}`);
    return permitted;
  });
}

function keepDeleted({ stored, sent, changes, refused, may }: StaffPush): void {
  const isTheirs = (list: string): boolean => {
    if (neverDeleted.has(list)) return false;
    if (list === "menu") return may("MENU_CATEGORIES");
    if (list === "khataCustomers" || list === "khataEntries") return may(...khataModules);
    const isCashBook = cashBooks.some((book) => book === list) || list.includes(".");
    return !isCashBook || may(...cashModules);
  };
  for (const [id, mark] of Object.entries(sent.deletedIds ?? {})) {
    const kept = mark?.deleted ? listsWith(stored, id).filter((list) => !isTheirs(list)) : [];
    if (kept.length === 0) continue;
    changes.deletedIds = { ...changes.deletedIds, [id]: { at: stampAfter(mark.at, mark.at), deleted: false } };
    refused.push(`deletedIds/${id}`, ...kept.map((list) => `${list}/${id}`));
  }
}

/** The lists that hold a record of this id; those of the copied books are called "rawMaterialState.payments". */
function listsWith(stored: RestaurantOmniState | undefined, id: string): string[] {
  const holds = ([, value]: [string, unknown]) => Array.isArray(value) && findById(value as Rec[], id) !== undefined;
  const copied = mirrors.flatMap((name) =>
    Object.entries(stored?.[name] ?? {}).map(([field, value]): [string, unknown] => [`${name}.${field}`, value]),
  );
  return [...Object.entries(stored ?? {}), ...copied].filter(holds).map(([list]) => list);
}

const noLaterThan = (stored: Record<string, string> = {}, sent: Record<string, string>): Record<string, string> =>
  Object.fromEntries(
    Object.entries(sent).flatMap(([list, at]) => {
      const known = Object.hasOwn(stored, list) ? stored[list] : undefined;
      return known ? [[list, [at, known].sort()[0]!]] : [];
    }),
  );

function permittedBill(
  bill: RestaurantBill,
  there: RestaurantBill | undefined,
  needsApproval: boolean,
): RestaurantBill {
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
export const viewOf = (member: TenantContext): string => (seesPayroll(member) ? "full" : "staff");
