/**
 * Messages in the manner of WhatsApp Business: connected numbers, templates, what was sent and what became of it, and
 * who may be written to. From the page no message leaves; it is on record here until the page is loaded again. The
 * shop's own number, linked by its code, has nothing to do with it.
 */
import {
  connectWhatsAppAccount,
  getDefaultWhatsAppAccount,
  getWhatsAppAccountById,
  getWhatsAppAccounts,
  updateWhatsAppAccountStatus,
} from "../../utils/whatsappBusiness/accounts.ts";
import { isCustomerOptedOut, recordCustomerOptOut } from "../../utils/whatsappBusiness/consent.ts";
import {
  getWhatsAppMessageById,
  getWhatsAppMessages,
  retryFailedWhatsAppMessage,
  sendWhatsAppMessage,
} from "../../utils/whatsappBusiness/messages.ts";
import { getProviderAdapter, verifyWebhookSignature } from "../../utils/whatsappBusiness/providers.ts";
import {
  checkRateLimit,
  getWhatsAppAuditLogs,
  recordWhatsAppAudit,
  resetWhatsAppEngineState,
} from "../../utils/whatsappBusiness/records.ts";
import { extractTemplateVariables, renderTemplateBody } from "../../utils/whatsappBusiness/rendering.ts";
import {
  createWhatsAppTemplate,
  getWhatsAppTemplateById,
  getWhatsAppTemplates,
} from "../../utils/whatsappBusiness/templates.ts";
import {
  sendInvoiceViaWhatsApp,
  sendPaymentReceiptViaWhatsApp,
  sendPaymentReminderViaWhatsApp,
  sendRestaurantOrderUpdateViaWhatsApp,
} from "./notifications.ts";
import { getWhatsAppOverviewStats } from "./statistics.ts";
import { processWhatsAppWebhookEvent, signWebhookEvent } from "./webhooks.ts";

export { WHATSAPP_ENGINE_UPDATED_EVENT } from "../../utils/whatsappBusiness/records.ts";
export { sampleRecipient } from "../../utils/whatsappBusiness/samples.ts";
export type * from "../../utils/whatsappBusiness/types.ts";

export const WhatsAppEngine = {
  connectWhatsAppAccount,
  updateWhatsAppAccountStatus,
  getWhatsAppAccounts,
  getWhatsAppAccountById,
  getDefaultWhatsAppAccount,

  createWhatsAppTemplate,
  getWhatsAppTemplates,
  getWhatsAppTemplateById,
  extractTemplateVariables,
  renderTemplateBody,

  sendWhatsAppMessage,
  retryFailedWhatsAppMessage,
  getWhatsAppMessages,
  getWhatsAppMessageById,

  sendInvoiceViaWhatsApp,
  sendPaymentReceiptViaWhatsApp,
  sendPaymentReminderViaWhatsApp,
  sendRestaurantOrderUpdateViaWhatsApp,

  getProviderAdapter,
  verifyWebhookSignature,
  signWebhookEvent,
  processWhatsAppWebhookEvent,

  isCustomerOptedOut,
  recordCustomerOptOut,
  recordWhatsAppAudit,
  getWhatsAppAuditLogs,
  getWhatsAppOverviewStats,
  checkRateLimit,
  resetWhatsAppEngineState,
};
