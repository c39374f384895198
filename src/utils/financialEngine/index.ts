/** The sales ledger and the outbox of every back-office posting. */
import { stateOf } from "../posting/allOrNothing.ts";
import { appendFinancialMovements, movements, removeFinancialMovements } from "./movements.ts";
import { outbox, recordOutboxEvent } from "./outbox.ts";
import { reversals } from "./reversals.ts";

export { type AccountType, accountOfMethod, type FinancialMovement, MONEY_MOVED_EVENT } from "./movements.ts";
export type { OutboxEvent } from "./outbox.ts";
export type { SaleReversalRecord } from "./reversals.ts";

export const financialEngine = {
  getFinancialMovements: (businessId: string) => movements.read(businessId),
  appendFinancialMovements,
  removeFinancialMovements,
  getSaleReversals: (businessId: string) => reversals.read(businessId),

  recordOutboxEvent,
  getOutboxEvents: (businessId: string) => outbox.read(businessId),
  /** For a posting that fails and takes its events back. */
  keepOutbox: (businessId: string) => stateOf(outbox, businessId),
  keepMovements: (businessId: string) => stateOf(movements, businessId),
  /** For a posting that waits until it is saved. */
  moneyBooks: [movements, outbox] as const,
};
