/** What the counter sells from: every bill takes from it, bought goods come onto it, and a count puts it right. */
import { Button } from "@mantine/core";
import { useState } from "react";
import { sayPackSize } from "../../../engines/account/shelf.ts";
import { formatInr, groupIndian, parseAmount } from "../../../shared/money.ts";
import { QtyStepper } from "../../../ui/kit/fields/QtyStepper.tsx";
import { QuantityField } from "../../../ui/kit/fields/QuantityField.tsx";
import { StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useDirectory } from "../../../ui/kit/hooks/useDirectory.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { type Column, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../../ui/kit/lists/Directory.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { isStocked, type StockState, stateOnShelf, stockHealth } from "../../../ui/shop/stockHealth.ts";
import { typedUnit } from "../../../ui/shop/typedUnit.ts";
import { useOpenShelf } from "../../../ui/shop/useOpenShelf.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine, type StockItem } from "../../../utils/dukanStoreEngine/index.ts";
import { PRODUCT_CATALOG_UPDATED_EVENT } from "../../../utils/productCatalogEngine/index.ts";
import { CounterItemForm } from "./CounterItemForm.tsx";
import styles from "./Stock.module.css";

const everything = { search: "", state: "ALL" };

const badges: Readonly<Record<StockState, [BadgeTone, string]>> = {
  IN_STOCK: ["green", "IN STOCK"],
  LOW_STOCK: ["yellow", "LOW STOCK"],
  OUT_OF_STOCK: ["red", "OUT OF STOCK"],
};

export function CounterStock({ businessId }: { businessId: string }) {
  const { profile } = useIndustry();
  useOpenShelf(businessId);
  const list = useDirectory(
    everything,
    () => ({ totalPages: undefined, items: DukanStoreEngine.getStockItemsForIndustry(profile, businessId) }),
    DUKAN_STORE_UPDATED_EVENT,
  );
  const { items } = list.answer;
  const health = useStore(() => stockHealth(businessId, items, 0), PRODUCT_CATALOG_UPDATED_EVENT);
  const [edited, setEdited] = useState<StockItem>();
  return (
    <Directory
      title="Counter ka stock"
      line="Har bill yahan se ghatata hai. Price badalna ho to naam par, ginti sahi karni ho to number par tap karein."
      figures={
        <>
          <StatCard label="Items" value={groupIndian(items.length)} />
          <StatCard label="Stock value" value={formatInr(health.totalValue, "whole")} />
          <StatCard label="Low" value={groupIndian(health.lowCount)} tone={health.lowCount ? "warn" : "plain"} />
          <StatCard
            label="Out of stock"
            value={groupIndian(health.outCount)}
            tone={health.outCount ? "due" : "plain"}
          />
        </>
      }
      drawing={<PackQuestions businessId={businessId} items={items} />}
      list={list}
      search="Item ka naam ya barcode"
      filters={{
        state: [
          ["ALL", "All Stock Statuses"],
          ...Object.entries(badges).map(([state, [, word]]) => [state, word] as const),
        ],
      }}
      label="Counter stock"
      columns={columns(businessId)}
      rows={found(businessId, items, list.criteria)}
      keyOf={({ id }) => id}
      onOpen={setEdited}
      empty={{
        text: items.length > 0 ? "Is naam ka koi item nahi mila" : "Abhi koi item nahi hai",
        hint: "Naya item bill banate waqt jud jata hai.",
      }}
    >
      {edited && <CounterItemForm businessId={businessId} item={edited} onClose={() => setEdited(undefined)} />}
    </Directory>
  );
}

/** "10 box Maggi aaye": how many the shelf has now depends on what a box holds, which only the shop knows. */
function PackQuestions({ businessId, items }: { businessId: string; items: readonly StockItem[] }) {
  const [typed, setTyped] = useState<Record<string, string>>({});
  const open = items.flatMap((item) =>
    Object.entries(item.waiting ?? {}).flatMap(([unit, came]) => (came === 0 ? [] : [{ item, unit, came }])),
  );
  if (open.length === 0) return null;
  return (
    <section className={styles.packs} aria-label="Unit batayein">
      {open.map(({ item, unit, came }) => {
        const key = `${item.id} ${unit}`;
        const size = parseAmount(typed[key]);
        return (
          <form
            key={key}
            onSubmit={(event) => {
              event.preventDefault();
              if (size > 0) sayPackSize(businessId, item, unit, size);
            }}
          >
            <p>
              <b>{item.name}</b>: {groupIndian(came, "upToThree")} {unit} aaye. Ek {unit} mein kitne {item.unit}?
            </p>
            <QuantityField
              ariaLabel={`Ek ${unit} ${item.name} mein kitne ${item.unit}`}
              value={typed[key] ?? ""}
              onChange={(text) => setTyped({ ...typed, [key]: text })}
            />
            <Button type="submit" disabled={!(size > 0)}>
              Stock mein jodein
            </Button>
          </form>
        );
      })}
    </section>
  );
}

function found(businessId: string, items: readonly StockItem[], { search, state }: typeof everything): StockItem[] {
  const wanted = search.trim().toLowerCase();
  return items.filter(
    (item) =>
      `${item.name} ${item.category} ${item.barcode ?? ""}`.toLowerCase().includes(wanted) &&
      (state === "ALL" || stateOnShelf(businessId, item) === state),
  );
}

const columns = (businessId: string): Column<StockItem>[] => [
  {
    key: "name",
    label: "Item",
    phone: "name",
    cell: ({ name, category, barcode }) => (
      <NameCell name={name}>
        {category}
        {barcode && ` · BC: ${barcode}`}
      </NameCell>
    ),
  },
  {
    key: "price",
    label: "Price",
    number: true,
    cell: ({ sellingRate, unit }) => `${formatInr(sellingRate)} / ${unit}`,
  },
  {
    key: "state",
    label: "Status",
    phone: "badge",
    cell: (item) => {
      const state = stateOnShelf(businessId, item);
      const [tone, word] = state ? badges[state] : (["gray", isStocked(item) ? "ARCHIVED" : "SERVICE"] as const);
      return <StateBadge tone={tone}>{word}</StateBadge>;
    },
  },
  {
    key: "count",
    label: "On the shelf",
    width: "13rem",
    phone: "tools",
    cell: (item) =>
      isStocked(item) && (
        <QtyStepper
          qty={item.availableQty}
          label={item.name}
          text={`${groupIndian(item.availableQty, "upToThree")} ${item.unit}`}
          onStep={(step) => DukanStoreEngine.adjustStockItem(item, step, businessId)}
          onType={(counted) => DukanStoreEngine.adjustStockItem(item, counted - item.availableQty, businessId)}
          unit={typedUnit(businessId, item.unit)}
        />
      ),
  },
];
