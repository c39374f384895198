/** Serves the built page to the program's own window, always under the same origin, to which the page's stores belong. */
import { createReadStream, statSync } from "node:fs";
import { createServer, type IncomingMessage, type Server, type ServerResponse } from "node:http";
import type { AddressInfo } from "node:net";
import { extname, join, normalize, sep } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { nowIso } from "../src/shared/clock.ts";
import { installerUrl } from "./settings.ts";
import { desktop } from "./state.ts";

export const PAGE_PORT = 47832;
const address = "127.0.0.1";
const retries = 2;
const retryPauseMs = 300;

export const MIME_TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "application/javascript; charset=utf-8",
  ".mjs": "application/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".jpeg": "image/jpeg",
  ".webp": "image/webp",
  ".ico": "image/x-icon",
  ".woff": "font/woff",
  ".woff2": "font/woff2",
  ".webmanifest": "application/manifest+json",
};

/** Answers the port actually taken: another one when somebody holds the usual port. */
export async function startEmbeddedDistServer(distDir: string): Promise<{ server: Server; port: number }> {
  const server = createServer((request, response) => answer(distDir, request, response));
  const port = await listen(server);
  // A fault of the listener after its start has nobody to hear it; the window shows what it can't load.
  server.on("error", () => undefined);
  return { server, port };
}

async function listen(server: Server): Promise<number> {
  for (let tries = 0; tries <= retries; tries++) {
    if (tries > 0) await pause(retryPauseMs);
    try {
      return await listenAt(server, PAGE_PORT);
    } catch (error) {
      // Windows reserves ranges of ports for itself, and refuses them with EACCES.
      if (!["EADDRINUSE", "EACCES"].includes((error as NodeJS.ErrnoException).code ?? "")) throw error;
    }
  }
  return listenAt(server, 0);
}

function listenAt(server: Server, port: number): Promise<number> {
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, address, () => {
      server.off("error", reject);
      resolve((server.address() as AddressInfo).port);
    });
  });
}

function answer(distDir: string, request: IncomingMessage, response: ServerResponse): void {
  const path = (request.url ?? "").split("?")[0] || "/";
  if (path === "/api/system/app-version") {
    response.setHeader("Content-Type", MIME_TYPES[".json"]!);
    response.end(JSON.stringify(versionAnswer()));
    return;
  }
  const file = fileFor(distDir, path);
  response.setHeader("Content-Type", MIME_TYPES[extname(file).toLowerCase()] ?? "application/octet-stream");
  createReadStream(file)
    .on("error", () => response.destroy())
    .pipe(response);
}

/** Addresses of the page's own screens are no files and get the page itself; nothing outside the folder is ever sent. */
function fileFor(distDir: string, path: string): string {
  const folder = normalize(distDir);
  const file = join(folder, normalize(path).replace(/^([\\/]*\.\.(?=[\\/]|$))+/, ""));
  return file.startsWith(folder + sep) && isFile(file) ? file : join(folder, "index.html");
}

function isFile(path: string): boolean {
  try {
    return statSync(path).isFile();
  } catch {
    return false;
  }
}

/** As the server's answer at the same address, for a page that asks its own origin. */
function versionAnswer() {
  const { version } = desktop().host;
  return {
    success: true,
    latestDesktopVersion: version,
    latestAndroidVersion: version,
    minSupportedVersion: "1.0.0",
    releaseDate: nowIso().slice(0, 10),
    releaseNotes:
      "Quenvo POS Desktop & Android release with zero-data-loss auto-backups, seamless in-app updater and persistent session recovery.",
    downloadUrl: installerUrl(),
    androidDownloadUrl: "/downloads/Quenvo-v1.0.1.apk",
    desktopDownloadUrl: installerUrl(),
  };
}
