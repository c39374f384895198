import { expect, test } from "vitest";
import { buildQrOrderUrl } from "./qrOrderAddress.ts";
import { tentCardSheet } from "./tentCards.ts";

test.each([
  ["https://swad.example", "https://swad.example/order/swad%20sangam/T13_a%2Fb"],
  ["http://localhost:3000", "https://public.example/order/swad%20sangam/T13_a%2Fb"],
  ["http://127.0.0.1:4100", "https://public.example/order/swad%20sangam/T13_a%2Fb"],
  ["quenvo://shell", "https://public.example/order/swad%20sangam/T13_a%2Fb"],
])("a code made at %s leads a guest's phone to the shop", (origin, address) => {
  expect(buildQrOrderUrl("swad sangam", "T13_a/b", { origin }, "https://public.example/")).toBe(address);
});

test("names on a printed card stay names, and a card without a code keeps its empty box", () => {
  const evil = `<img src=x onerror="steal()">`;
  const { html } = tentCardSheet(evil, `x" onerror="steal()`, [
    { label: evil, address: "https://swad.example/order/s/T1" },
  ]);
  expect(html).not.toContain("<img src=x");
  expect(html).not.toContain(`" onerror="`);
  expect(html).toContain(`<div class="code"></div>`);
});
