import { ActionIcon, Button } from "@mantine/core";
import { QrCode } from "lucide-react";
import { memo } from "react";
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { elapsedText, slotFigures } from "../../../ui/tables/slotFigures.ts";
import { TableCard, type TableState } from "../../../ui/tables/TableCard.tsx";
import { tableState, tableWords } from "../../../ui/tables/tableState.ts";
import {
  type RestaurantTableSlot,
  resolveTableFloorZone,
  TABLE_FLOOR_ZONES,
} from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./TableManagement.module.css";

interface FloorCardProps {
  slot: RestaurantTableSlot;
  now: number;
  /** A waiter takes orders; codes, zones and the counter are the others' work. */
  isWaiter: boolean;
  onOpen(slot: RestaurantTableSlot): void;
  onReserve(slot: RestaurantTableSlot): void;
  onRelease(slot: RestaurantTableSlot): void;
  onMove(slot: RestaurantTableSlot, zone: string): void;
  onQr(slot: RestaurantTableSlot): void;
}

const looks: Record<TableState, { tone: BadgeTone; open: string }> = {
  held: { tone: "yellow", open: "Settle / Add" },
  printed: { tone: "yellow", open: "Settle / Add" },
  busy: { tone: "red", open: "Settle / Add" },
  booked: { tone: "blue", open: "Seat & Order" },
  vacant: { tone: "green", open: "Start Order" },
};

export const FloorCard = memo(function FloorCard({ slot, now, isWaiter, onOpen, ...on }: FloorCardProps) {
  const state = tableState(slot);
  const look = looks[state];
  const open = () => onOpen(slot);
  return (
    <TableCard
      tall
      title={slot.label}
      state={state}
      badge={
        <div className={styles.badges}>
          <StateBadge tone={look.tone}>{tableWords[state]}</StateBadge>
          {slot.qrSession && (
            <StateBadge tone="accent">
              {slot.qrSession.status === "CONFIRMED" ? "QR Confirmed" : "QR 5m Edit"}
            </StateBadge>
          )}
        </div>
      }
      {...middleOf(slot, state, now)}
      tool={
        !isWaiter && (
          <ActionIcon
            variant="subtle"
            color="gray"
            size={44}
            title={`View / Print QR Code for ${slot.label}`}
            aria-label={`View / Print QR Code for ${slot.label}`}
            onClick={() => on.onQr(slot)}
          >
            <QrCode size={16} aria-hidden />
          </ActionIcon>
        )
      }
      onOpen={open}
    >
      <span className={styles.seats}>
        {slot.seats ?? 4} Seats{slot.assignedWaiter && ` · Waiter: ${slot.assignedWaiter}`}
      </span>
      <Zone slot={slot} isFixed={isWaiter} onMove={on.onMove} />
      <div className={styles.actions}>
        <Button variant="default" onClick={open}>
          {look.open}
        </Button>
        {state === "booked" && (
          <Button variant="subtle" color="gray" onClick={() => on.onRelease(slot)}>
            Release
          </Button>
        )}
        {state === "vacant" && (
          <Button variant="subtle" color="gray" onClick={() => on.onReserve(slot)}>
            Reserve
          </Button>
        )}
      </div>
    </TableCard>
  );
});

function middleOf(slot: RestaurantTableSlot, state: TableState, now: number): { figure: string; detail?: string } {
  if (state === "vacant") return { figure: "Ready for walk-in order or booking" };
  if (state === "booked") {
    return { figure: slot.bookedGuestName || "Reserved Guest", detail: slot.bookedTimeSlot || "Upcoming" };
  }
  const { amount, quantity, minutes } = slotFigures(slot, now);
  return {
    figure: `Running Bill: ${formatInr(amount)}`,
    detail: `${elapsedText(minutes)} · ${countOf(quantity, "item")}`,
  };
}

interface ZoneProps {
  slot: RestaurantTableSlot;
  isFixed: boolean;
  onMove(slot: RestaurantTableSlot, zone: string): void;
}

function Zone({ slot, isFixed, onMove }: ZoneProps) {
  const zone = resolveTableFloorZone(slot);
  if (isFixed) return <span className={styles.zone}>{zone}</span>;
  const zones: readonly string[] = TABLE_FLOOR_ZONES;
  return (
    <select
      className={styles.zone}
      aria-label={`Dining zone for ${slot.label}`}
      value={zone}
      onChange={(event) => onMove(slot, event.currentTarget.value)}
    >
      {/* A zone of an older plan stays until another is chosen. */}
      {!zones.includes(zone) && <option>{zone}</option>}
      {zones.map((one) => (
        <option key={one}>{one}</option>
      ))}
    </select>
  );
}
