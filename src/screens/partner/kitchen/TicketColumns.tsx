/*
 * Splits the tickets by status into three columns, or into one with chips to switch on a narrow
 * screen. The parent owns the chosen stage and the order of the tickets, and draws each card
 * through `card`. A ticket with a status outside the three stages appears in no column.
 */
import type { ReactNode } from "react";
import type { KitchenOrderTicket } from "../../../engines/partnerKitchen/index.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import styles from "./kitchen.module.css";

/**
 * Their order is the order of the columns and chips. `as const` keeps the statuses as literals,
 * from which `Stage` is made.
 */
const stages = [
  { status: "QUEUED", title: "New / Queued", empty: "No queued tickets" },
  { status: "PREPARING", title: "Preparing", empty: "No tickets currently preparing" },
  { status: "READY", title: "Ready for Pickup", empty: "No ready tickets waiting" },
] as const;
export type Stage = (typeof stages)[number]["status"];

interface TicketColumnsProps {
  /** In the order in which the cook wants them. */
  tickets: readonly KitchenOrderTicket[];
  /**
   * Passed straight to `map`, so what it returns needs its own `key`.
   */
  card(kot: KitchenOrderTicket): ReactNode;
  /** The one column that a phone shows. */
  stage: Stage;
  onStage(stage: Stage): void;
}

/** The tickets from "new" to "ready for pickup". */
export function TicketColumns({ tickets, card, stage, onStage }: TicketColumnsProps) {
  const isNarrow = useNarrow();
  // Counts the hidden stages too, since the chips show them on a phone. Two queued tickets and one
  // ready give 2, 0 and 1; the 0 brings up the empty text.
  const counts = Object.fromEntries(
    stages.map(({ status }) => [status, tickets.filter((kot) => kot.status === status).length]),
  ) as Record<Stage, number>;
  return (
    <>
      {isNarrow && (
        <Chips<Stage>
          items={stages.map(({ status: value, title: label }) => ({ value, label }))}
          counts={counts}
          value={stage}
          onChange={onStage}
          label="Stage"
          tight
        />
      )}
      <div className={styles.columns} data-idle={counts.PREPARING === 0 || undefined}>
        {stages
          .filter(({ status }) => !isNarrow || status === stage)
          .map(({ status, title, empty }) => (
            <section key={status} data-stage={status}>
              <h2>
                {title} <span>{counts[status]}</span>
              </h2>
              <div className={styles.tickets}>
                {counts[status] ? (
                  tickets.filter((kot) => kot.status === status).map(card)
                ) : (
                  <p className={styles.none}>{empty}</p>
                )}
              </div>
            </section>
          ))}
      </div>
    </>
  );
}
