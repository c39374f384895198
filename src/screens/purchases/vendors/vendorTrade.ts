import { RawMaterialSupplierEngine as khata } from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";

/** A restaurant buys its chicken first; any other shop begins with kirana, and ends with meat. */
export function useVendorTrade(businessId: string) {
  const { activeIndustry } = useIndustry();
  const categories = khata.getCategories(businessId);
  if (activeIndustry === "RESTAURANT_CAFE_KESTRAVA") return { categories, example: "e.g. Chicken" };
  return { categories: categories.toSorted((a, b) => rankOf(a) - rankOf(b)), example: "e.g. Atta 50 kg" };
}

const rankOf = (category: string): number => {
  if (category.startsWith("Kirana")) return 0;
  return /^(Chicken|Mutton) /.test(category) ? 2 : 1;
};
