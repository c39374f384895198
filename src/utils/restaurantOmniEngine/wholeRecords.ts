/** Older versions and rebuilt backups may hold records without lists that every reader walks through, or holes. */
import { listOf } from "../../shared/lists.ts";
import type { Rec } from "./merge/records.ts";
import type { RestaurantOmniState } from "./types.ts";

const innerLists = {
  tables: ["activeItems", "activeKotNumbers"],
  kots: ["items"],
  bills: ["items"],
  eventOrders: ["menuItems", "payments"],
  menu: [],
  khataCustomers: [],
  kitchenExpenses: [],
  gallaMoneyInEntries: [],
  gallaClearances: [],
} as const;

export function withWholeRecords(state: RestaurantOmniState): RestaurantOmniState {
  const mended = Object.entries(innerLists).flatMap(([name, fields]) => {
    const records = listOf<Rec | null>(state[name as keyof typeof innerLists]);
    const isWhole = (record: Rec | null) => !!record && fields.every((field) => Array.isArray(record[field]));
    if (records.every(isWhole)) return [];
    const whole = records
      .filter((record) => record !== null && typeof record === "object")
      .map((record) =>
        isWhole(record)
          ? record
          : { ...record, ...Object.fromEntries(fields.map((field) => [field, listOf(record[field])])) },
      );
    return [[name, whole]];
  });
  return mended.length > 0 ? { ...state, ...Object.fromEntries(mended) } : state;
}
