/** The shop's Windows PC: everything that Electron answers. */
import { join } from "node:path";
import { app, BrowserWindow, dialog, ipcMain, net, screen, session, shell } from "electron";
import type { BridgeRequest } from "../bridge.ts";
import type { Host, HostWindow, HtmlPrintJob, PrintQueue, WindowOptions } from "../host.ts";
import { requestChannel } from "./channel.ts";
import { electronUpdater } from "./electronUpdater.ts";
import { machine } from "./machine.ts";

const asAddress = (html: string) => `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;

export function electronHost(): Host {
  return {
    ...machine,
    platform: process.platform,
    version: app.getVersion(),
    isInstalled: app.isPackaged,
    applicationFolder: app.getAppPath(),
    appDataFolder: app.getPath("appData"),
    tempFolder: app.getPath("temp"),
    executable: process.execPath,

    keepDataIn: (folder) => app.setPath("userData", folder),
    claimSingleInstance: async (onSecondStart) => {
      const isOnlyCopy = app.requestSingleInstanceLock();
      if (isOnlyCopy) app.on("second-instance", onSecondStart);
      return isOnlyCopy;
    },
    whenReady: () => app.whenReady(),
    onActivate: (listener) => app.on("activate", listener),
    onAllWindowsClosed: (listener) => app.on("window-all-closed", listener),
    // Not "before-quit": somebody whose bills are not saved may still keep the window, and it needs its page served.
    onQuitting: (listener) => app.on("will-quit", listener),
    quit: () => app.quit(),

    openSplash: async (html, size, icon) => {
      const window = new BrowserWindow({
        ...size,
        icon,
        frame: false,
        resizable: false,
        alwaysOnTop: true,
        center: true,
        backgroundColor: "#ffffff",
      });
      void window.loadURL(asAddress(html)).catch(() => undefined);
      return { close: () => window.isDestroyed() || window.close() };
    },
    openWindow,
    openInBrowser: (url) => void shell.openExternal(url).catch(() => undefined),
    openFolder: (path) => shell.openPath(path),

    printQueues,
    printHtml,
    loadUpdater: electronUpdater,
  };
}

function openWindow(options: WindowOptions): HostWindow {
  const { width, height, minWidth, minHeight, title, icon, backgroundColor, trustedOrigin } = options;
  // On a small screen whose letters Windows enlarges, the usual size would put the main key below the edge.
  const { workAreaSize } = screen.getPrimaryDisplay();
  const window = new BrowserWindow({
    width: Math.min(width, workAreaSize.width),
    height: Math.min(height, workAreaSize.height),
    minWidth: Math.min(minWidth, workAreaSize.width),
    minHeight: Math.min(minHeight, workAreaSize.height),
    title,
    icon,
    backgroundColor,
    show: false,
    autoHideMenuBar: true,
    webPreferences: {
      preload: join(__dirname, "bridge.cjs"),
      additionalArguments: [`--quenvo-origin=${trustedOrigin}`],
      contextIsolation: true,
      nodeIntegration: false,
      sandbox: true,
    },
  });
  const { webContents } = window;

  ipcMain.removeHandler(requestChannel);
  ipcMain.handle(requestChannel, (event, request: BridgeRequest, argument: unknown) => {
    if (event.senderFrame?.origin !== trustedOrigin) throw new Error("This page may not use the desktop program.");
    return options.answer(request, argument);
  });

  window.once("ready-to-show", options.onReadyToShow);
  const keepInside = (event: { preventDefault(): void }, url: string) => {
    if (!options.mayOpen(url)) event.preventDefault();
  };
  webContents.on("will-navigate", (event) => keepInside(event, event.url));
  webContents.on("will-redirect", (event) => {
    if (event.isMainFrame) keepInside(event, event.url);
  });
  webContents.setWindowOpenHandler(({ url }) => {
    options.onNewWindow(url);
    return { action: "deny" };
  });
  webContents.on("select-bluetooth-device", (event, devices, choose) => {
    event.preventDefault();
    const id = options.chooseBluetoothDevice(devices);
    if (id) choose(id);
  });
  // A cheap PC runs out of memory on a long day; every bill is in the page's store.
  webContents.on("render-process-gone", (_, { reason }) => {
    if (reason !== "clean-exit" && reason !== "killed") webContents.reload();
  });
  // The page objects only while a bill could not be stored; the platform would keep the window open without a word.
  webContents.on("will-prevent-unload", (event) => {
    const choice = dialog.showMessageBoxSync(window, {
      type: "warning",
      message: "Some bills are not saved yet.",
      detail: "Keep the program open until they are. Closing now loses them.",
      buttons: ["Keep open", "Close anyway"],
      defaultId: 0,
      cancelId: 0,
      noLink: true,
    });
    if (choice === 1) event.preventDefault();
  });

  const isOpen = () => !window.isDestroyed();
  return {
    isOpen,
    load: async (url, port) => {
      answerElsewhere(new URL(url), port);
      await window.loadURL(url).catch((error: NodeJS.ErrnoException) => {
        // The page went on to another of its addresses while it was loading.
        if (error.code !== "ERR_ABORTED") throw error;
      });
    },
    loadHtml: (html) => window.loadURL(asAddress(html)),
    show: () => window.show(),
    focus: () => {
      if (window.isMinimized()) window.restore();
      window.focus();
    },
    setZoom: (factor) => webContents.setZoomFactor(factor),
    tell: (event, payload) => {
      if (isOpen()) webContents.send(event, payload);
    },
  };
}

/**
 * Another program holds the page's port: its requests are answered here, from the port that was free. The page keeps its
 * address, and with it the shop's books.
 */
function answerElsewhere({ origin, port: ownPort }: URL, port?: number): void {
  const { protocol } = session.defaultSession;
  if (protocol.isProtocolHandled("http")) protocol.unhandle("http");
  if (!port || String(port) === ownPort) return;
  protocol.handle("http", (request) => {
    const url = new URL(request.url);
    if (url.origin === origin) url.port = String(port);
    const { method, headers, body } = request;
    return net.fetch(url.href, {
      method,
      headers,
      body,
      duplex: "half",
      bypassCustomProtocolHandlers: true,
    } as Parameters<typeof net.fetch>[1]);
  });
}

async function printQueues(): Promise<PrintQueue[]> {
  const [window] = BrowserWindow.getAllWindows();
  if (!window) return [];
  const [queues, standard] = await Promise.all([window.webContents.getPrintersAsync(), defaultQueue()]);
  return queues.map(({ name, displayName }) => ({ name, displayName, isDefault: name === standard }));
}

/** The platform's list does not say which queue is the usual one; Windows keeps it as "name,driver,port". */
async function defaultQueue(): Promise<string | undefined> {
  if (process.platform !== "win32") return undefined;
  const key = "HKCU\\Software\\Microsoft\\Windows NT\\CurrentVersion\\Windows";
  const { output } = await machine.run({ program: "reg.exe", args: ["query", key, "/v", "Device"], timeoutMs: 2000 });
  return /REG_SZ\s+(.*),[^,]*,[^,]*$/m.exec(output)?.[1]?.trim();
}

async function printHtml({ queue, html, width, height }: HtmlPrintJob, signal: AbortSignal) {
  const sheet = new BrowserWindow({
    show: false,
    width,
    height,
    webPreferences: { sandbox: true, contextIsolation: true, nodeIntegration: false },
  });
  const close = () => sheet.isDestroyed() || sheet.destroy();
  signal.addEventListener("abort", close, { once: true });
  await sheet.loadURL(asAddress(html));
  await new Promise((resume) => setTimeout(resume, 80));
  return new Promise<string | undefined>((resolve) => {
    sheet.webContents.print(
      {
        silent: true,
        deviceName: queue,
        printBackground: true,
        margins: { marginType: "none" },
        // Else the platform takes a sheet of A4 for granted.
        usePrinterDefaultPageSize: true,
      },
      (isPrinted, reason) => resolve(isPrinted ? undefined : reason),
    );
  });
}
