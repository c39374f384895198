/** The records of partner restaurants: outlets, accounts, papers and the trail of who did what. */

export type PartnerRole = "RESTAURANT_OWNER" | "RESTAURANT_MANAGER" | "RESTAURANT_STAFF" | "SUPER_ADMIN" | "ADMIN";

/** On whose behalf an operation runs. */
export interface PartnerActor {
  id: string;
  email: string;
  /** A `PartnerRole`; the portal also names a shop's owner, who has no partner account, "OWNER". */
  role: string;
  name?: string;
  /** A signed-in partner belongs to one business and touches no other, whatever ids he sends. */
  businessId?: string;
}

export type RestaurantApprovalStatus = "DRAFT" | "SUBMITTED" | "UNDER_REVIEW" | "APPROVED" | "REJECTED" | "SUSPENDED";
export type RestaurantOperationalStatus = "OPEN" | "CLOSED";
export type GstTaxStatus = "REGISTERED" | "COMPOSITION" | "UNREGISTERED" | "EXEMPT";

export interface RestaurantAddress {
  addressLine1: string;
  addressLine2: string;
  city: string;
  state: string;
  postalCode: string;
  country: string;
}

export interface RestaurantGstDetails {
  gstin: string;
  legalName: string;
  registeredState: string;
  taxStatus: GstTaxStatus;
  isVerified?: boolean;
}

export interface RestaurantBankDetails {
  accountHolderName: string;
  bankName: string;
  accountNumber: string;
  ifscCode: string;
  accountType: "CURRENT" | "SAVINGS";
  isVerified?: boolean;
}

export const DAYS_OF_WEEK = ["MONDAY", "TUESDAY", "WEDNESDAY", "THURSDAY", "FRIDAY", "SATURDAY", "SUNDAY"] as const;
export type DayOfWeek = (typeof DAYS_OF_WEEK)[number];

export interface DayHours {
  day: DayOfWeek;
  isOpen: boolean;
  is24Hours: boolean;
  /** "09:00", on the 24-hour clock. */
  openTime: string;
  closeTime: string;
}

export type WeeklyBusinessHours = Readonly<Record<DayOfWeek, DayHours>>;

export interface RestaurantPartnerProfile {
  id: string;
  businessId: string;
  restaurantName: string;
  legalBusinessName: string;
  ownerName: string;
  ownerEmail: string;
  ownerPhone: string;
  description: string;
  cuisineTypes: readonly string[];
  averageCostForTwo?: number;
  address: RestaurantAddress;
  logoUrl?: string;
  coverImageUrl?: string;
  gstDetails: RestaurantGstDetails;
  bankDetails: RestaurantBankDetails;
  businessHours: WeeklyBusinessHours;
  operationalStatus: RestaurantOperationalStatus;
  operationalStatusChangedBy?: string;
  operationalStatusChangedAt?: string;
  operationalStatusReason?: string;
  approvalStatus: RestaurantApprovalStatus;
  approvalNotes?: string;
  approvedAt?: string;
  approvedBy?: string;
  /** The step of the onboarding, 1 to 9, that the owner has reached. */
  onboardingStep: number;
  onboardingCompleted: boolean;
  createdAt: string;
  updatedAt: string;
  submittedAt?: string;
  reviewedAt?: string;
  reviewedBy?: string;
  /** Also holds the reason of a suspension. */
  rejectionReason?: string;
}

export interface RestaurantPartnerUser {
  id: string;
  name: string;
  email: string;
  phone: string;
  /** What a password is checked against; an empty one admits nobody. */
  passwordHash: string;
  role: PartnerRole;
  businessId: string;
  restaurantId: string;
  status: "ACTIVE" | "SUSPENDED";
  createdAt: string;
}

export type SignedInPartner = Omit<RestaurantPartnerUser, "passwordHash">;

export interface RestaurantPartnerSession {
  token: string;
  user: SignedInPartner;
  restaurant: RestaurantPartnerProfile;
  expiresAt: string;
}

export interface PasswordResetTokenEntry {
  userId: string;
  expiresAt: string;
}

export interface RestaurantDocument {
  id: string;
  restaurantId: string;
  businessId: string;
  documentType: string;
  documentNumber: string;
  fileName: string;
  fileUrl: string;
  fileSizeBytes: number;
  mimeType: string;
  uploadedAt: string;
  verificationStatus: "PENDING" | "VERIFIED" | "REJECTED";
  verifiedAt?: string;
  verifiedBy?: string;
  rejectionReason?: string;
}

export interface RestaurantAuditEvent {
  id: string;
  businessId: string;
  restaurantId: string;
  actorId: string;
  actorEmail: string;
  actorRole: string;
  /** Such as "PROFILE_UPDATED". */
  action: string;
  metadata?: Readonly<Record<string, unknown>>;
  timestamp: string;
}

export interface PartnerValidationResult {
  isValid: boolean;
  error?: string;
}
