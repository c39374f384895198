/** The apps that people can get, as the download page shows them. */
import { isSafeLinkUrl } from "../../../shared/safeLink.ts";
import { LegalAuditLogger } from "../../../utils/legal/index.ts";
import { memoryOf } from "../../../utils/memory.ts";
import { type PublicApp, PublicWebsiteEngine } from "../../../utils/publicWebsite/index.ts";
import type { PlatformActor } from "../actors.ts";
import { authorizeAction } from "./rights.ts";

/** What an operator has set; names, texts and links are the site's own and stand there. */
export const memory = memoryOf(() => ({ statuses: new Map<string, string>() }));

/**
 * Picked from the site's own type, so a field renamed there fails to compile here instead of
 * silently going missing.
 */
export interface AdminAppEntry
  extends Pick<
    PublicApp,
    | "appId"
    | "appName"
    | "shortName"
    | "description"
    | "iconName"
    | "webUrl"
    | "androidUrl"
    | "iosUrl"
    | "pwaUrl"
    | "displayOrder"
    | "version"
    | "badge"
  > {
  /** `LIVE`, `ACTIVE`, `DISABLED`, or what an operator has set. */
  status: string;
  visibility: PublicApp["publicVisibility"];
}

/**
 * Built anew at each call. The operator's status wins over the one derived from the catalogue,
 * while texts and links come as the website engine gives them.
 */
export const getAdminApps = (): AdminAppEntry[] =>
  PublicWebsiteEngine.getPublicApps().map((app) => ({
    appId: app.appId,
    appName: app.appName,
    shortName: app.shortName,
    description: app.description,
    iconName: app.iconName,
    webUrl: app.webUrl,
    androidUrl: app.androidUrl,
    iosUrl: app.iosUrl,
    pwaUrl: app.pwaUrl,
    status: memory.now.statuses.get(app.appId) ?? statusOf(app),
    visibility: app.publicVisibility,
    displayOrder: app.displayOrder,
    version: app.version,
    badge: app.badge,
  }));

/**
 * An app that is switched off is DISABLED whatever its release status. Both other outcomes pass
 * `isLiveApp`, so without an operator's status an enabled app counts as live: a release status of
 * LIVE_WEB gives LIVE, and one not named here gives ACTIVE.
 */
function statusOf({ enabled, releaseStatus }: PublicApp): string {
  if (!enabled) return "DISABLED";
  return releaseStatus === "LIVE_WEB" || releaseStatus === "ACTIVE" ? "LIVE" : "ACTIVE";
}

export const isLiveApp = ({ status }: AdminAppEntry): boolean => status === "LIVE" || status === "ACTIVE";

export type AppChanges = Partial<
  Pick<AdminAppEntry, "appName" | "description" | "webUrl" | "androidUrl" | "iosUrl" | "status">
>;

/** Back to the catalogue's own names, texts and links. */
export function dropAppChanges(): void {
  // Changes live in two places: statuses in this memory, texts and links in the website engine.
  // Both have to be undone, or an app would show a mixture of old and new.
  memory.beginAnew();
  for (const { appId } of PublicWebsiteEngine.getPublicApps()) {
    PublicWebsiteEngine.correctApp(appId, { appName: "", description: "", webUrl: "", androidUrl: "", iosUrl: "" });
  }
}

const links = [
  ["webUrl", "INVALID_WEB_URL"],
  ["androidUrl", "INVALID_ANDROID_URL"],
  ["iosUrl", "INVALID_IOS_URL"],
] as const;

/**
 * Checks everything before it stores anything: first the right, then the links, then whether the
 * app exists. A refusal at one of these leaves statuses and audit log as they were.
 */
export function updateAppDistribution(
  appId: string,
  changes: AppChanges,
  actor: PlatformActor,
): { success: true; app: AdminAppEntry } | { success: false; error: string } {
  const { authorized, reason } = authorizeAction(actor, "APP_DISTRIBUTION_MANAGE");
  if (!authorized) return { success: false, error: reason };
  // Absent or empty links are not tested. The first bad one in the order of `links` is reported:
  // with both store links bad, the answer is INVALID_ANDROID_URL alone.
  const unsafe = links.find(([field]) => changes[field] && !isSafeLinkUrl(changes[field]));
  if (unsafe) return { success: false, error: `${unsafe[1]}: Unsafe or malformed URL.` };
  // The website engine is not given the status, since that is kept in this module's own memory.
  const { status, ...shown } = changes;
  if (!PublicWebsiteEngine.correctApp(appId, shown)) {
    return { success: false, error: `UNKNOWN_APP: There is no app '${appId}'.` };
  }
  // Set only once the engine has accepted the app id, so no status is stored for an id it does not
  // know. A change without a status leaves the earlier one standing.
  if (status) memory.now.statuses.set(appId, status);
  LegalAuditLogger.log({
    actorId: actor.id,
    actorName: actor.name,
    actorRole: actor.role,
    action: "CONFIG_UPDATED",
    targetType: "CONFIG",
    targetId: appId,
    details: `App distribution launcher config updated for '${appId}'.`,
    metadata: { ...changes },
  });
  // Read back instead of put together from `changes`, so the caller gets the entry as the list
  // shows it, with the fields that were not changed.
  const app = getAdminApps().find((entry) => entry.appId === appId);
  return app
    ? { success: true, app }
    : { success: false, error: `UNKNOWN_APP: '${appId}' is not shown to the public.` };
}
