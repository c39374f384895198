/** Stock that is put on the books by hand: once at the start, and corrected ever after. */

import { nowIso, nowMs } from "../../shared/clock.ts";
import { toLocalDateKey } from "../../shared/days.ts";
import { newId } from "../../shared/ids.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { addTo } from "../../utils/books/recordList.ts";
import { getStockBalance, putBalance, recordStockMovement, stockAt } from "./movements.ts";
import { adjustments, getDefaultStockLocation, logInventoryAudit } from "./stockBooks.ts";
import type {
  AdjustmentOutcome,
  OpeningStockRequest,
  StockAdjustment,
  StockAdjustmentRequest,
  StockMovement,
} from "./types.ts";

/**
 * With as const each value keeps its literal type and the list is read-only, so a union of the
 * reasons can be derived from it.
 */
export const STOCK_ADJUSTMENT_REASONS = [
  {
    value: "PHYSICAL_COUNT",
    label: "Physical Count Discrepancy",
    desc: "Correction following physical audit or stocktaking",
  },
  { value: "DAMAGE", label: "Damaged / Spoiled Goods", desc: "Item damaged during handling or storage" },
  {
    value: "EXPIRY",
    label: "Expired Product Removal",
    desc: "Products past shelf life or expiration date",
  },
  {
    value: "CORRECTION",
    label: "Data Entry Correction",
    desc: "Fixing previous clerical or record keeping mistakes",
  },
  {
    value: "THEFT_LOSS",
    label: "Theft or Missing Items",
    desc: "Shrinkage, theft, or unaccounted stock loss",
  },
  { value: "OTHER", label: "Other Business Reason", desc: "Custom reason (details provided in notes)" },
] as const;

/**
 * Allowed once for each product at each location. The movement is missing from a successful answer
 * when the quantity was 0, so callers must not count on it.
 */
export function recordOpeningStock(
  request: OpeningStockRequest,
): { success: true; movement?: StockMovement } | Refusal {
  const { businessId, productId, quantity } = request;
  // Settled before the balance is read, so that the check and the booking concern the same
  // location. An empty id falls back to the default as well.
  const locationId = request.locationId || getDefaultStockLocation(businessId).id;
  const balance = getStockBalance(businessId, productId, locationId);
  if (balance.openingStockRecorded) {
    const what = "Opening stock has already been submitted for this product at this location.";
    return refused("INVALID", `${what} Subsequent inventory adjustments must be recorded as Stock Adjustments.`);
  }
  if (quantity < 0) return refused("INVALID", "Opening stock quantity cannot be negative.");
  // Zero moves nothing, so the balance is marked directly. Without the mark, an opening stock
  // could still be entered later, after the start had been declared empty.
  if (quantity === 0) {
    putBalance(businessId, { ...balance, openingStockRecorded: true, openingStock: 0, updatedAt: nowIso() });
    return { success: true };
  }
  // The request is spread first so that the fields below win over it, above all the settled
  // location. The mark is not set here on this path: the once-only rule relies on what
  // recordStockMovement does with an opening movement.
  return recordStockMovement({
    ...request,
    locationId,
    movementType: "OPENING_STOCK",
    direction: "IN",
    referenceType: "OPENING_STOCK",
    referenceId: `OPN_${productId}`,
    reason: "Initial Opening Stock Setup",
    notes: request.notes || "Opening stock established during inventory onboarding",
  });
}

/**
 * Books a movement first and writes the adjustment and its audit entry only if that succeeds. The
 * quantity is always positive, and the type gives the direction: taking away 3 is a DECREASE of 3,
 * not an INCREASE of -3.
 */
export function createStockAdjustment(request: StockAdjustmentRequest): AdjustmentOutcome {
  const { businessId, quantity, adjustmentType, productSku, ...asked } = request;
  const { productId, productName, unitCost, reason, notes, createdByUserId, createdByUserName } = asked;
  // Written as a negated comparison so that NaN is refused too; a test for quantity <= 0 would let
  // it pass.
  if (!(quantity > 0)) return refused("INVALID", "Adjustment quantity must be greater than zero.");
  const locationId = asked.locationId || getDefaultStockLocation(businessId).id;
  // Has to be read before the movement is booked, or it would already show the stock afterwards.
  const previousStock = stockAt(businessId, productId, locationId);
  const isIncrease = adjustmentType === "INCREASE";
  const outcome = recordStockMovement({
    businessId,
    productId,
    productName,
    productSku,
    locationId,
    quantity,
    movementType: isIncrease ? "ADJUSTMENT_IN" : "ADJUSTMENT_OUT",
    direction: isIncrease ? "IN" : "OUT",
    unitCode: "PCS",
    referenceType: "MANUAL_ADJUSTMENT",
    referenceId: `ADJ_${nowMs()}`,
    unitCost,
    reason: `Stock Adjustment: ${reason}`,
    notes,
    createdByUserId,
    createdByUserName,
  });
  // Returning here leaves the list of adjustments as it was, so a refused request uses up no
  // number.
  if (!outcome.success) return refused("INVALID", outcome.error || "Failed to record stock adjustment movement.");

  const { movement } = outcome;
  // The new stock comes from the movement instead of being worked out again, so the two records
  // agree.
  const adjustment: StockAdjustment = {
    id: newId("adj"),
    businessId,
    adjustmentNumber: nextAdjustmentNumber(businessId),
    productId,
    productName,
    locationId,
    adjustmentType,
    quantity,
    previousStock,
    newStock: movement.balanceAfterMovement,
    unitCost,
    reason,
    notes,
    createdByUserId,
    createdByUserName,
    createdAt: nowIso(),
  };
  addTo(adjustments, businessId, [adjustment]);
  const { id, adjustmentNumber, newStock } = adjustment;
  const what = `Stock adjustment ${adjustmentNumber} (${adjustmentType}): ${quantity} units for "${productName}"`;
  logInventoryAudit({
    businessId,
    entityType: "STOCK_ADJUSTMENT",
    entityId: id,
    action: "CREATE_ADJUSTMENT",
    actorUserId: createdByUserId,
    actorUserName: createdByUserName,
    details: `${what}. Previous: ${previousStock}, New: ${newStock}`,
  });
  return { success: true, adjustment, movement };
}

/**
 * Counts the adjustments of the business so far and adds one, so it must run before the new one is
 * stored: after 41 of them the number ends in 0042. The year is only a label, and the count does
 * not start again with it. The numbers stay unique only as long as no adjustment is removed. Past
 * 9999 they simply grow longer.
 */
function nextAdjustmentNumber(businessId: string): string {
  const number = String(adjustments.read(businessId).length + 1).padStart(4, "0");
  return `ADJ-${toLocalDateKey().slice(0, 4)}-${number}`;
}
