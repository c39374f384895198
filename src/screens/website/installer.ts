/** The Windows program's installer, as the website offers it. */
import type { DesktopReleaseInfo } from "../../ui/updates/releases.ts";
import { apiUrl } from "../../utils/apiAddress.ts";

export const installerName = "Quenvo-Rezu-Setup.exe";

type Installer = Pick<DesktopReleaseInfo, "downloadUrl" | "filename">;

/** Begins the browser's own download. Answers nothing when it has begun, else why there is none. */
export async function downloadInstaller({ downloadUrl, filename }: Installer): Promise<string | undefined> {
  const missing = await whyMissing(downloadUrl);
  if (missing) return missing;
  const link = document.createElement("a");
  Object.assign(link, { href: downloadUrl, download: filename, hidden: true });
  document.body.append(link);
  link.click();
  link.remove();
  return undefined;
}

/**
 * A server may not have been given an installer yet. Of other hosts a page learns nothing, and their link is believed.
 */
async function whyMissing(downloadUrl: string): Promise<string | undefined> {
  try {
    const { ok } = await fetch(downloadUrl, { method: "HEAD" });
    return ok ? undefined : "Is server par abhi installer nahi hai. Tab tak browser mein kholein.";
  } catch {
    const isOwn = new URL(downloadUrl, location.href).origin === new URL(apiUrl("/"), location.href).origin;
    return isOwn ? "Internet nahi hai. Connection check karke dobara try karein." : undefined;
  }
}
