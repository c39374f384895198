/** How long a ticket waits, and when the kitchen should notice. */
import type { BadgeTone } from "../../../ui/kit/figures/StateBadge.tsx";

export const minutesSince = (time: string, nowMs: number): number =>
  Math.max(0, Math.floor((nowMs - Date.parse(time)) / 60_000)) || 0;

export const ticketAge = (minutes: number): BadgeTone => (minutes >= 20 ? "red" : minutes >= 10 ? "yellow" : "gray");
