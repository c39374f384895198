/** Releases of the program: what is newest, its files, and how the operator or a build machine brings new ones. */
import { type Call, type Route, refuse } from "../http/route.ts";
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
const adminReleases = "/api/admin/releases";
const uploadFailed = "RELEASE_ASSET_UPLOAD_FAILED";

export const releaseRoutes: Route[] = [
  {
    method: "GET",
    path: "/api/releases/latest",
    guard: "public",
    failureCode: "RELEASE_FETCH_FAILED",
    async handle({ query, response }) {
      response.set({ ...mustAsk, Pragma: "no-cache" });
      return { release: await getLatestRelease(query.businessCategory, wantsRefresh(query)) };
    },
  },
  {
    method: "GET",
    path: "/api/releases/history",
    guard: "public",
    failureCode: "RELEASE_HISTORY_FAILED",
    async handle({ query, response }) {
      response.set(mustAsk);
      return listed(await listAllReleases(query.businessCategory, wantsRefresh(query)));
    },
  },
  { method: "GET", path: "/api/system/app-version", guard: "public", handle: readAppVersion },
  { method: "GET", path: "/downloads/:file", guard: "public", handle: sendAsset },
  { method: "GET", path: "/api/downloads/windows-setup", guard: "public", handle: sendWindowsInstaller },

  {
    method: "GET",
    path: adminReleases,
    guard: "releases",
    failureCode: "ADMIN_RELEASES_FAILED",
    handle: async () => listed(await listAllReleases()),
  },
  { method: "POST", path: adminReleases, guard: "releases", failureCode: "RELEASE_PUBLISH_FAILED", handle: publish },
  {
    method: "POST",
    path: `${adminReleases}/upload-asset`,
    guard: "releases",
    isUpload: true,
    failureCode: uploadFailed,
    handle: takeAsset,
  },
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
