import { Select } from "@mantine/core";
import { useState } from "react";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { ReserveForm } from "../../../ui/tables/ReserveForm.tsx";
import { tableWords } from "../../../ui/tables/tableState.ts";
import { whenSaved } from "../../../utils/documents/index.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "../Dashboard.module.css";
import { tableTile } from "./tableTiles.ts";

const usualSlot = "Tonight 8:00 PM";

/** Holds a table for a guest; a busy one is refused and says so. */
export function BookingDialog({ businessId, onClose }: { businessId: string; onClose(): void }) {
  const toast = useToast(3000);
  const tables = useStore(
    () => RestaurantOmniEngine.getState(businessId).tables.filter(({ slotType }) => slotType === "TABLE"),
    RESTAURANT_OMNI_UPDATED_EVENT,
  );
  const [tableId, setTableId] = useState(() => tables.find((table) => tableTile(table).badge === "VACANT")?.id ?? null);
  return (
    <Dialog title="Table Booking" width={560} onClose={onClose}>
      <div className={styles.form}>
        <Select
          label="Table"
          withAsterisk
          searchable
          data={tables.map((table) => ({
            value: table.id,
            label: `${table.label} · ${tableWords[tableTile(table).look]}`,
          }))}
          value={tableId}
          onChange={setTableId}
        />
        <ReserveForm
          defaults={{ timeSlot: usualSlot }}
          onCancel={onClose}
          onSave={async ({ guestName, timeSlot, phone, waiter }) => {
            if (!tableId) return "Table chunein.";
            RestaurantOmniEngine.reserveTable(businessId, tableId, {
              guestName,
              timeSlot: timeSlot || usualSlot,
              ...(phone && { phone }),
              ...(waiter && { waiter }),
            });
            const { saved } = await whenSaved();
            if (saved) toast.success(`Table booked for ${guestName}!`);
            else toast.warning("Booking likh li hai, par abhi is device par save nahi hui.");
            onClose();
          }}
        />
      </div>
    </Dialog>
  );
}
