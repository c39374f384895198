import { AlarmClock } from "lucide-react";
import type { CSSProperties } from "react";
import { type KitchenOrderTicket, restaurantKitchenEngine as kitchen } from "../../../engines/partnerKitchen/index.ts";
import { useClock } from "../../../ui/kit/hooks/useClock.ts";
import styles from "./kitchen.module.css";

interface KotElapsedProps {
  kot: KitchenOrderTicket;
  /** With the target behind it and a bar that fills up. */
  bar?: boolean;
}

/**
 * How long a ticket has been waiting. Only this is drawn anew each second; what stands around it takes its colour from
 * `data-delay`.
 */
export function KotElapsed({ kot, bar }: KotElapsedProps) {
  const isOver = kot.status === "COMPLETED" || kot.status === "CANCELLED";
  const { elapsedSeconds, delayStatus, slaPercentUsed } = kitchen.computeKotSlaMetrics(
    kot,
    useClock(isOver ? 0 : 1000),
  );
  const seconds = elapsedSeconds % 60;
  return (
    <>
      <time className={styles.elapsed} data-delay={delayStatus}>
        {delayStatus === "DELAYED" && <AlarmClock aria-label="Late" />}
        {Math.floor(elapsedSeconds / 60)}m {bar ? String(seconds).padStart(2, "0") : seconds}s
        {bar && <small> / {kot.targetSlaMinutes}m</small>}
      </time>
      {bar && (
        <i
          className={styles.bar}
          style={{ "--used": `${Math.min(100, slaPercentUsed)}%` } as CSSProperties}
          aria-hidden
        />
      )}
    </>
  );
}
