/** The small dialogs about the open table: its booking, its guest, a word for the kitchen, another table. */
import { Button, NativeSelect, Textarea, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import formStyles from "../../ui/kit/fields/Form.module.css";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { useSavedToast } from "../../ui/page/useSavedToast.ts";
import { AddTableForm } from "../../ui/tables/AddTableForm.tsx";
import { ReserveForm } from "../../ui/tables/ReserveForm.tsx";
import { tableState } from "../../ui/tables/tableState.ts";
import {
  type HeldOrder,
  RestaurantOmniEngine,
  type RestaurantTableSlot,
} from "../../utils/restaurantOmniEngine/index.ts";
import { guestOf } from "./currentTable.ts";

interface OpenSlot {
  slot: RestaurantTableSlot | undefined;
}

interface TableDialogProps {
  businessId: string;
  slot: RestaurantTableSlot;
  onClose(): void;
}

/** Books the open table. While guests sit there, or none is open, it offers those that are free. */
export function ReserveDialog({ businessId, slot: open, onClose }: Omit<TableDialogProps, "slot"> & OpenSlot) {
  const sayWhenSaved = useSavedToast(3500, "pos");
  const isBusy = !open || open.status === "OCCUPIED" || open.status === "BILL_PRINTED";
  const [free] = useState(() =>
    RestaurantOmniEngine.getTables(businessId).filter(
      (table) => table.slotType === "TABLE" && tableState(table) === "vacant",
    ),
  );
  const [chosenId, choose] = useState(free[0]?.id);
  const slot = isBusy ? free.find(({ id }) => id === chosenId) : open;
  if (!slot) {
    return (
      <Dialog title="Reserve / Book Table" width={440} onClose={onClose}>
        <EmptyText hint="Bill settle hote hi table khaali ho jati hai.">Abhi koi table khaali nahi hai</EmptyText>
      </Dialog>
    );
  }
  const { customerName, customerPhone } = guestOf(slot);
  return (
    <Dialog title="Reserve / Book Table" subtitle={isBusy ? undefined : slot.label} width={560} onClose={onClose}>
      <ReserveForm
        defaults={{
          guestName: slot.bookedGuestName || customerName,
          timeSlot: slot.bookedTimeSlot || "Tonight 8:00 PM",
          phone: slot.bookedPhone || customerPhone,
          waiter: slot.assignedWaiter ?? "",
        }}
        onCancel={onClose}
        onSave={({ guestName, timeSlot, phone, waiter }) => {
          // A table that guests have taken meanwhile refuses, and the form shows why.
          RestaurantOmniEngine.reserveTable(businessId, slot.id, {
            guestName,
            timeSlot: timeSlot || "Reserved",
            ...(phone && { phone }),
            ...(waiter && { waiter }),
          });
          void sayWhenSaved(`${slot.label} booked for ${guestName}!`);
          onClose();
        }}
      >
        {isBusy && (
          <NativeSelect
            label="Table"
            description={open ? `${open.label} par abhi mehmaan hain. Khaali table chunein.` : undefined}
            data={free.map(({ id, label }) => ({ value: id, label }))}
            value={slot.id}
            onChange={(event) => choose(event.currentTarget.value)}
          />
        )}
      </ReserveForm>
    </Dialog>
  );
}

/** What is said about the table; the dishes picked for it stay as they are. */
const note = (businessId: string, slot: RestaurantTableSlot, words: Omit<HeldOrder, "draftItems">) =>
  RestaurantOmniEngine.saveTableHeldOrder(businessId, slot.id, { draftItems: slot.heldDraftItems ?? [], ...words });

export function GuestDialog({ businessId, slot, onClose }: TableDialogProps) {
  const [guest, setGuest] = useState(() => ({ ...guestOf(slot), waiterName: slot.assignedWaiter ?? "" }));
  const field = (name: keyof typeof guest) => ({
    value: guest[name],
    onChange: (event: { currentTarget: { value: string } }) => {
      const { value } = event.currentTarget;
      setGuest((now) => ({ ...now, [name]: value }));
    },
  });
  const submit = (event: FormEvent) => {
    event.preventDefault();
    note(businessId, slot, guest);
    onClose();
  };
  return (
    <Dialog title="Customer & Waiter" subtitle={slot.label} width={440} onClose={onClose}>
      <form className={formStyles.form} onSubmit={submit}>
        <TextInput label="Customer name" data-autofocus {...field("customerName")} />
        <TextInput label="Mobile" type="tel" inputMode="tel" {...field("customerPhone")} />
        <TextInput label="Waiter" {...field("waiterName")} />
        <Button type="submit" size="lg">
          Save
        </Button>
      </form>
    </Dialog>
  );
}

export function KitchenNoteDialog({ businessId, slot, onClose }: TableDialogProps) {
  const [draftNote, setNote] = useState(slot.draftNote);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    note(businessId, slot, { draftNote: draftNote.trim() });
    onClose();
  };
  return (
    <Dialog title="Kitchen Note" subtitle={slot.label} width={440} onClose={onClose}>
      <form className={formStyles.form} onSubmit={submit}>
        <Textarea
          label="Printed on the next KOT"
          data-autofocus
          autosize
          minRows={3}
          placeholder="Less spicy, jaldi bhejein..."
          value={draftNote}
          onChange={(event) => setNote(event.currentTarget.value)}
        />
        <Button type="submit" size="lg">
          Save Note
        </Button>
      </form>
    </Dialog>
  );
}

interface AddTableDialogProps {
  businessId: string;
  onAdded(tableId: string): void;
  onClose(): void;
}

export function AddTableDialog({ businessId, onAdded, onClose }: AddTableDialogProps) {
  const sayWhenSaved = useSavedToast(3500, "pos");
  return (
    <Dialog title="Add Table" width={440} onClose={onClose}>
      <AddTableForm
        onSave={({ label, seats }) => {
          const added = RestaurantOmniEngine.addTable(businessId, {
            ...(label && { label }),
            seats,
            orderType: "DINE_IN",
          });
          void sayWhenSaved(`Added "${added.label}" to Table Floor!`);
          onAdded(added.id);
          onClose();
        }}
      />
    </Dialog>
  );
}
