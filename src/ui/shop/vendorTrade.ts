import {
  RawMaterialSupplierEngine as khata,
  RAW_MATERIAL_SUPPLIER_CATEGORIES,
} from "../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { useIndustry } from "../page/useIndustry.ts";

/**
 * From whom a shop buys, what, and in which unit. A restaurant buys its chicken first, a grocer his masala; a phone shop
 * buys pieces, and neither.
 */
export function useVendorTrade(businessId: string) {
  const { profile, isRestaurant } = useIndustry();
  const known = khata.getCategories(businessId);
  if (isRestaurant) {
    return { categories: known, example: "e.g. Chicken", examples: "e.g. Fresh Mutton / Chicken / Onion", unit: "Kg" };
  }
  const categories = known.toSorted((a, b) => rankOf(a) - rankOf(b));
  // Food is weighed, and comes from the market.
  if (profile.purchases === "Rashan") {
    return { categories, example: "e.g. Atta 50 kg", examples: "e.g. Cheeni / Aata / Tel", unit: "Kg" };
  }
  const taken = new Set<string>(khata.getState(businessId).suppliers.map(({ category }) => category));
  const own = categories.filter((name) => taken.has(name) || !ofKitchens.has(name));
  return { categories: ["General", ...own.filter((name) => name !== "General")], unit: "Pc" };
}

const ofKitchens = new Set<string>(RAW_MATERIAL_SUPPLIER_CATEGORIES);

const rankOf = (category: string): number => {
  if (category.startsWith("Kirana")) return 0;
  return /^(Chicken|Mutton) /.test(category) ? 2 : 1;
};
