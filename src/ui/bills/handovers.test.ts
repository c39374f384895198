import { afterEach, expect, test } from "vitest";
import { setClock } from "../../shared/clock.ts";
import { tableHandoff } from "../tables/tableHandoff.ts";
import { billEditGrant } from "./billEditGrant.ts";
import { soughtBill } from "./soughtBill.ts";

afterEach(() => setClock());
const laterMount = () => new Promise((mounted) => setTimeout(mounted, 1));

test.each([
  ["a table", tableHandoff],
  ["a bill's edit", billEditGrant],
  ["a bill found by the search", soughtBill],
])("%s is handed over once, to its own shop, also when the screen is mounted twice in a row", async (_, handover) => {
  handover.put("shop", "T4");
  expect(handover.take("other")).toBeUndefined();
  expect([handover.take("shop"), handover.take("shop")]).toEqual(["T4", "T4"]);
  await laterMount();
  expect(handover.take("shop")).toBeUndefined();
});

test("an edit that was allowed and never begun is no longer allowed later", () => {
  setClock(1_000_000);
  billEditGrant.put("shop", "bill-1");
  setClock(1_000_000 + 61_000);
  expect(billEditGrant.take("shop")).toBeUndefined();
});
