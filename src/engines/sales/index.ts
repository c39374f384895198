/** The back office's own sales, apart from the counter's bills: cart, invoice, and what a sale does to every book. */
import {
  calculateLineTax,
  createPosCart,
  createWalkInCustomer,
  deleteHeldCart,
  holdCart,
  listHeldCarts,
  recalculateCart,
  searchPosProducts,
  validateStoreCredit,
} from "./cart.ts";
import {
  assumedCostOf,
  completeSale,
  failSaleIdempotency,
  nextInvoiceNumber,
  recordCogsEntries,
  withoutChange,
} from "./completeSale.ts";
import { completedSales, invoices, saleAnswers, salePaymentLines, salesAudit } from "./salesBooks.ts";
import { voidSaleCascade } from "./voidSale.ts";

export { SALES_UPDATED_EVENT } from "./salesBooks.ts";
export type * from "./types.ts";

export const salesEngine = {
  createWalkInCustomer,
  searchPosProducts,
  calculateLineTax,
  recalculateCart,
  createPosCart,
  validateStoreCredit,
  holdCart,
  listHeldCarts,
  deleteHeldCart,

  completeSale,
  failSaleIdempotency,
  nextInvoiceNumber,
  recordCogsEntries,
  assumedCostOf,
  withoutChange,
  voidSaleCascade,

  listInvoices: (businessId: string) => invoices.read(businessId),
  listCompletedSales: (businessId: string) => completedSales.read(businessId),
  listSaleIdempotencyRecords: (businessId: string) => saleAnswers.read(businessId),
  listSalePaymentRecords: (businessId: string) => salePaymentLines.read(businessId),
  listSalesAuditLogs: (businessId: string) => salesAudit.read(businessId),
};
