import { useCallback, useEffect, useRef, useState } from "react";
import { sentenceOf } from "../../../shared/refused.ts";
import { ApiClient } from "../../../utils/apiClient.ts";
import { productCatalogEngine } from "../../../utils/productCatalogEngine/index.ts";

const productsHere = (businessId: string): readonly object[] => {
  try {
    return productCatalogEngine.getBusinessProducts(businessId);
  } catch {
    return [];
  }
};

/** The products that the server keeps for the shop; where it has none, or can't be reached, those of the page. */
export function useInventory(businessId: string) {
  const [products, setProducts] = useState(() => productsHere(businessId));
  const [loading, setLoading] = useState(false);
  const [error, setError] = useState<string>();
  const lastTurn = useRef(0);

  const refresh = useCallback(async () => {
    if (!businessId) return;
    const turn = ++lastTurn.current;
    setLoading(true);
    setError(undefined);
    let found: readonly object[] = [];
    let failure: string | undefined;
    try {
      ApiClient.setTenantId(businessId);
      const headers = { "x-tenant-id": businessId };
      const answer = await ApiClient.get<{ products?: object[] }>("/api/inventory/products", headers);
      if (Array.isArray(answer?.products)) found = answer.products;
    } catch (reason) {
      failure = sentenceOf(reason, "Failed to fetch inventory from server");
      console.warn("[useInventory] Falling back to local catalog store:", failure);
    }
    // Another shop was chosen meanwhile, or the screen has gone.
    if (turn !== lastTurn.current) return;
    setProducts(found.length > 0 ? found : productsHere(businessId));
    setError(failure);
    setLoading(false);
  }, [businessId]);

  useEffect(() => {
    void refresh();
    return () => void lastTurn.current++;
  }, [refresh]);
  return { products, loading, error, refresh };
}
