/** The Windows program's installer, as the website offers it. */
import { apiUrl } from "../../utils/apiAddress.ts";
import type { DesktopReleaseInfo } from "../../utils/releases.ts";

export const installerName = "Quenvo-Rezu-Setup.exe";

/**
 * Whether a download would bring anything: a server may not have been given an installer yet. Of other hosts a page learns
 * nothing, and their link is believed.
 */
export async function findInstaller({ downloadUrl }: Pick<DesktopReleaseInfo, "downloadUrl">): Promise<string | true> {
  try {
    const { ok } = await fetch(downloadUrl, { method: "HEAD" });
    return ok || "Is server par abhi installer nahi hai. Tab tak browser mein kholein.";
  } catch {
    const isOwn = new URL(downloadUrl, location.href).origin === new URL(apiUrl("/"), location.href).origin;
    return !isOwn || "Internet nahi hai. Connection check karke dobara try karein.";
  }
}
