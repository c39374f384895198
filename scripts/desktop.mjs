/** `npm run desktop`: the desktop program on this machine, in Electron where its binary is installed. */
import { spawnSync } from "node:child_process";
import { createRequire } from "node:module";
import { installDependencies, run } from "./prepare.mjs";

installDependencies();
// While it is developed, the page comes from its own server.
if (!process.env.QUENVO_DEV_URL) run(process.execPath, ["scripts/build.mjs"], "The page could not be built.");

const electron = electronPath();
if (electron) {
  const { bundleDesktop } = await import("./desktopBundle.mjs");
  await bundleDesktop();
}
const [program, ...args] = electron ? [electron, "."] : [process.execPath, "--import=tsx", "desktop/run-desktop.ts"];
process.exit(spawnSync(program, args, { stdio: "inherit" }).status ?? 0);

function electronPath() {
  try {
    return createRequire(import.meta.url)("electron");
  } catch {
    return undefined;
  }
}
