/**
 * What the back office took and paid, as the drawer and the bank feel it. Its journals only ever grow: undone money comes back
 * on its own day. The counter's figures have this money once this file is loaded, so whoever shows them asks here.
 */
import type { DayKey } from "../../shared/days.ts";
import { raiseEvent } from "../../shared/events.ts";
import { oncePerVersion, oncePerVersions } from "../../shared/lists.ts";
import { wayOfAccount } from "../../shared/waysToPay.ts";
import {
  countOutsideMoney,
  DUKAN_STORE_UPDATED_EVENT,
  DukanStoreEngine,
  type DukanSummary,
  type OutsideMoney,
} from "../../utils/dukanStoreEngine/index.ts";
import { type FinancialMovement, movements } from "../../utils/financialEngine/moneyBook.ts";
import { revenue } from "../../utils/financialEngine/saleBooks.ts";
import { drawerUser } from "../expenses/drawerUser.ts";
import { book as purchaseBook, readPurchases } from "../purchases/purchaseBook.ts";
import type { PurchaseFinancialMovement, PurchaseInvoice } from "../purchases/types.ts";
import { backOfficeSales } from "./invoices.ts";

const outsideOf = oncePerVersion((movement: FinancialMovement): OutsideMoney => {
  const { purpose, direction, saleId } = movement;
  if (purpose && !saleId) return { ...asOutside(movement, `OTHER_${direction}`), label: purpose };
  if (movement.supplierId) return asOutside(movement, "PURCHASE");
  const isVoucher = movement.expenseId || movement.id.startsWith("fin_mvt_exp");
  return asOutside(movement, saleId ? "SALE" : isVoucher ? "EXPENSE" : "COLLECTION");
});

/** People know a purchase by whom it was bought from. */
const paidToSupplier = oncePerVersion((movement: PurchaseFinancialMovement): OutsideMoney => {
  const invoice = invoicesById(readPurchases(movement.businessId).invoices).get(movement.invoiceId);
  const moved = asOutside(movement, "PURCHASE");
  if (!invoice) return moved;
  return { ...moved, text: `${invoice.supplierSnapshot.supplierName}, ${invoice.purchaseInvoiceNumber}` };
});
const invoicesById = oncePerVersion(
  (invoices: readonly PurchaseInvoice[]) => new Map(invoices.map((invoice) => [invoice.id, invoice])),
);

/** The money of such a voucher stands among the drawer's own expenses. */
export const isDrawersOwn = ({ drawerEntryId, createdByUserId, id }: FinancialMovement): boolean =>
  !!drawerEntryId || (createdByUserId === drawerUser && id.startsWith("fin_mvt_exp"));

const journal = oncePerVersions(
  (
    purchases: readonly PurchaseFinancialMovement[],
    movements: readonly FinancialMovement[],
  ): readonly OutsideMoney[] => [
    ...purchases.map(paidToSupplier),
    ...movements.filter((movement) => !isDrawersOwn(movement)).map(outsideOf),
  ],
);

const asOutside = (
  movement: FinancialMovement | PurchaseFinancialMovement,
  purpose: OutsideMoney["purpose"],
): OutsideMoney => ({
  id: movement.id,
  createdAt: movement.createdAt,
  purpose,
  purse: movement.accountType === "CASH" ? "CASH" : "UPI",
  way: wayOfAccount(movement.accountType),
  amount: movement.direction === "IN" ? movement.amount : -movement.amount,
  text: movement.description.replace(paymentWords, ""),
});

/** The purse stands beside every line; what is left names the voucher or the supplier. */
const paymentWords = /^Expense payment via \w+ for |^Paid to | via [A-Z_]+$/g;

/** Every rupee of the back office that no counter book has. */
export const backOfficeMoney = (businessId: string): readonly OutsideMoney[] =>
  journal(readPurchases(businessId).financialMovements, movements.read(businessId));

/**
 * Of what the back office wrote down, all since the books were joined. Before, the owner kept the drawer right by hand; that
 * money must not leave it a second time, and its sales stand on the same days.
 */
function sinceJoined<One extends { createdAt: string }>(read: (businessId: string) => readonly One[]) {
  const none: readonly One[] = [];
  const since = oncePerVersions((all: readonly One[], joinedAt: string): readonly One[] =>
    all.filter(({ createdAt }) => createdAt > joinedAt),
  );
  return (businessId: string): readonly One[] => {
    const { booksJoinedAt } = DukanStoreEngine.getState(businessId);
    return booksJoinedAt ? since(read(businessId), booksJoinedAt) : none;
  };
}

/** From a shop's first day with one account on, the back office's cash counts in the drawer. */
export const beginOneAccount = (businessId: string): void =>
  DukanStoreEngine.joinBooks(
    businessId,
    backOfficeMoney(businessId).map(({ createdAt }) => createdAt),
  );

countOutsideMoney(sinceJoined(backOfficeMoney), sinceJoined(backOfficeSales));

export { outsideMoney, outsideSales } from "../../utils/dukanStoreEngine/outsideMoney.ts";

/** The counter's day (today, unless told), and its drawer now. */
export const counterSummary = (businessId: string, day?: DayKey): DukanSummary =>
  DukanStoreEngine.getSummary(businessId, day);

const redraw = () => raiseEvent(DUKAN_STORE_UPDATED_EVENT);
movements.subscribe(redraw);
// An invoice on credit moves no money.
revenue.subscribe(redraw);
purchaseBook.subscribe(redraw);
