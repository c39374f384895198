/** The orders in which a cook can have the tickets. */
import {
  type KitchenOrderTicket,
  type KotPriority,
  restaurantKitchenEngine as kitchen,
} from "../../../engines/partnerKitchen/index.ts";

const ranks: Record<KotPriority, number> = { URGENT: 3, HIGH: 2, NORMAL: 1 };
export const usedOf = (kot: KitchenOrderTicket) => kitchen.computeKotSlaMetrics(kot).slaPercentUsed;
/** Orders of the same moment are cooked in the order of their numbers. */
export const byAge = (a: KitchenOrderTicket, b: KitchenOrderTicket) =>
  a.createdAt.localeCompare(b.createdAt) || a.kotNumber.localeCompare(b.kotNumber);
/** Equal tickets keep the order in which they came. */
export const sorts = {
  OLDEST_FIRST: { label: "Oldest First (FIFO)", compare: byAge },
  PRIORITY_FIRST: {
    label: "Priority (Urgent First)",
    compare: (a, b) => ranks[b.priority] - ranks[a.priority] || byAge(a, b),
  },
  SLA_REMAINING: { label: "SLA Remaining", compare: (a, b) => usedOf(b) - usedOf(a) },
  TABLE: { label: "Table Number", compare: (a, b) => (a.tableName ?? "").localeCompare(b.tableName ?? "") },
} satisfies Record<string, { label: string; compare(a: KitchenOrderTicket, b: KitchenOrderTicket): number }>;
export type Sort = keyof typeof sorts;
