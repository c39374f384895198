/** What a customer sees of a store, and what lies in the cart; priced anew at every tap and whenever the shelf changes. */
import { useCallback, useEffect, useMemo, useState } from "react";
import { INVENTORY_UPDATED_EVENT } from "../../engines/inventory/index.ts";
import {
  onlineStoreEngine as engine,
  type FulfillmentMode,
  ONLINE_STORE_UPDATED_EVENT,
  type OnlineStore,
  type OrderedProduct,
  type StorefrontProduct,
} from "../../engines/onlineStore/index.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { DUKAN_STORE_UPDATED_EVENT } from "../../utils/dukanStoreEngine/index.ts";
import { PRODUCT_CATALOG_UPDATED_EVENT } from "../../utils/productCatalogEngine/index.ts";

const shelfEvents = [
  ONLINE_STORE_UPDATED_EVENT,
  INVENTORY_UPDATED_EVENT,
  PRODUCT_CATALOG_UPDATED_EVENT,
  DUKAN_STORE_UPDATED_EVENT,
];

/** A shop's counter may have sold since the back office last looked at the shelf. */
export function useFilledShelf(businessId: string): void {
  useEffect(() => {
    void import("../../engines/account/shelf.ts").then(({ fillShelf }) => fillShelf(businessId));
  }, [businessId]);
}

/** Either switch of the settings closes the shop: no orders for now, or not today. */
export const takesOrders = ({ settings }: OnlineStore): boolean =>
  settings.orderAcceptanceEnabled && settings.businessHours.isOpenToday;

export type Storefront = ReturnType<typeof useStorefront>;
const nothing: readonly StorefrontProduct[] = [];

export function useStorefront(businessId: string, defaultStoreSlug?: string) {
  useFilledShelf(businessId);
  const stores = useStore(() => engine.listOnlineStores(businessId), ONLINE_STORE_UPDATED_EVENT);
  const [chosenId, choose] = useState<string>();
  const store: OnlineStore | undefined =
    stores.find(({ storeId }) => storeId === chosenId) ??
    stores.find(({ slug }) => slug === defaultStoreSlug) ??
    stores[0];
  const storeId = store?.storeId ?? "";
  const catalogue = useStore(() => (storeId ? engine.getStorefrontCatalog(businessId, storeId) : nothing), shelfEvents);

  const [lines, setLines] = useState<readonly OrderedProduct[]>([]);
  // What was only known at the counter gets another id with its first order, and may lie in this cart, too.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the catalogue says when
  useEffect(() => {
    const idNow = (id: string) => engine.getStorefrontProduct(businessId, storeId, id)?.productId ?? id;
    setLines((now) =>
      now.some(({ productId }) => idNow(productId) !== productId)
        ? now.map(({ productId, quantity }) => ({ productId: idNow(productId), quantity }))
        : now,
    );
  }, [businessId, storeId, catalogue]);
  const [wantedMode, setMode] = useState<FulfillmentMode>("DELIVERY");
  const modes = store?.settings.fulfillmentModes ?? [];
  const mode = modes.includes(wantedMode) || modes.length === 0 ? wantedMode : modes[0]!;
  // biome-ignore lint/correctness/useExhaustiveDependencies: prices and stock of the catalogue, and the store's own rules
  const cart = useMemo(
    () => engine.calculateStorefrontCart(businessId, storeId, lines, mode),
    [businessId, storeId, lines, mode, catalogue, store],
  );

  const step = useCallback(
    (productId: string, by: number) =>
      setLines((now) => {
        const known = now.find((line) => line.productId === productId);
        if (!known) return by > 0 ? [...now, { productId, quantity: by }] : now;
        return now.flatMap((line) => {
          if (line !== known) return [line];
          const quantity = line.quantity + by;
          return quantity > 0 ? [{ productId, quantity }] : [];
        });
      }),
    [],
  );

  return {
    stores,
    store,
    chooseStore: (id: string) => {
      choose(id);
      setLines([]);
    },
    catalogue,
    lines,
    step,
    clearCart: () => setLines([]),
    mode,
    modes,
    setMode,
    cart,
  };
}
