/** The links of all shops, each in its own folder, and the messages that go out through them. */
import { readdir } from "node:fs/promises";
import { setTimeout as pause } from "node:timers/promises";
import { onNotice, tellServers } from "../../db/notices.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { chatLinkTo, phoneDigits } from "../../shared/phones.ts";
import type { WhatsAppSendResult, WhatsAppSessionStatus } from "../../shared/whatsapp.ts";
import { dataPath } from "../jsonFiles.ts";
import { isShopOpen } from "../shops/isShopOpen.ts";
import { getTenantWhatsAppButtonConfig } from "./config.ts";
import type { InboundMessage, OutboundDocument, WhatsAppClient } from "./link/client.ts";
import { ShopLink } from "./link/shopLink.ts";

const links = new Map<string, ShopLink>();

const realClient = async (): Promise<WhatsAppClient> => (await import("./link/baileys.ts")).baileysClient;
let client = realClient;
let receive: (tenantId: string, messages: InboundMessage[]) => void = () => undefined;

/** Who answers the customers' messages. */
export function answerMessagesWith(answer: typeof receive): void {
  receive = answer;
}

/** Tests put a stand-in where WhatsApp would be; called without one, the real client is back. */
export function connectThrough(standIn?: WhatsAppClient): void {
  client = standIn ? async () => standIn : realClient;
}

function linkOf(tenantId: string): ShopLink {
  const key = cleanBizId(tenantId);
  let link = links.get(key);
  if (!link) {
    link = new ShopLink({
      folder: dataPath("wa_sessions", key),
      client: () => client(),
      mayConnect: () => isShopOpen(tenantId).catch(() => true),
      receive: (messages) => receive(tenantId, messages),
    });
    links.set(key, link);
  }
  return link;
}

export async function getWhatsAppSessionStatus(tenantId: string): Promise<WhatsAppSessionStatus> {
  const { status, qrDataUrl, phoneNumber, displayName, lastError } = linkOf(tenantId);
  const buttonConfig = await getTenantWhatsAppButtonConfig(tenantId);
  return { status, qrDataUrl, phoneNumber, displayName, lastError, buttonConfig };
}

export async function startWhatsAppQrSession(tenantId: string): Promise<WhatsAppSessionStatus> {
  await linkOf(tenantId).start();
  return getWhatsAppSessionStatus(tenantId);
}

export async function disconnectWhatsAppSession(tenantId: string): Promise<WhatsAppSessionStatus> {
  await linkOf(tenantId).disconnect();
  return getWhatsAppSessionStatus(tenantId);
}

/** Reconnects every shop whose phone has agreed to a link, each in the background. */
export async function restoreSavedWhatsAppSessions(): Promise<void> {
  const folders = await readdir(dataPath("wa_sessions")).catch(() => []);
  for (const tenantId of folders) {
    if (linkOf(tenantId).hasCredentials) void linkOf(tenantId).start();
  }
}

/** A shop that is out of service neither hears nor answers; its phone stays linked until it comes back. */
export const pauseWhatsAppLink = (tenantId: string): Promise<void> => tellServers(shopState, `closed ${tenantId}`);
export const resumeWhatsAppLink = (tenantId: string): Promise<void> => tellServers(shopState, `open ${tenantId}`);

const shopState = "shop-state";
onNotice(shopState, (news) => {
  const [state, tenantId] = news?.split(" ") ?? [];
  if (!tenantId) return;
  const key = cleanBizId(tenantId);
  const link = links.get(key);
  if (state === "closed") {
    links.delete(key);
    link?.close().catch((error) => console.error("[WhatsApp] A link could not be closed:", error));
  } else if (!link && linkOf(tenantId).hasCredentials) void linkOf(tenantId).start();
});

/** When the server stops; no link ends by it. */
export async function closeWhatsAppSessions(): Promise<void> {
  const open = [...links.values()];
  links.clear();
  await Promise.all(open.map((link) => link.close()));
}

const notConnected = "Shop WhatsApp is not connected yet.";

/** Never throws: what could not be sent comes back with a link that opens a chat with the same text. */
export async function sendWhatsAppTextMessage(
  tenantId: string,
  phone: string,
  text: string,
): Promise<WhatsAppSendResult> {
  const digits = normalizeWhatsAppDigits(phone);
  const fallbackUrl = chatLinkTo(digits, text);
  const refused = (error: string): WhatsAppSendResult => ({
    ...{ sent: false, provider: "WA_LINK_FALLBACK", fallbackUrl, error },
  });
  if (!digits) return refused("Valid 10-digit mobile number required.");
  const { openLink } = linkOf(tenantId);
  if (!openLink) return refused(notConnected);
  try {
    await openLink.sendText(digits, text);
    return { sent: true, provider: "WHATSAPP_QR_SESSION", fallbackUrl };
  } catch (error) {
    return refused((error as Error).message || "Failed to send WhatsApp message.");
  }
}

/** How long a saved link gets to come up when a document waits for it. */
const linkUpMs = 2500;

export async function sendWhatsAppDocumentMessage(
  tenantId: string,
  phone: string,
  document: OutboundDocument,
): Promise<WhatsAppSendResult> {
  const refused = (error: string): WhatsAppSendResult => ({ sent: false, provider: "WA_LINK_FALLBACK", error });
  const digits = normalizeWhatsAppDigits(phone);
  if (!digits) return refused("Valid 10-digit WhatsApp mobile number is required.");
  const link = linkOf(tenantId);
  if (!link.openLink && link.hasCredentials) {
    await link.start();
    await pause(linkUpMs);
  }
  if (!link.openLink) return refused(notConnected);
  try {
    await link.openLink.sendDocument(digits, document);
    return { sent: true, provider: "WHATSAPP_QR_SESSION" };
  } catch (error) {
    return refused((error as Error).message || "Failed to send WhatsApp document.");
  }
}

/** The number as WhatsApp addresses it, with its country code; "" when there is none. No country code begins with 0. */
export function normalizeWhatsAppDigits(phone: string): string {
  const digits = phoneDigits(phone).replace(/^0+/, "");
  if (digits.length === 10) return `91${digits}`;
  return digits.length > 10 && digits.length <= 15 ? digits : "";
}
