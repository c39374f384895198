/** Hands out uploaded releases, and says which one is the newest. */
import { existsSync, readdirSync, statSync } from "node:fs";
import { basename, extname, join, resolve } from "node:path";
import express, { type Express, type Response } from "express";
import { compareVersions } from "../../shared/releaseRules.ts";
import { type Call, refuse } from "../http/route.ts";
import { getPrimaryDownloadsDir } from "./releaseAssets.ts";
import { getLatestRelease, getPackageJsonVersion, installerName, officialInstallerUrl } from "./releases.ts";

/**
 * "no-cache" still lets a browser keep its copy, but it must ask before using it, so a file
 * replaced under the same name is noticed.
 */
const mustAsk = { "Cache-Control": "no-cache, must-revalidate" };
const servedFolder = "/opt/vornaxa/apps/davadurevo/downloads";
/** The first folder that has a file wins. */
const folders = (): string[] => [getPrimaryDownloadsDir(), "/app/downloads", servedFolder, resolve("release")];

/**
 * False for a folder and for a missing path; without `throwIfNoEntry: false` the missing one would
 * throw.
 */
const isFile = (path: string): boolean => statSync(path, { throwIfNoEntry: false })?.isFile() ?? false;

export const wantsRefresh = (query: Call["query"]): boolean => query.refresh === "1" || query.refresh === "true";

export async function readAppVersion({ query, response }: Call) {
  response.set(mustAsk);
  const ownVersion = await getPackageJsonVersion();
  const downloadUrl = officialInstallerUrl();
  try {
    const release = await getLatestRelease(query.businessCategory, wantsRefresh(query));
    const { version, title, features, isMandatory, targetCategory = "ALL" } = release;
    // Drops any query the address already has, so that the version added below is the only one:
    // "a.exe?v=1.0.4" becomes "a.exe?v=1.0.5".
    const installer = (release.downloadUrl || downloadUrl).split("?")[0];
    return {
      latestDesktopVersion: version,
      latestAndroidVersion: version,
      minSupportedVersion: "1.0.0",
      releaseDate: release.releasedAt.slice(0, 10),
      releaseTitle: title,
      releaseNotes: features.join(" • "),
      features,
      isMandatory,
      targetCategory,
      downloadUrl,
      androidDownloadUrl: newestAndroidPackage() ?? "/downloads/Quenvo-v1.0.2.apk",
      desktopDownloadUrl: `${installer}?v=${encodeURIComponent(version)}`,
    };
  } catch {
    // Any failure above ends here, also one while reading the folders. The answer is then built
    // from the program's own version and has neither `features` nor `isMandatory`.
    return {
      latestDesktopVersion: ownVersion,
      latestAndroidVersion: ownVersion,
      minSupportedVersion: "1.0.0",
      releaseDate: new Date().toISOString().slice(0, 10),
      releaseTitle: `Quenvo Rezu v${ownVersion} — Automated Desktop & Web Release`,
      releaseNotes: `Quenvo Rezu POS v${ownVersion}: In-app auto-updater, Zomato/Swiggy Online Hisab, Collapsible POS & Live Receipt Header/Footer Editor.`,
      targetCategory: "ALL",
      downloadUrl,
      desktopDownloadUrl: downloadUrl,
      androidDownloadUrl: `/downloads/Quenvo-v${ownVersion}.apk`,
    };
  }
}

function newestAndroidPackage(): string | undefined {
  // `readdirSync` throws on a folder that does not exist, and not every server has all of them.
  const names = folders().flatMap((folder) => (existsSync(folder) ? readdirSync(folder) : []));
  // The whole name must fit: "Quenvo-v1.0.2.apk" gives "1.0.2", while "Quenvo-v1.0.2-beta.apk"
  // gives undefined and is filtered out.
  const versionOf = (name: string) => /^Quenvo-v([\d.]+)\.apk$/.exec(name)?.[1];
  const [newest] = names.filter(versionOf).sort((a, b) => compareVersions(versionOf(b), versionOf(a)));
  return newest && `/downloads/${newest}`;
}

export function sendAsset({ params, response }: Call): undefined {
  // Keeps only the last part of the path, so "../other/a.exe" is looked up as "a.exe" inside the
  // folders.
  const name = basename(params.file!.trim());
  if (!name || name === "." || name === ".." || name.includes("\0")) refuse(400, "INVALID_FILENAME", "");
  // Names that begin with a dot are answered as not found, even if such a file exists.
  const folder = name.startsWith(".") ? undefined : folders().find((each) => isFile(join(each, name)));
  if (!folder) refuse(404, "DOWNLOAD_ASSET_NOT_FOUND", `${name} has not been uploaded to /app/downloads/ yet.`);
  describe(response, name);
  // `describe` has already set Cache-Control, so Express is told to leave it alone.
  response.sendFile(name, { root: folder, cacheControl: false });
}

/**
 * Shared by all three ways of handing out a file, so that they send the same headers. Installers,
 * packages and block maps are saved as downloads; other files keep the type of their extension.
 */
function describe(response: Response, name: string): void {
  response.set(mustAsk);
  if (/\.ya?ml$/i.test(name)) response.type("text/yaml; charset=utf-8");
  if (!/\.(exe|apk|blockmap)$/i.test(name)) return;
  response.set({
    "Content-Disposition": `attachment; filename="${name}"`,
    "Content-Type": "application/octet-stream",
  });
}

/** Files in folders below the downloads, such as those of the installer's builder; what is missing goes on to the page. */
export function mountDownloads(app: Express): void {
  // A file that one folder lacks is passed on to the next, so the order of `folders` decides here
  // as it does in `sendAsset`.
  for (const folder of folders()) {
    const setHeaders = (response: Response, path: string) => describe(response, basename(path));
    app.use("/downloads", express.static(folder, { index: false, redirect: false, cacheControl: false, setHeaders }));
  }
}

/** One click on the website: the installer itself, or the way to where it will be. */
export async function sendWindowsInstaller({ response }: Call): Promise<undefined> {
  response.set(mustAsk);
  const path = findInstaller();
  if (path) {
    describe(response, basename(path));
    response.sendFile(path, { cacheControl: false });
    return;
  }
  // The second argument of `then` takes over when the latest release cannot be read, so the
  // redirect still carries a version.
  const version = await getLatestRelease().then((release) => release.version, getPackageJsonVersion);
  response.redirect(302, `/downloads/${installerName}?v=${encodeURIComponent(version)}`);
}

/**
 * Looks for the official name in the three folders first. Failing that, it takes the most recently
 * changed .exe in the local release folder, and gives undefined if that folder is missing or has
 * none.
 */
function findInstaller(): string | undefined {
  const built = resolve("release");
  const named = [getPrimaryDownloadsDir(), servedFolder, built]
    .map((folder) => join(folder, installerName))
    .find(isFile);
  if (named || !existsSync(built)) return named;
  const changedAt = (path: string) => statSync(path).mtimeMs;
  return readdirSync(built)
    .filter((name) => extname(name).toLowerCase() === ".exe")
    .map((name) => join(built, name))
    .sort((a, b) => changedAt(b) - changedAt(a))[0];
}
