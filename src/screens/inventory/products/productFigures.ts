import { roundPaise } from "../../../shared/money.ts";
import { gstInPrices } from "../../../utils/gstBilling.ts";
import type { Product, ProductTaxConfig } from "../../../utils/productCatalogEngine/index.ts";

/** Prices in the catalog stand ungrouped and with paise: "₹1250.00". */
export const priceText = (amount: number): string => `${amount < 0 ? "-" : ""}₹${Math.abs(amount).toFixed(2)}`;

export interface Margin {
  /** It lies in the price and is not the shop's. */
  gst: number;
  profit: number;
  percent: number;
  isHealthy: boolean;
}

type Priced = Pick<Product, "businessId" | "purchasePrice" | "sellingPrice"> & {
  taxConfig: Pick<ProductTaxConfig, "gstRate" | "isInclusiveOfTax">;
};

export function marginOf({ businessId, purchasePrice, sellingPrice, taxConfig }: Priced): Margin {
  const gst = gstInPrices(businessId)(sellingPrice, { taxConfig });
  const earned = sellingPrice - gst;
  const profit = roundPaise(earned - purchasePrice);
  const percent = earned > 0 ? Math.round((profit / earned) * 100) : 0;
  return { gst, profit, percent, isHealthy: percent >= 20 };
}
