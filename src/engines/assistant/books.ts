/** What the assistant keeps of a business: its conversations, and who asked what. */
import { defineRecordList } from "../../utils/books/recordList.ts";
import type { AiAuditEntry, AiConversation } from "./types.ts";

export const ASSISTANT_UPDATED_EVENT = "tolvenu:assistant-updated";
const updatedEvent = ASSISTANT_UPDATED_EVENT;

/** Newest begun first. Old answers quote the figures of bills that a reset takes away. */
export const conversations = defineRecordList<AiConversation>({
  prefix: "tolvenu_ai_conversations_v1_",
  updatedEvent,
  backup: "shop",
  reset: "clearBills",
});

/** Newest first. */
export const auditLog = defineRecordList<AiAuditEntry>({
  prefix: "tolvenu_ai_audit_logs_v1_",
  updatedEvent,
  backup: "shop",
  reset: "never",
});
