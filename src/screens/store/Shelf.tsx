import { PackageSearch, ShoppingBag } from "lucide-react";
import { useCallback, useDeferredValue, useLayoutEffect, useMemo, useRef, useState } from "react";
import { isTaxInPrice, type OnlineStore, type StorefrontProduct } from "../../engines/onlineStore/index.ts";
import { oncePerVersion } from "../../shared/lists.ts";
import { readablePhone } from "../../shared/phones.ts";
import { countOf } from "../../shared/words.ts";
import { Key } from "../../ui/kit/fields/Light.tsx";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { focusTile, TileKeys } from "../../ui/kit/fields/TileKeys.tsx";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { BottomBar } from "../../ui/kit/layers/BottomBar.tsx";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { VirtualList } from "../../ui/kit/lists/VirtualList.tsx";
import { CartLines, CartTotal } from "./Cart.tsx";
import { Buy, ProductCard, StockWord } from "./ProductCard.tsx";
import { ProductPicture } from "./ProductPicture.tsx";
import styles from "./Shelf.module.css";
import { TrackOrder } from "./TrackOrder.tsx";
import type { Storefront } from "./useStorefront.ts";

const everything = "ALL";

interface ShelfProps {
  front: Storefront;
  store: OnlineStore;
  onCheckout(): void;
}

export function Shelf({ front, store, onCheckout }: ShelfProps) {
  const { catalogue, lines, step, cart } = front;
  const isNarrow = useNarrow();
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState(everything);
  const [openId, setOpenId] = useState<string>();
  const [isCartOpen, setCartOpen] = useState(false);
  const searchBox = useRef<HTMLInputElement>(null);
  const list = useRef<HTMLDivElement>(null);
  const columns = useColumns(list);
  const open = useCallback(({ productId }: StorefrontProduct) => setOpenId(productId), []);

  const categories = useMemo(() => [...new Set(catalogue.map((product) => product.category))], [catalogue]);
  const chosen = categories.includes(category) ? category : everything;
  const sought = useDeferredValue(search.trim().toLowerCase());
  const found = useMemo(
    () =>
      catalogue.filter(
        (product) =>
          (chosen === everything || product.category === chosen) && (!sought || textOf(product).includes(sought)),
      ),
    [catalogue, chosen, sought],
  );
  const rows = useMemo(() => inRows(found, columns), [found, columns]);
  const quantities = useMemo(() => new Map(lines.map(({ productId, quantity }) => [productId, quantity])), [lines]);

  const opened = catalogue.find(({ productId }) => productId === openId);
  const propsOf = (product: StorefrontProduct) => ({
    product,
    quantity: quantities.get(product.productId) ?? 0,
    isInclusive: isTaxInPrice(store, product),
    onStep: step,
  });

  return (
    <div className={styles.page}>
      <main className={styles.shelf}>
        <StoreHead store={store} businessId={store.businessId} />
        <div className={styles.tools}>
          <SearchBox
            ref={searchBox}
            value={search}
            placeholder="Search item"
            onChange={setSearch}
            onEnter={() => focusTile(list.current, found[0]?.name)}
          />
          <Chips items={[everything, ...categories]} value={chosen} onChange={setCategory} label="Category" />
        </div>
        {catalogue.length === 0 ? (
          <EmptyText
            icon={<ShoppingBag size={24} />}
            hint="Jo saman Stock ya Products mein hai, wahi yahan dikhta hai."
          >
            Abhi yahan koi saman nahi hai
          </EmptyText>
        ) : (
          found.length === 0 && (
            <EmptyText icon={<PackageSearch size={24} />}>Is naam ka saman yahan nahi hai</EmptyText>
          )
        )}
        <div ref={list} className={styles.list}>
          <TileKeys search={searchBox}>
            <VirtualList
              items={rows}
              keyOf={(row) => row[0]!.productId}
              rowHeight={isNarrow ? 340 : 330}
              firstRows={4}
              label="Products"
            >
              {(row) => (
                <div className={styles.row} style={{ gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}>
                  {row.map((product) => (
                    <ProductCard key={product.productId} {...propsOf(product)} onOpen={open} />
                  ))}
                </div>
              )}
            </VirtualList>
          </TileKeys>
        </div>
        {isNarrow && cart.itemCount > 0 && (
          <BottomBar
            summary={countOf(cart.itemCount, "item")}
            total={cart.grandTotal}
            action={<MainButton onClick={() => setCartOpen(true)}>View Cart →</MainButton>}
          />
        )}
      </main>
      {!isNarrow && (
        <aside className={styles.cart} aria-label="Your cart">
          <h2>Your cart</h2>
          <div className={styles.scroll}>
            <CartLines front={front} store={store} />
          </div>
          <CartTotal front={front} store={store} onCheckout={onCheckout} />
        </aside>
      )}
      {isNarrow && isCartOpen && (
        <Dialog
          title="Your cart"
          onClose={() => setCartOpen(false)}
          footer={<CartTotal front={front} store={store} onCheckout={onCheckout} />}
        >
          <CartLines front={front} store={store} />
        </Dialog>
      )}
      {opened && (
        <Dialog title={opened.name} subtitle={opened.category} width={440} onClose={() => setOpenId(undefined)}>
          <div className={styles.detail}>
            <ProductPicture {...opened} />
            {opened.description && <p>{opened.description}</p>}
            <p className={styles.details}>
              Per {opened.unit}
              {opened.taxRate > 0 && ` · GST ${opened.taxRate}%`}
              {opened.sku && ` · ${opened.sku}`}
            </p>
            <StockWord stock={opened.availableStock} />
            <Buy {...propsOf(opened)} />
          </div>
        </Dialog>
      )}
    </div>
  );
}

const textOf = oncePerVersion(({ name, category, sku }: StorefrontProduct): string =>
  [name, category, sku].join("\n").toLowerCase(),
);

function inRows<T>(items: readonly T[], columns: number): T[][] {
  const rows: T[][] = [];
  for (let at = 0; at < items.length; at += columns) rows.push(items.slice(at, at + columns));
  return rows;
}

const narrowestCard = 200;

/** How many products stand side by side; two at least, as on a phone. */
function useColumns(list: React.RefObject<HTMLElement | null>): number {
  const [columns, setColumns] = useState(2);
  useLayoutEffect(() => {
    const element = list.current;
    if (!element) return;
    const measure = () => setColumns(Math.max(2, Math.floor(element.clientWidth / narrowestCard)));
    measure();
    const observer = new ResizeObserver(measure);
    observer.observe(element);
    return () => observer.disconnect();
  }, [list]);
  return columns;
}

function StoreHead({ store, businessId }: { store: OnlineStore; businessId: string }) {
  const [isTracking, setTracking] = useState(false);
  const { storeName, address, contactPhone, settings, slug } = store;
  const place = [address.addressLine1, address.city].filter(Boolean).join(", ");
  const { openTime, closeTime, isOpenToday } = settings.businessHours;
  return (
    <>
      <header className={styles.head}>
        <span className={styles.monogram} aria-hidden>
          {[...storeName][0]}
        </span>
        <div>
          <h1>{storeName}</h1>
          <p>
            {[place, readablePhone(contactPhone), isOpenToday ? `${openTime} – ${closeTime}` : "Abhi band"]
              .filter(Boolean)
              .map((fact) => (
                <span key={fact}>{fact}</span>
              ))}
          </p>
        </div>
        <Key
          tone="tool"
          label="Track order"
          icon={<PackageSearch size={20} aria-hidden />}
          onClick={() => setTracking(true)}
        >
          <span className={styles.wide}>Track order</span>
        </Key>
      </header>
      {settings.bannerMessage && <p className={styles.banner}>{settings.bannerMessage}</p>}
      <p className={styles.note}>Yeh store abhi isi device par khulta hai; /store/{slug} internet par nahi.</p>
      {isTracking && <TrackOrder businessId={businessId} store={store} onClose={() => setTracking(false)} />}
    </>
  );
}
