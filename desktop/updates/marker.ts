/** A note across the restart: which version was about to be installed. */
import { rmSync, writeFileSync } from "node:fs";
import { nowIso } from "../../src/shared/clock.ts";
import { compareVersions } from "../../src/shared/releaseRules.ts";
import { asJson, dataFile, readJsonFile } from "../files.ts";
import { desktop } from "../state.ts";

export const getJustUpdatedMarkerPath = (): string => dataFile("just-updated.json");

export function writeJustUpdatedMarker(version: string = desktop().host.version): void {
  try {
    writeFileSync(getJustUpdatedMarkerPath(), asJson({ version, updatedAt: nowIso() }));
  } catch {
    // Only the notice after the restart is lost.
  }
}

/** Nothing while another version runs than the one announced: then the installation did not happen. */
export function getJustUpdatedInfo(): { version: string; updatedAt: string } | null {
  try {
    const marker = readJsonFile(getJustUpdatedMarkerPath()) as { version?: unknown; updatedAt?: unknown } | undefined;
    if (!marker?.version || compareVersions(marker.version, desktop().host.version) !== 0) return null;
    return { version: String(marker.version), updatedAt: String(marker.updatedAt || nowIso()) };
  } catch {
    return null;
  }
}

export function clearJustUpdatedInfo(): { cleared: boolean } {
  try {
    rmSync(getJustUpdatedMarkerPath(), { force: true });
    return { cleared: true };
  } catch {
    return { cleared: false };
  }
}
