/** Who may change a menu, and what is refused whoever asks. */
import { toTwoDecimals } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { logAs } from "../partner/audit.ts";
import { SEED_RESTAURANT_OWNER } from "../partner/index.ts";
import { hasOutletRight } from "../partner/rights.ts";
import type { FoodType, MenuActor, MenuPermission, OutletRecord } from "./types.ts";

/**
 * The menu rights named for staff: looking and switching availability. hasOutletRight receives
 * this set with the role and decides.
 */
const ofStaff = new Set<MenuPermission>(["menu.view", "menu.availability"]);

export const checkMenuPermission = (role: string, permission: MenuPermission): boolean =>
  hasOutletRight(role, permission, ofStaff);

/** Stands for the restaurant's owner where nobody has signed in as a partner. */
export const getDefaultMenuActor = (businessId: string, restaurantId: string): MenuActor => ({
  id: "usr_partner_owner_01",
  email: SEED_RESTAURANT_OWNER.email,
  role: "RESTAURANT_OWNER",
  businessId,
  restaurantId,
});

/**
 * Throws instead of answering, so it belongs at the top of a change. The last argument completes
 * the sentence of the refusal.
 */
export function mayChangeMenu({ role }: MenuActor, permission: MenuPermission, doing: string): void {
  if (!checkMenuPermission(role, permission)) {
    throw new Refused("FORBIDDEN", `Forbidden: Role ${role} does not have permission to ${doing}.`);
  }
}

/**
 * The first pair is the outlet of the record, the second the outlet that asks. All four are
 * strings, so the compiler does not notice when the pairs are swapped.
 */
export function assertMenuTenantAccess(
  businessId: string,
  restaurantId: string,
  actorBusinessId: string,
  actorRestaurantId: string,
): void {
  const denied = (what: string, theirs: string, its: string) =>
    new Refused("SECURITY_VIOLATION", `Security Violation: ${what} access denied (${theirs} != ${its})`);
  // The business is compared first, so if both ids differ, the refusal speaks of the business.
  if (actorBusinessId !== businessId) throw denied("Cross-tenant business", actorBusinessId, businessId);
  if (actorRestaurantId !== restaurantId) throw denied("Cross-outlet restaurant", actorRestaurantId, restaurantId);
}

export const ownMenuOnly = ({ businessId, restaurantId }: OutletRecord, actor: MenuActor): void =>
  assertMenuTenantAccess(businessId, restaurantId, actor.businessId, actor.restaurantId);

/**
 * Returns the error and leaves the throw to the caller, so the compiler sees there that the code
 * ends and narrows the types after it.
 */
export const invalid = (sentence: string): Refused => new Refused("VALIDATION_ERROR", `Validation Error: ${sentence}`);

/** The stored record for somebody who wants to change it. */
export function ownRecord<T extends OutletRecord>(record: T | undefined, actor: MenuActor, otherwise: string): T {
  // A missing record is "NOT_FOUND", while one of another outlet ends in the "SECURITY_VIOLATION"
  // of the next line.
  if (!record) throw new Refused("NOT_FOUND", otherwise);
  ownMenuOnly(record, actor);
  return record;
}

/**
 * Zero is a price. NaN, a negative number and digits in a string such as "340" are not.
 */
export const isPrice = (value: unknown): value is number =>
  typeof value === "number" && !Number.isNaN(value) && value >= 0;

/** A price as it is stored. Whatever is no price is refused with the sentence. */
export function priceOf(value: unknown, otherwise: string): number {
  if (!isPrice(value)) throw invalid(otherwise);
  return toTwoDecimals(value);
}

/**
 * Gives the name trimmed; undefined and a name of blanks are refused alike.
 */
export function nameOf(value: string | undefined, otherwise: string): string {
  const name = (value ?? "").trim();
  if (!name) throw invalid(otherwise);
  return name;
}

export const isSameName = (one: string, other: string): boolean => one.toLowerCase() === other.toLowerCase();

export const isVegType = (foodType: FoodType | undefined): boolean => foodType === "VEG" || foodType === "VEGAN";

/**
 * Takes just the two outlet ids from its first argument, so a whole dish or manifest can be
 * passed.
 */
export const logMenuChange = (
  { businessId, restaurantId }: OutletRecord,
  actor: MenuActor,
  action: string,
  metadata: Record<string, unknown>,
): unknown => logAs(actor, { businessId, restaurantId }, action, metadata);
