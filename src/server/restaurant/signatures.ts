/** Whose name stands at what staff book and change, and what the shop's log hears of money that they have changed. */
import { listOf } from "../../shared/lists.ts";
import { formatInr } from "../../shared/money.ts";
import { type CurrentActor, currentActor } from "../../utils/actor.ts";
import { countedOf } from "../../utils/lateChanges.ts";
import { moneyLists, nameOfRecord } from "../../utils/restaurantOmniEngine/lateChanges.ts";
import { madeAt, own } from "../../utils/restaurantOmniEngine/merge/marks.ts";
import { findById, isSame, laterRecord, type Rec } from "../../utils/restaurantOmniEngine/merge/records.ts";
import type { RestaurantOmniState } from "../../utils/restaurantOmniEngine/types.ts";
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
    return there && isOtherMoney(moneyLists[0], there, laterRecord(there, bill))
      ? signed(unsigned, editedBy, actor)
      : { ...unsigned, ...before };
  });
  signEach("khataEntries", (entry, there) =>
    entry.kind === "RECOVERY" && !there && entry.shown
      ? { ...entry, shown: signed(entry.shown as Fields, collectedBy, actor) }
      : entry,
  );
  return corrected;
}

/**
 * Nobody books in another's name. On a shared device one may bring what another has booked there without a network; then
 * both are named.
 */
function signed(record: Fields, [name, role, label]: Signature, actor: CurrentActor): Fields {
  if (record[label] === actor.label) return record[role] === actor.role ? record : { ...record, [role]: actor.role };
  const sentBy = (claimed: unknown, own: string) => (claimed ? `${claimed}, sent by ${own}` : own);
  return {
    ...record,
    [name]: sentBy(record[name], actor.name),
    [role]: actor.role,
    [label]: sentBy(record[label], actor.label),
  };
}

const signatureOf = (record: Fields, fields: Signature) =>
  Object.fromEntries(fields.flatMap((field) => (record[field] === undefined ? [] : [[field, record[field]]])));

type MoneyList = (typeof moneyLists)[number];

/** Whether a record says something else of sums, payment or state; also where it does not count yet, or no more. */
function isOtherMoney({ figures }: MoneyList, was: Rec, is: Rec): boolean {
  const facts = (record: Rec) => [
    countedOf(figures, { ...record, approvalStatus: "APPROVED", deletedAt: undefined }),
    { state: record.approvalStatus ?? "APPROVED", isDeleted: !!record.deletedAt },
    { madeAt: madeAt(record), account: record.khataCustomerId, mode: record.paymentMode },
  ];
  return was !== is && !isSame(facts(was), facts(is));
}

const actionTypes = {
  BILL: "BILL_CREATED",
  EXPENSE: "EXPENSE_ADDED",
  PAYMENT: "UDHAAR_RECOVERED",
  MONEY_IN: "BILL_CREATED",
};

/**
 * What staff change of money that is in the books already, with the old sum: a page reports its own corrections, and
 * whoever sends them past it does not. An older copy that a till sends again changes nothing.
 */
export function deedsIn(stored: Changes | undefined, changes: Changes): Deed[] {
  const deleted = Object.keys(changes.deletedIds ?? {}).filter((id) => own(changes.deletedIds, id)?.deleted);
  return moneyLists.flatMap((money) => {
    const known = listOf<Rec>(stored?.[money.list]);
    const changed = listOf<Rec | null>(changes[money.list]).flatMap((sent): Deed | [] => {
      const was = sent?.id ? findById(known, sent.id) : undefined;
      const is = was && laterRecord(was, sent!);
      return was && is && isOtherMoney(money, was, is) ? deedOf(money, was, is) : [];
    });
    const gone = deleted.flatMap((id) => findById(known, id) ?? []).map((was) => deedOf(money, was));
    return [...changed, ...gone];
  });
}

function deedOf({ kind }: MoneyList, was: Rec, is?: Rec): Deed {
  const sumOf = (record: Rec) => Number(record.grossTotal ?? record.paid ?? record.amount) || 0;
  const wordsOf = (record: Rec | undefined) => {
    if (!record || record.deletedAt) return "deleted";
    if (record.approvalStatus === "REJECTED") return "void";
    return [formatInr(sumOf(record), "upToThree"), record.paymentMode].filter(Boolean).join(" ");
  };
  const name = nameOfRecord(was);
  const isLess = kind === "BILL" && (!is || wordsOf(is) === "void" || sumOf(is) < sumOf(was));
  return {
    actionType: isLess ? "ORDER_REDUCED" : actionTypes[kind],
    actionSummary: shortText([name, `${wordsOf(was)} → ${wordsOf(is)}`].filter(Boolean).join(": "), 240),
    tableOrRef: shortText(was.billNumber ?? was.categoryLabel ?? name, 80),
    amount: sumOf(was),
  };
}
