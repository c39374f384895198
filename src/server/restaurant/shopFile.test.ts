import { mkdtempSync, readdirSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test } from "vitest";
import { ShopFile } from "./shopFile.ts";

interface Copy {
  revision: number;
  bills: number[];
}
interface Line {
  revision: number;
  bill: number;
}

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "shop-file-"));
});
afterEach(() => rmSync(folder, { recursive: true, force: true }));

const open = () => new ShopFile<Copy, Line>(join(folder, "shop.json"));
const billsIn = (file: ShopFile<Copy, Line>): number[] => {
  const { copy, lines } = file.load();
  return [...(copy?.bills ?? []), ...lines.map((line) => line.bill)];
};

test("a new copy takes in the journal while lines go on coming, and a crash at any point loses none", async () => {
  const file = open();
  file.writeFirst({ revision: 0, bills: [] });
  for (let bill = 1; bill <= 3; bill++) file.append({ revision: bill, bill });
  expect(billsIn(open())).toEqual([1, 2, 3]);

  const seenOnTheWay: number[][] = [];
  function* pieces({ revision, bills }: Copy) {
    yield `{"revision":${revision},`;
    file.append({ revision: 4, bill: 4 });
    // A server that starts now finds the old copy and every line.
    seenOnTheWay.push(billsIn(open()));
    yield `"bills":${JSON.stringify(bills)}}`;
  }
  await file.rewrite({ revision: 3, bills: [1, 2, 3] }, pieces);
  expect(seenOnTheWay).toEqual([[1, 2, 3, 4]]);
  expect(billsIn(open())).toEqual([1, 2, 3, 4]);
  expect(readdirSync(folder)).toHaveLength(2);

  const failing = file.rewrite({ revision: 4, bills: [] }, () => {
    throw new Error("disk full");
  });
  await expect(failing).rejects.toThrow("disk full");
  file.append({ revision: 5, bill: 5 });
  await file.safe();
  expect(billsIn(open())).toEqual([1, 2, 3, 4, 5]);
  file.remove();
  expect(readdirSync(folder)).toEqual([]);
});
