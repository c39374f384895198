/** The ways out: a provider that sends nothing, and the Cloud API, which only a server with a token can reach. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { phoneDigits } from "../../shared/phones.ts";
import { verifyHmac } from "../hmac.ts";
import type {
  TemplateVariables,
  WhatsAppAccount,
  WhatsAppProvider,
  WhatsAppTemplate,
  WhatsAppWebhookEvent,
} from "./types.ts";

/**
 * A simulated send still reports success, so a caller that must know whether a provider took the
 * message has to look at isSimulated too.
 */
export interface ProviderSendResult {
  success: boolean;
  providerMessageId?: string;
  error?: string;
  /** No provider has the message; it is only on record. */
  isSimulated?: boolean;
}

/**
 * Both adapters answer a refusal with success false and an error text, so callers read the result
 * instead of catching an exception for it.
 */
export interface WhatsAppProviderAdapter {
  readonly providerId: WhatsAppProvider;
  sendMessage(
    account: Pick<WhatsAppAccount, "status" | "phoneNumberId">,
    recipient: string,
    body: string,
    template?: Pick<WhatsAppTemplate, "name" | "language">,
    variables?: TemplateVariables,
  ): Promise<ProviderSendResult>;
  /**
   * Pass the body as it was received wherever it is at hand; an object has to be turned into text
   * again first, and that text may differ from what was signed.
   */
  verifyWebhook(signature: string | null | undefined, payload: string | object, secret: string): boolean;
  parseWebhookEvent(rawPayload: unknown): WhatsAppWebhookEvent | undefined;
}

/** Of the body as it came in; an event that is no text yet is signed as its compact JSON. */
export const verifyWebhookSignature: WhatsAppProviderAdapter["verifyWebhook"] = (signature, payload, secret) =>
  verifyHmac(signature, webhookText(payload), secret);

/**
 * Text goes through untouched because an HMAC covers exact characters: `{ "a": 1 }` parsed and
 * written again becomes `{"a":1}`, which has another signature.
 */
export const webhookText = (payload: string | object): string =>
  typeof payload === "string" ? payload : JSON.stringify(payload);

/**
 * Gives 0 to 99,999 without padding; together with the milliseconds it keeps simulated ids apart.
 */
const drawn = (): number => Math.floor(Math.random() * 100_000);
/**
 * Looks at the leading plus and nothing after it; a missing or empty recipient gives false.
 */
const isInternational = (recipient: string | undefined): boolean => !!recipient?.startsWith("+");
const notSent = (error: string): ProviderSendResult => ({ success: false, error });

export const MockWhatsAppProviderAdapter: WhatsAppProviderAdapter = {
  providerId: "MOCK",
  async sendMessage({ status }, recipient) {
    // The account's state is judged before the number, so a disconnected account with a malformed
    // recipient reports the state.
    if (status !== "CONNECTED") return notSent(`WhatsApp account is in state ${status}. Must be CONNECTED.`);
    if (!isInternational(recipient)) {
      return notSent(`Malformed phone number: ${recipient}. Must be in E.164 format.`);
    }
    return { success: true, isSimulated: true, providerMessageId: `wamid.HBgL${nowMs()}MOCK${drawn()}` };
  },
  verifyWebhook: verifyWebhookSignature,
  // Nothing is translated here: a payload with a truthy event field is handed on as it is, and
  // anything else gives undefined.
  parseWebhookEvent: (payload) =>
    payload && (payload as WhatsAppWebhookEvent).event ? (payload as WhatsAppWebhookEvent) : undefined,
};

export interface CloudApiSettings {
  url: string;
  accessToken: string;
  phoneNumberId: string;
}

/**
 * A function and not a value, so that every send asks for the settings afresh and a changed token
 * counts from the next message on.
 */
let cloudApi = (): CloudApiSettings => ({ url: "", accessToken: "", phoneNumberId: "" });

/** A server says how it reaches the provider; a page never can, and its messages stay on record only. */
export function reachCloudApiBy(settings: typeof cloudApi): void {
  cloudApi = settings;
}

/**
 * The limit goes into the abort signal of the request; when it runs out, fetch rejects and post
 * answers undefined like any other network failure.
 */
const longestWaitMs = 15_000;

export const MetaCloudApiAdapter: WhatsAppProviderAdapter = {
  providerId: "META_CLOUD_API",
  async sendMessage(account, recipient, body, template, variables) {
    if (account.status !== "CONNECTED") {
      return notSent(`Meta Cloud API account is not connected (${account.status}).`);
    }
    if (!isInternational(recipient)) return notSent("Recipient phone number must be in E.164 canonical format.");

    const { url, accessToken, phoneNumberId } = cloudApi();
    // A token that begins with "mock_" makes no request, just like a missing one; the send then
    // ends in the simulated result below.
    if (accessToken && !accessToken.startsWith("mock_")) {
      // The server's own number wins over the one of the account; the fixed text is used when
      // neither is set.
      const id = phoneNumberId || account.phoneNumberId || "phone_id_default_tolvenu";
      // With a template the body is not sent at all: the provider gets the template's name,
      // language and values and composes the text itself. The number goes out as phoneDigits
      // returns it.
      const message = {
        messaging_product: "whatsapp",
        recipient_type: "individual",
        to: phoneDigits(recipient),
        ...(template ? asTemplate(template, variables) : { type: "text", text: { preview_url: true, body } }),
      };
      // The id is encoded so that a slash or question mark in it cannot change the path.
      const providerMessageId = await post(`${url}/v21.0/${encodeURIComponent(id)}/messages`, accessToken, message);
      if (providerMessageId) return { success: true, providerMessageId };
    }
    // Also reached after a request that was refused or timed out, so such a failure shows as a
    // simulated success and not as an error.
    return { success: true, isSimulated: true, providerMessageId: `wamid.HBgLMETA${nowMs()}${drawn()}` };
  },
  verifyWebhook: verifyWebhookSignature,
  parseWebhookEvent,
};

/**
 * The values go out by position, without their names, in the order of the object's keys: {
 * customer_name: "Guest", balance: 0 } becomes "Guest", "0". Callers must therefore list them in
 * the order of the template's placeholders. Null and undefined become empty text.
 */
function asTemplate({ name, language }: Pick<WhatsAppTemplate, "name" | "language">, variables?: TemplateVariables) {
  const parameters = Object.values(variables ?? {}).map((value) => ({ type: "text", text: String(value ?? "") }));
  // No variables at all means no components; an empty object still gives a body component with an
  // empty parameter list.
  const components = variables ? [{ type: "body", parameters }] : [];
  return { type: "template", template: { name, language: { code: language || "en_US" }, components } };
}

/** The provider's id of the message; nothing when it was refused or nobody answered. */
async function post(address: string, token: string, message: object): Promise<string | undefined> {
  // An error text may repeat what was sent, so the token is cut out before anything reaches the
  // log.
  const withoutToken = (text: string) => text.replaceAll(token, "…");
  try {
    const answer = await fetch(address, {
      method: "POST",
      headers: { Authorization: `Bearer ${token}`, "Content-Type": "application/json" },
      body: JSON.stringify(message),
      signal: AbortSignal.timeout(longestWaitMs),
    });
    if (answer.ok) {
      const { messages } = (await answer.json()) as { messages?: { id?: string }[] };
      // An accepted message without an id gets one made here; undefined would make sendMessage
      // record it as simulated.
      return messages?.[0]?.id || `wamid.${nowMs()}`;
    }
    console.warn(
      "Meta WhatsApp Cloud API error response, falling back to simulated provider:",
      withoutToken(await answer.text()),
    );
  } catch (error) {
    console.warn(
      "Meta WhatsApp Cloud API network dispatch failed, falling back to simulated queue:",
      withoutToken(String(error instanceof Error ? error.message : error)),
    );
  }
  return undefined;
}

/**
 * The payload is merely cast to this shape, not checked, so each level is optional and is read
 * with `?.`.
 */
interface CloudNotification {
  entry?: {
    changes?: {
      value?: {
        statuses?: { id: string; status: string; recipient_id: string }[];
        messages?: { id: string; from: string; text?: { body?: string } }[];
      };
    }[];
  }[];
}

/** Only the first report of a notification is read; what has another shape is taken as one that was read before. */
function parseWebhookEvent(payload: unknown): WhatsAppWebhookEvent | undefined {
  if (!payload) return undefined;
  const value = (payload as CloudNotification).entry?.[0]?.changes?.[0]?.value;
  const timestamp = nowIso();
  // Statuses go before messages: a notification with both yields the status alone. A status
  // "delivered" becomes the event "message_delivered" with the status "DELIVERED"; the timestamp
  // is the moment of reading, not the provider's.
  const report = value?.statuses?.[0];
  if (report) {
    const status = String(report.status);
    return {
      event: `message_${status}`,
      providerMessageId: report.id,
      recipient: report.recipient_id,
      status: status.toUpperCase(),
      timestamp,
    };
  }
  const message = value?.messages?.[0];
  if (message) {
    const { id, from, text } = message;
    // A message without text, such as a picture, is kept with an empty one.
    const inboundMessage = { from, text: text?.body ?? "", messageId: id, timestamp };
    return { event: "inbound_message", providerMessageId: id, timestamp, inboundMessage };
  }
  return payload as WhatsAppWebhookEvent;
}

const providerRegistry: Readonly<Record<WhatsAppProvider, WhatsAppProviderAdapter>> = {
  MOCK: MockWhatsAppProviderAdapter,
  META_CLOUD_API: MetaCloudApiAdapter,
};

/**
 * Everything but the exact "META_CLOUD_API", undefined included, gets the mock.
 */
export const getProviderAdapter = (providerType?: string): WhatsAppProviderAdapter =>
  providerType === "META_CLOUD_API" ? providerRegistry.META_CLOUD_API : providerRegistry.MOCK;
