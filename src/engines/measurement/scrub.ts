/** Takes secrets and personal data out of what is measured: out of an event's parameters, and out of every address. */

export const redactedMark = "[REDACTED_SENSITIVE_PII]";
const maliciousMark = "[SANITIZED_MALICIOUS_INPUT]";

/** Anywhere within a parameter's name, its whole value goes. */
export const PII_KEY_PATTERNS: readonly RegExp[] = [
  /password/i,
  /passwd/i,
  /secret/i,
  /token/i,
  /authorization/i,
  /bearer/i,
  /api[_-]?key/i,
  /card[_-]?number/i,
  /cvv/i,
  /cvc/i,
  /pan/i,
  /aadhaar/i,
  /ssn/i,
  /phone/i,
  /mobile/i,
  /email/i,
  /street/i,
  /address/i,
  /pincode/i,
  /secret[_-]?key/i,
  /client[_-]?secret/i,
  /admin[_-]?password/i,
];

/** Within a text, each place where one fits. */
export const PII_VALUE_PATTERNS: readonly RegExp[] = [
  /\b\d{4}(?:[ -]?\d{4}){3}\b/g,
  /\b[A-Za-z0-9._%+-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,}\b/g,
  // Also as people write it, in two groups.
  /\b(?:\+?91[ -]?)?[6-9]\d{4}[ -]?\d{5}\b/g,
  /sk_live_[A-Za-z0-9_-]{8,}/gi,
  /sk_test_[A-Za-z0-9_-]{8,}/gi,
  /ghp_[A-Za-z0-9_-]{8,}/gi,
  /AIza[A-Za-z0-9_-]{20,}/gi,
];

/** A person's, where a restaurant's or a dish's name is what is measured. */
const personName = /(?:customer|user|full|first|last|owner|guest|contact|visitor|sender|rider)[_-]?name/i;
const scripting = /<script|javascript:|onerror=/i;
const unsafeNames = new Set(["__proto__", "constructor", "prototype"]);

const isPersonalKey = (name: string): boolean =>
  personName.test(name) || PII_KEY_PATTERNS.some((pattern) => pattern.test(name));
const isPersonalText = (text: string): boolean => PII_VALUE_PATTERNS.some((pattern) => text.search(pattern) >= 0);

export interface Scrubbed<Value> {
  scrubbed: Value;
  redactedCount: number;
}

/** A clean copy; what was given stays as it is. Numbers pass unread. */
export function scrubPayload<Value>(value: Value): Scrubbed<Value> {
  let redactedCount = 0;
  const scrub = (part: unknown): unknown => {
    if (typeof part === "string") return scrubText(part);
    if (Array.isArray(part)) return part.map(scrub);
    if (typeof part !== "object" || part === null) return part;
    const clean: Record<string, unknown> = {};
    for (const [name, inner] of Object.entries(part)) {
      const isPersonal = isPersonalKey(name);
      if (isPersonal || unsafeNames.has(name)) redactedCount++;
      if (!unsafeNames.has(name)) clean[name] = isPersonal ? redactedMark : scrub(inner);
    }
    return clean;
  };
  const scrubText = (text: string): string => {
    if (scripting.test(text)) {
      redactedCount++;
      return maliciousMark;
    }
    return PII_VALUE_PATTERNS.reduce((left, pattern) => {
      const clean = left.replace(pattern, redactedMark);
      if (clean !== left) redactedCount++;
      return clean;
    }, text);
  };
  return { scrubbed: scrub(value) as Value, redactedCount };
}

/**
 * An address without the people in it: parameters that name or hold something personal go, wherever they stand. It may be
 * whole or only a path.
 */
export function scrubAddress(address: string, isUnwanted: (parameter: string) => boolean = isPersonalPair): string {
  const [, place = "", query = "", fragment = ""] = /^([^?#]*)(\?[^#]*)?(#.*)?$/s.exec(address) ?? [];
  const kept = query
    .slice(1)
    .split("&")
    .filter((pair) => pair && !isUnwanted(pair));
  const clean = place
    // A name and a password before the host.
    .replace(/^([a-z][a-z\d+.-]*:\/\/)[^/]*@/i, "$1")
    .split("/")
    .map((segment) => (isPersonalText(decoded(segment)) ? encodeURIComponent(redactedMark) : segment))
    .join("/");
  const keptFragment = fragment.slice(1).split(/[&?]/).some(isPersonalPair) ? "" : fragment;
  return `${clean}${kept.length > 0 ? `?${kept.join("&")}` : ""}${keptFragment}`;
}

const campaignName =
  /^(utm_\w+|gclid|fbclid|ref|partner_?id|referral_?code|promo|coupon|campaign_id|source|medium|campaign|has_[gf]b?clid)$/i;

/** The same event for those who may count visitors, and not the adverts that brought them. */
export function withoutCampaign<
  Event extends { url: string; path: string; referrer: string; parameters: Record<string, unknown> },
>(event: Event): Event {
  const isCampaign = (pair: string) => campaignName.test(pair.split("=")[0] ?? "");
  const parameters = Object.entries(event.parameters).filter(([name]) => !campaignName.test(name));
  return {
    ...event,
    url: scrubAddress(event.url, isCampaign),
    path: scrubAddress(event.path, isCampaign),
    referrer: scrubAddress(event.referrer, isCampaign),
    parameters: Object.fromEntries(parameters),
  };
}

function isPersonalPair(pair: string): boolean {
  const [name = "", ...rest] = pair.split("=");
  const key = decoded(name);
  const value = decoded(rest.join("="));
  // People write numbers in groups.
  const joined = value.replace(/[\s()-]+/g, "");
  return isPersonalKey(key) || /^[fl]?name$/i.test(key) || [key, value, joined].some(isPersonalText);
}

/** What was packed into another address is encoded more than once. */
function decoded(text: string): string {
  let plain = text.replace(/\+/g, " ");
  for (let layer = 0; layer < 4 && plain.includes("%"); layer++) {
    try {
      plain = decodeURIComponent(plain);
    } catch {
      break;
    }
  }
  return plain;
}
