/** What server, page and desktop program agree on about releases: which is newer, who gets it, what the feed says. */

/** "v1.0.6 " is 1.0.6. */
export const normalizeVersion = (version: unknown): string =>
  String(version ?? "")
    .trim()
    .replace(/^v/i, "");

/**
 * Above 0 when the first version is newer, below 0 when it is older. A part counts as the number that it begins with,
 * so 1.0.6-beta equals 1.0.6. A fourth part counts unless only three `places` are asked for.
 */
export function compareVersions(first: unknown, second: unknown, places = Number.POSITIVE_INFINITY): number {
  const left = numbersOf(first);
  const right = numbersOf(second);
  for (let at = 0; at < Math.min(places, Math.max(left.length, right.length)); at++) {
    const difference = (left[at] ?? 0) - (right[at] ?? 0);
    if (difference !== 0) return difference;
  }
  return 0;
}

const numbersOf = (version: unknown): number[] =>
  normalizeVersion(version)
    .split(".")
    .map((part) => Number.parseInt(part, 10) || 0);

/** Missing and "ALL" mean every shop. Publisher and shops name one trade in either order: MEDICAL_PHARMACY, PHARMACY_MEDICAL. */
export function isReleaseForCategory(releaseCategory: unknown, shopCategory: unknown): boolean {
  const tradeOf = (category: unknown) =>
    String(category ?? "ALL")
      .trim()
      .toUpperCase();
  const release = tradeOf(releaseCategory);
  const shop = tradeOf(shopCategory);
  if ([release, shop].some((category) => !category || category === "ALL")) return true;
  const words = (category: string) => category.split("_").sort().join("_");
  const isShopTrade = (category: string) => /RETAIL|KIRANA/.test(category);
  return (
    words(release) === words(shop) ||
    (release.includes("RESTAURANT") && shop.includes("RESTAURANT")) ||
    (isShopTrade(release) && isShopTrade(shop))
  );
}

/** One note a line, without the sign that the writer put before it. */
export const noteLines = (text: string): string[] =>
  text
    .split(/\r?\n/)
    .map((line) => line.replace(/^\s*[•*-]\s*/, "").trim())
    .filter((line) => line !== "");

export interface ReleaseFeed {
  version?: string;
  /** The installer's SHA-512 digest in base64. */
  sha512?: string;
  /** The installer's file name beside the feed. */
  path?: string;
  /** The installer's size in bytes. */
  size?: number;
}

/** `latest.yml`, as the installer's builder writes it. */
export function readReleaseFeed(text: string): ReleaseFeed {
  const value = (key: string) =>
    new RegExp(`^[ \\t]*${key}:[ \\t]*(.*)$`, "m")
      .exec(text)?.[1]
      ?.trim()
      .replace(/^["']|["']$/g, "") || undefined;
  const size = Number.parseInt(value("size") ?? "", 10);
  return { version: value("version"), sha512: value("sha512"), path: value("path"), size: size > 0 ? size : undefined };
}
