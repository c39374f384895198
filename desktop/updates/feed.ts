/** Requests to the release server: the feed and the installer it names. */
import { readReleaseFeed } from "../../src/shared/releaseRules.ts";
import { updateFeedBaseUrl } from "../settings.ts";
import { desktop } from "../state.ts";
import { unreachable } from "./status.ts";

export interface UpdateFeedManifest {
  version: string;
  sha512: string;
  fileName: string;
}

/** The server could not be reached, or the answer broke off. */
export class BrokenConnection extends Error {
  constructor(cause?: unknown) {
    super(unreachable, { cause });
  }
}

export const silenceLimitMs = 60_000;

export async function fetchRemoteLatestYml(): Promise<UpdateFeedManifest> {
  const response = await followRedirects(`${updateFeedBaseUrl()}/latest.yml`, {
    limit: 5,
    tooMany: "Too many redirects while fetching latest.yml",
    signal: AbortSignal.timeout(silenceLimitMs),
  });
  if (response.status !== 200) throw new Error(`Update manifest HTTP ${response.status}`);
  const text = await response.text().catch((error) => {
    throw new BrokenConnection(error);
  });
  const { version, sha512, path } = readReleaseFeed(text);
  // A Wi-Fi's sign-in page, or the web page of a server that has no such file.
  if (!version && !sha512 && !path)
    throw new Error("The update server answered with something else than its releases.");
  return {
    version: version ?? desktop().host.version,
    sha512: sha512 ?? "",
    fileName: path ?? "Quenvo-Rezu-Setup.exe",
  };
}

export const installerAddress = (fileName: string): string => `${updateFeedBaseUrl()}/${encodeURIComponent(fileName)}`;

interface FollowOptions {
  limit: number;
  tooMany: string;
  signal: AbortSignal;
  headers?: Record<string, string>;
}

export async function followRedirects(address: string, { limit, tooMany, signal, headers }: FollowOptions) {
  let url = secureUrl(address);
  for (let redirects = 0; ; redirects++) {
    const response = await fetch(url, {
      redirect: "manual",
      // Packed on the way, the bytes would differ from those that the feed's digest is made of.
      headers: { "User-Agent": "Quenvo-Updater", "Accept-Encoding": "identity", ...headers },
      signal,
    }).catch((error) => {
      throw new BrokenConnection(error);
    });
    const location = response.headers.get("location");
    if (response.status < 300 || response.status > 399 || !location) return response;
    await response.body?.cancel();
    if (redirects === limit) throw new Error(tooMany);
    url = secureUrl(location, url);
  }
}

/** Programs come over HTTPS only; this machine itself needs none. */
function secureUrl(address: string, base?: URL): URL {
  const url = URL.canParse(address, base) ? new URL(address, base) : undefined;
  const isSecure = url?.protocol === "https:" || (url?.protocol === "http:" && url.hostname === "127.0.0.1");
  if (!url || !isSecure) throw new BrokenConnection();
  return url;
}
