/** A message of up to four parts as the plain text that goes out. */
import { isPlaceholderPhone, phoneKey } from "../../../shared/phones.ts";
import { fillPlaceholders } from "../../../shared/placeholders.ts";

export type ButtonKind = "CALL" | "URL" | "QUICK_REPLY";

export interface InteractiveButton {
  /**
   * Tells buttons apart in lists and when one is removed; it does not appear in the text.
   */
  id: string;
  type: ButtonKind;
  label: string;
  value: string;
}

export interface MessageParts {
  /**
   * Decides which of the next two fields counts. The other may still hold text, which is then
   * neither sent nor checked.
   */
  headerKind: "NONE" | "TEXT" | "IMAGE";
  header: string;
  imageUrl: string;
  body: string;
  footer: string;
  buttons: readonly InteractiveButton[];
}

/** What the shop and one reader put into the placeholders. */
export interface Filling {
  shopName: string;
  reviewLink: string;
  customerName: string;
  billAmount: string;
}

/**
 * Offered in the builder as insert buttons, in this order. A placeholder added here also needs its
 * value in filledText, or it would go out as typed.
 */
export const placeholders = ["{CustomerName}", "{ShopName}", "{BillAmount}", "{ReviewLink}"] as const;

export const filledText = (text: string, { customerName, shopName, billAmount, reviewLink }: Filling): string =>
  fillPlaceholders(
    text,
    [
      ["{CustomerName}", customerName || "Customer"],
      ["{ShopName}", shopName || "Our Store"],
      ["{BillAmount}", billAmount || "₹0"],
      ["{ReviewLink}", reviewLink],
    ],
    { ignoreCase: true },
  );

/**
 * The plain-text form of each kind, with the label between asterisks, which WhatsApp shows as
 * bold.
 */
const buttonLines: Record<ButtonKind, (button: InteractiveButton) => string> = {
  CALL: ({ label, value }) => `📞 *${label}*: tel:${value}`,
  URL: ({ label, value }) => `🔗 *${label}*: ${value}`,
  QUICK_REPLY: ({ label, value }) => `💬 *${label}* (Reply: "${value}")`,
};

/**
 * Joins header or image, body, buttons and footer with a blank line between them. Parts that are
 * empty drop out before the joining, so they leave no gap. It does not refuse anything itself;
 * callers ask missingValue beforehand.
 */
export function composeMessage(parts: MessageParts, filling: Filling): string {
  const fill = (text: string) => filledText(text.trim(), filling);
  const header = parts.headerKind === "TEXT" && parts.header.trim() ? `*${fill(parts.header)}*` : "";
  const image = parts.headerKind === "IMAGE" && parts.imageUrl.trim() ? `[Banner Image]: ${parts.imageUrl.trim()}` : "";
  // Numbering starts at 1 and follows the order of the list. Labels and values are taken as they
  // are, without filling placeholders.
  const buttons = parts.buttons.map((button, at) => `${at + 1}. ${buttonLines[button.type](button)}`).join("\n");
  const footer = parts.footer.trim() ? `_${fill(parts.footer)}_` : "";
  return [header || image, fill(parts.body), buttons, footer].filter(Boolean).join("\n\n");
}

/** Samples stand in the preview only: what would reach a customer without a real value is refused. */
export function missingValue(parts: MessageParts, { billAmount, reviewLink }: Filling): string | undefined {
  // Lower case because filling ignores case too: {BILLAMOUNT} must be caught like {BillAmount}.
  // The title is searched only if it will be sent, and button texts not at all, since they are not
  // filled.
  const text = [parts.body, parts.footer, parts.headerKind === "TEXT" ? parts.header : ""].join(" ").toLowerCase();
  if (text.includes("{billamount}") && !billAmount) return "Bill amount likhein, ya message se {BillAmount} hatayein.";
  if (text.includes("{reviewlink}") && !reviewLink) {
    return "Google review link Settings mein likhein, ya message se {ReviewLink} hatayein.";
  }
  // Finds the first button that has no value, or a call button whose number yields no key or is a
  // known placeholder. A single such button holds back the whole message.
  const empty = parts.buttons.find(
    ({ type, value }) => !value.trim() || (type === "CALL" && (!phoneKey(value) || isPlaceholderPhone(value))),
  );
  if (!empty) return undefined;
  const what = empty.type === "CALL" ? "phone number" : "link";
  return `"${empty.label}" button mein asli ${what} nahi hai. Use hatakar naya jodein.`;
}

export const mostButtons = 3;

/**
 * Returns the first reason against adding a button, or undefined if there is none. The count is
 * the one before adding, so with 2 present a third still passes and with 3 it is refused. A quick
 * reply may lack a value, because the caller then uses its label.
 */
export function objectionToButton(
  { type, label, value }: Omit<InteractiveButton, "id">,
  present: number,
): string | undefined {
  if (present >= mostButtons) return "Maximum 3 interactive buttons allowed per WhatsApp message.";
  if (!label.trim()) return "Enter a button label (e.g. Call Us, Rate Us, Order Now).";
  if (type === "CALL" && !value.trim()) return "Enter phone number for Call button.";
  if (type === "URL" && !value.trim()) return "Enter URL / Google Review link for URL button.";
  return undefined;
}

export interface Recipient {
  name: string;
  phone: string;
  billAmount: string;
}

/** Numbers typed in one field, each ten digits or more. */
export const typedNumbers = (text: string): string[] =>
  text
    .split(/[\s,;]+/)
    .map((piece) => piece.replace(/\D/g, ""))
    .filter((digits) => digits.length >= 10);

/** Everybody once, known by the last ten digits; a saved customer goes before a typed number. */
export function onceEach(recipients: readonly Recipient[]): Recipient[] {
  // A Map hands back its entries in the order they were first added, so the readers keep the order
  // in which they came.
  const seen = new Map<string, Recipient>();
  for (const recipient of recipients) {
    const key = phoneKey(recipient.phone);
    // A number that yields no key is left out entirely; for a repeated key the first entry stays
    // and the later one is ignored.
    if (key && !seen.has(key)) seen.set(key, recipient);
  }
  return [...seen.values()];
}
