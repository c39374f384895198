/** The lists in which the back office keeps its sales and invoices, newest first. */
import { defineRecordList } from "../../utils/recordList.ts";
import type { CompletedSale, SalesInvoice } from "./types.ts";

export const SALES_UPDATED_EVENT = "tolvenu:sales-updated";

export const completedSales = defineRecordList<CompletedSale>({
  prefix: "tolvenu_completed_sales_v1_",
  updatedEvent: SALES_UPDATED_EVENT,
});

export const invoices = defineRecordList<SalesInvoice>({
  prefix: "tolvenu_invoices_v1_",
  updatedEvent: SALES_UPDATED_EVENT,
});
