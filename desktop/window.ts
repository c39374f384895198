/** The splash, the main window and the page in it. */
import { existsSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { Markup, markup } from "../src/shared/markup.ts";
import type { BluetoothDevice, HostWindow, Splash } from "./host.ts";
import { PAGE_PORT, startEmbeddedDistServer } from "./listener.ts";
import { originOf } from "./origin.ts";
import { answerRequest } from "./requests.ts";
import { desktop } from "./state.ts";

const localServer = "http://127.0.0.1:3000/";
/**
 * Names under .invalid never resolve. The address only serves as a signal: mayOpen catches it and
 * loads the page again.
 */
const retryAddress = "http://retry.invalid/";

/** Completes when the page has loaded, or when the window says that it could not be. */
export async function createMainWindow(): Promise<void> {
  const state = desktop();
  const { host } = state;
  const icon = applicationFile("pwa-512x512.png");
  const splash = await openSplash(icon);
  // Called both when the page is ready and after loading, so the second call may meet a splash
  // that is already closed.
  const closeSplash = () => {
    try {
      splash?.close();
    } catch {
      // It is closed.
    }
  };
  // Chosen once: the trusted origin, the navigation check and each retry must agree on the same
  // address.
  const pageUrl = choosePage();
  const mainWindow = host.openWindow({
    width: 1366,
    height: 860,
    minWidth: 1024,
    minHeight: 700,
    title: "Quenvo Rezu",
    icon,
    backgroundColor: "#0F172A",
    trustedOrigin: originOf(pageUrl),
    answer: answerRequest,
    // These callbacks use mainWindow, which has no value until openWindow has returned, so they
    // must not be called before that.
    onReadyToShow: () => {
      closeSplash();
      mainWindow.show();
    },
    // Only the page's own origin may load in this window. A retry and an outside link are dealt
    // with here and answer false, which stops the navigation.
    mayOpen: (url) => {
      if (url === retryAddress) void openPage(mainWindow, pageUrl);
      else if (originOf(url) === originOf(pageUrl)) return true;
      else openOutside(url);
      return false;
    },
    onNewWindow: openOutside,
    chooseBluetoothDevice,
  });
  // Set before loading, so that whatever needs the window meanwhile finds it.
  state.mainWindow = mainWindow;
  await openPage(mainWindow, pageUrl);
  // A page that failed may never have been ready to show.
  closeSplash();
  // The window may have been closed while the page was loading.
  if (mainWindow.isOpen()) mainWindow.show();
}

async function openPage(mainWindow: HostWindow, pageUrl: string): Promise<void> {
  try {
    // servePage runs before load, so a server that can't start ends in the same failure page as a
    // page that can't load.
    await mainWindow.load(pageUrl, await servePage(pageUrl));
  } catch (error) {
    // A failure of this page too is swallowed: mayOpen does not wait for openPage, so nobody would
    // catch the rejection.
    if (mainWindow.isOpen()) await mainWindow.loadHtml(failureHtml((error as Error).message)).catch(() => undefined);
  }
}

/** The same address at every start, since the shop's books belong to it. */
function choosePage(): string {
  const developed = process.env.QUENVO_DEV_URL;
  if (developed) return developed;
  return existsSync(join(desktop().host.applicationFolder, "dist/index.html"))
    ? `http://127.0.0.1:${PAGE_PORT}/`
    : localServer;
}

/** The port at which the built page is really answered: another program may hold the page's own. */
async function servePage(pageUrl: string): Promise<number | undefined> {
  // No server is started for a development address or for the one at port 3000, which somebody
  // else answers.
  if (new URL(pageUrl).port !== String(PAGE_PORT) || process.env.QUENVO_DEV_URL) return undefined;
  // On a retry the server of the last attempt may still hold the port.
  await closeStaticServerSafely();
  const { server, port } = await startEmbeddedDistServer(join(desktop().host.applicationFolder, "dist"));
  desktop().staticServer = server;
  return port;
}

export async function closeStaticServerSafely(): Promise<void> {
  const { staticServer } = desktop();
  // Cleared before the waiting, so that a second call meanwhile finds nothing to close.
  desktop().staticServer = undefined;
  if (!staticServer?.listening) return;
  const closed = new Promise<void>((resolve) => staticServer.close(() => resolve()));
  // close takes no new connections but waits for the open ones; a kept-alive one would hold it up.
  staticServer.closeAllConnections();
  await closed;
}

/** Also for links of the page that lead away from it: an outside site in this window would stand where the counter was. */
function openOutside(url: string): void {
  // Links of another kind, such as file: or mailto:, are dropped without a word.
  if (/^https?:/i.test(url)) desktop().host.openInBrowser(url);
}

/**
 * Matches anywhere in the name and in any case, so "Kitchen POS 2" counts as well.
 */
const likelyPrinter =
  /rpp02|mtp-?[23]|xp-?58|xp-?80|printer001|bluetooth printer|bt-?printer|thermal|pos-?58|pos|printer|esc/i;

/** In the place of the platform's chooser, so that a receipt printer pairs at one tap. */
export function chooseBluetoothDevice(devices: BluetoothDevice[] = []): string | undefined {
  // The order is the preferred name, then a likely printer, then the first device. An empty
  // preference has to be skipped, since every name includes the empty string.
  const preferred = desktop().preferredBlePrinterName.toLowerCase();
  const chosen =
    (preferred && devices.find(({ deviceName }) => deviceName?.toLowerCase().includes(preferred))) ||
    devices.find(({ deviceName }) => likelyPrinter.test(deviceName ?? "")) ||
    devices[0];
  return chosen?.deviceId || undefined;
}

/**
 * The copy in public wins over the one in dist; without either the answer is undefined.
 */
function applicationFile(name: string): string | undefined {
  const { applicationFolder } = desktop().host;
  return ["public", "dist"].map((folder) => join(applicationFolder, folder, name)).find((path) => existsSync(path));
}

async function openSplash(icon?: string): Promise<Splash | undefined> {
  try {
    // The await keeps a rejection inside this try: without a splash the program still starts.
    return await desktop().host.openSplash(splashHtml(), { width: 440, height: 250 }, icon);
  } catch {
    return undefined;
  }
}

/**
 * Written into both pages, which must look right while no server answers.
 */
const looks = new Markup(`
  body { display: flex; flex-direction: column; align-items: center; justify-content: center; gap: 14px; height: 100vh;
    margin: 0; background: #fff; color: #334155; font: 14px/1.5 "Segoe UI", system-ui, sans-serif; text-align: center }
  strong { color: #0f172a; font-size: 40px; letter-spacing: 6px }
  h1 { margin: 0; color: #0f172a; font-size: 22px }
  p { max-width: 460px; margin: 0 }
  small { color: #64748b }
  a { padding: 12px 28px; border-radius: 8px; background: #0f172a; color: #fff; font-weight: 600; text-decoration: none }`);

function splashHtml(): string {
  const logo = logoData();
  return `<!doctype html>${markup`<meta charset="utf-8"><title>Quenvo Rezu</title><style>${looks}</style>
    ${logo ? markup`<img src="${logo}" width="320" alt="Quenvo">` : markup`<strong>QUENVO</strong>`}
    <div>Loading Quenvo Rezu v${desktop().host.version}...</div>
    <small>Powered by Vornaxa Solutions</small>`}`;
}

/**
 * Embedded as data, since the splash is handed over as text. A missing or unreadable logo gives
 * way to the name in large letters.
 */
function logoData(): string | undefined {
  try {
    const path = applicationFile("images/quenvo-logo.png");
    return path && `data:image/png;base64,${readFileSync(path, "base64")}`;
  } catch {
    return undefined;
  }
}

const failureHtml = (reason: string): string =>
  `<!doctype html>${markup`<meta charset="utf-8"><title>Quenvo Rezu</title><style>${looks}</style>
    <h1>The billing page did not open</h1>
    <p>Your bills are safe on this PC. Try again; if it keeps failing, restart the computer.</p>
    <a href="${retryAddress}" autofocus>Retry</a>
    <small>${reason}</small>`}`;
