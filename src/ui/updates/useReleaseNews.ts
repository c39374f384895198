import { useState } from "react";
import { callServer } from "../../utils/callServer.ts";
import { DEFAULT_INSTALLER_URL, type ReleaseRecord, releaseMatchesCategory } from "./releases.ts";

interface AppVersionInfo {
  latestDesktopVersion?: string;
  latestAndroidVersion?: string;
  targetCategory?: string;
  releaseNotes?: string;
  downloadUrl?: string;
  androidDownloadUrl?: string;
  desktopDownloadUrl?: string;
}

/** What the server says is newest for a shop of this trade. */
export function useReleaseNews(category: string, isAndroid: boolean) {
  const [latest, setLatest] = useState<ReleaseRecord>();
  const [history, setHistory] = useState<readonly ReleaseRecord[]>([]);
  const [info, setInfo] = useState<AppVersionInfo>();
  const query = `?businessCategory=${encodeURIComponent(category)}`;
  const isForShop = (release: { targetCategory?: string }) => releaseMatchesCategory(release.targetCategory, category);
  // Android's package has a version of its own: the catalogue's may never have been uploaded.
  const versionIn = (found?: AppVersionInfo) => (isAndroid ? androidVersion(found) : found?.latestDesktopVersion);
  const offered = versionIn(info);

  /** Answers the newest release, if it could be asked for. */
  const loadReleases = async (): Promise<ReleaseRecord | undefined> => {
    const [newest, all] = await Promise.all([
      callServer<{ release?: ReleaseRecord }>(`/api/releases/latest${query}`),
      callServer<{ releases?: ReleaseRecord[] }>(`/api/releases/history${query}`),
    ]);
    // Half of an answer would show a new version without its history.
    if (!newest.httpStatus || !all.httpStatus) return undefined;
    if (all.success && Array.isArray(all.releases)) setHistory(all.releases);
    const release = newest.success ? newest.release : undefined;
    if (release) setLatest(release);
    return release;
  };

  const loadVersion = async () => {
    const found = await callServer<AppVersionInfo>(`/api/system/app-version${query}`, {
      refused: "Version endpoint unavailable",
      lost: "Release check failed.",
    });
    if (found.success) setInfo(found);
    return found;
  };

  return {
    latest,
    history,
    isForShop,
    versionIn,
    loadReleases,
    loadVersion,
    newest: isAndroid ? offered : (latest?.version ?? offered),
    /** The versions that this shop may have. */
    forShop: [
      !isAndroid && latest && isForShop(latest) ? latest.version : undefined,
      info && isForShop(info) ? offered : undefined,
    ],
    downloadLink:
      (isAndroid ? info?.androidDownloadUrl || info?.downloadUrl : latest?.downloadUrl || info?.desktopDownloadUrl) ||
      DEFAULT_INSTALLER_URL,
  };
}

/** "/downloads/Quenvo-v1.0.2.apk" is 1.0.2. */
const androidVersion = (info?: AppVersionInfo): string | undefined =>
  /-v([\d.]+\d)\.apk/i.exec(info?.androidDownloadUrl ?? "")?.[1];
