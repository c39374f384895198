import { fsyncSync } from "node:fs";
import { PGlite } from "@electric-sql/pglite";
import { NodeFS } from "@electric-sql/pglite/nodefs";

/**
 * The database's files as PostgreSQL expects them: what it has flushed survives a power cut. Left alone, the
 * embedded engine never flushes, and the last half minute of a shop's books would only be in memory.
 */
export class DurableFolder extends NodeFS {
  override async init(...args: Parameters<NodeFS["init"]>): ReturnType<NodeFS["init"]> {
    const { emscriptenOpts } = await super.init(...args);
    const flushFiles = (engine: object) => {
      const { stream_ops: operations } = (engine as { NODEFS: { stream_ops: object } }).NODEFS;
      Object.assign(operations, { fsync });
    };
    return { emscriptenOpts: { ...emscriptenOpts, preRun: [...[emscriptenOpts.preRun ?? []].flat(), flushFiles] } };
  }
}

/** A folder is opened without a file of this machine behind it. */
function fsync({ nfd }: { nfd?: number }): number {
  if (nfd !== undefined) fsyncSync(nfd);
  return 0;
}

/** The engine's own way to start, but with flushing switched on and done by the call that reaches the files. */
export const durableStart: string[] = [
  ...PGlite.defaultStartParams.filter((parameter) => parameter !== "-F"),
  "-c",
  "wal_sync_method=fsync",
  // What is written down needs no log any more: the engine would keep 80 MB of it, more than most shops have books, and
  // fill each new piece with 16 MB of nothing.
  "-c",
  "wal_recycle=off",
  "-c",
  "wal_init_zero=off",
  // The system keeps the files in memory anyway. The usual 128 MB cost every start a quarter of a second.
  "-c",
  "shared_buffers=32MB",
  // Looking at a large table takes 30 ms instead of 300, and tells enough to choose an index.
  "-c",
  "default_statistics_target=10",
];
