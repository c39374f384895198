/** Who may do what in an outlet's kitchen. */
import { Refused } from "../../shared/refused.ts";
import { hasOutletRight } from "../partner/rights.ts";
import type { KitchenActor, KitchenPermission } from "./types.ts";

const ofStaff = new Set<KitchenPermission>(["kitchen.view", "kot.view", "kot.update", "kot.priority"]);

export const hasKitchenPermission = (role: string | undefined, permission: KitchenPermission): boolean =>
  hasOutletRight(role, permission, ofStaff);

/** Stands for the cook where nobody has signed in as a partner. */
export const getDefaultKitchenActor = (businessId: string, restaurantId: string): Required<KitchenActor> => ({
  id: "usr_partner_chef_01",
  email: "chef@royaltandoor.example",
  name: "Harish Bisht (Head Chef)",
  role: "RESTAURANT_STAFF",
  businessId,
  restaurantId,
});

/** Throws where somebody reaches for another business's or outlet's kitchen: no screen ever asks for that. */
export function assertKitchenTenantScope(
  callerBusinessId: string,
  callerRestaurantId: string,
  recordBusinessId: string,
  recordRestaurantId: string,
  operationName = "Operation",
): void {
  if (!callerBusinessId || !callerRestaurantId) {
    throw new Refused(
      "INVALID",
      `Security Violation: Caller businessId and restaurantId are required for ${operationName}.`,
    );
  }
  if (callerBusinessId !== recordBusinessId) {
    throw new Refused(
      "INVALID",
      `Security Violation: Cross-tenant business access denied (${callerBusinessId} != ${recordBusinessId}) in ${operationName}.`,
    );
  }
  if (callerRestaurantId !== recordRestaurantId) {
    throw new Refused(
      "INVALID",
      `Security Violation: Cross-restaurant access denied (${callerRestaurantId} != ${recordRestaurantId}) in ${operationName}.`,
    );
  }
}

/** The same for a record, and for whom the actor himself belongs to. */
export function guard(
  record: { businessId: string; restaurantId: string },
  businessId: string,
  restaurantId: string,
  actor: KitchenActor,
  operationName: string,
): void {
  assertKitchenTenantScope(businessId, restaurantId, record.businessId, record.restaurantId, operationName);
  const own = [actor.businessId ?? businessId, actor.restaurantId ?? restaurantId] as const;
  assertKitchenTenantScope(...own, record.businessId, record.restaurantId, operationName);
}
