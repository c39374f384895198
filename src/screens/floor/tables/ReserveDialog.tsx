import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { ReserveForm } from "../../../ui/tables/ReserveForm.tsx";
import { RestaurantOmniEngine, type RestaurantTableSlot } from "../../../utils/restaurantOmniEngine/index.ts";

interface ReserveDialogProps {
  businessId: string;
  slot: RestaurantTableSlot;
  onBooked(guestName: string): void;
  onClose(): void;
}

/** Guests often book for the same evening, so the next booking begins with the last one's time. */
let lastTimeSlot = "7:30 PM";

export function ReserveDialog({ businessId, slot, onBooked, onClose }: ReserveDialogProps) {
  return (
    <Dialog title={`Reserve / Book ${slot.label}`} onClose={onClose}>
      <ReserveForm
        defaults={{ timeSlot: lastTimeSlot, waiter: slot.assignedWaiter ?? "" }}
        texts={{ guest: "Guest Name", phone: "Guest Mobile", save: "Confirm Table Reservation (Booked)" }}
        onSave={({ guestName, timeSlot, phone, waiter }) => {
          // A table that was taken since the card was drawn is refused, and the form says so.
          RestaurantOmniEngine.reserveTable(businessId, slot.id, {
            guestName,
            timeSlot,
            ...(phone && { phone }),
            ...(waiter && { waiter }),
          });
          lastTimeSlot = timeSlot || lastTimeSlot;
          onBooked(guestName);
          onClose();
        }}
      />
    </Dialog>
  );
}
