import type { ViewId } from "../../../shared/views.ts";

/** Screens of which every text is known in Hindi. The others speak as they always do, instead of half and half. */
const inHindi: ReadonlySet<string> = new Set<ViewId>([
  "dashboard",
  "cashier-dashboard",
  "sales-pos",
  "sales-invoices",
  "sales-returns",
  "inventory",
  "daily-closing",
  "recycle-bin",
  "customers",
  "customer-detailed-khata",
  "ledger",
  "receivables",
  "waiter-app",
  "restaurant-tables",
  "restaurant-kot",
]);

/** For an element's `lang`: Hindi in Latin letters, which stays as it is. */
export const languageOfView = (view: string): "hi-Latn" | undefined => (inHindi.has(view) ? undefined : "hi-Latn");
