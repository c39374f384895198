import { roundPaise } from "../../../shared/money.ts";
import type { Product } from "../../../utils/productCatalogEngine/index.ts";

/** Prices in the catalog stand ungrouped and with paise: "₹1250.00". */
export const priceText = (amount: number): string => `${amount < 0 ? "-" : ""}₹${Math.abs(amount).toFixed(2)}`;

export interface Margin {
  profit: number;
  percent: number;
  isHealthy: boolean;
}

export function marginOf({ purchasePrice, sellingPrice }: Pick<Product, "purchasePrice" | "sellingPrice">): Margin {
  const profit = roundPaise(sellingPrice - purchasePrice);
  const percent = sellingPrice > 0 ? Math.round((profit / sellingPrice) * 100) : 0;
  return { profit, percent, isHealthy: percent >= 20 };
}
