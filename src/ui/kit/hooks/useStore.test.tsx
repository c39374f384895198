import { act, renderHook } from "@testing-library/react";
import { expect, it } from "vitest";
import { useStore } from "./useStore.ts";

it("redraws a screen only when the part it shows has changed", () => {
  let books = {
    orders: [
      { name: "Tea", isOpen: true },
      { name: "Milk", isOpen: false },
    ],
    drawer: 0,
  };
  let drawn = 0;
  const openOrders = renderHook(() => {
    drawn += 1;
    return useStore(() => books.orders.filter(({ isOpen }) => isOpen), "books-changed");
  });
  const change = (next: typeof books) =>
    act(() => {
      books = next;
      window.dispatchEvent(new CustomEvent("books-changed"));
    });

  const atFirst = drawn;
  change({ ...books, drawer: 500 });
  expect(drawn).toBe(atFirst);
  change({ ...books, orders: [...books.orders, { name: "Sugar", isOpen: true }] });
  expect(openOrders.result.current.map(({ name }) => name)).toEqual(["Tea", "Sugar"]);
});

it("shows a part that is made anew at every look, without drawing for ever", () => {
  const stock = [{ name: "Tea", qty: 2 }];
  const { result } = renderHook(() =>
    useStore(
      () => ({ rows: stock.map((item) => ({ ...item, isLow: item.qty < 5 })), seen: new Set(["Tea"]) }),
      "stock",
    ),
  );
  const first = result.current;
  act(() => void window.dispatchEvent(new CustomEvent("stock")));
  expect(result.current).toBe(first);
  stock[0]!.qty = 9;
  act(() => void window.dispatchEvent(new CustomEvent("stock")));
  expect(result.current.rows).toEqual([{ name: "Tea", qty: 9, isLow: false }]);
});
