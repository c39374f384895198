/** Takes secrets out of what is written down: keys, web tokens, card numbers, and the values of password-like words. */

const keyWords = "password|secret|token|apiKey|bearer|panNumber|accountNumber";
const secretMark = "[REDACTED_SECRET]";
const isSecretName = new RegExp(keyWords, "i");

/** In this order: a later rule may meet what an earlier one left. */
const rules: readonly (readonly [pattern: RegExp, replacement: string])[] = [
  [/(?:sk|rk|rzp)_live_[A-Za-z0-9]+/g, "[REDACTED_API_KEY]"],
  // A web token's head begins with `{"a`, written in base64.
  [/(^|[^\w-])eyJh[\w-]*\.[\w-]+\.[\w-]+/g, "$1[REDACTED_JWT]"],
  [/\b\d{4}(?:[-\s]?\d{4}){3}(?!\w)/g, "[REDACTED_CARD_NUMBER]"],
  [new RegExp(`((?:${keyWords})["']?\\s*[:=]\\s*["'])[^"'\\r\\n]+(["'])`, "gi"), `$1${secretMark}$2`],
  [new RegExp(`(${keyWords})[:=\\s]+[^\\s,;{}]+`, "gi"), `$1: "${secretMark}"`],
];

export const redactSecrets = (text: string): string =>
  rules.reduce((clean, [pattern, replacement]) => clean.replace(pattern, replacement), text);

/**
 * The same for structured extras. What cannot be read back after the cleaning is given up whole: a copy of it beside
 * the mark would keep the secret.
 */
export function redactMetadata(metadata: Record<string, unknown>): Record<string, unknown> {
  try {
    // By its name first, so that a number under "accountNumber" does not get through as no text.
    const text = JSON.stringify(metadata, (name, value) => (isSecretName.test(name) ? secretMark : value));
    return JSON.parse(redactSecrets(text));
  } catch {
    return { _sanitized: true };
  }
}
