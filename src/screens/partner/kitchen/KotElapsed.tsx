import { AlarmClock } from "lucide-react";
import { type CSSProperties, type RefObject, useEffect, useLayoutEffect, useRef, useState } from "react";
import { type KitchenOrderTicket, restaurantKitchenEngine as kitchen } from "../../../engines/partnerKitchen/index.ts";
import { useTimed } from "../../../ui/kit/hooks/useClock.ts";
import styles from "./kitchen.module.css";

interface KotElapsedProps {
  kot: KitchenOrderTicket;
  /** With the target behind it and a bar that fills up. */
  bar?: boolean;
}

/**
 * How long a ticket has been waiting. Each second only its digits are written; what stands around it takes its colour from
 * `data-delay`.
 */
export function KotElapsed({ kot, bar }: KotElapsedProps) {
  const isOver = kot.status === "COMPLETED" || kot.status === "CANCELLED";
  const place = useRef<HTMLTimeElement>(null);
  const isSeen = useSeen(place);
  const digits = useRef<HTMLSpanElement>(null);
  const writeSeconds = () => {
    const seconds = String(kitchen.computeKotSlaMetrics(kot).elapsedSeconds % 60);
    // Into the same piece of text: a new one would have to be styled first.
    digits.current!.firstChild!.nodeValue = bar ? seconds.padStart(2, "0") : seconds;
  };
  useLayoutEffect(writeSeconds);
  const look = () => {
    const { elapsedSeconds, delayStatus, slaPercentUsed } = kitchen.computeKotSlaMetrics(kot);
    return `${Math.floor(elapsedSeconds / 60)} ${delayStatus} ${Math.min(100, slaPercentUsed)}`;
  };
  const [minutes, delayStatus, used] = useTimed(look, isOver || !isSeen ? 0 : 1000, writeSeconds).split(" ");
  return (
    <>
      <time ref={place} className={styles.elapsed} data-delay={delayStatus}>
        {delayStatus === "DELAYED" && <AlarmClock aria-label="Late" />}
        {minutes}m{" "}
        <span ref={digits} className={bar ? styles.seconds : undefined}>
          00
        </span>
        s{bar && <small> / {kot.targetSlaMinutes}m</small>}
      </time>
      {bar && <i className={styles.bar} style={{ "--used": `${used}%` } as CSSProperties} aria-hidden />}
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
