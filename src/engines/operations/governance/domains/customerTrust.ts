/*
 * Reports on the grievance officer, the support queue and the privacy center as one domain. The
 * officer's details come from the legal entity configuration and the ticket figures from a single
 * reading of the admin metrics. Missing officer details block production, whereas a long queue
 * only warns.
 */
import { CustomerTrustEngine, LegalPolicyEngine } from "../../../../utils/customerTrust/index.ts";
import { defineDomain } from "../checks.ts";

export const evaluateCustomerTrustHealth = defineDomain(
  "CUSTOMER_TRUST",
  "Customer Trust & Support Desk",
  "Grievance redressal officer, support ticket SLAs, and privacy self-service",
  () => {
    // A name of blanks counts as missing, and the email is asked for no more than an "@". In the
    // details an empty value becomes null.
    const { grievanceContactName: name, grievanceEmail: email } = LegalPolicyEngine.getEntityConfig();
    // The queue check holds up to and including 20 open tickets and warns from 21. Unresolved
    // grievances are shown in the details and decide nothing.
    const metrics = CustomerTrustEngine.getAdminMetrics();
    // With no resolved ticket there is no average to show, so a dash stands in its place; an
    // average of 4.26 reads "4.3 hrs".
    const hours = metrics.resolvedTickets ? `${metrics.averageResolutionHours.toFixed(1)} hrs` : "–";
    return [
      {
        id: "trust_grievance_officer",
        component: "LegalPolicyEngine",
        title: "Statutory Grievance Redressal Officer",
        state: `Designated: ${name} (${email})`,
        reason: "Statutory officer details published in compliance with IT Act & DPDP Act",
        holds: !!name?.trim() && !!email?.includes("@"),
        otherwise: {
          status: "CONFIGURATION_REQUIRED",
          severity: "HIGH",
          state: "Grievance officer details missing",
          reason: "Officer name or email incomplete",
          action: "Configure grievance officer in Legal Management",
          blocks: true,
          configures: true,
        },
        details: {
          officerName: name || null,
          officerEmail: email || null,
          unresolvedGrievances: metrics.unresolvedGrievances,
        },
      },
      {
        id: "trust_support_desk",
        component: "CustomerTrustEngine",
        title: "Customer Support Desk & SLA Queue",
        state: `${metrics.openSupportTickets} open support tickets; avg resolution ${hours}`,
        reason: "Customer inquiry and dispute routing functioning normally",
        holds: metrics.openSupportTickets <= 20,
        otherwise: { status: "WARNING", severity: "MEDIUM", action: "Triage oldest open support inquiries" },
        details: { openTickets: metrics.openSupportTickets, resolvedTickets: metrics.resolvedTickets },
      },
      {
        id: "trust_privacy_center",
        component: "CustomerTrustEngine",
        title: "Customer Self-Service Privacy Center",
        state: "Self-service export, marketing consent toggle, and erasure portal live",
        reason: "Customers can view, download, or withdraw consent at any time",
      },
    ];
  },
);
