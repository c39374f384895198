/** The whole system as a shop runs it: the built page, a server on a free port with books of its own, one signed-up shop. */
import { execFileSync } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { BrowserContext } from "playwright-core";
import { bundlePage, openBrowser } from "./browser.ts";
import type { ShopSize } from "./busyYear.ts";

export interface System {
  url: string;
  shopName: string;
  tenantId: string;
  /** A fresh browser in which the owner is signed in. */
  openBrowser(): Promise<BrowserContext>;
  /** Puts the books of a shop of this size into the browser's store. */
  fill(browser: BrowserContext, size: ShopSize): Promise<void>;
}

export async function withSystem<T>(use: (system: System) => Promise<T>): Promise<T> {
  // While others change the page's sources, KEEP_PAGE=1 takes the page as it was last built.
  if (!process.env.KEEP_PAGE) execFileSync(process.execPath, ["scripts/build.mjs"], { stdio: "inherit" });
  const folder = mkdtempSync(join(tmpdir(), "bench-system-"));
  for (const secret of ["OTP_SECRET", "VORNAXA_MASTER_SECRET"]) process.env[secret] ||= "only for figures";
  const { startServer } = await import("../../../server.ts");
  const databaseUrl = `pglite:${join(folder, "postgres")}`;
  const server = await startServer({ port: 0, databaseUrl, dataFolder: join(folder, "data"), withDuties: false });
  const browsers: BrowserContext[] = [];
  try {
    const shopName = "Sharma Stores";
    const session = await signUp(server.url, shopName, "Kirana Store");
    return await use({
      url: server.url,
      shopName,
      tenantId: session.tenant.id,
      openBrowser: async () => {
        const browser = await openBrowser(join(folder, `browser${browsers.length}`));
        browsers.push(browser);
        await browser.addInitScript((signedIn) => {
          localStorage.setItem("zr_auth_session_token_v1", signedIn.token);
          localStorage.setItem("zr_auth_session_cache_v1", JSON.stringify(signedIn));
        }, session);
        return browser;
      },
      fill: (browser, size) => fillStore(browser, server.url, session.tenant.id, size),
    });
  } finally {
    for (const browser of browsers) await browser.close();
    await server.stop();
    rmSync(folder, { recursive: true, force: true });
  }
}

interface Session {
  token: string;
  tenant: { id: string };
}

export async function signUp(url: string, shopName: string, businessCategory: string): Promise<Session> {
  const owner = { ownerName: "Asha Sharma", phone: "9811100000", email: "asha@example.in", password: "secret123" };
  const answer = await fetch(`${url}/api/auth/signup`, {
    method: "POST",
    headers: { "Content-Type": "application/json" },
    body: JSON.stringify({ shopName, ...owner, city: "Indore", businessCategory }),
  });
  if (!answer.ok) throw new Error(`Sign-up failed: ${await answer.text()}`);
  return (await answer.json()) as Session;
}

async function fillStore(browser: BrowserContext, url: string, tenantId: string, size: ShopSize): Promise<void> {
  const script = await bundlePage("scripts/bench/support/shopPage.ts");
  const page = await browser.newPage();
  // A page of our own under the system's address, because a browser keeps its store by address.
  await page.route(`${url}/fill`, (route) =>
    route.fulfill({ contentType: "text/html", body: '<script type="module" src="/fill.js"></script>' }),
  );
  await page.route(`${url}/fill.js`, (route) => route.fulfill({ contentType: "text/javascript", body: script }));
  await page.goto(`${url}/fill`);
  await page.waitForFunction(() => window.shop !== undefined);
  const saved = await page.evaluate(([id, all]) => window.shop!.fill(id, all), [tenantId, size] as const);
  if (!saved.saved) throw new Error(saved.reason);
  await page.close();
}
