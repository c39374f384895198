/** A page of one's own in the Chromium of this machine: one source file, served on a free port. */
import { existsSync, mkdtempSync, rmSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { fileURLToPath } from "node:url";
import { type BrowserContext, chromium, type Page } from "playwright-core";
import { build, type Rolldown } from "vite";

export interface ServedPage {
  url: string;
  stop(): Promise<void>;
}

/**
 * A page whose script is a file of this folder; `startAnew` opens it once more, with what it has stored. Without styles a
 * figure tells what the script takes.
 */
export async function withPage<T>(
  file: string,
  use: (page: Page, startAnew: () => Promise<unknown>) => Promise<T>,
  { isStyled = false } = {},
): Promise<T> {
  const folder = mkdtempSync(join(tmpdir(), "bench-"));
  const served = await servePage(fileURLToPath(new URL(file, import.meta.url)), isStyled);
  const browser = await openBrowser(folder);
  try {
    const page = await browser.newPage();
    await page.setViewportSize({ width: 1366, height: 768 });
    const start = async () => {
      await page.goto(served.url);
      await page.waitForFunction("window.hasStarted");
    };
    await start();
    return await use(page, start);
  } finally {
    await browser.close();
    await served.stop();
    rmSync(folder, { recursive: true, force: true });
  }
}

/** The file and all it imports as one script, put together as the real page is; its workers come as files beside it. */
async function filesOf(file: string): Promise<[page: Rolldown.OutputChunk, ...others: Rolldown.OutputAsset[]]> {
  const built = await build({
    configFile: false,
    logLevel: "error",
    define: { "process.env.NODE_ENV": '"production"' },
    worker: { format: "es" },
    build: {
      write: false,
      target: "es2022",
      assetsInlineLimit: Number.POSITIVE_INFINITY,
      rolldownOptions: { input: file, output: { codeSplitting: false } },
    },
  });
  const { output } = (Array.isArray(built) ? built[0]! : built) as Rolldown.RolldownOutput;
  return output as Awaited<ReturnType<typeof filesOf>>;
}

export const bundlePage = async (file: string): Promise<string> => (await filesOf(file))[0].code;

/** Serves the bundled file as the script of an empty page. */
export async function servePage(file: string, isStyled = false): Promise<ServedPage> {
  const [page, ...others] = await filesOf(file);
  const files = new Map<string, string | Uint8Array>([["/page.js", page.code]]);
  for (const { fileName, source } of others) files.set(`/${fileName}`, source);
  const isStyle = (name: string) => name.endsWith(".css");
  const styles = others
    .filter(({ fileName }) => isStyled && isStyle(fileName))
    .map(({ fileName }) => `<link rel="stylesheet" href="/${fileName}">`);
  const script = 'import "/page.js"; window.hasStarted = true;';
  const start = `<!doctype html><title>Shop</title>${styles.join("")}<script type="module">${script}</script>`;
  const server = createServer((request, response) => {
    const file = files.get(request.url ?? "");
    const kind = !file ? "html" : isStyle(request.url ?? "") ? "css" : "javascript";
    response.setHeader("Content-Type", `text/${kind}; charset=utf-8`);
    response.end(file ?? start);
  });
  await new Promise<void>((ready) => server.listen(0, ready));
  return {
    url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/`,
    stop: () => {
      server.closeAllConnections();
      return new Promise((done) => server.close(() => done()));
    },
  };
}

/** What the browser keeps stays in the folder, so that a second start finds it. */
export async function openBrowser(folder: string): Promise<BrowserContext> {
  // A page's own worker would answer in place of the server and hide what the network brings.
  const options = { executablePath: chromiumPath(), args: ["--no-sandbox"], serviceWorkers: "block" as const };
  const browser = await chromium.launchPersistentContext(folder, options);
  // The compiler of these scripts marks functions by a helper that pages don't have.
  await browser.addInitScript("globalThis.__name ??= (marked) => marked");
  return browser;
}

/** Where CHROMIUM_PATH says, else the first one that a terminal would find. */
export function chromiumPath(): string {
  const names = ["chromium", "chromium-browser", "google-chrome"];
  const folders = (process.env.PATH ?? "").split(":");
  const places = names.flatMap((name) => folders.map((folder) => `${folder}/${name}`));
  const found = [process.env.CHROMIUM_PATH, ...places].find((path) => path && existsSync(path));
  if (!found) throw new Error("Chromium is missing. Install it: apt-get install chromium");
  return found;
}
