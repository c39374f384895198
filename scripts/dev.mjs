/** `npm run dev`: the page with live reload on port 3000, the server behind it restarted at every change. */
import { spawn } from "node:child_process";
import { installDependencies } from "./prepare.mjs";

installDependencies();
const serverPort = 3001;
const serve = ["watch", "scripts/serve.ts", "--port", String(serverPort), "--behind-page"];
const server = spawn("node_modules/.bin/tsx", serve, {
  stdio: "inherit",
  env: { ...process.env, NODE_ENV: process.env.NODE_ENV ?? "development" },
});
process.on("exit", () => server.kill());

const { createServer } = await import("vite");
const behind = `http://127.0.0.1:${serverPort}`;
const served = ["/api", "/downloads", "/robots.txt", "/sitemap.xml", "/manifest.json", "/site.webmanifest"];
const page = await createServer({
  server: { port: 3000, host: true, proxy: Object.fromEntries(served.map((path) => [path, behind])) },
});
await page.listen();
page.printUrls();
