/** What became of the order: sent, still open to changes for a while, then with the kitchen. */
import { CircleCheck, Lock, Timer, X } from "lucide-react";
import { useEffect, useRef } from "react";
import { formatInr } from "../../shared/money.ts";
import { type BadgeTone, StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useClock } from "../../ui/kit/hooks/useClock.ts";
import { plateName } from "../../utils/restaurantOmniEngine/lines.ts";
import { portionWords } from "./cart.ts";
import styles from "./OrderPanel.module.css";
import type { GuestOrder, OpenTicket, SharedOrder } from "./requests.ts";
import type { TableDesk, TableState } from "./TableDesk.ts";

type SentBannerProps = NonNullable<TableState["placed"]> & { onClose(): void };

export function SentBanner({ kotNumber, itemsCount, tableLabel, onClose }: SentBannerProps) {
  const banner = useRef<HTMLElement>(null);
  // The button that sent the order is gone with its sheet; the good news is what a guest looks for next.
  useEffect(() => {
    banner.current?.focus({ preventScroll: true });
    banner.current?.scrollIntoView({ block: "nearest" });
  }, []);
  return (
    <section ref={banner} className={styles.banner} role="status" tabIndex={-1}>
      <CircleCheck size={20} aria-hidden />
      <div>
        <strong>Order Sent to Kitchen! (KOT #{kotNumber})</strong>
        <p>
          {itemsCount} item(s) ordered for {tableLabel}. Our chef has received your KOT!
        </p>
      </div>
      <button type="button" className={styles.close} aria-label="Close message" onClick={onClose}>
        <X size={18} aria-hidden />
      </button>
    </section>
  );
}

export function OrderPanel({
  order,
  isConfirming,
  desk,
}: {
  order: GuestOrder | SharedOrder;
  isConfirming: boolean;
  desk: TableDesk;
}) {
  const isOpen = order.status === "EDITABLE";
  const isOwn = "sessionId" in order;
  const Icon = isOpen ? Timer : Lock;
  return (
    <section
      className={styles.panel}
      data-open={isOpen || undefined}
      aria-label={isOwn ? "Your order" : "This table's order"}
    >
      <header>
        <Icon size={18} aria-hidden />
        <h2>
          {isOpen ? "5-Min Edit Window Active" : "Order CONFIRMED & Locked"} (KOT #{order.kotNumber})
        </h2>
        {isOpen ? <TimeLeft order={order} desk={desk} /> : <StateBadge tone="green">CONFIRMED</StateBadge>}
      </header>
      <ul className={styles.lines}>
        {order.items.map((line, at) => (
          <li key={at}>
            <span>
              {line.qty}× {line.name} ({portionWords[line.portion]})
            </span>
            <b>{formatInr(line.unitPrice * line.qty)}</b>
          </li>
        ))}
      </ul>
      {isOpen && !isOwn && <p>Sent from another phone at this table, which can still change it.</p>}
      {isOpen && isOwn && (
        <div className={styles.keys}>
          <button type="button" onClick={desk.startEditing}>
            Add / Edit / Remove Items
          </button>
          <button type="button" disabled={isConfirming} onClick={desk.confirmNow}>
            {isConfirming ? "Locking..." : "Confirm Order Now"}
          </button>
        </div>
      )}
      {!isOpen && (
        <p>
          Your 5-minute window ended / order was confirmed. Items are now locked and sent live to the Waiter & Kitchen!
        </p>
      )}
    </section>
  );
}

function TimeLeft({ order, desk }: { order: SharedOrder; desk: TableDesk }) {
  useClock(1_000);
  const seconds = desk.secondsLeft(order);
  const twoDigits = (count: number) => String(count).padStart(2, "0");
  return (
    <span className={styles.time} role="timer">
      {twoDigits(Math.floor(seconds / 60))}:{twoDigits(seconds % 60)} left
    </span>
  );
}

const tones: Partial<Record<OpenTicket["status"], BadgeTone>> = { READY: "green", PREPARING: "yellow" };

/** All open tickets of the table, also those that the waiter took. */
export function TicketList({ tickets }: { tickets: readonly OpenTicket[] }) {
  return (
    <section className={styles.tickets} aria-labelledby="kitchen-status">
      <h2 id="kitchen-status">Your Live Kitchen Order Status</h2>
      <ul>
        {tickets.map(({ kotNumber, items, status, createdAt }) => (
          <li key={`${kotNumber} ${createdAt}`}>
            <span>
              <b>KOT #{kotNumber}:</b> {items.map((line) => `${line.qty}× ${plateName(line)}`).join(", ")}
            </span>
            <StateBadge tone={tones[status] ?? "blue"}>{status in tones ? status : "Received"}</StateBadge>
          </li>
        ))}
      </ul>
    </section>
  );
}
