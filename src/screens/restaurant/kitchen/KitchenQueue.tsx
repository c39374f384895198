import { Button } from "@mantine/core";
import { ChefHat, CloudOff, Flame, HandPlatter } from "lucide-react";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { VegMark } from "../../../ui/kit/figures/VegMark.tsx";
import { useClock } from "../../../ui/kit/hooks/useClock.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { isServerInReach } from "../../../ui/page/serverLink.ts";
import { elapsedText } from "../../../ui/tables/slotFigures.ts";
import { useRestaurantPull } from "../../../ui/tables/useRestaurantPull.ts";
import { OFFLINE_SYNC_STATE_EVENT } from "../../../utils/offlineSyncEngine/index.ts";
import {
  dishKey,
  getTicketChanges,
  isCancelled,
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantKot,
  RestaurantOmniEngine,
  type TicketChange,
} from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./KitchenQueue.module.css";
import { minutesSince, ticketAge } from "./ticketAge.ts";

/** Every ticket that still has to be cooked or carried out, whoever sent it, the longest waiting first. */
export function KitchenQueue({ businessId }: { businessId: string }) {
  useRestaurantPull(businessId);
  const now = useClock(15_000);
  const kots = useStore(() => RestaurantOmniEngine.getActiveKots(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const changes = useStore(() => getTicketChanges(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const toCook = kots.filter((kot) => kot.status !== "READY");
  const ready = kots.filter((kot) => kot.status === "READY");
  const isInReach = useStore(isServerInReach, OFFLINE_SYNC_STATE_EVENT);
  return (
    <div className={styles.queue}>
      {/* A screen that hears of nothing looks like a quiet evening. */}
      {!isInReach && (
        <p className={styles.cutOff} role="status">
          <CloudOff size={18} aria-hidden />
          Internet nahi hai. Doosri jagah se bheje KOT abhi yahan nahi aayenge.
        </p>
      )}
      {kots.length === 0 && (
        <div className={styles.wide}>
          <EmptyText icon={<ChefHat size={24} />} hint={isInReach && "Naya KOT yahan apne aap aa jayega."}>
            Kitchen khaali hai
          </EmptyText>
        </div>
      )}
      {toCook.map((kot, at) => (
        <Ticket
          key={kot.id}
          businessId={businessId}
          kot={kot}
          changes={changes.get(kot.id)}
          minutes={minutesSince(kot.createdAt, now)}
          isNext={at === 0}
        />
      ))}
      {ready.map((kot) => (
        <Ticket
          key={kot.id}
          businessId={businessId}
          kot={kot}
          changes={changes.get(kot.id)}
          minutes={minutesSince(kot.createdAt, now)}
        />
      ))}
    </div>
  );
}

interface TicketProps {
  businessId: string;
  kot: RestaurantKot;
  /** What the counter has taken off or added since. */
  changes?: readonly TicketChange[];
  minutes: number;
  /** The one that waits longest; its button is the kitchen's next step. */
  isNext?: boolean;
}

function Ticket({ businessId, kot, changes = [], minutes, isNext }: TicketProps) {
  const isNew = kot.status === "NEW";
  const isReady = kot.status === "READY";
  const isOff = isCancelled(kot, changes);
  const cook = () => {
    restSpot();
    if (isNew) RestaurantOmniEngine.startPreparingKot(businessId, kot.id);
    else RestaurantOmniEngine.bumpKotReady(businessId, kot.id);
  };
  const from = [kot.waiterName || kot.createdByName, kot.orderSource === "QR_CUSTOMER" && "Guest order"];
  return (
    <article className={styles.ticket} data-ready={isReady || undefined} aria-label={`KOT ${kot.kotNumber}`}>
      <header>
        <div>
          <h3>{kot.tableLabel}</h3>
          <p>
            KOT #{kot.kotNumber} · {from.filter(Boolean).join(" · ")}
          </p>
        </div>
        <StateBadge tone={isOff ? "red" : isReady ? "green" : ticketAge(minutes)}>
          {isOff ? "CANCELLED" : isReady ? "READY" : elapsedText(minutes)}
        </StateBadge>
      </header>
      <ul>
        {kot.items.map((line, at) => (
          <li key={at}>
            <b>{line.qty}×</b>
            <span>
              <span translate="no">{line.name}</span> {line.portion === "HALF" && "(Half)"}
              {line.itemNote && <em>{line.itemNote}</em>}
            </span>
            <VegMark kind={line.isVeg ? "veg" : "nonVeg"} />
          </li>
        ))}
        {changes.map(({ dishId, name, portion, isVeg, itemNote, qty }) => (
          <li key={dishKey({ dishId, portion, itemNote })} data-change={qty < 0 ? "off" : "added"}>
            <b>{qty < 0 ? `−${-qty}` : `+${qty}`}</b>
            <span>
              <span translate="no">{qty < 0 ? <s>{name}</s> : name}</span> {portion === "HALF" && "(Half)"}
              <em>{[itemNote, qty < 0 ? "Cancelled" : "Added"].filter(Boolean).join(" · ")}</em>
            </span>
            <VegMark kind={isVeg ? "veg" : "nonVeg"} />
          </li>
        ))}
      </ul>
      {kot.note && <p className={styles.note}>{kot.note}</p>}
      {isOff && (
        <Button size="lg" variant="default" onClick={() => RestaurantOmniEngine.markKotServed(businessId, kot.id)}>
          Dekh Liya, Hata Dein
        </Button>
      )}
      {isReady && !isOff && (
        <Button
          size="lg"
          variant="default"
          leftSection={<HandPlatter size={18} aria-hidden />}
          onClick={() => RestaurantOmniEngine.markKotServed(businessId, kot.id)}
        >
          {kot.orderType === "DINE_IN" ? "Served" : "De Diya"}
        </Button>
      )}
      {!isReady && !isOff && (
        <Button
          size="lg"
          variant={isNext ? "filled" : "default"}
          leftSection={isNew ? <Flame size={18} aria-hidden /> : <ChefHat size={18} aria-hidden />}
          onClick={cook}
        >
          {isNew ? "Start Preparing" : "Mark Ready"}
        </Button>
      )}
    </article>
  );
}
