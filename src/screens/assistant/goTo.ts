/** Where an action of the assistant ends: each key is a report that stands somewhere in the shop. */
import { isRestaurant } from "../../engines/account/besideTables.ts";
import type { AiActionResult } from "../../engines/assistant/index.ts";
import { whatsAppChatLink } from "../../shared/phones.ts";
import { openChat } from "../../ui/bills/useWhatsApp.ts";
import type { OpenView } from "../../ui/page/view.ts";

const reports: Readonly<Record<string, string>> = {
  "sales-trend": "SALES",
  "stock-summary": "INVENTORY",
  "receivable-aging": "RECEIVABLES",
  "expense-report": "EXPENSES",
  "supplier-ledger": "SUPPLIERS",
  "cash-flow": "LEDGER",
  "analytics-dashboard": "ANALYTICS",
  "gst-summary": "ANALYTICS",
};
const views = {
  "profit-loss": "finance-pnl",
  "online-store-admin": "online-store-admin",
  "restaurant-partner": "restaurant-partner",
  receivables: "receivables",
  inventory: "inventory",
} as const;

export function goTo({ targetRoute = "", details }: AiActionResult, businessId: string, openView: OpenView): void {
  const report = reports[targetRoute];
  if (report) openView("reports", { report, period: String(details?.period ?? "").replaceAll(" ", "_") });
  else if (targetRoute === "inventory" && isRestaurant(businessId)) openView("restaurant-menu", { tab: "KACHHA_MAAL" });
  else if (targetRoute in views) openView(views[targetRoute as keyof typeof views]);
}

/** The shopkeeper sends the reminder himself: the chat opens with its words. Called within the press that said yes. */
export const openReminder = ({ details }: AiActionResult): boolean =>
  openChat(whatsAppChatLink(details?.phone, String(details?.message ?? "")));
