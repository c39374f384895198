/** The lists in which the back office keeps its sales and invoices, newest first. */

import { defineRecordList } from "../../utils/books/recordList.ts";
import { defineBook } from "../../utils/documents/index.ts";
import type {
  CompletedSale,
  PosCart,
  SaleIdempotencyRecord,
  SalePaymentLine,
  SalesAuditRecord,
  SalesInvoice,
} from "./types.ts";

export const SALES_UPDATED_EVENT = "tolvenu:sales-updated";

export const completedSales = defineRecordList<CompletedSale>({
  prefix: "tolvenu_completed_sales_v1_",
  backup: "shop",
  reset: "never",
  updatedEvent: SALES_UPDATED_EVENT,
});

export const invoices = defineRecordList<SalesInvoice>({
  prefix: "tolvenu_invoices_v1_",
  backup: "shop",
  reset: "never",
  updatedEvent: SALES_UPDATED_EVENT,
});

export const heldCarts = defineRecordList<PosCart>({
  prefix: "tolvenu_held_carts_v1_",
  backup: "shop",
  reset: "never",
  updatedEvent: SALES_UPDATED_EVENT,
});

/** The one touched last comes first. */
export const saleAnswers = defineRecordList<SaleIdempotencyRecord>({
  prefix: "tolvenu_sales_idempotency_v1_",
  backup: { staysHere: "the second press comes from the device of the first" },
  reset: "never",
});

/** The newest at the end. */
export const salePaymentLines = defineRecordList<SalePaymentLine>({
  prefix: "tolvenu_payment_records_v1_",
  backup: "shop",
  reset: "never",
});

export const salesAudit = defineRecordList<SalesAuditRecord>({
  prefix: "tolvenu_sales_audit_v1_",
  backup: "shop",
  reset: "never",
});

const sequencePrefix = "tolvenu_invoice_sequence_v1_";

/** The last number given to an invoice. */
export const invoiceSequence = defineBook<{ lastSeq?: number }>({
  keyOf: (businessId) => `${sequencePrefix}${businessId}`,
  isKey: (key) => key.startsWith(sequencePrefix),
  blank: () => ({}),
  backup: "shop",
  reset: "never",
  afterFailure: ["lastSeq"],
});
