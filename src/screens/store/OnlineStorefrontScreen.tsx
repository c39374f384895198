import { Select } from "@mantine/core";
import { Store } from "lucide-react";
import { useState } from "react";
import type { OnlineOrder } from "../../engines/onlineStore/index.ts";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { Checkout } from "./Checkout.tsx";
import { OrderProgress } from "./OrderProgress.tsx";
import { Shelf } from "./Shelf.tsx";
import { useStorefront } from "./useStorefront.ts";

export default function OnlineStorefrontScreen({ businessId, openView }: ViewProps) {
  return <Storefront businessId={businessId} onOpenStore={() => openView("online-store-admin")} />;
}

interface StorefrontProps {
  businessId: string;
  defaultStoreSlug?: string;
  /** Where the owner opens a store. */
  onOpenStore(): void;
}

/** The store as its customers have it: the shelf, the way to an order, and the order itself. */
export function Storefront({ businessId, defaultStoreSlug, onOpenStore }: StorefrontProps) {
  const front = useStorefront(businessId, defaultStoreSlug);
  const [isCheckingOut, setCheckingOut] = useState(false);
  const [placed, setPlaced] = useState<OnlineOrder>();
  const { store, stores } = front;
  if (!store) {
    return (
      <EmptyText
        icon={<Store size={24} />}
        hint="Naam likhein, aur aapka saman customer ke phone par."
        actionLabel="Online store kholein"
        onAction={onOpenStore}
      >
        Abhi koi online store nahi hai
      </EmptyText>
    );
  }
  const picker = stores.length > 1 && (
    <PageTools>
      <Select
        aria-label="Store"
        data={stores.map(({ storeId, storeName }) => ({ value: storeId, label: storeName }))}
        value={store.storeId}
        onChange={(storeId) => {
          if (!storeId) return;
          front.chooseStore(storeId);
          setCheckingOut(false);
          setPlaced(undefined);
        }}
      />
    </PageTools>
  );
  return (
    <>
      {picker}
      {placed ? (
        <OrderProgress
          businessId={businessId}
          orderId={placed.orderId}
          store={store}
          onLeave={() => setPlaced(undefined)}
        />
      ) : isCheckingOut && front.cart.items.length > 0 ? (
        <Checkout
          front={front}
          store={store}
          onBack={() => setCheckingOut(false)}
          onPlaced={(order) => {
            setPlaced(order);
            front.clearCart();
            setCheckingOut(false);
          }}
        />
      ) : (
        <Shelf front={front} store={store} onCheckout={() => setCheckingOut(true)} />
      )}
    </>
  );
}
