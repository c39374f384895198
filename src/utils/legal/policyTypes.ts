/** Whom a document speaks to; what is for the public is for everybody. */
export const POLICY_AUDIENCES = ["PUBLIC", "CUSTOMER", "RESTAURANT_PARTNER", "DELIVERY_PARTNER", "STAFF"] as const;
export type PolicyAudience = (typeof POLICY_AUDIENCES)[number];
export type LegalPolicyStatus = "DRAFT" | "PUBLISHED" | "ARCHIVED";

/** One version of one document. */
export interface LegalPolicy {
  policyId: string;
  /** The same as `policyId`; the first versions have none until they are published again. */
  id?: string;
  /** One of the catalogue's types, or another that an administrator has made up. */
  policyType: string;
  title: string;
  /** Path of its public page, without the leading slash. */
  slug: string;
  /** What people call it, "2.0"; two versions may share it. `versionNumber` orders them. */
  version: string;
  versionNumber: number;
  status: LegalPolicyStatus;
  /** "## " headings, lists and "**" for bold, with placeholders for the company's name and contacts. */
  content: string;
  summary: string;
  audience: readonly PolicyAudience[];
  /** YYYY-MM-DD */
  effectiveDate: string;
  publishedAt?: string;
  createdAt: string;
  lastUpdatedAt: string;
  createdBy: string;
  updatedBy: string;
  jurisdiction: string;
  /** Whether its audience has to accept it. */
  isRequired: boolean;
}

export interface LegalPolicyFilter {
  status?: LegalPolicyStatus;
  audience?: PolicyAudience;
  policyType?: string;
}

export interface PolicyVersionSummary
  extends Pick<LegalPolicy, "policyId" | "version" | "status" | "effectiveDate" | "createdBy"> {
  publishedAt: string | undefined;
  changeNotes: string;
}

export interface NewPolicy extends Pick<LegalPolicy, "policyType" | "title"> {
  slug?: string;
  content?: string;
  summary?: string;
  audience?: readonly PolicyAudience[] | PolicyAudience;
  effectiveDate?: string;
  jurisdiction?: string;
  isRequired?: boolean;
}

export type PolicyChanges = Partial<Pick<LegalPolicy, "title" | "content" | "summary" | "audience" | "effectiveDate">>;

export interface VersionChanges {
  /** A small revision keeps the major number in its label. */
  isMinor?: boolean;
  content?: string;
  summary?: string;
  effectiveDate?: string;
}
