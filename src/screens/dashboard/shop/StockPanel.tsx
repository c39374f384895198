import { Button } from "@mantine/core";
import { PackageOpen } from "lucide-react";
import { useMemo, useState } from "react";
import { formatInr, groupIndian } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { QtyStepper } from "../../../ui/kit/fields/QtyStepper.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { isStocked, type StockState, stateOnShelf, stockHealth } from "../../../ui/shop/stockHealth.ts";
import { typedUnit } from "../../../ui/shop/typedUnit.ts";
import { useOpenShelf } from "../../../ui/shop/useOpenShelf.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine, type StockItem } from "../../../utils/dukanStoreEngine/index.ts";
import { PRODUCT_CATALOG_UPDATED_EVENT } from "../../../utils/productCatalogEngine/index.ts";
import styles from "../Dashboard.module.css";
import type { Layer } from "../layers.ts";

interface StockPanelProps {
  businessId: string;
  hideBuyingRate: boolean;
  onOpen(layer: Layer): void;
}

const firstCards = 12;

/** What is on the shelf, to be corrected by a tap where it is wrong. */
export function StockPanel({ businessId, hideBuyingRate, onOpen }: StockPanelProps) {
  const { profile } = useIndustry();
  useOpenShelf(businessId);
  const items = useStore(
    () => DukanStoreEngine.getStockItemsForIndustry(profile, businessId).filter(isStocked),
    DUKAN_STORE_UPDATED_EVENT,
  );
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState("ALL");
  const [cards, setCards] = useState(firstCards);
  const health = useStore(
    () => stockHealth(businessId, items, DukanStoreEngine.getSummary(businessId).stockValue),
    PRODUCT_CATALOG_UPDATED_EVENT,
  );
  const categories = useMemo(() => ["ALL", ...new Set(items.map((item) => item.category))], [items]);
  const wanted = search.trim().toLowerCase();
  const found = items.filter(
    (item) =>
      (category === "ALL" || item.category === category) &&
      (item.name.toLowerCase().includes(wanted) || item.category.toLowerCase().includes(wanted)),
  );

  return (
    <section className={styles.section}>
      <PageTitle section title="Stock" line={countOf(health.totalItems, "item")} />
      <StatStrip small="row" label="Stock">
        {!hideBuyingRate && <StatCard label="Stock value" value={formatInr(health.totalValue, "whole")} />}
        <StatCard
          label="In stock"
          value={groupIndian(health.healthyCount)}
          onClick={() => onOpen({ is: "stock", mode: "AVAILABLE" })}
        />
        <StatCard
          label="Low"
          value={groupIndian(health.lowCount)}
          tone={health.lowCount ? "warn" : "plain"}
          onClick={() => onOpen({ is: "stock", mode: "LOW" })}
        />
        <StatCard
          label="Out of stock"
          value={groupIndian(health.outCount)}
          tone={health.outCount ? "due" : "plain"}
          onClick={() => onOpen({ is: "stock", mode: "LOW" })}
        />
      </StatStrip>
      {items.length === 0 ? (
        <EmptyText icon={<PackageOpen />} hint="Naya item bill banate waqt bhi jud jata hai.">
          Abhi stock mein koi item nahi hai
        </EmptyText>
      ) : (
        <>
          <div className={styles.filters}>
            <SearchBox value={search} placeholder="Search stock..." onChange={setSearch} />
            <Chips label="Category" items={categories} value={category} onChange={setCategory} />
          </div>
          <div className={styles.cards}>
            {found.slice(0, cards).map((item) => (
              <StockCard key={item.id} item={item} businessId={businessId} hideBuyingRate={hideBuyingRate} />
            ))}
          </div>
          {found.length === 0 && <EmptyText>Is naam ka koi item nahi mila</EmptyText>}
          {found.length > cards && (
            <Button variant="subtle" color="accent" onClick={() => setCards(cards + 5 * firstCards)}>
              Aur dikhayein ({groupIndian(found.length - cards)})
            </Button>
          )}
        </>
      )}
    </section>
  );
}

const badges: Record<StockState, string> = { OUT_OF_STOCK: "🔴 Out", LOW_STOCK: "🟡 Low", IN_STOCK: "🟢 In Stock" };

interface StockCardProps extends Pick<StockPanelProps, "businessId" | "hideBuyingRate"> {
  item: StockItem;
}

function StockCard({ item, businessId, hideBuyingRate }: StockCardProps) {
  const { name, category, unit, availableQty } = item;
  const state = stateOnShelf(businessId, item);
  return (
    <article className={styles.card}>
      <div className={styles.cardHead}>
        <b title={name} translate="no">
          {name}
        </b>
        <span>{state ? badges[state] : "Archived"}</span>
      </div>
      <p translate="no">{category}</p>
      <div className={styles.cardFoot}>
        <p>
          {!hideBuyingRate && <>Buy: {formatInr(item.buyingRate)} · </>}Sell: {formatInr(item.sellingRate)}
        </p>
        <QtyStepper
          qty={availableQty}
          label={name}
          text={`${groupIndian(availableQty, "upToThree")} ${unit}`}
          onStep={(step) => DukanStoreEngine.adjustStockItem(item, step, businessId)}
          onType={(counted) => DukanStoreEngine.adjustStockItem(item, counted - availableQty, businessId)}
          unit={typedUnit(businessId, unit)}
        />
      </div>
    </article>
  );
}
