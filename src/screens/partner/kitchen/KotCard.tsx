/** One ticket as cooks read it from where they stand: whose it is, how late, what to cook, and the next step. */
import { Check, Ellipsis } from "lucide-react";
import { memo, startTransition, useOptimistic } from "react";
import {
  dishesAt,
  type KitchenOrderTicket,
  type KitchenStation,
  type KitchenTicketItem,
  type KotPriority,
  presentStation,
} from "../../../engines/partnerKitchen/index.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { spaced, vegKinds } from "../food.ts";
import { KotElapsed } from "./KotElapsed.tsx";
import styles from "./kitchen.module.css";
import { nextPriority, nextSteps, priorityTones } from "./words.ts";

/**
 * The handlers take the ticket or its id as an argument, so one set of functions can serve many
 * cards and no closure per ticket is needed.
 */
interface KotCardProps {
  kot: KitchenOrderTicket;
  /**
   * Used twice: to find which dishes belong to `stationId`, and to name the place where each dish
   * is cooked.
   */
  stations: readonly KitchenStation[];
  /** The one that the display is set to; other stations' dishes stand back. */
  stationId: string;
  /** Waits longest: its key is the red one. */
  isNext: boolean;
  /** `own` are the dishes that this display cooks. */
  onStep(kot: KitchenOrderTicket, own: readonly KitchenTicketItem[]): Promise<unknown>;
  /**
   * Gets the dish as it stood before the tap. The row shows its tick until this promise settles,
   * so it should settle when the step is saved or refused.
   */
  onDish(kot: KitchenOrderTicket, dish: KitchenTicketItem): Promise<unknown>;
  onPriority(kot: KitchenOrderTicket, priority: KotPriority): Promise<unknown>;
  onOpen(kotId: string): void;
}

/** This station has done its part, and the ticket waits for another one. */
export const waitsForOthers = ({ status, items }: KitchenOrderTicket, own: readonly KitchenTicketItem[]): boolean =>
  status === "PREPARING" && own.length < items.length && own.every((dish) => dish.status === "READY");

/**
 * `memo` compares the props by identity: a ticket changed in place would not be drawn again, and a
 * handler made anew on each render would draw every card again. The seconds run on without a
 * render of the card, since `KotElapsed` writes them itself.
 */
export const KotCard = memo(function KotCard(props: KotCardProps) {
  const { kot, stations, stationId, isNext, onStep, onDish, onPriority, onOpen } = props;
  // The rows below ask `own.includes(dish)`, which goes by identity. These must therefore be the
  // very objects from `kot.items`; copies would mark each dish as cooked elsewhere.
  const own = dishesAt(kot, stationId, stations);
  // With three dishes of which two are ours and both READY, a PREPARING ticket waits: the step key
  // is disabled and reads "Others Cooking". A PREPARING ticket with dishes but none of ours waits
  // as well, because `every` is true for an empty list.
  const isWaiting = waitsForOthers(kot, own);
  // True just while the transition in `step` runs. React then falls back to false by itself,
  // whether the step was kept or refused, so nothing has to reset it.
  const [isStepping, setStepping] = useOptimistic(false);
  // Shows the tapped priority ahead of the books. When the transition ends, `kot.priority` counts
  // again, so a refused change goes back without further code.
  const [priority, showPriority] = useOptimistic(kot.priority);
  const step = () =>
    startTransition(async () => {
      setStepping(true);
      // The await belongs inside the transition: without it the pressed look would end before the
      // step is saved.
      await onStep(kot, own);
    });
  const raise = () =>
    startTransition(async () => {
      // Goes on from the priority that is shown, not the saved one, so a second tap during saving
      // moves one further. Both lines read the same `priority` of this render and thus agree on
      // the next one.
      showPriority(nextPriority[priority]);
      await onPriority(kot, nextPriority[priority]);
    });
  return (
    <article className={styles.ticket} data-status={kot.status} aria-label={`${kot.kotNumber} (${kot.orderNumber})`}>
      <header>
        <div>
          <h3>{kot.tableName || spaced(kot.fulfillmentType)}</h3>
          <KotElapsed kot={kot} bar />
        </div>
        <div>
          <p>
            <button type="button" onClick={() => onOpen(kot.kotId)}>
              {kot.kotNumber}
            </button>{" "}
            ({kot.orderNumber}) {kot.tableName && kot.fulfillmentType}
          </p>
          <button type="button" title="Click to cycle priority" aria-label={`Priority: ${priority}`} onClick={raise}>
            <StateBadge tone={priorityTones[priority]}>{priority}</StateBadge>
          </button>
        </div>
      </header>
      <ul>
        {kot.items.map((dish) => {
          // A dish that has been moved shows both names, the station it was written for and the
          // one that has it now, with an arrow between them.
          const place = presentStation(stations, dish);
          return (
            <li key={dish.kotItemId} data-elsewhere={!own.includes(dish) || undefined}>
              <Dish
                dish={dish}
                place={place.isMoved ? `${dish.stationName} → ${place.stationName}` : place.stationName}
                onTick={() => onDish(kot, dish)}
              />
            </li>
          );
        })}
      </ul>
      {kot.specialInstructions && <p className={styles.wish}>Note: {kot.specialInstructions}</p>}
      <footer>
        <button
          type="button"
          className={styles.step}
          data-next={isNext || undefined}
          data-pressed={isStepping || undefined}
          disabled={isWaiting}
          onClick={step}
        >
          {isWaiting ? "Others Cooking" : nextSteps[kot.status]?.label}
        </button>
        <button
          type="button"
          className={styles.step}
          title="View Full KOT Details"
          aria-label={`View Full KOT Details: ${kot.kotNumber}`}
          onClick={() => onOpen(kot.kotId)}
        >
          <Ellipsis size={20} aria-hidden />
        </button>
      </footer>
    </article>
  );
});

interface DishProps {
  dish: KitchenTicketItem;
  place: string;
  onTick(): Promise<unknown>;
}

/** The whole row is its check: a wet thumb finds no small box. It answers at once, and is struck out once that is kept. */
function Dish({ dish, place, onTick }: DishProps) {
  const isReady = dish.status === "READY";
  // The check is drawn when this differs from `isReady`. An open dish that is tapped gives false
  // and true, so the check appears at once; a ready one gives true and true, so it goes.
  // `aria-pressed` follows the saved status and changes later.
  const [isTicking, setTicking] = useOptimistic(false);
  const tick = () =>
    startTransition(async () => {
      setTicking(true);
      await onTick();
    });
  // An empty string when the guest asked for nothing special; the `<em>` is then left out.
  const wishes = wishesOf(dish);
  return (
    <button
      type="button"
      id={dish.kotItemId}
      aria-pressed={isReady}
      data-pressed={isTicking || undefined}
      title="Mark item ready"
      onClick={tick}
    >
      <i>{isReady !== isTicking && <Check size={18} strokeWidth={3} aria-hidden />}</i>
      <b>{dish.quantity}x</b>
      <span>
        <strong>{dish.itemName}</strong>
        <small>
          {wishes && <em>{wishes}</em>}
          <span>{place}</span>
        </small>
      </span>
      <VegMark kind={vegKinds[dish.foodType]} />
    </button>
  );
}

/** Portion, choices, add-ons and the guest's own words, in that order. */
export const wishesOf = ({ variantName, customizations, addons, notes }: KitchenTicketItem): string =>
  [
    variantName,
    customizations.map(({ groupName, optionName }) => `${groupName}: ${optionName}`).join(" • "),
    addons.map(({ quantity, name }) => `+${quantity}x ${name}`).join(", "),
    notes && `"${notes}"`,
  ]
    .filter(Boolean)
    .join(" • ");
