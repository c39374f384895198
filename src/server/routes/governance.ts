/** How long a shop keeps which data, what must not be erased, and the proof that something was. */
import { allOrNothing, PostgresRepositoryAdapter } from "../../db/repositories/index.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { assertTenantBoundary } from "../accounts/guards.ts";
import { type Call, type Route, refuse } from "../http/route.ts";
import { type Field, largestNumber, text, unreadable } from "../records/fields.ts";
import { shopRecords } from "../records/shopRecords.ts";

/** Everybody in the shop may read the rules; only its admins change them. */
const forAdmins = (route: Route, handle = route.handle): Route => ({ ...route, guard: "admins", handle });

/** The law counts from nothing upwards, and a period that nobody can read protects nothing. */
const years: Field<number | ""> = {
  read: (value, name) => {
    const number = typeof value === "number" || (typeof value === "string" && value.trim()) ? Number(value) : -1;
    return number >= 0 && number <= largestNumber ? number : unreadable(name, "a number of years, 0 or more");
  },
  standard: () => "",
  isOptional: false,
};

const texts: Field<string[]> = {
  read: (value, name) =>
    Array.isArray(value) && value.every((each) => typeof each === "string")
      ? value
      : unreadable(name, "a list of texts"),
  standard: () => [],
  isOptional: false,
};

const policies = shopRecords("retentionPolicy", {
  path: "/api/governance/policies",
  guard: "tenant",
  answers: ["policy", "policies"],
  fields: {
    policyId: text(),
    dataCategory: text(),
    retentionDurationYears: years,
    jurisdiction: text("INDIA_GST_INCOMETAX"),
    retentionTrigger: text("TRANSACTION_CLOSURE"),
    deletionEligibility: text("IMMEDIATE_POST_STATUTORY"),
    owner: text("DPO"),
    auditRef: text(() => `AUDIT_POL_${nowMs()}`),
  },
  required: [
    ["policyId", "dataCategory", "retentionDurationYears"],
    "policyId, dataCategory, and retentionDurationYears are required",
  ],
  first: () => ({ version: 1, effectiveDate: nowIso() }),
});

const holds = shopRecords("legalHold", {
  path: "/api/governance/holds",
  guard: "tenant",
  answers: ["hold", "holds"],
  fields: {
    targetDomain: text(),
    recordId: text(),
    reason: text(),
    appliedBy: text("COMPLIANCE_OFFICER"),
  },
  required: [["targetDomain", "recordId", "reason"], "targetDomain, recordId, and reason are required"],
  first: () => ({ status: "ACTIVE", appliedAt: nowIso() }),
});

const certificates = shopRecords("erasureCertificateRecord", {
  path: "/api/governance/certificates",
  guard: "tenant",
  answers: ["certificate", "certificates"],
  fields: {
    certificateId: text(),
    requestId: text(),
    immutableHashSeal: text(),
    erasureType: text("CRYPTOGRAPHIC_SHREDDING"),
    policyVersion: text("2026.1"),
    recordReferences: texts,
    anonymizedFields: texts,
    executedBy: text("SYSTEM"),
  },
  required: [
    ["certificateId", "requestId", "immutableHashSeal"],
    "certificateId, requestId, and immutableHashSeal are required",
  ],
  first: () => ({
    status: "EXECUTED",
    financialRetentionPreserved: true,
    legalHoldVerified: true,
    executedAt: nowIso(),
    auditCorrelationId: `audit_${nowMs()}`,
  }),
});

const auditLog = new PostgresRepositoryAdapter("auditLog");

export const governanceRoutes: Route[] = [
  policies.list(),
  forAdmins(policies.create),
  holds.list(),
  // In turn with the certificates: each of the two must know of the other.
  forAdmins(holds.create, (call) => allOrNothing(call.tenant.tenantId, async () => holds.create.handle(call))),
  { method: "PUT", path: "/api/governance/holds/:id/release", guard: "admins", handle: releaseHold },
  certificates.list(),
  certificates.read,
  forAdmins(certificates.create, issueCertificate),
  {
    method: "GET",
    path: "/api/governance/audit-logs",
    guard: "admins",
    async handle({ tenant }) {
      const newest = { limit: 1_000, orderBy: { createdAt: "desc" } } as const;
      const logs = await auditLog.findMany({}, newest, tenant.tenantId);
      return { count: logs.length, logs };
    },
  },
];

async function releaseHold({ tenant, params, body }: Call) {
  return allOrNothing(tenant.tenantId, async () => {
    const hold = await holds.records.findById(params.id!);
    if (!hold) refuse(404, "NOT_FOUND", "Legal hold not found");
    assertTenantBoundary(tenant.tenantId, hold.tenantId);
    // The first release is the one that counted.
    if (hold.status === "RELEASED") return { hold };
    const by = text("COMPLIANCE_OFFICER");
    const releasedBy = body.releasedBy ? by.read(body.releasedBy, "releasedBy") : by.standard({});
    const changes = { status: "RELEASED", releasedBy, releasedAt: nowIso() };
    return { hold: await holds.records.update(hold.id, changes, tenant.tenantId) };
  });
}

/** A certificate says that no hold stood in the way, so it is made while none can begin. */
async function issueCertificate(call: Call) {
  const { tenant, body } = call;
  return allOrNothing(tenant.tenantId, async () => {
    const active = await holds.records.findMany({ status: "ACTIVE" }, {}, tenant.tenantId);
    const named = new Set([body.requestId, ...(Array.isArray(body.recordReferences) ? body.recordReferences : [])]);
    const held = active.find(({ recordId }) => named.has(recordId));
    if (held) refuse(409, "LEGAL_HOLD_ACTIVE", `${held.recordId} is under a legal hold: ${held.reason}`);
    return certificates.create.handle(call);
  });
}
