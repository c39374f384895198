/** Stock moves only here: each movement is written once and carries the balance that it left. */

import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { groupsOfBusinesses } from "../../shared/listGroups.ts";
import { roundHalfUp, sumOf, toTwoDecimals } from "../../shared/money.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { counterShelf } from "./counterShelf.ts";
import { isOtherBranch, placeOf } from "./places.ts";
import {
  balances,
  getDefaultStockLocation,
  getInventoryConfig,
  getStockLocations,
  logInventoryAudit,
  movements,
} from "./stockBooks.ts";
import type { MovementOutcome, StockBalance, StockMovement, StockMovementRequest } from "./types.ts";

const byProduct = groupsOfBusinesses(({ productId }: StockBalance) => productId);
const placesOf = (businessId: string, productId: string): readonly StockBalance[] =>
  byProduct.of(businessId, balances.read(businessId)).of(productId);

export const getStockBalance = (businessId: string, productId: string, locationId?: string): StockBalance => {
  const place = placeOf(businessId, locationId || getDefaultStockLocation(businessId).id);
  return findBalance(businessId, productId, place) ?? noBalance(businessId, productId, place);
};

/** What really lies at a place. In a shop with a counter that is its shelf, without what its other rooms hold. */
export function stockAt(businessId: string, productId: string, locationId?: string): number {
  const shop = placeOf(businessId, getDefaultStockLocation(businessId).id);
  const place = locationId ? placeOf(businessId, locationId) : shop;
  const counted = place === shop ? counterShelf(businessId).get(productId)?.availableQty : undefined;
  if (counted === undefined) return getStockBalance(businessId, productId, place).currentStock;
  const elsewhere = placesOf(businessId, productId).filter(
    ({ locationId: other }) => placeOf(businessId, other) !== place && !isOtherBranch(businessId, other),
  );
  return addStock(counted, -sumOf(elsewhere, ({ currentStock }) => currentStock));
}

const findBalance = (businessId: string, productId: string, place: string): StockBalance | undefined =>
  placesOf(businessId, productId).find(({ locationId }) => placeOf(businessId, locationId) === place);

const noBalance = (businessId: string, productId: string, locationId: string): StockBalance => ({
  id: `bal_${productId}_${locationId}`,
  businessId,
  productId,
  locationId,
  currentStock: 0,
  openingStock: 0,
  openingStockRecorded: false,
  totalStockIn: 0,
  totalStockOut: 0,
  updatedAt: nowIso(),
});

export const putBalance = (businessId: string, balance: StockBalance): void => {
  const before = findBalance(businessId, balance.productId, placeOf(businessId, balance.locationId));
  putBalances(businessId, [{ before, after: balance }]);
};

interface ChangedBalance {
  before: StockBalance | undefined;
  after: StockBalance;
}

/** All at once, as a copy of the whole list for each line of a purchase would take longer than all the rest. */
function putBalances(businessId: string, changes: Iterable<ChangedBalance>): void {
  const known = balances.read(businessId);
  const next = known.slice();
  for (const { before, after } of changes) {
    if (before) next[known.indexOf(before)] = after;
    else next.push(after);
  }
  balances.advance(businessId, next);
}

export function recordStockMovement(request: StockMovementRequest): MovementOutcome {
  const outcome = recordStockMovements(request.businessId, [request]);
  return outcome.success ? { success: true, movement: outcome.movements[0]! } : outcome;
}

/** Records the movements of one document of the shop: all of them, or none when one is refused. */
export function recordStockMovements(
  businessId: string,
  requests: readonly StockMovementRequest[],
): { success: true; movements: StockMovement[] } | Refusal {
  /** By product and place. */
  const changed = new Map<string, ChangedBalance>();
  const written: StockMovement[] = [];
  for (const request of requests) {
    if (!(request.quantity > 0)) return refused("INVALID", "Movement quantity must be greater than zero.");
    const locationId = request.locationId || getDefaultStockLocation(businessId).id;
    const place = placeOf(businessId, locationId);
    const heap = `${request.productId} ${place}`;
    const before = findBalance(businessId, request.productId, place);
    const balance = changed.get(heap)?.after ?? before ?? noBalance(businessId, request.productId, place);
    // Earlier lines of the same document have moved the balance, and not yet the shelf.
    const ahead = balance.currentStock - (before?.currentStock ?? 0);
    const there = addStock(stockAt(businessId, request.productId, place), ahead);
    const outcome = moved(balance, there, { ...request, locationId });
    if (!outcome.success) return outcome;
    changed.set(heap, { before, after: outcome.balance });
    written.push(outcome.movement);
  }
  if (written.length > 0) putBalances(businessId, changed.values());
  movements.add(businessId, written);
  for (const movement of written) {
    const { movementType, direction, quantity, unitCode, productName, balanceAfterMovement } = movement;
    const what = `${movementType} (${direction}): ${quantity} ${unitCode} for "${productName}"`;
    logInventoryAudit({
      businessId,
      entityType: "STOCK_MOVEMENT",
      entityId: movement.id,
      action: "RECORD_MOVEMENT",
      actorUserId: movement.createdByUserId,
      actorUserName: movement.createdByUserName,
      details: `${what}. Balance after: ${balanceAfterMovement}`,
    });
  }
  return { success: true, movements: written };
}

/** Weights would add up to 0.19999999999999998 kg, from which nobody could take the last 0.2. */
export const addStock = (stock: number, change: number): number => roundHalfUp(stock + change, 6);

function moved(
  balance: StockBalance,
  there: number,
  { allowNegativeOverride, ...request }: StockMovementRequest & { locationId: string },
): { success: true; balance: StockBalance; movement: StockMovement } | Refusal {
  const { businessId, quantity, unitCode, productName, productSku, unitCost } = request;
  const isIn = request.direction === "IN";
  const change = isIn ? quantity : -quantity;
  const after = addStock(there, change);
  const isBlocked = getInventoryConfig(businessId).negativeStockPolicy === "BLOCK_NEGATIVE_STOCK";
  if (!isIn && after < 0 && isBlocked && !allowNegativeOverride) {
    const found = `Current stock is ${there} ${unitCode}`;
    const wanted = `requested removal is ${quantity} ${unitCode}`;
    return refused(
      "INSUFFICIENT_STOCK",
      `Insufficient stock for "${productName}" (SKU: ${productSku}). ${found}, ${wanted}.`,
    );
  }
  const now = nowIso();
  const place = placeOf(businessId, request.locationId);
  const location = getStockLocations(businessId).find(({ id }) => placeOf(businessId, id) === place);
  return {
    success: true,
    movement: {
      id: newId("mvt"),
      ...request,
      locationName: location?.name ?? "Main Store",
      totalCost: toTwoDecimals(quantity * unitCost),
      balanceAfterMovement: after,
      createdAt: now,
    },
    balance: {
      ...balance,
      currentStock: addStock(balance.currentStock, change),
      totalStockIn: isIn ? addStock(balance.totalStockIn, quantity) : balance.totalStockIn,
      totalStockOut: isIn ? balance.totalStockOut : addStock(balance.totalStockOut, quantity),
      ...(request.movementType === "OPENING_STOCK" && { openingStockRecorded: true, openingStock: quantity }),
      lastMovementAt: now,
      updatedAt: now,
    },
  };
}

export function reverseStockMovement(
  businessId: string,
  movementId: string,
  reason: string,
  userId: string,
  userName: string,
): { success: true; movement: StockMovement; reversalMovement: StockMovement } | Refusal {
  const isReversal = ({ movementType, referenceId }: StockMovement) =>
    movementType === "REVERSAL" && referenceId === movementId;
  const found = movements.filter(businessId, (movement) => movement.id === movementId || isReversal(movement));
  const original = found.find(({ id }) => id === movementId);
  if (!original) return refused("NOT_FOUND", "Original stock movement not found.");
  if (found.some(isReversal)) return refused("ALREADY_EXISTS", "This stock movement has already been reversed.");
  const { productId, productName, productSku, locationId, quantity, unitCode, unitCost } = original;
  const outcome = recordStockMovement({
    businessId,
    productId,
    productName,
    productSku,
    locationId,
    quantity,
    unitCode,
    unitCost,
    movementType: "REVERSAL",
    direction: original.direction === "IN" ? "OUT" : "IN",
    referenceType: "REVERSAL",
    referenceId: movementId,
    reason: `REVERSAL of ${original.movementType} (${movementId}): ${reason}`,
    notes: `Reversal executed by ${userName}. Original ref: ${original.referenceId}`,
    createdByUserId: userId,
    createdByUserName: userName,
    allowNegativeOverride: true,
  });
  return outcome.success ? { ...outcome, reversalMovement: outcome.movement } : outcome;
}

/** Two tills that sell the same pieces at the same moment: the second one finds what the first left. */
export function simulateConcurrentStockSales(
  businessId: string,
  productId: string,
  productName: string,
  productSku: string,
  quantity: number,
  firstUserName = "User A (Counter POS)",
  secondUserName = "User B (Online Store)",
) {
  const sell = (attempt: number, userName: string) => {
    const outcome = recordStockMovement({
      businessId,
      productId,
      productName,
      productSku,
      quantity,
      movementType: "SALE",
      direction: "OUT",
      unitCode: "PCS",
      referenceType: "SALES_INVOICE",
      referenceId: `SIM_POS_${attempt}_${nowMs()}`,
      unitCost: 100,
      reason: `Concurrent sale attempt ${attempt} by ${userName}`,
      createdByUserId: `usr_sim_${attempt}`,
      createdByUserName: userName,
    });
    return { success: outcome.success, error: outcome.success ? undefined : outcome.error };
  };
  const user1Result = sell(1, firstUserName);
  const user2Result = sell(2, secondUserName);
  return { user1Result, user2Result, finalStock: getStockBalance(businessId, productId).currentStock };
}
