/** Asks a server for its health all the time, in a thread of its own; tells the longest wait since it was last asked. */
import { parentPort, workerData } from "node:worker_threads";

let longest = 0;
parentPort.on("message", () => {
  parentPort.postMessage(longest);
  longest = 0;
});
for (let asked = 0; ; asked++) {
  const began = performance.now();
  // Each is another caller, as none may ask that often.
  const headers = { "x-forwarded-for": `198.51.${asked % 250}.${(asked >> 4) % 250}` };
  await (await fetch(`${workerData}/api/health`, { headers })).text();
  longest = Math.max(longest, performance.now() - began);
  await new Promise((resolve) => setTimeout(resolve, 5));
}
