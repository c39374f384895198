/** Bills keep the date that they were written with: a wrong one is named before the first of them. */
import { CalendarClock } from "lucide-react";
import { nowMs } from "../../../shared/clock.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { useTimed } from "../../../ui/kit/hooks/useClock.ts";
import { knowsTime, loadState, shopNowMs } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./Notices.module.css";

export default function DateNotice({ businessId }: { businessId: string }) {
  const wrong = useTimed(() => wrongDate(businessId), 5_000);
  if (!wrong) return null;
  return (
    <div className={styles.notice} data-tone="red" role="alert">
      <CalendarClock size={18} aria-hidden />
      <span>{wrong} Device ki date theek karein, warna bills galat din par likhe jayenge.</span>
    </div>
  );
}

/** A restaurant's tills take the server's time; any other shop goes by its device. */
function wrongDate(businessId: string): string | undefined {
  // Asked first: to read a restaurant's books begins some, also in a demonstration's kirana.
  if (!knowsTime(businessId)) return undefined;
  const right = shopNowMs(loadState(businessId));
  if (Math.abs(nowMs() - right) <= 3_600_000) return undefined;
  return `Yeh device ${dateTimeText(nowMs())} dikha raha hai, par abhi ${dateTimeText(right)} hai.`;
}
