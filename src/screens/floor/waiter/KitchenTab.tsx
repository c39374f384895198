import { Button } from "@mantine/core";
import { ChefHat } from "lucide-react";
import { time12 } from "../../../shared/days.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import {
  dishKey,
  getTicketChanges,
  isCancelled,
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantKot,
  RestaurantOmniEngine,
  type TicketChange,
} from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./WaiterApp.module.css";

const tones: Record<string, BadgeTone> = { READY: "green", PREPARING: "yellow" };

/** Tickets of older versions wait as "PENDING". */
const wordOf = (status: string): string => (status === "PENDING" ? "NEW" : status);

export function KitchenTab({ businessId, kots }: { businessId: string; kots: readonly RestaurantKot[] }) {
  const changes = useStore(() => getTicketChanges(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  return (
    <section className={styles.floor} aria-label="Kitchen">
      <h3>Live Kitchen KOT Status</h3>
      {kots.length === 0 && <EmptyText icon={<ChefHat />}>No active KOTs in kitchen right now.</EmptyText>}
      <div className={styles.kots}>
        {kots.map((kot) => (
          <Ticket key={kot.id} businessId={businessId} kot={kot} changes={changes.get(kot.id)} />
        ))}
      </div>
    </section>
  );
}

interface TicketProps {
  businessId: string;
  kot: RestaurantKot;
  /** What the counter has taken off or added since: a cancelled plate is not to be carried out. */
  changes?: readonly TicketChange[] | undefined;
}

function Ticket({ businessId, kot, changes = [] }: TicketProps) {
  const isOff = isCancelled(kot, changes);
  const isReady = kot.status === "READY" && !isOff;
  const finish = () => RestaurantOmniEngine.markKotServed(businessId, kot.id);
  return (
    <article className={styles.kot} data-ready={isReady || undefined}>
      <header>
        <b>
          KOT #{kot.kotNumber} · {kot.tableLabel}
        </b>
        <StateBadge tone={isOff ? "red" : (tones[kot.status] ?? "gray")}>
          {isOff ? "CANCELLED" : wordOf(kot.status)}
        </StateBadge>
      </header>
      <ul>
        {kot.items.map((line, at) => (
          <li key={at}>
            {line.qty}× <span translate="no">{line.name}</span> ({line.portion})
          </li>
        ))}
        {changes.map(({ dishId, name, portion, itemNote, qty }) => (
          <li key={dishKey({ dishId, portion, itemNote })}>
            {qty > 0 ? `+${qty} ${name} (${portion}), added` : `−${-qty} ${name} (${portion}), cancelled`}
          </li>
        ))}
      </ul>
      <p>
        Waiter: {kot.waiterName || "Counter"} <time>{time12(kot.createdAt)}</time>
      </p>
      {(isReady || isOff) && (
        <Button fullWidth variant="default" onClick={finish}>
          {isOff ? "Dekh Liya, Hata Dein" : "Mark Served to Guest ✓"}
        </Button>
      )}
    </article>
  );
}
