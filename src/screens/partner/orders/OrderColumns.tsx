/** The orders in columns, from "placed" to "handed over". One key is red: on the guest who has waited longest. */
import { Button } from "@mantine/core";
import { type KeyboardEvent, memo, useDeferredValue, useState } from "react";
import type { RestaurantOrder, RestaurantOrderStatus } from "../../../engines/partnerOrders/index.ts";
import { time12, toLocalDateKey } from "../../../shared/days.ts";
import { groupedBy } from "../../../shared/lists.ts";
import { formatInr } from "../../../shared/money.ts";
import { Key } from "../../../ui/kit/fields/Light.tsx";
import { useClock } from "../../../ui/kit/hooks/useClock.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { spaced } from "../food.ts";
import styles from "./orders.module.css";
import { type Stage, stages, stepOf } from "./stages.ts";

/**
 * Handed down unchanged from the board through Cards to the cards. OrderCard leaves these
 * functions out of its comparison, so a card may go on calling one from an earlier drawing: they
 * must take what they need from the order passed in, not from values that change between drawings.
 */
interface OrderKeys {
  onOpen(order: RestaurantOrder): void;
  onStep(order: RestaurantOrder): void;
  onReject(order: RestaurantOrder): void;
}

interface OrderColumnsProps extends OrderKeys {
  /** Newest first. */
  orders: readonly RestaurantOrder[];
}

/**
 * Groups the orders by status once, then draws either a single stage with chips to switch (narrow)
 * or the stages side by side. Both go through the same column function, so counts, cards and the
 * marked order agree in either layout.
 */
export function OrderColumns({ orders, ...keys }: OrderColumnsProps) {
  const isNarrow = useNarrow();
  // One time for the whole board: the waiting minutes and the day that counts as today both come
  // from it.
  const now = useClock();
  // Matters in the narrow layout only, but is held up here so that the chosen stage outlasts a
  // change of width.
  const [shown, setShown] = useState<RestaurantOrderStatus>("PLACED");
  const today = toLocalDateKey(now);
  const byStatus = groupedBy(orders, ({ orderStatus }) => orderStatus);
  // What a column shows and what its count says both come from here, so they cannot differ.
  // Completed orders are cut to those of today; a status without orders has no group and yields an
  // empty list.
  const inStage = ({ status }: Stage): readonly RestaurantOrder[] => {
    const found = byStatus.get(status) ?? [];
    return status === "COMPLETED" ? found.filter(isOf(today)) : found;
  };
  // Newest stands first, so the last placed order has waited longest: of 19:40, 19:25 and 19:10 it
  // is the one from 19:10. This needs groupedBy to keep the order it was given. With nothing
  // placed it is undefined, which equals no order, and no card is marked.
  const next = byStatus.get("PLACED")?.at(-1);
  // The key by status makes React start a fresh Cards when the narrow layout switches stage, so a
  // "Show all" pressed in one stage does not carry over to the next.
  const column = (stage: Stage) => (
    <Cards key={stage.status} stage={stage} orders={inStage(stage)} next={next} now={now} {...keys} />
  );
  if (isNarrow) {
    // The lookup finds a stage as long as PLACED is among the stages, since the chips that change
    // it offer just their statuses.
    const stage = stages.find(({ status }) => status === shown)!;
    return (
      <>
        <div className={styles.stages}>
          <Chips<RestaurantOrderStatus>
            tight
            label="Stage"
            items={stages.map(({ status, title }) => ({ value: status, label: title }))}
            counts={Object.fromEntries(stages.map((one) => [one.status, inStage(one).length]))}
            value={shown}
            onChange={setShown}
          />
        </div>
        {column(stage)}
      </>
    );
  }
  // cardBeside finds its way by these tags: the columns must stay sibling sections, with the cards
  // as articles inside them.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys inside act; this only moves the focus among them
    <div className={styles.columns} onKeyDown={walkCards}>
      {stages.map((stage) => (
        <section key={stage.status} className={styles.column} aria-label={stage.title}>
          <h2>
            {stage.title} <span>{inStage(stage).length}</span>
          </h2>
          {column(stage)}
        </section>
      ))}
    </div>
  );
}

/**
 * An order without a completion time counts by its last update. The day must come from
 * toLocalDateKey as well, as the two are compared as text.
 */
const isOf =
  (day: string) =>
  ({ completedAt, updatedAt }: RestaurantOrder): boolean =>
    toLocalDateKey(completedAt ?? updatedAt) === day;

interface CardsProps extends OrderKeys {
  stage: Stage;
  orders: readonly RestaurantOrder[];
  /**
   * Must be the very object that stands in the orders, because the card is recognised by identity
   * and not by its id.
   */
  next: RestaurantOrder | undefined;
  now: number;
}

/** Of what is done nobody looks at hundreds; what is open always stands there whole. */
const mostDone = 40;

function Cards({ stage, orders, next, now, ...keys }: CardsProps) {
  const [isWhole, setWhole] = useState(false);
  // A stage with a step is still open work and is drawn whole. One without is cut: of 55 finished
  // orders 40 are wanted, and the key below offers "Show all 55". The cut keeps the newest, as
  // they stand first.
  const wanted = stage.step || isWhole ? orders : orders.slice(0, mostDone);
  // What is in sight is there at once; the rest of a busy evening follows while somebody reads it.
  const drawn = useDeferredValue(wanted, wanted.slice(0, 5));
  return (
    <div className={styles.cards}>
      {orders.length === 0 && <p className={styles.none}>No orders in {stage.title}</p>}
      {drawn.map((order) => (
        <OrderCard
          key={order.orderId}
          order={order}
          minutes={Math.max(0, Math.floor((now - Date.parse(order.createdAt)) / 60_000))}
          isNext={order === next}
          {...keys}
        />
      ))}
      {wanted.length < orders.length && (
        <Button variant="default" onClick={() => setWhole(true)}>
          Show all {orders.length}
        </Button>
      )}
    </div>
  );
}

interface OrderCardProps extends OrderKeys {
  order: RestaurantOrder;
  /**
   * Whole minutes since the order was made, rounded down: 7 minutes 59 seconds give 7. Rounding
   * before the comparison spares a card from being drawn again within the same minute. A creation
   * time ahead of this device's clock gives 0, not a negative wait.
   */
  minutes: number;
  isNext: boolean;
}

/** Drawn anew only when the order or its minutes change: the keys always mean the same. */
const OrderCard = memo(
  function OrderCard({ order, minutes, isNext, onOpen, onStep, onReject }: OrderCardProps) {
    const { orderNumber, customerSnapshot, fulfillmentType, tableName, items, pricingSnapshot } = order;
    // Undefined means that nothing is left to do: the card then drops the dishes, the keys and the
    // waiting time and shows when it was fulfilled.
    const step = stepOf(order);
    // Names the order along with the step, since the same label stands on many cards. It is used
    // only where a step exists.
    const stepName = `${step?.label} ${orderNumber}`;
    // Five dishes give "+2 more items..."; three or fewer give zero or less, and the line is left
    // out.
    const more = items.length - 3;
    return (
      <article className={styles.card} data-done={!step || undefined} aria-label={`${orderNumber}`}>
        <button type="button" className={styles.open} onClick={() => onOpen(order)}>
          <b>{customerSnapshot.customerName}</b>
          <b>{formatInr(pricingSnapshot.grandTotal)}</b>
        </button>
        <p className={styles.where}>
          <span>
            {orderNumber} · {spaced(fulfillmentType).replace(" ", "\u00a0")}
          </span>
          {step && <span data-next={isNext || undefined}>{waitText(minutes)}</span>}
        </p>
        {tableName && <p className={styles.where}>📍 {tableName}</p>}
        {step ? (
          <>
            <ul>
              {items.slice(0, 3).map((item) => (
                <li key={item.orderItemId}>
                  {item.itemName} ×{item.quantity}
                </li>
              ))}
              {more > 0 && <li>+{more} more items...</li>}
            </ul>
            <div className={styles.keys}>
              {order.orderStatus === "PLACED" && (
                <Key label={`Reject ${orderNumber}`} onClick={() => onReject(order)}>
                  Reject
                </Key>
              )}
              {isNext ? (
                <Button aria-label={stepName} onClick={() => onStep(order)}>
                  {step.label}
                </Button>
              ) : (
                // Sixty cards stand here on a busy evening, and the library's buttons take their time.
                <Key label={stepName} onClick={() => onStep(order)}>
                  {step.label}
                </Key>
              )}
            </div>
          </>
        ) : (
          <p className={styles.where}>Fulfilled at {time12(order.updatedAt)}</p>
        )}
      </article>
    );
  },
  (before, after) => before.order === after.order && before.minutes === after.minutes && before.isNext === after.isNext,
);

/**
 * The coarser the wait, the coarser the text: 59 gives "59 min", 135 gives "2 h 15 min", and 1500
 * (25 hours) gives "1 d".
 */
const waitText = (minutes: number): string => {
  if (minutes < 60) return `${minutes} min`;
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? `${hours} h ${minutes % 60} min` : `${Math.floor(hours / 24)} d`;
};

/** Arrow keys go from card to card: up and down in a column, sideways to the card that stands at the same height. */
function walkCards(event: KeyboardEvent<HTMLElement>): void {
  // The focus sits on a button, so the card is sought upwards from it. Keys pressed outside a card
  // are left alone.
  const card = (event.target as Element).closest("article");
  if (!card || !event.key.startsWith("Arrow")) return;
  const to = cardBeside(card, event.key);
  // With no card in that direction the key keeps its usual effect, such as scrolling, because
  // preventDefault comes after this check.
  if (!to) return;
  event.preventDefault();
  // A card opens with the key that shows it in full and ends with its step key. From the first the
  // focus goes to the neighbour's first, from Reject or the step key to the neighbour's last, so
  // somebody can walk down a column from step to step. A finished card has one button, which
  // serves as both.
  const buttons = [...card.querySelectorAll("button")];
  const isAtHead = event.target === buttons[0];
  const theirs = [...to.querySelectorAll("button")];
  (isAtHead ? theirs[0] : theirs.at(-1))?.focus();
}

function cardBeside(card: Element, key: string): Element | null | undefined {
  // The neighbour in the list may be the "Show all" key. It has no article around it, so closest
  // answers null and the focus stays on the cards.
  if (key === "ArrowUp") return card.previousElementSibling?.closest("article");
  if (key === "ArrowDown") return card.nextElementSibling?.closest("article");
  // Columns scroll and cards differ in height, so sideways goes by the position on the screen and
  // not by the place in the list.
  const { top } = card.getBoundingClientRect();
  const step = key === "ArrowRight" ? "nextElementSibling" : "previousElementSibling";
  // Columns without cards are stepped over, so the focus can cross an empty stage to the next one
  // that has some.
  for (let column = card.closest("section")?.[step]; column; column = column[step]) {
    const cards = [...column.querySelectorAll("article")];
    const distance = (one: Element) => Math.abs(one.getBoundingClientRect().top - top);
    // From a card at 250, with others at 100, 260 and 420, the distances are 150, 10 and 170, and
    // the one at 260 is taken. At equal distance the upper card wins, as only a smaller distance
    // replaces it.
    if (cards.length > 0) return cards.reduce((near, one) => (distance(one) < distance(near) ? one : near));
  }
  return undefined;
}
