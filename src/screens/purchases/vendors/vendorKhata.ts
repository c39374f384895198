/** What the vendor khata lists and says of its records. */
import { findSupplier } from "../../../engines/account/suppliers.ts";
import type {
  RawMaterialPurchaseEntry,
  RawMaterialSupplierState,
  RawMaterialSupplierSummary,
  SupplierPaymentVoucher,
} from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import type { Supplier } from "../../../engines/suppliers/index.ts";
import { addDays, type DayKey, dayText, todayKey, toLocalDateKey } from "../../../shared/days.ts";
import { formatInr, roundPaise, sumOf } from "../../../shared/money.ts";
import { payChoices } from "../../../shared/waysToPay.ts";
import { getCachedAuthSession } from "../../../utils/apiBase.ts";
import { getActiveSession } from "../../../utils/counterStaffEngine/session.ts";

/** "Ravi (Manager)" for staff, else the owner's name. */
export function defaultPayer(): string {
  const { mode, staffName, staffTitle } = getActiveSession();
  if (mode === "STAFF" && staffName) return `${staffName} (${staffTitle || "Staff"})`;
  const user = getCachedAuthSession()?.user;
  return user?.fullName || user?.name || "Owner / Admin";
}

/** What was paid for a purchase outlives it; typed anew with that payment, the galla would lose it twice. */
export function deletionText(
  { id, supplierName, purchaseDate }: RawMaterialPurchaseEntry,
  { payments }: RawMaterialSupplierState,
): string {
  const paid = sumOf(
    payments.filter(({ linkedPurchaseId }) => linkedPurchaseId === id),
    ({ amount }) => amount,
  );
  const bill = `${supplierName}, ${dayText(purchaseDate)}`;
  if (paid === 0) return bill;
  return `${bill}. Iski ${formatInr(paid)} ki kist likhi rahegi: use dobara na likhein, ya "Kist (Payments)" se bhi hatayein.`;
}

/** What a vendor is owed for purchase bills; what his khata was paid too much is paid for those. */
export function owedOnBills(
  office: Pick<Supplier, "netOutstanding"> | undefined,
  { totalPurchased, totalPaid }: Pick<RawMaterialSupplierSummary, "totalPurchased" | "totalPaid">,
): number {
  const due = office?.netOutstanding ?? 0;
  const ahead = Math.max(0, totalPaid - totalPurchased);
  return due > 0 ? roundPaise(Math.max(0, due - ahead)) : due;
}

export type PaymentPeriod = "ALL" | "TODAY" | "7D" | "MONTH" | "CUSTOM";

export interface KhataFilters {
  category: string;
  search: string;
  period: PaymentPeriod;
  day: DayKey;
  vendorId: string;
  mode: string;
}

export const noFilters = (): KhataFilters => ({
  category: "ALL",
  search: "",
  period: "ALL",
  day: todayKey(),
  vendorId: "ALL",
  mode: "ALL",
});

const finder = (search: string) => {
  const term = search.trim().toLowerCase();
  return (...texts: (string | undefined)[]) => texts.some((text) => text?.toLowerCase().includes(term)) || !term;
};
const isIn = (category: string) => (record: { category: string }) => category === "ALL" || record.category === category;

export function foundVendors<Vendor extends Pick<RawMaterialSupplierSummary, "name" | "mobile" | "category">>(
  vendors: readonly Vendor[],
  { category, search }: KhataFilters,
): Vendor[] {
  const says = finder(search);
  return vendors.filter(isIn(category)).filter((vendor) => says(vendor.name, vendor.mobile, vendor.category));
}

export function foundPurchases(
  { purchases }: RawMaterialSupplierState,
  { category, search }: KhataFilters,
): RawMaterialPurchaseEntry[] {
  const says = finder(search);
  return purchases.filter(isIn(category)).filter((entry) => says(entry.supplierName, entry.itemName, entry.category));
}

export function foundPayments({ payments }: RawMaterialSupplierState, filters: KhataFilters): SupplierPaymentVoucher[] {
  const says = finder(filters.search);
  const found = payments.filter(
    (voucher) =>
      !voucher.isHidden &&
      isIn(filters.category)(voucher) &&
      (filters.vendorId === "ALL" || voucher.supplierId === filters.vendorId) &&
      (filters.mode === "ALL" || voucher.mode === filters.mode) &&
      isWithin(filters, voucher.paymentDate?.slice(0, 10) || toLocalDateKey(voucher.createdAt)) &&
      says(voucher.supplierName, voucher.category, voucher.linkedPurchaseSummary, voucher.voucherNumber),
  );
  return newestFirst(found, "paymentDate");
}

function isWithin({ period, day: chosen }: KhataFilters, day: DayKey): boolean {
  const today = todayKey();
  if (period === "TODAY") return day === today;
  if (period === "7D") return day >= addDays(today, -6) && day <= today;
  if (period === "MONTH") return day.startsWith(today.slice(0, 7));
  return period === "ALL" || day === chosen;
}

/** By the day that a record is about, and within it by when it was written. */
export const newestFirst = <Day extends string, Entry extends Record<Day, string> & { createdAt: string }>(
  records: readonly Entry[],
  day: Day,
): Entry[] =>
  records.toSorted((a, b) => {
    const first = a[day] + a.createdAt;
    const second = b[day] + b.createdAt;
    return first < second ? 1 : first > second ? -1 : 0;
  });

/** The vendor's last five payments, oldest first, each with what was still owed after it. */
export function paymentTimeline(
  { payments }: RawMaterialSupplierState,
  vendor: RawMaterialSupplierSummary,
): { voucher: SupplierPaymentVoucher; remaining: number }[] {
  const own = payments.filter(({ supplierId, isHidden }) => supplierId === vendor.id && !isHidden);
  let paid = 0;
  return own
    .toSorted((a, b) => ((a.createdAt || a.paymentDate) < (b.createdAt || b.paymentDate) ? -1 : 1))
    .map((voucher) => {
      paid += voucher.amount;
      return { voucher, remaining: voucher.remainingBalanceAfter ?? Math.max(0, vendor.totalPurchased - paid) };
    })
    .slice(-5);
}

export const modeWords: Readonly<Record<string, string>> = { BANK_TRANSFER: "Bank" };

export const payModes = payChoices.filter(({ value }) => value !== "CARD");

/** The vendor's update after a payment, in the words in which both would say it. */
export function paymentMessage(
  voucher: SupplierPaymentVoucher,
  { businessId, purchases }: RawMaterialSupplierState,
  businessName: string,
): string {
  const bought = purchases.find(({ id }) => id === voucher.linkedPurchaseId);
  // Of a bill with several rows all were bought, and are paid, together.
  const rows = purchases.filter((row) => row === bought || (!!bought?.billId && row.billId === bought.billId));
  const paid = `${formatInr(voucher.amount)} (${voucher.mode.replace("_", " ")})`;
  const left = formatInr(voucher.remainingBalanceAfter ?? 0);
  const goods = rows.map(({ quantity, unit, itemName }) => `${quantity} ${unit} ${itemName}`).join(", ");
  const bill = formatInr(sumOf(rows, ({ purchaseAmount }) => purchaseAmount));
  const past = bought ? `${bought.purchaseDate} ko ${bill} ka ${goods} udhaar liya tha. ` : "";
  // A receipt may be sent again a week later.
  const when = voucher.paymentDate === todayKey() ? "Aaj" : `${voucher.paymentDate} ko`;
  const story = `${past}${when} ${paid} payment kar diya gaya hai.`;
  // Whom the shop owes for purchase bills, too, is not told that this is all.
  const here = findSupplier(businessId, voucher.supplierId)?.office?.netOutstanding ? "is khate mein " : "";
  return `Namaste ${voucher.supplierName}, ${story} Ab ${here}baki balance ${left} hai. - ${businessName}`;
}
