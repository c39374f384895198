import { Button } from "@mantine/core";
import { CalendarCheck, RefreshCw } from "lucide-react";
import { useCallback, useState } from "react";
import { DishTile, type TileDish } from "../../ui/dishes/DishTile.tsx";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { BottomBar } from "../../ui/kit/layers/BottomBar.tsx";
import { PageBar, PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import styles from "./KitPage.module.css";
import { dishes } from "./samples.ts";

export function WaiterPlate() {
  const [tab, setTab] = useState("order");
  const [search, setSearch] = useState("");
  const [category, setCategory] = useState("All");
  const [draft, setDraft] = useState<Record<string, number>>({ "Paneer Butter Masala": 1, "Butter Naan": 4 });
  const step = useCallback(
    (dish: TileDish, _portion: string, by: number) =>
      setDraft((old) => ({ ...old, [dish.id]: (old[dish.id] ?? 0) + by })),
    [],
  );
  const add = useCallback((dish: TileDish) => step(dish, "FULL", 1), [step]);
  return (
    <div className={styles.screen}>
      <PageBar name="Waiter App" onBack={() => {}}>
        <Button variant="subtle" color="gray" aria-label="Sync" px="xs">
          <RefreshCw size={18} />
        </Button>
        <Button variant="subtle" color="gray" leftSection={<CalendarCheck size={18} />}>
          Haziri
        </Button>
      </PageBar>
      <div className={styles.scrolling}>
        <div className={styles.waiterHead}>
          <PageTitle
            section
            title="Waiter Table & Order App · Swad Sangam"
            line="Waiter: Raju (Auto-stamped on every KOT)"
          />
        </div>
        <Tabs
          grow
          items={[
            { value: "tables", label: "1. Tables" },
            { value: "order", label: "2. Take Order (2)" },
            { value: "kitchen", label: "3. Kitchen (3)" },
          ]}
          value={tab}
          onChange={setTab}
          label="Waiter steps"
        />
        <div className={styles.waiterTools}>
          <div className={styles.searchAndDiet}>
            <SearchBox value={search} placeholder="Search dish..." onChange={setSearch} icon={null} />
            <Chips
              tight
              items={[
                { value: "ALL", label: "All" },
                { value: "VEG", label: "🟢 Veg" },
                { value: "NON_VEG", label: "🔴 Non-Veg" },
              ]}
              value="ALL"
              onChange={() => {}}
              label="Diet"
            />
          </div>
          <Chips
            items={["All", "Main Course", "Rice & Biryani", "Roti & Naan", "Starters"]}
            value={category}
            onChange={setCategory}
            label="Category"
          />
        </div>
        {dishes.map((dish) => (
          <DishTile key={dish.id} layout="row" dish={dish} full={draft[dish.id] ?? 0} onAdd={add} onStep={step} />
        ))}
        <BottomBar
          summary="Table 5 · Notes/Review ↓"
          total="5 items · ₹440"
          onOpen={() => {}}
          action={<MainButton>Create & Send KOT</MainButton>}
        />
      </div>
    </div>
  );
}
