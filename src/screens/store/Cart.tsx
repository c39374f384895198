import { CircleAlert, ShoppingBag, Store, Truck } from "lucide-react";
import type { FulfillmentMode, OnlineStore } from "../../engines/onlineStore/index.ts";
import { formatInr } from "../../shared/money.ts";
import { countOf } from "../../shared/words.ts";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { QtyStepper } from "../../ui/kit/fields/QtyStepper.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ProductPicture } from "./ProductPicture.tsx";
import styles from "./Shelf.module.css";
import { type Storefront, takesOrders } from "./useStorefront.ts";

interface CartProps {
  front: Storefront;
  store: OnlineStore;
}

const ways = {
  DELIVERY: { label: "Delivery", icon: <Truck size={18} aria-hidden /> },
  PICKUP: { label: "Pickup", icon: <Store size={18} aria-hidden /> },
};

export function CartLines({ front, store }: CartProps) {
  const { cart, lines, step, catalogue, mode, modes, setMode } = front;
  const { freeDeliveryThreshold } = store.settings;
  const toFree = mode === "DELIVERY" && cart.deliveryFee > 0 ? freeDeliveryThreshold - cart.subtotal : 0;
  if (lines.length === 0) return <EmptyText icon={<ShoppingBag size={24} />}>Your cart is empty.</EmptyText>;
  // What is no longer sold has no price, but must still leave the cart by a tap.
  const gone = lines.filter(({ productId }) => !cart.items.some((line) => line.productId === productId));
  return (
    <>
      {modes.length > 1 && (
        <ChoiceButtons<FulfillmentMode>
          label="How you get it"
          items={modes.map((value) => ({ value, ...ways[value] }))}
          value={mode}
          onChange={setMode}
        />
      )}
      <ul className={styles.lines}>
        {cart.items.map(({ productId, productName, quantity, unitPrice, lineTotal, imageUrl }) => {
          const product = catalogue.find((known) => known.productId === productId);
          return (
            <li key={productId}>
              <ProductPicture name={productName} category={product?.category ?? ""} imageUrl={imageUrl} small />
              <span className={styles.lineName}>
                <b>{productName}</b>
                <small>{formatInr(unitPrice)}</small>
              </span>
              <QtyStepper
                qty={quantity}
                label={productName}
                most={product?.availableStock}
                onStep={(by) => step(productId, by)}
              />
              <strong>{formatInr(lineTotal)}</strong>
            </li>
          );
        })}
        {gone.map(({ productId, quantity }) => (
          <li key={productId}>
            <span className={styles.lineName}>
              <b>Ab nahi milta</b>
            </span>
            <button type="button" className={styles.remove} onClick={() => step(productId, -quantity)}>
              Remove
            </button>
          </li>
        ))}
      </ul>
      {toFree > 0 && (
        <p className={styles.free}>
          <b>{formatInr(toFree)} more</b> and delivery is free
        </p>
      )}
      {cart.validationErrors.map((error) => (
        <p key={error} className={styles.fault} role="status">
          <CircleAlert size={16} aria-hidden /> {error}
        </p>
      ))}
    </>
  );
}

export function CartTotal({ front: { cart }, store, onCheckout }: CartProps & { onCheckout(): void }) {
  const isOpen = takesOrders(store);
  const delivery = cart.deliveryFee > 0 ? ` + delivery ${formatInr(cart.deliveryFee)}` : ", delivery free";
  const goods = formatInr(cart.grandTotal - cart.deliveryFee);
  const note = cart.fulfillmentMode === "DELIVERY" ? `${goods}${delivery}` : "Pickup";
  return (
    <TotalsBox
      total={cart.grandTotal}
      label={countOf(cart.itemCount, "item")}
      note={!isOpen ? "Abhi order band hain" : cart.itemCount > 0 && note}
    >
      <MainButton disabled={!cart.isValid || !isOpen} onClick={onCheckout}>
        Checkout
      </MainButton>
    </TotalsBox>
  );
}
