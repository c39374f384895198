/** Answers without figures: who the assistant is, what may be asked, and what it does not know. */
import type { AiClassification, AiDataContext, AiProviderReply } from "../types.ts";
import { blocks, plain } from "./words.ts";

const examples = [
  ["Sales & Revenue Trends", "What was today's sales?"],
  ["Profit & Margins", "What was our profit this month?"],
  ["Inventory & Low Stock", "Which products are running low?"],
  ["Customer Receivables", "Which customers owe the most?"],
  ["Cash Flow & Forecasting", "What is our 30-day projection?"],
] as const;

export const isGreeting = (question: string): boolean =>
  question.trim() === "" ||
  /^\W*(?:hi|hii+|hello|hey|namaste|namaskar|ram ram|good (?:morning|evening|afternoon)|help|madad|नमस्ते|who are you)\b/iu.test(
    question,
  );
const isAboutRights = (question: string): boolean => /permission|request access|ijazat|अनुमति/i.test(question);

export function welcomeAnswer({ businessName }: AiDataContext, question: string): AiProviderReply {
  if (isAboutRights(question)) return rightsAnswer;
  return {
    content: blocks(
      isGreeting(question)
        ? []
        : ["I don't know the answer to that: it is not in your shop's books, or I did not understand it."],
      `👋 Hello! I am your **Tolvenu AI Business Assistant** for **${plain(businessName)}**.`,
      [
        "I can analyze your authoritative business data across:",
        ...examples.map(([topic, example]) => `• **${topic}** ("${example}")`),
        "• **Safe Business Actions** (Prepare WhatsApp payment reminder drafts, open reports).",
      ],
      "How can I assist your business today?",
    ),
    suggestedQuestions: [
      "What was today's sales revenue?",
      "Which products are low in stock?",
      "Who are our top debtor customers?",
      "What is our Business Health Score?",
    ],
  };
}

const rightsAnswer: AiProviderReply = {
  content: "The shop's owner decides what each person may see. Ask the owner to open it under **Staff & Permissions**.",
  suggestedQuestions: [],
};

export const deniedAnswer = ({ accessDeniedReason }: AiDataContext): AiProviderReply => ({
  content: `🔒 **Access Denied**: ${accessDeniedReason || "You do not have permission to view this domain."}`,
  suggestedQuestions: ["What are my available permissions?", "How do I request access?"],
});

export const actionAnswer: AiProviderReply = {
  content:
    "⚡ I have prepared the requested action for your review. Please confirm below if you would like to proceed.",
  suggestedQuestions: ["Show sales trend report"],
};

export const nobodyToRemind: AiProviderReply = {
  content: "✅ There is nobody to remind: no open balance stands in the khata for this.",
  suggestedQuestions: ["Which customers have outstanding dues?"],
};

/** Figures of other days than those asked for would be a wrong answer. */
export const otherDaysAnswer = ({ unreadPeriod }: AiClassification): AiProviderReply => ({
  content: blocks(
    `I can't look up figures for "${plain(unreadPeriod)}".`,
    "I know today and yesterday, and this or the last week, month, quarter and year. For any other days choose them in **Reports**.",
  ),
  suggestedQuestions: ["What was today's sales revenue?", "What was our total sales revenue this month?"],
});
