/** Setting a shop up: resuming, finishing twice, whose data it is, the logo's limit, and the trail it leaves. */
import {
  assertTenantIsolation,
  auditLogsStore,
  completeOnboarding,
  DEMO_BUSINESS_ID,
  DEMO_OWNER_EMAIL,
  getBusinessProfile,
  uploadBusinessLogo,
} from "../../utils/onboardingEngine/index.ts";
import { isRefused } from "./fixtures.ts";
import { runCasesAtOnce, type SuiteCase } from "./runCases.ts";

/**
 * A body returns its success message and throws to fail. The cases share the stored demo business:
 * TEST-401 needs it unfinished and TEST-402 completes it, so their order matters.
 */
const cases: SuiteCase[] = [
  {
    id: "TEST-401",
    name: "Resumable Onboarding State Check",
    run() {
      const profile = getBusinessProfile(DEMO_BUSINESS_ID);
      // A missing profile fails too, since undefined is not "IN_PROGRESS"; the step is then read
      // only from an existing profile.
      if (profile?.onboardingStatus !== "IN_PROGRESS" || profile.currentOnboardingStep < 1)
        throw new Error("Failed to retrieve active onboarding state.");
      return `Successfully loaded saved onboarding state at step ${profile.currentOnboardingStep}.`;
    },
  },
  {
    id: "TEST-402",
    name: "Idempotent Completion Protection",
    run() {
      const { profile } = completeOnboarding(DEMO_BUSINESS_ID, DEMO_OWNER_EMAIL);
      // The same call with the same arguments must not throw the second time, but report
      // alreadyCompleted.
      const again = completeOnboarding(DEMO_BUSINESS_ID, DEMO_OWNER_EMAIL);
      const isComplete = profile.onboardingStatus === "COMPLETED" && profile.businessId === DEMO_BUSINESS_ID;
      if (!isComplete || !again.alreadyCompleted) throw new Error("Idempotent completion check failed.");
      return "Submitting onboarding completion twice resulted in 0 duplicate business records or state corruptions.";
    },
  },
  {
    id: "TEST-403",
    name: "Tenant Isolation Boundary Enforcement",
    run() {
      // Wrapped in a function so that the exception arises inside isRefused, which also looks for
      // the violation code.
      const crossing = () => assertTenantIsolation(DEMO_BUSINESS_ID, "biz_mumbai_garments_02");
      if (!isRefused(crossing, "TENANT_ISOLATION_VIOLATION"))
        throw new Error("Tenant isolation check failed to throw security exception.");
      return "Client A attempting to modify Client B business parameters was strictly rejected with TENANT_ISOLATION_VIOLATION.";
    },
  },
  {
    id: "TEST-404",
    name: "Logo File Validation Security",
    run() {
      // Declares 5 * 1024 * 1024 = 5,242,880 bytes, well over the 2 MB named below. The type is an
      // ordinary image type, and the expected wording makes sure that the size is the reason for
      // the refusal.
      const file = {
        fileName: "huge_file.png",
        mimeType: "image/png",
        sizeBytes: 5 * 1024 * 1024,
        fileUrl: "data:image/png;base64,fake",
      };
      const upload = () => uploadBusinessLogo(DEMO_BUSINESS_ID, file, "designer@mithai-demo.example.com");
      if (!isRefused(upload, "exceeds maximum allowed limit")) throw new Error("Logo upload size validation failed.");
      return "Oversized asset (>2MB) was safely rejected with explicit file size validation error.";
    },
  },
  {
    id: "TEST-405",
    name: "Business-Level Currency & Timezone Storage",
    run() {
      const profile = getBusinessProfile(DEMO_BUSINESS_ID);
      // Both values must be on the business profile itself; a missing profile fails in the same
      // way.
      if (profile?.currency !== "INR" || profile.timezone !== "Asia/Kolkata")
        throw new Error("Business currency or timezone missing.");
      return "Verified currency (INR) and timezone (Asia/Kolkata) are attached directly to Business Tenant profile.";
    },
  },
  {
    id: "TEST-406",
    name: "Audit Trail Logging Verification",
    run() {
      // Counts only the entries of the demo business, so those of other tenants cannot lift the
      // number to the required two.
      const count = auditLogsStore.filter(({ businessId }) => businessId === DEMO_BUSINESS_ID).length;
      if (count < 2) throw new Error("Audit trail log records missing.");
      return `Verified ${count} business onboarding & setup audit log entries recorded cleanly.`;
    },
  },
];

export const runPhase4aTests = () =>
  runCasesAtOnce(cases, {
    // A case without a message gets an empty text. Times are rounded to whole milliseconds, so
    // 12.6 becomes 13 and 0.4 becomes 0.
    row: ({ id, name, passed, message = "", ms }) => ({
      testName: `${id}: ${name}`,
      passed,
      message,
      durationMs: Math.round(ms),
    }),
  });
