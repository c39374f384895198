/** The program of the thread in which day-books are drawn. */
import { parentPort } from "node:worker_threads";
import type { DailyClosingReport } from "../../../utils/closing/index.ts";
import { drawDayBook } from "./draw.ts";

export type Drawn = { pdf: Uint8Array<ArrayBuffer> } | { failure: string };

const port = parentPort!;
const answer = (drawn: Drawn) => port.postMessage(drawn, "pdf" in drawn ? [drawn.pdf.buffer] : []);

port.on("message", (report: DailyClosingReport) =>
  drawDayBook(report).then(
    (pdf) => answer({ pdf: new Uint8Array(pdf) }),
    (error: Error) => answer({ failure: error.stack ?? error.message }),
  ),
);
