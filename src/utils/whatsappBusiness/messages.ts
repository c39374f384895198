import { nowIso } from "../../shared/clock.ts";
import { prepend } from "../../shared/lists.ts";
import { normalizePhoneNumber } from "../../shared/phones.ts";
import { customerEngine } from "../customerEngine/index.ts";
import { getDefaultWhatsAppAccount, getWhatsAppAccountById } from "./accounts.ts";
import { findCustomerByPhone } from "./consent.ts";
import { getProviderAdapter, type ProviderSendResult } from "./providers.ts";
import {
  changeMessage,
  checkRateLimit,
  isOfBranch,
  keepRecords,
  numberedId,
  recordsOf,
  recordWhatsAppAudit,
} from "./records.ts";
import { renderTemplateBody } from "./rendering.ts";
import { getWhatsAppTemplateById } from "./templates.ts";
import type {
  MessageStatus,
  WhatsAppActor,
  WhatsAppMessage,
  WhatsAppMessageResult,
  WhatsAppSendRequest,
} from "./types.ts";

const mostInAMinute = 120;
const systemUser: WhatsAppActor = { id: "usr_sys", name: "System User" };
export const notSent = (error: string): WhatsAppMessageResult => ({ success: false, error });

/** A refused request leaves no trace; one that got as far as the provider always leaves a message. */
export async function sendWhatsAppMessage(request: WhatsAppSendRequest): Promise<WhatsAppMessageResult> {
  const { businessId, branchId, templateId, variables = {}, category = "TRANSACTIONAL" } = request;
  const { contentReference, isManualResend = false, actor = systemUser } = request;
  if (!checkRateLimit(businessId, mostInAMinute)) {
    return notSent("Rate limit exceeded. Please wait a moment before sending more messages.");
  }
  const recipient = normalizePhoneNumber(request.recipientPhone);
  if (recipient.length < 10) return notSent(`Invalid recipient phone number: ${request.recipientPhone}`);

  const customer = request.customerId
    ? customerEngine.getCustomerById(businessId, request.customerId)
    : findCustomerByPhone(businessId, recipient);
  if (category === "MARKETING" && customer?.whatsappOptIn === "OPTED_OUT") {
    return notSent(`Recipient ${customer.name} (${recipient}) has OPTED OUT of WhatsApp marketing messages.`);
  }

  const account = request.whatsappAccountId
    ? getWhatsAppAccountById(businessId, request.whatsappAccountId)
    : getDefaultWhatsAppAccount(businessId, branchId);
  if (!account) return notSent("No active WhatsApp account configured for this business/branch.");
  if (account.status !== "CONNECTED") {
    return notSent(`WhatsApp account is in state ${account.status}. Must be CONNECTED.`);
  }

  const idempotencyKey = request.idempotencyKey || documentKey(businessId, contentReference, recipient);
  const earlier = idempotencyKey && !isManualResend && findSent(businessId, idempotencyKey);
  if (earlier) return { success: true, message: earlier, isDuplicate: true };

  const template = templateId ? getWhatsAppTemplateById(businessId, templateId) : undefined;
  if (template === null) return notSent("Selected WhatsApp template not found.");
  if (template && template.status !== "APPROVED") {
    return notSent(`Template "${template.name}" is ${template.status}. Only APPROVED templates can be sent.`);
  }
  const text = template ? renderTemplateBody(template, variables) : (request.directText ?? "");
  if (!text.trim()) return notSent("Message body cannot be empty.");

  const now = nowIso();
  const messageBranch = branchId || account.branchId;
  const message: WhatsAppMessage = {
    messageId: numberedId("msg", 10_000),
    businessId,
    ...(messageBranch && { branchId: messageBranch }),
    ...(customer && { customerId: customer.id, customerName: customer.name }),
    whatsappAccountId: account.whatsappAccountId,
    ...(template && { templateId: template.templateId, templateName: template.name }),
    recipient,
    messageType: category,
    ...(contentReference && { contentReference }),
    direction: "OUTBOUND",
    status: "QUEUED",
    renderedBody: text,
    ...(idempotencyKey && { idempotencyKey }),
    retryCount: 0,
    isManualResend,
    createdAt: now,
    updatedAt: now,
  };
  // On record before the provider is asked: the same request a moment later finds it.
  keepRecords(businessId, { messages: prepend(message, recordsOf(businessId).messages) });

  const audit = (event: "MESSAGE_SENT" | "MESSAGE_FAILED", details: string) =>
    recordWhatsAppAudit(businessId, event, details, actor, branchId, customer?.id, message.messageId);
  const sending = getProviderAdapter(account.provider);
  const result = await deliver(message, () =>
    sending.sendMessage(account, recipient, text, template, template && variables),
  );
  if (result.success) {
    const { providerMessageId = "" } = result.message ?? {};
    const whom = `${recipient} (${customer?.name ?? "Guest"})`;
    audit("MESSAGE_SENT", `Sent ${category} message to ${whom}. Provider ID: ${providerMessageId}`);
  } else {
    const deed = result.isThrown ? "Exception sending message" : "Failed to send message";
    audit("MESSAGE_FAILED", `${deed} to ${recipient}: ${result.error}`);
  }
  const { isThrown, ...answer } = result;
  return answer;
}

const documentKey = (
  businessId: string,
  reference: WhatsAppSendRequest["contentReference"],
  recipient: string,
): string | undefined => reference && [businessId, reference.documentType, reference.documentId, recipient].join("_");

const findSent = (businessId: string, key: string): WhatsAppMessage | undefined =>
  recordsOf(businessId).messages.find(({ idempotencyKey, status }) => idempotencyKey === key && status !== "FAILED");

/** Hands a message to the provider and writes down what became of it. */
async function deliver(
  { businessId, messageId }: WhatsAppMessage,
  send: () => Promise<ProviderSendResult>,
): Promise<WhatsAppMessageResult & { isThrown?: boolean }> {
  const keep = (changes: Partial<WhatsAppMessage>) => changeMessage(businessId, messageId, changes)!;
  keep({ status: "SENDING" });
  const outcome = await send().catch((failure: unknown) => {
    const words = failure instanceof Error ? failure.message : "";
    return { success: false, error: words || "Network exception during send", isThrown: true } as const;
  });
  if (outcome.success) {
    const { providerMessageId, isSimulated } = outcome as ProviderSendResult;
    const message = keep({
      status: "SENT",
      ...(providerMessageId && { providerMessageId }),
      isSimulated: isSimulated === true,
      sentAt: nowIso(),
      failureReason: "",
    });
    return { success: true, message };
  }
  const error = outcome.error || "Provider rejected message";
  const message = keep({ status: "FAILED", failedAt: nowIso(), failureReason: error });
  return { success: false, error, message, ...("isThrown" in outcome && { isThrown: true }) };
}

export async function retryFailedWhatsAppMessage(
  businessId: string,
  messageId: string,
  actor: WhatsAppActor,
): Promise<WhatsAppMessageResult> {
  const message = getWhatsAppMessageById(businessId, messageId);
  if (!message) return notSent("Message not found or unauthorized.");
  if (message.status !== "FAILED") {
    return notSent(`Cannot retry message with status "${message.status}". Only FAILED messages can be retried.`);
  }
  const account = getWhatsAppAccountById(businessId, message.whatsappAccountId);
  if (account?.status !== "CONNECTED") return notSent("Connected WhatsApp account is required to retry.");

  const { recipient, renderedBody, retryCount, branchId, customerId } = message;
  changeMessage(businessId, messageId, { retryCount: retryCount + 1 });
  const { isThrown, ...result } = await deliver(message, () =>
    getProviderAdapter(account.provider).sendMessage(account, recipient, renderedBody),
  );
  if (result.success) {
    const details = `Retried message ${messageId} to ${recipient}. Now SENT.`;
    recordWhatsAppAudit(businessId, "MESSAGE_RETRIED", details, actor, branchId, customerId, messageId);
  }
  return result;
}

export interface MessageFilter {
  branchId?: string | undefined;
  customerId?: string;
  status?: MessageStatus | "ALL";
  direction?: WhatsAppMessage["direction"] | "ALL";
}

export function getWhatsAppMessages(businessId: string, filter: MessageFilter = {}): WhatsAppMessage[] {
  const { branchId, customerId, status = "ALL", direction = "ALL" } = filter;
  return recordsOf(businessId).messages.filter(
    (message) =>
      isOfBranch(branchId)(message) &&
      (!customerId || message.customerId === customerId) &&
      (status === "ALL" || message.status === status) &&
      (direction === "ALL" || message.direction === direction),
  );
}

export const getWhatsAppMessageById = (businessId: string, messageId: string): WhatsAppMessage | null =>
  recordsOf(businessId).messages.find((message) => message.messageId === messageId) ?? null;
