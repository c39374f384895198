import { DAYS_OF_WEEK, type WeeklyBusinessHours } from "../../../engines/partner/index.ts";
import { time12 } from "../../../shared/days.ts";

/** "Open Now (11:00 am - 11:00 pm)": from the restaurant's own hours and its switch. Evenings may end after midnight. */
export function openingLine(hours: WeeklyBusinessHours, isSwitchedOpen: boolean, now: Date): string {
  const today = (now.getDay() + 6) % 7; // Sunday is the last day of the week
  const minute = now.getHours() * 60 + now.getMinutes();
  const spans = [
    spanOf(hours, today, 0),
    // Last night's, which may still be going on.
    spanOf(hours, (today + 6) % 7, -dayMinutes),
  ];
  const current = spans.find((span) => span && minute >= span.from && minute < span.until);
  const shown = current ?? spans[0];
  const words = shown ? ` (${shown.text})` : "";
  if (!shown) return "Closed Today";
  return `${current && isSwitchedOpen ? "Open" : "Closed"} Now${words}`;
}

const dayMinutes = 24 * 60;

function spanOf(hours: WeeklyBusinessHours, day: number, shift: number) {
  const { isOpen, is24Hours, openTime, closeTime } = hours[DAYS_OF_WEEK[day]!];
  if (!isOpen) return undefined;
  if (is24Hours) return { from: shift, until: shift + dayMinutes, text: "24 hours" };
  const from = minuteOf(openTime);
  const until = minuteOf(closeTime);
  return {
    from: shift + from,
    until: shift + until + (until <= from ? dayMinutes : 0),
    text: `${clockText(openTime)} - ${clockText(closeTime)}`,
  };
}

const minuteOf = (time: string): number => {
  const [hour = 0, minute = 0] = time.split(":").map(Number);
  return hour * 60 + minute;
};

const clockText = (time: string): string => time12(`2026-01-01T${time}:00`).toUpperCase();
