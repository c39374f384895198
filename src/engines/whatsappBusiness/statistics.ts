/*
 * Sums up the messages, customers, accounts and templates of a business as figures for an
 * overview. Everything is read afresh on each call and nothing is kept. A branch narrows the
 * messages and the accounts, while customers and templates are counted for the whole business.
 */
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { getWhatsAppAccounts } from "../../utils/whatsappBusiness/accounts.ts";
import { getWhatsAppMessages } from "../../utils/whatsappBusiness/messages.ts";
import { getWhatsAppTemplates } from "../../utils/whatsappBusiness/templates.ts";
import type { WhatsAppMessage, WhatsAppOverviewStats } from "../../utils/whatsappBusiness/types.ts";

export function getWhatsAppOverviewStats(businessId: string, branchId?: string): WhatsAppOverviewStats {
  const messages = getWhatsAppMessages(businessId, { branchId });
  const customers = customerEngine.getBusinessCustomers(businessId);
  // Leaves out what customers wrote, which is stored as DELIVERED and would otherwise raise the
  // delivery figures.
  const outbound = (isCounted: (message: WhatsAppMessage) => boolean) =>
    messages.filter((message) => message.direction === "OUTBOUND" && isCounted(message)).length;
  const totalSent = outbound(({ status }) => status !== "QUEUED" && status !== "FAILED");
  // A read message has also been delivered, so READ counts in all three totals.
  const totalDelivered = outbound(({ status }) => status === "DELIVERED" || status === "READ");
  const totalRead = outbound(({ status }) => status === "READ");
  // Two sent and one delivered give 50 percent. The checks for zero avoid a division by zero.
  return {
    totalMessagesToday: messages.length,
    totalSent,
    totalDelivered,
    totalRead,
    totalFailed: messages.filter(({ status }) => status === "FAILED").length,
    totalOptedIn: customers.filter(({ whatsappOptIn }) => whatsappOptIn === "OPTED_IN").length,
    totalOptedOut: customers.filter(({ whatsappOptIn }) => whatsappOptIn === "OPTED_OUT").length,
    deliveryRatePercent: totalSent > 0 ? Math.round((totalDelivered / totalSent) * 100) : 100,
    readRatePercent: totalDelivered > 0 ? Math.round((totalRead / totalDelivered) * 100) : 0,
    activeAccountsCount: getWhatsAppAccounts(businessId, branchId).filter(({ status }) => status === "CONNECTED")
      .length,
    approvedTemplatesCount: getWhatsAppTemplates(businessId, "ALL", "APPROVED").length,
  };
}
