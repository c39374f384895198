/** Runs beside the page: a workbook of a year takes seconds, in which the counter goes on selling. */
import "../../shared/olderBrowsers.ts";
import { Refused } from "../../shared/refused.ts";
import { readWorkbook } from "./readWorkbook.ts";
import { type WorkbookInput, writeWorkbook } from "./writeWorkbook.ts";

/** What goes in and comes out are bytes, which change hands without being copied. */
export const workbookTasks = {
  write: async ([dataset, restoreText]: ArrayBuffer[]): Promise<ArrayBuffer[]> => {
    const input = JSON.parse(textOf(dataset)) as WorkbookInput;
    return [toBuffer(await writeWorkbook({ ...input, restoreText: textOf(restoreText) }))];
  },
  read: async ([file]: ArrayBuffer[]): Promise<ArrayBuffer[]> => {
    const { lists, restoreText } = await readWorkbook(file!);
    return [JSON.stringify(lists), restoreText].map((text) => toBuffer(new TextEncoder().encode(text)));
  },
};
export type WorkbookTask = keyof typeof workbookTasks;

const textOf = (bytes: ArrayBuffer | undefined): string => new TextDecoder().decode(bytes);
const toBuffer = ({ buffer, byteOffset, byteLength }: Uint8Array): ArrayBuffer =>
  buffer.slice(byteOffset, byteOffset + byteLength) as ArrayBuffer;

interface WorkerScope {
  postMessage(message: unknown, transfer?: Transferable[]): void;
  onmessage: ((event: MessageEvent<{ task: WorkbookTask; input: ArrayBuffer[] }>) => void) | null;
}

// The page itself runs the tasks as well, where there are no workers.
if (typeof document === "undefined" && typeof self !== "undefined" && "importScripts" in self) {
  const scope = self as unknown as WorkerScope;
  scope.onmessage = async ({ data: { task, input } }) => {
    try {
      const output = await workbookTasks[task](input);
      scope.postMessage({ output }, output);
    } catch (error) {
      const message = error instanceof Error ? error.message : String(error);
      scope.postMessage({ [error instanceof Refused ? "refusal" : "failure"]: message });
    }
  };
  scope.postMessage("ready");
}
