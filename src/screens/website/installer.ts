/** The Windows program's installer, as the website offers it. */
import type { DesktopReleaseInfo } from "../../ui/updates/releases.ts";
import { apiUrl } from "../../utils/apiAddress.ts";

export const installerName = "Quenvo-Rezu-Setup.exe";

type Installer = Pick<DesktopReleaseInfo, "downloadUrl" | "filename">;

/** Why a download could not begin; each page says it in its own language. */
export type NoInstaller = "missing" | "offline";

/** Begins the browser's own download. Answers nothing when it has begun, else why there is none. */
export async function downloadInstaller({ downloadUrl, filename }: Installer): Promise<NoInstaller | undefined> {
  const missing = await whyMissing(downloadUrl);
  if (missing) return missing;
  const link = document.createElement("a");
  Object.assign(link, { href: downloadUrl, download: filename, hidden: true });
  document.body.append(link);
  link.click();
  link.remove();
  return undefined;
}

/** Only a published installer has a size. */
export const withSize = (text: string, { sizeBytes, sizeLabel }: DesktopReleaseInfo): string =>
  sizeBytes ? `${text} · ${sizeLabel}` : text;

/**
 * A server may not have been given an installer yet. Of other hosts a page learns nothing, and their link is believed.
 */
async function whyMissing(downloadUrl: string): Promise<NoInstaller | undefined> {
  try {
    const { ok } = await fetch(downloadUrl, { method: "HEAD" });
    return ok ? undefined : "missing";
  } catch {
    const isOwn = new URL(downloadUrl, location.href).origin === new URL(apiUrl("/"), location.href).origin;
    return isOwn ? "offline" : undefined;
  }
}
