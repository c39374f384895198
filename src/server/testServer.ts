/** For tests: the whole server on a free port, with a database and files of its own that go away with it. */
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { startServer } from "../../server.ts";
import { SecurityHardeningEngine } from "../utils/securityHardeningEngine.ts";
import { forgetGuesses } from "./accounts/guessing.ts";

export interface Caller {
  token?: string;
  /** Sent as `x-tenant-id`. */
  shop?: string;
  headers?: Record<string, string>;
}
export interface Answer {
  status: number;
  // biome-ignore lint/suspicious/noExplicitAny: tests look into answers of every shape.
  body: any;
}
export interface TestServer {
  url: string;
  folder: string;
  /** `call("POST /api/auth/signup", { shopName: … }, { token })`; a text is sent as it is. */
  call(methodAndPath: string, body?: unknown, caller?: Caller): Promise<Answer>;
  stop(): Promise<void>;
}

/** `database`: one of its own, none, or the address of a server. */
export async function startTestServer({ database = true }: { database?: boolean | string } = {}): Promise<TestServer> {
  const folder = mkdtempSync(join(tmpdir(), "quenvo-test-"));
  const { url, stop } = await startServer({
    port: 0,
    host: "127.0.0.1",
    databaseUrl: database === true ? `pglite:${join(folder, "postgres")}` : database || "",
    dataFolder: join(folder, "data"),
    withDuties: false,
  });
  return {
    url,
    folder,
    async call(methodAndPath, body, { token, shop, headers } = {}) {
      // A test is one caller with many requests; the limit on them has its own test.
      SecurityHardeningEngine.clearRateLimits();
      const [method, path] = methodAndPath.split(" ");
      const answer = await fetch(url + path, {
        method,
        headers: {
          "Content-Type": "application/json",
          ...(token && { Authorization: `Bearer ${token}` }),
          ...(shop && { "x-tenant-id": shop }),
          ...headers,
        },
        body: method === "GET" ? undefined : typeof body === "string" ? body : JSON.stringify(body ?? {}),
      });
      const text = await answer.text();
      return { status: answer.status, body: text.startsWith("{") ? JSON.parse(text) : text };
    },
    async stop() {
      await stop();
      await forgetGuesses();
      rmSync(folder, { recursive: true, force: true });
    },
  };
}
