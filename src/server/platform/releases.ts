/** The catalogue of the program's releases. It always holds the version that this server itself was built as. */
import { readFile } from "node:fs/promises";
import { desc, eq } from "drizzle-orm";
import { db, isDatabaseConfigured } from "../../db/client.ts";
import { softwareRelease } from "../../db/schema.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { compareVersions, isReleaseForCategory, normalizeVersion, noteLines } from "../../shared/releaseRules.ts";
import { refuse } from "../http/route.ts";
import { settings } from "../settings.ts";
import { builtInReleases } from "./builtInReleases.ts";

export interface SoftwareReleaseDto {
  id: string;
  version: string;
  title: string;
  /** What is new, one sentence each. */
  features: string[];
  downloadUrl: string;
  releasedAt: string;
  isMandatory: boolean;
  /** "ALL", or the trade that it was made for. */
  targetCategory?: string;
}

export const installerName = "Quenvo-Rezu-Setup.exe";
export const officialInstallerUrl = (): string => `${settings.downloadsBaseUrl}/${installerName}`;

const startedAt = nowIso();
const builtIn = (): SoftwareReleaseDto[] =>
  builtInReleases.map((release) => ({
    ...release,
    id: `rel_v${release.version.replace(/\W+/g, "_")}`,
    downloadUrl: officialInstallerUrl(),
    releasedAt: startedAt,
    isMandatory: false,
  }));

/** Without a database the catalogue lives as long as the process; with one this copy answers while it is away. */
let inMemory = builtIn();

/** Newest first; those of one version stay as they came. */
const sorted = (releases: SoftwareReleaseDto[]): SoftwareReleaseDto[] =>
  releases.toSorted((a, b) => compareVersions(b.version, a.version));

export async function listAllReleases(businessCategory = "", isForced = false): Promise<SoftwareReleaseDto[]> {
  await syncActiveReleaseWithPackageJson(isForced);
  const releases = await readCatalogue();
  const category = businessCategory.trim();
  return category ? releases.filter((release) => isReleaseForCategory(release.targetCategory, category)) : releases;
}

export async function getLatestRelease(businessCategory?: string, isForced?: boolean): Promise<SoftwareReleaseDto> {
  return (await listAllReleases(businessCategory, isForced))[0] ?? builtIn()[0]!;
}

async function readCatalogue(): Promise<SoftwareReleaseDto[]> {
  if (!isDatabaseConfigured) return sorted(inMemory);
  try {
    const rows = await db.select().from(softwareRelease).orderBy(desc(softwareRelease.releasedAt));
    return rows.length > 0 ? sorted(rows.map(toDto)) : builtIn();
  } catch {
    return sorted(inMemory);
  }
}

/** Stores a release as the operator wrote it, over an earlier one of the same version. */
export async function upsertSoftwareRelease(form: Record<string, unknown>): Promise<SoftwareReleaseDto> {
  const text = (value: unknown) => (typeof value === "string" || typeof value === "number" ? String(value).trim() : "");
  const version = normalizeVersion(text(form.version));
  if (!/^\d+\.\d+\.\d+([-+][\w.-]+)?$/.test(version)) {
    refuseRelease("Version must follow semantic versioning like 1.0.2 or 1.0.3");
  }
  const title = text(form.title);
  if (title.length < 3) refuseRelease("Release title is required (minimum 3 characters).");
  const features = parseFeaturesJson(form.features ?? form.featuresJson ?? []);
  if (features.length === 0) refuseRelease("Add at least 1 feature or changelog bullet point.");
  const releasedAt = form.releasedAt ? new Date(text(form.releasedAt)) : new Date(nowMs());
  if (Number.isNaN(releasedAt.getTime())) refuseRelease("The release date is no date.");
  const release = {
    id: inMemory.find((each) => each.version === version)?.id ?? `rel_${version.replace(/\W+/g, "_")}`,
    version,
    title,
    features,
    downloadUrl: text(form.downloadUrl) || officialInstallerUrl(),
    releasedAt: releasedAt.toISOString(),
    isMandatory: Boolean(form.isMandatory),
    targetCategory: text(form.targetCategory).toUpperCase() || "ALL",
  };
  if (!isDatabaseConfigured) return remember(release);
  const stored = {
    version,
    title,
    featuresJson: encodeFeaturesPayload(features, release.targetCategory),
    downloadUrl: release.downloadUrl,
    releasedAt: new Date(release.releasedAt),
    isMandatory: release.isMandatory,
  };
  const [row] = await db
    .insert(softwareRelease)
    .values(stored)
    .onConflictDoUpdate({ target: softwareRelease.version, set: stored })
    .returning();
  return remember(toDto(row!));
}

const refuseRelease = (message: string): never => refuse(400, "RELEASE_PUBLISH_FAILED", message);

function remember(release: SoftwareReleaseDto): SoftwareReleaseDto {
  const isKnown = inMemory.some(({ version }) => version === release.version);
  inMemory = isKnown
    ? inMemory.map((each) => (each.version === release.version ? release : each))
    : [release, ...inMemory];
  return release;
}

const toDto = (row: typeof softwareRelease.$inferSelect): SoftwareReleaseDto => ({
  id: row.id,
  version: normalizeVersion(row.version),
  title: row.title,
  features: parseFeaturesJson(row.featuresJson),
  downloadUrl: row.downloadUrl || officialInstallerUrl(),
  releasedAt: row.releasedAt.toISOString(),
  isMandatory: row.isMandatory,
  targetCategory: parseTargetCategory(row.featuresJson),
});

/** A release for everybody is stored as its plain list of notes. */
const encodeFeaturesPayload = (features: string[], targetCategory: string) =>
  targetCategory === "ALL" ? features : { targetCategory, features };

const asRecord = (raw: unknown): Record<string, unknown> =>
  typeof raw === "object" && raw !== null && !Array.isArray(raw) ? (raw as Record<string, unknown>) : {};

const parseTargetCategory = (raw: unknown): string =>
  String(asRecord(raw).targetCategory ?? "")
    .trim()
    .toUpperCase() || "ALL";

export function parseFeaturesJson(raw: unknown): string[] {
  if (typeof raw === "string") return noteLines(raw);
  const list = Array.isArray(raw) ? raw : asRecord(raw).features;
  if (!Array.isArray(list)) return [];
  return list.map((note) => (typeof note === "object" ? "" : String(note).trim())).filter(Boolean);
}

/** The version that this server was built as. */
export async function getPackageJsonVersion(): Promise<string> {
  try {
    return normalizeVersion(JSON.parse(await readFile("package.json", "utf8")).version) || builtInReleases[0]!.version;
  } catch {
    return builtInReleases[0]!.version;
  }
}

const syncedForMs = 60_000;
let lastPackageSyncAt = 0;
let inflightPackageSync: Promise<void> | undefined;

/** Puts the server's own version into the catalogue, at most once a minute unless forced. Never fails its caller. */
export async function syncActiveReleaseWithPackageJson(isForced = false): Promise<void> {
  if (!isForced && Math.abs(nowMs() - lastPackageSyncAt) < syncedForMs) return;
  inflightPackageSync ??= offerOwnVersion()
    .then(() => {
      lastPackageSyncAt = nowMs();
    })
    .catch((error) => console.warn("[Releases] Auto-sync with package.json skipped:", (error as Error).message))
    .finally(() => {
      inflightPackageSync = undefined;
    });
  await inflightPackageSync;
}

async function offerOwnVersion(): Promise<void> {
  const version = await getPackageJsonVersion();
  const { title, features } = builtInReleases.find((release) => release.version === version) ?? {
    title: `Quenvo Rezu v${version} — Latest Automated Desktop & Web Release`,
    features: [
      `Automated Quenvo Rezu v${version} release built & published via GitHub Actions`,
      "In-app 1-click Zero-Data-Loss Windows updater synced directly with GitHub Releases",
      "Improved billing speed, POS stability, and real-time counter backups",
    ],
  };
  const downloadUrl = officialInstallerUrl();
  const releasedAt = new Date(nowMs());
  remember({
    id: inMemory.find((each) => each.version === version)?.id ?? `rel_v${version.replace(/\W+/g, "_")}`,
    version,
    title,
    features,
    downloadUrl,
    releasedAt: releasedAt.toISOString(),
    isMandatory: false,
    targetCategory: "ALL",
  });
  if (!isDatabaseConfigured) return;
  const [[own], [latest]] = await Promise.all([
    db.select().from(softwareRelease).where(eq(softwareRelease.version, version)),
    db.select().from(softwareRelease).orderBy(desc(softwareRelease.releasedAt)).limit(1),
  ]);
  const isOvertaken = latest !== undefined && compareVersions(version, latest.version) > 0;
  if (own?.downloadUrl.startsWith(settings.downloadsBaseUrl) && !isOvertaken) return;
  await db
    .insert(softwareRelease)
    .values({ version, title, featuresJson: features, downloadUrl, releasedAt })
    .onConflictDoUpdate({
      target: softwareRelease.version,
      set: { title: own?.title || title, downloadUrl, releasedAt },
    });
}
