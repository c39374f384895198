/*
 * Drives the update handlers from end to end: the feed and the installer come from a small HTTP
 * server on this machine, while a test machine records the events the page would hear, the
 * programs started and whether the program quit. The machine is set up first, because the handlers
 * work on the state behind desktop(). A download runs on after its handler has answered, so the
 * tests wait through ended before they judge its outcome. The last two tests add a platform
 * updater, whose events they raise by hand.
 */
import { createHash, randomBytes } from "node:crypto";
import { existsSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { createServer, type IncomingMessage, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { eventually } from "../../src/shared/testEventually.ts";
import type { Updater, UpdaterEvents } from "../host.ts";
import { desktop } from "../state.ts";
import { type TestMachine, testMachine } from "../testHost.ts";
import { handleCheckForUpdatesIpc } from "./check.ts";
import { handleDownloadUpdateIpc } from "./download.ts";
import { fetchRemoteLatestYml } from "./feed.ts";
import { performBackupAndQuitInstall } from "./install.ts";
import { downloadFileWithProgress } from "./installerFile.ts";
import {
  clearJustUpdatedInfo,
  getJustUpdatedInfo,
  getJustUpdatedMarkerPath,
  writeJustUpdatedMarker,
} from "./marker.ts";
import { initAutoUpdater } from "./updater.ts";

// Otherwise the next test would inherit the feed address of a server that is already closed.
afterEach(() => vi.unstubAllEnvs());

/**
 * Large enough that brittle needs three answers: 1,100,000, 1,100,000 and 800,000 bytes. Random
 * bytes make a piece that is missing, doubled or misplaced change the digest.
 */
const installer = randomBytes(3_000_000);
const digest = createHash("sha512").update(installer).digest("base64");
/**
 * By default the digest fits the installer above. The blank in the file name is why the server's
 * answers are kept under "/Quenvo%20Setup.exe".
 */
const feedOf = (version: string, sha512 = digest) =>
  `version: '${version}'\nfiles:\n  - url: Quenvo Setup.exe\n    sha512: ${sha512}\n    size: ${installer.length}\npath: Quenvo Setup.exe\n`;

/**
 * A function takes over the whole response and has to end it itself; a string or Buffer is sent
 * complete with status 200.
 */
type Answer = (request: IncomingMessage, response: ServerResponse) => void;

/** A release server on this machine; each path has its answer. */
async function releases(answers: Record<string, string | Buffer | Answer>): Promise<string> {
  const server = createServer((request, response) => {
    // Looked up anew at each request, under the path as it was sent, still percent-encoded. A test
    // may therefore exchange an answer while the server runs, as the one about redirects does.
    const answer = answers[request.url ?? ""];
    if (typeof answer === "function") return answer(request, response);
    if (answer === undefined) response.statusCode = 404;
    response.end(answer);
  });
  // On a busy machine it would close an idle connection just when the next request goes out on it.
  server.keepAliveTimeout = 0;
  // Port 0 lets the system pick a free one, so the real address is known only after listening has
  // begun.
  await new Promise<void>((resolve) => server.listen(0, "127.0.0.1", resolve));
  // An answer that never ends, like the silent one below, would keep close from completing, so the
  // connections are cut first.
  onTestFinished(async () => {
    server.closeAllConnections();
    await new Promise((resolve) => server.close(resolve));
  });
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  vi.stubEnv("UPDATE_FEED_BASE_URL", url);
  return url;
}

/** As Range requests are answered, but the line breaks after a third of the file. */
const brittle: Answer = (request, response) => {
  // Without a Range header this is 0 and the status 200. With "bytes=1100000-" the answer is 206
  // and promises the remaining 1,900,000 bytes.
  const from = Number(/^bytes=(\d+)-$/.exec(request.headers.range ?? "")?.[1] ?? 0);
  // The length covers all that is left, not just the piece sent, so the client can tell a break
  // from the end. The ETag stays the same, which marks the pieces as parts of one file.
  response.writeHead(from ? 206 : 200, { "Content-Length": installer.length - from, ETag: '"1"' });
  const piece = installer.subarray(from, from + 1_100_000);
  response.write(piece, () => {
    // The short wait gives the piece time to arrive before the connection is destroyed. From
    // 2,200,000 on, the last 800,000 bytes reach the end and the response ends properly.
    if (from + piece.length < installer.length) setTimeout(() => response.destroy(), 20);
    else response.end();
  });
};

/**
 * Only "update-status" counts: emitUpdateStatus sends the same payload a second time under another
 * event for downloading, downloaded and error.
 */
const statuses = ({ heard }: TestMachine) =>
  heard.filter(({ event }) => event === "update-status").map(({ payload }) => payload.status);
const lastHeard = ({ heard }: TestMachine) => heard.at(-1)?.payload;
/**
 * A loop, because another promise may stand in the field by the time the first one has settled.
 */
const ended = async () => {
  while (desktop().pendingDownloadPromise) await desktop().pendingDownloadPromise;
};

test("a download that breaks off goes on where it was, waits for the cashier, and is checked once more", async () => {
  const machine = testMachine();
  await releases({ "/latest.yml": feedOf("1.0.6"), "/Quenvo%20Setup.exe": brittle });

  // Both calls are under way at once; the second must join the running download instead of writing
  // the same file again.
  const answers = await Promise.all([handleDownloadUpdateIpc(), handleDownloadUpdateIpc()]);
  expect(answers).toEqual([
    { started: true, version: "1.0.6" },
    { started: true, alreadyDownloading: true },
  ]);
  await ended();
  // Compared as sets, since the number of progress reports depends on timing. That "error" is
  // missing shows that the two breaks stayed unnoticed.
  expect(new Set(statuses(machine))).toEqual(new Set(["checking", "downloading", "downloaded"]));
  // The last two events are the finished download, told as "update-status" and as
  // "update-downloaded", both with 100. Whatever came before must stay below 100, or the page
  // would show a full bar before the file is checked. Payloads without a percentage count as 0.
  const percents = machine.heard.map(({ payload }) => Number(payload.percent ?? 0));
  expect(Math.max(...percents.slice(0, -2))).toBeLessThan(100);
  expect(machine.heard.at(-1)).toMatchObject({
    event: "update-downloaded",
    payload: { percent: 100, version: "1.0.6" },
  });
  expect(machine.hasQuit()).toBe(false);
  // The feed still offers 1.0.6, but statusOf turns "available" into "downloaded" while
  // lastDownloadedVersion names the same version.
  expect(await handleCheckForUpdatesIpc()).toMatchObject({ status: "downloaded", version: "1.0.6" });
  // Announced only once that version runs.
  expect(getJustUpdatedInfo()).toBeNull();

  const path = desktop().lastDownloadedInstallerPath;
  expect(readFileSync(path).equals(installer)).toBe(true);
  // The file changes after its download was verified. The installation first answers that it has
  // begun and reports the failure later as a status, hence the wait; no program may have been
  // started.
  writeFileSync(path, "something else");
  expect(await performBackupAndQuitInstall()).toMatchObject({ installing: true });
  await eventually(() => expect(lastHeard(machine)).toMatchObject({ status: "error" }));
  expect(machine.started).toEqual([]);

  // What can't be installed is on offer again.
  expect(await handleCheckForUpdatesIpc()).toMatchObject({ status: "available", version: "1.0.6" });
  // In the first round the installer vanishes before the taps, so both answer false. In the second
  // it is there and both answer true, although only one of them may start it.
  for (const download of [1, 2]) {
    await handleDownloadUpdateIpc();
    await ended();
    if (download === 1) rmSync(path);
    const taps = await Promise.all([performBackupAndQuitInstall(), performBackupAndQuitInstall()]);
    expect(taps.map(({ installing }) => installing)).toEqual(Array(2).fill(download === 2));
  }
  await eventually(() => expect(machine.hasQuit()).toBe(true));
  // Equality with a list of one entry is what proves that the double tap started a single
  // installer.
  expect(machine.started).toEqual([{ file: path, args: ["--updated", "/S", "--force-run"] }]);
});

// The first row drops the first byte and adds a zero at the end: the length stays 3,000,000, so
// only the digest can tell the difference.
test.each([
  ["one wrong byte", feedOf("1.0.6"), Buffer.concat([installer.subarray(1), Buffer.alloc(1)]), "checksum"],
  ["a feed without a digest", "version: 1.0.6\npath: Quenvo Setup.exe", installer, "checksum"],
  ["no such installer", feedOf("1.0.6"), undefined, "Installer download failed (HTTP 404)"],
])("%s: nothing is installed", async (_, feed, file, message) => {
  const machine = testMachine();
  // The row without a file adds no entry for it, and the server answers 404.
  await releases({ "/latest.yml": feed, ...(file && { "/Quenvo%20Setup.exe": file }) });
  await handleDownloadUpdateIpc();
  await ended();
  expect(lastHeard(machine)).toMatchObject({ status: "error", message: expect.stringContaining(message) });
  expect(await performBackupAndQuitInstall()).toMatchObject({ installing: false });
  // noteDownload writes the marker, so its absence shows that none of these downloads was taken
  // for a finished one.
  expect(existsSync(getJustUpdatedMarkerPath())).toBe(false);
});

test("a feed without anything newer starts no download", async () => {
  const machine = testMachine();
  // 1.0.5 is the version that the test machine runs; an equal version is not a newer one.
  await releases({ "/latest.yml": feedOf("1.0.5") });
  expect(await handleDownloadUpdateIpc()).toEqual({ started: false, upToDate: true, version: "1.0.5" });
  expect(await handleCheckForUpdatesIpc()).toMatchObject({ status: "up-to-date", version: "1.0.5" });
  expect(statuses(machine)).toEqual(["checking", "up-to-date", "up-to-date"]);
});

test("a page in the place of the feed, as a Wi-Fi's sign-in gives it, is no word of being up to date", async () => {
  testMachine();
  // It comes with status 200, so only its content shows that it is no feed.
  await releases({ "/latest.yml": "<!doctype html><title>Sign in to Cafe Wi-Fi</title>" });
  expect(await handleCheckForUpdatesIpc()).toMatchObject({ status: "error" });
});

test("without the server, the check says so", async () => {
  const machine = testMachine();
  // Nothing is expected to listen on port 1, so the connection is refused at once.
  vi.stubEnv("UPDATE_FEED_BASE_URL", "http://127.0.0.1:1");
  const unreachable = { status: "error", message: "Update server unreachable." };
  expect(await handleCheckForUpdatesIpc()).toMatchObject(unreachable);
  await handleDownloadUpdateIpc();
  expect(lastHeard(machine)).toMatchObject(unreachable);
  // A promise left behind would make the next request look like a download already under way.
  expect(desktop().pendingDownloadPromise).toBeUndefined();
});

test("redirects are followed so far, and never off a safe line", async () => {
  testMachine();
  const hop: Answer = ({ url = "" }, response) => {
    // "/r4" leads to "/r3" and so on, and "/r1" to "/feed": the number is the count of redirects
    // still to come.
    const left = Number(url.slice(2));
    response.writeHead(302, { Location: left > 1 ? `/r${left - 1}` : "/feed" }).end();
  };
  const hops = Object.fromEntries(Array.from({ length: 9 }, (_, at) => [`/r${at + 1}`, hop]));
  const to =
    (location: string): Answer =>
    (_, response) =>
      response.writeHead(302, { Location: location }).end();
  // One redirect to "/r4" and four from there make five, which is still allowed; "/r5" below makes
  // six and is refused.
  const answers = { ...hops, "/feed": feedOf("1.0.6"), "/latest.yml": to("/r4") };
  const url = await releases(answers);
  expect(await fetchRemoteLatestYml()).toMatchObject({ version: "1.0.6", fileName: "Quenvo Setup.exe" });
  answers["/latest.yml"] = to("/r5");
  await expect(fetchRemoteLatestYml()).rejects.toThrow("Too many redirects while fetching latest.yml");
  // Plain HTTP to another host than this machine; the refusal reads like an unreachable server.
  answers["/latest.yml"] = to("http://example.com/latest.yml");
  await expect(fetchRemoteLatestYml()).rejects.toThrow("Update server unreachable.");

  const file = join(desktop().host.tempFolder, "setup.exe");
  // The installer may take more redirects than the feed: eight pass, nine are too many.
  await downloadFileWithProgress(`${url}/r8`, file, () => undefined);
  await expect(downloadFileWithProgress(`${url}/r9`, file, () => undefined)).rejects.toThrow("Too many redirects");
  // The successful download had put a file at this very path, so the failed one after it must
  // leave nothing there.
  expect(existsSync(file)).toBe(false);
});

test("a line that stays silent ends the download and leaves no half file", async () => {
  testMachine();
  const url = await releases({
    "/setup.exe": (_, response) => {
      // A hundred bytes are promised, four arrive and the response is never ended, so only the
      // client's own patience can finish this.
      response.writeHead(200, { "Content-Length": 100 });
      response.write("half");
    },
  });
  const file = join(desktop().host.tempFolder, "setup.exe");
  // Much shorter than a real wait, to keep the test quick.
  const patience = { silenceMs: 300, stallMs: 100, pauseMs: 50 };
  const download = downloadFileWithProgress(`${url}/setup.exe`, file, () => undefined, patience);
  await expect(download).rejects.toThrow("Update server unreachable.");
  expect(existsSync(file)).toBe(false);
});

test("the notice of an update appears for the running version only", () => {
  testMachine();
  expect(getJustUpdatedInfo()).toBeNull();
  // 1.0.5 is running, so a marker for 1.0.6 is there but gives no notice.
  writeJustUpdatedMarker("1.0.6");
  expect(getJustUpdatedInfo()).toBeNull();
  // Without a time in the marker, getJustUpdatedInfo puts in the present one.
  writeFileSync(getJustUpdatedMarkerPath(), '{"version":"1.0.5"}');
  expect(getJustUpdatedInfo()).toMatchObject({ version: "1.0.5", updatedAt: expect.stringMatching(/^20/) });
  expect(clearJustUpdatedInfo()).toEqual({ cleared: true });
  writeFileSync(getJustUpdatedMarkerPath(), "{ half");
  expect(getJustUpdatedInfo()).toBeNull();
  // Reading a broken marker yields null but does not remove it; that is left to
  // clearJustUpdatedInfo.
  expect(existsSync(getJustUpdatedMarkerPath())).toBe(true);
});

/** The platform's updater as it behaves in an installed program. */
function installedWith(updater: Partial<Updater>) {
  // Filled when initAutoUpdater calls begin. The caller gets a function instead of the value,
  // because nothing is there yet when installedWith returns.
  let events: UpdaterEvents | undefined;
  const machine = testMachine({
    isInstalled: true,
    loadUpdater: async () => ({
      begin: (_, given) => {
        events = given;
      },
      check: async () => ({ version: "1.0.6" }),
      download: async () => undefined,
      quitAndInstall: () => undefined,
      ...updater,
    }),
  });
  return { machine, events: () => events! };
}

test("an installed program leaves download and installation to the platform's updater", async () => {
  const quitAndInstall = vi.fn();
  const { machine, events } = installedWith({ quitAndInstall });
  await initAutoUpdater();
  expect(await handleCheckForUpdatesIpc()).toEqual({ status: "available", currentVersion: "1.0.5", version: "1.0.6" });
  expect(await handleDownloadUpdateIpc()).toEqual({ started: true, version: "1.0.6" });
  await ended();
  // The replaced download finishes without any event, so the test raises the one that leads to
  // noteDownload, with its backup and marker.
  events().downloaded({ version: "1.0.6", releaseNotes: "Faster" });
  expect(lastHeard(machine)).toMatchObject({ status: "downloaded", version: "1.0.6", releaseNotes: "Faster" });
  // Counted before the installation, which makes a backup of its own.
  expect(readdirSync(join(machine.host.appDataFolder, "QuenvoData/backups"))).toHaveLength(1);
  expect(await performBackupAndQuitInstall()).toMatchObject({ installing: true });
  await eventually(() => expect(quitAndInstall).toHaveBeenCalledOnce());
});

test("where the updater's download fails, the direct one takes over without a word of failure", async () => {
  const { machine, events } = installedWith({
    download: async () => {
      // The failure arrives twice, as an event and as a rejection. The listener in initAutoUpdater
      // must stay silent while suppressUpdaterErrorEvent is set, or the page would hear of an
      // error although the direct download is about to begin.
      events().error(new Error("block map missing"));
      throw new Error("block map missing");
    },
  });
  await releases({ "/latest.yml": feedOf("1.0.6"), "/Quenvo%20Setup.exe": installer });
  await initAutoUpdater();
  await handleDownloadUpdateIpc();
  await ended();
  expect(statuses(machine)).not.toContain("error");
  expect(lastHeard(machine)).toMatchObject({ status: "downloaded" });
  await performBackupAndQuitInstall();
  // An installed program passes its folder on with /D=, which has to be the last argument.
  await eventually(() => expect(machine.started[0]?.args.at(-1)).toMatch(/^\/D=/));

  // With the download over, errors are heard again, and updaterMessage replaces the network code
  // with plain words.
  events().error(new Error("net::ERR_INTERNET_DISCONNECTED"));
  expect(lastHeard(machine)).toMatchObject({ status: "error", message: "Update server unreachable." });
  rmSync(desktop().lastDownloadedInstallerPath);
});
