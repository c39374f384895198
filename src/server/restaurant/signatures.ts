/** Whose name stands at what staff book and change, and what the shop's log hears of money that they have changed. */
import { payModeOf } from "../../shared/bill.ts";
import { nowMs } from "../../shared/clock.ts";
import { dmy, istDayKey } from "../../shared/days.ts";
import { listOf } from "../../shared/lists.ts";
import { formatInr, roundPaise, sumOf } from "../../shared/money.ts";
import { type CurrentActor, currentActor } from "../../utils/actor.ts";
import { countedOf, type Figures } from "../../utils/lateChanges.ts";
import { moneyLists, nameOfRecord } from "../../utils/restaurantOmniEngine/lateAtTables.ts";
import { type CashList, cashInto, cashLists } from "../../utils/restaurantOmniEngine/merge/drawerCash.ts";
import { isBillEntry } from "../../utils/restaurantOmniEngine/merge/khata.ts";
import type { RecordList } from "../../utils/restaurantOmniEngine/merge/listRules.ts";
import { joinBills, joinBookings } from "../../utils/restaurantOmniEngine/merge/lists.ts";
import {
  countedFrom,
  isDeletedFrom,
  isGone,
  joinDeletions,
  madeAt,
  own,
} from "../../utils/restaurantOmniEngine/merge/marks.ts";
import type { MirrorName } from "../../utils/restaurantOmniEngine/merge/mirrors.ts";
import {
  billFigures,
  expenseFigures,
  moneyInFigures,
  otherFigures,
  recoveryFigures,
} from "../../utils/restaurantOmniEngine/merge/recordFigures.ts";
import { findById, isSame, laterRecord, type Rec } from "../../utils/restaurantOmniEngine/merge/records.ts";
import { linesOfParts } from "../../utils/restaurantOmniEngine/merge/runningOrder.ts";
import type { KhataEntry } from "../../utils/restaurantOmniEngine/merge/types.ts";
import type {
  EventOrder,
  EventPayment,
  MirroredBook,
  RestaurantLateChange,
  RestaurantOmniState,
  RestaurantTableSlot,
  TableOrderItem,
} from "../../utils/restaurantOmniEngine/types.ts";
import type { StaffActivityType } from "../../utils/staffActivityEngine.ts";
import { type Deed, shortText } from "../activity/staffActivity.ts";
import type { TenantContext } from "../http/route.ts";

type Changes = Partial<RestaurantOmniState>;
type Fields = Readonly<Record<string, unknown>>;

/** In which fields a record says who made it: the name, the role, and both in one text. */
type Signature = readonly [name: string, role: string, label: string];

const madeBy: Readonly<Partial<Record<keyof Changes, Signature>>> = {
  bills: ["createdByName", "createdByRole", "actorLabel"],
  kots: ["createdByName", "createdByRole", "actorLabel"],
  kitchenExpenses: ["addedByName", "addedByRole", "actorLabel"],
  gallaMoneyInEntries: ["addedBy", "addedByRole", "actorLabel"],
};
const editedBy: Signature = ["editedByName", "editedByRole", "actorEditedLabel"];
const collectedBy: Signature = ["recordedByName", "recordedByRole", "actorLabel"];

/** Signs in the name of whoever sends, and answers the keys of what did not come signed so. */
export function signRecords(stored: Changes | undefined, changes: Changes, member: TenantContext): string[] {
  const user = { role: member.userRole, fullName: member.actorName, staffTitle: member.staffTitle ?? null };
  const actor = currentActor({ id: member.userId, ...user });
  const corrected: string[] = [];
  const signEach = (list: keyof Changes, sign: (record: Rec, there: Rec | undefined) => Fields) => {
    if (!changes[list]) return;
    const known = listOf<Rec>(stored?.[list]);
    const next = listOf<Rec | null>(changes[list]).map((record) => {
      if (!record?.id) return record;
      const now = sign(record, findById(known, record.id));
      if (isSame(now, record)) return record;
      corrected.push(`${list}/${record.id}`);
      return now;
    });
    Object.assign(changes, { [list]: next });
  };
  for (const [list, fields] of Object.entries(madeBy)) {
    signEach(list as keyof Changes, (record, there) =>
      there ? { ...record, ...signatureOf(there, fields) } : signed(record, fields, actor),
    );
  }
  signEach("bills", (bill, there) => {
    const before = signatureOf(there ?? {}, editedBy);
    if (bill[editedBy[2]] && !isSame(signatureOf(bill, editedBy), before)) return signed(bill, editedBy, actor);
    const unsigned: Fields = { ...bill, ...Object.fromEntries(editedBy.map((field) => [field, undefined])) };
    return there && isOtherMoney({ figures: billFigures }, there, laterRecord(there, bill))
      ? signed(unsigned, editedBy, actor)
      : { ...unsigned, ...before };
  });
  signEach("gallaClearances", (clearance, there) => {
    const { clearedBy } = clearance;
    // What came to it since, the server has worked out: nobody puts his own cash into another's.
    return there ?? { ...clearance, clearedBy: clearedBy === actor.label ? clearedBy : sentBy(clearedBy, actor.label) };
  });
  signEach("khataEntries", (entry, there) => {
    if (entry.kind !== "RECOVERY" || !entry.shown) return entry;
    // The diner reads there what he has paid.
    const shown: Fields = { ...entry.shown, amount: entry.paid };
    const before = there?.shown && signatureOf(there.shown, collectedBy);
    return { ...entry, shown: before ? { ...shown, ...before } : signed(shown, collectedBy, actor) };
  });
  // What was changed late is written down once, and each further change by itself.
  signEach("lateChanges", (change, there) => there ?? change);
  // The server alone brings cash back into the drawer, or an expense of before would be missing there a second time.
  // Mostly it counts from its date, and with a new one from the old.
  for (const list of cashLists) {
    signEach(list, (record, there) => {
      if (!there) return record;
      return { ...record, countsFrom: madeAt(record) === madeAt(there) ? there.countsFrom : countedFrom(there) };
    });
  }
  return corrected;
}

/**
 * Nobody books in another's name. On a shared device one may bring what another has booked there without a network; then
 * both are named.
 */
function signed(record: Fields, [name, role, label]: Signature, actor: CurrentActor): Fields {
  if (record[label] === actor.label) {
    const isNamed = record[name] === actor.name || record[name] === actor.label;
    return { ...record, [name]: isNamed ? record[name] : actor.name, [role]: actor.role };
  }
  return {
    ...record,
    [name]: sentBy(record[name], actor.name),
    [role]: actor.role,
    [label]: sentBy(record[label], actor.label),
  };
}

const sentBy = (claimed: unknown, own: string): string => (claimed ? `${claimed}, sent by ${own}` : own);

const signatureOf = (record: Fields, fields: Signature) =>
  Object.fromEntries(fields.flatMap((field) => (record[field] === undefined ? [] : [[field, record[field]]])));

/** How the log tells of a list's money. */
interface Told {
  as: StaffActivityType;
  /** What a record counts for: when any of it changes, the log hears of it. */
  figures: Figures<never>;
  amountOf(record: Rec): number;
  /** A new record that carries nobody's name is told at once where it takes money away. */
  isToldAtOnce?(record: Rec): boolean;
  join?(was: Rec, is: Rec): Rec;
}

const numberIn =
  (field: string) =>
  (record: Rec): number =>
    Number(record[field]) || 0;
/** Mostly that of the sales; but a change may move cash alone. */
function largestChange({ was = {}, is = {}, drawerCash = 0 }: Partial<RestaurantLateChange>): number {
  const changes = Object.keys({ ...was, ...is }).map((name) => (is[name] ?? 0) - (was[name] ?? 0));
  return [...changes, drawerCash].reduce((most, each) => (Math.abs(each) > Math.abs(most) ? each : most), 0);
}
const paymentsOf = (order: object) => listOf<EventPayment | null>((order as Rec).payments).filter((each) => !!each);
const paidOn = (order: object, mode?: string): number =>
  sumOf(paymentsOf(order), (payment) => (mode && payment.mode !== mode ? 0 : payment.amount));
/** An entry of a bill is worked out from the bill. */
const ownDue = (entry: KhataEntry): number => (isBillEntry(entry.id) ? 0 : entry.due);
const payouts = (as: StaffActivityType): Told => ({
  as,
  figures: { all: numberIn("amount") },
  amountOf: numberIn("amount"),
  isToldAtOnce: () => true,
});

/** Each list of the books says how its money is told, or why it need not be. */
const toldOf: Readonly<Record<RecordList | `${MirrorName}.payments`, Told | { untold: string }>> = {
  bills: {
    as: "BILL_CREATED",
    figures: billFigures,
    amountOf: numberIn("grossTotal"),
    join: joinBills as unknown as Told["join"],
  },
  kitchenExpenses: { as: "EXPENSE_ADDED", figures: expenseFigures, amountOf: numberIn("amount") },
  gallaMoneyInEntries: { as: "BILL_CREATED", figures: moneyInFigures, amountOf: numberIn("amount") },
  gallaClearances: {
    as: "EXPENSE_ADDED",
    figures: { all: numberIn("clearedAmount") },
    amountOf: numberIn("clearedAmount"),
    // What it took out stands in the reports, worked out from the books, and here whose it was.
    isToldAtOnce: () => true,
  },
  khataEntries: {
    as: "UDHAAR_RECOVERED",
    figures: { ...recoveryFigures, due: ownDue },
    amountOf: (entry) => numberIn(entry.kind === "RECOVERY" ? "paid" : "due")(entry),
    // Somebody says what is owed, or less is owed and nobody has paid it, or says who took the money.
    isToldAtOnce: (entry) => {
      const due = ownDue(entry as KhataEntry);
      const isSigned = entry.kind === "RECOVERY" && entry.shown;
      return entry.kind === "CORRECTION" || due + numberIn("paid")(entry) < 0 || (due < 0 && !isSigned);
    },
  },
  // What is owed stands in the entries, and no page sends it with the account; a deleted one takes it along.
  khataCustomers: {
    as: "UDHAAR_RECOVERED",
    figures: {},
    amountOf: numberIn("totalUdhaar"),
    // With another name and number the debt is somebody else's.
    join: (was, sent) => {
      const { name, phone } = laterRecord(was, sent);
      return { ...was, name, phone };
    },
  },
  eventOrders: {
    as: "BILL_CREATED",
    figures: {
      total: ({ totalAmount }: EventOrder) => totalAmount,
      paid: (order: EventOrder) => paidOn(order),
      cash: (order: EventOrder) => paidOn(order, "CASH"),
    },
    amountOf: (order) => paidOn(order),
    isToldAtOnce: (order) => paymentsOf(order).some(({ amount }) => amount < 0),
    join: joinBookings as unknown as Told["join"],
  },
  otherMoney: {
    as: "EXPENSE_ADDED",
    figures: otherFigures,
    // Not all that was sold is paid with it: a party paid ahead, and others owe it. An old bill paid otherwise sells nothing.
    amountOf: (money) => money.sale?.sales || numberIn("cash")(money) + numberIn("upi")(money),
    isToldAtOnce: ({ cash, upi, sale }) => [cash, upi, sale?.sales, sale?.udhaar].some((amount) => amount < 0),
  },
  lateChanges: {
    as: "ORDER_REDUCED",
    figures: {},
    amountOf: largestChange,
    isToldAtOnce: () => true,
  },
  "rawMaterialState.payments": payouts("SUPPLIER_PAYOUT"),
  "staffPayrollState.payments": payouts("SALARY_PAYOUT"),
  kots: { untold: "a ticket has no prices" },
  tables: { untold: "nothing is paid yet, and the page tells what is taken off an order" },
  menu: { untold: "only who may set prices changes them" },
  whatsappOrders: { untold: "they become a table's order" },
};
const toldLists = Object.entries(toldOf).flatMap(([name, told]) => {
  // "staffPayrollState.payments" stands in the copy of another book.
  const [list = name, field] = name.split(".");
  return "untold" in told ? [] : [{ list, field, ...told }];
});
type ToldList = (typeof toldLists)[number];

function recordsIn(books: Changes, { list, field }: { list: string; field?: string | undefined }): Rec[] {
  const found = books[list as keyof Changes];
  return listOf<Rec | null>(field ? (found as MirroredBook | undefined)?.[field] : found).filter(
    (each): each is Rec => !!each?.id,
  );
}

/** Whether a record says something else of sums, payment or state; also where it does not count yet, or no more. */
function isOtherMoney({ figures }: Pick<Told, "figures">, was: Rec, is: Rec): boolean {
  const facts = (record: Rec) => [
    countedOf(figures, { ...record, approvalStatus: "APPROVED", deletedAt: undefined }),
    { state: record.approvalStatus ?? "APPROVED", isDeleted: !!record.deletedAt },
    { madeAt: madeAt(record), account: record.khataCustomerId ?? record.accountId, mode: record.paymentMode },
    { number: record.billNumber, name: record.name, phone: record.phone },
  ];
  return was !== is && !isSame(facts(was), facts(is));
}

/**
 * What staff change of money that is in the books already, with the old sum, and what they take away without a name: a
 * page reports its own deeds, and whoever sends them past it does not. An older copy that a till sends again changes nothing.
 */
export function deedsIn(stored: Changes | undefined, changes: Changes): Deed[] {
  if (!stored) return [];
  const ofRecords = toldLists.flatMap((told) => {
    const { list, join = laterRecord, isToldAtOnce } = told;
    const known = recordsIn(stored, told);
    const changed = recordsIn(changes, told).flatMap((sent): Deed | [] => {
      const was = findById(known, sent.id);
      const is = was ? join(was, sent) : sent;
      if (was && !isStillToSell(list, was)) return isOtherMoney(told, was, is) ? deedOf(stored, told, was, is) : [];
      const isTold = isToldAtOnce?.(is) && !isGone(stored, list, is) && !isExplained(stored, changes, list, is);
      return isTold ? deedOf(stored, told, undefined, is) : [];
    });
    const gone = known.filter(({ id }) => isDeletedFrom(changes, list, id));
    return [...changed, ...gone.map((was) => deedOf(stored, told, was))];
  });
  return [...ofRecords, ...unseenCash(stored, changes)];
}

/** A party that is over and not paid yet stands there with nothing. */
const isStillToSell = (list: string, record: Rec): boolean =>
  list === "otherMoney" && !Object.values(countedOf(otherFigures, record)).some(Boolean);

/** Further back than a week nobody looks. */
const lookedAtMs = 7 * 24 * 60 * 60 * 1000;

/**
 * New expenses stand with their maker's name on their own day. One of long ago, or of no day, takes its cash out of today's
 * drawer all the same, and so does one that comes back with another day after the log has called it deleted. Nothing else
 * takes any: a new bill would hide it among the others. Of a whole book that a till brings back there is one line.
 */
function unseenCash(stored: Changes, changes: Changes): Deed[] {
  const marks = { ...stored, deletedIds: joinDeletions(stored.deletedIds, changes.deletedIds).marks };
  const clearedAt = stored.restaurantMeta?.gallaClearedAtIso ?? "";
  const lookedAtFrom = new Date(nowMs() - lookedAtMs).toISOString();
  const isUnseen = (list: CashList, record: Rec): boolean => {
    const mark = own(stored.deletedIds, record.id);
    const isBack = !!mark && !mark.isUnheardOf && countedFrom(record) > clearedAt;
    return list !== "kitchenExpenses" || isBack || (record.createdAt ?? "") < lookedAtFrom;
  };
  const taken = moneyLists.flatMap(({ list }) =>
    recordsIn(changes, { list }).flatMap((record) => {
      const cash = cashInto(list, record);
      const isNew = cash < 0 && !findById(listOf<Rec>(stored[list]), record.id) && !isGone(marks, list, record);
      return isNew && isUnseen(list, record)
        ? { cash, what: [nameOfMoney(record), dmy(istDayKey(madeAt(record)))].filter(Boolean).join(", ") }
        : [];
    }),
  );
  if (taken.length === 0) return [];
  const amount = sumOf(taken, ({ cash }) => cash);
  const names = taken.map(({ what }) => what).join(" · ");
  const actionSummary = shortText(`Galla ${formatInr(amount, "upToThree")}: ${names}`, 240);
  return [{ actionType: "EXPENSE_ADDED", actionSummary, tableOrRef: "Galla Drawer", amount, isFromBooks: true }];
}

/**
 * What a message took off the tables' orders. The counter reports it with the reason, and no other screen can do it: for
 * whoever makes no bills it is told from here, or he could keep what the guests pay him.
 */
export function lessOnTables(before: readonly RestaurantTableSlot[], after: readonly RestaurantTableSlot[]): Deed[] {
  return before.flatMap((was): Deed | [] => {
    const [had, has] = [was, findById(after, was.id)].map(worthOf) as [number, number];
    if (has >= had) return [];
    return {
      actionType: "ORDER_REDUCED",
      actionSummary: shortText(`${was.label}: ${formatInr(had, "upToThree")} → ${formatInr(has, "upToThree")}`, 240),
      tableOrRef: shortText(was.label, 80),
      amount: roundPaise(had - has),
      isFromBooks: true,
    };
  });
}

/** With what came after the bill was printed; an older counter knows no parts. */
const worthOf = ({ orderParts, activeItems }: Partial<RestaurantTableSlot> = {}): number =>
  sumOf(
    orderParts?.length ? linesOfParts(orderParts) : listOf<TableOrderItem>(activeItems),
    (line) => line.qty * line.unitPrice,
  );

/** A late change that says of its record what this message makes of it: the log tells of the record. */
function isExplained(stored: Changes, changes: Changes, list: string, late: Rec): boolean {
  const money = moneyLists.find(({ kind }) => list === "lateChanges" && kind === late.kind);
  const was = money && findById(recordsIn(stored, money), late.recordId);
  if (!was) return false;
  const sent = findById(recordsIn(changes, money), was.id) ?? was;
  const is = isDeletedFrom(changes, money.list, was.id) ? undefined : laterRecord(was, sent);
  const { drawerCash = 0 } = late;
  if (drawerCash !== 0 && drawerCash !== late.is?.cash - late.was?.cash) return false;
  const figures = [countedOf(money.figures, was), countedOf(money.figures, is)];
  return isSame([late.of, late.was, late.is], [madeAt(was), ...figures]);
}

function deedOf(stored: Changes, { as, amountOf, list }: ToldList, was: Rec | undefined, is?: Rec): Deed {
  const accountOf = (record: Rec) => findById(listOf<Rec>(stored.khataCustomers), record.accountId);
  const whoseOf = (record: Rec) => accountOf(record)?.name ?? record.customerName ?? "nobody";
  const dayOf = (record: Rec) => dmy(istDayKey(madeAt(record)));
  const numberOf = (record: Rec) => record.billNumber ?? "no number";
  // Of money that was moved, the sums alone say nothing.
  const moved = [whoseOf, dayOf, numberOf].filter((of) => was && is && of(was) !== of(is));
  const wordsOf = (record: Rec | undefined) => {
    if (!record || record.deletedAt) return "deleted";
    if (record.approvalStatus === "REJECTED") return "void";
    if (list === "khataCustomers" && is) return [record.name, record.phone].filter(Boolean).join(" ");
    const sum = [formatInr(amountOf(record), "upToThree"), wayOf(record)].filter(Boolean).join(" ");
    return [sum, ...moved.map((of) => of(record))].join(" · ");
  };
  const record = (was ?? is)!;
  const account = accountOf(record);
  const name = account?.name ?? record.name ?? nameOfMoney(record);
  const isLess = list === "bills" && !!was && (!is || wordsOf(is) === "void" || amountOf(is) < amountOf(was));
  const words = was ? `${wordsOf(was)} → ${wordsOf(is)}` : wordsOf(is);
  return {
    actionType: isLess ? "ORDER_REDUCED" : as,
    actionSummary: shortText([name, words].filter(Boolean).join(": "), 240),
    // By their label wages are known, which are not everybody's business.
    tableOrRef: shortText(record.billNumber ?? record.categoryLabel ?? record.label ?? name, 80),
    amount: amountOf(record),
    isFromBooks: true,
  };
}

/** A quick bill's copy says how much was paid in which way, and has no word for it. */
const wayOf = ({ paymentMode, cash = 0, upi = 0, sale }: Rec): string | undefined => {
  const { sales, udhaar = 0 } = sale ?? {};
  return sales && (cash || upi || udhaar) ? payModeOf({ cash, upi, udhaar }) : paymentMode;
};

const nameOfMoney = (record: Rec): string =>
  (record.clearedAt && "Galla cleared") ||
  nameOfRecord(record) ||
  [record.bookingNumber, record.hostName ?? record.staffName ?? record.vendorName ?? record.text ?? record.note]
    .filter(Boolean)
    .join(" · ");
