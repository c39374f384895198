/** How long a ticket has been waiting and cooking, measured against its target. */
import { nowMs } from "../../shared/clock.ts";
import type { KitchenOrderTicket } from "./types.ts";

export type DelayStatus = "ON_TIME" | "WARNING" | "DELAYED";

export interface KotSlaMetrics {
  /** Since the ticket came in; of a finished one until its end. */
  elapsedSeconds: number;
  /**
   * From creation to the start, or to the first later time that is known when no start was marked.
   */
  waitDurationSeconds: number;
  prepDurationSeconds: number;
  totalDurationSeconds: number;
  delayStatus: DelayStatus;
  slaPercentUsed: number;
}

/**
 * Only the fields the sums need, so a caller can measure something that is not a whole ticket.
 */
type Times = Pick<
  KitchenOrderTicket,
  "status" | "createdAt" | "startedAt" | "readyAt" | "completedAt" | "cancelledAt" | "targetSlaMinutes"
>;

/**
 * With a target of 15 minutes the share stops growing after 45.
 */
const mostPercent = 300;

export function computeKotSlaMetrics(kot: Times, atMs: number = nowMs()): KotSlaMetrics {
  const { status, createdAt, startedAt, readyAt, completedAt, cancelledAt, targetSlaMinutes } = kot;
  // Nobody waits for a cancelled ticket any more.
  const end = status === "CANCELLED" ? cancelledAt : undefined;
  // Counts to the first end that is set, or to `atMs` if none is. A start that lies in the future
  // gives 0.
  const seconds = (from: string, ...until: (string | undefined)[]) => {
    const last = until.find(Boolean);
    return Math.max(0, Math.floor(((last ? Date.parse(last) : atMs) - Date.parse(from)) / 1000));
  };
  const totalDurationSeconds = seconds(createdAt, end, completedAt, readyAt);
  const isOver = status === "COMPLETED" || status === "CANCELLED";
  // A ready ticket still ages here until it is completed, while its total stops at `readyAt`.
  const elapsedSeconds = isOver ? totalDurationSeconds : seconds(createdAt);
  const targetSeconds = Math.max(60, (targetSlaMinutes || 15) * 60);
  const slaPercentUsed = Math.min(mostPercent, Math.round((elapsedSeconds / targetSeconds) * 100));
  // With a target of 900 seconds, 720 are 80% and "WARNING"; 904 round to 100% and are still
  // "WARNING"; 905 round to 101% and are "DELAYED".
  return {
    elapsedSeconds,
    waitDurationSeconds: seconds(createdAt, startedAt, readyAt, completedAt, end),
    prepDurationSeconds: startedAt ? seconds(startedAt, readyAt, completedAt, end) : 0,
    totalDurationSeconds,
    delayStatus: slaPercentUsed > 100 ? "DELAYED" : slaPercentUsed >= 80 ? "WARNING" : "ON_TIME",
    slaPercentUsed,
  };
}
