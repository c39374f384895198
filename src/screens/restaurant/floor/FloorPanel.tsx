import { ActionIcon } from "@mantine/core";
import { MessageCircle, QrCode } from "lucide-react";
import { memo, useCallback, useState } from "react";
import { formatInr } from "../../../shared/money.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { useClock } from "../../../ui/kit/hooks/useClock.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { TableCard } from "../../../ui/tables/TableCard.tsx";
import {
  hasFreeSlot,
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
  withoutSpareSlots,
} from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "../TouchPos.module.css";
import type { TableOrder } from "../useTableOrder.ts";
import { type FloorCardText, floorCard, floorCounts, type OrderTypeFilter, orderTypes } from "./floorCard.ts";

/** Where several customers wait at once, the next one never lands on another one's bill. */
const counterPlaces = [
  { type: "PARCEL", orderType: "PARCEL", title: "+ Parcel" },
  { type: "ONLINE", orderType: "ZOMATO_SWIGGY", title: "+ Online" },
] as const;

interface FloorPanelProps {
  businessId: string;
  order: TableOrder;
  onOpen(tableId: string): void;
  onQrCard(tableId: string): void;
}

/** Every table with its state; a tap, Enter or Space opens its order. */
export function FloorPanel({ businessId, order, onOpen, onQrCard }: FloorPanelProps) {
  const now = useClock(15_000);
  // Two cards beside each other leave room for the amount and none for the QR key; it also stands in the menu above.
  const isNarrow = useNarrow();
  const [orderType, setOrderType] = useState<OrderTypeFilter>("ALL");
  const slots = withoutSpareSlots(order.slots, order.slot?.id);
  const { busy, printed, vacant, booked } = floorCounts(slots);
  const shown = slots.filter((slot) => orderType === "ALL" || slot.orderType === orderType);
  return (
    <section className={styles.floor} aria-label="Tables" tabIndex={-1} data-start="">
      <div className={styles.floorHead}>
        <p>
          <b>{busy} busy</b>
          {printed > 0 && ` (${printed} printed)`} · {vacant} vacant{booked > 0 && ` · ${booked} booked`}
        </p>
        <Chips<OrderTypeFilter> tight label="Order type" items={orderTypes} value={orderType} onChange={setOrderType} />
      </div>
      <div className={styles.tables}>
        <WaitingWhatsAppOrders businessId={businessId} onOpen={onOpen} />
        {shown.map((slot) => {
          const { slotType, id, label } = slot;
          return (
            <FloorCard
              key={id}
              id={id}
              label={label}
              {...floorCard(slot, now)}
              isCurrent={id === order.slot?.id}
              onOpen={onOpen}
              onQrCard={slotType === "TABLE" && !isNarrow ? onQrCard : undefined}
            />
          );
        })}
        {counterPlaces.map(
          ({ type, orderType: ofType, title }) =>
            (orderType === "ALL" || orderType === ofType) &&
            order.slots.some(({ slotType }) => slotType === type) &&
            !hasFreeSlot(order.slots, type) && (
              <TableCard
                key={type}
                title={title}
                tall
                state="vacant"
                figure="Agla customer"
                onOpen={() => onOpen(RestaurantOmniEngine.openCounterSlot(businessId, type).id)}
              />
            ),
        )}
      </div>
    </section>
  );
}

interface FloorCardProps extends FloorCardText {
  id: string;
  label: string;
  isCurrent: boolean;
  onOpen(tableId: string): void;
  onQrCard?: ((tableId: string) => void) | undefined;
}

/** Drawn anew only when its own words change: one more dish on a table leaves the other forty alone. */
const FloorCard = memo(function FloorCard(props: FloorCardProps) {
  const { id, label, title, state, figure, detail, qr, isHeld, isCurrent, onOpen, onQrCard } = props;
  return (
    <TableCard
      title={title}
      state={state}
      current={isCurrent}
      tall={title.length > 8}
      notice={
        (qr || isHeld) && (
          <>
            {qr && <div data-confirmed={qr === "QR CONFIRMED" || undefined}>{qr}</div>}
            {isHeld && <div>Hold</div>}
          </>
        )
      }
      figure={figure}
      detail={detail}
      onOpen={() => onOpen(id)}
      tool={
        onQrCard && (
          <ActionIcon
            variant="subtle"
            color="gray"
            size={44}
            aria-label={`QR Code for ${label}`}
            title={`QR Code for ${label}`}
            onClick={() => onQrCard(id)}
          >
            <QrCode size={16} aria-hidden />
          </ActionIcon>
        )
      }
    />
  );
});

/** Food that is cooking without a table: a tap puts the order on a parcel slot, ready to be billed. */
function WaitingWhatsAppOrders({ businessId, onOpen }: Pick<FloorPanelProps, "businessId" | "onOpen">) {
  const toast = useToast(3500, "pos");
  const orders = useStore(
    () => RestaurantOmniEngine.getWaitingWhatsAppOrders(businessId),
    RESTAURANT_OMNI_UPDATED_EVENT,
  );
  const take = useCallback(
    (orderId: string) => {
      try {
        onOpen(RestaurantOmniEngine.takeWhatsAppOrder(businessId, orderId).id);
      } catch (error) {
        toast.error(sentenceOf(error));
      }
    },
    [businessId, onOpen, toast],
  );
  return orders.map((order) => (
    <button key={order.id} type="button" className={styles.whatsAppOrder} onClick={() => take(order.id)}>
      <MessageCircle size={18} aria-hidden />
      <span>
        <small>WhatsApp #{order.kotNumber}</small>
        <b translate="no">{order.customerName}</b>
      </span>
      <b>{formatInr(order.total)}</b>
    </button>
  ));
}
