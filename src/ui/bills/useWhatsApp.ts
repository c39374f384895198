/** Sends a message to a customer: through the shop's linked WhatsApp, else as a chat that the cashier sends off. */
import { useCallback, useRef, useState } from "react";
import { isWhatsAppNumber, whatsAppChatLink } from "../../shared/phones.ts";
import { callServer } from "../../utils/callServer.ts";
import { showToast } from "../kit/hooks/useToast.ts";

export interface WhatsAppMessage {
  /** The server's way, such as "/api/tenants/whatsapp/send-bill", and what it wants to know. */
  route: string;
  body: object;
  phone?: string | undefined;
  /** Filled into the chat when the shop's own WhatsApp did not send; without it the server's refusal is the result. */
  fallbackText?: string;
  /** Said when it went out, or when the chat stands open. */
  texts?: { sent?: string; link?: string };
}

/** `link`: the chat is open and waits for its sender. */
export type WhatsAppResult = { how: "sent" } | { how: "link" } | { how: "failed"; reason: string };

interface SendAnswer {
  sent?: boolean;
  fallbackUrl?: string;
  message?: string;
}

const notSent = "WhatsApp message nahi gaya.";

const longestWaitMs = 30_000;
const noWord = "WhatsApp se jawab nahi aaya. Grahak se poochhein ki message mila, phir dobara dabayein.";

export async function sendOverWhatsApp(message: WhatsAppMessage, openLink = openChat): Promise<WhatsAppResult> {
  const { phone, fallbackText } = message;
  const isForChat = fallbackText !== undefined && !isWhatsAppNumber(phone);
  const answer = isForChat ? {} : await askServer(message);
  if (answer.sent) return { how: "sent" };
  // It may be on its way: a chat beside it would send it twice.
  if (answer.isUnknown) return { how: "failed", reason: noWord };
  const link =
    answer.fallbackUrl ||
    (fallbackText !== undefined && whatsAppChatLink(isWhatsAppNumber(phone) ? phone : "", fallbackText));
  if (!link) return { how: "failed", reason: answer.message || notSent };
  return openLink(link) ? { how: "link" } : { how: "failed", reason: "WhatsApp nahi khula. Dobara dabayein." };
}

/** A lost network, a refusal or an unreadable answer all mean that the shop's WhatsApp did not send; silence does not. */
async function askServer({ route, body }: WhatsAppMessage): Promise<SendAnswer & { isUnknown?: boolean }> {
  const signal = AbortSignal.timeout(longestWaitMs);
  const answer = await callServer<SendAnswer>(route, { body, signal, refused: notSent, lost: notSent });
  if (answer.success) return answer;
  return { ...answer, sent: false, isUnknown: answer.httpStatus === 0 && signal.aborted };
}

/** Answers whether the browser let it open. */
export function openChat(link: string): boolean {
  if (navigator.userActivation?.isActive === false) return false;
  // With "noopener" the answer is always null, so it says nothing about success.
  window.open(link, "_blank", "noopener,noreferrer");
  return true;
}

export function useWhatsApp(): { send(message: WhatsAppMessage): Promise<WhatsAppResult | undefined>; busy: boolean } {
  const isRunning = useRef(false);
  const [busy, setBusy] = useState(false);
  /** A chat that the browser refused to open so late; the next tap opens it without asking the server again. */
  const waiting = useRef({ message: "", link: "" });

  const send = useCallback(async (message: WhatsAppMessage) => {
    if (isRunning.current) return undefined;
    isRunning.current = true;
    setBusy(true);
    const { texts } = message;
    // The chat's text names the time and is another one with each tap.
    const sameMessage = JSON.stringify([message.route, message.phone, message.body]);
    const { message: refused, link: refusedLink } = waiting.current;
    const open = (link: string) => {
      const isOpen = openChat(link);
      waiting.current = isOpen ? { message: "", link: "" } : { message: sameMessage, link };
      return isOpen;
    };
    try {
      const isOpenNow = refusedLink !== "" && refused === sameMessage && open(refusedLink);
      const result: WhatsAppResult = isOpenNow ? { how: "link" } : await sendOverWhatsApp(message, open);
      if (result.how === "sent") showToast(texts?.sent ?? "", "success");
      if (result.how === "link") showToast(texts?.link ?? "", "success");
      if (result.how === "failed") showToast(result.reason, "warning");
      return result;
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }, []);
  return { send, busy };
}
