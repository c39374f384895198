/**
 * The business assistant: a typed question, answered from the shop's own figures without a model and without a network.
 * It does nothing by itself; what it proposes happens after a person's yes.
 */
export { AI_BLOCKED_ACTION_TYPES, executeAiAction, proposeAiAction, reminderNow } from "./actions.ts";
export { DeterministicAiProvider } from "./answers/index.ts";
export { clearAiAuditLogs, getAIAuditLogs, recordAiAuditLog, saveAiAuditLogs } from "./auditLog.ts";
export { ASSISTANT_UPDATED_EVENT } from "./books.ts";
export { buildAiDataContext } from "./context/index.ts";
export { deleteAiConversation, getStoredConversations, saveAiConversation } from "./conversations.ts";
export { activeAiProvider, sendAiMessage } from "./gateway.ts";
export {
  checkAiRateLimit,
  incrementAiRateCounter,
  redactAiSecrets,
  sanitizePromptInjection,
} from "./guardRails.ts";
export { classifyAiIntent } from "./intents.ts";
export { hasAiPermission } from "./rights.ts";
export type * from "./types.ts";
