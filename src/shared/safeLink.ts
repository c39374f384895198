const unsafe = /^(?:javascript|data|vbscript):|<script|onerror=/i;
/** Browsers take a backslash for a slash and drop tabs and line ends, so that a path becomes another site. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is looked for
const misread = /[\\\u0000-\u001f\u007f]/;

/** Whether an address that somebody has typed may be shown as a link to everybody: a path of this site, or http(s). */
export function isSafeLinkUrl(value: unknown): value is string {
  if (typeof value !== "string") return false;
  const address = value.trim();
  if (!address || unsafe.test(address) || misread.test(address)) return false;
  if (address.startsWith("/")) return !address.startsWith("//");
  return URL.canParse(address) && /^https?:$/.test(new URL(address).protocol);
}
