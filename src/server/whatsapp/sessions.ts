/** The links of all shops and the messages that go out through them. */
import { setTimeout as pause } from "node:timers/promises";
import { errands } from "../../db/errands.ts";
import { takeLease } from "../../db/leases.ts";
import { onNotice, tellServers } from "../../db/notices.ts";
import { cleanBizId } from "../../shared/ids.ts";
import { chatLinkTo, phoneDigits } from "../../shared/phones.ts";
import { type WhatsAppSendResult, type WhatsAppSessionStatus, whatsAppNotLinked } from "../../shared/whatsapp.ts";
import { isShopOpen } from "../shops/isShopOpen.ts";
import { readWhatsAppConfig } from "./config.ts";
import type { InboundMessage, OutboundDocument, WhatsAppClient } from "./link/client.ts";
import { idleLinks, isLinkSaved, linkKeysOf } from "./link/keys.ts";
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
      keys: linkKeysOf(tenantId),
      claim: () => takeLease(`whatsapp ${tenantId}`),
      client: () => client(),
      mayConnect: () => isShopOpen(tenantId).catch(() => true),
      receive: (messages) => receive(tenantId, messages),
    });
    links.set(key, link);
  }
  return link;
}

type Errand =
  | { do: "status" | "start" | "disconnect" }
  | { do: "text"; phone: string; text: string }
  | { do: "document"; phone: string; document: Omit<OutboundDocument, "content">; content: string };
type LinkStatus = Omit<WhatsAppSessionStatus, "buttonConfig">;
/** How the link stands after it, and why it could not be done. */
type Outcome = { status: LinkStatus; error?: string };

/** Done by the server that holds the shop's link, wherever the request came in. */
const atLink = errands<Errand, Outcome>("whatsapp", async (tenantId, errand) => {
  const link = linkOf(tenantId);
  const error = await doAtLink(tenantId, link, errand);
  const { status, qrDataUrl, phoneNumber, displayName, lastError } = link;
  return { status: { status, qrDataUrl, phoneNumber, displayName, lastError }, ...(error && { error }) };
});

async function doAtLink(tenantId: string, link: ShopLink, errand: Errand): Promise<string | undefined> {
  if (errand.do === "start") await link.start();
  if (errand.do === "disconnect") await link.disconnect();
  if (errand.do === "text") {
    if (!link.openLink) return whatsAppNotLinked;
    return failureOf(link.openLink.sendText(errand.phone, errand.text), "Failed to send WhatsApp message.");
  }
  if (errand.do !== "document") return undefined;
  if (!link.openLink && (await isLinkSaved(tenantId))) {
    await link.start();
    await pause(linkUpMs);
  }
  if (!link.openLink) return whatsAppNotLinked;
  const document = { ...errand.document, content: Buffer.from(errand.content, "base64") };
  return failureOf(link.openLink.sendDocument(errand.phone, document), "Failed to send WhatsApp document.");
}

const failureOf = (sending: Promise<void>, unnamed: string): Promise<string | undefined> =>
  sending.then(
    () => undefined,
    (error: Error) => error.message || unnamed,
  );

const statusAfter = async (tenantId: string, errand: Errand): Promise<WhatsAppSessionStatus> => {
  const { status } = await atLink(tenantId, errand);
  return { ...status, buttonConfig: await readWhatsAppConfig(tenantId) };
};
export const getWhatsAppSessionStatus = (tenantId: string) => statusAfter(tenantId, { do: "status" });
export const startWhatsAppQrSession = (tenantId: string) => statusAfter(tenantId, { do: "start" });
export const disconnectWhatsAppSession = (tenantId: string) => statusAfter(tenantId, { do: "disconnect" });

/** Reconnects every shop whose phone has agreed to a link and whom no server serves, each in the background. */
export async function restoreSavedWhatsAppSessions(): Promise<void> {
  for (const tenantId of await idleLinks()) void linkOf(tenantId).start();
}

const lookAgainMs = 15_000;

/** Also takes over the links of a server that has ended. */
export function keepWhatsAppLinks(): () => Promise<void> {
  const restore = () =>
    void restoreSavedWhatsAppSessions().catch((error) => console.error("[WhatsApp] No links were restored:", error));
  restore();
  const timer = setInterval(restore, lookAgainMs).unref();
  return async () => {
    clearInterval(timer);
    await closeWhatsAppSessions();
  };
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
  } else if (!link) void restoreSavedWhatsAppSessions().catch(() => undefined);
});

/** When the server stops; no link ends by it. */
export async function closeWhatsAppSessions(): Promise<void> {
  const open = [...links.values()];
  links.clear();
  await Promise.all(open.map((link) => link.close()));
}

/** Never throws: what could not be sent comes back with a link that opens a chat with the same text. */
export async function sendWhatsAppTextMessage(
  tenantId: string,
  phone: string,
  text: string,
): Promise<WhatsAppSendResult> {
  const digits = normalizeWhatsAppDigits(phone);
  const fallbackUrl = chatLinkTo(digits, text);
  const notSent = (error: string): WhatsAppSendResult => ({
    sent: false,
    provider: "WA_LINK_FALLBACK",
    fallbackUrl,
    error,
  });
  if (!digits) return notSent("Valid 10-digit mobile number required.");
  const error = await errorOf(atLink(tenantId, { do: "text", phone: digits, text }));
  return error ? notSent(error) : { sent: true, provider: "WHATSAPP_QR_SESSION", fallbackUrl };
}

const errorOf = (errand: Promise<Outcome>): Promise<string | undefined> =>
  errand.then(
    ({ error }) => error,
    (error: Error) => error.message,
  );

/** How long a saved link gets to come up when a document waits for it. */
const linkUpMs = 2500;

export async function sendWhatsAppDocumentMessage(
  tenantId: string,
  phone: string,
  document: OutboundDocument,
): Promise<WhatsAppSendResult> {
  const notSent = (error: string): WhatsAppSendResult => ({ sent: false, provider: "WA_LINK_FALLBACK", error });
  const digits = normalizeWhatsAppDigits(phone);
  if (!digits) return notSent("Valid 10-digit WhatsApp mobile number is required.");
  const { content, ...rest } = document;
  const errand = {
    do: "document",
    phone: digits,
    document: rest,
    content: Buffer.from(content).toString("base64"),
  } as const;
  const error = await errorOf(atLink(tenantId, errand));
  return error ? notSent(error) : { sent: true, provider: "WHATSAPP_QR_SESSION" };
}

/** The number as WhatsApp addresses it, with its country code; "" when there is none. No country code begins with 0. */
export function normalizeWhatsAppDigits(phone: string): string {
  const digits = phoneDigits(phone).replace(/^0+/, "");
  if (digits.length === 10) return `91${digits}`;
  return digits.length > 10 && digits.length <= 15 ? digits : "";
}
