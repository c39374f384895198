/*
 * Starts the real listener on the local address and asks it over plain HTTP which file, type and
 * status a path brings. The first test lays files inside and beside the served folder and expects
 * the page itself wherever a path names no file within. The second replaces listen on the server
 * prototype to act out a port that is taken and one that is reserved. These replacements reach
 * every server in the process, so they must be undone before later servers start.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { get } from "node:http";
import { type AddressInfo, createServer, Server } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { PAGE_PORT, startEmbeddedDistServer } from "./listener.ts";
import { testMachine } from "./testHost.ts";

const close = (server: Server) => new Promise((resolve) => server.close(resolve));

/** Sent as it stands: a browser would tidy the path first. */
const ask = (port: number, path: string) =>
  new Promise<{ status?: number; type?: string; body: string }>((resolve, reject) => {
    // Without a shared agent no idle connection is kept, which could otherwise hold up the closing
    // of the server.
    get({ host: "127.0.0.1", port, path, agent: false }, (response) => {
      let body = "";
      response.setEncoding("utf8").on("data", (piece) => {
        body += piece;
      });
      response.on("end", () => resolve({ status: response.statusCode, type: response.headers["content-type"], body }));
    }).on("error", reject);
  });

test("the window gets the page's files, the page for its own addresses, and nothing from beside the folder", async () => {
  testMachine();
  const folder = mkdtempSync(join(tmpdir(), "listener-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const dist = join(folder, "dist");
  mkdirSync(join(dist, "images"), { recursive: true });
  // The names with ".." land beside dist. As dist-old.js begins with the same letters, a
  // comparison of paths without the separator would take it for a part of dist.
  for (const [name, text] of [
    ["index.html", "the page"],
    ["images/LOGO.PNG", "a picture"],
    ["../secret.json", "a secret"],
    ["../dist-old.js", "a neighbour"],
  ] as const)
    writeFileSync(join(dist, name), text);

  const { server, port } = await startEmbeddedDistServer(dist);
  onTestFinished(async () => void (await close(server)));
  const page = { status: 200, type: "text/html; charset=utf-8", body: "the page" };
  // A query is cut off, a folder such as /images/ is no file, and %2e%2e is not decoded, so it is
  // just a name that does not exist. None of them gives a 404.
  for (const path of [
    "/",
    "/index.html?x=1",
    "/dashboard",
    "/assets/missing.js",
    "/api/health",
    "/images/",
    "/../secret.json",
    "/images/../../secret.json",
    "/..//..\\../secret.json",
    "/../dist-old.js",
    "/%2e%2e/secret.json",
  ])
    expect(await ask(port, path), path).toEqual(page);
  // The ending is compared in small letters, so .PNG finds the type of .png.
  expect(await ask(port, "/images/LOGO.PNG")).toEqual({ status: 200, type: "image/png", body: "a picture" });

  const version = await ask(port, "/api/system/app-version?businessCategory=RESTAURANT");
  expect(version.type).toBe("application/json; charset=utf-8");
  const answer = JSON.parse(version.body);
  expect(answer).toMatchObject({ success: true, latestDesktopVersion: "1.0.5", minSupportedVersion: "1.0.0" });
  expect(answer.downloadUrl).toMatch(/Quenvo-Rezu-Setup\.exe$/);
});

test("a taken port leads to another one after two more tries", async () => {
  testMachine();
  const other = createServer();
  await new Promise<void>((resolve) => other.listen(0, "127.0.0.1", resolve));
  const { port: taken } = other.address() as AddressInfo;
  // The page's own port may belong to another test on this machine, which gives it back at any moment.
  const { listen: really } = Server.prototype;
  // Turns the page's port into the one held above, so the refusal is a real one; the spy still
  // records the port that the listener asked for.
  const asked = vi.spyOn(Server.prototype, "listen").mockImplementation(function (this: Server, ...[at, ...more]) {
    return really.call(this, at === PAGE_PORT ? taken : at, ...more);
  });
  const began = performance.now();
  const { server, port } = await startEmbeddedDistServer("dist");
  expect(asked.mock.calls.map(([at]) => at)).toEqual([PAGE_PORT, PAGE_PORT, PAGE_PORT, 0]);
  expect(port).not.toBe(taken);
  // Two pauses of 300 ms make 600; the check leaves 10 ms of slack.
  expect(performance.now() - began).toBeGreaterThanOrEqual(590);
  asked.mockRestore();
  await close(server);
  await close(other);

  // Windows refuses ports that it has reserved for itself.
  const listen = vi.spyOn(Server.prototype, "listen").mockImplementation(function (this: Server, ...given: unknown[]) {
    // Restored first, or the call in the next line would land in this replacement again.
    if (given[0] === 0) listen.mockRestore();
    if (given[0] === 0) return this.listen(0, "127.0.0.1", given[2] as () => void);
    // Reported after listen has returned, as a real server does it; the listener has its error
    // handler on by then.
    queueMicrotask(() => this.emit("error", Object.assign(new Error("reserved"), { code: "EACCES" })));
    return this;
  });
  const reserved = await startEmbeddedDistServer("dist");
  expect(reserved.port).not.toBe(PAGE_PORT);
  await close(reserved.server);
});
