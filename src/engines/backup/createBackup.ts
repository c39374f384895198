/** A backup: every book of the back office in one package, with a checksum that tells later whether it is whole. */

import { nowIso, nowMs } from "../../shared/clock.ts";
import { sumOf } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { type BusinessProfile, buildFallbackProfile } from "../../utils/onboardingEngine/index.ts";
import { canPerformBackupAction, drawn, logBackupAudit, SYSTEM_ACTOR_EMAIL } from "./audit.ts";
import type { OnProgress } from "./breathe.ts";
import { checksumInSteps } from "./checksum.ts";
import { sections } from "./sections.ts";
import { type BackupStorage, backupStorage } from "./storage.ts";
import {
  BACKUP_APP_VERSION,
  BACKUP_SCHEMA_VERSION,
  BACKUP_VERSION,
  type BackupBody,
  type BackupPackage,
  type SectionName,
} from "./types.ts";

export interface BackupOptions {
  businessId: string;
  actorEmail?: string;
  actorRole?: string;
  backupType?: string;
  description?: string;
  selectiveCategories?: readonly string[];
  storageProvider?: BackupStorage;
  onProgress?: OnProgress;
}

export async function createBackup(options: BackupOptions): Promise<BackupPackage> {
  const { businessId, actorEmail = SYSTEM_ACTOR_EMAIL, actorRole = "CLIENT_ADMIN", backupType = "FULL" } = options;
  const { description = "Full Business State Backup", storageProvider = backupStorage, selectiveCategories } = options;
  if (!businessId?.trim())
    throw new Refused("PERMISSION_DENIED", "TENANT_ISOLATION_ERROR: businessId is required for backup creation.");
  if (!canPerformBackupAction(actorRole, "create")) {
    throw new Refused("INVALID", `SECURITY_ERROR: User with role "${actorRole}" is not authorized to create backups.`);
  }
  // All books of one moment: what is sold from now on does not touch them.
  const found = readBody(businessId);
  const profile = found.businessProfile ?? unnamedShop(businessId, actorEmail);
  const body: BackupBody = { ...found, businessProfile: profile };
  const recordCounts = countRecords(body);
  const records = sumOf(Object.values(recordCounts), Number);
  const { checksum, length } = await checksumInSteps(body, options.onProgress, records * 1.5);
  const createdAt = nowIso();
  const backup: BackupPackage = {
    metadata: {
      backupId: `BKP-${createdAt.slice(0, 10).replaceAll("-", "")}-${10_000 + drawn(90_000)}`,
      backupVersion: BACKUP_VERSION,
      schemaVersion: BACKUP_SCHEMA_VERSION,
      applicationVersion: BACKUP_APP_VERSION,
      businessId,
      businessName: profile.businessName,
      industryDomain: profile.businessCategory || profile.businessType,
      businessType: profile.businessType,
      createdAt,
      createdBy: actorEmail,
      backupType,
      recordCounts,
      checksum,
      sizeBytes: length,
      status: "READY",
      description,
      isEncrypted: false,
      ...(selectiveCategories && { selectiveCategories }),
    },
    ...body,
  };
  await storageProvider.saveBackup(backup);
  logBackupAudit({
    businessId,
    actorEmail,
    actorRole,
    action: "BACKUP_CREATED",
    backupId: backup.metadata.backupId,
    details: `Created ${backupType} business backup containing ${records} total records.`,
    metadata: { checksum, recordCounts },
  });
  return backup;
}

/** A shop that never wrote down who it is gets no invented tax number: that would print on its bills. */
function unnamedShop(businessId: string, ownerEmail: string): BusinessProfile {
  const blank = buildFallbackProfile(businessId);
  const businessName = "Tolvenu Business";
  return {
    ...blank,
    businessName,
    legalBusinessName: `${businessName} Private Limited`,
    businessType: "RETAIL",
    businessCategory: "Retail",
    ownerName: "Admin",
    ownerEmail,
    address: { ...blank.address, addressLine1: "Main Street", city: "Delhi", state: "Delhi", postalCode: "110001" },
    taxSettings: { ...blank.taxSettings, legalName: businessName, registeredState: "Delhi" },
    invoiceSettings: {
      ...blank.invoiceSettings,
      prefix: "INV-",
      defaultNotes: "Thank you for your business.",
      termsAndConditions: "Standard Terms & Conditions",
    },
  };
}

const names = Object.keys(sections) as SectionName[];

export const readBody = (businessId: string): BackupBody =>
  Object.fromEntries(names.map((name) => [name, sections[name].read(businessId)])) as unknown as BackupBody;

/** The sections of a package alone; one that it lacks is left out. */
export const bodyOf = (backup: Partial<BackupPackage>): Partial<BackupBody> =>
  Object.fromEntries(names.filter((name) => backup[name] !== undefined).map((name) => [name, backup[name]]));

const counted = {
  products: ["catalog", "products"],
  categories: ["catalog", "categories"],
  brands: ["catalog", "brands"],
  units: ["catalog", "units"],
  customers: ["customers", "customers"],
  customerLedgers: ["customers", "ledgers"],
  suppliers: ["suppliers", "suppliers"],
  supplierLedgers: ["suppliers", "ledgers"],
  sales: ["sales", "sales"],
  salesInvoices: ["sales", "invoices"],
  purchases: ["purchases", "invoices"],
  purchaseDrafts: ["purchases", "drafts"],
  expenses: ["expenses", "drafts"],
  expenseCategories: ["expenses", "categories"],
  expensePayments: ["expenses", "payments"],
  stockBalances: ["inventory", "balances"],
  stockMovements: ["inventory", "movements"],
  financialMovements: ["financial", "financialMovements"],
  revenueEntries: ["financial", "revenueEntries"],
  cogsEntries: ["financial", "cogsEntries"],
  receivables: ["receivables", "receivables"],
  paymentAllocations: ["receivables", "allocations"],
  collections: ["receivables", "collections"],
} as const;
export type Counted = keyof typeof counted;

/** How many records of each kind there are, in a shop or in a package; a missing list has none. */
export const countRecords = (body: Partial<BackupBody>): Record<Counted, number> =>
  Object.fromEntries(
    Object.entries(counted).map(([kind, [section, list]]) => {
      const records = (body[section] as Record<string, unknown> | undefined)?.[list];
      return [kind, Array.isArray(records) ? records.length : 0];
    }),
  ) as Record<Counted, number>;

/** A number behind a prefix and the time, such as "RST-1767100000000-417". */
export const drawnId = (prefix: string): string => `${prefix}-${nowMs()}-${drawn(1000)}`;
