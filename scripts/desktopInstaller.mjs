/**
 * `npm run desktop:installer`: the Windows installer, its block map and `latest.yml` in `release/`.
 * Upload them in this order and publish the release last: a counter that hears of a version must find it.
 */
import { existsSync } from "node:fs";
import { build, Platform } from "electron-builder";
import { bundleDesktop } from "./desktopBundle.mjs";
import { installDependencies, run } from "./prepare.mjs";

installDependencies();
if (existsSync(".env")) process.loadEnvFile();
const { VITE_PRODUCTION_API_ORIGIN: origin, UPDATE_FEED_BASE_URL: feed = `${origin}/downloads` } = process.env;
if (!origin) {
  console.error("Set VITE_PRODUCTION_API_ORIGIN: the installed program must know its server.");
  process.exit(1);
}
process.env.UPDATE_FEED_BASE_URL = feed;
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
