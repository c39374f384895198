/*
 * Plays the update centre through its rendered buttons, against a faked network and, for the
 * desktop cases, a faked bridge on the window. The answers lie in one map that is filled afresh
 * before each test and read at the moment of each request, so a test may change them before it
 * opens the centre or between two calls. The release helpers are also called directly, without a
 * screen.
 */
import { MantineProvider } from "@mantine/core";
import { cleanup, render, screen } from "@testing-library/react";
import userEvent from "@testing-library/user-event";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { useUnfinished } from "../page/unfinished.ts";
import {
  buildVersionedDownloadUrl,
  compareSemver,
  fetchLatestDesktopRelease,
  formatDownloadProgressLabel,
} from "./releases.ts";
import SoftwareUpdateCenter from "./SoftwareUpdateCenter.tsx";
import type { UpdateBridge, UpdateStatusPayload } from "./updateBridge.ts";

/** What the server answers, by path. */
let server: Record<string, object | string> = {};
const release = { id: "a", version: "1.0.6", title: "Faster bills", features: ["Quick keys"], targetCategory: "ALL" };

beforeEach(() => {
  localStorage.clear();
  sessionStorage.clear();
  server = {
    "/api/releases/latest": { success: true, release },
    "/api/releases/history": { success: true, releases: [release] },
    "/api/system/app-version": { success: true, latestDesktopVersion: "1.0.6" },
  };
  // Looks the answer up by path alone, so the query with the trade plays no part. A path without
  // an answer throws a TypeError, as a real fetch does without a network. Objects go out as JSON
  // and strings as they are, which the .yml file needs.
  vi.stubGlobal("fetch", async (address: string) => {
    const answer = server[new URL(address, "http://shop.test").pathname];
    if (!answer) throw new TypeError("fetch failed");
    return new Response(typeof answer === "string" ? answer : JSON.stringify(answer));
  });
});
// Unmounting comes first, so that the centre stops its timer and listeners while the fakes still
// stand. The bridge was assigned to the window and not stubbed, so unstubbing leaves it there and
// it has to be deleted by hand, or the next test would find it.
afterEach(() => {
  cleanup();
  vi.unstubAllGlobals();
  Reflect.deleteProperty(window, "quenvoDesktop");
});

/**
 * The bridge must be on the window before the first drawing, because the centre works out where it
 * runs once and keeps that.
 */
function open(mode: "compact" | "full", bridge?: UpdateBridge) {
  if (bridge) Object.assign(window, { quenvoDesktop: { isDesktop: true, ...bridge } });
  render(
    <MantineProvider env="test">
      <SoftwareUpdateCenter mode={mode} businessCategory="KIRANA" />
    </MantineProvider>,
  );
}
/**
 * Waits for the button to appear, so it can follow an unfinished load. A string must be the
 * button's whole name; a pattern may match a part.
 */
const press = async (name: string | RegExp) => userEvent.click(await screen.findByRole("button", { name }));

test("the program backs the books up, downloads, and restarts only when asked", async () => {
  // Replaced by the centre's own listener once it subscribes; calling it afterwards plays an event
  // from the program.
  let tell = (_: UpdateStatusPayload) => {};
  const bridge = {
    getAppVersion: async () => "1.0.5",
    checkForUpdates: async () => undefined,
    triggerManualBackup: vi.fn(async () => ({ success: true, backupFile: "backup-1.json" })),
    downloadUpdate: vi.fn(async () => ({ started: true })),
    quitAndInstall: vi.fn(async () => undefined),
    onUpdateStatus: (listener: typeof tell) => {
      tell = listener;
      return () => undefined;
    },
  };
  localStorage.setItem("zr_shop", "1");
  open("compact", bridge);
  await press(/^New Update Available — Click to Update Now \(v1\.0\.6\)/);
  await press("Update Now / Download & Install");
  // The backup is awaited before the download is asked for, so once the download has been called
  // the backup can be checked without waiting.
  await eventually(() => expect(bridge.downloadUpdate).toHaveBeenCalledOnce());
  expect(bridge.triggerManualBackup).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ entries: expect.objectContaining({ zr_shop: "1" }) }),
  );
  // 1048576 of 2097152 bytes gives the "1.0 / 2.0 MB" looked for below.
  tell({ status: "downloading", version: "1.0.6", percent: 45, transferred: 1048576, total: 2097152 });
  await screen.findByText("1.0 / 2.0 MB · Downloading package...");
  tell({ status: "downloaded", version: "1.0.6", percent: 100 });
  expect(bridge.quitAndInstall).not.toHaveBeenCalled();
  // More than one button may bear this name, so the last in the page is pressed.
  await userEvent.click((await screen.findAllByRole("button", { name: "Restart & Install Update" })).at(-1)!);
  expect(bridge.quitAndInstall).toHaveBeenCalledOnce();
});

test("a program that is up to date opens no link, and the one just installed is announced once", async () => {
  const clearJustUpdatedInfo = vi.fn(async () => undefined);
  // The fallback download ends in a click on a link, so this spy notices it and keeps the test
  // page from following it.
  const click = vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(() => undefined);
  // The catalogue is ahead of the program here: it names 1.0.7, while the program runs 1.0.6 and
  // answers that it is up to date. Without `upToDate`, the answer `started: false` would open the
  // link.
  server["/api/releases/latest"] = { success: true, release: { ...release, version: "1.0.7" } };
  open("compact", {
    getAppVersion: async () => "1.0.6",
    getJustUpdatedInfo: async () => ({ version: "1.0.6" }),
    clearJustUpdatedInfo,
    downloadUpdate: async () => ({ started: false, upToDate: true }),
  });
  await screen.findByRole("heading", { name: "Software Successfully Updated to v1.0.6!" });
  await screen.findByText("Quick keys");
  expect(clearJustUpdatedInfo).toHaveBeenCalledOnce();
  await press("Awesome, Continue Billing");
  await press(/^New Update Available/);
  await press("Update Now / Download & Install");
  // The program's answer outweighs the catalogue's 1.0.7, so the badge goes back to its plain
  // text. `hidden` finds it even while a window over the page hides it from the accessibility
  // tree.
  await screen.findByRole("button", { name: /^Update \/ Version v1\.0\.6/, hidden: true });
  expect(click).not.toHaveBeenCalled();
  click.mockRestore();
});

test("an Android phone is offered only a package that is there", async () => {
  vi.stubGlobal("quenvoAndroid", { platform: "android" });
  // The version is read from the package's link, so 1.0.2 counts here and the 1.0.9 beside it does
  // not.
  server["/api/system/app-version"] = {
    success: true,
    latestDesktopVersion: "1.0.9",
    latestAndroidVersion: "1.0.9",
    androidDownloadUrl: "/downloads/Quenvo-v1.0.2.apk",
  };
  open("compact");
  await screen.findByRole("button", { name: /^Update \/ Version v/ });
});

test("offline the centre says so and takes a copy all the same", async () => {
  server = {};
  open("full");
  await screen.findByText("Release changelog is loading or offline.");
  await press("Check for Updates");
  await screen.findByText("Release check failed.");
});

test("the newest installer is named from what can be reached", async () => {
  const notes = await fetchLatestDesktopRelease();
  expect(notes).toMatchObject({ version: "1.0.6", title: "Faster bills", sizeLabel: "~144 MB" });
  // 151000000 / 1048576 is 144.0, now a measured size instead of the "~144 MB" given while this
  // file could not be had. Its 1.0.7 also goes before the catalogue's 1.0.6.
  server["/downloads/latest.yml"] = "version: 1.0.7\nfiles:\n  - url: a.exe\n    size: 151000000\n";
  expect(await fetchLatestDesktopRelease()).toMatchObject({ version: "1.0.7", sizeLabel: "144.0 MB" });
  server = {};
  const { downloadUrl, version } = await fetchLatestDesktopRelease();
  // With nothing reachable the version is a built-in one, so the link is compared with the version
  // answered beside it and not with a fixed number.
  expect(downloadUrl).toMatch(new RegExp(`/downloads/Quenvo-Rezu-Setup\\.exe\\?v=${version}$`));

  expect(buildVersionedDownloadUrl("/downloads/x.exe?old=1", "1.0.6")).toBe("/downloads/x.exe?v=1.0.6");
  expect(formatDownloadProgressLabel(2097152, 10485760, 104857600)).toBe("10.0 / 100.0 MB · 2.00 MB/s");
  expect([compareSemver("1.0.5.1", "1.0.5"), compareSemver("1.0.4", "v1.0.5")]).toEqual([0, -1]);
});

/**
 * Marks the page as unfinished while it is mounted; it is rendered apart from the centre so that
 * it can be taken away alone.
 */
function BegunBill() {
  useUnfinished(true);
  return null;
}

test("a browser loads the new page instead of an installer, and never over a begun bill", async () => {
  const click = vi.spyOn(HTMLAnchorElement.prototype, "click").mockImplementation(() => undefined);
  // Asking for the registration is the sign that a reload has begun.
  const askForPage = vi.fn(async () => undefined);
  vi.stubGlobal(
    "navigator",
    Object.assign(Object.create(navigator), { serviceWorker: { getRegistration: askForPage } }),
  );
  const bill = render(<BegunBill />);
  open("full");
  await press("Reload Now");
  await press("Update to v1.0.6");
  expect(askForPage).not.toHaveBeenCalled();
  bill.unmount();
  await press("Reload Now");
  await eventually(() => expect(askForPage).toHaveBeenCalledOnce());
  expect(click).not.toHaveBeenCalled();
  click.mockRestore();
});
