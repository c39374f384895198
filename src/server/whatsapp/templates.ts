/** The wording of a shop's messages: its templates, how they are cleaned, filled and closed with buttons. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { fillPlaceholders } from "../../shared/placeholders.ts";
import type { WhatsAppQrButton, WhatsAppQrTemplate, WhatsAppTemplateCategory } from "../../shared/whatsapp.ts";

/** The line under a heading. Only the shops' own messages hold it. */
export const rule = "─".repeat(21);
/** Joined by line feeds; an empty text stays as an empty line, everything else that is no text falls out. */
export const lines = (...parts: unknown[]): string => parts.filter(isText).join("\n");
const isText = (value: unknown): value is string => typeof value === "string";

export const DEFAULT_BILL_RECEIPT_BODY = lines(
  "*{shop_name}*",
  "{shop_address_line}",
  "{tagline_line}",
  rule,
  "🧾 *Bill #{bill_no}*",
  "🕒 {date_time}",
  "{order_type_line}",
  "👤 Customer: {customer_name}{customer_phone_suffix}",
  rule,
  "{items}",
  rule,
  "*GRAND TOTAL: ₹{grand_total}*",
  "✅ *Advance / Paid: ₹{advance_paid}* ({payment_mode})",
  "{udhaari_line}",
  rule,
  "🙏 *Thank you for visiting!*",
  "{support_line}",
  "{review_line}",
);

export function getDefaultTemplatesForTenant(): WhatsAppQrTemplate[] {
  const updatedAt = nowIso();
  const standard = { isDefault: true, updatedAt };
  return [
    {
      ...standard,
      id: "tpl_bill_default",
      name: "Standard Dynamic Bill Receipt",
      category: "BILL_RECEIPT",
      body: DEFAULT_BILL_RECEIPT_BODY,
      buttons: [menuButton("btn_menu_order", "🍽️ Order Food / Menu")],
    },
    {
      ...standard,
      id: "tpl_offer_default",
      name: "Festival / Weekend Offer",
      category: "OFFER_PROMO",
      body: lines(
        "🎉 *Special Offer at {shop_name}!*",
        "{shop_address_line}",
        "",
        "Namaste {customer_name} ji, aaj hi visit karein aur special discount paayein! Fresh items & fast billing ready hai.",
        "",
        "📞 For Support & Enquiry: {owner_phone}",
      ),
      buttons: [
        menuButton("btn_offer_order", "🍽️ Order Food"),
        replyButton(
          "btn_offer_special",
          "Today's Special",
          lines(
            "🌟 *{shop_name} — Today’s Special!*",
            'Aaj ka fresh combo & bestseller items ready hain. Reply *"Order Food"* to browse our live menu & order directly!',
          ),
        ),
      ],
    },
    {
      ...standard,
      id: "tpl_udhaar_default",
      name: "Polite Udhaari Reminder",
      category: "UDHAAR_REMINDER",
      body: lines(
        "*{shop_name} — UDHAAR REMINDER*",
        rule,
        "Namaste *{customer_name}* ji,",
        "📒 Aapka kul pending udhaar balance: *₹{udhaari_due}* hai.",
        "Kripya UPI ya Cash ke madhyam se payment clear karein. Dhanyawad!",
        "",
        "📞 For Support & Enquiry: {owner_phone}",
      ),
      buttons: [],
    },
    {
      ...standard,
      id: "tpl_welcome_default",
      name: "Welcome & Auto Menu Bot",
      category: "WELCOME",
      body: lines(
        "🙏 *Namaste {customer_name} ji!* Welcome to *{shop_name}*.",
        "{shop_address_line}",
        "",
        'Reply *"Order Food"* to view our live Menu & place an order directly on WhatsApp!',
        "📞 Support: {owner_phone}",
      ),
      buttons: [
        replyButton(
          "btn_welcome_timing",
          "Shop Timing",
          lines(
            "🕒 *{shop_name}* rozana subah 9:00 AM se raat 10:30 PM tak open rehta hai.",
            "📍 {shop_address}",
            "📞 Contact: {owner_phone}",
          ),
        ),
      ],
    },
  ];
}

const menuButton = (id: string, label: string): WhatsAppQrButton => ({
  id,
  type: "MENU_LIST",
  label,
  triggerKeyword: "Order Food",
});
const replyButton = (id: string, label: string, autoReplyText: string): WhatsAppQrButton => ({
  id,
  type: "AUTO_REPLY",
  label,
  triggerKeyword: label,
  autoReplyText,
});

const categories: WhatsAppTemplateCategory[] = ["BILL_RECEIPT", "OFFER_PROMO", "UDHAAR_REMINDER", "WELCOME"];

/** Keeps what can be a template; with none left the shop gets the built-in four. */
export function sanitizeTemplates(raw: unknown): WhatsAppQrTemplate[] {
  const kept = (Array.isArray(raw) ? raw : []).filter((entry) => isText(entry?.name) && isText(entry?.body));
  if (kept.length === 0) return getDefaultTemplatesForTenant();
  return kept.map((entry, place) => ({
    id: isText(entry.id) && entry.id ? entry.id : `tpl_${nowMs()}_${place}`,
    name: entry.name.trim().slice(0, 80),
    category: categories.includes(entry.category) ? entry.category : "BILL_RECEIPT",
    body: entry.body.slice(0, 3000),
    isDefault: Boolean(entry.isDefault),
    buttons: sanitizeButtons(entry.buttons),
    updatedAt: isText(entry.updatedAt) ? entry.updatedAt : nowIso(),
  }));
}

export function sanitizeButtons(raw: unknown): WhatsAppQrButton[] {
  const kept = (Array.isArray(raw) ? raw : []).filter((entry) => isText(entry?.label) && entry.label.trim());
  const short = (field: string, value: unknown, limit: number) =>
    isText(value) ? { [field]: value.trim().slice(0, limit) } : {};
  return kept.map((entry, place) => ({
    id: isText(entry.id) && entry.id ? entry.id : `btn_${nowMs()}_${place}`,
    type: entry.type === "AUTO_REPLY" || entry.type === "MENU_LIST" ? entry.type : "URL",
    label: entry.label.trim().slice(0, 60),
    ...short("url", entry.url, 500),
    ...short("triggerKeyword", entry.triggerKeyword, 80),
    ...short("autoReplyText", entry.autoReplyText, 1200),
  }));
}

/** Fills "{name}" placeholders; the runs of blank lines that empty ones leave behind shrink to one. */
export function applyTemplateVariables(body: string | undefined, values: Record<string, string>): string {
  const named = Object.entries(values).map(([name, value]) => [`{${name}}`, value] as const);
  return fillPlaceholders(body ?? "", named)
    .split(/\r?\n/)
    .filter((line, at, all) => at === 0 || line.trim() !== "" || all[at - 1]?.trim() !== "")
    .join("\n")
    .trim();
}

const reviewInvitation = "⭐ *Hamari service pasand aayi?* Apna 5-star review yahan dein:";
export const reviewLine = (link: string): string => (link ? `${reviewInvitation}\n${link}` : "");

/** The lines under a message that say what its reader can tap or reply; no link stands there twice. */
export function renderTemplateButtonsBlock(
  buttons: readonly WhatsAppQrButton[],
  links: readonly { label: string; url: string }[],
  reviewLink = "",
  putsReviewFirst = false,
): string[] {
  const seen = new Set<string>();
  const linkLine = (label: string, url = "") => {
    const target = url.trim();
    if (!target || seen.has(target)) return [];
    seen.add(target);
    return [`🔗 *${label}:* ${target}`];
  };
  const review = putsReviewFirst ? reviewLink.trim() : "";
  if (review) seen.add(review);
  return [
    ...(review ? [reviewLine(review)] : []),
    ...buttons.flatMap(({ type, label, url, triggerKeyword }) => {
      const keyword = (triggerKeyword || label || "Order Food").trim();
      if (type === "AUTO_REPLY") return [`💬 *${label}:* Reply *"${keyword}"*`];
      if (type === "MENU_LIST") return [`🍽️ *${label}:* Reply *"${keyword}"* to view Menu & Order`];
      return linkLine(label, url);
    }),
    ...links.flatMap(({ label, url }) => linkLine(label, url)),
  ];
}

/** A shop without a menu invites nobody to order food: neither below a message nor in its text. */
export const withoutMenu = (templates: readonly WhatsAppQrTemplate[]): WhatsAppQrTemplate[] =>
  templates.map((template) => ({
    ...template,
    body: template.body
      .split("\n")
      .filter((line) => !/order food/i.test(line))
      .join("\n"),
    buttons: template.buttons.filter(({ type }) => type !== "MENU_LIST"),
  }));

/** A filled message with its buttons below. */
export function withButtons(
  text: string,
  template: Pick<WhatsAppQrTemplate, "buttons"> | undefined,
  links: readonly { label: string; url: string }[],
): string {
  const block = renderTemplateButtonsBlock(template?.buttons ?? [], links);
  return block.length > 0 ? lines(text, rule, ...block) : text;
}
