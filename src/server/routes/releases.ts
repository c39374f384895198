/** Releases of the program: what is newest, its files, and how the operator or a build machine brings new ones. */
import { type Call, type Route, refuse, routesOf } from "../http/route.ts";
import { readAppVersion, sendAsset, sendWindowsInstaller, wantsRefresh } from "../platform/downloads.ts";
import { feedName, streamReleaseAssetToDisk } from "../platform/releaseAssets.ts";
import {
  getLatestRelease,
  listAllReleases,
  syncActiveReleaseWithPackageJson,
  upsertSoftwareRelease,
} from "../platform/releases.ts";
import { settings } from "../settings.ts";

const mustAsk = { "Cache-Control": "no-cache, must-revalidate" };
const forEverybody = routesOf("/api", "public");
const forReleasing = routesOf("/api/admin", "releases");
const uploadFailed = "RELEASE_ASSET_UPLOAD_FAILED";

export const releaseRoutes: Route[] = [
  forEverybody("GET /releases/latest", "RELEASE_FETCH_FAILED", async ({ query, response }) => {
    response.set({ ...mustAsk, Pragma: "no-cache" });
    return { release: await getLatestRelease(query.businessCategory, wantsRefresh(query)) };
  }),
  forEverybody("GET /releases/history", "RELEASE_HISTORY_FAILED", async ({ query, response }) => {
    response.set(mustAsk);
    return listed(await listAllReleases(query.businessCategory, wantsRefresh(query)));
  }),
  { method: "GET", path: "/api/system/app-version", guard: "public", handle: readAppVersion },
  { method: "GET", path: "/downloads/:file", guard: "public", handle: sendAsset },
  { method: "GET", path: "/api/downloads/windows-setup", guard: "public", handle: sendWindowsInstaller },

  forReleasing("GET /releases", "ADMIN_RELEASES_FAILED", async () => listed(await listAllReleases())),
  forReleasing("POST /releases", "RELEASE_PUBLISH_FAILED", publish),
  { ...forReleasing("POST /releases/upload-asset", uploadFailed, takeAsset), isUpload: true },
];

const listed = <T>(releases: T[]) => ({ count: releases.length, releases });

async function publish({ body }: Call) {
  const release = await upsertSoftwareRelease(body);
  const message = `Release v${release.version} published live! Installed Desktop apps will receive an Update Available popup.`;
  return { release, message };
}

const longestUploadMs = 15 * 60_000;

async function takeAsset({ request, response }: Call) {
  request.setTimeout(longestUploadMs);
  response.setTimeout(longestUploadMs);
  const asset = await streamReleaseAssetToDisk(request).catch((error) => {
    // What the disk says names paths of this machine.
    if ("syscall" in error) throw error;
    return refuse(400, uploadFailed, error.message || "Unable to store uploaded release asset.");
  });
  if (asset.filename === feedName) await syncActiveReleaseWithPackageJson(true);
  return { ...asset, downloadUrl: `${settings.downloadsBaseUrl}/${encodeURIComponent(asset.filename)}` };
}
