import { AlarmClock } from "lucide-react";
import { type CSSProperties, type RefObject, useEffect, useRef, useState } from "react";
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
  const place = useRef<HTMLTimeElement>(null);
  const isSeen = useSeen(place);
  const { elapsedSeconds, delayStatus, slaPercentUsed } = kitchen.computeKotSlaMetrics(
    kot,
    useClock(isOver || !isSeen ? 0 : 1000),
  );
  const seconds = elapsedSeconds % 60;
  return (
    <>
      <time ref={place} className={styles.elapsed} data-delay={delayStatus}>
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

/** Whether the browser draws the ticket around it; of sixty tickets most are scrolled away, and nobody reads their seconds. */
function useSeen(place: RefObject<HTMLElement | null>): boolean {
  const [isSeen, setSeen] = useState(true);
  useEffect(() => {
    const ticket = place.current?.closest("article");
    const look = (change: Event) => setSeen(!(change as ContentVisibilityAutoStateChangeEvent).skipped);
    ticket?.addEventListener("contentvisibilityautostatechange", look);
    return () => ticket?.removeEventListener("contentvisibilityautostatechange", look);
  }, [place]);
  return isSeen;
}
