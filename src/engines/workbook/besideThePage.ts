import { Refused } from "../../shared/refused.ts";
import type { WorkbookTask } from "./worker.ts";

type Answer = { output: ArrayBuffer[] } | { refusal: string } | { failure: string };

/** Lets a worker do a task; where none starts, the page does it itself. The input is gone afterwards. */
export async function besideThePage(task: WorkbookTask, input: ArrayBuffer[]): Promise<ArrayBuffer[]> {
  const worker = await startedWorker();
  if (!worker) {
    const { workbookTasks } = await import("./worker.ts");
    return workbookTasks[task](input);
  }
  try {
    const answer = await new Promise<Answer>((resolve, reject) => {
      worker.onmessage = ({ data }) => resolve(data);
      worker.onerror = ({ message }) => reject(new Error(message || "The spreadsheet could not be worked on."));
      worker.postMessage({ task, input }, input);
    });
    if ("refusal" in answer) throw new Refused("INVALID", answer.refusal);
    if ("failure" in answer) throw new Error(answer.failure);
    return answer.output;
  } finally {
    worker.terminate();
  }
}

/** A worker that has loaded its program; none where the browser refuses. */
async function startedWorker(): Promise<Worker | undefined> {
  if (typeof Worker === "undefined") return undefined;
  const worker = new Worker(new URL("./worker.ts", import.meta.url), { type: "module" });
  return new Promise((resolve) => {
    worker.onmessage = () => resolve(worker);
    worker.onerror = () => resolve(undefined);
  });
}
