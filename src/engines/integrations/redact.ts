/** Takes credentials out of free text before a trail keeps it. */

/** How the system's own test secrets begin. */
const testSecretPrefix = "test_secret_";

const webhookPrefix = "whsec_";
const paymentPrefix = "sk_";
const googleKeyPrefix = "AIzaSy";
const googleAccessPrefix = "ya29.";
const googleRefreshPrefix = "1//";

const keyOf = (prefix: string, shortest: number) =>
  new RegExp(`${prefix.replaceAll(".", "\\.")}[a-z0-9_-]{${shortest},}`, "gi");
const namedValue = (name: string) => new RegExp(`${name}["']?\\s*:\\s*["']?[^"'\\s]+["']?`, "gi");

/** In this order, each on what the one before it left. */
const credentials = [
  /Bearer\s+[\w\-.~+/=]{8,}/gi,
  keyOf(webhookPrefix, 8),
  keyOf(testSecretPrefix, 8),
  keyOf(`${paymentPrefix}live_`, 8),
  keyOf(`${paymentPrefix}test_`, 8),
  keyOf("ghp_", 8),
  keyOf(googleKeyPrefix, 20),
  keyOf(googleAccessPrefix, 20),
  keyOf(googleRefreshPrefix, 20),
  namedValue("client_secret"),
  namedValue("password"),
];

/** Known beginnings stay, so that one can tell what stood there. */
const replacements: readonly (readonly [beginning: string, text: string])[] = [
  ["Bearer ", "Bearer [REDACTED_TOKEN]"],
  [webhookPrefix, `${webhookPrefix}[REDACTED_SECRET]`],
  [testSecretPrefix, `${testSecretPrefix}[REDACTED_SECRET]`],
  [paymentPrefix, "[REDACTED_API_KEY]"],
  [googleKeyPrefix, `${googleKeyPrefix}[REDACTED_KEY]`],
  [googleAccessPrefix, "[REDACTED_OAUTH_TOKEN]"],
  [googleRefreshPrefix, "[REDACTED_OAUTH_TOKEN]"],
];

const replacementOf = (found: string): string =>
  replacements.find(([beginning]) => found.startsWith(beginning))?.[1] ?? "[REDACTED_CREDENTIAL]";

export function redactIntegrationSecrets(text: string): { redactedText: string; hasRedacted: boolean } {
  let hasRedacted = false;
  const redactedText = credentials.reduce(
    (left, credential) =>
      left.replace(credential, (found) => {
        hasRedacted = true;
        return replacementOf(found);
      }),
    text,
  );
  return { redactedText, hasRedacted };
}
