/** Which purse a sale or a spend belongs to; page and server go by the same rules. */
import type { KitchenExpense, OnlinePlatform, RestaurantBill } from "./types.ts";

type PlatformBill = Partial<Pick<RestaurantBill, "platform" | "tableLabel" | "orderType">>;

export function resolveOnlineOrderPlatform(bill: PlatformBill | null | undefined): OnlinePlatform | undefined {
  if (bill?.platform === "ZOMATO" || bill?.platform === "SWIGGY") return bill.platform;
  const label = String(bill?.tableLabel ?? "").toLowerCase();
  if (label.includes("swiggy")) return "SWIGGY";
  return label.includes("zomato") ? "ZOMATO" : undefined;
}

const platformLabels: Readonly<Record<OnlinePlatform, string>> = { ZOMATO: "Zomato", SWIGGY: "Swiggy" };

/** "Zomato #482910": what a bill of the platform is called in place of a table. */
export const platformOrderLabel = (platform: OnlinePlatform, orderId = ""): string =>
  [platformLabels[platform], orderId && `#${orderId.trim().replace(/^#/, "")}`].filter(Boolean).join(" ");

/** "Swiggy"; nothing for a bill of the house's own. */
export function getOnlinePlatformLabel(bill: PlatformBill | null | undefined): string | undefined {
  const platform = resolveOnlineOrderPlatform(bill);
  return platform && platformLabels[platform];
}

/** Paid out by the platform: never cash in the drawer. */
export const isZomatoSwiggyOrderBill = (bill: PlatformBill | null | undefined): boolean =>
  !!bill && (bill.orderType === "ZOMATO_SWIGGY" || !!resolveOnlineOrderPlatform(bill));

/** The stored mode decides; an older entry without one went by UPI when its note says so as a word. */
export function resolveKitchenExpensePaymentMode(entry: Pick<KitchenExpense, "note" | "paymentMode">): "CASH" | "UPI" {
  if (entry.paymentMode === "UPI" || entry.paymentMode === "CASH") return entry.paymentMode;
  return /\bupi\b/i.test(entry.note ?? "") ? "UPI" : "CASH";
}
