import { render, screen } from "@testing-library/react";
import { afterEach, expect, test, vi } from "vitest";
import { VirtualList } from "./VirtualList.tsx";

afterEach(() => vi.restoreAllMocks());

test("rows that are not quite equally high leave the list standing", () => {
  // Far down a long list, every other row is a pixel higher: each correction brings another row to the top.
  vi.spyOn(Element.prototype, "getBoundingClientRect").mockImplementation(function (this: Element) {
    const isRow = this.hasAttribute("data-row");
    const height = isRow && Number(this.textContent) % 2 ? 71 : 70;
    return { top: isRow ? 0 : -7105, height } as DOMRect;
  });
  const items = Array.from({ length: 200 }, (_, at) => String(at));
  const list = (
    <VirtualList items={items} keyOf={(item) => item} rowHeight={70} label="Dishes">
      {(item) => item}
    </VirtualList>
  );
  const { rerender } = render(list);
  rerender(list);
  expect(screen.getAllByRole("listitem").length).toBeGreaterThan(5);
});
