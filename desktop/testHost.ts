/** A machine for tests: its own folders, a window that notes what the page would hear, Windows' answers as given. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import type { Command, CommandResult, Host, HostWindow } from "./host.ts";
import { beginWith } from "./state.ts";

export interface TestMachine {
  host: Host;
  /** What the page heard, in order. */
  heard: { event: string; payload: Record<string, unknown> }[];
  /**
   * Filled by the default run only; a test that passes its own run replaces the recording as well.
   */
  commands: Command[];
  started: { file: string; args: string[] }[];
  hasQuit(): boolean;
}

export const done = (output: string): CommandResult => ({ isDone: true, output, errorOutput: "" });
export const failed = (errorOutput = "", output = ""): CommandResult => ({
  isDone: false,
  output,
  errorOutput,
  error: "Command failed",
});

/**
 * Call it inside a running test, since the clean-up is registered with onTestFinished. Fields in
 * own replace the defaults below, while answer is taken out first and decides what each command
 * returns; without it, every command succeeds with empty output.
 */
export function testMachine(own: Partial<Host> & { answer?(command: Command): CommandResult } = {}): TestMachine {
  const folder = mkdtempSync(join(tmpdir(), "desktop-"));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  const machine = { heard: [], commands: [], started: [] } as Pick<TestMachine, "heard" | "commands" | "started">;
  let hasQuit = false;
  const { answer = () => done(""), ...given } = own;
  // The cast hides that this is only part of a Host. Code under test that calls a method neither
  // listed here nor given in own fails with a TypeError.
  const host = {
    platform: "win32",
    version: "1.0.5",
    isInstalled: false,
    applicationFolder: join(import.meta.dirname, ".."),
    appDataFolder: folder,
    tempFolder: folder,
    executable: "C:\\Programs\\Quenvo Rezu\\Quenvo.exe",
    printQueues: async () => [],
    run: async (command: Command) => {
      machine.commands.push(command);
      return answer(command);
    },
    startDetached: async (file: string, args: string[]) => {
      machine.started.push({ file, args });
    },
    // Rejects by default, so a test that needs an updater has to give its own loadUpdater.
    loadUpdater: async () => {
      throw new Error("There is none.");
    },
    quit: () => {
      hasQuit = true;
    },
    ...given,
  } as unknown as Host;
  const window = {
    isOpen: () => true,
    tell: (event: string, payload: Record<string, unknown>) => machine.heard.push({ event, payload }),
  } as unknown as HostWindow;
  // Replaces the state that desktop() returns for the whole module, so nothing is left from an
  // earlier machine, and a second one in the same test takes over from the first.
  beginWith(host).mainWindow = window;
  // The spread copies references, so the arrays returned are the ones still being filled. A copied
  // boolean would stay false, hence hasQuit is a function that reads the variable when asked.
  return { host, ...machine, hasQuit: () => hasQuit };
}
