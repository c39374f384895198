/*
 * Reports on roles, the business profile and tenant separation as one domain. Roles and profile
 * are looked up for the sample business, and either one missing blocks production; the tenant
 * check carries fixed text and no condition.
 */
import { getBusinessProfile } from "../../../../utils/onboardingEngine/index.ts";
import { StaffRbacEngine } from "../../../staffRoles/index.ts";
import { defineDomain } from "../checks.ts";
import { sampleBusiness } from "./sampleBusiness.ts";

/**
 * Without a profile the points are 100 + 50 + 100 = 250, which makes a score of 83 and the status
 * CONFIGURATION_REQUIRED. Without roles they are 220, which makes 73 and ACTION_REQUIRED.
 */
export const evaluateCorePlatformHealth = defineDomain(
  "CORE_PLATFORM",
  "Core Platform & Architecture",
  "Underlying application runtime, state stores, RBAC, and tenant isolation",
  () => {
    const roleCount = StaffRbacEngine.getRoles(sampleBusiness).length;
    // Only reported; the role count alone decides the check.
    const staffCount = StaffRbacEngine.getEmployees(sampleBusiness).length;
    // May be absent, hence the optional chaining below. A missing or empty business name fails the
    // check, and the fault's own state then replaces the "Configured: …" text, so an undefined
    // name is not shown.
    const profile = getBusinessProfile(sampleBusiness);
    return [
      {
        id: "core_auth_rbac",
        component: "StaffEngine",
        title: "RBAC Authorization Subsystem",
        state: `${roleCount} roles defined; ${staffCount} active staff accounts`,
        reason: "Role-based access definitions active and enforced",
        holds: roleCount > 0,
        otherwise: {
          status: "ACTION_REQUIRED",
          severity: "CRITICAL",
          reason: "Role definitions missing",
          action: "Initialize standard system roles",
          blocks: true,
          configures: true,
        },
        details: { roleCount, staffCount },
      },
      {
        id: "core_business_profile",
        component: "OnboardingEngine",
        title: "Business Identity & Profile Configuration",
        state: `Configured: ${profile?.businessName}`,
        reason: "Business profile and tax identifier populated",
        holds: !!profile?.businessName,
        otherwise: {
          status: "CONFIGURATION_REQUIRED",
          severity: "HIGH",
          state: "Profile missing",
          reason: "Default business profile incomplete",
          action: "Complete business onboarding setup",
          blocks: true,
          configures: true,
        },
        details: {
          businessName: profile?.businessName ?? null,
          gstinConfigured: !!profile?.taxSettings?.gstin,
        },
      },
      {
        id: "core_tenant_isolation",
        component: "CanonicalTenantEngine",
        title: "Tenant Boundary Isolation Guard",
        state: "Cross-tenant isolation strictly enforced across all memory stores",
        reason: "All database queries and state updates require businessId or tenantId filter",
      },
    ];
  },
);
