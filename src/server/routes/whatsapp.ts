/** The shop's WhatsApp as its screens use it: linking, settings, the bot's trial run, and messages to customers. */
import { groupIndian } from "../../shared/money.ts";
import type { WhatsAppQrTemplate } from "../../shared/whatsapp.ts";
import { welcomeBackToReports } from "../accounts/formerStaff.ts";
import { requireOwner } from "../accounts/guards.ts";
import { firstText } from "../accounts/identifiers.ts";
import { type Call, type Route, refuse, routesOf, type TenantContext } from "../http/route.ts";
import { readBooks } from "../restaurant/snapshots.ts";
import { getTenantWhatsAppButtonConfig, saveTenantWhatsAppButtonConfig } from "../whatsapp/config.ts";
import {
  type BillMessage,
  currentTimeText,
  formatBrandedBillWhatsAppMessage,
  formatUdhaarReminderWhatsAppMessage,
  shopVariables,
} from "../whatsapp/customerMessages.ts";
import {
  disconnectWhatsAppSession,
  formatWhatsAppMenuListMessage,
  getLiveShopProfileForWhatsApp,
  getShopMenuForWhatsApp,
  getWhatsAppSessionStatus,
  processInboundWhatsAppMessage,
  sendWhatsAppTextMessage,
  startWhatsAppQrSession,
} from "../whatsapp/index.ts";
import { sendOnce } from "../whatsapp/sentOnce.ts";
import { applyTemplateVariables, reviewLine, withButtons, withoutMenu } from "../whatsapp/templates.ts";

const area = "/api/tenants/whatsapp";
const forStaff = routesOf(area, "tenant");
const forLinking = routesOf(area, { modules: ["WHATSAPP"] });
const forCustomers = routesOf(area, { modules: ["POS_BILLING", "CUSTOMERS_KHATA"] });

export const whatsAppRoutes: Route[] = [
  forStaff("GET /status", "SERVER_ERROR", readStatus),
  forLinking("POST /connect", "WA_CONNECT_FAILED", async ({ tenant }) => ({
    ...(await startWhatsAppQrSession(tenant.tenantId)),
  })),
  forLinking("POST /disconnect", "WA_DISCONNECT_FAILED", async ({ tenant }) => ({
    ...(await disconnectWhatsAppSession(tenant.tenantId)),
  })),
  forLinking("POST /config", "WA_CONFIG_FAILED", saveConfig),
  forStaff("GET /menu-preview", "WA_MENU_FAILED", previewMenu),
  {
    ...forCustomers("POST /send-template", "WA_TEMPLATE_SEND_FAILED", sendTemplate),
    guard: { modules: ["POS_BILLING", "CUSTOMERS_KHATA", "WHATSAPP"] },
  },
  forLinking("POST /bot-simulate", "BOT_SIMULATE_FAILED", tryBot),
  {
    ...forCustomers("POST /send-message", "WA_SEND_FAILED", sendMessage),
    guard: { modules: ["POS_BILLING", "CUSTOMERS_KHATA", "RAW_MATERIALS", "REPORTS_CLOSING"] },
  },
  forCustomers("POST /send-bill", "WA_BILL_SEND_FAILED", sendBill),
  forCustomers("POST /send-udhaar-reminder", "WA_UDHAAR_SEND_FAILED", sendReminder),
];

/** Whoever sees the pairing code can link the shop to a phone of his own. */
async function readStatus({ tenant }: Call) {
  const status = await getWhatsAppSessionStatus(tenant.tenantId);
  const mayLink = tenant.allowedModules.includes("WHATSAPP");
  return mayLink ? { ...status } : { ...status, qrDataUrl: null, buttonConfig: null };
}

const configFields = [
  "callPhone",
  "customTagline",
  "shopAddress",
  "customButtons",
  "autoSendOnBill",
  "autoSendOnVendorPayout",
  "nightlyClosingEnabled",
  "ownerWhatsAppPhone",
  "ownerEmail",
  "gbpReviewLink",
  "gbpPlaceId",
  "gbpBusinessName",
  "autoIncludeGbpReviewInBill",
  "templates",
] as const;
/** Who receives the day's figures is the owner's choice alone. */
const reportFields = ["ownerWhatsAppPhone", "ownerEmail", "nightlyClosingEnabled"] as const;

async function saveConfig({ tenant, body }: Call) {
  const patch = Object.fromEntries(configFields.filter((field) => field in body).map((field) => [field, body[field]]));
  const present = await getTenantWhatsAppButtonConfig(tenant.tenantId);
  if (reportFields.some((field) => field in patch && (patch[field] ?? "") !== (present[field] ?? ""))) {
    requireOwner(tenant);
    const chosen = (["ownerEmail", "ownerWhatsAppPhone"] as const).filter((field) => patch[field] !== present[field]);
    await welcomeBackToReports(
      tenant.tenantId,
      chosen.map((field) => patch[field]),
    );
  }
  return { buttonConfig: await saveTenantWhatsAppButtonConfig(tenant.tenantId, patch) };
}

async function previewMenu({ tenant }: Call) {
  const { shopProfile, menuItems, formattedMenu } = await menuOf(tenant);
  return { shopProfile, menuItems, formattedMenu };
}

async function menuOf({ tenantId }: TenantContext) {
  const shopProfile = await getLiveShopProfileForWhatsApp(tenantId);
  const menuItems = await getShopMenuForWhatsApp(tenantId);
  const { shopName, shopAddress, ownerPhone } = shopProfile;
  return {
    shopProfile,
    menuItems,
    formattedMenu: formatWhatsAppMenuListMessage(shopName, shopAddress, ownerPhone, menuItems),
  };
}

async function tryBot({ tenant, body }: Call) {
  const incomingText = required(body, "incomingText", "Incoming message or keyword is required.");
  const customerPhone = firstText(body, "customerPhone");
  const answer = await processInboundWhatsAppMessage(tenant.tenantId, {
    incomingText,
    customerPhone: customerPhone || "9999999999",
    customerName: firstText(body, "customerName") || "Test Customer",
    // The sample number belongs to a stranger.
    sendReply: Boolean(body.sendReply && customerPhone),
  });
  const { recentBotLogs } = await getTenantWhatsAppButtonConfig(tenant.tenantId);
  return { ...answer, recentBotLogs };
}

async function sendMessage({ tenant, body }: Call) {
  const missing = "Recipient phone and message are required.";
  const phone = required(body, "phone", missing);
  const message = required(body, "message", missing);
  if (body.isVendorUpdate === true) {
    const { autoSendOnVendorPayout } = await getTenantWhatsAppButtonConfig(tenant.tenantId);
    if (!autoSendOnVendorPayout) return { sent: false, message: "Vendor ko khabar WhatsApp settings mein band hai." };
  }
  return {
    ...(await sendOnce(tenant.tenantId, keyOf(body), () => sendWhatsAppTextMessage(tenant.tenantId, phone, message))),
  };
}

/** The settings as a customer may read them. */
async function wordsOf({ tenantId }: TenantContext) {
  const config = await getTenantWhatsAppButtonConfig(tenantId);
  const { menu = [] } = await readBooks(tenantId, ["menu"]);
  return menu.length > 0 ? config : { ...config, templates: withoutMenu(config.templates) };
}

async function sendTemplate({ tenant, body }: Call) {
  const phone = requiredCustomer(body);
  if (body.sendMenuList === true) return deliver(tenant, phone, (await menuOf(tenant)).formattedMenu);

  const config = await wordsOf(tenant);
  const templateId = firstText(body, "templateId");
  const template = templateId ? config.templates.find(({ id }) => id === templateId) : config.templates[0];
  if (!template) refuse(404, "TEMPLATE_NOT_FOUND", "Template not found.");
  const reviewLink = config.gbpReviewLink ?? "";
  const text = applyTemplateVariables(template.body, {
    ...shopVariables(await getLiveShopProfileForWhatsApp(tenant.tenantId)),
    customer_name: firstText(body, "customerName") || "Valued Customer",
    customer_phone: phone,
    customer_phone_suffix: "",
    bill_no: "OFFER",
    date_time: currentTimeText(),
    order_type: "Shop Offer",
    order_type_line: "",
    items: "• Fresh Arrivals & Best Deals",
    grand_total: "0",
    advance_paid: "0",
    payment_mode: "UPI / Cash",
    udhaari_due: pendingOf(template, body),
    udhaari_line: "",
    review_link: reviewLink,
    review_line: reviewLine(reviewLink),
  });
  return deliver(tenant, phone, withButtons(text, template, config.customButtons));
}

async function sendBill({ tenant, body }: Call) {
  const customerPhone = requiredCustomer(body);
  const buttonConfig = await wordsOf(tenant);
  if (body.isAutomatic === true && !buttonConfig.autoSendOnBill) return { sent: false };
  const bill: BillMessage = {
    ...(await headerOf(tenant, body)),
    customerPhone,
    customerName: firstText(body, "customerName"),
    billNumber: firstText(body, "billNumber") || "BILL",
    dateText: firstText(body, "dateText"),
    tableLabel: firstText(body, "tableLabel"),
    items: linesOf(body.items),
    sums: (Array.isArray(body.sums) ? body.sums : []).filter((line) => typeof line === "string"),
    khataText: firstText(body, "khataText"),
    grossTotal: amount(body.grossTotal),
    cashPaid: amount(body.cashPaid),
    upiPaid: amount(body.upiPaid),
    cardPaid: amount(body.cardPaid),
    advancePaid: amount(body.advancePaid),
    udhaarAmount: amount(body.udhaarAmount),
    paymentMode: firstText(body, "paymentMode"),
    templateId: firstText(body, "templateId"),
    buttonConfig,
  };
  const text = formatBrandedBillWhatsAppMessage(bill);
  return { ...(await sendOnce(tenant.tenantId, keyOf(body), () => deliver(tenant, customerPhone, text))) };
}

async function sendReminder({ tenant, body }: Call) {
  const customerPhone = requiredCustomer(body);
  const text = formatUdhaarReminderWhatsAppMessage({
    ...(await headerOf(tenant, body)),
    customerName: firstText(body, "customerName") || "Customer",
    pendingAmount: Math.max(0, amount(body.pendingAmount)),
    lastBillSummary: firstText(body, "lastBillSummary"),
    buttonConfig: await wordsOf(tenant),
  });
  return { ...(await sendOnce(tenant.tenantId, keyOf(body), () => deliver(tenant, customerPhone, text))) };
}

/** Names one message of a round, which is sent once however often it is asked for. */
const keyOf = (body: Call["body"]): string => firstText(body, "messageKey").slice(0, 120);

/** `sent: false` is an answer too: the page then opens the chat that comes with it. */
async function deliver({ tenantId }: TenantContext, phone: string, formattedText: string) {
  return { formattedText, ...(await sendWhatsAppTextMessage(tenantId, phone, formattedText)) };
}

async function headerOf({ tenantId }: TenantContext, body: Call["body"]) {
  const shop = await getLiveShopProfileForWhatsApp(tenantId);
  return {
    shopName: firstText(body, "shopName") || shop.shopName,
    shopAddress: firstText(body, "shopAddress") || shop.shopAddress,
    tagline: firstText(body, "tagline") || shop.tagline,
    shopPhone: firstText(body, "shopPhone") || shop.ownerPhone,
  };
}

function linesOf(items: unknown): BillMessage["items"] {
  const given = (Array.isArray(items) ? items : []).filter((item) => typeof item === "object" && item !== null);
  return given.map((item) => ({
    name: firstText(item, "name"),
    portion: firstText(item, "portion"),
    unit: firstText(item, "unit"),
    qty: amount(item.qty),
    unitPrice: amount(item.unitPrice),
  }));
}

function pendingOf({ category }: WhatsAppQrTemplate, body: Call["body"]): string {
  if (category !== "UDHAAR_REMINDER") return "0";
  required(body, "pendingAmount", "The pending amount is required for an udhaar reminder.");
  return groupIndian(Math.max(0, amount(body.pendingAmount)));
}

const amount = (value: unknown): number => Number(value) || 0;

const requiredCustomer = (body: Call["body"]): string =>
  required(body, "customerPhone", "Customer mobile number is required.");

function required(body: Call["body"], field: string, message: string): string {
  return firstText(body, field) || refuse(400, "VALIDATION_ERROR", message);
}
