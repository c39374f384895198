import { Button } from "@mantine/core";
import { CalendarClock } from "lucide-react";
import { useState } from "react";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import type { OpenView } from "../../../ui/page/view.ts";
import { TableCard } from "../../../ui/tables/TableCard.tsx";
import { tableWords } from "../../../ui/tables/tableState.ts";
import {
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
  type RestaurantTableSlot,
  withoutSpareSlots,
} from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "../Dashboard.module.css";
import { type TileBadge, tableTile } from "./tableTiles.ts";

interface FloorPanelProps {
  businessId: string;
  openView: OpenView;
  onBook(): void;
}

type Shown = "ALL" | TileBadge;

const names: Record<Shown, string> = {
  ALL: "All",
  RUNNING: "Busy",
  HOLD: "Hold",
  BOOKED: "Booked",
  VACANT: "Vacant",
};

/** Every table at a glance; a tap opens its order at the billing counter. */
export function FloorPanel({ businessId, openView, onBook }: FloorPanelProps) {
  const tables = useStore(() => RestaurantOmniEngine.getState(businessId).tables, RESTAURANT_OMNI_UPDATED_EVENT);
  const [shown, setShown] = useState<Shown>("ALL");
  const tiles = withoutSpareSlots(tables).map((slot) => ({ slot, tile: tableTile(slot) }));
  const countOf = (badge: Shown) =>
    badge === "ALL" ? tiles.length : tiles.filter(({ tile }) => tile.badge === badge).length;

  const open = (tableId: string) => openView("sales-pos", { tableId });
  return (
    <section className={styles.section}>
      <PageTitle section title="Tables">
        <Chips<Shown>
          label="Tables"
          items={(Object.keys(names) as Shown[]).map((value) => ({
            value,
            label: `${names[value]} (${countOf(value)})`,
          }))}
          value={shown}
          onChange={setShown}
        />
        <Button variant="subtle" color="gray" leftSection={<CalendarClock size={18} aria-hidden />} onClick={onBook}>
          Book Table
        </Button>
      </PageTitle>
      <div className={styles.floor}>
        {tiles
          .filter(({ tile }) => shown === "ALL" || tile.badge === shown)
          .map(({ slot, tile }) => (
            <TableCard
              key={slot.id}
              title={shortTitle(slot)}
              state={tile.look}
              notice={(tile.badge === "RUNNING" || tile.badge === "HOLD") && tableWords[tile.look]}
              figure={tile.badge === "VACANT" ? `${tableWords.vacant} · ${tile.foot}` : tile.foot}
              detail={<span title={tile.line}>{tile.line}</span>}
              onOpen={() => open(slot.id)}
            />
          ))}
      </div>
    </section>
  );
}

const shortLabels: Readonly<Record<string, string>> = {
  "Parcel / Takeaway Counter": "Parcel",
  "Online Delivery (Zomato/Swiggy)": "Online",
};

/** "T5" leaves room for the order; a name that the shop gave stays whole. */
const shortTitle = ({ label }: RestaurantTableSlot): string =>
  shortLabels[label] ?? label.replace(/^Table\s+(?=\d)/i, "T");
