import { create } from "mutative";
import { expect, test } from "vitest";
import { changeByRecipe } from "./recipes.ts";

interface Line {
  sku: string;
  qty: number;
}
interface Bill {
  id: string;
  total: number;
  lines: Line[];
}
interface Books {
  count: number;
  bills: Bill[];
  bin: { id: string; payload: Bill }[];
}

const books: Books = {
  count: 1,
  bills: Array.from({ length: 1000 }, (_, at) => ({ id: `b${at}`, total: at, lines: [{ sku: "x", qty: at }] })),
  bin: [],
};
const bill = (id: string): Bill => ({ id, total: 1, lines: [] });
const is = (id: string) => (other: Bill) => other.id === id;

const recipes: Record<string, (draft: Books) => void> = {
  "a new bill in front": (draft) => {
    draft.bills.unshift(bill("new"));
    draft.count += 1;
  },
  "a bill found and changed deep inside": (draft) => {
    draft.bills.find(is("b700"))!.lines[0]!.qty = 9;
  },
  "a changed bill found again": (draft) => {
    const found = draft.bills.find(is("b700"))!;
    found.id = "renamed";
    draft.count =
      draft.bills.findIndex(is("renamed")) +
      draft.bills.indexOf(found) +
      draft.bills.findIndex((b) => b === found && b.total > 0);
  },
  "a bill moved to the bin": (draft) => {
    const at = draft.bills.findIndex(is("b10"));
    const [gone] = draft.bills.splice(at, 1);
    gone!.total = 0;
    draft.bin.unshift({ id: "bin1", payload: gone! });
  },
  "every hit of a filter changed": (draft) => {
    for (const hit of draft.bills.filter(({ total }) => total % 100 === 0)) hit.total = -1;
  },
  "a filtered list put back": (draft) => {
    draft.bills = draft.bills.filter(({ total }) => total % 2 === 0);
    draft.bills.push(bill("last"));
  },
  "a new list of old records": (draft) => {
    draft.bills = [bill("new"), ...books.bills.slice(0, 500), ...books.bills.slice(501)];
    draft.count = draft.bills.length;
  },
  "a new list that holds a draft": (draft) => {
    const changed = draft.bills.find(is("b3"))!;
    changed.total = 77;
    draft.bills = [changed, ...books.bills.slice(4)];
  },
  "a list put back as it is": (draft) => {
    const same = draft.bills;
    draft.bills = same;
    draft.bills.at(-1)!.total = 5;
  },
};

test.each(Object.entries(recipes))("%s gives what the plain draft gives", (_, recipe) => {
  const after = changeByRecipe(books, recipe);
  expect(after).toEqual(create(books, (draft) => recipe(draft as Books)));
  expect(after.bills[999] ?? books.bills[999]).toBeDefined();
  expect(books.bills).toHaveLength(1000);
  expect(books.bills[700]).toEqual({ id: "b700", total: 700, lines: [{ sku: "x", qty: 700 }] });
});

test("what a recipe leaves alone stays the same object", () => {
  expect(changeByRecipe(books, (draft) => void draft.bills.some(is("none")))).toBe(books);
  const after = changeByRecipe(books, (draft) => {
    draft.bills = books.bills.map((old) => (old.id === "b5" ? { ...old, total: 0 } : old));
  });
  expect(after.bin).toBe(books.bin);
  expect(after.bills.filter((now, at) => now !== books.bills[at])).toHaveLength(1);
});
