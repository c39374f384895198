/**
 * Two processes writing the same files would destroy them, so a folder belongs to one at a time. Whoever uses it
 * listens on a socket beside it. The system ends that with the process, however the process ended, so a folder is never
 * left locked; and containers that share a disk see each other's sockets, though not each other's processes.
 */
import { createHash, randomBytes } from "node:crypto";
import { mkdirSync, readdirSync, unlink } from "node:fs";
import { connect, createServer, type Server } from "node:net";
import { tmpdir } from "node:os";
import { basename, dirname, join } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { DatabaseAddressError } from "./connection.ts";

/** Answers how to give it back. Between two tries lie 150 ms on average. */
export async function lockFolder(path: string, file = `${path}.lock`, tries = 5): Promise<() => void> {
  mkdirSync(dirname(file), { recursive: true });
  for (let triesLeft = tries; ; triesLeft--) {
    const { server, others } = await show(file);
    if (others.length === 0) return () => server?.close();
    server?.close();
    if (triesLeft === 0) {
      throw new DatabaseAddressError(`The folder ${path} is in use by ${others[0]}. Stop it first.`);
    }
    if (triesLeft === tries - 5) console.log(`Waiting for ${others[0]}, which still uses the folder ${path} …`);
    // Of two that start at the same moment each gives way to the other; one of them is back first.
    await pause(Math.random() * 300);
  }
}

/** Shows that this process wants the folder, and only then looks who else does: so no two can miss each other. */
async function show(file: string): Promise<{ server?: Server; others: string[] }> {
  const hashed = createHash("sha256").update(file).digest("hex").slice(0, 16);
  if (process.platform === "win32") {
    // Windows gives the name of a pipe to one process at a time.
    const { server, code } = await listen(`\\\\.\\pipe\\${hashed}`);
    return { server, others: code === "EADDRINUSE" ? ["another running server"] : [] };
  }
  const own = `-${process.pid}-${randomBytes(4).toString("hex")}`;
  // Some disks hold no sockets, such as memory cards and Windows shares, and a socket's path must be short.
  for (const start of [file, join(tmpdir(), hashed)]) {
    if (Buffer.byteLength(start + own) >= 104) continue;
    const { server } = await listen(start + own);
    if (server) return { server, others: await othersAt(start, start + own) };
  }
  return { others: [] };
}

async function othersAt(start: string, own: string): Promise<string[]> {
  const others: string[] = [];
  for (const name of readdirSync(dirname(start))) {
    const socket = join(dirname(start), name);
    if (!name.startsWith(basename(start)) || socket === own) continue;
    if (await isAnswered(socket)) others.push(`another running server (process ${name.split("-").at(-2)})`);
  }
  return others;
}

function listen(socket: string): Promise<{ server?: Server; code?: string }> {
  return new Promise((resolve) => {
    const server = createServer((caller) => caller.destroy()).unref();
    server.once("error", ({ code }: NodeJS.ErrnoException) => resolve({ code }));
    server.listen(socket, () => resolve({ server }));
  });
}

function isAnswered(socket: string): Promise<boolean> {
  return new Promise((resolve) => {
    const call = connect(socket, () => {
      call.destroy();
      resolve(true);
    });
    call.once("error", ({ code }: NodeJS.ErrnoException) => {
      // Its server was killed or lost power. Another user's can't be removed, and does no harm.
      if (code === "ECONNREFUSED") unlink(socket, () => resolve(false));
      else resolve(false);
    });
  });
}
