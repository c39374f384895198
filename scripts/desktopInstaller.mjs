/**
 * `npm run desktop:installer`: the Windows installer, its block map and `latest.yml` in `release/`.
 * Upload them in this order and publish the release last: a counter that hears of a version must find it.
 */
import { existsSync } from "node:fs";
import { installDependencies, run } from "./prepare.mjs";

installDependencies();
const { build, Platform } = await import("electron-builder");
const { bundleDesktop } = await import("./desktopBundle.mjs");
if (existsSync(".env")) process.loadEnvFile();
// With a slash at its end each counter would ask "//downloads", where no release is, and never hear of an update.
const addressIn = (name) => process.env[name]?.trim().replace(/\/+$/, "");
const origin = addressIn("VITE_PRODUCTION_API_ORIGIN");
const feed = addressIn("UPDATE_FEED_BASE_URL") || `${origin}/downloads`;
if (!origin) {
  console.error("Set VITE_PRODUCTION_API_ORIGIN: the installed program must know its server.");
  process.exit(1);
}
Object.assign(process.env, { VITE_PRODUCTION_API_ORIGIN: origin, UPDATE_FEED_BASE_URL: feed });
run(process.execPath, ["scripts/build.mjs"], "The page could not be built.");
await bundleDesktop({ isFinal: true });

await build({
  targets: Platform.WINDOWS.createTarget("nsis"),
  publish: "never",
  config: {
    appId: "com.vornaxa.quenvo",
    productName: "Quenvo Rezu",
    directories: { output: "release" },
    npmRebuild: false,
    // Everything is bundled; the server's packages have no place on a counter.
    files: ["dist", "!dist/assets/*.br", "build/desktop", "desktop/drivers", "package.json", "!node_modules"],
    win: { icon: "public/pwa-512x512.png" },
    nsis: { artifactName: "Quenvo-Rezu-Setup.exe" },
    publish: { provider: "generic", url: feed },
  },
});
