/** Small guards that server and page share: comparing secrets, cleaning input, counting requests, checking amounts. */
import { nowMs } from "../shared/clock.ts";

/**
 * Checking `isSafe` first lets TypeScript know whether there is a `reason`.
 */
export type UrlVerdict = { isSafe: true } | { isSafe: false; reason: string };
/**
 * `resetMs` is the time left in milliseconds, not a moment on the clock. `totalHits` goes on
 * rising after the limit is reached, while `remaining` stops at 0.
 */
export interface RateVerdict {
  allowed: boolean;
  remaining: number;
  resetMs: number;
  totalHits: number;
}
export interface SaleLineAmounts {
  unitPrice: number;
  quantity: number;
  discountPercent?: number;
  discountAmount?: number;
  currency?: string;
}

export const MAX_RATE_LIMIT_KEYS = 10_000;
/**
 * Shared by all callers of this module. The order of the keys matters, because `makeRoom` takes
 * those at the front for the oldest.
 */
const rateLimitMap = new Map<string, { count: number; beganAt: number; resetAt: number }>();

export const SecurityHardeningEngine = {
  /** Takes equally long wherever two texts of one length differ. */
  timingSafeEqual(a: unknown, b: unknown): boolean {
    if (typeof a !== "string" || typeof b !== "string") return false;
    // Different lengths count as a mismatch from the start. Otherwise a text with a trailing NUL
    // would equal the one without it, since missing places are read as 0 below.
    let mismatch = a.length === b.length ? 0 : 1;
    for (let place = 0; place < Math.max(a.length, b.length); place++) {
      // XOR gives 0 only for equal code units, and `|=` keeps any difference to the end. For "abc"
      // and "abd" the last place gives 99 ^ 100 = 7, so the answer is false.
      mismatch |= (a.charCodeAt(place) || 0) ^ (b.charCodeAt(place) || 0);
    }
    return mismatch === 0;
  },

  /** A deep copy without the keys that reach an object's prototype; what lies deeper than `maxDepth` stays as it is. */
  sanitizeObject<T>(input: T, maxDepth = 20): T {
    return cleanCopy(input, maxDepth, new Set()) as T;
  },

  // Neither argument is changed. On equal keys the source wins, and only the source is cleaned;
  // the merge is shallow, so a nested object replaces the target's as a whole.
  safeMerge(target: object, source: object): Record<string, unknown> {
    return { ...target, ...SecurityHardeningEngine.sanitizeObject(source) };
  },

  isSafeOutboundUrl(urlText: string): UrlVerdict {
    const reason = reasonAgainstUrl(urlText);
    return reason ? { isSafe: false, reason } : { isSafe: true };
  },

  sanitizeString(input: unknown): string {
    if (typeof input !== "string") return "";
    // Scripts go with their content, then frames with theirs; what is left loses "javascript:",
    // handler names and comments, in that order.
    const withoutFrames = cutSpans(cutSpans(input, /<script\b/gi, /<\/script>/gi), /<iframe\b/gi, /<\/iframe>/gi);
    return cutSpans(cutHandlers(withoutFrames.replace(/javascript:/gi, "")), /<!--/g, /-->/g);
  },

  /** A relative path that stays in its folder and means nothing to a shell. */
  isSafePath(inputPath: unknown): boolean {
    if (typeof inputPath !== "string") return false;
    if (inputPath.includes("\0") || inputPath.includes("%00")) return false;
    // Refuses two dots in a row, a dot before a slash, a leading slash, a drive letter and shell
    // signs. "documents/report_2026.pdf" passes, "./a" does not.
    return !/\.\.|\.[/\\]|^[/\\]|^[a-z]:|[;&|`$><]/i.test(inputPath);
  },

  /** Counts a request against a fixed window; refused ones count too. */
  checkRateLimit(key: string, maxHits = 60, windowMs = 60_000): RateVerdict {
    const now = nowMs();
    const entry = rateLimitMap.get(key);
    // A machine whose clock was hours ahead at its start is set back; the window would last until then.
    const isSetBack = entry && now < entry.beganAt;
    // A request at exactly `resetAt` still belongs to the old window, as the comparison is strict.
    if (!entry || now > entry.resetAt || isSetBack) {
      makeRoom(now);
      rateLimitMap.set(key, { count: 1, beganAt: now, resetAt: now + windowMs });
      return { allowed: true, remaining: maxHits - 1, resetMs: windowMs, totalHits: 1 };
    }
    // Changes the entry inside the map, so nothing has to be set again. With a limit of 3 the
    // fourth hit makes the count 4: refused, with 0 remaining.
    entry.count++;
    return {
      allowed: entry.count <= maxHits,
      remaining: Math.max(0, maxHits - entry.count),
      resetMs: Math.max(0, entry.resetAt - now),
      totalHits: entry.count,
    };
  },

  clearRateLimits(): void {
    rateLimitMap.clear();
  },

  /** Copies what was counted and answers the way to put it back, for suites that count requests of their own. */
  keepState(): () => void {
    // The entries themselves must be copied, because `checkRateLimit` raises their counts in place
    // and would change a shallow copy too.
    const counted = structuredClone([...rateLimitMap]);
    return () => {
      rateLimitMap.clear();
      for (const [key, entry] of counted) rateLimitMap.set(key, entry);
    };
  },

  getSecurityHeaders(): Record<string, string> {
    return {
      "Content-Security-Policy":
        "default-src 'self'; script-src 'self' 'unsafe-inline' 'unsafe-eval'; style-src 'self' 'unsafe-inline'; " +
        "img-src 'self' data: https:; font-src 'self' data:; connect-src 'self' ws: wss: https:;",
      "X-Content-Type-Options": "nosniff",
      "X-Frame-Options": "SAMEORIGIN",
      "X-XSS-Protection": "1; mode=block",
      "Referrer-Policy": "strict-origin-when-cross-origin",
      "Permissions-Policy": "geolocation=(), camera=(), microphone=()",
    };
  },

  validateFinancialAmounts(amounts: SaleLineAmounts): { isValid: true } | { isValid: false; error: string } {
    const error = faultInAmounts(amounts);
    return error ? { isValid: false, error } : { isValid: true };
  },
};

const prototypeKeys = new Set(["__proto__", "constructor", "prototype"]);

/**
 * Each level of nesting uses up one of `depth`. Plain values come back as they are, and so does
 * whatever is reached at depth 0.
 */
function cleanCopy(value: unknown, depth: number, seen: Set<object>): unknown {
  if (typeof value !== "object" || value === null || depth <= 0) return value;
  // Dates and patterns keep their content outside their entries; the general walk below would turn
  // them into empty objects.
  if (value instanceof Date) return new Date(value);
  if (value instanceof RegExp) return new RegExp(value.source, value.flags);
  if (seen.has(value)) return value;
  seen.add(value);
  if (Array.isArray(value)) return value.map((entry) => cleanCopy(entry, depth - 1, seen));
  // Builds a plain object from the own enumerable entries, so an instance of a class loses its
  // prototype here.
  return Object.fromEntries(
    Object.entries(value)
      .filter(([key]) => !prototypeKeys.has(key))
      .map(([key, entry]) => [key, cleanCopy(entry, depth - 1, seen)]),
  );
}

/** One pattern for a whole span would start over at each opening, and a long hostile text would stop the server. */
function cutSpans(text: string, opening: RegExp, closing: RegExp): string {
  let kept = "";
  let from = 0;
  for (;;) {
    // Both patterns need the g flag. Without it `lastIndex` has no effect, `from` would stay at 0
    // and the loop would never end.
    opening.lastIndex = from;
    const start = opening.exec(text)?.index;
    // The closing is looked for only behind the opening, so a stray one further ahead ends
    // nothing.
    closing.lastIndex = opening.lastIndex;
    // Without a further opening, or without a closing for it, the rest stays as it is and the
    // search is over.
    if (start === undefined || !closing.test(text)) return kept + text.slice(from);
    kept += text.slice(from, start);
    from = closing.lastIndex;
  }
}

/** The name of an event handler goes with its "="; read word by word, for the same reason. */
const cutHandlers = (text: string): string =>
  text.replace(/\w+(\s*=)?/g, (found, equals?: string) => {
    // Looks for "on" followed by another word character, in front of the "=" only. "onerror="
    // disappears entirely, while "button=" stays because nothing follows its "on".
    const handler = equals ? found.slice(0, -equals.length).search(/on\w/i) : -1;
    return handler < 0 ? found : found.slice(0, handler);
  });

/**
 * Kept as texts because `URL.port` is one; it is empty when the address uses its protocol's
 * default port.
 */
const closedPorts = new Set(["22", "23", "25", "111", "139", "445", "6379", "11211", "27017"]);
const loopbackHosts = /^(localhost|127\.0\.0\.1|0\.0\.0\.0|::1|::)$|\.(localhost|local)$/;
const metadataHosts = /^169\.254\.|(^|\.)metadata\.google\.internal$/;

function reasonAgainstUrl(urlText: string): string | undefined {
  if (!URL.canParse(urlText)) return "Malformed URL.";
  const { protocol, port, hostname } = new URL(urlText);
  const isIpv6 = hostname.startsWith("[");
  // Without its brackets "[::1]" can match the same pattern as the plain names.
  const host = hostname.replace(/^\[|\]$/g, "");
  if (protocol !== "http:" && protocol !== "https:") {
    return `Invalid protocol: ${protocol}. Only http and https allowed.`;
  }
  if (closedPorts.has(port)) return `Port ${port} is blocked for outbound security.`;
  if (loopbackHosts.test(host)) return "Loopback and localhost addresses are prohibited.";
  if (metadataHosts.test(host)) return "Link-local cloud metadata addresses are prohibited.";
  if (isIpv6) {
    if (/^(fc|fd|fe[89ab])/.test(host)) return "Private/link-local IPv6 addresses are prohibited.";
    const mapped = host.split("::ffff:")[1];
    const reason = mapped && reasonAgainstUrl(`http://${dottedForm(mapped)}`);
    return reason ? `IPv4-mapped IPv6 address prohibited: ${reason}` : undefined;
  }
  return reasonAgainstIpv4(host);
}

/** "7f00:1" carries 127.0.0.1, high byte first. */
function dottedForm(mapped: string): string {
  const groups = mapped.split(":");
  if (groups.length !== 2) return mapped;
  // 0x7f00 splits into 127 and 0, and 1 into 0 and 1; joined they read 127.0.0.1.
  return groups
    .map((group) => Number.parseInt(group, 16))
    .flatMap((group) => [group >> 8, group & 255])
    .join(".");
}

function reasonAgainstIpv4(host: string): string | undefined {
  // Host names end here without an objection; the ranges below concern numeric addresses only.
  if (!/^\d+\.\d+\.\d+\.\d+$/.test(host)) return undefined;
  const [first = 0, second = 0] = host.split(".").map(Number);
  if (first === 10) return "Private Class A (10.0.0.0/8) addresses are prohibited.";
  // The range fixes the upper four bits of the second number, which leaves 16 to 31.
  if (first === 172 && second >= 16 && second <= 31) {
    return "Private Class B (172.16.0.0/12) addresses are prohibited.";
  }
  if (first === 192 && second === 168) return "Private Class C (192.168.0.0/16) addresses are prohibited.";
  if (first === 127) return "Loopback subnet (127.0.0.0/8) is prohibited.";
  if (first === 0) return "Zero-address subnet (0.0.0.0/8) is prohibited.";
  return undefined;
}

/** A full table first loses the windows that have ended, then its oldest tenth. */
function makeRoom(now: number): void {
  // Called before a new entry is set, so the table never grows beyond its limit.
  if (rateLimitMap.size < MAX_RATE_LIMIT_KEYS) return;
  for (const [key, { resetAt }] of rateLimitMap) if (now > resetAt) rateLimitMap.delete(key);
  if (rateLimitMap.size < MAX_RATE_LIMIT_KEYS) return;
  // A Map lists its keys in the order they were first set. Dropping a thousand at once means that
  // the next thousand new keys need no further sweep.
  for (const key of [...rateLimitMap.keys()].slice(0, MAX_RATE_LIMIT_KEYS / 10)) rateLimitMap.delete(key);
}

const currencies = new Set(["INR", "USD", "EUR", "GBP"]);

/**
 * The checks run in a fixed order and only the first fault is reported, even if a line has
 * several.
 */
function faultInAmounts(line: SaleLineAmounts): string | undefined {
  const { unitPrice, quantity, discountPercent, discountAmount, currency } = line;
  if (unitPrice < 0) return "Negative unit price is prohibited.";
  if (quantity <= 0) return "Quantity must be greater than zero.";
  if (discountPercent !== undefined && (discountPercent < 0 || discountPercent > 100)) {
    return "Discount percentage must be between 0 and 100.";
  }
  // The limit is the gross amount, so a discount of 150 on 1 × 100 is refused and one of exactly
  // 100 passes.
  if (discountAmount !== undefined && (discountAmount < 0 || discountAmount > unitPrice * quantity)) {
    return "Discount amount cannot exceed gross total.";
  }
  // A line without a currency passes; a given code must match exactly, capitals included.
  if (currency && !currencies.has(currency)) return `Unsupported or invalid currency code: ${currency}`;
  return undefined;
}
