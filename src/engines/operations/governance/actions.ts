/*
 * Moves governance action items to a new status and reads them back. The three transitions come
 * from one factory, which looks the item up, changes it in place and may report the change as an
 * event. Transitions and readers hand out the stored objects themselves, so editing a returned
 * item edits the stored state.
 */
import { nowIso } from "../../../shared/clock.ts";
import type { PlatformActor } from "../actors.ts";
import type { OperationalDomain } from "./checks.ts";
import { recordEvent } from "./events.ts";
import { memory } from "./memory.ts";
import type { ActionStatus, GovernanceActionItem } from "./types.ts";

type ActionAnswer = { success: true; action: GovernanceActionItem } | { success: false; error: string };

/**
 * The current status is not consulted, so an item can move from whichever status it has. Without
 * `said` the move is silent and no event is recorded.
 */
const moveTo =
  (status: Exclude<ActionStatus, "PENDING">, said?: string) =>
  (actionId: string, actor: Pick<PlatformActor, "id" | "name">, notes?: string): ActionAnswer => {
    const action = memory.now.actions.get(actionId);
    // An unknown id is refused before anything is written.
    if (!action) return { success: false, error: `Action '${actionId}' not found.` };
    action.status = status;
    action.updatedAt = nowIso();
    if (status === "ACKNOWLEDGED") action.acknowledgedBy = actor.name;
    // Empty or absent notes keep the earlier ones.
    if (notes) action.notes = notes;
    if (said) {
      recordEvent({
        domain: action.category,
        type: `ACTION_${status}`,
        severity: "INFO",
        message: `Action '${action.title}' ${said} by ${actor.name}.`,
        actor: actor.name,
      });
    }
    return { success: true, action };
  };

export const acknowledgeAction = moveTo("ACKNOWLEDGED", "acknowledged");
export const resolveAction = moveTo("RESOLVED", "marked resolved");
/**
 * Passes no `said`, so a dismissal leaves no event.
 */
export const dismissAction = moveTo("DISMISSED");

/** Newest first. */
export const getActionItems = (
  filter: { category?: OperationalDomain; status?: ActionStatus; isBlocking?: boolean } = {},
): GovernanceActionItem[] =>
  [...memory.now.actions.values()]
    .filter(
      (action) =>
        (!filter.category || action.category === filter.category) &&
        (!filter.status || action.status === filter.status) &&
        (filter.isBlocking === undefined || action.isBlocking === filter.isBlocking),
    )
    .sort((a, b) => b.createdAt.localeCompare(a.createdAt));

export const getActionItemById = (actionId: string): GovernanceActionItem | undefined =>
  memory.now.actions.get(actionId);
