/** The one way in for questions: limits, conversation, figures, answer, and a line in the log. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { debtors } from "../account/people.ts";
import { proposeAiAction } from "./actions.ts";
import { isGreeting, nobodyToRemind, otherDaysAnswer } from "./answers/general.ts";
import { DeterministicAiProvider } from "./answers/index.ts";
import { recordAiAuditLog } from "./auditLog.ts";
import { buildAiDataContext, groupOf } from "./context/index.ts";
import { namedIn } from "./context/named.ts";
import { type Debtor, receivables } from "./context/people.ts";
import { getStoredConversations, saveAiConversation } from "./conversations.ts";
import { checkAiRateLimit, incrementAiRateCounter, sanitizePromptInjection } from "./guardRails.ts";
import { classifyAiIntent, topicOf } from "./intents.ts";
import { hasAiPermission } from "./rights.ts";
import type {
  AiActionProposal,
  AiClassification,
  AiConversation,
  AiDataContext,
  AiMessage,
  AiProviderReply,
  AiRequestContext,
  AiResponseProvider,
  AiSendResult,
} from "./types.ts";

export const activeAiProvider: AiResponseProvider = new DeterministicAiProvider();

export async function sendAiMessage(
  question: string,
  request: AiRequestContext,
  conversationId?: string,
): Promise<AiSendResult> {
  const { businessId } = request;
  const limits = checkAiRateLimit(businessId);
  if (limits.isThrottled) {
    const auditId = "audit_rate_limited";
    return {
      success: false,
      message: tooManyQuestions(),
      rateLimitState: limits,
      auditId,
      error: "RATE_LIMIT_EXCEEDED",
    };
  }
  incrementAiRateCounter(businessId);

  const conversation = conversationFor(question, request, conversationId);
  const { sanitized, hasInjectionAttempt } = sanitizePromptInjection(question);
  const asked: AiMessage = {
    id: `msg_user_${nowMs()}`,
    role: "user",
    content: question,
    timestamp: nowIso(),
    isSafe: !hasInjectionAttempt,
  };
  const { unreadPeriod, ...read } = classifyAiIntent(sanitized, conversation);
  const found: AiClassification = asksForCustomer(sanitized, read, request)
    ? { ...read, intent: "RECEIVABLE_QUERY" }
    : unreadPeriod && !request.periodPreset
      ? { ...read, unreadPeriod }
      : read;
  const effective = { ...request, periodPreset: request.periodPreset ?? found.periodPreset };
  const context = contextFor(found, effective, sanitized);
  const history = [...conversation.messages, asked];
  const reply = await replyTo(sanitized, context, found, history);
  const actionProposal = reply.actionProposal ?? proposalFor(found, sanitized, effective, context);
  const isPointless = found.detectedAction === "DRAFT_WHATSAPP_REMINDER" && context.hasAccess && !actionProposal;
  const { content, suggestedQuestions } = isPointless ? nobodyToRemind : reply;
  const answer: AiMessage = {
    id: `msg_asst_${nowMs()}`,
    role: "assistant",
    content,
    timestamp: nowIso(),
    intent: found.intent,
    sources: context.sources,
    suggestedQuestions,
    actionProposal,
    metrics: context.metrics,
    periodLabel: context.periodLabel,
    branchLabel: context.branchName,
    isSafe: true,
  };
  saveAiConversation(businessId, {
    ...conversation,
    messages: [...history, answer],
    lastIntent: found.intent,
    lastPeriod: effective.periodPreset,
    updatedAt: nowIso(),
  });
  const entry = recordAiAuditLog({
    businessId,
    userId: request.userId,
    userRole: request.userRole,
    branchId: request.branchId,
    intent: found.intent,
    queryText: question,
    actionType: actionProposal?.actionType,
    actionStatus: actionProposal?.status,
    sourceDataRef: context.sources[0]?.sourceEngine,
    sanitizedResponseLength: content.length,
    hasConfirmation: actionProposal?.confirmationRequired ?? false,
    isBlocked: !context.hasAccess || hasInjectionAttempt,
    blockReason: context.accessDeniedReason ?? (hasInjectionAttempt ? "PROMPT_INJECTION_DEFENSE" : undefined),
  });
  return { success: true, message: answer, rateLimitState: checkAiRateLimit(businessId), auditId: entry.id };
}

const tooManyQuestions = (): AiMessage => ({
  id: `msg_throttle_${nowMs()}`,
  role: "assistant",
  content:
    "⏳ **Request Rate Limit Reached**\n\nYou have submitted too many requests in a short period. Please wait a moment before asking another question.",
  timestamp: nowIso(),
  isSafe: true,
});

/** "Ramesh ne aaj kitna diya" names no corner of the shop, but somebody's khata. */
const asksForCustomer = (question: string, { detectedAction }: AiClassification, request: AiRequestContext): boolean =>
  !detectedAction &&
  !topicOf(question) &&
  !isGreeting(question) &&
  hasAiPermission(request, receivables.rights) &&
  namedIn(question, debtors(request.businessId)).length > 0;

/** Answers hold what their asker may see, so nobody goes on with somebody else's conversation. */
function conversationFor(question: string, request: AiRequestContext, id?: string): AiConversation {
  const { businessId, userId, branchId } = request;
  const fresh = `conv_${businessId}_${nowMs()}`;
  const known = getStoredConversations(businessId).find((conversation) => conversation.id === (id ?? fresh));
  if (known?.userId === userId) return known;
  const now = nowIso();
  return {
    id: known ? fresh : (id ?? fresh),
    businessId,
    userId,
    branchId,
    title: `${question.slice(0, 30)}...`,
    messages: [],
    createdAt: now,
    updatedAt: now,
  };
}

function contextFor(
  { intent, detectedAction, unreadPeriod }: AiClassification,
  request: AiRequestContext,
  question: string,
): AiDataContext {
  // Whom to remind, and of how much, is only for those who may see the dues.
  if (detectedAction === "DRAFT_WHATSAPP_REMINDER") return buildAiDataContext("RECEIVABLE_QUERY", request, question);
  const context = buildAiDataContext(intent, request, question);
  return unreadPeriod && context.hasAccess ? buildAiDataContext("GENERAL_BUSINESS_QUERY", request) : context;
}

async function replyTo(
  question: string,
  context: AiDataContext,
  found: AiClassification,
  history: readonly AiMessage[],
): Promise<AiProviderReply> {
  if (found.unreadPeriod && context.hasAccess) return otherDaysAnswer(found);
  try {
    return await activeAiProvider.generateResponse(question, context, found.intent, history);
  } catch (error) {
    console.error("AI Provider Error:", error);
    return new DeterministicAiProvider().generateResponse(question, context, found.intent);
  }
}

function proposalFor(
  { detectedAction, periodPreset: period }: AiClassification,
  question: string,
  request: AiRequestContext,
  context: AiDataContext,
): AiActionProposal | undefined {
  if (!detectedAction || !context.hasAccess) return undefined;
  if (detectedAction === "DRAFT_WHATSAPP_REMINDER") {
    const { askedCustomers = [], topDebtors = [] } = context.metrics as Readonly<Record<string, Debtor[]>>;
    const debtor = (askedCustomers.length > 0 ? askedCustomers : topDebtors).find(({ outstanding }) => outstanding > 0);
    const { businessName } = context;
    return debtor && proposeAiAction(detectedAction, { period, customerId: debtor.customerId, businessName }, request);
  }
  const topic = topicOf(question);
  const reportKey = topic && groupOf[topic]?.source.reportLink;
  const taskTitle = /(?:create|add) task\W*(.+)|remind me to\s+(.+)/i.exec(question)?.slice(1).find(Boolean);
  // "expense-report" is the Expense Report.
  const reportTitle = reportKey?.replace(
    /(^|-)(\w)/g,
    (_, dash: string, letter: string) => (dash && " ") + letter.toUpperCase(),
  );
  return proposeAiAction(detectedAction, { period, reportKey, reportTitle, taskTitle }, request);
}
