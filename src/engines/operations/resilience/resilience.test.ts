/*
 * Runs the resilience engine against real backups of a small shop that are made, altered and aged
 * in storage. One booked day becomes a backup, which the engine then checks, drills and scores.
 * Storage, engine state and the clock are shared by the tests, so the hooks reset them around each
 * test. The later cases cover a platform without backups, fleets of mixed status and the limits of
 * a shop owner's rights.
 */
import { afterEach, beforeEach, describe, expect, test } from "vitest";
import { nowMs, setClock } from "../../../shared/clock.ts";
import { safeStorage } from "../../../utils/safeStorage.ts";
import { type BackupPackage, backupStorage, createBackup } from "../../backup/index.ts";
import { bookOneDay } from "../../backup/testShop.ts";
import { RESILIENCE_DIRECTOR as director, ResilienceEngine as engine } from "./index.ts";

const shop = "biz_asha_kirana";

// Backups left in storage or drills left in the engine would change the scores and statuses that
// the next test expects.
beforeEach(() => {
  safeStorage.clear();
  engine.resetResilienceState();
});
// The age cases move the clock forward, and that shift must not reach the tests after them.
afterEach(() => setClock());

/**
 * The day has to be booked first, so that the backup has records to count.
 */
async function backUp(): Promise<BackupPackage> {
  bookOneDay(shop);
  return createBackup({ businessId: shop });
}
const drill = () =>
  engine.executeRecoveryDrill(
    { title: "Try it", drillType: "DRY_RUN_RESTORE", scenario: "DATA_CORRUPTION", tenantId: shop },
    director,
  );

describe("a shop's real backup", () => {
  test("is opened and counted by check and drill, and then proves the shop's recovery time", async () => {
    const { metadata } = await backUp();
    // Adds the counts of the different kinds of record into one total. The integrity check and the
    // drill must both arrive at this same number.
    const records = Object.values(metadata.recordCounts).reduce((sum, count) => sum + count, 0);
    expect(engine.assessRTO(shop).status).toBe("UNTESTED");
    expect(await engine.verifyBackupIntegrity(metadata.backupId, director, shop)).toMatchObject({
      isValid: true,
      checksumMatched: true,
      recordCountTotal: records,
      issues: [],
    });
    expect(await drill()).toMatchObject({ status: "COMPLETED", recordsVerified: records });
    expect(engine.assessRTO(shop).status).toBe("SATISFIED");
    expect(await engine.calculateResilienceReadinessScore(shop)).toMatchObject({
      overallScore: 97,
      grade: "EXCELLENT",
    });
  });

  test("that was changed since is never called sound", async () => {
    const backup = await backUp();
    // Keeps the metadata, and with it the id, but empties the product list. The contents then no
    // longer agree with what was recorded when the backup was made.
    await backupStorage.saveBackup({ ...backup, catalog: { ...backup.catalog, products: [] } });
    const check = await engine.verifyBackupIntegrity(backup.metadata.backupId, director, shop);
    expect(check).toMatchObject({ isValid: false, checksumMatched: false });
    expect(check.issues[0]).toMatch(/^INTEGRITY_MISMATCH/);
    const { status, findings } = await drill();
    expect(status).toBe("FAILED");
    expect(findings.join()).not.toContain("100% verified");
    // A failed drill proves no recovery time, so the shop stays as untested as before. The damaged
    // backup does not count for the age of the newest one either, hence "NO_BACKUP" below.
    expect(engine.assessRTO(shop).status).toBe("UNTESTED");
    expect(await engine.getFleetHealth(shop)).toMatchObject({ validSnapshots: 0, healthStatus: "CRITICAL" });
    expect((await engine.assessRPO(shop)).status).toBe("NO_BACKUP");
  });

  // Pins both edges of the backup's age: the warning begins at 45 minutes exactly, and 60 minutes
  // is still "AT_RISK". The breach shows at 61.
  test.each([
    [44, "SATISFIED"],
    [45, "AT_RISK"],
    [60, "AT_RISK"],
    [61, "BREACHED"],
  ])("%d minutes old is %s", async (minutes, status) => {
    await backUp();
    // Ages the backup by moving the clock instead of waiting: 44 minutes add 2,640,000 ms.
    setClock(nowMs() + minutes * 60_000);
    expect((await engine.assessRPO(shop)).status).toBe(status);
  });
});

test("without backups the platform is not protected, and its sample drills speak for it and the sample shop only", async () => {
  expect(await engine.calculateResilienceReadinessScore()).toMatchObject({
    overallScore: 48,
    grade: "UNPROTECTED",
    activeRecommendations: ["Create an immediate full backup snapshot to satisfy RPO requirements."],
  });
  // Asked without a shop, the engine answers for the platform; 0.2 minutes are 12 seconds.
  expect(engine.assessRTO().lastBenchmarkedMinutes).toBe(0.2);
  expect(engine.assessRTO("biz_default_retail").status).toBe("SATISFIED");
  expect(engine.assessRTO(shop).status).toBe("UNTESTED");
});

// The share of good backups does not decide alone. Nine of ten is 90 percent in the first and the
// last row, yet one "FAILED" backup turns "HEALTHY" into "CRITICAL".
test.each([
  ["READY", 9, "ARCHIVED", 1, "HEALTHY", 90],
  ["READY", 8, "ARCHIVED", 2, "WARNING", 80],
  ["READY", 4, "ARCHIVED", 6, "CRITICAL", 40],
  ["READY", 9, "FAILED", 1, "CRITICAL", 90],
])("a fleet of %s × %d and %s × %d is %s", async (good, goods, other, others, healthStatus, share) => {
  const { metadata, ...body } = await backUp();
  // The first backup serves as a template and is then removed, since an eleventh one in the fleet
  // would shift the percentages.
  await backupStorage.deleteBackup(metadata.backupId, shop);
  // With 9 good and 1 other, `at` 0 to 8 take the good status and `at` 9 the other. The ids b0 to
  // b9 keep the copies apart.
  for (let at = 0; at < goods + others; at++) {
    const status = at < goods ? good : other;
    await backupStorage.saveBackup({ ...body, metadata: { ...metadata, backupId: `b${at}`, status } });
  }
  expect(await engine.getFleetHealth(shop)).toMatchObject({ healthStatus, integrityPassPercentage: share });
});

test("a shop's people stay within their shop", async () => {
  const owner = { id: "o", name: "Owner", role: "BUSINESS_OWNER", tenantId: "biz_a" };
  await expect(engine.getFleetHealth("biz_b", owner)).rejects.toThrow("isolation violation");
  // Leaving the tenant out is refused too, so an owner cannot reach the figures of the whole
  // platform that way.
  await expect(engine.getFleetHealth(undefined, owner)).rejects.toThrow("isolation violation");
  expect(() => engine.setTarget(engine.getTarget(), owner)).toThrow("cannot perform modify_runbook");
  // "SUPER_ADMIN" is not "PLATFORM_SUPER_ADMIN": a role that merely resembles a known one gets no
  // rights, not even to view.
  expect(engine.checkResiliencePermission({ ...owner, role: "SUPER_ADMIN" }, "view").allowed).toBe(false);
});
