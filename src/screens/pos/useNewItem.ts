import { roundRupee } from "../../shared/money.ts";
import { useIndustry } from "../../ui/page/useIndustry.ts";
import { DukanStoreEngine, type StockItem } from "../../utils/dukanStoreEngine/index.ts";

export interface NewItem {
  name: string;
  price: number;
  unit: string;
}

/** Puts a thing on the shelf while the customer waits; what it cost and how much is there can be corrected later. */
export function useNewItem(businessId: string): (item: NewItem) => StockItem {
  const { profile } = useIndustry();
  return ({ name, price, unit }) =>
    DukanStoreEngine.upsertStockItem(
      {
        industryId: profile.id,
        name,
        category: "General",
        buyingRate: roundRupee(price * 0.8),
        sellingRate: price,
        availableQty: 100,
        unit: unit.trim() || "Pc",
      },
      businessId,
    );
}
