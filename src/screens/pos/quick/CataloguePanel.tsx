import { Button, TextInput } from "@mantine/core";
import { ScanBarcode } from "lucide-react";
import type { FormEvent } from "react";
import { ItemTile, TileGrid } from "../../../ui/bills/ItemTile.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import type { useItemFinder } from "../useItemFinder.ts";
import styles from "./QuickBillingPos.module.css";
import type { QuickItem } from "./quickBill.ts";
import type { useQuickBill } from "./useQuickBill.ts";

interface CataloguePanelProps {
  quick: ReturnType<typeof useQuickBill>;
  finder: ReturnType<typeof useItemFinder<QuickItem>>;
}

export function CataloguePanel({ quick, finder }: CataloguePanelProps) {
  const isNarrow = useNarrow();
  const inCart = new Set(quick.draft.lines.map(({ id }) => id));
  return (
    <section className={styles.catalogue} aria-label="Saman">
      <div className={styles.head}>
        <SearchBox
          ref={finder.search.ref}
          // On a phone it would bring up the keyboard over the items.
          autoFocus={!isNarrow}
          icon={<ScanBarcode size={20} aria-hidden />}
          value={finder.text}
          placeholder="Barcode scan karein ya Saman ka naam likhein (e.g. Aata, Tea)..."
          onChange={finder.setText}
          onEnter={finder.search.onEnter}
        />
        <p className={styles.count}>Shop Catalog ({finder.found.length}):</p>
      </div>
      <div
        className={styles.tiles}
        ref={finder.tiles.ref}
        role="group"
        aria-label="Catalog"
        onKeyDown={finder.tiles.onKeyDown}
        onBlur={finder.tiles.onBlur}
      >
        {finder.found.length === 0 ? (
          <EmptyText>Catalog starts blank (0 demo items). Add items below to bill right away!</EmptyText>
        ) : (
          <TileGrid label="Shop Catalog" min="9.5rem" items={finder.found}>
            {(item) => (
              <ItemTile
                key={item.id}
                low
                id={item.id}
                name={item.name}
                price={item.price}
                hint={`GST ${item.gstRate}%`}
                selected={inCart.has(item.id)}
                onAdd={finder.addFromTile}
              />
            )}
          </TileGrid>
        )}
      </div>
      <CustomItemForm quick={quick} />
    </section>
  );
}

function CustomItemForm({ quick }: Pick<CataloguePanelProps, "quick">) {
  const { draft, set, addCustomItem } = quick;
  const submit = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault();
    const [name, price] = event.currentTarget.querySelectorAll("input");
    // Enter behind the name leads to the price, and Enter there to the next name.
    const isAdded = addCustomItem();
    (isAdded || !draft.customName.trim() ? name : price)?.focus();
  };
  const typed = draft.customName.trim() || draft.customPrice;
  return (
    <form className={styles.custom} onSubmit={submit} aria-label="Custom Saman" data-keep-clear="">
      <p>+ Custom Saman Likhein (Instant Add)</p>
      <div>
        <TextInput
          aria-label="Item name"
          placeholder="Item name (e.g. Special Ghee)"
          autoComplete="off"
          // The customer has it in the hand, and would leave without paying for it.
          data-unread={typed ? `${typed} abhi bill mein nahi hai. Add karein ya mita dein.` : undefined}
          value={draft.customName}
          onChange={(event) => set({ customName: event.currentTarget.value })}
        />
        <MoneyField
          placeholder="₹ Price"
          prefix=""
          value={draft.customPrice}
          onChange={(customPrice) => set({ customPrice })}
        />
        <Button type="submit" variant="default">
          Add
        </Button>
      </div>
    </form>
  );
}
