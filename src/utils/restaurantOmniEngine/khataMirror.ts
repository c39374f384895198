/**
 * The restaurant's credit also stands in the counter khata, so that a customer has one due there. Each account is
 * brought to what its entries say now, whoever booked them and on whichever device; no cash moves by it.
 */
import { groupedBy, listOf, oncePerVersion } from "../../shared/lists.ts";
import { roundRupee } from "../../shared/money.ts";
import { nameKey, phoneKey } from "../../shared/phones.ts";
import { DukanStoreEngine, type UdhaarAccount, type UdhaarMirrorInput } from "../dukanStoreEngine/index.ts";
import { creditOfBill, itemsSummaryOf, paidAtBill } from "./merge/khata.ts";
import { findById } from "./merge/records.ts";
import type { KhataEntry, KhataFigures, MirroredKhata } from "./merge/types.ts";
import type { RestaurantBill, RestaurantKhataCustomer, RestaurantOmniState } from "./types.ts";

export interface ChangedKhata {
  accountIds: ReadonlySet<string>;
  /** Bills changed by this device; their lines are filed with the credit. */
  billIds?: readonly string[];
}

export function mirrorKhata(
  businessId: string,
  state: RestaurantOmniState,
  { accountIds, billIds = [] }: ChangedKhata,
): RestaurantOmniState {
  const device = state.deviceSync;
  if (!device || accountIds.size === 0) return state;
  const mirrored = { ...device.mirrored };
  const waiting = Object.keys(mirrored).filter((accountId) => mirrored[accountId]!.isWaiting);
  const figures = figuresOf(state, new Set([...accountIds, ...waiting]));
  // Credit first: it opens the account that a repayment of the same diner may be waiting for.
  const creditFirst = [...figures].sort(([, a], [, b]) => b.credit - a.credit);
  for (const [accountId, now] of creditFirst) {
    const { counterId, isWaiting: _, ...known } = mirrored[accountId] ?? nothing;
    const move = {
      credit: roundRupee(now.credit - known.credit),
      repaid: roundRupee(now.repaid - known.repaid),
      paidAtBill: roundRupee(now.paidAtBill - known.paidAtBill),
    };
    if (!move.credit && !move.repaid && !move.paidAtBill) continue;
    const account = findById(state.khataCustomers, accountId);
    const bill = billIds
      .map((id) => findById(state.bills, id))
      .find((changed) => changed?.khataCustomerId === accountId && creditOfBill(changed) > 0);
    const person = { customerId: counterId, customerName: account?.name ?? "", customerPhone: account?.phone ?? "" };
    const relatives = account && !counterId ? relativesOf(state.khataCustomers, account) : [];
    const family = relatives.length > 0 && {
      isOfAnother: ({ id, name }: UdhaarAccount) =>
        relatives.some((diner) => mirrored[diner.id]?.counterId === id || nameKey(diner.name) === nameKey(name)),
    };
    const counterAccount = DukanStoreEngine.mirrorUdhaar(
      { ...person, ...move, ...family, ...(bill ? filedWith(bill) : { dateIso: lastCreditAt(state, accountId) }) },
      businessId,
    );
    // Without new credit no account is opened there; the movement waits until the diner has one.
    mirrored[accountId] = counterAccount
      ? { ...now, counterId: counterAccount.id }
      : { ...known, counterId, isWaiting: true };
  }
  return { ...state, deviceSync: { ...device, mirrored } };
}

const byMobile = oncePerVersion((diners: RestaurantOmniState["khataCustomers"]) =>
  groupedBy(diners, ({ phone }) => phoneKey(phone)),
);

/** Others with the same mobile: a till that hears of them all at once must not take them for one. */
function relativesOf(diners: RestaurantOmniState["khataCustomers"], { name, phone }: RestaurantKhataCustomer) {
  const sharing = phoneKey(phone) ? byMobile(diners).get(phoneKey(phone)) : undefined;
  return (sharing ?? []).filter((diner) => nameKey(diner.name) !== nameKey(name));
}

const nothing: MirroredKhata = { credit: 0, repaid: 0, paidAtBill: 0 };

/** A device that joins later takes over old dues: they date from when they were made, not from its first opening. */
const lastCreditAt = (state: RestaurantOmniState, accountId: string): string | undefined =>
  listOf<KhataEntry>(state.khataEntries)
    .filter((entry) => entry.accountId === accountId && entry.due > 0)
    .map(({ dateIso }) => dateIso)
    .sort()
    .at(-1);

/** An account in the recycle bin owes nothing until it comes back. */
function figuresOf(state: RestaurantOmniState, accountIds: ReadonlySet<string>): Map<string, KhataFigures> {
  const figures = new Map<string, KhataFigures>();
  for (const id of accountIds) if (id) figures.set(id, { credit: 0, repaid: 0, paidAtBill: 0 });
  for (const { accountId, kind, due, paid } of listOf<KhataEntry>(state.khataEntries)) {
    const sums = figures.get(accountId);
    if (!sums || !findById(state.khataCustomers, accountId)) continue;
    if (kind === "RECOVERY") sums.repaid += paid;
    else {
      sums.credit += due;
      sums.paidAtBill += paid;
    }
  }
  return figures;
}

function filedWith(bill: RestaurantBill): Partial<UdhaarMirrorInput> {
  const paid = paidAtBill(bill);
  const credit = creditOfBill(bill);
  const summary = itemsSummaryOf(bill);
  return {
    dateIso: bill.createdAt,
    note: `${bill.billNumber} (${bill.tableLabel}) · ${summary} · Paid ₹${paid} · Due ₹${credit}`,
    billRecord: {
      billNumber: bill.billNumber,
      dateIso: bill.createdAt,
      items: bill.items.map((line) => ({
        name: `${line.name} (${line.portion})`,
        quantity: line.qty,
        price: line.unitPrice,
        total: roundRupee(line.unitPrice * line.qty),
      })),
      grandTotal: bill.grossTotal,
      cashPaid: bill.cashPaid ?? 0,
      upiPaid: (bill.upiPaid ?? 0) + (bill.cardPaid ?? 0),
      paidAmount: paid,
      udhaarAmount: credit,
      note: `${bill.billNumber} · ${bill.tableLabel} · ${summary}`,
    },
  };
}
