/*
 * Runs a JSON file store against a real temporary folder, new for each test, and compares what it
 * answers with what is on disk. Changes are started together, removed midway, made to fail and
 * read back from a damaged file. The store is created once for all tests, so `keepFilesIn` must
 * point it at the new folder before each.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { jsonFiles, keepFilesIn } from "./jsonFiles.ts";

interface Notes {
  lines: string[];
}
const notes = jsonFiles<Notes>("notes", () => ({ lines: [] }));
/**
 * Each change builds on the lines before it, so two that began from the same state would lose one.
 * The space in `biz 7` becomes `_` in the file's name.
 */
const add = (line: string) => notes.change("biz 7", ({ lines }) => ({ lines: [...lines, line] }));
const linesOnDisk = () => JSON.parse(readFileSync(join(folder, "notes/biz_7.json"), "utf8")).lines;

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "files-"));
  keepFilesIn(folder);
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

test("a hundred changes at once are all on disk when they answer, and nothing else is left there", async () => {
  await Promise.all(Array.from({ length: 100 }, (_, number) => add(`line ${number}`)));
  expect(linesOnDisk()).toHaveLength(100);
  expect(readdirSync(join(folder, "notes"))).toEqual(["biz_7.json"]);
  expect(await notes.list()).toEqual(["biz_7"]);
  // What is still being written when it is removed does not come back; what follows stays.
  const [, , after] = await Promise.all([add("last"), notes.remove("biz 7"), add("new")]);
  expect(after).toEqual({ lines: ["new"] });
  expect(linesOnDisk()).toEqual(["new"]);
  await Promise.all([add("last"), notes.remove("biz 7")]);
  expect([await notes.read("biz 7"), readdirSync(join(folder, "notes"))]).toEqual([{ lines: [] }, []]);
});

test("a change that cannot be stored is refused and does not look stored; the next one goes through", async () => {
  await add("first");
  rmSync(join(folder, "notes"), { recursive: true });
  // A plain file under the folder's name makes writing fail even if the store would create a
  // missing folder.
  writeFileSync(join(folder, "notes"), "a file where the folder should be");
  await expect(add("second")).rejects.toThrow();
  expect(await notes.read("biz 7")).toEqual({ lines: ["first"] });
  rmSync(join(folder, "notes"));
  await add("third");
  // `first` is back although its file was deleted: the store writes the whole state it kept, not
  // just the new line.
  expect(linesOnDisk()).toEqual(["first", "third"]);
});

test("a damaged file is set aside before anything replaces it", async () => {
  await add("first");
  writeFileSync(join(folder, "notes/biz_7.json"), '{"lines": ["fir');
  // Makes the store forget what it holds, so that the next read comes from the damaged file.
  keepFilesIn(folder);
  const complaint = vi.spyOn(console, "error").mockImplementation(() => {});
  expect(await notes.read("biz 7")).toEqual({ lines: [] });
  expect(complaint).toHaveBeenCalledOnce();
  await add("second");
  const aside = readdirSync(join(folder, "notes")).find((name) => name.includes("damaged"));
  expect(readFileSync(join(folder, "notes", aside ?? ""), "utf8")).toBe('{"lines": ["fir');
});
