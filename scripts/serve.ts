/** A server started by hand: reads its settings, says where it is to be found, and stops cleanly when asked to. */
import { networkInterfaces } from "node:os";
import { parseArgs } from "node:util";
import { startServer } from "../server.ts";
import { DatabaseAddressError } from "../src/db/connection.ts";
import { loadEnvironment } from "../src/server/environment.ts";

const { values } = parseArgs({
  options: { port: { type: "string", default: "3000" }, "behind-page": { type: "boolean", default: false } },
});
const port = Number(values.port);

try {
  await loadEnvironment(".data");
  // A newcomer's shop is still there tomorrow; an empty DATABASE_URL keeps everything in memory.
  process.env.DATABASE_URL ??= "pglite:.data/postgres";
  const server = await startServer({ port });
  if (!values["behind-page"]) sayWhere(server.url);

  for (const signal of ["SIGINT", "SIGTERM", "SIGHUP"] as const) {
    process.on(signal, async () => {
      console.log("Stopping: finishing what has begun.");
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

function reason(error: unknown): string {
  if (error instanceof DatabaseAddressError) return error.message;
  const { code, message, stack } = error as NodeJS.ErrnoException;
  if (code === "EADDRINUSE") {
    return `Port ${port} is in use by another program. Choose another one: npm start -- --port ${port + 100}`;
  }
  if (code === "EACCES") return `This user may not use port ${port}. Choose another one: npm start -- --port 3000`;
  if (code === "ERR_SOCKET_BAD_PORT") return `${values.port} is no port: choose a number from 1 to 65535.`;
  return stack ?? message;
}

function sayWhere(url: string): void {
  console.log(`\nOpen ${url} in a browser.`);
  for (const { family, internal, address } of Object.values(networkInterfaces()).flatMap((list) => list ?? [])) {
    if (family === "IPv4" && !internal) console.log(`Phones and tills in the same network: http://${address}:${port}`);
  }
}
