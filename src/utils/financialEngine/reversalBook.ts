/** The sales that were voided; whoever counts sales or dues looks here. */
import { defineRecordList } from "../books/recordList.ts";
import { MONEY_MOVED_EVENT } from "./moneyBook.ts";

export interface SaleReversalRecord {
  id: string;
  businessId: string;
  originalSaleId: string;
  originalInvoiceNumber: string;
  reason: string;
  reversalDate: string;
  reversedByUserId: string;
  reversedByUserName: string;
  inventoryReversalMovementIds: readonly string[];
  /** Absent where no credit note was posted. */
  ledgerReversalEntryId?: string;
  paymentReversalIds: readonly string[];
  revenueReversalEntryId?: string;
  cogsReversalEntryIds: readonly string[];
  status: "COMPLETED";
}

export const reversals = defineRecordList<SaleReversalRecord>({
  prefix: "tolvenu_reversals_v1_",
  updatedEvent: MONEY_MOVED_EVENT,
  backup: "shop",
  reset: "never",
});
