/** Indian mobile numbers as people type them: "+91 98260 41200", "098260-41200", "98XXXXXXXX". */

export const phoneDigits = (phone: unknown): string => String(phone ?? "").replace(/\D/g, "");

/** The last ten digits, by which two writings of one number are equal. */
export const last10 = (phone: unknown): string => phoneDigits(phone).slice(-10);

/** Stands for "no number given" in khata accounts. */
export const placeholderPhone = "98XXXXXXXX";

const sampleNumbers = new Set(["9876543210", "9999999999", "0000000000", "1234567890"]);

export const isPlaceholderPhone = (phone: unknown): boolean =>
  /x/i.test(String(phone ?? "")) || sampleNumbers.has(last10(phone));

/** A number that can be called: ten digits or more, and no placeholder. */
export const hasTenDigits = (phone: unknown): boolean => phoneDigits(phone).length >= 10 && !/x/i.test(String(phone));

/** The key by which phones are matched: the last ten digits, or "" when there is no real number. */
export const phoneKey = (phone: unknown): string => (hasTenDigits(phone) ? last10(phone) : "");

/** "919826041200", as messaging services want it; "" when there is no real number. */
export const phoneWith91 = (phone: unknown): string => (hasTenDigits(phone) ? `91${last10(phone)}` : "");

/** "98260 41200" */
export function readablePhone(phone: unknown): string {
  const key = phoneKey(phone);
  return key ? `${key.slice(0, 5)} ${key.slice(5)}` : String(phone ?? "").trim();
}

/** A click-to-chat link with the text filled in; without a real number the sender picks the contact. */
export const whatsAppChatLink = (phone: unknown, text: string): string => chatLinkTo(phoneWith91(phone), text);

/** For digits with their country code. Half an emoji, as a text cut to its length may end in, fits into no address. */
export const chatLinkTo = (digits: string, text: string): string =>
  `https://wa.me/${digits}?text=${encodeURIComponent(text.replace(/\p{Surrogate}/gu, ""))}`;

export const isIndianMobile = (phone: unknown): boolean => /^(91|0)?[6-9]\d{9}$/.test(phoneDigits(phone));
/** No mail server takes a longer one, and looking for dots in a hostile megabyte would take days. */
export const longestEmail = 254;
export const isGstin = (gstin: unknown): boolean =>
  /^\d{2}[A-Z]{5}\d{4}[A-Z][1-9A-Z]Z[0-9A-Z]$/.test(
    String(gstin ?? "")
      .trim()
      .toUpperCase(),
  );

/** A name as matched in khatas: case and inner blanks do not count. */
export const nameKey = (name: unknown): string =>
  String(name ?? "")
    .trim()
    .replace(/\s+/g, " ")
    .toLowerCase();
