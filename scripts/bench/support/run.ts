/**
 * Runs every file of `scripts/bench/` and prints one table. To add a figure, put a file there whose default export
 * measures it and answers its lines. Compare two sizes or two ways in one run: the machine's own pace changes.
 */
import { readdirSync } from "node:fs";
import type { Figure, Measure } from "./figures.ts";

const wanted = process.argv.slice(2);
const folder = new URL("..", import.meta.url);
const files = readdirSync(folder).filter((name) => name.endsWith(".ts"));
const figures: Figure[] = [];
for (const file of files.sort()) {
  const name = file.replace(/\.ts$/, "");
  if (wanted.length > 0 && !wanted.includes(name)) continue;
  console.log(`Measuring ${name} …`);
  try {
    const { default: measure } = (await import(new URL(file, folder).href)) as { default: Measure };
    figures.push(...(await measure()));
  } catch (failure) {
    figures.push({ what: name, measured: "failed", atMost: "", holds: false });
    console.error(failure);
    process.exitCode = 1;
  }
}
printTable(figures);
process.exit();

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
