/** What the two sample businesses begin with; every other one begins with nothing. */
import { bytesToHex, randomBytes } from "@noble/hashes/utils.js";
import { webhookUrlOf } from "./addresses.ts";
import { extractTemplateVariables, renderTemplateBody } from "./rendering.ts";
import type { MessageCategory, WhatsAppAccount, WhatsAppMessage, WhatsAppRecords, WhatsAppTemplate } from "./types.ts";
import { storeSecureCredentials } from "./vault.ts";

/**
 * The one business that begins with templates and a message; the pharmacy gets only its account.
 */
const sweetShop = "biz_sweets_demo";
const seededAt = "2026-01-05T04:30:00.000Z";
/**
 * Spread into each sample record. It has to stand above the lists below, because they are built
 * while the module loads and read it then.
 */
const made = { createdAt: seededAt, updatedAt: seededAt };
/** Gets the demonstration's messages; it belongs to nobody. */
export const sampleRecipient = "+919000010101";

/**
 * The filter makes a new account list at each call, while the templates are the very same array
 * each time. That holds as long as nobody changes it in place; the readonly types keep to this,
 * and changes go into new lists.
 */
export function sampleRecords(businessId: string): Pick<WhatsAppRecords, "accounts" | "templates" | "messages"> {
  const isSweetShop = businessId === sweetShop;
  return {
    accounts: accounts.filter((account) => account.businessId === businessId),
    templates: isSweetShop ? templates : [],
    messages: isSweetShop ? [firstMessage] : [],
  };
}

/**
 * Built once at load, so the two tokens are sealed into the vault then, even if no sample business
 * is ever opened.
 */
const accounts: readonly WhatsAppAccount[] = [
  account(sweetShop, "Demo Sweets & Bakery", "9000010001", 10_000),
  account("biz_pharma_demo", "Demo Pharmacy", "9000010002", 50_000),
];

/**
 * Derives every id from the business or the digits: "9000010001" gives the number "+919000010001"
 * and the phone id "phone_id_9000010001". The account is CONNECTED from the start, so the adapters
 * do not refuse it for its state.
 */
function account(businessId: string, displayName: string, digits: string, dailyMessageLimit: number): WhatsAppAccount {
  const accessTokenReference = `vault_ref_${businessId}`;
  // The token is 16 random bytes as 32 hex characters, which no provider has issued. The account
  // keeps only the reference; the webhook and app secrets are left to the vault's defaults.
  storeSecureCredentials(accessTokenReference, bytesToHex(randomBytes(16)));
  return {
    whatsappAccountId: `wa_acc_${businessId}`,
    businessId,
    provider: "META_CLOUD_API",
    displayName,
    phoneNumber: `+91${digits}`,
    phoneNumberId: `phone_id_${digits}`,
    businessAccountId: `waba_id_${digits}`,
    status: "CONNECTED",
    verificationStatus: "VERIFIED",
    webhookStatus: "ACTIVE",
    qualityRating: "GREEN",
    country: "IN",
    accessTokenReference,
    webhookUrl: webhookUrlOf(businessId),
    isDefault: true,
    dailyMessageLimit,
    ...made,
  };
}

/**
 * The order matters: the sample message renders the first entry, yet names "tmpl_inv_001" by hand,
 * so another template in first place would part its text from its id. The placeholder names are
 * keys that callers must match exactly, or they stay in the text.
 */
const templates: readonly WhatsAppTemplate[] = [
  template("inv_001", "invoice_tax_generated", "TRANSACTIONAL", [
    "Tax Invoice from {{business_name}}",
    "Hello {{customer_name}}, thank you for shopping at {{business_name}}! Your invoice {{invoice_number}} for ₹{{invoice_total}} has been generated. Balance due: ₹{{balance}}.",
    "Thank you for your business!",
  ]),
  template("pay_002", "payment_receipt_ack", "TRANSACTIONAL", [
    "Payment Received",
    "Dear {{customer_name}}, we have received your payment of ₹{{paid_amount}} for invoice {{invoice_number}}. Remaining balance: ₹{{balance}} on {{payment_date}}.",
    "Tolvenu OS Billing",
  ]),
  template("rem_003", "payment_due_reminder", "UTILITY", [
    "Payment Reminder",
    "Hi {{customer_name}}, this is a friendly reminder from {{business_name}} that payment of ₹{{balance}} for invoice {{invoice_number}} is due on {{due_date}}.",
    "Please clear your dues on time.",
  ]),
  template("rest_004", "restaurant_order_status", "TRANSACTIONAL", [
    "Restaurant Order Update",
    "Hello {{customer_name}}, your order #{{order_number}} at {{business_name}} is now {{order_status}}! Total: ₹{{invoice_total}}.",
    "Enjoy your meal!",
  ]),
  template("auto_inv_005", "tolvenu_invoice_bill_v1", "TRANSACTIONAL", [
    "Tax Invoice & Bill",
    "Hello {{customer_name}}, thank you for shopping at {{business_name}}! Your invoice {{invoice_number}} for ₹{{invoice_total}} is ready. Download PDF: {{download_url}}",
    "Powered by Tolvenu OS",
  ]),
  template("khata_rem_006", "tolvenu_khata_reminder_v1", "UTILITY", [
    "Khata Due Reminder",
    "Dear {{customer_name}}, your outstanding Khata balance at {{business_name}} is ₹{{balance_due}}. Pay instantly via UPI QR: {{upi_payment_link}}",
    "Clear your ledger dues seamlessly",
  ]),
  template("repair_007", "tolvenu_repair_ready_v1", "TRANSACTIONAL", [
    "Device Repair Ready for Pickup",
    "Dear {{customer_name}}, your device {{asset_model}} (IMEI/Serial: {{asset_imei}}) is READY FOR PICKUP at {{business_name}}. Total Bill: ₹{{total_amount}}. Advance: ₹{{advance_paid}}. Due: ₹{{balance_due}}.",
    "Thank you for choosing our workshop",
  ]),
];

/**
 * The id serves twice: "inv_001" becomes "tmpl_inv_001" here and "meta_tmpl_inv_001" for the
 * provider. The variables are read from the body alone, so a placeholder that stands only in the
 * header would not be listed. For the first template they are customer_name, business_name,
 * invoice_number, invoice_total and balance.
 */
function template(
  id: string,
  name: string,
  category: MessageCategory,
  [headerText, body, footerText]: [header: string, body: string, footer: string],
): WhatsAppTemplate {
  return {
    templateId: `tmpl_${id}`,
    businessId: sweetShop,
    name,
    category,
    language: "en_US",
    body,
    variables: extractTemplateVariables(body),
    headerText,
    footerText,
    providerTemplateId: `meta_tmpl_${id}`,
    status: "APPROVED",
    ...made,
  };
}

/**
 * Must stay below the templates, whose first entry it renders at load. Its account, template and
 * names repeat what the builders above produce and have to change with them. The times tell one
 * story: sent at 04:30:00, delivered four seconds later, read at 04:42. The amount of 1450 with a
 * balance of 0 is an invoice paid in full, and the rendered text shows the same two numbers. It
 * counts as simulated, since no provider ever had it.
 */
const firstMessage: WhatsAppMessage = {
  messageId: "msg_init_001",
  businessId: sweetShop,
  whatsappAccountId: `wa_acc_${sweetShop}`,
  customerName: "Sample Customer",
  recipient: sampleRecipient,
  messageType: "TRANSACTIONAL",
  templateId: "tmpl_inv_001",
  templateName: "invoice_tax_generated",
  direction: "OUTBOUND",
  status: "READ",
  contentReference: {
    documentType: "INVOICE",
    documentId: "inv_101",
    documentNumber: "INV-2026-101",
    amount: 1450,
    balance: 0,
  },
  providerMessageId: "wamid.HBgLSAMPLE001",
  renderedBody: renderTemplateBody(templates[0]!, {
    customer_name: "Sample Customer",
    business_name: "Demo Sweets & Bakery",
    invoice_number: "INV-2026-101",
    invoice_total: 1450,
    balance: 0,
  }),
  idempotencyKey: `${sweetShop}_INVOICE_inv_101_${sampleRecipient}`,
  retryCount: 0,
  isManualResend: false,
  isSimulated: true,
  sentAt: seededAt,
  deliveredAt: "2026-01-05T04:30:04.000Z",
  readAt: "2026-01-05T04:42:00.000Z",
  ...made,
};
