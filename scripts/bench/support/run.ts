/**
 * Runs every file of `scripts/bench/` and prints one table. To add a figure, put a file there whose default export
 * measures it and answers its lines. Compare two sizes or two ways in one run: the machine's own pace changes.
 */
import { fork } from "node:child_process";
import { once } from "node:events";
import { readdirSync } from "node:fs";
import { fileURLToPath } from "node:url";
import type { Figure } from "./figures.ts";

const wanted = process.argv.slice(2);
const files = readdirSync(new URL("..", import.meta.url)).filter((name) => name.endsWith(".ts"));
const figures: Figure[] = [];
for (const file of files.sort()) {
  const name = file.replace(/\.ts$/, "");
  if (wanted.length > 0 && !wanted.includes(name)) continue;
  console.log(`Measuring ${name} …`);
  const lines = await measureApart(file);
  if (!lines) process.exitCode = 1;
  figures.push(...(lines ?? [{ what: name, measured: "failed", atMost: "", holds: false }]));
}
printTable(figures);

/**
 * Each file has a process of its own: tidying up what an earlier one had left in memory took all cores for half a second,
 * and whatever was measured just then waited for it.
 */
async function measureApart(file: string): Promise<Figure[] | undefined> {
  const child = fork(fileURLToPath(new URL("measure.ts", import.meta.url)), [file]);
  let lines: Figure[] | undefined;
  child.on("message", (measured: Figure[]) => {
    lines = measured;
  });
  await once(child, "disconnect");
  return lines;
}

function printTable(rows: readonly Figure[]): void {
  const table = [
    ["what", "measured", "at most", ""],
    ...rows.map(({ what, measured, atMost, holds }) => [
      what,
      measured,
      atMost,
      holds === undefined ? "" : holds ? "✓" : "✗",
    ]),
  ];
  const widths = table[0]!.map((_, column) => Math.max(...table.map((row) => row[column]!.length)));
  console.log(
    `\n${table
      .map((row) =>
        row
          .map((cell, at) => cell.padEnd(widths[at]!))
          .join("   ")
          .trimEnd(),
      )
      .join("\n")}\n`,
  );
}
