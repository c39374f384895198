/** Versions of the program as the page compares, names and fetches them. */
import { APP_VERSION } from "../../config/appVersion.ts";
import { nowMs } from "../../shared/clock.ts";
import { compareVersions, isReleaseForCategory, normalizeVersion, readReleaseFeed } from "../../shared/releaseRules.ts";
import { apiUrl, PRODUCTION_API_ORIGIN } from "../../utils/apiAddress.ts";

/**
 * The optional chaining keeps this working where `import.meta.env` does not exist; an empty
 * setting falls back too.
 */
export const DEFAULT_INSTALLER_URL: string =
  import.meta.env?.VITE_INSTALLER_URL || `${PRODUCTION_API_ORIGIN}/downloads/Quenvo-Rezu-Setup.exe`;

/** One release of the server's catalogue. */
export interface ReleaseRecord {
  id: string;
  version: string;
  title: string;
  features: string[];
  downloadUrl?: string;
  releasedAt?: string;
  isMandatory?: boolean;
  targetCategory?: string;
}

/** "05 Jan 2026" */
export const releaseDate = (time: string): string =>
  new Date(time).toLocaleDateString("en-IN", { day: "2-digit", month: "short", year: "numeric" });

/**
 * What `fetchLatestDesktopRelease` answers. `sizeBytes` is missing when the feed gave no size,
 * while `sizeLabel` always has a text to show.
 */
export interface DesktopReleaseInfo {
  version: string;
  sizeBytes?: number;
  sizeLabel: string;
  filename: string;
  downloadUrl: string;
  title: string;
  features: string[];
}

/** 1, -1 or 0, by the first three parts. */
export const compareSemver = (first: unknown, second: unknown): number =>
  Math.sign(compareVersions(first, second, 3)) || 0;

export const releaseMatchesCategory = isReleaseForCategory;

/**
 * An existing query is cut off first, so a second pass doesn't pile up versions: "/a.exe?v=1" with
 * "1.4.0" becomes the address of "/a.exe" followed by "?v=1.4.0". Each version thus has its own
 * address, and a cached older file doesn't answer for it.
 */
export function buildVersionedDownloadUrl(address: string | undefined, version: string): string {
  const plain = (address || DEFAULT_INSTALLER_URL).split("?")[0]!;
  return `${plain.startsWith("http") ? plain : apiUrl(plain)}?v=${encodeURIComponent(version)}`;
}

const megabyte = 1024 * 1024;
const megabytes = (bytes: number) => (bytes / megabyte).toFixed(1);

/** "2.00 MB/s"; nothing while nothing moves. */
export function speedText(bytesPerSecond = 0): string {
  if (bytesPerSecond >= megabyte) return `${(bytesPerSecond / megabyte).toFixed(2)} MB/s`;
  return bytesPerSecond > 0 ? `${Math.round(bytesPerSecond / 1024)} KB/s` : "";
}

/**
 * 5 MB of 20 at 1 MB/s read "5.0 / 20.0 MB · 1.00 MB/s". Without a total only the speed is shown,
 * and without a speed the waiting text takes its place.
 */
export function formatDownloadProgressLabel(bytesPerSecond = 0, transferred = 0, total = 0): string {
  const speed = speedText(bytesPerSecond) || "Downloading package...";
  return total > 0 ? `${megabytes(transferred)} / ${megabytes(total)} MB · ${speed}` : speed;
}

/** The newest Windows installer. Whatever can't be reached leaves what this page knows itself. */
export async function fetchLatestDesktopRelease(): Promise<DesktopReleaseInfo> {
  // Starts at the page's own version and can only rise: with 1.4.0 here, 1.3.9 from the catalogue
  // is passed over and 1.5.0 from the feed is taken.
  let version = APP_VERSION;
  const takeVersion = (found: unknown) => {
    const text = normalizeVersion(found);
    if (text && compareSemver(text, version) >= 0) version = text;
  };
  // The changing query and `no-store` keep a cached answer from hiding a new release.
  const ask = (path: string) => fetch(apiUrl(`${path}?_=${nowMs()}`), { cache: "no-store" });
  // Each request turns its own failure into undefined, so one that fails doesn't discard the
  // other's answer.
  const [latest, feed] = await Promise.all([
    ask("/api/releases/latest").then(readJsonAnswer, () => undefined),
    ask("/downloads/latest.yml").then(readTextAnswer, () => undefined),
  ]);
  // The cast checks nothing, so the fields are tested or turned into text before they are used
  // below.
  const release = latest?.release as Partial<ReleaseRecord> | undefined;
  takeVersion(release?.version);
  const { version: feedVersion, size } = readReleaseFeed(feed ?? "");
  takeVersion(feedVersion);
  return {
    version,
    sizeBytes: size,
    sizeLabel: size ? `${megabytes(size)} MB` : "~144 MB",
    filename: "Quenvo-Rezu-Setup.exe",
    downloadUrl: buildVersionedDownloadUrl(textOf(release?.downloadUrl), version),
    title: textOf(release?.title) || "Quenvo Rezu Windows Desktop",
    features: Array.isArray(release?.features) ? release.features.map(textOf).filter(Boolean) : [],
  };
}

/**
 * Null and undefined become empty text, which lets the fallbacks above take over.
 */
const textOf = (value: unknown): string => String(value ?? "").trim();
/**
 * The second argument of `then` above catches a failed request but not a failure in these readers,
 * so they catch an unreadable body themselves.
 */
const readTextAnswer = (response: Response) => (response.ok ? response.text().catch(() => undefined) : undefined);
const readJsonAnswer = async (response: Response): Promise<{ release?: unknown } | undefined> =>
  response.ok ? response.json().catch(() => undefined) : undefined;
