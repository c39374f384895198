/** A shop's message templates as the hub changes them. */
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import type { WhatsAppQrButton, WhatsAppQrTemplate, WhatsAppTemplateCategory } from "../../../shared/whatsapp.ts";

export const categories: readonly (readonly [WhatsAppTemplateCategory, string])[] = [
  ["BILL_RECEIPT", "Bill"],
  ["OFFER_PROMO", "Offer"],
  ["UDHAAR_REMINDER", "Udhaar"],
  ["WELCOME", "Welcome"],
];

/**
 * Each entry is a list of lines that newTemplate joins with "\n". The names in braces stay as
 * plain text here; nothing in this module fills them in. The Record type makes the compiler ask
 * for a body as soon as a category is added.
 */
const starterBodies: Record<WhatsAppTemplateCategory, readonly string[]> = {
  BILL_RECEIPT: [
    "*{shop_name}*",
    "{shop_address_line}",
    "{tagline_line}",
    "🧾 *Bill #{bill_no}*",
    "{items}",
    "*Grand Total: ₹{grand_total}*",
    "✅ Paid: ₹{advance_paid}",
    "{udhaari_line}",
    "📞 For Support & Enquiry: {owner_phone}",
    "{review_line}",
  ],
  OFFER_PROMO: [
    "🎉 *Special Offer at {shop_name}!*",
    "Namaste {customer_name} ji, aaj ka best offer miss na karein!",
    "📞 Contact: {owner_phone}",
  ],
  UDHAAR_REMINDER: [
    "*{shop_name}*",
    "Namaste {customer_name} ji, aapka pending balance *₹{udhaari_due}* hai. Kripya clear kar dein.",
    "📞 {owner_phone}",
  ],
  WELCOME: ["🙏 *Namaste {customer_name} ji!* Welcome to *{shop_name}*.", 'Reply *"Order Food"* to see our Menu!'],
};

/**
 * Builds the template and hands it back without adding it to a list. It starts with isDefault
 * false, so the category's present default stays in force until withDefault is called with the new
 * one. The name is trimmed but not tested for being empty.
 */
export const newTemplate = (name: string, category: WhatsAppTemplateCategory): WhatsAppQrTemplate => ({
  id: `tpl_${nowMs()}`,
  name: name.trim(),
  category,
  body: starterBodies[category].join("\n"),
  isDefault: false,
  buttons: [],
  updatedAt: nowIso(),
});

/** Each category has a default of its own. */
export const withDefault = (templates: readonly WhatsAppQrTemplate[], { id, category }: WhatsAppQrTemplate) =>
  templates.map((template) =>
    template.category === category ? { ...template, isDefault: template.id === id } : template,
  );

/**
 * Gives back a new list in which the template with this id alone is rebuilt and gets a new
 * updatedAt; the others stay the same objects. An unknown id changes no template. The change
 * function should return a new array, because the one it receives still belongs to the old
 * template.
 */
export const withButtons = (
  templates: readonly WhatsAppQrTemplate[],
  id: string,
  change: (buttons: WhatsAppQrButton[]) => WhatsAppQrButton[],
) =>
  templates.map((template) =>
    template.id === id ? { ...template, buttons: change(template.buttons), updatedAt: nowIso() } : template,
  );

export interface TypedButton {
  type: WhatsAppQrButton["type"];
  label: string;
  /**
   * Used for the URL type alone; toButton leaves it out for other types, even when something was
   * typed.
   */
  url: string;
  triggerKeyword: string;
  autoReplyText: string;
}

/**
 * Answers the first objection found, or undefined when the button may be built. A label of "  " is
 * refused before the type is looked at. A missing keyword is no objection, since toButton puts the
 * label in its place.
 */
export function objectionTo({ type, label, url, autoReplyText }: TypedButton): string | undefined {
  if (!label.trim()) return "Button ka naam likhein.";
  if (type === "URL" && !url.trim()) return "Enter a valid URL for the URL Button.";
  if (type === "AUTO_REPLY" && !autoReplyText.trim()) return "Enter the Auto-Reply message for this keyword button.";
  return undefined;
}

/** A button that is answered by a keyword takes its own label for it when none was typed. */
export const toButton = ({ type, label, url, triggerKeyword, autoReplyText }: TypedButton): WhatsAppQrButton => ({
  id: newId("btn", 3),
  type,
  label: label.trim(),
  ...(type === "URL" ? { url: url.trim() } : { triggerKeyword: triggerKeyword.trim() || label.trim() }),
  ...(type === "AUTO_REPLY" && { autoReplyText: autoReplyText.trim() }),
});
