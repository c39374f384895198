/** `npm run desktop:dev`: the page with live reload, and the desktop program around it. */
import { type ChildProcess, spawn } from "node:child_process";
import { get } from "node:http";
import { setTimeout as pause } from "node:timers/promises";

const address = "http://127.0.0.1:3000/";
const pauseMs = 600;
const limitMs = 45_000;

const start = (script: string, env = process.env): ChildProcess =>
  spawn(process.execPath, [script], { stdio: "inherit", env });

const page = start("scripts/dev.mjs");
const stopPage = () => page.killed || page.kill();
for (const signal of ["SIGINT", "SIGTERM"]) process.on(signal, stopPage);

try {
  await answering(address);
  const program = start("scripts/desktop.mjs", { ...process.env, QUENVO_DEV_URL: address });
  program.on("exit", (code) => {
    stopPage();
    process.exit(code ?? 0);
  });
} catch (error) {
  console.error(`[desktop:dev] Startup failed: ${(error as Error).message}`);
  stopPage();
  process.exit(1);
}

/** Any answer counts, also one that says that something is wrong: it will be seen in the window. */
async function answering(url: string): Promise<void> {
  const began = Date.now();
  while (!(await probe(url))) {
    if (Date.now() - began > limitMs) throw new Error(`Timed out waiting for ${url}`);
    await pause(pauseMs);
  }
}

function probe(url: string): Promise<boolean> {
  return new Promise((resolve) => {
    const request = get(url, { timeout: 10_000 }, (response) => {
      response.resume();
      resolve(true);
    });
    request.on("timeout", () => request.destroy());
    request.on("error", () => resolve(false));
  });
}
