/** For whom the screen acts, and what its form makes of the registry's record. */
import { type BrandingInput, CustomDomainRegistry as registry } from "../../engines/domains/index.ts";
import type { BusinessProfile } from "../../utils/onboardingEngine/index.ts";

export const tenantOf = (businessId: string): string => `ct_${businessId}`;
export const actor = "TENANT_ADMIN";

export interface BrandingForm {
  brandName: string;
  logoUrl: string;
  primaryColorHex: string;
  loginTitle: string;
  supportEmail: string;
  supportPhone: string;
  footerText: string;
  hideTolvenuBranding: boolean;
}

/** A shop that has said nothing yet finds what its profile knows. */
export function storedBranding(businessId: string, shop: BusinessProfile): BrandingForm {
  const config = registry.getWhiteLabelConfigForBusiness(businessId);
  return {
    brandName: config?.brandName ?? shop.businessName,
    logoUrl: config?.logoUrl ?? "",
    primaryColorHex: config?.primaryColorHex ?? "#d97706",
    loginTitle: config?.loginTitle ?? `Sign In to ${shop.businessName}`,
    supportEmail: config?.supportEmail ?? shop.ownerEmail,
    supportPhone: config?.supportPhone ?? shop.ownerMobile,
    footerText: config?.invoiceBranding?.footerText ?? shop.invoiceSettings.defaultNotes,
    hideTolvenuBranding: config?.hideTolvenuBranding ?? true,
  };
}

export function saveBranding(businessId: string, { footerText, ...form }: BrandingForm): void {
  const input: BrandingInput = {
    id: registry.getWhiteLabelConfigForBusiness(businessId)?.id,
    canonicalTenantId: tenantOf(businessId),
    businessId,
    ...form,
    secondaryColorHex: "#1e293b",
    invoiceBranding: { showPartnerFooter: false, footerText },
    emailBranding: {
      senderName: form.brandName,
      senderEmail: form.supportEmail,
      footerNote: "Thank you for your business!",
    },
    whatsappBranding: { senderDisplayName: form.brandName, customFooter: "✨ Quality & Freshness Guaranteed" },
    enabled: true,
  };
  registry.saveWhiteLabelConfig(input, actor);
}
