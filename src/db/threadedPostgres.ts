/**
 * The embedded database in a thread of its own, asked as if it ran here: a statement that takes a second keeps no other
 * shop's request waiting that needs no database, nor the reading and writing of all others.
 */
import { Worker } from "node:worker_threads";
import { type PGlite, type QueryOptions, type Results, type Transaction, types } from "@electric-sql/pglite";
import type { Answer, Failure, Question } from "./databaseThread.ts";
import { DatabaseUnreachable } from "./failures.ts";
import { parseInPieces } from "./longJson.ts";
import { asBytes, bytesIn, isLongText, jsonIn } from "./longText.ts";
import { letOthersIn } from "./longWork.ts";

/** The built server has the thread's program beside it. From its sources a thread runs it only with a loader of its own. */
function beginThread(path: string): Worker {
  if (import.meta.url.endsWith(".js")) {
    return new Worker(new URL("./databaseThread.js", import.meta.url), { workerData: path });
  }
  const source = JSON.stringify(new URL("./databaseThread.ts", import.meta.url).href);
  const load = `import("tsx/esm/api").then(({ register }) => { register(); return import(${source}); })`;
  return new Worker(load, { eval: true, workerData: path });
}

interface Waiting {
  resolve(result: unknown): void;
  reject(error: Error): void;
}

export class ThreadedPostgres implements Pick<PGlite, "query" | "transaction" | "close"> {
  private thread?: Worker;
  private readonly waiting = new Map<number, Waiting>();
  private lastId = 0;
  private lastTransaction = 0;
  private isClosed = false;

  constructor(private readonly path: string) {}

  /** Throws the engine's own error when the folder cannot be opened. */
  start = (): Promise<void> => this.ask("start");

  query: PGlite["query"] = (text, values, options) => this.queryIn(undefined, text, values, options);

  transaction: PGlite["transaction"] = async (work) => {
    const transaction = ++this.lastTransaction;
    await this.ask("begin", { transaction });
    const query: PGlite["query"] = (text, values, options) => this.queryIn(transaction, text, values, options);
    let result: Awaited<ReturnType<typeof work>>;
    try {
      result = await work({ query } as Transaction);
    } catch (error) {
      await this.ask("rollback", { transaction });
      throw error;
    }
    await this.ask("commit", { transaction });
    return result;
  };

  async close(): Promise<void> {
    if (this.isClosed) return;
    const closed = this.ask("close");
    this.isClosed = true;
    await closed.finally(() => this.thread?.terminate());
  }

  private async queryIn<Row>(
    transaction: number | undefined,
    text: string,
    values?: unknown[],
    { rowMode, parsers = {} }: QueryOptions = {},
  ): Promise<Results<Row>> {
    if (values?.some(isLongText)) await letOthersIn();
    // Whoever brings a parser wants the text itself. JSON crosses as text, too, which is read faster than it is copied.
    const readAsText = [...Object.keys(parsers).map(Number), types.JSON, types.JSONB];
    const results = await this.ask<Results<Row>>("query", {
      transaction,
      statement: { text, values: values?.map(asBytes), rowMode, readAsText },
    });
    // Such a list has taken its time already, and whoever asked begins with all of it.
    if (results.rows.length > 1_000) await letOthersIn();
    return withJsonRead(results);
  }

  private ask<Result>(act: Question["act"], more: Omit<Question, "id" | "act"> = {}): Promise<Result> {
    const id = ++this.lastId;
    return new Promise<unknown>((resolve, reject) => {
      // A new thread would open the folder again, which may be another server's by now.
      if (this.isClosed) throw new DatabaseUnreachable("The embedded database is closed.");
      this.thread ??= this.begin();
      const { thread } = this;
      thread.postMessage({ id, act, ...more } satisfies Question, bytesIn(more.statement?.values ?? []));
      // Only who waits for an answer keeps the process running.
      if (this.waiting.size === 0) thread.ref();
      this.waiting.set(id, { resolve, reject });
    }) as Promise<Result>;
  }

  private begin(): Worker {
    const thread = beginThread(this.path);
    thread.on("message", ({ id, result, failure }: Answer) => {
      const asker = this.waiting.get(id);
      this.waiting.delete(id);
      if (this.waiting.size === 0) thread.unref();
      if (failure) asker?.reject(errorFrom(failure));
      else asker?.resolve(result);
    });
    thread.on("error", (error) => console.error("[Tolvenu DB] The embedded database's thread broke:", error));
    // The next question begins it anew, as after a power cut.
    thread.on("exit", () => {
      this.thread = undefined;
      const left = [...this.waiting.values()];
      this.waiting.clear();
      for (const { reject } of left) reject(new DatabaseUnreachable("The embedded database has stopped."));
    });
    return thread;
  }
}

const errorFrom = ({ isUnreachable, message, fields }: Failure): Error =>
  isUnreachable ? new DatabaseUnreachable(message) : Object.assign(new Error(message), fields);

async function withJsonRead<Row>(results: Results<Row>): Promise<Results<Row>> {
  for (const [row, place] of jsonIn(results)) {
    const sent = row[place];
    if (typeof sent === "string") row[place] = JSON.parse(sent);
    else if (sent instanceof Uint8Array) row[place] = await parseInPieces(Buffer.from(sent.buffer));
  }
  return results;
}
