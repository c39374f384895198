import { Button } from "@mantine/core";
import { PackageOpen } from "lucide-react";
import { useState } from "react";
import {
  onlineStoreEngine as engine,
  type OnlineOrder,
  type OrderStatus,
  type PaidBy,
  type StoreAuditEntry,
} from "../../../engines/onlineStore/index.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { readablePhone } from "../../../shared/phones.ts";
import { countOf } from "../../../shared/words.ts";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { Group, History, Records } from "../../../ui/kit/layers/Console.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { keepPlace } from "../../../ui/kit/lists/keepPlace.ts";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import type { ViewActor } from "../../../ui/page/view.ts";
import { paymentNames } from "../names.ts";
import { isWaiting, nextStep, statusLooks } from "./orderSteps.ts";

interface OrdersTabProps {
  orders: readonly OnlineOrder[];
  trail: readonly StoreAuditEntry[];
  actor: ViewActor;
}

/** Older ones are found by a search. */
const mostDone = 100;

export function OrdersTab({ orders, trail, actor }: OrdersTabProps) {
  const [search, setSearch] = useState("");
  const [openId, open] = useState<string>();
  const sought = search.trim().toLowerCase();
  const found = sought
    ? orders.filter(({ orderNumber, customerName, customerPhone }) =>
        [orderNumber, customerName, customerPhone].join("\n").toLowerCase().includes(sought),
      )
    : orders;
  // Who has waited longest comes first.
  const waiting = found.filter(isWaiting).reverse();
  const done = found.filter((order) => !isWaiting(order)).slice(0, mostDone);
  const chosen = orders.find(({ orderId }) => orderId === openId) ?? waiting[0] ?? done[0];
  const row = (order: OnlineOrder) => {
    const [word, tone] = statusLooks[order.orderStatus];
    return (
      <ListRow
        key={order.orderId}
        name={order.customerName}
        beside={order.orderNumber}
        findsByBeside
        details={`${order.fulfillmentMode === "DELIVERY" ? "Delivery" : "Pickup"} · ${countOf(order.items.length, "item")}`}
        time={dateTimeText(order.createdAt)}
        badge={<StateBadge tone={tone}>{word}</StateBadge>}
        amount={formatInr(order.pricingSnapshot.grandTotal)}
        selected={order === chosen}
        onClick={() => open(order.orderId)}
      />
    );
  };
  return (
    <Records
      label="Orders"
      filters={<SearchBox value={search} placeholder="Order number, naam ya mobile" onChange={setSearch} />}
      list={
        found.length === 0 ? (
          <EmptyText icon={<PackageOpen size={24} />} hint={sought ? undefined : "Pehla order yahan turant dikhega."}>
            {sought ? "Aisa koi order nahi mila" : "Abhi koi order nahi hai"}
          </EmptyText>
        ) : (
          <>
            {waiting.length > 0 && <Group name="Aapka kaam" count={waiting.length} />}
            {waiting.map(row)}
            {done.length > 0 && <Group name="Ho gaya" count={done.length} />}
            {done.map(row)}
          </>
        )
      }
      detail={chosen && <OrderDetail key={chosen.orderId} order={chosen} trail={trail} />}
      actions={chosen && <OrderKeys key={chosen.orderId} order={chosen} actor={actor} />}
      onBack={openId && chosen ? () => open(undefined) : undefined}
    />
  );
}

function OrderDetail({ order, trail }: { order: OnlineOrder; trail: readonly StoreAuditEntry[] }) {
  const { deliveryAddress: to, pricingSnapshot: price, customerPhone, paymentMethod, paymentStatus, paidBy } = order;
  const { returned } = order;
  const paid = returned ? `Wapas diya: ${returned.reason}` : `Mil gaya${paidBy ? `, ${paidBy}` : ""}`;
  const address = to && [to.addressLine1, to.addressLine2, to.landmark, to.city, to.state, to.pincode];
  return (
    <>
      <h2>
        {order.customerName} · {order.orderNumber}
      </h2>
      <Details
        items={[
          [
            "Mobile",
            <a key="call" href={`tel:${customerPhone}`}>
              {readablePhone(customerPhone)}
            </a>,
          ],
          ["Payment", `${paymentNames[paymentMethod]} · ${paymentStatus === "PAID" ? paid : "Baaki"}`],
          [to ? "Delivery" : "Pickup", address?.filter(Boolean).join(", ") ?? "Customer dukaan par aayega"],
          ["Total", formatInr(price.grandTotal, "paise")],
        ]}
      />
      {order.items.map((line) => (
        <ListRow
          key={line.productId}
          name={`${line.quantity} ${line.unit} × ${line.productName}`}
          details={formatInr(line.unitPrice)}
          amount={formatInr(line.lineTotal)}
        />
      ))}
      {price.deliveryFee > 0 && <ListRow name="Delivery" amount={formatInr(price.deliveryFee)} />}
      <History
        items={trail
          .filter(({ metadata }) => metadata?.orderId === order.orderId)
          .map(({ timestamp, description }) => [dateTimeText(timestamp), description])}
      />
    </>
  );
}

function OrderKeys({ order, actor }: { order: OnlineOrder; actor: ViewActor }) {
  const { businessId, orderId, orderNumber, orderStatus, paymentMethod, paymentStatus } = order;
  const [asked, ask] = useState<"CANCELLED" | "REJECTED">();
  const { isBusy, error, save } = useSaving();
  const move = (status: OrderStatus, paidBy?: PaidBy) =>
    engine.updateOnlineOrderStatus(businessId, orderId, status, { id: actor.id, name: actor.name }, paidBy);
  const goOn = (status: OrderStatus, paidBy: PaidBy) => {
    // The next step comes under the finger, and the last one says that the money is there.
    restSpot();
    const goBack = keepPlace(document.activeElement);
    void save(() => move(status, paidBy)).then(() => setTimeout(goBack));
  };
  const next = nextStep(order);
  const isOpen = isWaiting(order);
  const isPaidNow = next?.[0] === "COMPLETED" && paymentMethod === "COD" && paymentStatus !== "PAID";
  return (
    <>
      <Refusal band>{error}</Refusal>
      {orderStatus === "CONFIRMED" && (
        <Button variant="default" onClick={() => ask("REJECTED")}>
          Reject
        </Button>
      )}
      {isOpen && orderStatus !== "CONFIRMED" && (
        <Button variant="default" onClick={() => ask("CANCELLED")}>
          Cancel order
        </Button>
      )}
      {next && isPaidNow && (
        <Button variant="default" loading={isBusy} onClick={() => goOn(next[0], "UPI")}>
          {next[1]}, UPI mila
        </Button>
      )}
      {next && (
        <Button variant={isOpen ? "filled" : "default"} loading={isBusy} onClick={() => goOn(next[0], "CASH")}>
          {next[1]}
          {isPaidNow && ", cash mila"}
        </Button>
      )}
      {asked && (
        <Confirm
          danger
          title={`${asked === "REJECTED" ? "Reject" : "Cancel"} order ${orderNumber}?`}
          message="Saman wapas shelf par aa jayega."
          confirmLabel={asked === "REJECTED" ? "Reject order" : "Cancel order"}
          cancelLabel="Nahi"
          onConfirm={async () => {
            const answer = await move(asked);
            if (answer.success) ask(undefined);
            return answer;
          }}
          onCancel={() => ask(undefined)}
        />
      )}
    </>
  );
}
