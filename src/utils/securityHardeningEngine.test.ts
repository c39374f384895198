/*
 * Checks each guard with examples, including inputs at the very edge of a limit. The clock and the
 * table of counted requests outlive a single test, so both are reset after each one. Most tests
 * compare the whole answer, so a changed reason or count shows up as well.
 */
import { afterEach, describe, expect, test } from "vitest";
import { setClock } from "../shared/clock.ts";
import { SecurityHardeningEngine as engine } from "./securityHardeningEngine.ts";

afterEach(() => {
  setClock();
  engine.clearRateLimits();
});

test("secrets are equal only as equal texts", () => {
  expect([engine.timingSafeEqual("abc", "abc"), engine.timingSafeEqual("", "")]).toEqual([true, true]);
  expect([engine.timingSafeEqual("abc", "abcd"), engine.timingSafeEqual(1, "1")]).toEqual([false, false]);
});

test("input loses the keys that reach a prototype, twenty levels deep, and stays untouched itself", () => {
  // Parsed from text on purpose: JSON.parse makes "__proto__" an ordinary own key, while an object
  // literal would set the prototype instead.
  const input = JSON.parse(
    '{"a": 1, "__proto__": {"admin": true}, "constructor": 2, "list": [{"prototype": 1, "b": 2}]}',
  );
  const cleaned = engine.sanitizeObject(input);
  expect(cleaned).toEqual({ a: 1, list: [{ b: 2 }] });
  expect(Object.getPrototypeOf(cleaned)).toBe(Object.prototype);
  expect(Object.keys(input)).toContain("__proto__");

  const nested = (levels: number): string => (levels ? `{"__proto__": 1, "in": ${nested(levels - 1)}}` : "{}");
  let level = engine.sanitizeObject(JSON.parse(nested(25)));
  // Walks down the copy and notes where the key is still present. Levels 0 to 19 are cleaned;
  // level 20 is the first that was handed over as it is.
  const holdsKey = Array.from({ length: 25 }, () => {
    const holds = Object.hasOwn(level, "__proto__");
    level = level.in;
    return holds;
  });
  expect(holdsKey.indexOf(true)).toBe(20);

  const ring: Record<string, unknown> = { name: "ring" };
  // JSON cannot express a ring, so it is closed by hand. The walk has to end there.
  ring.self = ring;
  expect((engine.sanitizeObject(ring).self as typeof ring).name).toBe("ring");
});

describe("outbound addresses", () => {
  test.each([
    ["http://127.0.0.1:8080", "Loopback and"],
    ["http://2130706433", "Loopback and"],
    ["http://0x7f000001/x", "Loopback and"],
    ["http://[::1]", "Loopback and"],
    ["https://printer.local", "Loopback and"],
    ["https://example.in:6379", "Port 6379"],
    ["http://169.254.169.254/latest", "Link-local"],
    ["http://10.0.0.1", "Private Class A"],
    ["http://172.16.5.10", "Private Class B"],
    ["http://192.168.1.1", "Private Class C"],
    ["http://127.9.9.9", "Loopback subnet"],
    ["http://[fe80::1]", "Private/link-local IPv6"],
    ["http://[::ffff:127.0.0.1]", "IPv4-mapped IPv6 address prohibited: Loopback and"],
    ["ftp://example.in", "Invalid protocol: ftp:."],
    ["no address", "Malformed"],
  ])("%s is refused: %s", (url, reason) => {
    expect(engine.isSafeOutboundUrl(url)).toEqual({ isSafe: false, reason: expect.stringMatching(`^${reason}`) });
  });
  // 172.32 lies just past the private range, which ends at 172.31, and the mapped address is a
  // public one.
  test.each(["https://example.in/a", "http://172.32.0.1", "http://[::ffff:8.8.8.8]"])("%s is safe", (url) => {
    expect(engine.isSafeOutboundUrl(url)).toEqual({ isSafe: true });
  });
});

test("texts lose what a page would run, paths may not leave their folder", () => {
  expect(engine.sanitizeString("<script>alert(1)</script>Hello")).toBe("Hello");
  // Only the handler's name and its "=" go; the quoted value stays behind as harmless text.
  expect(engine.sanitizeString('<img src="x" onerror="a()">')).toBe('<img src="x" "a()">');
  expect(engine.sanitizeString("Robert'); DROP TABLE Users;--")).toBe("Robert'); DROP TABLE Users;--");
  expect(engine.sanitizeString(7)).toBe("");
  // Openings without a closing stay in the text. The length matters: a search that started over at
  // each opening would take far too long here.
  const unclosed = "<script ".repeat(300_000) + "on".repeat(300_000);
  expect(engine.sanitizeString(unclosed)).toBe(unclosed);
  expect(engine.isSafePath("documents/report_2026.pdf")).toBe(true);
  const unsafe = ["../../etc/passwd", "file.txt%00.jpg", "/etc/shadow", "C:\\x", "a.txt; cat b", "./a", 7];
  // The method is passed without its object, which works because it does not use `this`.
  expect(unsafe.filter(engine.isSafePath)).toEqual([]);
});

test("the limit counts a fixed window, and a full table forgets its oldest tenth", () => {
  setClock(1_000);
  const hit = () => engine.checkRateLimit("a", 3, 60_000);
  expect([hit(), hit(), hit()].map(({ remaining }) => remaining)).toEqual([2, 1, 0]);
  // The window began at 1,000 and includes its last moment, 61,000. The fourth request is
  // therefore refused with 0 ms left, and one millisecond later a new window begins.
  setClock(61_000);
  expect(hit()).toEqual({ allowed: false, remaining: 0, resetMs: 0, totalHits: 4 });
  setClock(61_001);
  expect(hit().allowed).toBe(true);
  // The clock now stands before the window's beginning at 61,001, which starts a new one.
  setClock(0);
  expect(hit()).toMatchObject({ totalHits: 1, resetMs: 60_000 });

  // Together with "a" these 9,999 keys fill the table. The next new key drops the oldest thousand,
  // "a" and "key 1" to "key 999", so 999 starts again at one while 2000 reaches two.
  for (let number = 1; number < 10_000; number++) engine.checkRateLimit(`key ${number}`);
  engine.checkRateLimit("one more");
  expect(engine.checkRateLimit("key 999").totalHits).toBe(1);
  expect(engine.checkRateLimit("key 2000").totalHits).toBe(2);
});

// An undefined error marks a line that must pass.
test.each([
  [{ unitPrice: -500, quantity: 2 }, "Negative unit price is prohibited."],
  [{ unitPrice: 100, quantity: -1 }, "Quantity must be greater than zero."],
  [{ unitPrice: 100, quantity: 1, discountPercent: 120 }, "Discount percentage must be between 0 and 100."],
  [{ unitPrice: 100, quantity: 1, discountAmount: 150 }, "Discount amount cannot exceed gross total."],
  [{ unitPrice: 100, quantity: 1, currency: "COIN" }, "Unsupported or invalid currency code: COIN"],
  [{ unitPrice: 200, quantity: 1, currency: "INR" }, undefined],
])("a sale line %o: %s", (line, error) => {
  expect(engine.validateFinancialAmounts(line)).toEqual(error ? { isValid: false, error } : { isValid: true });
});
