import type { DukanState } from "../../utils/dukanStoreEngine/types.ts";
import type { BusinessProfile } from "../../utils/onboardingEngine/index.ts";
import type { sections } from "./sections.ts";

export const BACKUP_VERSION = 1;
export const BACKUP_SCHEMA_VERSION = "1.0.0";
export const BACKUP_APP_VERSION = "1.0.0";

type Sections = typeof sections;
export type SectionName = keyof Sections;

/** The books themselves, section by section. */
export type BackupBody = { [Name in SectionName]: ReturnType<Sections[Name]["read"]> };

export interface BackupMetadata {
  backupId: string;
  backupVersion: number;
  schemaVersion: string;
  applicationVersion: string;
  businessId: string;
  businessName: string;
  industryDomain: string;
  businessType: string;
  createdAt: string;
  createdBy: string;
  backupType: string;
  recordCounts: Readonly<Record<string, number>>;
  checksum: string;
  sizeBytes: number;
  status: string;
  description: string;
  isEncrypted: boolean;
  /** What a selective backup was asked for; it carries every section all the same. */
  selectiveCategories?: readonly string[];
}

export type BackupPackage = { metadata: BackupMetadata } & BackupBody;

/** A business's books before a restore. */
export interface RollbackSnapshot {
  profile: BusinessProfile | undefined;
  catalog: BackupBody["catalog"];
  customers: BackupBody["customers"];
  suppliers: BackupBody["suppliers"];
  purchases: BackupBody["purchases"];
  expenses: BackupBody["expenses"];
  salesInvoices: BackupBody["sales"]["invoices"];
  sales: BackupBody["sales"]["sales"];
  balances: BackupBody["inventory"]["balances"];
  movements: BackupBody["inventory"]["movements"];
  financialMovements: BackupBody["financial"]["financialMovements"];
  revenue: BackupBody["financial"]["revenueEntries"];
  cogs: BackupBody["financial"]["cogsEntries"];
  receivables: BackupBody["receivables"]["receivables"];
  /** By section, whatever has no name of its own above. */
  others: Readonly<Record<string, unknown>>;
}

/** The counter's document before another one took its place. */
export interface CounterSnapshot {
  businessId: string;
  keptAt: string;
  dukanSnapshot: DukanState;
}
