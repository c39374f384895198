/**
 * Messages of a long round. A page that is loaded anew in the middle does not know whether its last one went out and asks
 * again with the same key; the customer gets it once, and the page hears what became of it.
 */
import { nowMs } from "../../shared/clock.ts";
import type { WhatsAppSendResult } from "../../shared/whatsapp.ts";
import { shopDocuments } from "../shopDocuments.ts";
import { takingTurns } from "../turns.ts";

const rememberedForMs = 60 * 60_000;
const sent = shopDocuments<Record<string, number>>("wa_sent_once", () => ({}), { isBrief: true });
const inTurn = takingTurns();

export const forgetSentKeys = (tenantId: string): Promise<void> => sent.remove(tenantId);

export function sendOnce(
  tenantId: string,
  key: string,
  send: () => Promise<WhatsAppSendResult>,
): Promise<WhatsAppSendResult> {
  if (!key) return send();
  return inTurn(`${tenantId} ${key}`, async () => {
    if (key in (await sent.read(tenantId))) return { sent: true, provider: "WHATSAPP_QR_SESSION" };
    const result = await send();
    if (result.sent) {
      await sent.change(tenantId, (known) => {
        const recent = Object.entries(known).filter(([, time]) => nowMs() - time < rememberedForMs);
        return { ...Object.fromEntries(recent), [key]: nowMs() };
      });
    }
    return result;
  });
}
