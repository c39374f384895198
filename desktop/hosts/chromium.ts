/** A machine without Electron: the installed Chromium shows the page in a window of its own, and CUPS prints. */
import { existsSync, readFileSync, rmSync } from "node:fs";
import { connect, createServer } from "node:net";
import { homedir, tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { build } from "esbuild";
import { type BrowserContext, chromium, type Page } from "playwright-core";
import { chromiumPath } from "../../scripts/bench/support/browser.ts";
import type { BridgeRequest } from "../bridge.ts";
import type { Host, HostWindow, HtmlPrintJob, PrintQueue, WindowOptions } from "../host.ts";
import { originOf } from "../origin.ts";
import { machine } from "./machine.ts";

/**
 * With nothing given, the host runs the machine's own commands, uses the user's config folder and
 * moves no ports.
 */
export interface ChromiumOptions {
  appDataFolder?: string;
  /** Answers the system's commands in its place. */
  run?: Host["run"];
  /** Further addresses that are really answered at another port, such as "127.0.0.1:3000". */
  ports?: Record<string, number>;
  /** What every window gets before it opens the page. */
  prepare?(browser: BrowserContext): Promise<unknown>;
  /**
   * Called last, when the browser has closed or failed to.
   */
  onEnd?(): void;
}

export interface ChromiumHost extends Host {
  /** For who looks on: the page in the main window. */
  page(): Page | undefined;
}

/**
 * Linux alone is judged by these variables: with neither an X nor a Wayland display the browser
 * runs headless.
 */
const isWithoutScreen = process.platform === "linux" && !process.env.DISPLAY && !process.env.WAYLAND_DISPLAY;
/**
 * Chromium does not start as root with its sandbox on. Windows has no getuid, hence the optional
 * call.
 */
const launchOptions = { executablePath: chromiumPath(), args: process.getuid?.() === 0 ? ["--no-sandbox"] : [] };

/**
 * The host's functions share the variables below. keepDataIn and openSplash have to come before
 * the first page is loaded, because launch reads the folder and the splash. There is one browser
 * and one page at a time, however often openWindow is called.
 */
export function chromiumHost(options: ChromiumOptions = {}): ChromiumHost {
  const run = options.run ?? machine.run;
  const listeners = { quitting: [] as (() => void)[], closed: [] as (() => void)[] };
  let dataFolder = "";
  let splash = "";
  let context: BrowserContext | undefined;
  let page: Page | undefined;
  let ports = "";
  let isQuitting = false;

  const openInBrowser = (url: string) => void run({ program: "xdg-open", args: [url], timeoutMs: 10_000 });

  /** One browser for one window; another way to the page's address needs another browser. */
  const launch = async (window: WindowOptions, moved: Record<string, number>): Promise<Page> => {
    // For the same address, `moved` wins over the options. The page keeps its origin, and with it
    // its stores, while another port answers.
    const rules = Object.entries({ ...options.ports, ...moved }).map(([from, port]) => `MAP ${from} 127.0.0.1:${port}`);
    // Chromium takes these rules only at its start, so the open browser can stay just as long as
    // they are the same.
    if (page && !page.isClosed() && ports === rules.join()) return page;
    ports = rules.join();
    const before = context;
    // Emptied before the closing, so that the old page's close listener sees a replaced browser
    // and does not report a closed window.
    context = undefined;
    // Two browsers can't share one profile folder, so the old one has to be gone before the next
    // starts.
    await before?.close().catch(() => undefined);
    const opened = await chromium.launchPersistentContext(join(dataFolder, "browser"), {
      ...launchOptions,
      args: [
        ...launchOptions.args,
        `--app=data:text/html;charset=utf-8,${encodeURIComponent(splash)}`,
        `--window-size=${window.width},${window.height}`,
        ...(rules.length > 0 ? [`--host-resolver-rules=${rules.join(",")}`] : []),
      ],
      headless: isWithoutScreen,
      viewport: isWithoutScreen ? { width: window.width, height: window.height } : null,
      ignoreDefaultArgs: ["--enable-automation"],
    });
    context = opened;
    page = opened.pages()[0] ?? (await opened.newPage());
    // From here to keepInside everything is set up before the caller goes to its address: a script
    // added later would miss the document already loaded.
    await options.prepare?.(opened);
    await attachBridge(opened, window);
    await keepInside(page, window);
    // Only pages opened after the first one arrive here.
    opened.on("page", (popup) => void popup.close());
    // Playwright deletes its downloads when the browser closes, so the file is saved under its own
    // name.
    page.on("download", (file) => void file.saveAs(join(homedir(), "Downloads", file.suggestedFilename())));
    page.on("close", () => {
      // Silent when launch has put another browser in place or the program is quitting.
      if (context !== opened || isQuitting) return;
      for (const listener of listeners.closed) listener();
    });
    return page;
  };

  // Opens nothing yet: the browser starts with the first load or loadHtml.
  const openWindow = (window: WindowOptions): HostWindow => {
    // Before the first load there is no page, and the window already counts as open.
    const isOpen = () => !isQuitting && !page?.isClosed();
    let isShown = false;
    const showOnce = () => {
      // A window may load several pages, but the program hears only once that it is ready.
      if (!isShown) window.onReadyToShow();
      isShown = true;
    };
    return {
      isOpen,
      load: async (url, port) => {
        const { host, port: ownPort } = new URL(url);
        // `host` includes a port such as 3000. Answered at 4100, that pair gets a rule; answered
        // at 3000, it needs none.
        const opened = await launch(window, port && String(port) !== ownPort ? { [host]: port } : {});
        await opened.goto(url, { waitUntil: "load" });
        showOnce();
      },
      loadHtml: async (html) => {
        // Asks for no moved port, so a browser started with one is replaced here.
        const opened = await launch(window, {});
        await opened.goto(`data:text/html;charset=utf-8,${encodeURIComponent(html)}`);
        showOnce();
      },
      show: () => undefined,
      focus: () => void page?.bringToFront(),
      // The bridge has done it in the page itself.
      setZoom: () => undefined,
      tell: (event, payload) => {
        // JSON makes both values literals of the script, and `?.` passes over a page without the
        // bridge.
        const message = `quenvoTell?.(${JSON.stringify(event)}, ${JSON.stringify(payload)})`;
        // The page may be closed or on its way to another address; the event is then lost without
        // an error.
        void page?.evaluate(`globalThis.${message}`).catch(() => undefined);
      },
    };
  };

  const quit = async () => {
    if (isQuitting) return;
    // Set before anything else: a second call returns at once, and the close listener stays silent
    // while the browser goes.
    isQuitting = true;
    for (const listener of listeners.quitting) listener();
    // A browser that has died closes nothing any more, and must not hold up the end.
    await context?.close().catch(() => undefined);
    options.onEnd?.();
  };

  const applicationFolder = resolve(import.meta.dirname, "../..");
  return {
    ...machine,
    run,
    platform: process.platform,
    version: JSON.parse(readFileSync(join(applicationFolder, "package.json"), "utf8")).version,
    isInstalled: false,
    applicationFolder,
    appDataFolder: options.appDataFolder ?? process.env.XDG_CONFIG_HOME ?? join(homedir(), ".config"),
    tempFolder: tmpdir(),
    executable: process.execPath,
    page: () => page,

    keepDataIn: (folder) => {
      dataFolder = folder;
    },
    // The path is made at the time of the call, so keepDataIn must have run.
    claimSingleInstance: (onSecondStart) => claimSocket(join(dataFolder, "running"), onSecondStart, listeners.quitting),
    whenReady: async () => undefined,
    onActivate: () => undefined,
    onAllWindowsClosed: (listener) => listeners.closed.push(listener),
    onQuitting: (listener) => listeners.quitting.push(listener),
    quit: () => void quit(),

    openSplash: async (html) => {
      // Kept for launch, which gives it to Chromium as its first page. The real page takes its
      // place, so there is nothing to close.
      splash = html;
      return { close: () => undefined };
    },
    openWindow,
    openInBrowser,
    openFolder: async (path) => (await run({ program: "xdg-open", args: [path], timeoutMs: 10_000 })).error ?? "",

    printQueues: async () => {
      // `-e` lists the queues by name, `-d` names the default one.
      const [names, standard] = await Promise.all(
        ["-e", "-d"].map((question) => run({ program: "lpstat", args: [question], timeoutMs: 5000 })),
      );
      // The line ends in a colon, a space and the name. With both in the comparison, "slip" does
      // not match a default called "kitchen-slip".
      const isDefault = (name: string) => !!standard?.output.trim().endsWith(`: ${name}`);
      const list = names?.isDone ? names.output.split("\n").filter(Boolean) : [];
      return list.map((name): PrintQueue => ({ name, displayName: name, isDefault: isDefault(name) }));
    },
    printHtml: (job, signal) => printByCups(job, signal, run),
    loadUpdater: async () => {
      throw new Error("Only an installed program can be replaced by the platform's updater.");
    },
  };
}

/** The window's page gets the bridge from the trusted origin only, and every request is checked again. */
async function attachBridge(context: BrowserContext, window: WindowOptions): Promise<void> {
  const { trustedOrigin, answer } = window;
  await context.exposeBinding("quenvoOpen", (_, url: string) => window.onNewWindow(url));
  await context.exposeBinding("quenvoRequest", ({ frame }, name: BridgeRequest, argument: unknown) => {
    // The binding is there in frames too, so the asking frame's own address decides at each
    // request.
    if (originOf(frame.url()) !== trustedOrigin) throw new Error("This page may not use the desktop program.");
    return answer(name, argument);
  });
  // Built for each browser, as origin and platform are written into the script as constants. The
  // result stays in memory.
  const { outputFiles } = await build({
    entryPoints: [join(import.meta.dirname, "chromiumBridge.ts")],
    bundle: true,
    write: false,
    format: "iife",
    target: "es2022",
    define: { TRUSTED_ORIGIN: JSON.stringify(trustedOrigin), PLATFORM: JSON.stringify(process.platform) },
  });
  // Runs in a new document before the document's own scripts.
  await context.addInitScript({ content: outputFiles[0]!.text });
}

/** Stops the window's own documents only; what stands in frames of the page is the page's business. */
async function keepInside(page: Page, { mayOpen }: WindowOptions): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  // The top frame's id tells the window's own documents from those in frames.
  const { frameTree } = await devTools.send("Page.getFrameTree");
  // Listening starts before Fetch.enable, or a request paused in between would wait for an answer
  // that never comes.
  devTools.on("Fetch.requestPaused", ({ requestId, request, frameId }) => {
    const isAllowed = frameId !== frameTree.frame.id || mayOpen(request.url);
    const answer = isAllowed
      ? devTools.send("Fetch.continueRequest", { requestId })
      : devTools.send("Fetch.failRequest", { requestId, errorReason: "Aborted" });
    // The request may be gone by now, for instance with a closed page.
    void answer.catch(() => undefined);
  });
  await devTools.send("Fetch.enable", { patterns: [{ resourceType: "Document" }] });
}

/** Whoever can listen at the data folder's socket is the only copy; a later one knocks there and leaves. */
function claimSocket(path: string, onSecondStart: () => void, onQuitting: (() => void)[]): Promise<boolean> {
  // Windows has named pipes instead of socket files, and every run of other characters becomes one
  // hyphen: C:\Data\running gives C-Data-running.
  const address = process.platform === "win32" ? `\\\\.\\pipe\\${path.replace(/\W+/g, "-")}` : path;
  return new Promise((resolve, reject) => {
    const knock = connect(address, () => {
      knock.end();
      resolve(false);
    });
    knock.once("error", () => {
      // Nobody answered, so a socket file here is left from a copy that ended without closing it,
      // and listening would fail on it.
      if (existsSync(address)) rmSync(address, { force: true });
      const lock = createServer((knocking) => {
        // Reads and drops what arrives, so that the connection can come to its end.
        knocking.resume();
        onSecondStart();
      });
      onQuitting.push(() => lock.close());
      lock.once("error", reject);
      lock.listen(address, () => resolve(true));
    });
  });
}

/**
 * Makes a PDF of the slip in a browser of its own and gives it to `lp`. Nothing as the answer
 * means that CUPS has taken the job, not that the paper is out.
 */
async function printByCups({ queue, html, width }: HtmlPrintJob, signal: AbortSignal, run: Host["run"]) {
  const printer = await chromium.launch(launchOptions);
  const file = join(tmpdir(), `quenvo-slip-${crypto.randomUUID()}.pdf`);
  // Called on abort and again at the end. Closing in the middle of the page's work makes that step
  // fail, which leads to the clean-up below.
  const close = () => void printer.close();
  signal.addEventListener("abort", close, { once: true });
  try {
    // The counter was told that nothing is printed, and may have printed anew.
    signal.throwIfAborted();
    const sheet = await printer.newPage({ viewport: { width, height: 800 } });
    await sheet.setContent(html);
    // The slip's own CSS sets the paper size, so the height of 800 above does not. Backgrounds are
    // left out unless asked for.
    await sheet.pdf({ path: file, preferCSSPageSize: true, printBackground: true });
    const printed = await run({ program: "lp", args: ["-d", queue, file], timeoutMs: 10_000 });
    return printed.isDone ? undefined : printed.errorOutput.trim() || printed.error;
  } finally {
    close();
    // `lp` has handed the content to CUPS by the time it ends, so the file is no longer needed.
    rmSync(file, { force: true });
  }
}
