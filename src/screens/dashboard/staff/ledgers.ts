/** What the shop owes its vendors and its staff, summed from their books. */
import type { KitchenInventoryState } from "../../../engines/rawMaterials/kitchenInventoryTypes.ts";
import type { RawMaterialSupplierState } from "../../../engines/rawMaterials/vendorKhataTypes.ts";
import type { PayrollRegisterRow, StaffPayrollState } from "../../../engines/staff/staffPayrollEngine.ts";
import type { SupplierLedgerEntry } from "../../../engines/suppliers/index.ts";
import { type DayKey, time12 } from "../../../shared/days.ts";
import { sumOf } from "../../../shared/money.ts";
import { nameKey, phoneKey } from "../../../shared/phones.ts";
import { isCashless } from "../../../shared/waysToPay.ts";
import type { CounterStaffMember, StaffAccountRecord } from "../../../utils/counterStaffEngine/index.ts";

export const accountsShown = 3;
const payoutsShown = 6;

/** Of the vendor khata, of the stock room's, and of the suppliers' ledger, which holds what the back office owes. */
export function supplierFigures(
  { purchases, payments }: Pick<RawMaterialSupplierState, "purchases" | "payments">,
  { supplierPurchases, supplierPayments }: Pick<KitchenInventoryState, "supplierPurchases" | "supplierPayments">,
  ledger: readonly Pick<SupplierLedgerEntry, "entryDate" | "referenceType" | "debit" | "credit">[],
  day: DayKey,
) {
  // Goods that went back were never bought; nobody paid for them with money.
  const isPayment = ({ referenceType }: (typeof ledger)[number]) => referenceType === "SUPPLIER_PAYMENT";
  const bought = [
    ...purchases.map((entry) => [entry.purchaseDate || entry.createdAt || "", entry.purchaseAmount] as const),
    ...supplierPurchases.map(({ date, billAmount }) => [date, billAmount] as const),
    ...ledger
      .filter((entry) => !isPayment(entry))
      .map(({ entryDate, debit, credit }) => [entryDate, credit - debit] as const),
  ];
  const paid = [
    ...payments.map((entry) => [entry.paymentDate || entry.createdAt || "", entry.amount] as const),
    ...supplierPayments.map(({ date, amount }) => [date, amount] as const),
    ...ledger.filter(isPayment).map(({ entryDate, debit, credit }) => [entryDate, debit - credit] as const),
  ];
  const sum = (entries: typeof bought, from = "") =>
    sumOf(entries, ([date, amount]) => (date.startsWith(from) ? amount : 0));
  return {
    boughtThatDay: sum(bought, day),
    paidThatDay: sum(paid, day),
    purchased: sum(bought),
    paid: sum(paid),
  };
}

export interface Payout {
  id: string;
  staffName: string;
  note: string;
  date: string;
  time: string;
  amount: number;
  isOnline: boolean;
}

/** One person may stand in the payroll, have a login, and be in the counter's own list: they count once. */
export function staffFigures(
  rows: readonly PayrollRegisterRow[],
  payroll: Pick<StaffPayrollState, "attendanceMarks" | "payments">,
  logins: readonly StaffAccountRecord[],
  counterStaff: readonly CounterStaffMember[],
  day: DayKey,
) {
  const known = new Set(
    rows
      .flatMap(({ staff }) => [staff.linkedStaffAccountId, nameKey(staff.name), phoneKey(staff.phone)])
      .filter(Boolean),
  );
  const otherLogins = logins.filter(
    ({ id, name, phoneNumber }) => ![id, nameKey(name), phoneKey(phoneNumber)].some((key) => key && known.has(key)),
  );
  const otherStaff = counterStaff.filter(({ name }) => !known.has(nameKey(name)));
  const advances = otherStaff.flatMap(({ name, advances = [] }) => advances.map((advance) => ({ name, ...advance })));
  return {
    earned: sumOf(rows, (row) => row.totalEarnedAllTime),
    paid: sumOf(rows, (row) => row.totalPaidAllTime) + sumOf(advances, ({ amount }) => amount),
    due: sumOf(rows, (row) => row.netRemainingPayable),
    staffCount: rows.length + otherLogins.length + otherStaff.length,
    presentCount: payroll.attendanceMarks.filter(
      ({ date, status }) => date === day && (status === "PRESENT" || status === "HALF_DAY"),
    ).length,
    payouts: recentPayouts(payroll.payments, advances),
  };
}

function recentPayouts(
  payments: StaffPayrollState["payments"],
  advances: readonly ({ name: string } & NonNullable<CounterStaffMember["advances"]>[number])[],
): Payout[] {
  const shown = payments.filter(({ isHidden }) => !isHidden);
  const salaries = shown.map((payment) => ({
    at: Date.parse(payment.createdAt),
    payout: {
      id: payment.id,
      staffName: payment.staffName,
      note: payment.note || (payment.isAdvance ? "Advance" : "Salary Paid"),
      date: payment.paymentDate || String(payment.createdAt ?? "").slice(0, 10),
      time: time12(payment.createdAt),
      amount: payment.amount,
      isOnline: isCashless(payment.mode),
    },
  }));
  const given = advances.map((advance) => ({
    at: Date.parse(`${advance.date}T00:00:00Z`),
    payout: {
      id: advance.id,
      staffName: advance.name,
      note: advance.note || "Staff Advance",
      date: advance.date,
      time: "",
      amount: advance.amount,
      isOnline: advance.paymentSource === "UPI",
    },
  }));
  return [...salaries, ...given]
    .sort((a, b) => (b.at || 0) - (a.at || 0))
    .slice(0, payoutsShown)
    .map(({ payout }) => payout);
}
