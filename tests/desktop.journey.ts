/*
 * Runs the desktop program from start to end in a Chromium window, with printer, outside browser
 * and installer replaced by functions that only record what reached them. The tests are one story
 * and need their order: the first signs in, rings up two bills and takes a backup, the second
 * restores from that backup, and the third goes on with the next bill number. What ties them
 * together is one application folder that outlives each start. Every test gets its page from
 * `start`, and `quit` ends whatever is still running before the folder is used again.
 */
import { execFile } from "node:child_process";
import { createHash, randomBytes } from "node:crypto";
import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { createServer, type Server } from "node:http";
import type { AddressInfo, Socket } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { promisify } from "node:util";
import type { Page } from "playwright-core";
import { afterAll, afterEach, expect, inject, test, vi } from "vitest";
import type { Command, HtmlPrintJob } from "../desktop/host.ts";
import { type ChromiumHost, chromiumHost } from "../desktop/hosts/chromium.ts";
import { startDesktop } from "../desktop/program.ts";
import { clockAhead, moveClock } from "./support/clock.ts";
import { shopPassword, signUpShop } from "./support/shop.ts";

/** The folder of the signed-in user, which outlives every start of the program. */
const appDataFolder = mkdtempSync(join(tmpdir(), "desktop-journey-"));
/** What the printer behind the system's queue "POS-80" has received. */
const slips: Buffer[] = [];
/**
 * Addresses handed to `xdg-open`, in the order in which they came.
 */
const openedOutside: string[] = [];
/** Installers that the program has started, with what they would have installed. */
const installers: { args: string[]; content: Buffer }[] = [];

/** Stands for the machine's own programs: a receipt printer's queue, and a browser that nobody sees. */
async function run({ program, args }: Command) {
  // The slip's file is the last argument. Its bytes are copied while the command runs, so the
  // tests do not depend on the file staying there.
  if (program === "lp") slips.push(readFileSync(args.at(-1)!));
  if (program === "xdg-open") openedOutside.push(args[0]!);
  // A command whose first argument is `-e` gets one queue name as its output. Others succeed with
  // empty output.
  return { isDone: true, output: args[0] === "-e" ? "POS-80\n" : "", errorOutput: "" };
}

/**
 * Programs that have been started and not yet waited for. Whoever takes an entry out must await
 * its `ended`.
 */
const running: { host: ChromiumHost; ended: Promise<void> }[] = [];

async function start({ isOnline = true } = {}): Promise<Page> {
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  // Offline means that the shop's address leads to port 1 and not to the test server's port.
  const server = isOnline ? Number(new URL(inject("serverUrl")).port) : 1;
  const host = chromiumHost({
    appDataFolder,
    run,
    ports: { "127.0.0.1:3000": server },
    prepare: (browser) => {
      // An update is 150 MB, which a busy machine checks twice.
      browser.setDefaultTimeout(180_000);
      // An init script runs before the page's own scripts, so the page finds the clock already
      // moved.
      return browser.addInitScript(moveClock, clockAhead());
    },
    onEnd: end,
  });
  // Taken out before the next statement replaces it. The replacement would otherwise call itself
  // without end.
  const { printHtml } = host;
  Object.assign(host, {
    tempFolder: appDataFolder,
    // A busy machine needs longer to draw a slip than a counter waits for its printer.
    printHtml: (job: HtmlPrintJob) => printHtml(job, new AbortController().signal),
    // Starts nothing: it keeps the arguments and the file's bytes as they are at this moment, for
    // comparison with the download.
    startDetached: async (file: string, args: string[]) => void installers.push({ args, content: readFileSync(file) }),
  });
  // Entered before the start, so that `afterEach` also ends a program whose start fails half way.
  running.push({ host, ended });
  await startDesktop(host);
  return host.page()!;
}

async function quit(): Promise<void> {
  // `splice(0)` empties the list first, so a test may call this itself and the call in `afterEach`
  // then finds nothing to do. Waiting for `ended` keeps two programs from sharing the folder.
  for (const { host, ended } of running.splice(0)) {
    host.quit();
    await ended;
  }
}

afterEach(async () => {
  await quit();
  vi.unstubAllEnvs();
});
afterAll(() => rmSync(appDataFolder, { recursive: true, force: true }));

const listen = async (server: Server, port: number) => {
  await new Promise<void>((resolve) => {
    // A port that somebody else on this machine holds is as taken as it should be.
    server.once("error", () => resolve());
    server.listen(port, "127.0.0.1", resolve);
  });
  // Port 0 lets the system choose, and the chosen number is returned. After a failed `listen`
  // there is no address, and the requested port is returned instead.
  return (server.address() as AddressInfo | null)?.port ?? port;
};
const close = async (server: Server) => {
  // `server.close` waits for open connections, so these are cut first.
  server.closeAllConnections();
  await new Promise((resolve) => server.close(resolve));
};
const button = (page: Page, name: string | RegExp) => page.getByRole("button", { name, exact: true });

async function openView(page: Page, title: string): Promise<void> {
  await page.keyboard.press("Control+k");
  await page.getByPlaceholder("Search page, grahak, bill, item").fill(title);
  await page.getByRole("option").filter({ hasText: title }).first().click();
}

/**
 * Sells a new item for 100 in cash. Waiting for the exact bill number also checks that numbering
 * goes on across restarts: 1001 and 1002 in the first test, 1003 in the update test.
 */
async function ringUp(page: Page, name: string, billNumber: string): Promise<void> {
  await button(page, "New item").click();
  await page.getByLabel("Item name").fill(name);
  await page.getByLabel("Price", { exact: true }).fill("100");
  await button(page, "Add to bill").click();
  await button(page, "Cash").click();
  await button(page, "Save & Print").click();
  await page.getByText(`${billNumber} saved`, { exact: true }).waitFor();
}

test("a shop's first day on its PC, and the next morning on which another program holds the port", async () => {
  const shop = await signUpShop("Kirana / Retail", "Gupta Kirana");
  const page = await start();
  await page.getByLabel("Email, mobile or username").fill(String(shop.session.user.email));
  await page.getByLabel("Password", { exact: true }).fill(shopPassword);
  await button(page, "Sign in").click();

  await button(page, "Fast POS").waitFor();
  await openView(page, "Printer");
  await button(page, "USB").click();
  await button(page, "Auto-Detect Printer").click();
  await page.getByText("Selected POS-80").waitFor();

  await button(page, "Fast POS").click();
  await ringUp(page, "Chakki Aata", "BILL-1001");
  // The bill is reported as saved without regard to the printer, so the slip is waited for
  // separately.
  await expect.poll(() => slips.length, { timeout: 60_000 }).toBe(1);
  expect(slips[0]!.subarray(0, 5).toString()).toBe("%PDF-");

  // A later start of the program leaves at once. A link away from the shop opens in the browser and not here.
  const second = ["--import=tsx", "desktop/run-desktop.ts"];
  // The same folder makes this a second start of the running program. `execFile` rejects on an
  // exit code other than 0, so an unclean exit fails the test here.
  await promisify(execFile)(process.execPath, second, { env: { ...process.env, XDG_CONFIG_HOME: appDataFolder } });
  const counter = page.url();
  await page.evaluate("location.href = 'http://example.invalid/offer'; undefined");
  await expect.poll(() => openedOutside).toEqual(["http://example.invalid/offer"]);
  await page.evaluate("open('https://example.invalid/help'); open('mailto:a@example.invalid'); undefined");
  await expect.poll(() => openedOutside).toEqual(["http://example.invalid/offer", "https://example.invalid/help"]);
  expect(page.url()).toBe(counter);
  await quit();

  const other = createServer((_, response) => response.end("Somebody else's page"));
  // The port must be taken before the program starts, and stays taken until the bill is saved.
  await listen(other, 47832);
  const nextDay = await start();
  await button(nextDay, "Fast POS").click();
  await ringUp(nextDay, "Chai Patti", "BILL-1002");
  await close(other);

  await openView(nextDay, "Printer");
  await nextDay.getByRole("tab", { name: "Updates" }).click();
  // The next test reads this snapshot from the folder.
  await button(nextDay, "Take Backup Now").click();
  await nextDay.getByText(/^Safe snapshot saved: backup-/).waitFor();
});

test("what a PC has lost comes back from its backup, also without the server", async () => {
  const folder = join(appDataFolder, "QuenvoData");
  const backups = readdirSync(join(folder, "backups")).map((name) =>
    readFileSync(join(folder, "backups", name), "utf8"),
  );
  // Backups without a `clientSnapshot` are skipped, and the first one that has it supplies the
  // entries for `localStorage`.
  const { entries } = backups.map((text) => JSON.parse(text).clientSnapshot).find(Boolean);
  expect(backups.join()).not.toContain(JSON.parse(readFileSync(join(folder, "session.json"), "utf8")).token);

  // Possible because `afterEach` has ended the program. The session file lies outside this folder
  // and stays.
  rmSync(join(folder, "browser"), { recursive: true });
  const page = await start({ isOnline: false });
  // The program still knows who was signed in.
  await button(page, "Fast POS").waitFor();
  // Shows that the bill is really gone, so that finding it later proves the restored entries and
  // not a leftover.
  expect(await page.getByText("BILL-1002").count()).toBe(0);
  await page.evaluate(
    (kept) => {
      for (const [key, text] of Object.entries(kept)) localStorage.setItem(key, String(text));
    },
    entries as Record<string, string>,
  );
  await page.reload();
  await page.getByText("BILL-1002").first().waitFor();
});

test("150 MB of update break off, hold one wrong byte, and are installed between two bills", async () => {
  // One random block of 1 MiB repeated 150 times, 157,286,400 bytes in all.
  const installer = Buffer.concat(Array(150).fill(randomBytes(1024 * 1024)));
  const sha512 = createHash("sha512").update(installer).digest("base64");
  const damaged = Buffer.from(installer);
  // Flips one bit behind the break at 75,000,000. The length stays the same, so the checksum has
  // to find it.
  damaged[100_000_000]! ^= 1;
  let file = damaged;
  const asked: (string | undefined)[] = [];
  const releases = createServer((request, response) => {
    if (request.url === "/latest.yml") return response.end(`version: 1.0.6\npath: Setup.exe\nsha512: ${sha512}\n`);
    asked.push(request.headers.range);
    // `bytes=75000000-` gives 75,000,000, and the answer is then the remaining 82,286,400 bytes
    // with status 206. Without a range it gives 0 and the whole length is announced.
    const from = Number(/\d+/.exec(request.headers.range ?? "")?.[0] ?? 0);
    response.writeHead(from ? 206 : 200, { "Content-Length": file.length - from, ETag: '"setup"' });
    // The line breaks once, half way.
    if (from) response.end(file.subarray(from));
    else response.write(file.subarray(0, 75_000_000), () => response.destroy());
  });
  vi.stubEnv("UPDATE_FEED_BASE_URL", `http://127.0.0.1:${await listen(releases, 0)}`);

  const page = await start();
  await button(page, "Fast POS").click();
  await button(page, /^New Update Available/).click();
  const window = page.getByRole("dialog");
  await button(page, "Update Now / Download & Install").last().click();
  await window.getByText("Downloaded installer checksum verification failed. Please retry.").waitFor();
  // The server reads `file` at each request, so the retry gets the intact installer under the same
  // ETag.
  file = installer;
  await window.getByRole("button", { name: "Retry In-App Update" }).click();
  await window.getByRole("button", { name: "Close", exact: true }).click();
  await ringUp(page, "Namak", "BILL-1003");
  await button(page, "Restart & Install Update").first().waitFor();
  // Two requests per attempt: one from the start, one for the rest after the break. The third has
  // no range, so the retry does not build on the damaged download.
  expect(asked.map((range) => !!range)).toEqual([false, true, false, true]);
  expect(installers).toEqual([]);

  await button(page, "Restart & Install Update").first().click();
  // Nobody calls `host.quit()` here: the program has to end by itself once the installer is
  // started. Taking it off the list leaves nothing for `afterEach`.
  await running.splice(0)[0]!.ended;
  expect(installers[0]?.args).toEqual(["--updated", "/S", "--force-run"]);
  expect(installers[0]?.content.equals(installer)).toBe(true);
  await close(releases);
});

test("a page that does not open says so, and opens at the next try", async () => {
  const server = createServer((_, response) => response.end("<h1>The counter</h1>"));
  // The port accepts connections and drops them at once, so the page fails to load although the
  // server is listening.
  const hangUp = (socket: Socket) => socket.destroy();
  server.on("connection", hangUp);
  const port = await listen(server, 0);
  vi.stubEnv("QUENVO_DEV_URL", `http://127.0.0.1:${port}/`);
  const page = await start();
  await page.getByText("The billing page did not open").waitFor();
  // The page that reports the failure does not get the program's object. The page from the
  // configured address does, as the last check shows.
  expect(await page.evaluate("typeof quenvoDesktop")).toBe("undefined");
  server.off("connection", hangUp);
  await page.getByRole("link", { name: "Retry" }).click();
  await page.getByRole("heading", { name: "The counter" }).waitFor();
  expect(await page.evaluate("typeof quenvoDesktop")).toBe("object");
  await close(server);
});
