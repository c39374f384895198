/** Cylinder stock and refill deliveries of a gas agency. */
import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { Refused } from "../../../shared/refused.ts";
import { assertIndustryPermission } from "../rights.ts";
import { appendRecord, enqueueIndustryOutboxEvent, recordsOf, replaceRecord } from "../store.ts";
import type { IndustryActor } from "../types.ts";
import { documentNumber, type Kept, outstanding } from "./common.ts";

/**
 * One record for a business and a cylinder type. adjustGasCylinderStock changes the filled and
 * empty counts and updatedAt; the other figures keep the values they were stored with.
 */
export interface GasCylinderStock extends Kept {
  cylinderType: string;
  openingStock: number;
  filledCylinders: number;
  emptyCylinders: number;
  deliveredToday: number;
  returnedToday: number;
  inTransit: number;
  atCustomerPremises: number;
  depositRate: number;
  refillPrice: number;
  updatedAt: string;
}

/** The cylinders of a business; the first look puts two common sizes in place. */
export function getGasCylinderInventory(businessId: string): GasCylinderStock[] {
  // An empty result is the signal to write the first stock, so this read can also write. Later
  // calls find those records and return them without appending again.
  const stock = recordsOf<GasCylinderStock>("GAS_INVENTORY", businessId);
  return stock.length > 0 ? stock : firstStock(businessId).map((cylinders) => appendRecord("GAS_INVENTORY", cylinders));
}

/**
 * Builds the two starting records and saves nothing; getGasCylinderInventory appends them. The ids
 * come from the business id, so business "b1" gets gas_b1_dom_14 and gas_b1_com_19.
 */
function firstStock(businessId: string): GasCylinderStock[] {
  // What both sizes have in common, with a single time, so the two records carry the same
  // updatedAt.
  const rest = { businessId, deliveredToday: 0, returnedToday: 0, inTransit: 0, updatedAt: nowIso() };
  return [
    {
      ...rest,
      id: `gas_${businessId}_dom_14`,
      cylinderType: "DOMESTIC_14_2KG",
      openingStock: 200,
      filledCylinders: 150,
      emptyCylinders: 50,
      atCustomerPremises: 1200,
      depositRate: 1500,
      refillPrice: 850,
    },
    {
      ...rest,
      id: `gas_${businessId}_com_19`,
      cylinderType: "COMMERCIAL_19KG",
      openingStock: 80,
      filledCylinders: 60,
      emptyCylinders: 20,
      atCustomerPremises: 350,
      depositRate: 3000,
      refillPrice: 1750,
    },
  ];
}

export function adjustGasCylinderStock(
  businessId: string,
  cylinderType: string,
  filledDelta: number,
  emptyDelta: number,
  actor: IndustryActor,
): GasCylinderStock {
  assertIndustryPermission(actor.actorRole, "gas.delivery.manage");
  // Goes through getGasCylinderInventory and not straight to the store, so a business that has
  // never looked at its stock gets the two starting sizes first and can be adjusted at once. The
  // type must match exactly, capitals included.
  const before = getGasCylinderInventory(businessId).find((cylinders) => cylinders.cylinderType === cylinderType);
  if (!before) throw new Refused("NOT_FOUND", `Cylinder type '${cylinderType}' not found.`);
  // The deltas are signed and are added to the stored counts, which stop at zero: 150 filled with
  // a delta of -20 become 130, with -200 they become 0. Spreading the old record first keeps its
  // id and the untouched figures.
  return replaceRecord<GasCylinderStock>("GAS_INVENTORY", {
    ...before,
    filledCylinders: Math.max(0, before.filledCylinders + filledDelta),
    emptyCylinders: Math.max(0, before.emptyCylinders + emptyDelta),
    updatedAt: nowIso(),
  });
}

export interface GasDeliveryInput {
  customerId: string;
  customerName: string;
  consumerNumber: string;
  cylinderType: string;
  quantity: number;
  bookingDate: string;
  filledDelivered: number;
  emptyCollected: number;
  /**
   * Charge for one cylinder; it is multiplied by quantity, not by filledDelivered.
   */
  refillCharge: number;
  deliveryExpense?: number;
  paidAmount?: number;
  status: string;
}

export interface GasDeliveryBooking extends GasDeliveryInput, Kept {
  bookingNumber: string;
  totalAmount: number;
  outstandingAmount: number;
}

export function createGasDeliveryBooking(
  businessId: string,
  delivery: GasDeliveryInput,
  actor: IndustryActor,
): GasDeliveryBooking {
  assertIndustryPermission(actor.actorRole, "gas.delivery.manage");
  // The delivery expense is added once for the booking, whatever the quantity: two cylinders at
  // 850 with an expense of 30 cost 2 * 850 + 30 = 1730, and 1700 without the expense.
  const totalAmount = delivery.refillCharge * delivery.quantity + (delivery.deliveryExpense ?? 0);
  // A gas booking knows no advance, so outstanding gets the payment alone: 1730 less 1000 paid
  // leaves 730, and without a payment the whole total stays open.
  const saved = appendRecord<GasDeliveryBooking>("GAS_DELIVERIES", {
    ...delivery,
    id: newId("gas_bk", 5),
    bookingNumber: documentNumber("GAS"),
    businessId,
    totalAmount,
    outstandingAmount: outstanding(totalAmount, delivery.paidAmount),
  });
  // Taken from the saved record because the booking number is not part of the input; it is made
  // while the record is put together.
  const { bookingNumber, customerName, cylinderType } = saved;
  enqueueIndustryOutboxEvent({
    eventType: "GAS_DELIVERY_COMPLETED",
    businessId,
    industryCode: "GAS_AGENCY",
    payload: { bookingNumber, customerName, cylinderType },
  });
  return saved;
}
