import { type IndustryType, sellsSinglePieces } from "../../config/industryRegistry/counter.ts";
import { parseAmount, roundRupee } from "../../shared/money.ts";
import { isService } from "../../shared/units.ts";
import { useIndustry } from "../../ui/page/useIndustry.ts";
import { DukanStoreEngine, type StockItem } from "../../utils/dukanStoreEngine/index.ts";

export interface NewItem {
  name: string;
  price: number;
  unit: string;
  /** As typed; what is left empty is assumed, and can be corrected in the stock. */
  onShelf: string;
  cost: string;
  barcode: string;
}

/** Of a phone there is one, of soap there are many, and a haircut never runs out. */
export const assumedOnShelf = (industry: IndustryType): number => (sellsSinglePieces(industry) ? 1 : 100);
export const assumedCost = (price: number): number => roundRupee(price * 0.8);

/** Puts a thing on the shelf while the customer waits. */
export function useNewItem(businessId: string): (item: NewItem) => StockItem {
  const { profile } = useIndustry();
  return ({ name, price, unit, onShelf, cost, barcode }) =>
    DukanStoreEngine.upsertStockItem(
      {
        industryId: profile.id,
        name,
        category: "General",
        buyingRate: isService(unit) ? 0 : cost.trim() ? parseAmount(cost) : assumedCost(price),
        sellingRate: price,
        availableQty: onShelf.trim() ? parseAmount(onShelf) : assumedOnShelf(profile.id),
        // The only one of its kind is not running low.
        ...(!onShelf.trim() && sellsSinglePieces(profile.id) && { minStockLevel: 0 }),
        unit: unit.trim() || "Pc",
        barcode,
      },
      businessId,
    );
}
