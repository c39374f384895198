/** A shop's own WhatsApp: its link, what it sends, and the bot that answers its customers. */
import { removeWhatsAppConfig } from "./config.ts";
import { forgetHandledMessages, receiveMessages } from "./inbox.ts";
import { forgetSentKeys } from "./sentOnce.ts";
import { answerMessagesWith, disconnectWhatsAppSession } from "./sessions.ts";

export { processInboundWhatsAppMessage } from "./bot.ts";
export { getTenantWhatsAppButtonConfig, saveTenantWhatsAppButtonConfig } from "./config.ts";
export { formatBrandedBillWhatsAppMessage, formatUdhaarReminderWhatsAppMessage } from "./customerMessages.ts";
export { formatWhatsAppMenuListMessage, getShopMenuForWhatsApp } from "./menu.ts";
export {
  closeWhatsAppSessions,
  disconnectWhatsAppSession,
  getWhatsAppSessionStatus,
  keepWhatsAppLinks,
  pauseWhatsAppLink,
  resumeWhatsAppLink,
  sendWhatsAppDocumentMessage,
  sendWhatsAppTextMessage,
  startWhatsAppQrSession,
} from "./sessions.ts";
export { getLiveShopProfileForWhatsApp, realPhone } from "./shopProfile.ts";

answerMessagesWith(receiveMessages);

/** When a shop is deleted for good: unlinks its phone and removes everything kept here. */
export async function removeShopWhatsApp(tenantId: string): Promise<void> {
  await disconnectWhatsAppSession(tenantId);
  await removeWhatsAppConfig(tenantId);
  await forgetHandledMessages(tenantId);
  await forgetSentKeys(tenantId);
}
