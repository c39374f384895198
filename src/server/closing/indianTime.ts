/** India's clock, by which the server closes the shops' days. */
import { nowMs } from "../../shared/clock.ts";
import { type DayKey, indiaOffsetMs, istDayKey } from "../../shared/days.ts";

export interface IstClock {
  hour: number;
  minute: number;
  dateKey: DayKey;
}

export const getIstDateKey = (at: string | number | Date = nowMs()): DayKey => istDayKey(at);

export function getIstClock(at: string | number | Date = nowMs()): IstClock {
  const inIndia = new Date(new Date(at).getTime() + indiaOffsetMs);
  return { hour: inIndia.getUTCHours(), minute: inIndia.getUTCMinutes(), dateKey: istDayKey(at) };
}

const shortTime = new Intl.DateTimeFormat("en-IN", {
  timeZone: "Asia/Kolkata",
  hour: "2-digit",
  minute: "2-digit",
  hour12: true,
});

/** "07:05 pm", or nothing for a time that cannot be read. */
export function istTimeText(at: string | undefined): string {
  const ms = Date.parse(at ?? "");
  return Number.isNaN(ms) ? "" : shortTime.format(ms);
}
