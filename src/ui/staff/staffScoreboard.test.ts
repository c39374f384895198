import { expect, test } from "vitest";
import type { PettyExpense, QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import type { RestaurantBill } from "../../utils/restaurantOmniEngine/index.ts";
import { scoreText, staffScoreboard } from "./staffScoreboard.ts";

const today = "2026-12-26";
const at = (hour: number, day = 26) => new Date(2026, 11, day, hour).toISOString();

test("one person's work at both counters is one row; what does not count adds nothing", () => {
  const asha = { actorLabel: "Admin (Asha)", createdAt: at(0) };
  const dish = (fields: object) => ({ ...asha, grossTotal: 500, ...fields }) as RestaurantBill;
  const goods = (fields: object) => ({ ...asha, grandTotal: 300, ...fields }) as QuickBill;
  const rows = staffScoreboard(
    { bills: [dish({}), dish({ approvalStatus: "PENDING_APPROVAL" })], kitchenExpenses: [] },
    {
      bills: [
        goods({}),
        goods({ approvalStatus: "REJECTED" }),
        goods({ createdAt: at(23, 25) }),
        goods({ createdAt: "" }),
      ],
      expenses: [{ actorLabel: " ", createdAt: `${today} late`, amount: 80 } as PettyExpense],
    },
    today,
  );
  expect(rows.map((row) => [row.label, scoreText(row), row.expensesTotal])).toEqual([
    ["Admin (Asha)", "2 Bills · ₹800", 0],
    ["Admin", "0 Bills · ₹0", 80],
  ]);
});
