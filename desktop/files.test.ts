/*
 * Runs backups and the sign-in file against real folders, with the clock set by hand so that names
 * and expiry come out the same at every run. Each test starts with testMachine, puts files in
 * place or calls the program's functions, and then reads back what is left. The first two follow
 * what a backup captures and which one has to go; the others follow what counts as a sign-in and
 * how an older file is taken over.
 */
import { existsSync, mkdirSync, readdirSync, readFileSync, utimesSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, test } from "vitest";
import { setClock } from "../src/shared/clock.ts";
import { createPreUpdateBackup, listBackupSnapshots, takeManualBackup } from "./backups.ts";
import { ensureStorageDirs } from "./files.ts";
import { clearAuthSession, getAuthSession, saveAuthSession } from "./session.ts";
import { testMachine } from "./testHost.ts";

// A time set in one test must not reach the next.
afterEach(() => setClock());

const write = (folder: string, name: string, content: string | Buffer) => writeFileSync(join(folder, name), content);
const readBackup = (filePath: string) => JSON.parse(readFileSync(filePath, "utf8"));

test("a backup is named by its minute, holds the small files and nobody's sign-in", () => {
  testMachine();
  const { userDataDir } = ensureStorageDirs();
  write(userDataDir, "session.json", '{"token":"secret","user":{}}');
  // Not valid JSON, so withoutToken stores an empty text instead of one that still shows the
  // token.
  write(userDataDir, "auth-session.json", '{"token":"old secret"');
  // The extension is lowered before it is compared, so capitals count too. The bytes 0 and 255
  // give "AP8=" in base64.
  write(userDataDir, "BILLS.DB", Buffer.from([0, 255]));
  // 5 * 1024 * 1024 is 5,242,880: a file of exactly this size is captured, one byte more is not.
  write(userDataDir, "full.json", Buffer.alloc(5_242_880, " "));
  write(userDataDir, "larger.json", Buffer.alloc(5_242_881, " "));
  write(userDataDir, "notes.txt", "not captured");
  // Months count from 0, so 2 is March. The time is local, as it is in the file name, so the test
  // holds in any time zone.
  const at = (second: number) => setClock(new Date(2026, 2, 3, 9, 5, second).getTime());

  at(7);
  const first = createPreUpdateBackup("startup");
  expect(first).toMatchObject({ fileName: "backup-2026-03-03-0905.json", totalSnapshots: 1 });
  at(41);
  // The name of this minute is taken, so the seconds are added.
  expect(createPreUpdateBackup("manual").fileName).toBe("backup-2026-03-03-0905-41.json");
  // The clock still stands at second 41, which gives the same name again: the file is replaced and
  // the count stays at 2.
  expect(takeManualBackup({ entries: { zr_a: "1" } })).toMatchObject({ success: true, totalSnapshots: 2 });

  const snapshot = readBackup(first.filePath);
  expect(snapshot).toMatchObject({ app: "Quenvo", appVersion: "1.0.5", reason: "startup", clientSnapshot: null });
  const captured = Object.fromEntries(snapshot.capturedFiles.map((file: { name: string }) => [file.name, file]));
  expect(Object.keys(captured).sort()).toEqual(["BILLS.DB", "auth-session.json", "full.json", "session.json"]);
  expect(captured["BILLS.DB"]).toMatchObject({ encoding: "base64", data: "AP8=", sizeBytes: 2 });
  expect(JSON.parse(captured["session.json"].data)).toEqual({ token: "", user: {} });
  expect(JSON.stringify(snapshot)).not.toContain("secret");
});

test("ten starts never push out the backup that holds the shop's books", () => {
  testMachine();
  const { backupDir } = ensureStorageDirs();
  // Without the "backup-" in front, this file is neither counted nor removed.
  write(backupDir, "my-notes.json", "{}");
  const start = Date.UTC(2026, 0, 1);
  const takeAt = (hour: number, books?: object) => {
    setClock(start + hour * 3_600_000);
    const taken = createPreUpdateBackup("startup", books);
    // The list is ordered by the files' modification time, which the disk takes from the real
    // clock and not from setClock.
    utimesSync(taken.filePath, new Date(start + hour * 3_600_000), new Date(start + hour * 3_600_000));
    return taken;
  };
  const withBooks = takeAt(0, { entries: {} }).fileName;
  // Hour 1 makes 2 files and hour 9 makes 10; from hour 10 on, each start pushes out the oldest
  // one without books.
  for (let hour = 1; hour <= 14; hour++) expect(takeAt(hour).totalSnapshots).toBe(Math.min(10, hour + 1));
  const marked = listBackupSnapshots().filter(({ holdsBooks }) => holdsBooks);
  expect(marked.map(({ fileName }) => fileName)).toEqual([withBooks]);

  // Eleven with books: now the oldest of them goes, and the newest file stays though it holds none.
  for (let hour = 15; hour <= 24; hour++) takeAt(hour, { entries: {} });
  // By hour 23 ten files with books are left, and hour 24 pushes out the first of them. This one
  // then pushes out hour 15, because the newest file is never among those to go.
  const newest = takeAt(25).fileName;
  const left = listBackupSnapshots().map(({ fileName }) => fileName);
  expect(left).toHaveLength(10);
  expect(left).toContain(newest);
  expect(left).not.toContain(withBooks);
  expect(readdirSync(backupDir)).toContain("my-notes.json");
});

test("the session file gives back a good sign-in only", () => {
  testMachine();
  const now = Date.parse("2026-03-03T04:00:00.000Z");
  setClock(now);
  const session = {
    token: "t",
    user: { id: "u" },
    tenant: { id: "shop" },
    expiresAt: "2026-03-04T00:00:00Z",
    extra: 1,
  };
  expect(getAuthSession()).toBeNull();
  expect(saveAuthSession({ user: {} })).toEqual({ saved: false });
  expect(saveAuthSession({ ...session, tenantId: "" })).toEqual({ saved: true });
  // The empty tenantId is filled from the tenant's id, and updatedAt comes from the clock.
  expect(getAuthSession()).toEqual({ ...session, tenantId: "shop", updatedAt: "2026-03-03T04:00:00.000Z" });

  // Another shop's sign-in takes the place; what only the earlier one had stays.
  saveAuthSession({ token: "n", user: { id: "v" }, tenant: { id: "other" }, expiresAt: "2026-03-03T04:00:00Z" });
  // The expiry is the very moment the clock shows, and that already counts as over.
  expect(getAuthSession()).toBeNull();
  saveAuthSession({ token: "n", expiresAt: "some day" });
  // An expiry that is no date does not end the sign-in. The tenant and `extra` come from the
  // earlier saves.
  expect(getAuthSession()).toMatchObject({ token: "n", tenantId: "other", extra: 1 });
  expect(clearAuthSession()).toEqual({ cleared: true });
  expect(clearAuthSession()).toEqual({ cleared: true });
  expect(getAuthSession()).toBeNull();
});

test("an earlier release's session is taken over, a damaged file is not", () => {
  testMachine();
  const { userDataDir } = ensureStorageDirs();
  write(userDataDir, "session.json", "{ half");
  write(userDataDir, "auth-session.json", '{"user":{}}');
  expect(getAuthSession()).toBeNull();
  // A failed reading leaves the damaged file as it was.
  expect(readFileSync(join(userDataDir, "session.json"), "utf8")).toBe("{ half");

  write(userDataDir, "auth-session.json", '{"token":"t","user":{},"tenant":{"id":"shop"}}');
  expect(getAuthSession()).toMatchObject({ token: "t", tenantId: "shop" });
  expect(existsSync(join(userDataDir, "auth-session.json"))).toBe(true);
  // A folder under the temporary name makes the write fail before the real file is touched, so the
  // earlier sign-in is still there.
  mkdirSync(join(userDataDir, "session.json.tmp"));
  expect(saveAuthSession({ token: "new" })).toEqual({ saved: false });
  expect(getAuthSession()).toMatchObject({ token: "t" });
});
