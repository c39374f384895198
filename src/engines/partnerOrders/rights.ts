/** Who may do what with an outlet's orders. */
import { logAs } from "../partner/audit.ts";
import { hasOutletRight } from "../partner/rights.ts";
import type { OrderActor, OrderPermission, RestaurantOrder } from "./types.ts";

const ofStaff = new Set<OrderPermission>([
  "orders.view",
  "orders.create",
  "orders.prepare",
  "orders.ready",
  "orders.complete",
  "orders.update",
]);

export const checkOrderPermission = (role: string, permission: OrderPermission): boolean =>
  hasOutletRight(role, permission, ofStaff);

interface Outlet {
  businessId: string;
  restaurantId: string;
}

export const belongsTo = (actor: OrderActor, { businessId, restaurantId }: Outlet): boolean =>
  (actor.businessId ?? businessId) === businessId && (actor.restaurantId ?? restaurantId) === restaurantId;

export const logOrderStep = (
  { businessId, restaurantId }: RestaurantOrder,
  { id, email, role }: OrderActor,
  action: string,
  metadata: Readonly<Record<string, unknown>>,
): unknown => logAs({ id, email, role }, { businessId, restaurantId }, action, metadata);
