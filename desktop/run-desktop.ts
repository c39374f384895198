/** The program in a window of the installed Chromium, for machines without Electron. */
import { chromiumHost } from "./hosts/chromium.ts";
import { startDesktop } from "./program.ts";

const host = chromiumHost({ onEnd: () => process.exit() });
for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, () => host.quit());
await startDesktop(host);
