/** The money of the back office: what came into which account, and what went out of it again. */
import type { AccountType } from "../../shared/waysToPay.ts";
import { addTo, defineRecordList } from "../books/recordList.ts";
import type { WrittenRecord } from "../books/records.ts";

export const MONEY_MOVED_EVENT = "tolvenu:money-moved";

export interface FinancialMovement extends WrittenRecord {
  /** On the money of a sale and of its void. */
  saleId?: string;
  invoiceId?: string;
  /** The payment, expense payment or collection behind it. */
  paymentId?: string;
  /** On the money of an expense voucher; and the drawer's own entry, when the money stands there already. */
  expenseId?: string;
  drawerEntryId?: string;
  /** On money that `moveMoney` wrote: what it was for, and who gave it or got it. */
  purpose?: string;
  partyName?: string;
  /** On money that a supplier got for older goods, or gave back. */
  supplierId?: string;
  accountType: AccountType;
  direction: "IN" | "OUT";
  amount: number;
  reference: string;
  description: string;
}

export const movements = defineRecordList<FinancialMovement>({
  prefix: "tolvenu_fin_movements_v1_",
  updatedEvent: MONEY_MOVED_EVENT,
  backup: "shop",
  reset: "never",
});

export const appendFinancialMovements = (businessId: string, added: readonly FinancialMovement[]): void =>
  addTo(movements, businessId, added);

export function removeFinancialMovements(businessId: string, ids: readonly string[]): void {
  const isKept = ({ id }: FinancialMovement) => !ids.includes(id);
  movements.advance(businessId, movements.read(businessId).filter(isKept));
}
