/** Secrets never reach a console, a trail or a stored job: only enough of them stays to tell which one it was. */
const dots = "•".repeat(8);

/** A credential as a screen may show it. */
export function maskSecretValue(value: string | null | undefined): string {
  const text = value?.trim();
  if (!text) return "NOT_CONFIGURED";
  const gatewayKey = /^rzp_(?:live|test)_/.exec(text);
  if (gatewayKey) return gatewayKey[0] + dots + text.slice(-4);
  const known = /^(?:G-|whsec_|sk_(?=live_|test_))/.exec(text);
  if (known) return known[0] + dots;
  return text.length > 8 ? text.slice(0, 3) + dots + text.slice(-2) : dots;
}

/** A sentence for a trail, without the secrets that somebody wrote into it. */
export const scrubSensitiveDetails = (text: string | null | undefined): string =>
  (text ?? "")
    .replace(/sk_(?:live|test)_[A-Za-z0-9]+/g, `sk_${dots}`)
    .replace(/(rzp_live_|rzp_test_|whsec_)[A-Za-z0-9]+/g, `$1${dots}`)
    .replace(/((?:password|token)[:=\s]+)[^\s,]+/gi, `$1${dots}`);

const secretName = /token|secret|password|key|auth|cred|private/i;

/** What a job carries, as it is stored and shown: members with a secret's name are masked at any depth. */
export function scrubJobPayload(payload: unknown): Record<string, unknown> {
  return payload && typeof payload === "object" && !Array.isArray(payload) ? scrubMembers(payload) : {};
}

const scrubMembers = (members: object): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(members).map(([name, value]) => [name, secretName.test(name) ? dots : scrubValue(value)]),
  );

function scrubValue(value: unknown): unknown {
  if (typeof value === "string") return scrubSensitiveDetails(value);
  if (Array.isArray(value)) return value.map(scrubValue);
  return value && typeof value === "object" ? scrubMembers(value) : value;
}
