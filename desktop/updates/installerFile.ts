/** Brings the installer to the disk: read once, never held in memory, its digest made of the same bytes. */
import { createHash } from "node:crypto";
import { createReadStream } from "node:fs";
import { open, rm } from "node:fs/promises";
import { setTimeout as pause } from "node:timers/promises";
import { BrokenConnection, followRedirects, silenceLimitMs } from "./feed.ts";

export interface InstallerProgress {
  percent: number;
  transferred: number;
  total: number;
  bytesPerSecond: number;
}

/** A thin line breaks off more than once in 150 MB: the download goes on where it was until nothing comes for a minute. */
const usualPatience = { silenceMs: silenceLimitMs, stallMs: 20_000, pauseMs: 2000 };

export async function downloadFileWithProgress(
  url: string,
  destPath: string,
  onProgress: (progress: InstallerProgress) => void,
  patience = usualPatience,
): Promise<{ sha512: string; total: number }> {
  const file = await open(destPath, "w");
  let digest = createHash("sha512");
  let transferred = 0;
  let total = 0;
  let mark: string | null = null;
  // A server that always begins again brings bytes for ever, but nothing new.
  let furthest = 0;
  let lastNewsMs = performance.now();
  const beganMs = lastNewsMs;

  const receive = async () => {
    const stalled = new AbortController();
    let watch = setTimeout(() => stalled.abort(), patience.stallMs);
    try {
      const response = await followRedirects(url, {
        limit: 8,
        tooMany: "Too many redirects while downloading installer",
        signal: stalled.signal,
        headers: transferred > 0 ? { Range: `bytes=${transferred}-`, ...(mark && { "If-Range": mark }) } : {},
      });
      const isContinued = response.status === 206 && transferred > 0;
      // While it is restarted, a server answers for a moment that it can't.
      if (transferred > 0 && response.status >= 500) throw new BrokenConnection();
      if (response.status !== 200 && !isContinued)
        throw new Error(`Installer download failed (HTTP ${response.status})`);
      const length = Number(response.headers.get("content-length")) || 0;
      if (!isContinued) {
        // The first answer, or a server that begins again from the first byte.
        await file.truncate(0);
        digest = createHash("sha512");
        transferred = 0;
        total = length;
        mark = response.headers.get("etag") ?? response.headers.get("last-modified");
      }
      const expected = total || (isContinued ? transferred + length : 0);

      for await (const piece of piecesOf(response)) {
        clearTimeout(watch);
        await file.write(piece, 0, piece.length, transferred);
        digest.update(piece);
        transferred += piece.length;
        if (transferred > furthest) {
          furthest = transferred;
          lastNewsMs = performance.now();
        }
        const seconds = Math.max(0.2, (performance.now() - beganMs) / 1000);
        onProgress({
          percent: total ? Math.min(99, Math.round((transferred / total) * 100)) : 0,
          transferred,
          total,
          bytesPerSecond: Math.round(transferred / seconds),
        });
        watch = setTimeout(() => stalled.abort(), patience.stallMs);
      }
      if (transferred < expected) throw new BrokenConnection();
    } finally {
      clearTimeout(watch);
    }
  };

  try {
    for (;;) {
      try {
        await receive();
        break;
      } catch (error) {
        const isOver = transferred === 0 || performance.now() - lastNewsMs > patience.silenceMs;
        if (!(error instanceof BrokenConnection) || isOver) throw error;
        await pause(patience.pauseMs);
      }
    }
    await file.sync();
    await file.close();
    return { sha512: digest.digest("base64"), total: transferred };
  } catch (error) {
    await file.close().catch(() => undefined);
    await rm(destPath, { force: true }).catch(() => undefined);
    throw error;
  }
}

async function* piecesOf(response: Response): AsyncGenerator<Uint8Array> {
  const reader = response.body?.getReader();
  try {
    for (;;) {
      const next = await reader?.read().catch((error) => {
        throw new BrokenConnection(error);
      });
      if (!next || next.done) return;
      yield next.value;
    }
  } finally {
    // Also after a full disk: nobody reads the rest.
    await reader?.cancel().catch(() => undefined);
  }
}

export async function digestOfFile(path: string): Promise<string> {
  const digest = createHash("sha512");
  for await (const piece of createReadStream(path)) digest.update(piece);
  return digest.digest("base64");
}
