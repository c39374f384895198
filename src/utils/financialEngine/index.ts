/** The sales ledger and the outbox of every back-office posting. */
import { stateOf } from "../books/allOrNothing.ts";
import { appendFinancialMovements, movements, removeFinancialMovements } from "./movements.ts";
import { outbox, recordOutboxEvent } from "./outbox.ts";
import { reversals } from "./reversals.ts";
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
} from "./saleRecords.ts";

export { type MoneyMove, moveMoney } from "./moveMoney.ts";
export { type AccountType, accountOfMethod, type FinancialMovement, MONEY_MOVED_EVENT } from "./movements.ts";
export type { OutboxEvent } from "./outbox.ts";
export type { SaleReversalRecord } from "./reversals.ts";
export type * from "./saleRecords.ts";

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
  /** For a posting that fails and takes its events back. */
  keepOutbox: (businessId: string) => stateOf(outbox, businessId),
  keepMovements: (businessId: string) => stateOf(movements, businessId),
  /** All that a sale or its void writes here. */
  keepSales: (businessId: string) =>
    [payments, revenue, costs, traces, reversals].map((list) => stateOf<readonly object[]>(list, businessId)),
  /** The lists themselves, for a void and for a restore. */
  saleLists: { payments, revenue, costs, traces, reversals },
  /** For a posting that waits until it is saved. */
  moneyBooks: [movements, outbox] as const,
};
