import { Switch } from "@mantine/core";
import { ShoppingBag } from "lucide-react";
import { useMemo, useState } from "react";
import { INVENTORY_UPDATED_EVENT } from "../../../engines/inventory/index.ts";
import {
  onlineStoreEngine as engine,
  goodsOnOffer,
  ONLINE_STORE_UPDATED_EVENT,
  type OnlineStore,
  type StorefrontProduct,
} from "../../../engines/onlineStore/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../../ui/kit/lists/VirtualList.tsx";
import type { ViewActor } from "../../../ui/page/view.ts";
import { DUKAN_STORE_UPDATED_EVENT } from "../../../utils/dukanStoreEngine/index.ts";
import { PRODUCT_CATALOG_UPDATED_EVENT } from "../../../utils/productCatalogEngine/index.ts";
import { useFilledShelf } from "../useStorefront.ts";

const events = [
  ONLINE_STORE_UPDATED_EVENT,
  INVENTORY_UPDATED_EVENT,
  PRODUCT_CATALOG_UPDATED_EVENT,
  DUKAN_STORE_UPDATED_EVENT,
];

export function ProductsTab({ store, actor }: { store: OnlineStore; actor: ViewActor }) {
  const { businessId, storeId } = store;
  useFilledShelf(businessId);
  const [search, setSearch] = useState("");
  const goods = useStore(() => goodsOnOffer(store), events);
  const found = useMemo(() => {
    const sought = search.trim().toLowerCase();
    return goods.filter(({ product }) => `${product.name}\n${product.category}`.toLowerCase().includes(sought));
  }, [goods, search]);
  const hidden = goods.filter(({ isHidden }) => isHidden).length;
  return (
    <Sheet>
      <SearchBox value={search} placeholder="Saman dhoondein" onChange={setSearch} />
      <p>
        {goods.length - hidden} dikh rahe hain, {hidden} chhupe hain
      </p>
      {goods.length === 0 && (
        <EmptyText
          icon={<ShoppingBag size={24} />}
          hint="Stock ya Products mein item jodein: woh yahan apne aap aata hai."
        >
          Abhi dukaan mein koi saman nahi hai
        </EmptyText>
      )}
      <VirtualList items={found} keyOf={({ product }) => product.productId} label="Products">
        {({ product, isHidden }) => (
          <ListRow
            name={product.name}
            details={`${product.category} · ${stockText(product)}`}
            amount={formatInr(product.sellingPrice)}
            tools={
              <Switch
                aria-label={`Show ${product.name} online`}
                checked={!isHidden}
                onChange={(event) =>
                  engine.setProductVisibility(
                    businessId,
                    storeId,
                    product.productId,
                    event.currentTarget.checked ? "VISIBLE" : "HIDDEN",
                    { id: actor.id, name: actor.name },
                  )
                }
              />
            }
          />
        )}
      </VirtualList>
    </Sheet>
  );
}

const stockText = ({ availableStock, unit }: StorefrontProduct): string =>
  Number.isFinite(availableStock) ? `${availableStock} ${unit}` : unit;
