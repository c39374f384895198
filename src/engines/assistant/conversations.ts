import { conversations } from "./books.ts";
import type { AiConversation } from "./types.ts";

const keptConversations = 20;

export const getStoredConversations = (businessId: string): readonly AiConversation[] => conversations.read(businessId);

/** An older one keeps its place, so that those begun last are kept. */
export function saveAiConversation(businessId: string, conversation: AiConversation): void {
  const known = getStoredConversations(businessId);
  const isKnown = known.some(({ id }) => id === conversation.id);
  const next = isKnown
    ? known.map((other) => (other.id === conversation.id ? conversation : other))
    : [conversation, ...known];
  conversations.advance(businessId, next.slice(0, keptConversations));
}

export function deleteAiConversation(businessId: string, conversationId: string): void {
  const known = getStoredConversations(businessId);
  const next = known.filter(({ id }) => id !== conversationId);
  if (next.length < known.length) conversations.advance(businessId, next);
}
