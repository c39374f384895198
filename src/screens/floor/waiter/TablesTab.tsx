import { useState } from "react";
import { countOf } from "../../../shared/words.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { slotFigures } from "../../../ui/tables/slotFigures.ts";
import { TableCard, type TableState } from "../../../ui/tables/TableCard.tsx";
import { counterNames, stateOfStatus, tableWords } from "../../../ui/tables/tableState.ts";
import {
  type RestaurantTableSlot,
  resolveTableFloorZone,
  TABLE_FLOOR_ZONES,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { findTables, type TableFilter } from "./orderRules.ts";
import styles from "./WaiterApp.module.css";

interface TablesTabProps {
  tables: readonly RestaurantTableSlot[];
  selectedId?: string;
  onChoose(tableId: string): void;
}

export function TablesTab({ tables, selectedId, onChoose }: TablesTabProps) {
  const [status, setStatus] = useState<TableFilter>("ALL");
  const [zone, setZone] = useState("ALL");
  const shown = findTables(tables, status, zone);
  return (
    <section className={styles.floor} aria-label="Tables">
      <div className={styles.floorHead}>
        <h3>Tap Table to Take Order</h3>
        <Chips<TableFilter>
          label="Table status"
          items={[
            { value: "ALL", label: "All" },
            { value: "VACANT", label: "Vacant" },
            { value: "BUSY", label: "Busy" },
            { value: "BOOKED", label: "Booked" },
          ]}
          value={status}
          onChange={setStatus}
        />
      </div>
      <Chips
        label="Dining zone"
        items={[{ value: "ALL", label: "All Zones" }, ...TABLE_FLOOR_ZONES.map((one) => ({ value: one, label: one }))]}
        value={zone}
        onChange={setZone}
      />
      {shown.length === 0 && <EmptyText>Yahan abhi koi table nahi hai.</EmptyText>}
      <div className={styles.cards}>
        {shown.map((slot) => (
          <TableCard
            key={slot.id}
            tall
            title={counterNames[slot.code] ?? slot.label}
            state={stateOfStatus(slot.status)}
            current={slot.id === selectedId}
            tool={<Pill status={slot.status} />}
            badge={slot.qrSession && <GuestBadge isConfirmed={slot.qrSession.status === "CONFIRMED"} />}
            figure={lineOf(slot)}
            onOpen={() => onChoose(slot.id)}
          />
        ))}
      </div>
    </section>
  );
}

const tones: Partial<Record<TableState, BadgeTone>> = { vacant: "green", booked: "blue", printed: "yellow" };

function Pill({ status }: { status: RestaurantTableSlot["status"] }) {
  const state = stateOfStatus(status);
  return (
    <span className={styles.pill}>
      <StateBadge tone={tones[state] ?? "red"}>{tableWords[state]}</StateBadge>
    </span>
  );
}

/** A guest may change an order from the table's code for five minutes. */
const GuestBadge = ({ isConfirmed }: { isConfirmed: boolean }) => (
  <StateBadge tone={isConfirmed ? "green" : "yellow"}>{isConfirmed ? "QR Confirmed" : "QR 5m"}</StateBadge>
);

function lineOf(slot: RestaurantTableSlot): string {
  const count = slotFigures(slot, 0, []).quantity;
  if (slot.qrSession) return `QR Order · ${slot.label} (${count} items)`;
  if (slot.status === "BOOKED") return `${slot.bookedGuestName || "Guest"} (${slot.bookedTimeSlot || "Booked"})`;
  return count > 0
    ? [countOf(count, "item"), slot.assignedWaiter].filter(Boolean).join(" · ")
    : resolveTableFloorZone(slot);
}
