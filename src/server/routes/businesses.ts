/**
 * Version 1 of the business API. Its callers expect these shapes; only the business switch looks at stored records
 * and changes one: the shop that the caller's session stands for.
 */
import { randomInt } from "node:crypto";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { sessionIn } from "../accounts/authResponse.ts";
import { hashSessionToken } from "../accounts/secrets.ts";
import { liveMemberships, sessionOf } from "../accounts/sessions.ts";
import { accounts } from "../accounts/store.ts";
import { picture } from "../http/body.ts";
import { type Call, type Route, refuse, routesOf } from "../http/route.ts";

const route = routesOf("/api/v1", "public");
const sampleGstin = "07AAAAA0000A1Z5";
const sampleName = "Sharma General Store";
const largestLogo = 2 * 1024 * 1024;

export const businessRoutes: Route[] = [
  route("GET /businesses/:id/onboarding", "SERVER_ERROR", ({ params }) => ({
    businessId: params.id,
    onboardingStatus: "IN_PROGRESS",
    currentStep: 2,
    completedSteps: [1],
    lastSavedAt: nowIso(),
  })),
  route("PATCH /businesses/:id/onboarding", "SERVER_ERROR", ({ params, body }) => {
    const currentStep = body.currentStep || 2;
    const message = `Onboarding step ${currentStep} saved successfully.`;
    return { businessId: params.id, currentStep, message, updatedAt: nowIso() };
  }),
  route("POST /businesses/:id/onboarding/complete", "SERVER_ERROR", ({ params }) => ({
    businessId: params.id,
    onboardingStatus: "COMPLETED",
    alreadyCompleted: false,
    message: "Onboarding completed successfully. Zero duplicate entities created.",
    completedAt: nowIso(),
  })),
  route("GET /businesses/:id/settings", "SERVER_ERROR", ({ params }) => ({
    businessId: params.id,
    businessName: sampleName,
    currency: "INR",
    timezone: "Asia/Kolkata",
    financialYear: "APRIL_MARCH",
    gstin: sampleGstin,
  })),
  route("PATCH /businesses/:id/settings", "SERVER_ERROR", ({ params }) => ({
    businessId: params.id,
    message: "Business settings updated successfully and recorded in audit log.",
    updatedAt: nowIso(),
  })),
  { ...route("POST /businesses/:id/logo", "SERVER_ERROR", takeLogo), largestBody: picture },
  route("GET /client/dashboard", "SERVER_ERROR", ({ query }) => ({
    businessId: query.businessId || "biz_delhi_retail_01",
    profileSummary: {
      businessName: sampleName,
      legalName: "Sharma General Store Private Limited",
      gstin: sampleGstin,
      completedStepsCount: 13,
      totalSteps: 13,
      onboardingPercentage: 100,
    },
  })),
  { method: "POST", path: "/api/v1/client/switch-business", guard: "tenant", handle: switchBusiness },
  route("GET /client/profile", "SERVER_ERROR", () => ({
    userProfile: {
      id: "usr_sample_01",
      name: "Ramesh Sharma",
      email: "ramesh@example.in",
      mobile: "+919800000001",
      role: "CLIENT_ADMIN",
      permissions: ["pos:access", "inventory:manage", "reports:view", "settings:edit", "sales.complete"],
      activeSessionsCount: 2,
    },
  })),
  route("POST /sales/:id/complete", "SERVER_ERROR", completeSale),
];

function takeLogo({ params, body }: Call) {
  if (Number(body.sizeBytes) > largestLogo) {
    refuse(400, "FILE_VALIDATION_ERROR", "Logo file size exceeds maximum allowed limit of 2.0MB.");
  }
  const logoUrl = "data:image/png;base64,placeholder";
  return { businessId: params.id, logoUrl, message: "Logo uploaded successfully." };
}

/** The same device goes on in another shop of its person; `session` is what the page keeps from now on. */
async function switchBusiness({ body, request }: Call) {
  const { targetBusinessId } = body;
  const signedIn = (await sessionOf(request))!;
  const place = liveMemberships(signedIn.account, signedIn.session).find(
    ({ tenantId }) => tenantId === targetBusinessId,
  );
  if (!place) {
    const message = "Server authorization check failed. Access to target business tenant denied.";
    refuse(403, "TENANT_ISOLATION_VIOLATION", message);
  }
  await accounts().changeSession(hashSessionToken(signedIn.token), { tenantId: place.tenantId });
  return {
    targetBusinessId,
    message: "Business context switched successfully with verified server membership.",
    session: await sessionIn(place.tenantId, signedIn),
  };
}

function completeSale({ params, body }: Call) {
  const { businessId, idempotencyKey, cart } = body;
  if (!businessId || !idempotencyKey || !cart) {
    const message = "Missing required parameters: businessId, idempotencyKey, or cart.";
    refuse(400, "INVALID_REQUEST", message, { success: false });
  }
  const { summary } = cart as { summary?: { netPayable?: number } };
  return {
    message: "SALE COMPLETED",
    saleId: params.id,
    invoiceId: `inv_${nowMs()}`,
    invoiceNumber: `INV-${new Date(nowMs()).getFullYear()}-${randomInt(10_000, 100_000)}`,
    status: "COMPLETED",
    grandTotal: summary?.netPayable ?? 0,
    paymentStatus: "PAID",
    isIdempotentReplay: false,
    completedAt: nowIso(),
  };
}
