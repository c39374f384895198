/**
 * Customers' messages on their way to the bot. WhatsApp delivers again what it is not sure about, and after a new
 * link also what is days old: only a fresh message is answered, and only once, also across a restart.
 */
import { nowMs } from "../../shared/clock.ts";
import { shopDocuments } from "../shopDocuments.ts";
import { isShopOpen } from "../shops/isShopOpen.ts";
import { processInboundWhatsAppMessage } from "./bot.ts";
import type { InboundMessage } from "./link/client.ts";

const freshForMs = 10 * 60_000;
/** Sender and message id to the time at which it was sent; what is no longer fresh needs no remembering. */
const handled = shopDocuments<Record<string, number>>("wa_handled", () => ({}));

export const forgetHandledMessages = (tenantId: string): Promise<void> => handled.remove(tenantId);

export async function receiveMessages(tenantId: string, messages: readonly InboundMessage[]): Promise<void> {
  for (const message of messages) {
    try {
      if (!isFresh(message.sentAt.getTime()) || !(await isFirst(tenantId, message))) continue;
      if (!(await isShopOpen(tenantId))) continue;
      await processInboundWhatsAppMessage(tenantId, {
        customerPhone: message.phone,
        customerName: message.name,
        incomingText: message.text,
        sendReply: true,
      });
    } catch (error) {
      console.error(`[WhatsApp] Message ${message.id} to shop ${tenantId} was not answered:`, error);
    }
  }
}

const isFresh = (sentAt: number): boolean => nowMs() - sentAt <= freshForMs;

/** Noted on disk before it is answered: rather no answer after a crash, and the customer asks again, than food twice. */
async function isFirst(tenantId: string, { id, phone, sentAt }: InboundMessage): Promise<boolean> {
  const key = `${phone}/${id}`;
  let isNew = false;
  await handled.change(tenantId, (known) => {
    isNew = !(key in known);
    if (!isNew) return known;
    const fresh = Object.entries(known).filter(([, time]) => isFresh(time));
    return { ...Object.fromEntries(fresh), [key]: sentAt.getTime() };
  });
  return isNew;
}
