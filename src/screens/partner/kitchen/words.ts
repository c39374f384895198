/** What the kitchen's screens call its states, steps and priorities. */
import {
  type KitchenTicketStatus,
  type KotPriority,
  restaurantKitchenEngine as kitchen,
} from "../../../engines/partnerKitchen/index.ts";
import { nowMs } from "../../../shared/clock.ts";
import { isSameDay, time12 } from "../../../shared/days.ts";
import type { BadgeTone } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";

/** Columns of the board, and what a ticket in each of them waits for. */
export const nextSteps: Partial<
  Record<KitchenTicketStatus, { label: string; inFull: string; take: typeof kitchen.startKotPreparation }>
> = {
  QUEUED: { label: "Start Preparation", inFull: "Start Preparation", take: kitchen.startKotPreparation },
  PREPARING: { label: "Mark Ready", inFull: "Mark All Ready", take: kitchen.markKotReady },
  READY: { label: "Dispatch / Bump", inFull: "Dispatch & Complete", take: kitchen.completeKot },
};

export const nextPriority: Record<KotPriority, KotPriority> = { NORMAL: "HIGH", HIGH: "URGENT", URGENT: "NORMAL" };
export const priorityTones: Record<KotPriority, BadgeTone> = { NORMAL: "gray", HIGH: "yellow", URGENT: "red" };
export const statusTones: Record<KitchenTicketStatus, BadgeTone> = {
  QUEUED: "yellow",
  PREPARING: "blue",
  READY: "green",
  COMPLETED: "gray",
  CANCELLED: "red",
};

/** Tickets of other days stand in the same list. */
export const whenText = (time: string): string => (isSameDay(time, nowMs()) ? time12(time) : rowTime(time));
