/** The page asks whether there is something newer. */
import { desktop } from "../state.ts";
import { fetchRemoteLatestYml } from "./feed.ts";
import { messageOf, statusOf, tellStatus, type UpdateStatusPayload, unreachable } from "./status.ts";
import { installedUpdater, isNewerSemver, updaterMessage } from "./updater.ts";

/**
 * Three ways to an answer: no updater leads to the feed alone, an updater that answers is
 * believed, and one that fails leads to the feed as a second try. Failures of either source come
 * back as an error status, not as a rejection.
 */
export async function handleCheckForUpdatesIpc(): Promise<UpdateStatusPayload> {
  const currentVersion = desktop().host.version;
  const updater = installedUpdater();
  if (!updater) return checkFeed();
  let version: string | undefined;
  try {
    version = (await updater.check())?.version;
  } catch (error) {
    return checkAfter(error);
  }
  // The updater's own events have told the page already.
  return isNewerSemver(version, currentVersion)
    ? statusOf("available", { version })
    : statusOf("up-to-date", { version: currentVersion });
}

/**
 * With 1.0.5 running, a feed that names 1.0.6 gives "available". A feed without a version is
 * filled in with the running one by fetchRemoteLatestYml, so the program is then compared with
 * itself.
 */
async function checkFeed(): Promise<UpdateStatusPayload> {
  const running = desktop().host.version;
  try {
    const { version } = await fetchRemoteLatestYml();
    return isNewerSemver(version, running)
      ? tellStatus("available", { version, message: `New update v${version} available on Quenvo server.` })
      : tellStatus("up-to-date", {
          version: running,
          message: `Aapka Quenvo Desktop latest version (v${running}) par hai.`,
        });
  } catch (error) {
    return tellStatus("error", { message: messageOf(error, unreachable) });
  }
}

/** The updater failed, but the feed may still be readable. */
async function checkAfter(failure: unknown): Promise<UpdateStatusPayload> {
  // These statuses carry no message of their own, unlike those in checkFeed.
  const running = desktop().host.version;
  try {
    const { version } = await fetchRemoteLatestYml();
    return isNewerSemver(version, running)
      ? tellStatus("available", { version })
      : tellStatus("up-to-date", { version: running });
  } catch {
    // When the feed fails as well, its error is dropped and the page hears about the updater's
    // failure, which came first.
    return tellStatus("error", { message: updaterMessage(failure, unreachable) });
  }
}
