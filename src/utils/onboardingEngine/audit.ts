/** Who changed a business's profile since this page was loaded. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { DEMO_BUSINESS_ID, DEMO_OWNER_EMAIL } from "./demoShops.ts";
import type { BusinessProfile, ProfileAuditEntry } from "./types.ts";

/** Oldest first; it lives as long as the page. */
export const auditLogsStore: ProfileAuditEntry[] = [
  {
    id: "AUD-401",
    businessId: DEMO_BUSINESS_ID,
    actorEmail: DEMO_OWNER_EMAIL,
    action: "ONBOARDING_STARTED",
    timestamp: nowIso(),
    details: `Business onboarding session initialized for ${DEMO_BUSINESS_ID}.`,
  },
];

export function noteProfileAction(
  businessId: string,
  actorEmail: string,
  action: string,
  details: string,
  changes?: Partial<BusinessProfile>,
): void {
  const id = `AUD-${nowMs()}-${Math.floor(Math.random() * 1000)}`;
  auditLogsStore.push({
    id,
    businessId,
    actorEmail,
    action,
    timestamp: nowIso(),
    details,
    ...(changes && { changes }),
  });
}
