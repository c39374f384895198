/** The addresses of a business on the web, and how it looks there. */

export interface CustomDomain {
  id: string;
  /** "billing.sharmastores.in" */
  domain: string;
  canonicalTenantId: string;
  businessId: string;
  partnerId?: string;
  isSubdomainOfTolvenu: boolean;
  verificationStatus: "ACTIVE" | "VERIFICATION_REQUIRED" | "REMOVED";
  txtVerificationToken: string;
  cnameTarget: string;
  sslStatus: "ISSUED" | "PENDING";
  isPrimary: boolean;
  lastVerifiedAt?: string;
  createdAt: string;
  updatedAt: string;
}

export interface NewDomain {
  domain: string;
  canonicalTenantId: string;
  businessId: string;
  partnerId?: string;
  isPrimary?: boolean;
  actorId: string;
}

/** Only `id` and the times are the registry's own; the rest is as the caller gave it. */
export interface WhiteLabelConfig {
  id: string;
  canonicalTenantId: string;
  businessId: string;
  partnerId?: string;
  brandName?: string;
  brandTagline?: string;
  logoUrl?: string;
  faviconUrl?: string;
  /** "#d97706" */
  primaryColorHex?: string;
  secondaryColorHex?: string;
  accentColorHex?: string;
  loginTitle?: string;
  supportEmail?: string;
  supportPhone?: string;
  websiteUrl?: string;
  invoiceBranding?: { showPartnerFooter?: boolean; footerText?: string; watermarkText?: string };
  emailBranding?: { senderName?: string; senderEmail?: string; footerNote?: string };
  whatsappBranding?: { senderDisplayName?: string; customFooter?: string };
  hideTolvenuBranding?: boolean;
  enabled?: boolean;
  createdAt: string;
  updatedAt: string;
}

export type BrandingInput = Omit<WhiteLabelConfig, "id" | "createdAt" | "updatedAt"> & { id?: string };

export type DomainRoute =
  | { authorized: false; reason: string }
  | { authorized: true; domainRecord: CustomDomain; whiteLabelConfig?: WhiteLabelConfig };
