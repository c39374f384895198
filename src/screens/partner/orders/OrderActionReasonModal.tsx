import { Button, Radio, Textarea } from "@mantine/core";
import { useState } from "react";
import {
  restaurantOrderEngine as engine,
  ORDER_CANCELLATION_REASONS,
  ORDER_REJECTION_REASONS,
  type OrderActor,
  orderAndSave,
  type RestaurantOrder,
} from "../../../engines/partnerOrders/index.ts";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import styles from "./orders.module.css";

interface OrderActionReasonProps {
  order: RestaurantOrder;
  mode: "REJECT" | "CANCEL";
  actor: OrderActor;
  onClose(): void;
}

const modes = {
  REJECT: {
    title: "Reject Order",
    line: "Decline incoming order request",
    reasons: ORDER_REJECTION_REASONS,
    confirm: "Confirm Rejection",
    take: engine.rejectRestaurantOrder,
  },
  CANCEL: {
    title: "Cancel Order",
    line: "Terminate active order in progress",
    reasons: ORDER_CANCELLATION_REASONS,
    confirm: "Confirm Cancellation",
    take: engine.cancelRestaurantOrder,
  },
};

/** No order is refused or broken off without a reason that stays with it. */
export default function OrderActionReasonModal({ order, mode, actor, onClose }: OrderActionReasonProps) {
  const { title, line, reasons, confirm, take } = modes[mode];
  const { orderId, businessId, restaurantId } = order;
  const [reason, setReason] = useState(reasons[0]!.key);
  const [details, setDetails] = useState("");
  const { isBusy, error, save } = useSaving();
  const finish = async () => {
    const note = details.trim() || undefined;
    const isDone = await save(() => orderAndSave(() => take(orderId, businessId, restaurantId, actor, reason, note)));
    if (isDone) onClose();
  };
  return (
    <Dialog
      title={`${title} — ${order.orderNumber}`}
      subtitle={line}
      busy={isBusy}
      error={error}
      onClose={onClose}
      leaveLabel="Back"
      footer={
        <Button variant="outline" color="red" loading={isBusy} onClick={() => void finish()}>
          {confirm}
        </Button>
      }
    >
      <Radio.Group label="Select Reason" required value={reason} onChange={setReason}>
        <div className={styles.reasons}>
          {reasons.map(({ key, label }, at) => (
            <Radio key={key} value={key} label={label} data-autofocus={at === 0 || undefined} />
          ))}
        </div>
      </Radio.Group>
      <Textarea
        label="Additional Details / Customer Note (Optional)"
        placeholder="e.g. Incurred unexpected gas outage, customer notified via phone..."
        rows={2}
        value={details}
        onChange={(event) => setDetails(event.currentTarget.value)}
      />
      <p className={styles.hint}>
        This will update the order timeline and create an audit log. This action is terminal and cannot be undone.
      </p>
    </Dialog>
  );
}
