/** Telemetry is read by many eyes: whatever looks like a secret is masked before it is kept. */

const MASK = `${"•".repeat(8)}MASKED`;
const tooDeep = "[MAX_DEPTH_REACHED]";

/** A member whose name holds one of these anywhere is masked, whatever its value. */
export const SENSITIVE_KEY_PATTERNS = [
  "password",
  "secret",
  "token",
  "key",
  "auth",
  "cred",
  "private",
  "bearer",
  "card",
  "cvv",
  "pan",
  "signature",
  "ssn",
  "pin",
] as const;
const sensitiveName = new RegExp(SENSITIVE_KEY_PATTERNS.join("|"), "i");

const rules: readonly (readonly [RegExp, string])[] = [
  [/(rzp_live_)[A-Za-z0-9]{14,24}/g, `$1${MASK}`],
  [/(rzp_test_)[A-Za-z0-9]{14,24}/g, `$1${MASK}`],
  [/bearer\s+[\w.-]{15,}/gi, `Bearer ${MASK}`],
  [/eyJ[\w-]*\.eyJ[\w-]*\.[\w-]+/g, "eyJ••••.••••.••••MASKED"],
  [/(secret|token|password|api[_-]?key)=["']?[\w-]{16,}["']?/gi, `$1=${MASK}`],
  [/(secret|token|password)_[\w-]{6,}/gi, `$1_${MASK}`],
];

export const redactTelemetryString = <Value>(text: Value): Value =>
  typeof text === "string" && text
    ? (rules.reduce<string>((clean, [secret, mask]) => clean.replace(secret, mask), text) as Value)
    : text;

/** A copy without secrets; the value given stays as it is. */
export function redactTelemetryObject(value: unknown, depth = 0): unknown {
  if (depth > 8) return tooDeep;
  if (value === null || value === undefined || typeof value === "number" || typeof value === "boolean") return value;
  if (typeof value === "string") return redactTelemetryString(value);
  if (Array.isArray(value)) return value.map((entry) => redactTelemetryObject(entry, depth + 1));
  // Errors and dates have no members of their own that would tell anything.
  if (typeof value !== "object" || value instanceof Error || value instanceof Date) {
    return redactTelemetryString(String(value));
  }
  return Object.fromEntries(
    Object.entries(value).map(([name, member]) => [
      name,
      sensitiveName.test(name) ? MASK : redactTelemetryObject(member, depth + 1),
    ]),
  );
}

export type Labels = Record<string, unknown>;

export const redactLabels = (labels: Labels = {}): Labels => redactTelemetryObject(labels) as Labels;
