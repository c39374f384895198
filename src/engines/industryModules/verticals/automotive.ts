/** Vehicles with their cost sheet, and workshop job cards. */
import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { percentOf, sumOf } from "../../../shared/money.ts";
import { assertIndustryPermission } from "../rights.ts";
import { appendRecord, enqueueIndustryOutboxEvent, recordsOf } from "../store.ts";
import type { IndustryActor } from "../types.ts";
import { addUp, documentNumber, type Kept, noteNewRecord, outstanding } from "./common.ts";

export interface VehicleInput {
  registrationNumber: string;
  make: string;
  model: string;
  variant?: string;
  manufacturingYear: number;
  fuelType: string;
  color?: string;
  odometer?: number;
  purchaseDate?: string;
  purchaseCost: number;
  transportCost: number;
  repairCost: number;
  partsCost: number;
  labourCost: number;
  documentationCost: number;
  otherExpenses: number;
  currentStatus: string;
  sellingPrice?: number;
}

export interface AutomotiveVehicle extends VehicleInput {
  vehicleId: string;
  businessId: string;
  totalInvestment: number;
  /** Absent until there is a selling price. */
  profitOrLoss?: number;
  createdAt: string;
  updatedAt: string;
}

/**
 * Both the profit calculation and the registration take their total from here, so a new kind of
 * cost has to be added to this list to count in either.
 */
const investedIn = (vehicle: VehicleInput) =>
  addUp([
    vehicle.purchaseCost,
    vehicle.transportCost,
    vehicle.repairCost,
    vehicle.partsCost,
    vehicle.labourCost,
    vehicle.documentationCost,
    vehicle.otherExpenses,
  ]);

export interface VehicleProfitability {
  totalInvestment: number;
  profitOrLoss: number;
  marginPercent: number;
  isProfitable: boolean;
}

/**
 * Works on the input alone and saves nothing. A missing price counts as 0, so the whole investment
 * then appears as a loss: costs of 490000 give -490000. A registered vehicle without a price has
 * no profitOrLoss instead.
 */
export function computeVehicleProfitability(vehicle: VehicleInput): VehicleProfitability {
  const totalInvestment = investedIn(vehicle);
  const price = vehicle.sellingPrice ?? 0;
  const profitOrLoss = price - totalInvestment;
  const marginPercent = percentOf(profitOrLoss, price);
  // Breaking even counts as profitable.
  return { totalInvestment, profitOrLoss, marginPercent, isProfitable: profitOrLoss >= 0 };
}

export function registerAutomotiveVehicle(
  businessId: string,
  vehicle: VehicleInput,
  actor: IndustryActor,
): AutomotiveVehicle {
  // Checked before anything is written, so a refusal leaves neither a record nor an audit entry.
  assertIndustryPermission(actor.actorRole, "vehicle.manage");
  const totalInvestment = investedIn(vehicle);
  const now = nowIso();
  // The input is spread first so that the id, business and total set here win over fields of the
  // same name. profitOrLoss is added for any price that was given, 0 included.
  const saved = appendRecord<AutomotiveVehicle>("AUTOMOTIVE_VEHICLES", {
    ...vehicle,
    vehicleId: newId("veh", 5),
    businessId,
    totalInvestment,
    ...(vehicle.sellingPrice !== undefined && { profitOrLoss: vehicle.sellingPrice - totalInvestment }),
    createdAt: now,
    updatedAt: now,
  });
  noteNewRecord(businessId, actor, "AUTOMOTIVE", {
    vehicleId: saved.vehicleId,
    registration: saved.registrationNumber,
  });
  return saved;
}

export const listAutomotiveVehicles = (businessId: string): AutomotiveVehicle[] =>
  recordsOf("AUTOMOTIVE_VEHICLES", businessId);

export interface JobCardInput {
  customerId: string;
  customerName: string;
  vehicleRegistration: string;
  vehicleMakeModel: string;
  complaint: string;
  estimatedCost?: number;
  /**
   * The card's sums use quantity and unitPrice only. unitCost and total are saved as passed in,
   * and so is the total of a labour line.
   */
  parts: {
    partName: string;
    partNumber?: string;
    quantity: number;
    unitCost: number;
    unitPrice: number;
    total: number;
  }[];
  labour: { description: string; hours: number; hourlyRate: number; total: number }[];
  discount?: number;
  taxAmount?: number;
  advanceAmount?: number;
  paidAmount?: number;
  status: string;
}

export interface AutomotiveJobCard extends JobCardInput, Kept {
  jobCardNumber: string;
  partsTotal: number;
  labourTotal: number;
  finalAmount: number;
  outstandingAmount: number;
  createdAt: string;
  updatedAt: string;
}

export function createAutomotiveJobCard(
  businessId: string,
  jobCard: JobCardInput,
  actor: IndustryActor,
): AutomotiveJobCard {
  assertIndustryPermission(actor.actorRole, "repair.create");
  const partsTotal = sumOf(jobCard.parts, (part) => part.quantity * part.unitPrice);
  const labourTotal = sumOf(jobCard.labour, (work) => work.hours * work.hourlyRate);
  // Discount and tax are amounts, not percentages, and count as 0 when left out: 4000 + 950 - 200
  // + 350 = 5100. What was already paid doesn't lower this figure; it is passed to outstanding
  // together with the advance.
  const finalAmount = partsTotal + labourTotal - (jobCard.discount ?? 0) + (jobCard.taxAmount ?? 0);
  const now = nowIso();
  const saved = appendRecord<AutomotiveJobCard>("AUTOMOTIVE_JOB_CARDS", {
    ...jobCard,
    id: newId("jc", 5),
    jobCardNumber: documentNumber("JC"),
    businessId,
    partsTotal,
    labourTotal,
    finalAmount,
    outstandingAmount: outstanding(finalAmount, jobCard.paidAmount, jobCard.advanceAmount),
    createdAt: now,
    updatedAt: now,
  });
  const { id, jobCardNumber, vehicleRegistration } = saved;
  // Job cards are noted under VEHICLE_REPAIR, while vehicles are noted under AUTOMOTIVE.
  noteNewRecord(businessId, actor, "VEHICLE_REPAIR", { jobCardNumber, vehicleRegistration });
  // Queued after the card is saved, because the payload refers to it by its id.
  enqueueIndustryOutboxEvent({
    eventType: "AUTOMOTIVE_JOB_CARD_CREATED",
    businessId,
    industryCode: "VEHICLE_REPAIR",
    payload: { jobCardId: id, jobCardNumber, finalAmount },
  });
  return saved;
}
