/** What Node does alike on every platform: programs of the system, and devices that look like files. */
import { execFile, spawn } from "node:child_process";
import { open } from "node:fs/promises";
import { PrintFailure } from "../../src/utils/printing/transports/failure.ts";
import type { Command, CommandResult, Host } from "../host.ts";

export const machine: Pick<Host, "run" | "startDetached" | "writeToDevice"> = {
  run: ({ program, args, timeoutMs, values, folder }: Command) =>
    new Promise<CommandResult>((resolve) => {
      const options = {
        timeout: timeoutMs,
        cwd: folder,
        env: { ...process.env, ...values },
        windowsHide: true,
        maxBuffer: 16 * 1024 * 1024,
      };
      execFile(program, args, options, (error, output, errorOutput) =>
        resolve({ isDone: !error, isTimedOut: error?.killed, output, errorOutput, error: error?.message }),
      );
    }),

  startDetached: (file, args) =>
    new Promise<void>((resolve, reject) => {
      // The installer takes the rest of the line after "/D=" as its folder, blanks included and without quotation marks.
      const child = spawn(file, args, {
        argv0: process.platform === "win32" ? `"${file}"` : file,
        windowsVerbatimArguments: true,
        detached: true,
        stdio: "ignore",
      });
      child.once("error", reject);
      child.once("spawn", () => {
        child.unref();
        resolve();
      });
    }),

  writeToDevice: async (path, bytes) => {
    // A device can't be created, only opened.
    const device = await open(path, "r+");
    let sent = 0;
    try {
      // In small pieces, or nobody could say whether a device that breaks off has taken any.
      while (sent < bytes.length)
        sent += (await device.write(bytes, sent, Math.min(64, bytes.length - sent))).bytesWritten;
    } catch (error) {
      throw sent > 0 ? new PrintFailure((error as Error).message, "part") : error;
    } finally {
      await device.close().catch(() => undefined);
    }
  },
};
