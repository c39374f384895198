import { Button } from "@mantine/core";
import { MessageCircle, Pencil, Plus, Printer, Trash2 } from "lucide-react";
import { memo } from "react";
import { printWindow } from "../../../engines/printing/printWindow.ts";
import { dmy } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { phoneDigits, readablePhone } from "../../../shared/phones.ts";
import { countOf } from "../../../shared/words.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import type { EventOrder, EventOrderStatus, EventOrderUpdates } from "../../../utils/restaurantOmniEngine/index.ts";
import { bookingMessage, bookingSheet, type SlipShop } from "./bookingSlip.ts";
import styles from "./Events.module.css";
import { dueOf, eventTypes, statuses } from "./eventRules.ts";
import type { EventWords } from "./eventWords.ts";

/** What lies over the bookings. */
export type EventLayer =
  { is: "form"; order?: EventOrder } | { is: "payment" | "delete" | "cancel"; order: EventOrder };

interface BookingCardProps {
  order: EventOrder;
  shop: SlipShop;
  words: EventWords;
  onOpen(layer: EventLayer): void;
  onChange(order: EventOrder, updates: EventOrderUpdates): void;
}

export const BookingCard = memo(function BookingCard({ order, shop, words, onOpen, onChange }: BookingCardProps) {
  const { bookingNumber, hostName, menuItems, payments } = order;
  const remainingBalance = dueOf(order);
  const isNarrow = useNarrow();
  const steps = (
    <>
      {remainingBalance > 0 && (
        <Button
          variant="default"
          leftSection={<Plus size={18} aria-hidden />}
          aria-label="+ Receive Payment"
          onClick={() => onOpen({ is: "payment", order })}
        >
          Receive Payment
        </Button>
      )}
      <SlipButtons order={order} shop={shop} words={words} variant={isNarrow ? "default" : "subtle"} />
    </>
  );
  return (
    <article className={styles.card} aria-label={`${bookingNumber} ${hostName}`} data-status={order.status}>
      <header className={styles.head}>
        <b>{bookingNumber}</b>
        <span>{eventTypes[order.eventType] ?? order.eventType}</span>
        {!isNarrow && steps}
        <select
          className={styles.status}
          aria-label={`Status of ${bookingNumber}`}
          value={order.status}
          onChange={(event) => {
            const status = event.currentTarget.value as EventOrderStatus;
            if (status === "CANCELLED" && order.totalPaid > 0) onOpen({ is: "cancel", order });
            else onChange(order, { status });
          }}
        >
          {Object.entries(statuses).map(([value, text]) => (
            <option key={value} value={value}>
              {text}
            </option>
          ))}
        </select>
        <Button
          variant="subtle"
          color="gray"
          px="sm"
          title="Edit Event & Menu"
          aria-label={`Edit Event & Menu of ${bookingNumber}`}
          onClick={() => onOpen({ is: "form", order })}
        >
          <Pencil size={18} aria-hidden />
        </Button>
        <Button
          variant="subtle"
          color="gray"
          px="sm"
          title="Delete Event Order"
          aria-label={`Delete Event Order ${bookingNumber}`}
          onClick={() => onOpen({ is: "delete", order })}
        >
          <Trash2 size={18} aria-hidden />
        </Button>
      </header>

      <div className={styles.host}>
        <h2>{hostName}</h2>
        <p>
          {[order.hostPhone && readablePhone(order.hostPhone), order.guestCount && `${order.guestCount} Guests`]
            .filter(Boolean)
            .join(" · ")}
        </p>
        <p className={styles.when}>
          {dmy(order.eventDate)} · {order.servingTime}
        </p>
        <p>{order.venueAddress}</p>
        {order.notes && <p className={styles.notes}>{order.notes}</p>}
      </div>

      <section className={styles.dishes}>
        <h3>
          {words.listed} · {countOf(menuItems.length, "item")}
        </h3>
        {menuItems.map(({ id, itemName, quantity, unit, rate, total }) => (
          <p key={id} className={styles.line}>
            <b>{itemName}</b>
            <span>
              {quantity} {unit} × {formatInr(rate)} = {formatInr(total)}
            </span>
          </p>
        ))}
      </section>

      <section className={styles.money}>
        <dl>
          <Figure name="Total Bill" amount={order.totalAmount} />
          <Figure name="Advance + Paid" amount={order.totalPaid} tone="paid" />
          <Figure name="Baaki Due" amount={remainingBalance} tone={remainingBalance > 0 ? "due" : undefined} />
        </dl>
        {payments.length > 0 && <h3>Payments Received ({payments.length})</h3>}
        {payments.map(({ id, receiptNumber, paymentDate, mode, isAdvance, amount, remainingAfter }) => (
          <p key={id} className={styles.line}>
            <span>
              {receiptNumber} · {dmy(paymentDate)} ({mode}){isAdvance && " · Advance"}
            </span>
            <span>
              {amount < 0 ? (
                <b>{formatInr(amount)} wapas</b>
              ) : (
                <>
                  <b className={styles.paid}>+{formatInr(amount)}</b> → Baaki {formatInr(remainingAfter)}
                </>
              )}
            </span>
          </p>
        ))}
      </section>

      {isNarrow && <footer className={styles.foot}>{steps}</footer>}
    </article>
  );
});

function Figure({ name, amount, tone }: { name: string; amount: number; tone?: "paid" | "due" | undefined }) {
  return (
    <div>
      <dt>{name}</dt>
      <dd className={tone && styles[tone]}>{formatInr(amount)}</dd>
    </div>
  );
}

interface SlipButtonsProps extends Pick<BookingCardProps, "order" | "shop" | "words"> {
  variant: "default" | "subtle";
}

function SlipButtons({ order, shop, words, variant }: SlipButtonsProps) {
  const toast = useToast(3500, "events");
  const whatsApp = useWhatsApp();
  const print = () => {
    const title = `${order.bookingNumber} — ${words.slip}`;
    const isOpen = printWindow(title, bookingSheet(order, shop, words), { width: 720, height: 900 });
    if (!isOpen) toast.warning("Please allow pop-ups to print the Event Order Slip.");
  };
  const send = () => {
    const message = bookingMessage(order, shop.name, words);
    const phone = phoneDigits(order.hostPhone);
    void whatsApp.send({
      route: "/api/tenants/whatsapp/send-message",
      body: { phone, message },
      phone,
      fallbackText: message,
      texts: {
        sent: `Event Confirmation sent via Business WhatsApp to ${order.hostName}!`,
        link: `Opened WhatsApp confirmation for ${order.hostName}.`,
      },
    });
  };
  return (
    <>
      <Button variant={variant} color="gray" leftSection={<Printer size={18} aria-hidden />} onClick={print}>
        Print Slip
      </Button>
      <Button
        variant={variant}
        color="gray"
        leftSection={<MessageCircle size={18} aria-hidden />}
        loading={whatsApp.busy}
        onClick={send}
      >
        WhatsApp Slip
      </Button>
    </>
  );
}
