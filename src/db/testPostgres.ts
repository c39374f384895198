/** For tests: a PostgreSQL server of their own, on a free port and in a folder that goes away with it. */
import { execFileSync, spawn } from "node:child_process";
import { randomInt } from "node:crypto";
import { once } from "node:events";
import { chownSync, existsSync, mkdtempSync, readdirSync, rmSync } from "node:fs";
import { createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";

export async function startPostgres({ isDurable = false } = {}): Promise<{ url: string; stop(): Promise<void> }> {
  const programs = findPrograms();
  const folder = mkdtempSync(join(tmpdir(), "postgres-"));
  // PostgreSQL refuses to run as root.
  const owner = process.getuid?.() === 0 ? { uid: idOf("-u"), gid: idOf("-g") } : {};
  if (owner.uid !== undefined) chownSync(folder, owner.uid, owner.gid);
  const options = { ...owner, cwd: folder, stdio: "ignore" } as const;

  const data = join(folder, "data");
  execFileSync(join(programs, "initdb"), ["-D", data, "-U", "shop", "-A", "trust", "-E", "UTF8", "-N"], options);
  // Asked for at the last moment: others look for free ports, too.
  const port = await freePort();
  const settings = ["listen_addresses=127.0.0.1", "unix_socket_directories=", `fsync=${isDurable ? "on" : "off"}`];
  const server = spawn(
    join(programs, "postgres"),
    ["-D", data, "-p", String(port), ...settings.flatMap((setting) => ["-c", setting])],
    options,
  );
  return {
    url: `postgres://shop@127.0.0.1:${port}/postgres`,
    stop: async () => {
      if (server.exitCode === null && server.signalCode === null) {
        server.kill("SIGINT");
        await once(server, "exit");
      }
      rmSync(folder, { recursive: true, force: true });
    },
  };
}

/** Debian keeps them outside the search path, one folder for each version. */
function findPrograms(): string {
  const versions = "/usr/lib/postgresql";
  const newest = existsSync(versions) && readdirSync(versions).sort((a, b) => Number(b) - Number(a))[0];
  if (newest) return join(versions, newest, "bin");
  const folder = process.env.PATH?.split(":").find((path) => existsSync(join(path, "initdb")));
  if (!folder) throw new Error("PostgreSQL is missing. Install it: apt-get install postgresql");
  return folder;
}

const idOf = (which: "-u" | "-g") => Number(execFileSync("id", [which, "postgres"], { encoding: "utf8" }));

/** Below those that a machine gives to its own calls: until somebody listens at it, each of them could take it. */
export async function freePort(): Promise<number> {
  const port = randomInt(20_000, 30_000);
  const probe = createServer().listen(port, "127.0.0.1");
  try {
    await once(probe, "listening");
  } catch {
    return freePort();
  }
  probe.close();
  await once(probe, "close");
  return port;
}
