import {
  onlineStoreEngine as engine,
  ONLINE_STORE_UPDATED_EVENT,
  type OnlineOrder,
  type OnlineStore,
} from "../../engines/onlineStore/index.ts";
import { dateTimeText } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { Key } from "../../ui/kit/fields/Light.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { paymentNames } from "./names.ts";
import styles from "./OrderProgress.module.css";

const sentences: Record<OnlineOrder["orderStatus"], string> = {
  CONFIRMED: "Your order is with the shop.",
  PROCESSING: "Your order is being packed.",
  READY: "Your order is ready.",
  COMPLETED: "Your order is with you.",
  CANCELLED: "Your order was cancelled.",
  REJECTED: "The shop could not take your order.",
};

const way = ["CONFIRMED", "PROCESSING", "READY", "COMPLETED"] as const;

interface OrderProgressProps {
  businessId: string;
  orderId: string;
  store: OnlineStore;
  onLeave?(): void;
}

/** Where an order stands. Numbers can be guessed, so it names no buyer and no address. */
export function OrderProgress({ businessId, orderId, store, onLeave }: OrderProgressProps) {
  const order = useStore(() => engine.getOnlineOrderById(businessId, orderId), ONLINE_STORE_UPDATED_EVENT);
  if (!order) return null;
  const { orderStatus, items, pricingSnapshot, orderNumber, paymentMethod, fulfillmentMode, createdAt, returned } =
    order;
  const reached = way.indexOf(orderStatus as (typeof way)[number]);
  const steps = ["Confirmed", "Being packed", "Ready", fulfillmentMode === "DELIVERY" ? "Delivered" : "Picked up"];
  return (
    <div className={styles.placed}>
      <p>{store.storeName}</p>
      <h1>{returned ? "Your order went back to the shop." : sentences[orderStatus]}</h1>
      {reached >= 0 && (
        <ol>
          {steps.map((name, at) => (
            <li key={name} data-done={at <= reached || undefined} aria-current={at === reached ? "step" : undefined}>
              <b>{name}</b> {at === 0 && <small>{dateTimeText(createdAt)}</small>}
            </li>
          ))}
        </ol>
      )}
      <ul>
        {items.map(({ productId, productName, quantity, lineTotal }) => (
          <li key={productId}>
            <span>
              {quantity}× {productName}
            </span>
            <b>{formatInr(lineTotal)}</b>
          </li>
        ))}
      </ul>
      <TotalsBox total={pricingSnapshot.grandTotal} paise label={orderNumber} note={paymentNames[paymentMethod]} />
      {onLeave && <Key onClick={onLeave}>Back to the shop</Key>}
    </div>
  );
}
