import { Button } from "@mantine/core";
import { PackageOpen, PackageSearch, Plus } from "lucide-react";
import { memo, useEffect, useMemo, useRef, useState } from "react";
import { ItemTile, TileGrid } from "../../../ui/bills/ItemTile.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { useScannerOnPage } from "../../../ui/kit/fields/scanner.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { isDialogOpen } from "../../../ui/kit/layers/uppermost.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { currentActor } from "../../../utils/actor.ts";
import type { CounterItem } from "../items.ts";
import { useItemFinder } from "../useItemFinder.ts";
import styles from "./FastTouchPos.module.css";
import { soldLines } from "./fastBill.ts";
import type { FastBill } from "./useFastBill.ts";

const everything = "ALL";

/** Six tiles beside the bill on a counter's PC, with and without the sidebar; two on a phone. */
const sixInARow = "clamp(7rem, (100% - 2.5rem) / 6, 8.25rem)";

const NewItemKey = memo(function NewItemKey({ onNewItem }: Pick<ItemsPanelProps, "onNewItem">) {
  return (
    <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => onNewItem({})}>
      New item
    </Button>
  );
});

interface ItemsPanelProps {
  fast: FastBill;
  onNewItem(known: { barcode?: string; name?: string }): void;
}

export function ItemsPanel({ fast, onNewItem }: ItemsPanelProps) {
  const { draft, items, add, remove, touchedId } = fast;
  const isNarrow = useNarrow();
  // A green mark on soap says nothing; on a sweet it is what people look for.
  const isKitchenFood = useIndustry().activeIndustry === "SWEETS_BAKERY_FOOD";
  const { counts, extraItems, editedBill } = fast.open;
  const sold = useMemo(() => soldLines(editedBill), [editedBill]);
  const offered = useMemo(() => {
    // A batch of what is on the shelf is changed on its line; a tile more of the same name would only be mistaken for it.
    const isOnShelf = (id: string) => items.some((item) => item.id === sold.get(id)?.id);
    return extraItems.length ? [...items, ...extraItems.filter(({ id }) => !isOnShelf(id))] : items;
  }, [items, extraItems, sold]);
  const categories = useMemo(() => [everything, ...new Set(offered.map(({ category }) => category))], [offered]);
  const [chosen, setCategory] = useState(everything);
  const category = categories.includes(chosen) ? chosen : everything;

  const finder = useItemFinder<CounterItem>({
    items: offered,
    onAdd: add,
    addsScans: true,
    onScan: () => setCategory(everything),
    onUnknown: (barcode) => onNewItem({ barcode }),
  });
  const shown = useMemo(
    () => (category === everything ? finder.found : finder.found.filter((item) => item.category === category)),
    [finder.found, category],
  );
  useScannerOnPage(finder.onKeyDownCapture);

  // Not in the search itself, which would open a phone's keyboard: from here it is one Tab or one letter away.
  const start = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // On a slow till the screen may arrive when somebody already types into a dialog over it.
    if (!isDialogOpen()) start.current?.focus({ preventScroll: true });
  }, []);
  // The button that closed a bill, or began the next one, is out of sight and leaves the keyboard nowhere.
  const { savedBill } = draft;
  // biome-ignore lint/correctness/useExhaustiveDependencies: looks whenever a bill was closed or begun
  useEffect(() => {
    const left = document.activeElement;
    const isNowhere = left === document.body || left?.checkVisibility?.({ visibilityProperty: true }) === false;
    if (isNowhere && !isDialogOpen()) start.current?.focus({ preventScroll: true });
  }, [savedBill]);

  return (
    <div
      ref={start}
      className={styles.items}
      tabIndex={-1}
      role="group"
      aria-label="Items"
      onKeyDown={finder.onKeyDown}
    >
      <div className={styles.tools}>
        <SearchBox
          ref={finder.search.ref}
          value={finder.text}
          placeholder="Search item"
          onChange={finder.setText}
          onEnter={finder.search.onEnter}
        />
        <Chips items={categories} value={category} onChange={setCategory} label="Category" />
        {/* A phone has it in the page bar. */}
        {!isNarrow && <NewItemKey onNewItem={onNewItem} />}
      </div>
      <div
        ref={finder.tiles.ref}
        className={styles.tiles}
        role="group"
        aria-label="Tiles"
        onKeyDown={finder.tiles.onKeyDown}
        onBlur={finder.tiles.onBlur}
      >
        {offered.length === 0 ? (
          <EmptyText
            icon={<PackageOpen size={24} />}
            hint={
              // Somebody new at a phone of his own would think that the shop has nothing to sell.
              currentActor().role === "STAFF"
                ? "Saman doosre device par ho to malik use Backup & Data se yahan la sakte hain."
                : "Naam aur price kaafi hai. Phir ek tap se bill banega."
            }
            actionLabel="Pehla item jodein"
            onAction={() => onNewItem({})}
          >
            Abhi koi item nahi hai
          </EmptyText>
        ) : shown.length === 0 ? (
          <EmptyText
            icon={<PackageSearch size={24} />}
            hint="Naam ka koi aur hissa likhein, ya naya item jodein."
            actionLabel={`"${finder.text.trim()}" jodein`}
            onAction={() => {
              onNewItem({ name: finder.text.trim() });
              finder.setText("");
            }}
          >
            Koi item nahi mila
          </EmptyText>
        ) : (
          <TileGrid label="Items" min={sixInARow} items={shown}>
            {(item) => (
              <ItemTile
                key={item.id}
                id={item.id}
                name={item.name}
                price={sold.get(item.id)?.price ?? item.price}
                veg={isKitchenFood ? "item" : undefined}
                sub={item.unit}
                badge={counts[item.id] ? `${counts[item.id]}x` : undefined}
                touched={item.id === touchedId}
                onAdd={finder.addFromTile}
                onRemove={remove}
              />
            )}
          </TileGrid>
        )}
      </div>
    </div>
  );
}
