/**
 * Fills a text's placeholders in the order given, each written as it stands in the text, braces included.
 * Values go in literally: "$&" in a customer's name stays "$&". Placeholders without a value stay as written.
 */
export function fillPlaceholders(
  text: string,
  values: Iterable<readonly [placeholder: string, value: string]>,
  { ignoreCase = false } = {},
): string {
  let filled = text;
  for (const [placeholder, value] of values) {
    const pattern = placeholder.replace(/[.*+?^${}()|[\]\\]/g, "\\$&");
    filled = filled.replace(new RegExp(pattern, ignoreCase ? "gi" : "g"), () => value);
  }
  return filled;
}
