/**
 * The day-book: a shop's day as a PDF. A busy day has hundreds of pages, so they are drawn in a thread of their own while
 * this one serves the shops.
 */
import { Worker } from "node:worker_threads";
import type { DailyClosingReport } from "../../../utils/closing/index.ts";
import type { Drawn } from "./dayBookThread.ts";
import { drawDayBook } from "./draw.ts";

/** One at a time: at midnight hundreds are due, and each takes memory. */
let lastDrawn: Promise<unknown> = Promise.resolve();

export function generateDayBookPdfBuffer(report: DailyClosingReport): Promise<Buffer> {
  // Only the built server has the thread's program beside it.
  const draw = import.meta.url.endsWith(".js") ? drawApart : drawDayBook;
  const drawn = lastDrawn.then(() => draw(report));
  lastDrawn = drawn.catch(() => undefined);
  return drawn;
}

let thread: Worker | undefined;
let ending: NodeJS.Timeout | undefined;
const idleMs = 30_000;

async function drawApart(report: DailyClosingReport): Promise<Buffer> {
  clearTimeout(ending);
  thread ??= new Worker(new URL("./dayBookThread.js", import.meta.url));
  const drawing = thread;
  const end = () => {
    thread = undefined;
    void drawing.terminate();
  };
  try {
    const drawn = await new Promise<Drawn>((resolve, reject) => {
      drawing.once("message", resolve).once("error", reject);
      drawing.once("exit", () => reject(new Error("The thread that draws day-books has ended.")));
      drawing.ref();
      drawing.postMessage(report);
    });
    if ("failure" in drawn) throw new Error(drawn.failure);
    ending = setTimeout(end, idleMs).unref();
    return Buffer.from(drawn.pdf.buffer);
  } catch (error) {
    end();
    throw error;
  } finally {
    for (const event of ["message", "error", "exit"]) drawing.removeAllListeners(event);
    drawing.unref();
  }
}
