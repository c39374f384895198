/** The domains and the branding of the sample shops. */
import { sampleDomains } from "../../config/platformDomains.ts";
import { nowIso } from "../../shared/clock.ts";
import type { CustomDomain, WhiteLabelConfig } from "./types.ts";

interface SampleShop {
  tenant: string;
  domain: string;
  partnerId?: string;
  branding?: Omit<WhiteLabelConfig, "id" | "canonicalTenantId" | "businessId" | "createdAt" | "updatedAt">;
}

const samples: Readonly<Record<string, SampleShop>> = {
  biz_sweets_demo: {
    tenant: "ct_tenant_sweets_demo",
    domain: "order.demo-sweets.example",
    partnerId: "partner_demo_01",
  },
  biz_pharma_demo: {
    tenant: "ct_tenant_apex_pharma",
    domain: "shop.demo-pharmacy.example",
    branding: {
      brandName: "Demo Pharmacy",
      logoUrl: "",
      primaryColorHex: "#0369a1",
      secondaryColorHex: "#1e293b",
      loginTitle: "Sign In to Demo Pharmacy",
      supportEmail: "care@demo-pharmacy.example",
      supportPhone: "+91 90000 24002",
      invoiceBranding: { showPartnerFooter: false, footerText: "Get well soon!" },
      emailBranding: { senderName: "Demo Pharmacy", senderEmail: "care@demo-pharmacy.example" },
      whatsappBranding: { senderDisplayName: "Demo Pharmacy" },
      hideTolvenuBranding: false,
      enabled: true,
    },
  },
  biz_mart_demo: {
    tenant: "ct_tenant_mart_demo",
    domain: `demo-mart.${sampleDomains.parents[0]}`,
    partnerId: "partner_demo_01",
    branding: {
      partnerId: "partner_demo_01",
      brandName: "Demo Mart",
      brandTagline: "Everything for the day",
      logoUrl: "",
      faviconUrl: "",
      primaryColorHex: "#15803d",
      secondaryColorHex: "#14532d",
      accentColorHex: "#f59e0b",
      loginTitle: "Sign In to Demo Mart",
      supportEmail: "help@demo-mart.example",
      supportPhone: "+91 90000 24003",
      websiteUrl: "https://demo-mart.example",
      invoiceBranding: { showPartnerFooter: true, footerText: "Served by Demo Partner", watermarkText: "DEMO MART" },
      emailBranding: { senderName: "Demo Mart", senderEmail: "help@demo-mart.example" },
      whatsappBranding: { senderDisplayName: "Demo Mart" },
      hideTolvenuBranding: true,
      enabled: true,
    },
  },
};

export const sampleBusinesses = Object.keys(samples);

export function samplesOf(businessId: string): { domains: CustomDomain[]; brandings: WhiteLabelConfig[] } {
  const sample = Object.hasOwn(samples, businessId) ? samples[businessId] : undefined;
  if (!sample) return { domains: [], brandings: [] };
  const now = nowIso();
  const { tenant: canonicalTenantId, domain, partnerId, branding } = sample;
  const isSubdomainOfTolvenu = sampleDomains.parents.some((parent) => domain.endsWith(`.${parent}`));
  const owner = { canonicalTenantId, businessId };
  return {
    domains: [
      {
        id: `dom_${businessId}`,
        domain,
        ...owner,
        ...(partnerId && { partnerId }),
        isSubdomainOfTolvenu,
        verificationStatus: "ACTIVE",
        txtVerificationToken: isSubdomainOfTolvenu ? "xq-verify=auto_subdomain" : `xq-verify=sample_${businessId}`,
        cnameTarget: isSubdomainOfTolvenu ? sampleDomains.subdomainTarget : sampleDomains.customTarget,
        sslStatus: "ISSUED",
        isPrimary: true,
        lastVerifiedAt: now,
        createdAt: now,
        updatedAt: now,
      },
    ],
    brandings: branding ? [{ id: `wl_cfg_${businessId}`, ...owner, ...branding, createdAt: now, updatedAt: now }] : [],
  };
}
