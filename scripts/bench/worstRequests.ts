/** How long another shop waits for the smallest answer while one sends the largest requests that are taken. */
import { execFileSync, spawn } from "node:child_process";
import { once } from "node:events";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { Worker } from "node:worker_threads";
import { type Figure, ms } from "./support/figures.ts";
import { signUp } from "./support/system.ts";

const books = "/api/tenants/omni-sync";
const many = <T>(count: number, make: (number: number) => T): T[] => Array.from({ length: count }, (_, at) => make(at));

/**
 * All bills are dated now, which puts them on the day that the closing report is asked for.
 * Without `notes` the field is undefined and JSON leaves it out.
 */
const billAt = (number: number, notes?: string) => ({
  id: `b${number}`,
  billNumber: `KV-${number}`,
  items: [{ dishId: "d", name: "Dal", qty: 1, unitPrice: 10, portion: "FULL" }],
  grossTotal: 10,
  cashPaid: 10,
  paymentMode: "CASH",
  createdAt: new Date().toISOString(),
  updatedAt: new Date().toISOString(),
  notes,
});
/**
 * About 28 kB each, so the 400 dishes make a request of some 11 MB.
 */
const photo = `data:image/jpeg;base64,${"A".repeat(28_000)}`;
const dishes = many(400, (at) => ({ id: `m${at}`, name: `Dish ${at}`, fullPrice: 100, imageUrl: photo }));
/**
 * The sum keeps nine digits behind the leading 9, so each customer has a different number of ten
 * digits.
 */
const customers = many(20_000, (at) => ({ id: `c${at}`, name: `Customer ${at}`, phone: `9${800_000_000 + at}` }));

/** In this order, as some ask for what others have brought. */
const requests: [what: string, path: string, body?: object][] = [
  ["15,000 bills at once", books, { state: { bills: many(15_000, (at) => billAt(at)) } }],
  ["a day of 15,000 bills as a PDF", "/api/tenants/closing-report/pdf"],
  ["400 photos", books, { changesOnly: true, state: { menu: dishes } }],
  ["bills with 11 MB of notes", books, { state: { bills: many(1_900, (at) => billAt(at, "ग्राहक ".repeat(300))) } }],
  ["the whole books", books],
  ["20,000 customers at once", "/api/migrate/import-local-data", { customers }],
  ["their list", "/api/khata/customers"],
];

export default async function measure(): Promise<Figure[]> {
  if (!process.env.KEEP_PAGE) execFileSync(process.execPath, ["scripts/build.mjs"], { stdio: "inherit" });
  const folder = mkdtempSync(join(tmpdir(), "bench-worst-"));
  // The path is made absolute because the server runs in the temporary folder, where its relative
  // database path keeps the books apart from the project's.
  const server = spawn(process.execPath, [resolve("build/server.js"), "--port", "0"], {
    cwd: folder,
    env: { ...process.env, DATABASE_URL: "pglite:postgres" },
    stdio: ["ignore", "pipe", "inherit"],
  });
  // Port 0 lets the system choose, so the address is known only from what the server prints.
  // Output comes in pieces of any length, hence the collecting.
  let said = "";
  while (!said.includes("Open http")) said += String((await once(server.stdout, "data"))[0]);
  const url = /Open (http\S+) /.exec(said)![1]!.replace("localhost", "127.0.0.1");
  // Asks from a thread of its own, so that packing megabytes of JSON here doesn't hold it up.
  const other = new Worker(new URL("./support/askHealth.mjs", import.meta.url), { workerData: url });
  const longestWait = async (): Promise<number> => {
    other.postMessage("");
    return (await once(other, "message"))[0];
  };
  try {
    const { token } = await signUp(url, "Sharma", "Restaurant / Cafe");
    const figures: Figure[] = [];
    // One after another, since the PDF and the lists need what earlier requests stored.
    for (const [what, path, body] of requests) {
      const sent = body && JSON.stringify(body);
      const headers = { "Content-Type": "application/json", Authorization: `Bearer ${token}` };
      // This answer is dropped; the one that counts is asked for after the request.
      await longestWait();
      const answer = await fetch(url + path, { method: sent ? "POST" : "GET", headers, body: sent });
      if (!answer.ok) throw new Error(`${what}: ${await answer.text()}`);
      // Read to its end, so that sending a large answer falls within the measured time too.
      await answer.arrayBuffer();
      const waited = await longestWait();
      figures.push({
        what: `another shop waits, during ${what}`,
        measured: ms(waited),
        atMost: "100 ms",
        holds: waited <= 100,
      });
    }
    return figures;
  } finally {
    await other.terminate();
    server.kill();
    // The folder holds the server's database, so it is removed only when the process has ended.
    await once(server, "exit");
    rmSync(folder, { recursive: true, force: true });
  }
}
