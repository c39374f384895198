/**
 * Two windows void, correct or delete the same record before they hear of each other. Stock, dues and drawer are running
 * totals that have then moved twice, while the record changed once: they are brought to what it says now.
 */
import { listOf, spliceBetween } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { isCounterBillCounted } from "./billRules.ts";
import { isCleared } from "./gallaRules.ts";
import { moveStockOf } from "./stockRules.ts";
import type { DrawerRecord, DukanState, QuickBill, UdhaarPayment } from "./types.ts";
import { type AccountMove, changeAccount, creditOf, moved } from "./udhaarRules.ts";

type List = "bills" | "udhaarPayments" | "moneyInEntries";
type RecordOf<L extends List> = DukanState[L][number];

/** A record in four versions; a missing one was deleted, and counts for nothing. */
interface Versions<Record> {
  base: Record;
  mine: Record | undefined;
  theirs: Record | undefined;
  joined: Record | undefined;
}

export function withOneEffect(
  joined: DukanState,
  mine: Partial<DukanState>,
  theirs: DukanState,
  base: Partial<DukanState>,
): DukanState {
  const changedByBoth = <L extends List>(list: L): Versions<RecordOf<L>>[] => {
    const old = listOf<RecordOf<L>>(base[list]);
    const ours = listOf<RecordOf<L>>(mine[list]);
    if (old === ours) return [];
    const find = (records: readonly RecordOf<L>[], id: string) => records.find((record) => record.id === id);
    const { removed, added } = spliceBetween(old, ours);
    return removed.flatMap((before) => {
      const here = find(added, before.id);
      const there = here === before ? before : find(theirs[list] as readonly RecordOf<L>[], before.id);
      if (here === before || there === before || isAlike(there, before)) return [];
      return {
        base: before,
        mine: here,
        theirs: there,
        joined: find(joined[list] as readonly RecordOf<L>[], before.id),
      };
    });
  };
  const bills = changedByBoth("bills");
  const payments = changedByBoth("udhaarPayments");
  const moneyIn = changedByBoth("moneyInEntries");
  const accounts = new Map<string, Required<AccountMove>>();
  const move = (accountId: string | undefined, { due, given, paid }: Required<AccountMove>) => {
    const sum = accounts.get(accountId ?? "") ?? { due: 0, given: 0, paid: 0 };
    accounts.set(accountId ?? "", { due: sum.due + due, given: sum.given + given, paid: sum.paid + paid });
  };
  for (const versions of bills) {
    const credit = correction(versions, postedBy("credit"));
    const paid = correction(versions, postedBy("paid"));
    const { base, joined } = versions;
    move((base.khataPosting ?? joined?.khataPosting)?.accountId, { due: credit, given: credit, paid });
  }
  for (const versions of payments) {
    const paid = correction(versions, ({ amountPaid }) => amountPaid);
    move(versions.base.customerId, { due: -paid, given: 0, paid });
  }
  const inDrawer = <Record extends DrawerRecord>(versions: Versions<Record>, cashOf: (record: Record) => number) =>
    isCleared(joined, versions.base) ? 0 : correction(versions, cashOf);
  const cash =
    sumOf(payments, (versions) => inDrawer(versions, cashOfPayment)) +
    sumOf(moneyIn, (versions) => inDrawer(versions, ({ amount }) => amount));

  const [stockOverrides] = moveStockOf(
    joined.stockOverrides,
    bills.flatMap(({ mine, theirs }) => [mine, theirs].filter(isCounted)),
    bills.flatMap(({ joined, base }) => [joined, base].filter(isCounted)),
  );
  const openingCash = roundPaise(joined.openingCash + cash);
  const settled = { ...joined, stockOverrides, openingCash };
  return [...accounts].reduce<DukanState>(
    (books, [accountId, sum]) => changeAccount(books, accountId, (account) => moved(account, sum))[0],
    settled,
  );
}

/** Read anew from the store, an unchanged record is another object. */
const isAlike = (a: object | undefined, b: object): boolean =>
  a !== undefined && (a as QuickBill).updatedAt === (b as QuickBill).updatedAt;

/** What is missing of an effect that both windows have had: their two changes are to come to the one of the record. */
const correction = <Record>({ base, mine, theirs, joined }: Versions<Record>, effect: (record: Record) => number) => {
  const of = (record: Record | undefined) => (record ? effect(record) : 0);
  return of(joined) - of(mine) - of(theirs) + of(base);
};

const isCounted = (bill: QuickBill | undefined): bill is QuickBill => !!bill && isCounterBillCounted(bill);

const postedBy = (part: "credit" | "paid") => (bill: QuickBill) =>
  isCounterBillCounted(bill) ? (bill.khataPosting ?? creditOf(bill))[part] : 0;

const cashOfPayment = ({ paymentMode, amountPaid }: UdhaarPayment): number => (paymentMode === "CASH" ? amountPaid : 0);
