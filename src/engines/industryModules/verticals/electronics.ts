/** Customers' devices and their repairs. */
import { nowIso } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { sumOf } from "../../../shared/money.ts";
import { assertIndustryPermission } from "../rights.ts";
import { appendRecord } from "../store.ts";
import type { IndustryActor } from "../types.ts";
import { documentNumber, type Kept, noteNewRecord, outstanding } from "./common.ts";

/**
 * The caller's half of a device record. registerElectronicsDevice copies these fields as they are
 * and adds the id, the business and the creation time.
 */
export interface DeviceInput {
  serialNumber: string;
  imei1?: string;
  imei2?: string;
  brand: string;
  model: string;
  deviceType: string;
  purchaseCost: number;
  sellingPrice: number;
  warrantyMonths: number;
}

export interface ElectronicsDevice extends DeviceInput, Kept {
  createdAt: string;
}

export function registerElectronicsDevice(
  businessId: string,
  device: DeviceInput,
  actor: IndustryActor,
): ElectronicsDevice {
  // Stands before the first write, so when it throws neither a device nor an audit entry is left
  // behind.
  assertIndustryPermission(actor.actorRole, "industry.manage");
  // The input is spread first, so an id, businessId or createdAt that comes along with it at run
  // time is overwritten by the values made here.
  const saved = appendRecord<ElectronicsDevice>("ELECTRONICS_DEVICES", {
    ...device,
    id: newId("dev", 5),
    businessId,
    createdAt: nowIso(),
  });
  noteNewRecord(businessId, actor, "ELECTRONICS", { deviceId: saved.id });
  return saved;
}

export interface RepairJobInput {
  customerId: string;
  customerName: string;
  customerPhone: string;
  deviceBrand: string;
  deviceModel: string;
  serialOrImei: string;
  complaint: string;
  /**
   * Price times quantity is what the customer is charged; cost is stored with the job but does not
   * enter finalAmount.
   */
  partsUsed: { partName: string; cost: number; price: number; quantity: number }[];
  labourAmount: number;
  advanceAmount?: number;
  paidAmount?: number;
  status: string;
}

/**
 * The amounts are worked out once, when the job is saved. With a finalAmount of 850 and an advance
 * of 200, 650 is open; a paidAmount of 500 takes the place of the advance, and 350 is open.
 */
export interface ElectronicsRepairJob extends RepairJobInput, Kept {
  jobCardNumber: string;
  finalAmount: number;
  outstandingAmount: number;
  createdAt: string;
  updatedAt: string;
}

export function createElectronicsRepairJob(
  businessId: string,
  job: RepairJobInput,
  actor: IndustryActor,
): ElectronicsRepairJob {
  assertIndustryPermission(actor.actorRole, "device.repair.manage");
  // Two parts at 300 and labour of 250 give 2 * 300 + 250 = 850.
  const finalAmount = sumOf(job.partsUsed, (part) => part.quantity * part.price) + job.labourAmount;
  // Read once, so createdAt and updatedAt are equal on a new job.
  const now = nowIso();
  const saved = appendRecord<ElectronicsRepairJob>("ELECTRONICS_REPAIRS", {
    ...job,
    id: newId("rep", 5),
    jobCardNumber: documentNumber("REP"),
    businessId,
    finalAmount,
    outstandingAmount: outstanding(finalAmount, job.paidAmount, job.advanceAmount),
    createdAt: now,
    updatedAt: now,
  });
  noteNewRecord(businessId, actor, "ELECTRONICS", { jobCardNumber: saved.jobCardNumber });
  return saved;
}
