/** The server: one HTTP service for many shops, their accounts in PostgreSQL, the page's files beside it. */
import { createServer, type Server } from "node:http";
import type { AddressInfo } from "node:net";
import express from "express";
import { disconnectDatabase, openDatabase } from "./src/db/client.ts";
import { type Duty, duties, type Stop } from "./src/server/duties.ts";
import { mountChain } from "./src/server/http/chain.ts";
import { lastErrorHandler } from "./src/server/http/failures.ts";
import { mountPage } from "./src/server/http/page.ts";
import { mountRoutes, onlyFor } from "./src/server/http/serve.ts";
import { keepFilesIn } from "./src/server/jsonFiles.ts";
import { mountDownloads } from "./src/server/platform/downloads.ts";
import { routes } from "./src/server/routes/index.ts";
import { takeFilesIn } from "./src/server/takeFilesIn.ts";

export interface ServerOptions {
  /** 0 takes any free port. */
  port?: number;
  host?: string;
  /** `postgres://…`, `pglite:<folder>`, or "" for none; the environment's `DATABASE_URL` unless given. */
  databaseUrl?: string;
  dataFolder?: string;
  pageFolder?: string;
  /** Reconnecting WhatsApp, the nightly closing and the like; tests start without them. */
  withDuties?: boolean;
}

export interface RunningServer {
  port: number;
  /** Such as `http://localhost:3000`. */
  url: string;
  /** Takes no new requests, finishes those it has, ends its duties and closes the database. */
  stop(): Promise<void>;
}

export async function startServer(options: ServerOptions = {}): Promise<RunningServer> {
  const { port = 3000, host = "0.0.0.0", dataFolder = ".data", pageFolder = "dist", withDuties = true } = options;
  keepFilesIn(dataFolder);
  await openDatabase(options.databaseUrl);
  try {
    await takeFilesIn();
    const app = express();
    mountChain(app);
    mountRoutes(app, routes);
    // Whoever has no business in the console does not learn either which addresses it has.
    app.use("/api/admin", onlyFor("platform"));
    mountDownloads(app);
    mountPage(app, pageFolder);
    app.use(lastErrorHandler);

    // Tills ask every five seconds; a connection that closes after five is made anew, or breaks under a request.
    const server = createServer({ requestTimeout: 15 * 60_000, keepAliveTimeout: 65_000 }, app);
    await listen(server, port, host);
    const begun = withDuties ? duties.map(begin) : [];
    const stop = async () => {
      await close(server);
      for (const end of begun) await end();
      await disconnectDatabase();
    };
    const taken = (server.address() as AddressInfo).port;
    return { port: taken, url: `http://localhost:${taken}`, stop: once(stop) };
  } catch (error) {
    await disconnectDatabase();
    throw error;
  }
}

function listen(server: Server, port: number, host: string): Promise<void> {
  return new Promise((resolve, reject) => {
    server.once("error", reject);
    server.listen(port, host, () => {
      server.off("error", reject);
      resolve();
    });
  });
}

/** How long a request under way may take to finish once the server is asked to stop. */
const drainMs = 10_000;

async function close(server: Server): Promise<void> {
  const closed = new Promise<void>((resolve) => server.close(() => resolve()));
  // Browsers keep their connections open; each is closed as soon as its last answer is out.
  const idle = setInterval(() => server.closeIdleConnections(), 50);
  const late = setTimeout(() => server.closeAllConnections(), drainMs);
  await closed;
  clearInterval(idle);
  clearTimeout(late);
}

/** Starts a duty and answers the way to end it; its failures are logged and stop nothing else. */
function begin({ name, start }: Duty): Stop {
  const complain = (error: unknown) => console.error(`[Server] ${name} failed:`, error);
  const begun = Promise.resolve().then(start).catch(complain);
  return () => begun.then((end) => end?.()).catch(complain);
}

function once<T>(run: () => Promise<T>): () => Promise<T> {
  let running: Promise<T> | undefined;
  return () => {
    running ??= run();
    return running;
  };
}
