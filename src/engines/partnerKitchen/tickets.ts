/** One ticket for each order, from "queued" to "dispatched", with its dishes each at a station of their own. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId, randomBase36 } from "../../shared/ids.ts";
import { prepend } from "../../shared/lists.ts";
import { declined } from "../../shared/refused.ts";
import { logAs } from "../partner/audit.ts";
import { allBusinesses } from "../partner/books.ts";
import { drawOutletNumber } from "../partner/outletNumbers.ts";
import { restaurantOrderEngine as orderEngine, type RestaurantOrder } from "../partnerOrders/index.ts";
import { ticketNumbers, tickets } from "./books.ts";
import { ticketsOf } from "./queries.ts";
import { getDefaultKitchenActor, guard, hasKitchenPermission } from "./rights.ts";
import { findKitchenStation, resolveKitchenStationForItem, usualSlaMinutes } from "./stations.ts";
import { cancelled, completed, moveOrderAlong, readied, readyItem, started, storyLine, take } from "./steps.ts";
import type {
  KitchenActor,
  KitchenAnswer,
  KitchenItemStatus,
  KitchenOrderTicket,
  KitchenPermission,
  KitchenTicketItem,
  KitchenTicketStatus,
  KotPriority,
  KotResult,
} from "./types.ts";

/**
 * Only the three ids are needed. The dishes are not part of the request, because
 * `createKitchenOrderTickets` reads them from the stored order, so a caller can't ask the kitchen
 * for something the order does not hold.
 */
export interface KitchenTicketRequest {
  businessId: string;
  restaurantId: string;
  orderId: string;
  actor?: KitchenActor;
  idempotencyKey?: string;
  stationId?: string;
  priority?: KotPriority;
  kitchenNotes?: string;
  targetSlaMinutes?: number;
  /** Since when the guest has been waiting, where the kitchen hears of the order late. */
  orderedAt?: string;
}

/**
 * Within this module only `ticketFor` draws a number, and that runs after the checks for a
 * repeated request, so answering a ticket that is already there draws none.
 */
export const generateKitchenKotNumber = (businessId: string, restaurantId: string): string =>
  drawOutletNumber(ticketNumbers, "KOT", businessId, restaurantId);

/** Asked again for the same order, it answers the ticket that is there. */
export function createKitchenOrderTickets(
  request: KitchenTicketRequest,
): KitchenAnswer<{ kots: readonly KitchenOrderTicket[] }> {
  const { businessId, restaurantId, orderId, idempotencyKey } = request;
  if (!businessId || !restaurantId || !orderId) return declined("businessId, restaurantId, and orderId are required.");
  const actor = request.actor ?? getDefaultKitchenActor(businessId, restaurantId);
  const order = orderEngine.getRestaurantOrderById(orderId, businessId, restaurantId);
  if (!order) return declined(`Authoritative order '${orderId}' not found in restaurant records.`);
  // The outcome of `guard` is not read, here or in `ticketToChange`, so it can stop the call only
  // by throwing. The other refusals come back as a declined answer, and callers must be ready for
  // both.
  guard(order, businessId, restaurantId, actor, "createKitchenOrderTickets");
  if (order.orderStatus === "REJECTED" || order.orderStatus === "CANCELLED") {
    return declined(
      `Cannot create KOT for an order with status ${order.orderStatus}. Kitchen tickets are only generated for active orders.`,
    );
  }
  const known = ticketsOf(businessId, restaurantId);
  // A key is looked up in the whole outlet without regard to the order, so callers need a fresh
  // key for each order. A cancelled ticket still answers to its key: repeating the request with
  // the same key gives back the cancelled one.
  const repeated = idempotencyKey ? known.filter((kot) => kot.idempotencyKey === idempotencyKey) : [];
  if (repeated.length) return { success: true, kots: repeated };
  // Cancelled tickets don't count here, so an order whose ticket was cancelled can get a new one,
  // provided the request has no key or a new one.
  const present = known.filter((kot) => kot.orderId === orderId && kot.status !== "CANCELLED");
  if (present.length) return { success: true, kots: present };

  const kot = ticketFor(order, request, actor);
  // The ticket is stored before the log and the event are written, so both speak of a ticket that
  // can already be found. New tickets go to the front of the list.
  tickets.advance(allBusinesses, prepend(kot, tickets.read(allBusinesses)));
  const { kotId, kotNumber, orderNumber } = kot;
  logAs(actor, kot, "KOT_CREATED", { kotId, kotNumber, orderId, orderNumber });
  // `itemCount` counts the lines of the order, while `metadata.totalItemCount` on the ticket adds
  // up the quantities: 2 soups and 3 teas are 2 here and 5 there.
  orderEngine.recordEnterpriseOutboxEvent({
    businessId,
    eventType: "KOT_CREATED",
    aggregateType: "ORDER",
    aggregateId: kotId,
    payload: { kotId, kotNumber, orderId, orderNumber, itemCount: order.items.length },
  });
  return { success: true, kots: [kot] };
}

/**
 * Builds the ticket without storing it; the caller does that. It does draw a ticket number, so it
 * should run only once a new ticket is certain.
 */
function ticketFor(order: RestaurantOrder, request: KitchenTicketRequest, actor: KitchenActor): KitchenOrderTicket {
  const { businessId, restaurantId, stationId, priority = "NORMAL", kitchenNotes, idempotencyKey } = request;
  const now = nowIso();
  const { kotId, ms, signs } = ticketIdFor(order);
  // One place for each order line, in the same order. The dishes below pick theirs by index, which
  // is why `places[at]` can't be missing.
  const places = order.items.map((line) => resolveKitchenStationForItem(line, businessId, restaurantId));
  // The slowest dish sets the target, but never below the usual time. If the usual time were 15
  // minutes, stations with 10 and 25 would give 25, and stations with 5 and 10 would give 15. An
  // order without dishes gets the usual time.
  const longest = Math.max(usualSlaMinutes, ...places.map(({ targetSlaMinutes }) => targetSlaMinutes));
  // The index in `kotItemId` keeps the dishes of one ticket apart, since they share the same `ms`
  // and signs. `updateKotItemStatus` finds a dish by this id.
  const items = order.items.map((line, at): KitchenTicketItem => {
    const { station } = places[at]!;
    const { orderItemId, itemId, itemName, foodType, quantity, variantId, variantName, notes } = line;
    return {
      kotItemId: `kot_item_${ms}_${at}_${signs.slice(-4)}`,
      orderItemId,
      itemId,
      itemName,
      foodType,
      quantity,
      variantId,
      variantName,
      notes,
      // Records are never written to, so the order's own lists stay as they were here.
      customizations: line.customizations ?? [],
      addons: line.addons ?? [],
      stationId: station.stationId,
      stationName: station.name,
      status: "PENDING",
      preparedQuantity: 0,
    };
  });
  // An empty station id and "ALL" both mean the whole kitchen. A chosen station only labels the
  // ticket: it still holds all dishes, each at the station its routing gave.
  const wanted = stationId && stationId !== "ALL" ? stationId : undefined;
  return {
    kotId,
    businessId,
    restaurantId,
    orderId: order.orderId,
    orderNumber: order.orderNumber,
    kotNumber: generateKitchenKotNumber(businessId, restaurantId),
    stationId: wanted ?? "ALL",
    stationName: wanted ? (findKitchenStation(wanted, businessId, restaurantId)?.name ?? "Station") : "All Stations",
    status: "QUEUED",
    priority,
    fulfillmentType: order.fulfillmentType,
    orderSource: order.orderSource,
    tableId: order.tableId,
    tableName: order.tableName,
    customerName: order.customerSnapshot?.customerName || "Guest",
    items,
    specialInstructions: wishOf(order),
    kitchenNotes,
    createdAt: request.orderedAt ?? now,
    targetSlaMinutes: request.targetSlaMinutes || longest,
    timeline: [
      {
        ...storyLine({ status: "QUEUED" }, now, actor, "KOT generated from authoritative order"),
        entryId: `ktl_${ms}_01`,
      },
    ],
    idempotencyKey,
    metadata: { totalItemCount: order.items.reduce((sum, { quantity }) => sum + quantity, 0) },
  };
}

/** What the cook has to know of the whole order. */
export const wishOf = ({ notes }: RestaurantOrder): string | undefined =>
  notes?.kitchenNote || notes?.customerNote || undefined;

/**
 * The first ticket of an order has its id from the order. When a display is closed in the middle of its work, another one
 * takes over before it can know of that ticket: both then wrote the same one, and nothing is cooked twice.
 */
function ticketIdFor({ orderId, businessId, restaurantId }: RestaurantOrder) {
  // The id must end in digits, an underscore and at least four word characters. From
  // "ord_1700000000000_k3x9" come `ms` "1700000000000" and `signs` "k3x9", hence the ticket id
  // "kot_1700000000000_k3x9". If nothing matches, both parts are undefined.
  const [, ms, signs] = /_(\d+)_(\w{4,})$/.exec(orderId) ?? [];
  const kotId = `kot_${ms}_${signs}`;
  // The id can be taken already when the order's earlier ticket was cancelled. Using it again
  // would give two tickets one id, and `ticketToChange` would only ever reach the first of them.
  if (ms && signs && !ticketsOf(businessId, restaurantId).some((kot) => kot.kotId === kotId))
    return { kotId, ms, signs };
  // Only the first ticket's id can be worked out from the order. This one differs with each call,
  // so two displays that get here at the same time write two tickets.
  return { kotId: newId("kot"), ms: nowMs(), signs: randomBase36(4) };
}

/**
 * Callers tell the two cases apart with `"refusal" in found` and hand the refusal on unchanged as
 * their own answer.
 */
type Found = { kot: KitchenOrderTicket; actor: KitchenActor } | { refusal: { success: false; error: string } };

interface Asked {
  kotId: string;
  businessId: string;
  restaurantId: string;
  givenActor: KitchenActor | undefined;
}

/** The ticket for somebody who wants to change it. */
function ticketToChange(
  { kotId, businessId, restaurantId, givenActor }: Asked,
  permission: KitchenPermission,
  denied: string,
  operationName: string,
): Found {
  const actor = givenActor ?? getDefaultKitchenActor(businessId, restaurantId);
  // The role is checked before the ticket is looked up, so somebody without the right gets the
  // same answer whether or not the ticket exists.
  if (!hasKitchenPermission(actor.role, permission)) return { refusal: declined(denied) };
  // The search goes through the tickets of all businesses by id alone. A ticket of another outlet
  // is therefore found, and it is `guard` that has to compare its owner with the ids and the actor
  // given.
  const kot = tickets.read(allBusinesses).find((each) => each.kotId === kotId);
  if (!kot) return { refusal: declined(`KOT '${kotId}' not found.`) };
  guard(kot, businessId, restaurantId, actor, operationName);
  return { kot, actor };
}

const storyOf = ({ kotId, kotNumber, orderId }: KitchenOrderTicket) => ({ kotId, kotNumber, orderId });

type Step = (kotId: string, businessId: string, restaurantId: string, actor?: KitchenActor) => KotResult;

/**
 * What sets one forward step apart from another; `forwardStep` supplies the rest.
 */
interface StepTerms {
  /** As a refusal says it: "start preparation". */
  doing: string;
  /** "start preparation on KOT with" */
  doingTo: string;
  /**
   * The statuses the step may start from. A refusal names them in this order, joined by "or".
   */
  from: readonly KitchenTicketStatus[];
  /**
   * Typed after the second parameter of `take`, so it follows that signature if it changes.
   */
  change: Parameters<typeof take>[1];
  note: string;
  action: string;
  /** Whether the order takes the same step. */
  movesOrder: boolean;
}

/**
 * Turns the terms of a step into the exported function. Each call finds the ticket, checks its
 * status, takes the step, moves the order if wanted and writes the log. Starting a ticket that is
 * "READY" answers "Cannot start preparation on KOT with status 'READY'. Expected 'QUEUED'."
 */
const forwardStep =
  (operationName: string, { doing, doingTo, from, change, note, action, movesOrder }: StepTerms): Step =>
  (kotId, businessId, restaurantId, givenActor) => {
    const asked = { kotId, businessId, restaurantId, givenActor };
    const found = ticketToChange(asked, "kot.update", `Permission denied to ${doing}.`, operationName);
    if ("refusal" in found) return found.refusal;
    const { status } = found.kot;
    if (!from.includes(status)) {
      const expected = from.map((each) => `'${each}'`).join(" or ");
      return declined(`Invalid Status Transition: Cannot ${doingTo} status '${status}'. Expected ${expected}.`);
    }
    // `take` answers the changed ticket. The order, the log and the caller get that one, since
    // `found.kot` still has the old status.
    const kot = take(found.kot, change, found.actor, note);
    if (movesOrder) moveOrderAlong(kot, found.actor);
    logAs(found.actor, kot, action, storyOf(kot));
    return { success: true, kot };
  };

/**
 * Only a queued ticket can be started, so a second press on the button is declined and does not
 * move the order again.
 */
export const startKotPreparation = forwardStep("startKotPreparation", {
  doing: "start preparation",
  doingTo: "start preparation on KOT with",
  from: ["QUEUED"],
  change: started,
  note: "Kitchen station started food preparation",
  action: "KOT_STARTED",
  movesOrder: true,
});

/**
 * "QUEUED" is allowed too, so a ticket may become ready without anybody having marked its start.
 */
export const markKotReady = forwardStep("markKotReady", {
  doing: "mark KOT ready",
  doingTo: "mark KOT ready from",
  from: ["PREPARING", "QUEUED"],
  change: readied,
  note: "All dishes prepared and plated; ready for pickup/service",
  action: "KOT_READY",
  movesOrder: true,
});

/**
 * A queued ticket can't be completed directly; it has to be started or marked ready first. The
 * order is not moved here.
 */
export const completeKot = forwardStep("completeKot", {
  doing: "complete KOT",
  doingTo: "complete KOT from",
  from: ["READY", "PREPARING"],
  change: completed,
  note: "Dispatched to customer / table",
  action: "KOT_COMPLETED",
  movesOrder: false,
});

export function cancelKot(
  kotId: string,
  businessId: string,
  restaurantId: string,
  reason: string,
  givenActor?: KitchenActor,
): KotResult {
  // The reason is checked before anything else, and one of spaces only counts as missing.
  const cancelReason = reason?.trim();
  if (!cancelReason) {
    return declined("A mandatory cancellation reason is required to cancel a Kitchen Order Ticket.");
  }
  const found = ticketToChange(
    { kotId, businessId, restaurantId, givenActor },
    "kot.cancel",
    "Permission denied: Only restaurant managers or owners can cancel kitchen tickets.",
    "cancelKot",
  );
  if ("refusal" in found) return found.refusal;
  const { status } = found.kot;
  // Tickets that are queued, in preparation or ready can be cancelled. The two end statuses are
  // declined, each with its own sentence.
  if (status === "COMPLETED") {
    return declined("Invalid Status Transition: Completed kitchen tickets cannot be cancelled.");
  }
  if (status === "CANCELLED") return declined("KOT is already cancelled.");
  const kot = take(found.kot, cancelled(cancelReason), found.actor, `KOT cancelled: ${cancelReason}`);
  // The ticket keeps the trimmed reason, the log the reason as it was typed.
  logAs(found.actor, kot, "KOT_CANCELLED", { ...storyOf(kot), cancelReason: reason });
  return { success: true, kot };
}

/** Ticking off the last dish is the same as marking the ticket ready, also for the order. */
export function updateKotItemStatus(
  kotId: string,
  kotItemId: string,
  businessId: string,
  restaurantId: string,
  status: KitchenItemStatus,
  givenActor?: KitchenActor,
): KotResult {
  const found = ticketToChange(
    { kotId, businessId, restaurantId, givenActor },
    "kot.update",
    "Permission denied to update item status.",
    "updateKotItemStatus",
  );
  if ("refusal" in found) return found.refusal;
  const dish = found.kot.items.find((item) => item.kotItemId === kotItemId);
  if (!dish) return declined(`Item '${kotItemId}' not found in KOT.`);

  const now = nowIso();
  // Only "READY" goes through `readyItem`, which is given the time; for the other statuses nothing
  // but the status of the dish is replaced.
  const changed = status === "READY" ? readyItem(dish, now) : { ...dish, status };
  // Comparing by identity works because `dish` was taken from this same list.
  const items = found.kot.items.map((item) => (item === dish ? changed : item));
  const next = statusAfter(found.kot.status, items);
  const isNew = next !== found.kot.status;
  // Times already set are kept, so `startedAt` and `readyAt` tell of the first time. If the only
  // dish of a queued ticket is marked "READY", the ticket skips "PREPARING": `readyAt` is set and
  // `startedAt` stays empty. The note is passed only when the status of the ticket changes.
  const kot = take(
    found.kot,
    ({ startedAt, readyAt }) => ({
      items,
      status: next,
      startedAt: startedAt ?? (isNew && next === "PREPARING" ? now : undefined),
      readyAt: readyAt ?? (isNew && next === "READY" ? now : undefined),
    }),
    found.actor,
    isNew ? `Item '${dish.itemName}' marked as ${status}` : undefined,
  );
  // Without this condition each dish ticked off would move the order again, though its ticket
  // stands where it was.
  if (isNew) moveOrderAlong(kot, found.actor);
  return { success: true, kot };
}

/**
 * With dishes READY and PENDING a queued ticket becomes "PREPARING"; with both READY it becomes
 * "READY". If all go back to PENDING, a ticket in preparation stays in preparation.
 */
function statusAfter(
  status: KitchenOrderTicket["status"],
  items: readonly KitchenTicketItem[],
): KitchenOrderTicket["status"] {
  // Once ready, completed or cancelled, a ticket no longer takes its status from its dishes.
  if (status !== "QUEUED" && status !== "PREPARING") return status;
  // This has to come before the next check, which dishes that are all ready would pass as well.
  if (items.every((item) => item.status === "READY")) return "READY";
  return items.some((item) => item.status !== "PENDING") ? "PREPARING" : status;
}

export function updateKotPriority(
  kotId: string,
  businessId: string,
  restaurantId: string,
  priority: KotPriority,
  givenActor?: KitchenActor,
): KotResult {
  // Priority has a permission of its own, apart from "kot.update". The status of the ticket is not
  // looked at.
  const found = ticketToChange(
    { kotId, businessId, restaurantId, givenActor },
    "kot.priority",
    "Permission denied to adjust KOT priority.",
    "updateKotPriority",
  );
  if ("refusal" in found) return found.refusal;
  const fromPriority = found.kot.priority;
  const note = `Priority changed from ${fromPriority} to ${priority}`;
  const kot = take(found.kot, () => ({ priority }), found.actor, note);
  const { kotNumber } = kot;
  logAs(found.actor, kot, "KOT_PRIORITY_CHANGED", { kotId, kotNumber, fromPriority, toPriority: priority });
  return { success: true, kot };
}

export function updateKotKitchenNotes(
  kotId: string,
  businessId: string,
  restaurantId: string,
  notes: string,
  givenActor?: KitchenActor,
): KotResult {
  const found = ticketToChange(
    { kotId, businessId, restaurantId, givenActor },
    "kot.update",
    "Permission denied to update kitchen notes.",
    "updateKotKitchenNotes",
  );
  if ("refusal" in found) return found.refusal;
  // Blank notes clear the field. No note for the story is passed to `take`.
  const kot = take(found.kot, () => ({ kitchenNotes: notes?.trim() || undefined }), found.actor);
  return { success: true, kot };
}
