/** Where the industry modules keep their records: one document for each kind, shared by all businesses. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { readJson, writeJson } from "../../utils/documents/index.ts";
import type { IndustryAuditRecord, IndustryOutboxEvent } from "./types.ts";

/**
 * The values are the names under which data is already saved, so changing one leaves the old
 * records unread. purgeIndustryDataForBusiness walks through all keys and treats each as an array
 * of records with a businessId, except for the two it handles separately; a new key of another
 * shape needs a branch there.
 */
export const INDUSTRY_MODULE_STORAGE_KEYS = {
  INDUSTRY_CONFIGS: "tolvenu_business_industry_configs_v1",
  INDUSTRY_AUDIT: "tolvenu_industry_audit_logs_v1",
  INDUSTRY_OUTBOX: "tolvenu_industry_outbox_v1",
  AUTOMOTIVE_VEHICLES: "tolvenu_automotive_vehicles_v1",
  AUTOMOTIVE_JOB_CARDS: "tolvenu_automotive_jobcards_v1",
  HOSPITALITY_ROOMS: "tolvenu_hospitality_rooms_v1",
  HOSPITALITY_BOOKINGS: "tolvenu_hospitality_bookings_v1",
  HOSPITALITY_ASSETS: "tolvenu_hospitality_assets_v1",
  HEALTHCARE_PATIENTS: "tolvenu_healthcare_patients_v1",
  HEALTHCARE_DOCTORS: "tolvenu_healthcare_doctors_v1",
  HEALTHCARE_APPOINTMENTS: "tolvenu_healthcare_appointments_v1",
  HEALTHCARE_CONSULTATIONS: "tolvenu_healthcare_consultations_v1",
  HEALTHCARE_BILLS: "tolvenu_healthcare_bills_v1",
  ELECTRONICS_DEVICES: "tolvenu_electronics_devices_v1",
  ELECTRONICS_REPAIRS: "tolvenu_electronics_repairs_v1",
  GAS_INVENTORY: "tolvenu_gas_inventory_v1",
  GAS_DELIVERIES: "tolvenu_gas_deliveries_v1",
  PARTS_CATALOG: "tolvenu_parts_catalog_v1",
  EQUIPMENT_MAPPINGS: "tolvenu_equipment_mappings_v1",
} as const;

export type IndustryStoreKey = keyof typeof INDUSTRY_MODULE_STORAGE_KEYS;

/**
 * T is the caller's word for what is stored; the shape is not checked here.
 */
export const readIndustryStore = <T>(key: IndustryStoreKey, fallback: T): T =>
  readJson(INDUSTRY_MODULE_STORAGE_KEYS[key], fallback);
export const writeIndustryStore = (key: IndustryStoreKey, value: unknown): void =>
  writeJson(INDUSTRY_MODULE_STORAGE_KEYS[key], value);

interface Owned {
  businessId: string;
}

export const recordsOf = <T extends Owned>(key: IndustryStoreKey, businessId: string): T[] =>
  readIndustryStore<T[]>(key, []).filter((record) => record.businessId === businessId);

/**
 * Reads the whole document and writes it back with the record at the end, so the stored order is
 * the order of creation.
 */
export function appendRecord<T extends Owned>(key: IndustryStoreKey, record: T): T {
  writeIndustryStore(key, [...readIndustryStore<T[]>(key, []), record]);
  return record;
}

/** Puts the new form of a record in the place of the old one. */
export function replaceRecord<T extends Owned & { id: string }>(key: IndustryStoreKey, record: T): T {
  // Both ids must match, so a record can't replace one of another business. If nothing matches,
  // nothing is added, though the record is still returned.
  const isThis = (other: T) => other.id === record.id && other.businessId === record.businessId;
  writeIndustryStore(
    key,
    readIndustryStore<T[]>(key, []).map((other) => (isThis(other) ? record : other)),
  );
  return record;
}

/** The newest records of a business that stay; nothing acts on older ones. */
const keptPerBusiness = 1000;

function appendAndTrim<T extends Owned>(key: IndustryStoreKey, record: T): T {
  const all = [...readIndustryStore<T[]>(key, []), record];
  // Counts how many of this business's records are too many, the new one included: with 1000
  // already kept, surplus is 1. The filter below then drops the first record of that business,
  // which is its oldest, lowers surplus to 0 and keeps the rest. Records of other businesses pass
  // before the counter is touched, so they neither go nor count.
  let surplus = all.filter((other) => other.businessId === record.businessId).length - keptPerBusiness;
  writeIndustryStore(
    key,
    surplus > 0 ? all.filter((other) => other.businessId !== record.businessId || surplus-- <= 0) : all,
  );
  return record;
}

export const logIndustryAuditEvent = (entry: Omit<IndustryAuditRecord, "id" | "timestamp">): IndustryAuditRecord =>
  appendAndTrim("INDUSTRY_AUDIT", { id: newId("audit_ind", 5), ...entry, timestamp: nowIso() });

/** Newest first. */
export const getIndustryAuditLog = (businessId: string): IndustryAuditRecord[] =>
  recordsOf<IndustryAuditRecord>("INDUSTRY_AUDIT", businessId).sort((a, b) =>
    a.timestamp < b.timestamp ? 1 : a.timestamp > b.timestamp ? -1 : 0,
  );

/**
 * The caller gives only what happened; every event starts unprocessed with no retries. It falls
 * under the same limit as the audit log, whether processed or not.
 */
export const enqueueIndustryOutboxEvent = (
  event: Pick<IndustryOutboxEvent, "eventType" | "businessId" | "industryCode" | "payload">,
): IndustryOutboxEvent =>
  appendAndTrim("INDUSTRY_OUTBOX", {
    id: newId("evt_ind", 5),
    ...event,
    createdAt: nowIso(),
    processed: false,
    retryCount: 0,
  });

/**
 * Oldest first, unlike the audit log.
 */
export const getIndustryOutboxEvents = (businessId: string): IndustryOutboxEvent[] =>
  recordsOf("INDUSTRY_OUTBOX", businessId);

/** Removes what the industry modules know of a business; its gas cylinder stock stays. */
export function purgeIndustryDataForBusiness(businessId: string): void {
  for (const key of Object.keys(INDUSTRY_MODULE_STORAGE_KEYS) as IndustryStoreKey[]) {
    if (key === "GAS_INVENTORY") continue;
    if (key === "INDUSTRY_CONFIGS") {
      // Configurations are one object keyed by business id, not an array, so the entry is taken
      // out by its key.
      const { [businessId]: _gone, ...others } = readIndustryStore<Record<string, unknown>>(key, {});
      writeIndustryStore(key, others);
    } else {
      writeIndustryStore(
        key,
        readIndustryStore<Owned[]>(key, []).filter((record) => record.businessId !== businessId),
      );
    }
  }
}
