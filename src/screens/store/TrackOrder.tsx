import { Button, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { onlineStoreEngine as engine, type OnlineStore } from "../../engines/onlineStore/index.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { OrderProgress } from "./OrderProgress.tsx";
import styles from "./Shelf.module.css";

interface TrackOrderProps {
  businessId: string;
  store: OnlineStore;
  onClose(): void;
}

export function TrackOrder({ businessId, store, onClose }: TrackOrderProps) {
  const [typed, setTyped] = useState("");
  const [foundId, setFoundId] = useState<string | null>();
  const look = (event: FormEvent) => {
    event.preventDefault();
    const sought = typed.trim().toLowerCase();
    if (!sought) return;
    const order = engine
      .listOnlineOrders(businessId)
      .find(({ orderId, orderNumber }) => [orderId, orderNumber].some((name) => name.toLowerCase() === sought));
    setFoundId(order?.orderId ?? null);
  };
  return (
    <Dialog title="Track order" onClose={onClose}>
      <form className={styles.track} onSubmit={look}>
        <TextInput
          label="Order number"
          placeholder="ORD-ONL-2026-0001"
          data-autofocus
          value={typed}
          error={foundId === null && "Is number ka order nahi mila"}
          onChange={(event) => {
            setTyped(event.currentTarget.value);
            setFoundId(undefined);
          }}
        />
        <Button type="submit">Track</Button>
      </form>
      {foundId && <OrderProgress businessId={businessId} orderId={foundId} store={store} />}
    </Dialog>
  );
}
