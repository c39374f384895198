/** The sales ledger and the outbox of every back-office posting. */
import { appendFinancialMovements, movements, removeFinancialMovements } from "./moneyBook.ts";
import { outbox, recordOutboxEvent } from "./outbox.ts";
import { reversals } from "./reversalBook.ts";
import {
  appendCascadeTrace,
  computeGrossProfitSummary,
  costs,
  findCascadeTrace,
  payments,
  recordRevenueEntry,
  recordSalePayments,
  revenue,
  traces,
} from "./saleBooks.ts";

export { type FinancialMovement, MONEY_MOVED_EVENT } from "./moneyBook.ts";
export { type MoneyMove, moveMoney } from "./moveMoney.ts";
export type { OutboxEvent } from "./outbox.ts";
export type { SaleReversalRecord } from "./reversalBook.ts";
export type * from "./saleBooks.ts";

export const financialEngine = {
  getFinancialMovements: (businessId: string) => movements.read(businessId),
  appendFinancialMovements,
  removeFinancialMovements,
  getSaleReversals: (businessId: string) => reversals.read(businessId),

  recordSalePayments,
  getPaymentRecords: (businessId: string) => payments.read(businessId),
  recordRevenueEntry,
  getRevenueEntries: (businessId: string) => revenue.read(businessId),
  getCogsEntries: (businessId: string) => costs.read(businessId),
  computeGrossProfitSummary,
  appendCascadeTrace,
  findCascadeTrace,
  getCascadeTraces: (businessId: string) => traces.read(businessId),

  recordOutboxEvent,
  getOutboxEvents: (businessId: string) => outbox.read(businessId),
  /** The lists themselves, for a void. */
  saleLists: { payments, revenue, costs, traces, reversals },
};
