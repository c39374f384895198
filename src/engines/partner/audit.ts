/** Who did what to which restaurant. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { withNewest } from "../../shared/recentList.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { allBusinesses, trail } from "./books.ts";
import type { PartnerActor, RestaurantAuditEvent } from "./types.ts";

/** Of all restaurants together. */
const mostEvents = 500;

/**
 * Records one event in two places: the trail, which getRestaurantAuditLogs reads, and the outbox
 * of the financial engine. The event is returned even when the outbox fails.
 */
export function logRestaurantAuditEvent(
  businessId: string,
  restaurantId: string,
  actorId: string,
  actorEmail: string,
  actorRole: string,
  action: string,
  metadata?: Readonly<Record<string, unknown>>,
): RestaurantAuditEvent {
  const event: RestaurantAuditEvent = {
    id: newId("audit_rest"),
    businessId,
    restaurantId,
    actorId,
    actorEmail,
    actorRole,
    action,
    ...(metadata && { metadata }),
    timestamp: nowIso(),
  };
  // The trail is written first and outside the try, so a failing outbox cannot cost the entry,
  // whereas a failure to write the trail itself reaches the caller.
  trail.advance(allBusinesses, withNewest(event, trail.read(allBusinesses), mostEvents));
  // By now the caller has usually stored its change. Letting an outbox error through would make a
  // finished action look failed, so it is only reported to the console.
  try {
    financialEngine.recordOutboxEvent({
      businessId,
      eventType: "CUSTOMER_SYNC",
      aggregateType: "BUSINESS",
      aggregateId: restaurantId,
      payload: { restaurantId, actorId, actorEmail, actorRole, action, metadata },
    });
  } catch (error) {
    // What was done stays done, and stays in the trail.
    console.error(`The event of ${event.id} was not written:`, error);
  }
  return event;
}

/**
 * Takes any record that carries businessId and restaurantId as the place, so callers can pass an
 * account or a document as it is.
 */
export const logAs = (
  { id, email, role }: PartnerActor,
  { businessId, restaurantId }: { businessId: string; restaurantId: string },
  action: string,
  metadata?: Readonly<Record<string, unknown>>,
): RestaurantAuditEvent => logRestaurantAuditEvent(businessId, restaurantId, id, email, role, action, metadata);

/** Newest first; without a restaurant those of all outlets of the business. */
export const getRestaurantAuditLogs = (businessId: string, restaurantId?: string): RestaurantAuditEvent[] =>
  trail
    .read(allBusinesses)
    .filter((event) => event.businessId === businessId && (!restaurantId || event.restaurantId === restaurantId));
