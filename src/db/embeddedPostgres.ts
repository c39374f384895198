/**
 * PostgreSQL inside this process. When a disk is full and the database's log can't grow, it panics: a server of its
 * own would end there and be started anew. The embedded engine instead keeps the whole process busy for ever with the
 * next statement. So it gets none, and its folder is opened afresh, as after a power cut, once there is room again.
 */
import { PGlite, types } from "@electric-sql/pglite";
import { DurableFolder, durableStart } from "./durableFolder.ts";
import { DatabaseUnreachable } from "./failures.ts";

/** Starting takes about a second in which nobody else is served. */
const betweenStartsMs = 15_000;

export class EmbeddedPostgres implements Pick<PGlite, "query" | "transaction" | "close"> {
  private engine?: Promise<PGlite>;
  private failedAt = Number.NEGATIVE_INFINITY;

  constructor(private readonly path: string) {}

  /** Throws the engine's own error when the folder cannot be opened. */
  start(): Promise<PGlite> {
    if (this.engine) return this.engine;
    const forget = () => {
      this.engine = undefined;
    };
    this.engine = startEngine(this.path, forget);
    this.engine.catch(forget);
    return this.engine;
  }

  query: PGlite["query"] = async (...statement) => (await this.running()).query(...statement);
  transaction: PGlite["transaction"] = async (work) => (await this.running()).transaction(work);
  close = async () => (await this.engine)?.close();

  private async running(): Promise<PGlite> {
    if (!this.engine && performance.now() - this.failedAt < betweenStartsMs) throw new DatabaseUnreachable(stopped);
    try {
      return await this.start();
    } catch (cause) {
      this.failedAt = performance.now();
      throw new DatabaseUnreachable(stopped, { cause });
    }
  }
}

const stopped = "The embedded database has stopped and cannot start again yet.";

async function startEngine(path: string, onPanic: () => void): Promise<PGlite> {
  const files = new DurableFolder(path);
  // Left open, they would add up with every start that fails.
  const closeFiles = () => files.closeFs().catch(() => undefined);
  try {
    const engine = await PGlite.create({
      fs: files,
      startParams: durableStart,
      parsers: { [types.NUMERIC]: Number, [types.INT8]: Number },
    });
    const send = engine.execProtocolStream.bind(engine);
    let hasPanicked = false;
    engine.execProtocolStream = async (...message) => {
      if (hasPanicked) throw new DatabaseUnreachable(stopped);
      try {
        return await send(...message);
      } catch (error) {
        if ((error as { severity?: string }).severity === "PANIC") {
          hasPanicked = true;
          console.error("[Tolvenu DB] The embedded database stopped:", (error as Error).message);
          onPanic();
          await closeFiles();
        }
        throw error;
      }
    };
    return engine;
  } catch (error) {
    await closeFiles();
    throw error;
  }
}
