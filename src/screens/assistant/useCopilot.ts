/** The conversation on the screen: questions are shown at once, and their answers are worked out right after. */
import { useEffect, useRef, useState } from "react";
import {
  type AiIntent,
  type AiMessage,
  type AiRequestContext,
  buildAiDataContext,
  checkAiRateLimit,
  deleteAiConversation,
  getStoredConversations,
  sendAiMessage,
} from "../../engines/assistant/index.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { sentenceOf } from "../../shared/refused.ts";
import { painted } from "../../ui/kit/hooks/painted.ts";
import { whenIdle } from "../../ui/kit/hooks/whenIdle.ts";

const said = (kind: string, content: string, suggestedQuestions: readonly string[] = []): AiMessage => ({
  id: `msg_${kind}_${nowMs()}`,
  role: "assistant",
  content,
  timestamp: nowIso(),
  suggestedQuestions,
  isSafe: true,
});

const welcome = () =>
  said(
    "welcome",
    "👋 **Welcome to Tolvenu AI Business Intelligence!**\n\nI am your intelligent assistant connected to your store's authoritative financial and inventory engines. I can analyze sales trends, profit margins, stock levels, receivables, and draft WhatsApp payment reminders.\n\n*Select a suggested topic below or type any business question.*",
    [
      "What was today's sales revenue?",
      "Which products are low in stock?",
      "Who are our top debtor customers?",
      "What is our Business Health Score?",
    ],
  );

const cleared = () =>
  said("welcome", "✨ Conversation history cleared. How can I help your business right now?", [
    "What was today's sales revenue?",
    "Which products are low in stock?",
    "What is our gross profit this month?",
  ]);

const newConversation = (businessId: string) => `conv_${businessId}_${nowMs()}`;

/** Everybody goes on with the own conversation: answers hold what their asker may see. */
function begin(businessId: string, userId: string) {
  const last = getStoredConversations(businessId).find((conversation) => conversation.userId === userId);
  return {
    id: last?.id ?? newConversation(businessId),
    messages: last?.messages ?? [welcome()],
    limits: checkAiRateLimit(businessId),
  };
}

export function useCopilot(asker: AiRequestContext) {
  const { businessId, userId } = asker;
  const [conversation, setConversation] = useState(() => begin(businessId, userId));
  const [isBusy, setBusy] = useState(false);
  const isAsking = useRef(false);

  useEffect(() => getReady(asker), [asker]);

  const add = (message: AiMessage) => setConversation((now) => ({ ...now, messages: [...now.messages, message] }));

  const ask = async (text: string, branchId: string | undefined) => {
    const question = text.trim();
    if (!question || isAsking.current) return;
    isAsking.current = true;
    setBusy(true);
    add({ id: `msg_user_${nowMs()}`, role: "user", content: question, timestamp: nowIso(), isSafe: true });
    try {
      await painted();
      const { message, rateLimitState: limits } = await sendAiMessage(
        question,
        { ...asker, branchId },
        conversation.id,
      );
      setConversation((now) => ({ ...now, messages: [...now.messages, message], limits }));
    } catch (error) {
      const reason = sentenceOf(error, "AI Assistant is temporarily unavailable. Please try again.");
      add(said("err", `⚠️ **Error Processing Request**: ${reason}`));
    } finally {
      isAsking.current = false;
      setBusy(false);
    }
  };

  const clear = () => {
    deleteAiConversation(businessId, conversation.id);
    setConversation({ ...conversation, id: newConversation(businessId), messages: [cleared()] });
  };

  return { ...conversation, isBusy, ask, clear };
}

/** The first look at a year of bills takes its time: it is taken while the question is still being typed. */
function getReady(asker: AiRequestContext): () => void {
  const [next, ...rest] = ["SALES_QUERY", "PROFIT_QUERY", "CASH_FLOW_QUERY", "BUSINESS_HEALTH_QUERY"] as const;
  const look = (intent: AiIntent, others: readonly AiIntent[]): (() => void) => {
    let cancel = whenIdle(() => {
      // Whoever may not see them is told so when he asks.
      if (asker.userRole === "CLIENT_ADMIN") buildAiDataContext(intent, asker);
      const [following, ...more] = others;
      if (following) cancel = look(following, more);
    });
    return () => cancel();
  };
  return look(next, rest);
}
