/** Two processes writing the same files would destroy them, so a folder belongs to one at a time. */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { DatabaseAddressError } from "./connection.ts";

/** Answers how to give it back. It also falls to the next one when its process is gone. */
export function lockFolder(path: string, file = `${path}.lock`): () => void {
  mkdirSync(dirname(file), { recursive: true });
  for (;;) {
    try {
      writeFileSync(file, `${process.pid} ${birthOf(process.pid)}`, { flag: "wx" });
      return () => rmSync(file, { force: true });
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== "EEXIST") {
        throw new DatabaseAddressError(`The folder ${dirname(file)} cannot be written: ${(error as Error).message}`);
      }
    }
    const [owner, birth] = readFileSync(file, "utf8").split(" ");
    if (isRunning(Number(owner)) && (!birth || birth === birthOf(Number(owner)))) {
      throw new DatabaseAddressError(
        `The folder ${path} is in use by another running server (process ${owner}). Stop it first. ` +
          `If that process is something else, delete the file ${file}.`,
      );
    }
    // Its server was killed or lost power, and its number may be another program's by now.
    rmSync(file, { force: true });
  }
}

/** When a process began, as far as this machine tells: numbers are given out again, in a container at every start. */
function birthOf(pid: number): string {
  try {
    const afterName = readFileSync(`/proc/${pid}/stat`, "utf8").split(") ").at(-1)!;
    return `${readFileSync("/proc/sys/kernel/random/boot_id", "utf8").trim()}/${afterName.split(" ")[19]}`;
  } catch {
    return "";
  }
}

function isRunning(pid: number): boolean {
  if (!pid) return false;
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === "EPERM";
  }
}
