/*
 * Keeps a shop's round of messages going while the shop is open and shows a toast when the round
 * ends. Starting the work first listens for the end event and then asks the lazily loaded engine
 * to continue the round. The function it returns undoes both. The toast's words and tone are
 * worked out from the counts that the event carries.
 */
import { MESSAGE_ROUND_ENDED_EVENT, type MessageRoundEnd } from "../../engines/messageRounds/roundEnd.ts";
import { groupIndian } from "../../shared/money.ts";
import { showToast } from "../../ui/kit/hooks/useToast.ts";
import type { ShopWork } from "../../ui/page/view.ts";

/** A round of messages goes on whichever screen is open, also after a reload, and says at its end what came of it. */
export const messageRounds: ShopWork = ({ businessId }) => {
  // The import is started once and its promise kept. Continuing and leaving both hang on it in
  // that order, so even a stop before the engine has loaded runs leaveRound after continueRound.
  const engine = import("../../engines/messageRounds/index.ts");
  const tell = (event: Event) => {
    const end = (event as CustomEvent<MessageRoundEnd>).detail;
    // The event goes through window, where a round of another shop may be reported too; only this
    // shop's end is told.
    if (end.businessId === businessId) showToast(...endText(end), 8000);
  };
  // Listening starts before the round is continued, so that a round which ends at once is still
  // reported.
  window.addEventListener(MESSAGE_ROUND_ENDED_EVENT, tell);
  void engine.then(({ continueRound }) => continueRound(businessId)).catch(() => undefined);
  return () => {
    window.removeEventListener(MESSAGE_ROUND_ENDED_EVENT, tell);
    void engine.then(({ leaveRound }) => leaveRound(businessId)).catch(() => undefined);
  };
};

function endText({ kind, total, sent, skipped, failed }: MessageRoundEnd): [string, "success" | "warning"] {
  // Success needs at least one sent and none failed. Skipped ones do not spoil it, but a round
  // that sent nothing is a warning.
  const tone = sent > 0 && failed === 0 ? "success" : "warning";
  // With 2 skipped and 1 failed this gives "2 skipped, 1 failed"; a zero count drops out. With
  // both zero it is empty, and so is the addition made from it below.
  const rest = [skipped > 0 && `${skipped} skipped`, failed > 0 && `${failed} failed`].filter(Boolean).join(", ");
  const others = rest && ` ${rest}.`;
  if (kind === "CAMPAIGN") {
    return [`Campaign broadcast finished: ${groupIndian(sent)}/${groupIndian(total)} delivered!${others}`, tone];
  }
  if (sent > 0) return [`Sent ${sent}/${total} Udhaar reminders directly via Connected WhatsApp!${others}`, tone];
  if (failed === 0) return [`Koi reminder nahi gaya.${others}`, tone];
  return [`Connect Shop WhatsApp QR above first to send bulk reminders automatically.${others}`, tone];
}
