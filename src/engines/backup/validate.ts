/** What is wrong with a package, and what a restore of it would do. Nothing here writes anything. */
import type { OnProgress } from "./breathe.ts";
import { checksumInSteps, computeBackupChecksum } from "./checksum.ts";
import { bodyOf, type Counted, countRecords, drawnId, readBody } from "./createBackup.ts";
import { BACKUP_VERSION, type BackupMetadata, type BackupPackage } from "./types.ts";

export interface BackupValidationResult {
  /**
   * True exactly when `errors` is empty.
   */
  isValid: boolean;
  /** Each "<CODE>: <sentence>". */
  errors: readonly string[];
  /**
   * Validation itself leaves this empty; previewRestore adds its note about conflicts to a list of
   * its own.
   */
  warnings: readonly string[];
  /**
   * Copied from the header as it stands, not counted from the records.
   */
  recordCounts: Readonly<Record<string, number>>;
  /**
   * False as well when there is no header to compare with.
   */
  checksumVerified: boolean;
  /**
   * The checksum worked out from the body just now, or an empty text when the header is missing.
   */
  integrityHash: string;
  businessId: string;
  backupVersion: number;
}

/** Whatever a file held. */
export type FoundPackage = Partial<BackupPackage> | null | undefined;

/**
 * Works out the checksum in one go, which blocks the page for as long as it takes. Without a
 * header there is nothing to compare, so the hashing is skipped.
 */
export const validateBackupPackage = (backup: FoundPackage): BackupValidationResult =>
  judge(backup, backup?.metadata ? computeBackupChecksum(bodyOf(backup)) : "");

/** The same for the books of years, without holding up the page. */
export async function validateInSteps(backup: FoundPackage, onProgress?: OnProgress): Promise<BackupValidationResult> {
  if (!backup?.metadata) return judge(backup, "");
  const body = bodyOf(backup);
  // The counts of every kind are added up to tell checksumInSteps how much work lies ahead; 2000
  // records are passed on as 3000.
  const records = Object.values(countRecords(body)).reduce((sum, count) => sum + count, 0);
  return judge(backup, (await checksumInSteps(body, onProgress, records * 1.5)).checksum);
}

/**
 * Both ways of validating end here, so they differ only in how the checksum was made and cannot
 * disagree on the rules.
 */
function judge(backup: FoundPackage, integrityHash: string): BackupValidationResult {
  const header: Partial<BackupMetadata> | undefined = backup?.metadata;
  // A missing header is reported alone, because the other checks compare against its fields.
  const errors = header ? faultsOf(backup!, header, integrityHash) : [noHeader(backup)];
  return {
    isValid: errors.length === 0,
    errors,
    warnings: [],
    recordCounts: header?.recordCounts ?? {},
    checksumVerified: header !== undefined && integrityHash === header.checksum,
    integrityHash,
    businessId: header?.businessId ?? "",
    backupVersion: header?.backupVersion ?? 0,
  };
}

const noHeader = (backup: FoundPackage): string =>
  backup
    ? "MISSING_METADATA: Backup metadata header is missing."
    : "NULL_PACKAGE: Backup package object is undefined or null.";

/**
 * Gathers every fault instead of stopping at the first. A header without a version counts as
 * version 0, which passes the version check.
 */
function faultsOf(
  backup: Partial<BackupPackage>,
  { backupVersion = 0, businessId, checksum }: Partial<BackupMetadata>,
  computed: string,
): string[] {
  const faults: string[] = [];
  // Only newer packages are refused: with a supported version of 1, a package of version 2 fails
  // and one of version 1 passes.
  if (backupVersion > BACKUP_VERSION) {
    faults.push(
      `INCOMPATIBLE_VERSION: Backup version ${backupVersion} is newer than supported version ${BACKUP_VERSION}.`,
    );
  }
  if (!businessId) faults.push("INVALID_TENANT: Backup businessId is missing.");
  // A header without a checksum ends up here too, since undefined never equals a computed text.
  if (computed !== checksum) {
    faults.push(
      `INTEGRITY_MISMATCH: Computed checksum ${computed} does not match header ${checksum}. Backup file may have been modified or corrupted.`,
    );
  }
  // A package without a profile is let through; only a profile of another business is a fault.
  const profile = backup.businessProfile;
  if (profile && profile.businessId !== businessId) {
    faults.push(
      `CROSS_TENANT_VIOLATION: Profile businessId ${profile.businessId} does not match header ${businessId}.`,
    );
  }
  // Any section may be missing from a file, hence the optional chaining; recordsIn then reads it
  // as an empty list.
  const others: [string, unknown][] = [
    ["product(s)", backup.catalog?.products],
    ["customer(s)", backup.customers?.customers],
    ["supplier(s)", backup.suppliers?.suppliers],
    ["sales invoice(s)", backup.sales?.invoices],
  ];
  for (const [kind, records] of others) {
    // A null entry has no businessId, so beside a named business it counts as foreign. Each kind
    // gives one message with its number, such as "3 product(s)", rather than one per record.
    const foreign = recordsIn(records).filter((record) => record?.businessId !== businessId).length;
    if (foreign > 0) faults.push(`CROSS_TENANT_VIOLATION: ${foreign} ${kind} belong to a different businessId.`);
  }
  return faults;
}

/**
 * The types promise a list, but a file may hold something else, which would break the filter
 * above.
 */
const recordsIn = (list: unknown): readonly ({ businessId?: string } | null)[] => (Array.isArray(list) ? list : []);

export interface RestoreConflict {
  entity: "Product" | "Customer";
  id: string;
  /**
   * What clashed: the SKU of a product or the mobile number of a customer.
   */
  identifier: string;
  reason: string;
}

type PreviewCounts = Record<"products" | "customers" | "suppliers" | "salesInvoices" | "expenses", number>;

export interface RestorePreview {
  previewId: string;
  backupId: string | undefined;
  backupCreatedAt: string | undefined;
  backupVersion: number | undefined;
  schemaVersion: string | undefined;
  sourceBusinessId: string;
  sourceBusinessName: string;
  targetBusinessId: string;
  targetBusinessName: string;
  mode: string;
  targetType: string;
  recordCounts: {
    inBackup: PreviewCounts;
    inTargetExisting: PreviewCounts;
    toInsert: PreviewCounts;
    toUpdate: Record<string, number>;
    conflicts: { total: number };
    skipped: Record<string, number>;
  };
  conflicts: readonly RestoreConflict[];
  warnings: readonly string[];
  /**
   * The faults found by validation. These alone decide `isRestorable`; conflicts only warn.
   */
  blockingErrors: readonly string[];
  isRestorable: boolean;
}

export interface PreviewOptions {
  backupPackage: BackupPackage;
  targetBusinessId: string;
  mode?: string;
  targetType?: string;
}

/**
 * Compares a package with the target's present books without changing either. Records clash by SKU
 * or mobile number and not by id, as the same product may have been entered separately in both
 * shops.
 */
export function previewRestore({
  backupPackage,
  targetBusinessId,
  mode = "FULL_RESTORE",
  targetType = "EXISTING_BUSINESS",
}: PreviewOptions): RestorePreview {
  const { errors, warnings } = validateBackupPackage(backupPackage);
  // The package may lack its header despite its type, so the fields below can turn out undefined
  // or fall back to a placeholder.
  const header: Partial<BackupMetadata> = backupPackage?.metadata ?? {};
  const target = readBody(targetBusinessId);
  const inBackup = previewCounts(countRecords(backupPackage ?? {}));

  // SKUs are compared without regard to case, so "ab-1" in the package clashes with "AB-1" in the
  // shop. The filter below must lower them in the same way.
  const skus = new Set(target.catalog.products.map(({ sku }) => String(sku).toLowerCase()));
  // Mobile numbers are compared exactly as written: a space or a country code makes them
  // different.
  const mobiles = new Set(target.customers.customers.map(({ mobile }) => mobile));
  const conflicts: RestoreConflict[] = [
    ...(backupPackage?.catalog?.products ?? [])
      .filter(({ sku }) => skus.has(String(sku).toLowerCase()))
      .map(({ id, sku, name }) => ({
        entity: "Product" as const,
        id,
        identifier: sku,
        reason: `SKU "${sku}" (${name}) already exists in target business.`,
      })),
    ...(backupPackage?.customers?.customers ?? [])
      .filter(({ mobile }) => mobiles.has(mobile))
      .map(({ id, mobile, name }) => ({
        entity: "Customer" as const,
        id,
        identifier: mobile,
        reason: `Customer with mobile "${mobile}" (${name}) already exists in target business.`,
      })),
  ];
  // Shown only when the target is an existing business and at least one record clashes.
  const conflictWarning = `${conflicts.length} conflict(s) detected with existing data in target store.`;
  return {
    previewId: drawnId("PREV"),
    backupId: header.backupId,
    backupCreatedAt: header.createdAt,
    backupVersion: header.backupVersion,
    schemaVersion: header.schemaVersion,
    sourceBusinessId: header.businessId || "UNKNOWN",
    sourceBusinessName: header.businessName || "Unknown Business",
    targetBusinessId,
    targetBusinessName: targetBusinessId,
    mode,
    targetType,
    recordCounts: {
      inBackup,
      inTargetExisting: previewCounts(countRecords(target)),
      toInsert: inBackup,
      toUpdate: {},
      conflicts: { total: conflicts.length },
      skipped: {},
    },
    conflicts,
    warnings: targetType === "EXISTING_BUSINESS" && conflicts.length > 0 ? [...warnings, conflictWarning] : warnings,
    blockingErrors: errors,
    isRestorable: errors.length === 0,
  };
}

/**
 * Cuts the counts of all kinds down to the five that a preview shows.
 */
const previewCounts = (counts: Record<Counted, number>): PreviewCounts => ({
  products: counts.products,
  customers: counts.customers,
  suppliers: counts.suppliers,
  salesInvoices: counts.salesInvoices,
  expenses: counts.expenses,
});
