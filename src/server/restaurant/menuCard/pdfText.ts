/** Reads PDFs in threads of their own, with an end to their time and memory, so that no file can hold up the shops. */
import { Worker } from "node:worker_threads";
import { Refusal, refuse } from "../../http/route.ts";

const longestMs = 15_000;
const resourceLimits = { maxOldGenerationSizeMb: 256 };
const atOnce = 2;
const mostWaiting = 10;

let reading = 0;
const waiting: (() => void)[] = [];

export async function extractPdfTextNative(bytes: Uint8Array): Promise<string> {
  if (waiting.length >= mostWaiting) {
    refuse(503, "SCANNER_BUSY", "Many menu cards are being read right now. Please try again in a minute.");
  }
  if (reading < atOnce) reading++;
  else await new Promise<void>((resolve) => waiting.push(resolve));
  try {
    return await readApart(bytes);
  } finally {
    const next = waiting.shift();
    if (next) next();
    else reading--;
  }
}

/** The built server has a copy of the reader beside it. */
const reader = new URL("./pdfReader.mjs", import.meta.url);

function readApart(bytes: Uint8Array): Promise<string> {
  const worker = new Worker(reader, { workerData: bytes, resourceLimits });
  const refusal = (message: string) => new Refusal(400, "UNREADABLE_FILE", message);
  return new Promise<string>((resolve, reject) => {
    const late = setTimeout(() => reject(refusal("This PDF takes too long to read. Try a photo of it.")), longestMs);
    worker.once("message", (answer: { text: string } | { refusal: string }) => {
      if ("text" in answer) resolve(answer.text);
      else reject(refusal(answer.refusal));
    });
    worker.once("error", (error: Error) => {
      console.warn("[Menu Scan] A PDF could not be read:", error.message);
      reject(refusal("This PDF cannot be read. Try a photo of it."));
    });
    worker.once("exit", () => clearTimeout(late));
  }).finally(() => worker.terminate());
}
