/** The desktop program as Electron loads it: its own process, and the bridge that it puts before the page's scripts. */
import * as esbuild from "esbuild";

const settings = ["UPDATE_FEED_BASE_URL", "VITE_PRODUCTION_API_ORIGIN", "VITE_INSTALLER_URL"];

/** With `isFinal` the settings of this moment are written into the program, and nobody's environment changes them later. */
export async function bundleDesktop({ isFinal = false } = {}) {
  const define = Object.fromEntries(
    settings.map((name) => [`process.env.${name}`, JSON.stringify(process.env[name] ?? "")]),
  );
  await esbuild.build({
    entryPoints: { main: "desktop/main.ts", bridge: "desktop/hosts/electronBridge.ts" },
    outdir: "build/desktop",
    outExtension: { ".js": ".cjs" },
    bundle: true,
    platform: "node",
    target: "node22",
    format: "cjs",
    external: ["electron"],
    define: { "import.meta.env": "{}", ...(isFinal && define) },
    logLevel: "warning",
  });
}
