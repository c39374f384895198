/** A server started by hand: reads its settings, says where it is to be found, and stops cleanly when asked to. */
import { accessSync, constants, mkdirSync } from "node:fs";
import { resolve } from "node:path";
import { parseArgs } from "node:util";
import { startServer } from "../server.ts";
import { disconnectDatabase, openDatabase } from "../src/db/client.ts";
import { DatabaseAddressError } from "../src/db/connection.ts";
import { diskFull, isDatabaseError, isOutOfRoom, reportOf } from "../src/db/failures.ts";
import { lockFolder } from "../src/db/folderLock.ts";
import { bringShopsAlong, refuseLeftShops } from "../src/db/moveShops.ts";
import { loadSecrets, readSettings } from "../src/server/environment.ts";
import { localAddresses } from "../src/server/http/localAddresses.ts";
import { settings } from "../src/server/settings.ts";

process.env.NODE_ENV ??= "production";
const values = readOptions();
const port = Number(values.port);
const dataFolder = ".data";
const ownDatabase = `${dataFolder}/postgres`;
const longestStopMs = 20_000;

// A log that nobody reads any more, or a disk that is full, must not close every counter.
for (const output of [process.stdout, process.stderr]) output.on("error", () => undefined);

// Who closes the terminal stops the server, unless its output goes elsewhere: Node undoes what `nohup` has set.
const stopSignals: NodeJS.Signals[] = ["SIGINT", "SIGTERM"];
if (process.stdout.isTTY) stopSignals.push("SIGHUP");
else process.on("SIGHUP", () => undefined);

try {
  // Better no server than one that cannot keep what the shops give it.
  mkdirSync(dataFolder, { recursive: true, mode: 0o700 });
  accessSync(dataFolder, constants.W_OK);
  readSettings();
  // A newcomer's shop is still there tomorrow; an empty DATABASE_URL keeps everything in memory.
  process.env.DATABASE_URL = process.env.DATABASE_URL?.trim() ?? `pglite:${ownDatabase}`;
  // Two servers with the same shops would overwrite each other's files. Where a database server has the shops, each needs
  // the folder only while it starts: it may find books there from before, or draw the secrets that all of them share.
  const hasShopsElsewhere = /^postgres(ql)?:/.test(process.env.DATABASE_URL);
  const unlock = await lockFolder(resolve(dataFolder), resolve(dataFolder, "server.lock"), hasShopsElsewhere ? 400 : 5);
  process.on("exit", unlock);
  await loadSecrets(dataFolder);
  // Its own folder may be named in another way, such as by its whole path.
  const isElsewhere = resolve(process.env.DATABASE_URL.replace(/^pglite:/, "")) !== resolve(ownDatabase);
  if (!isElsewhere) refuseLeftShops(ownDatabase);
  await openDatabase(undefined, { inOwnThread: true });
  if (isElsewhere) await bringShopsAlong(ownDatabase, process.env.DATABASE_URL, values["move-shops"]);
  const server = await startServer({ port });
  // From here on the server alone keeps it open.
  await disconnectDatabase();
  if (hasShopsElsewhere) unlock();
  if (!values["behind-page"]) sayWhere(server.url);
  const { host, user, password } = settings.smtp;
  if (host && !(user && password)) {
    console.warn("No mail goes through SMTP_HOST: it needs SMTP_USER and SMTP_PASS, too.");
  }
  const { webOrigin } = settings;
  if (webOrigin && !(URL.canParse(webOrigin) && new URL(webOrigin).origin === webOrigin)) {
    console.warn(
      `No other web address may call this server: WEB_ORIGIN is "${webOrigin}", not one such as https://app.example.in.`,
    );
  }

  let askedAt = 0;
  for (const signal of stopSignals) {
    process.on(signal, async () => {
      // Whoever asks again does not want to wait; npm passes each Ctrl+C on at once, which is no second asking.
      if (askedAt && performance.now() - askedAt > 1000) process.exit(1);
      if (askedAt) return;
      askedAt = performance.now();
      console.log("Stopping: finishing what has begun.");
      // A database that no longer answers would hold the process for ever.
      setTimeout(() => process.exit(1), longestStopMs);
      await server.stop();
      process.exit(0);
    });
  }
  // One forgotten promise of a background duty must not close every counter.
  process.on("unhandledRejection", (error) => console.error("[Server] A background step failed:", error));
} catch (error) {
  console.error(`\n${reason(error)}`);
  process.exit(1);
}

function readOptions() {
  try {
    return parseArgs({
      options: {
        port: { type: "string", default: "3000" },
        "behind-page": { type: "boolean", default: false },
        "move-shops": { type: "boolean", default: false },
      },
    }).values;
  } catch (error) {
    console.error(`\n${(error as Error).message}\nChoose another port with: npm start -- --port 8080`);
    process.exit(1);
  }
}

function reason(error: unknown): string {
  if (error instanceof DatabaseAddressError) return error.message;
  if (isDatabaseError(error)) {
    const why = isOutOfRoom(error) ? "its disk is full" : reportOf(error).message;
    return `The database reports: ${why}.\nWhat was begun is undone. Start again once that is put right.`;
  }
  const { code, message, stack, path } = error as NodeJS.ErrnoException;
  if (path) return `The server keeps the shops' files in ${resolve(dataFolder)} and cannot use it: ${message}`;
  if (code === "ENOSPC") return diskFull;
  if (code === "EADDRINUSE") {
    return `Port ${port} is in use by another program. Choose another one: npm start -- --port ${port + 100}`;
  }
  if (code === "EACCES") return `This user may not use port ${port}. Choose another one: npm start -- --port 3000`;
  if (code === "ERR_SOCKET_BAD_PORT") return `${values.port} is no port: choose a number from 1 to 65535.`;
  return stack ?? message;
}

function sayWhere(url: string): void {
  console.log(`\nOpen ${url} in a browser.`);
  const addresses = localAddresses();
  for (const address of addresses) console.log(`Phones and tills in the same network: http://${address}:${port}`);
  if (addresses.length > 0) {
    console.log("Browsers open that page only while this server runs; an https address opens without it, too.");
  }
}
