import type { DayKey } from "../../shared/days.ts";

/** "DayBook_A_B_Foods_2026-03-01.pdf", the same for a download, an e-mail and WhatsApp. */
export function dayBookFileName(shopName: string, day: DayKey): string {
  const shop = shopName.replace(/[^A-Za-z0-9]+/g, "_").replace(/^_|_$/g, "");
  return `DayBook_${shop || "Shop"}_${day}.pdf`;
}
