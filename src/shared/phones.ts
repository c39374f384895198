/** Indian mobile numbers as people type them: "+91 98260 41200", "098260-41200", "98XXXXXXXX". */

export const phoneDigits = (phone: unknown): string => String(phone ?? "").replace(/\D/g, "");

/** The last ten digits, by which two writings of one number are equal. */
export const last10 = (phone: unknown): string => phoneDigits(phone).slice(-10);

/** Stands for "no number given" in khata accounts. */
export const placeholderPhone = "98XXXXXXXX";

const sampleNumber = "9876543210";

/** Typed where a form asks for a mobile and somebody has none: "0000000000", "9999999999". It is shared by many. */
const isMadeUp = (digits: string): boolean => /^([0-59])\1{9}$|^1234567890$/.test(digits);

const isX = (phone: unknown): boolean => /x/i.test(String(phone ?? ""));

export const isPlaceholderPhone = (phone: unknown): boolean =>
  isX(phone) || last10(phone) === sampleNumber || isMadeUp(last10(phone));

/** A number that can be called: ten digits or more, and no placeholder. */
export const hasTenDigits = (phone: unknown): boolean => phoneDigits(phone).length >= 10 && !isX(phone);

/** The key by which phones are matched: the last ten digits, or "" when there is no real number. */
export function phoneKey(phone: unknown): string {
  const key = shortPhoneKey(phone);
  return key.length === 10 ? key : "";
}

/** The same where a telephone of the same town, written without its code, tells people apart, too. */
export function shortPhoneKey(phone: unknown): string {
  const digits = last10(phone);
  return isMadeUp(digits) || isX(phone) ? "" : digits;
}

/** Two Rameshes with two mobiles are two people; so are one with a mobile and one who was entered without. */
export const areTwoNumbers = (a: unknown, b: unknown): boolean =>
  hasTenDigits(a) && hasTenDigits(b) && phoneKey(a) !== phoneKey(b);

/** "919826041200", as messaging services want it; "" when there is no real number. */
export const phoneWith91 = (phone: unknown): string => (hasTenDigits(phone) ? `91${last10(phone)}` : "");

/** "98260 41200" */
export function readablePhone(phone: unknown): string {
  const key = phoneKey(phone);
  return key ? `${key.slice(0, 5)} ${key.slice(5)}` : String(phone ?? "").trim();
}

/** A click-to-chat link with the text filled in; without a real number the sender picks the contact. */
export const whatsAppChatLink = (phone: unknown, text: string): string => chatLinkTo(phoneWith91(phone), text);

/** Where such a chat opens, as people read it. */
export const chatHost = "wa.me";

/** For digits with their country code. Half an emoji, as a text cut to its length may end in, fits into no address. */
export const chatLinkTo = (digits: string, text: string): string =>
  `https://${chatHost}/${digits}?text=${encodeURIComponent(text.replace(/\p{Surrogate}/gu, ""))}`;

export const isIndianMobile = (phone: unknown): boolean => /^(91|0)?[6-9]\d{9}$/.test(phoneDigits(phone));

/** "0731 2551234": the code of a town, and a telephone on a desk. */
const isLandline = (phone: unknown): boolean => /^\(?0[1-8]\d{1,3}\)?[\s-]+\d{6,8}$/.test(String(phone).trim());

const isForeign = (phone: unknown): boolean => /^\s*\+(?!91)/.test(String(phone)) && hasTenDigits(phone);

/** Whether a bill can go there: WhatsApp is on mobiles. */
export const isWhatsAppNumber = (phone: unknown): boolean =>
  isForeign(phone) || (isIndianMobile(phone) && !isLandline(phone));

/** No mail server takes a longer one, and looking for dots in a hostile megabyte would take days. */
export const longestEmail = 254;
export const isGstin = (gstin: unknown): boolean =>
  /^\d{2}[A-Z]{5}\d{4}[A-Z][1-9A-Z]Z[0-9A-Z]$/.test(
    String(gstin ?? "")
      .trim()
      .toUpperCase(),
  );

export const isValidOptionalGstin = (gstin?: string): boolean => !gstin?.trim() || isGstin(gstin);

/** Ten to thirteen signs, of which a "+" is one: "98260 41200", "+91 98260-41200". */
export function isValidMobileNumber(mobile?: string): boolean {
  const signs = String(mobile ?? "").replace(/[^\d+]/g, "");
  return signs.length >= 10 && signs.length <= 13;
}

export function isValidOptionalEmail(email?: string): boolean {
  const address = email?.trim() ?? "";
  return !address || (address.length <= longestEmail && /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(address));
}

/** The one form in which WhatsApp numbers are kept and compared: "098260 41200" is "+919826041200". */
export function normalizePhoneNumber(raw: string | null | undefined, defaultCountryCode = "+91"): string {
  const number = String(raw ?? "").replace(/[\s\-()]/g, "");
  if (!number || number.startsWith("+")) return number;
  if (number.startsWith("00")) return `+${number.slice(2)}`;
  // The zero that people dial in front of a mobile within the country belongs to no number.
  if (/^0\d{10}$/.test(number)) return `${defaultCountryCode}${number.slice(1)}`;
  if (number.length === 10) return `${defaultCountryCode}${number}`;
  return number.length > 10 ? `+${number}` : number;
}

/** A name as matched in khatas: case and inner blanks do not count. */
export const nameKey = (name: unknown): string =>
  String(name ?? "")
    .trim()
    .replace(/\s+/g, " ")
    .toLowerCase();
