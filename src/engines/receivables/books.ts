/** What people did about dues, one list a business each. The dues themselves follow from the sales. */
import { raiseEvent } from "../../shared/events.ts";
import { defineRecordList } from "../../utils/books/recordList.ts";
import { defineBook } from "../../utils/documents/index.ts";
import type {
  CollectionNote,
  CollectionSuccess,
  DunningStage,
  PaymentAllocation,
  PaymentCollection,
  PromiseToPay,
  ReminderTemplate,
} from "./types.ts";

export const RECEIVABLES_UPDATED_EVENT = "tolvenu:receivables-updated";
const updatedEvent = RECEIVABLES_UPDATED_EVENT;

export const allocations = defineRecordList<PaymentAllocation>({
  prefix: "tolvenu_payment_allocations_v1_",
  updatedEvent,
});
/** Newest first. */
export const collections = defineRecordList<PaymentCollection>({
  prefix: "tolvenu_customer_collections_v1_",
  updatedEvent,
});
export const notes = defineRecordList<CollectionNote>({ prefix: "tolvenu_collection_notes_v1_", updatedEvent });
export const promises = defineRecordList<PromiseToPay>({ prefix: "tolvenu_promises_to_pay_v1_", updatedEvent });
export const dunningStages = defineRecordList<DunningStage>({ prefix: "tolvenu_dunning_configs_v1_", updatedEvent });
export const reminderTemplates = defineRecordList<ReminderTemplate>({
  prefix: "tolvenu_reminder_templates_v1_",
  updatedEvent,
});

const answersPrefix = "tolvenu_receivables_idempotency_v1_";

/** The answer to each payment by its idempotency key. */
export const answers = defineBook<Readonly<Record<string, CollectionSuccess>>>({
  keyOf: (businessId) => `${answersPrefix}${businessId}`,
  isKey: (key) => key.startsWith(answersPrefix),
  blank: () => ({}),
});
answers.subscribe((businessId) => raiseEvent(updatedEvent, { businessId }));
