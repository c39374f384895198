import { Button } from "@mantine/core";
import { ChefHat } from "lucide-react";
import { time12 } from "../../../shared/days.ts";
import { EmptyText } from "../../../ui/kit/EmptyText.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/StateBadge.tsx";
import { type RestaurantKot, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./WaiterApp.module.css";

const tones: Record<string, BadgeTone> = { READY: "green", PREPARING: "yellow" };

/** Tickets of older versions wait as "PENDING". */
const wordOf = (status: string): string => (status === "PENDING" ? "NEW" : status);

export function KitchenTab({ businessId, kots }: { businessId: string; kots: readonly RestaurantKot[] }) {
  return (
    <section className={styles.floor} aria-label="Kitchen">
      <h3>Live Kitchen KOT Status</h3>
      {kots.length === 0 && <EmptyText icon={<ChefHat />}>No active KOTs in kitchen right now.</EmptyText>}
      <div className={styles.kots}>
        {kots.map((kot) => (
          <article key={kot.id} className={styles.kot} data-ready={kot.status === "READY" || undefined}>
            <header>
              <b>
                KOT #{kot.kotNumber} · {kot.tableLabel}
              </b>
              <StateBadge tone={tones[kot.status] ?? "gray"}>{wordOf(kot.status)}</StateBadge>
            </header>
            <ul>
              {kot.items.map((line, at) => (
                <li key={at}>
                  {line.qty}× {line.name} ({line.portion})
                </li>
              ))}
            </ul>
            <p>
              Waiter: {kot.waiterName || "Counter"} <time>{time12(kot.createdAt)}</time>
            </p>
            {kot.status === "READY" && (
              <Button
                fullWidth
                variant="default"
                onClick={() => RestaurantOmniEngine.markKotServed(businessId, kot.id)}
              >
                Mark Served to Guest ✓
              </Button>
            )}
          </article>
        ))}
      </div>
    </section>
  );
}
