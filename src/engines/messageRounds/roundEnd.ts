import type { RoundCount, RoundKind } from "./roundBook.ts";

/** Raised in the window that sent the last message of a round. */
export const MESSAGE_ROUND_ENDED_EVENT = "tolvenu:message-round-ended";

export interface MessageRoundEnd extends RoundCount {
  businessId: string;
  kind: RoundKind;
}
