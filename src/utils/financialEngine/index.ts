/** The sales ledger and the outbox of every back-office posting. */
import { outbox, recordOutboxEvent } from "./outbox.ts";

export type { OutboxEvent } from "./outbox.ts";

export const financialEngine = {
  recordOutboxEvent,
  getOutboxEvents: (businessId: string) => outbox.read(businessId),
  /** For a posting that fails and takes its events back. */
  outbox,
};
