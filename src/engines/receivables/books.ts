/** What people did about dues, one list a business each. The dues themselves follow from the sales. */
import { defineRecordList } from "../../utils/books/recordList.ts";
import type {
  CollectionNote,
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
  backup: "shop",
  reset: "never",
});
/** Newest first. */
export const collections = defineRecordList<PaymentCollection>({
  prefix: "tolvenu_customer_collections_v1_",
  updatedEvent,
  backup: "shop",
  reset: "never",
});
export const notes = defineRecordList<CollectionNote>({
  prefix: "tolvenu_collection_notes_v1_",
  updatedEvent,
  backup: "shop",
  reset: "never",
});
export const promises = defineRecordList<PromiseToPay>({
  prefix: "tolvenu_promises_to_pay_v1_",
  updatedEvent,
  backup: "shop",
  reset: "never",
});
export const dunningStages = defineRecordList<DunningStage>({
  prefix: "tolvenu_dunning_configs_v1_",
  updatedEvent,
  backup: "shop",
  reset: "never",
});
export const reminderTemplates = defineRecordList<ReminderTemplate>({
  prefix: "tolvenu_reminder_templates_v1_",
  updatedEvent,
  backup: "shop",
  reset: "never",
});
