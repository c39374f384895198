/** The back office's own sales, apart from the counter's bills. */
import { completedSales, invoices } from "./salesBooks.ts";

export { SALES_UPDATED_EVENT } from "./salesBooks.ts";
export type * from "./types.ts";

export const salesEngine = {
  listInvoices: (businessId: string) => invoices.read(businessId),
  listCompletedSales: (businessId: string) => completedSales.read(businessId),
};
