/** The built page: its files, and its first file for every address that the page itself knows how to show. */
import { existsSync, readdirSync } from "node:fs";
import { extname, join, resolve } from "node:path";
import express, { type Express, type RequestHandler } from "express";
import { SecurityHardeningEngine } from "../../utils/securityHardeningEngine.ts";
import { answerFailure } from "./failures.ts";
import { Refusal } from "./route.ts";

export function mountPage(app: Express, folder: string): void {
  const firstFile = resolve(folder, "index.html");
  app.use(preferPacked(folder));
  app.use(
    express.static(folder, {
      index: false,
      cacheControl: false,
      setHeaders: (response, path) => {
        response.setHeader("Cache-Control", path.includes(`${join(folder, "assets")}`) ? keepForever : askEveryTime);
        if (path.endsWith(".html")) response.setHeader("Content-Security-Policy", pagePolicy);
      },
    }),
  );
  app.use((request, response) => {
    const isPage = request.method === "GET" || request.method === "HEAD";
    // A page still open from before an update asks for scripts that are gone; HTML in their place would break it.
    if (!isPage || request.path.startsWith("/assets/") || !existsSync(firstFile)) {
      return answerFailure(new Refusal(404, "NOT_FOUND", "There is nothing at this address."), request, response);
    }
    response.set({ "Content-Security-Policy": pagePolicy, "Cache-Control": askEveryTime });
    response.sendFile(firstFile, { cacheControl: false, dotfiles: "allow" });
  });
}

/** A built file's name changes with its content. */
const keepForever = "public, max-age=31536000, immutable";
const askEveryTime = "no-cache";

/** Google's sign-in button brings a script, a style and a frame of its own; a PDF that was fetched is shown in one. */
const pagePolicy = Object.entries({
  "script-src": "https://accounts.google.com",
  "style-src": "https://accounts.google.com https://fonts.googleapis.com",
  "font-src": "https://fonts.gstatic.com",
}).reduce(
  (policy, [kind, origins]) => policy.replace(`${kind} 'self'`, `${kind} 'self' ${origins}`),
  `${SecurityHardeningEngine.getSecurityHeaders()["Content-Security-Policy"]} frame-src 'self' blob: https://accounts.google.com;`,
);

/** The build leaves a well-packed copy (`x.js.br`) beside each script, smaller than what could be packed on the way. */
function preferPacked(folder: string): RequestHandler {
  const assets = join(folder, "assets");
  const packed = new Set(existsSync(assets) ? readdirSync(assets).filter((name) => name.endsWith(".br")) : []);
  return (request, response, next) => {
    const name = /^\/assets\/([^/]+)$/.exec(request.path)?.[1];
    if (name && packed.has(`${name}.br`) && request.acceptsEncodings("br")) {
      request.url = `/assets/${name}.br`;
      response.type(extname(name)).set("Content-Encoding", "br").vary("Accept-Encoding");
    }
    next();
  };
}
