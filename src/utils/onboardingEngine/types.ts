/** Who a business is: what receipts, menus, messages and reports say about it. */

export interface PostalAddress {
  addressLine1: string;
  addressLine2: string;
  city: string;
  state: string;
  postalCode: string;
  country: string;
}

export interface TaxSettings {
  gstin: string;
  taxStatus: "REGISTERED" | "UNREGISTERED";
  legalName: string;
  registeredState: string;
  defaultTaxPreference: "EXCLUSIVE" | "INCLUSIVE";
  eInvoicingEnabled: boolean;
}

export interface InvoiceSettings {
  prefix: string;
  numberStart: number;
  showLogo: boolean;
  showGstin: boolean;
  showAddress: boolean;
  showPhone: boolean;
  showEmail: boolean;
  headerNote: string;
  /** The footer of receipts. */
  defaultNotes: string;
  termsAndConditions: string;
  logoZoomPercent?: number;
}

export interface BusinessProfile {
  /** Fields changed here of which the server has not heard yet, such as "address.city". */
  unsentFields?: readonly string[];
  businessId: string;
  businessName: string;
  legalBusinessName: string;
  businessType: string;
  /** An industry code or any category text; the industry registry recognises both. */
  businessCategory: string;
  ownerName: string;
  ownerEmail: string;
  ownerMobile: string;
  website: string;
  tagline: string;
  description: string;
  fssaiNumber?: string;
  address: PostalAddress;
  taxSettings: TaxSettings;
  currency: string;
  timezone: string;
  financialYear: string;
  invoiceSettings: InvoiceSettings;
  logoUrl?: string;
  /** Black and white, for thermal paper. */
  monoLogoUrl?: string;
  logoFileName?: string;
  logoUploadedAt?: string;
  onboardingStatus: "IN_PROGRESS" | "COMPLETED";
  currentOnboardingStep: number;
  completedSteps: number[];
  onboardingCompletedAt?: string;
  createdAt: string;
  updatedAt: string;
}

export interface ProfileAuditEntry {
  id: string;
  businessId: string;
  /** An e-mail, or the part of the system that acted, such as `printer_prefs`. */
  actorEmail: string;
  action: string;
  timestamp: string;
  details: string;
  changes?: Partial<BusinessProfile>;
}

export interface LogoUploadRequest {
  fileName: string;
  mimeType: string;
  sizeBytes: number;
  fileUrl: string;
  monoFileUrl?: string;
}

export interface BusinessMembership {
  businessId: string;
  businessName: string;
  legalName: string;
  businessCategory: string;
  role: "OWNER" | "ADMIN";
  status: "ACTIVE";
  logoUrl?: string;
  isCurrent: boolean;
}

export interface OnboardingCompletionResult {
  profile: BusinessProfile;
  alreadyCompleted: boolean;
  message: string;
}
