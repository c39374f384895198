/** What can lie over the dashboard, one at a time. */
import type { DayKey } from "../../shared/days.ts";
import type { Period } from "../../ui/kit/hooks/days.ts";
import type { StockMode } from "./StockBreakdownDialog.tsx";

export type Layer =
  | { is: "new-day" | "galla" | "galla-history" | "purchase" }
  | { is: "expense" | "udhaar" }
  | { is: "expenses"; period: Period; customDay: DayKey }
  | { is: "booking" | "online-orders" | "online-entry" }
  | { is: "stock"; mode: StockMode };

/** The shell owns the billing dialog and opens it wherever F2 is pressed. */
export const openQuickBill = (): void => {
  window.dispatchEvent(new KeyboardEvent("keydown", { key: "F2", bubbles: true }));
};
