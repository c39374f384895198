/** Complaints that the law gives a named officer and fifteen days. */
import { DEFAULT_LEGAL_ENTITY_CONFIG } from "../../config/legalEntity.ts";
import { dayMs, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { prepend, replaced } from "../../shared/lists.ts";
import { logChange } from "../legal/auditLog.ts";
import { LegalPolicyEngine } from "../legal/policies.ts";
import { assertGiven, assertOwnRecord, assertStaff, isCustomerSide, type TrustActor } from "../legal/rights.ts";
import { drawReference, memory, textsOf } from "./records.ts";
import { officerDesignation } from "./seeds.ts";
import { shopOf } from "./tickets.ts";
import { GRIEVANCE_STATUSES, type Grievance, type GrievanceOfficer } from "./types.ts";

/**
 * Files grievances and lets staff move them on. A new one is checked, numbered, put at the head of
 * the list in `memory.now` and then logged; an update replaces the stored record with a changed
 * copy and logs that too. Reads by id or by customer drop `internalNotes` on the customer's side,
 * while the full list keeps them for the desk.
 */
export type NewGrievance = Pick<Grievance, "category" | "subject" | "description" | "linkedSupportTicketId">;

/**
 * A field left out stays as it was. `status` is a plain string because it is only checked against
 * the known ones in `adminUpdateGrievance`.
 */
export interface GrievanceUpdates {
  status?: string;
  resolutionSummary?: string;
  internalNotes?: string;
}

/** As the customer may see it. */
const forCustomer = ({ internalNotes: _, ...grievance }: Grievance): Grievance => grievance;

/** Neither settled nor dismissed. */
export const isOpenGrievance = ({ status }: Grievance): boolean => status !== "RESOLVED" && status !== "DISMISSED";

export const getAllGrievances = (): readonly Grievance[] => memory.now.grievances;

export const getGrievancesForCustomer = (customerId: string): Grievance[] =>
  memory.now.grievances.filter((grievance) => grievance.customerId === customerId).map(forCustomer);

const find = (grievanceId: string) => memory.now.grievances.find((known) => known.grievanceId === grievanceId);

/**
 * An unknown id gives undefined, but another customer's grievance is refused. The record has to be
 * found first, since only it tells whose it is.
 */
export function getGrievanceById(grievanceId: string, actor: TrustActor): Grievance | undefined {
  const grievance = find(grievanceId);
  if (!grievance) return undefined;
  assertOwnRecord(actor, grievance.customerId, "Cannot access grievance of another customer");
  return isCustomerSide(actor) ? forCustomer(grievance) : grievance;
}

/** Whoever holds the office now; what was filed before keeps its own. */
function currentOfficer(): GrievanceOfficer {
  // Each contact field falls back on its own, and `||` makes an empty string count as not set.
  const set = LegalPolicyEngine.getEntityConfig();
  const usual = DEFAULT_LEGAL_ENTITY_CONFIG;
  return {
    name: set.grievanceContactName || usual.grievanceContactName,
    email: set.grievanceEmail || usual.grievanceEmail,
    phone: set.grievancePhone || usual.grievancePhone,
    designation: officerDesignation,
  };
}

/**
 * Worked out again only for a new version of the list, which relies on changes assigning a new
 * list instead of altering the old one.
 */
const referencesOf = textsOf((grievance: Grievance) => grievance.referenceNumber);

export function submitGrievance(
  customerId: string,
  name: string,
  email: string,
  input: NewGrievance,
  actor: TrustActor,
  phone?: string,
  businessId?: string,
): Grievance {
  const { category, linkedSupportTicketId } = input;
  // A text of blanks becomes empty here and then fails the check below, just like a missing one.
  const subject = input.subject?.trim();
  const description = input.description?.trim();
  assertGiven(
    category && subject && description,
    "Category, subject, and description are mandatory for statutory grievance",
  );
  assertOwnRecord(actor, customerId, "Cannot file statutory grievance for another customer");
  // One reading of the clock serves both times, so the deadline is exactly fifteen days on: filed
  // 2026-03-01T10:00Z, due 2026-03-16T10:00Z.
  const now = nowMs();
  const submittedAt = new Date(now).toISOString();
  const grievanceOfficer = currentOfficer();
  const grievance: Grievance = {
    grievanceId: newId("grv", 5),
    referenceNumber: drawReference("GRV", referencesOf(memory.now.grievances)),
    customerId,
    customerName: name,
    customerEmail: email,
    customerPhone: phone,
    businessId: shopOf(customerId, businessId),
    category,
    subject,
    description,
    linkedSupportTicketId,
    status: "SUBMITTED",
    submittedAt,
    acknowledgedAt: submittedAt,
    resolutionDeadline: new Date(now + 15 * dayMs).toISOString(),
    grievanceOfficer,
  };
  memory.now.grievances = prepend(grievance, memory.now.grievances);
  logChange(actor, {
    action: "GRIEVANCE_CREATED",
    targetType: "GRIEVANCE",
    targetId: grievance.grievanceId,
    details: `Statutory grievance ${grievance.referenceNumber} submitted by ${name} (${category})`,
    metadata: { category, officer: grievanceOfficer.name },
  });
  return grievance;
}

export function adminUpdateGrievance(grievanceId: string, updates: GrievanceUpdates, actor: TrustActor): Grievance {
  assertStaff(actor, "Only Grievance Redressal Officer or Admin can update grievance status");
  const grievance = find(grievanceId);
  assertGiven(grievance, "Grievance not found");
  const status = GRIEVANCE_STATUSES.find((known) => known === updates.status);
  // A missing or empty status means "leave it"; only an unknown one is refused. This stands before
  // any change, so a refused update leaves the record as it was.
  assertGiven(status || !updates.status, `Status must be one of ${GRIEVANCE_STATUSES.join(", ")}`);
  const now = new Date(nowMs()).toISOString();
  // The edits go to a copy, because `grievance` must remain the very object in the list that
  // `replaced` is to exchange, and whoever holds the earlier version sees no change.
  const changed: Grievance = { ...grievance };
  if (status) changed.status = status;
  // The first acknowledgement stands. Grievances filed through `submitGrievance` already carry one
  // from the moment of filing, so this fills it only where it is absent.
  if (status === "ACKNOWLEDGED") changed.acknowledgedAt ??= now;
  if (status === "RESOLVED") changed.resolvedAt = now;
  // Compared with undefined, not tested for truth, so that an empty text can clear an earlier one.
  if (updates.resolutionSummary !== undefined) changed.resolutionSummary = updates.resolutionSummary;
  if (updates.internalNotes !== undefined) changed.internalNotes = updates.internalNotes;
  memory.now.grievances = replaced(memory.now.grievances, grievance, changed);
  logChange(actor, {
    action: "GRIEVANCE_UPDATED",
    targetType: "GRIEVANCE",
    targetId: grievanceId,
    details: `Statutory grievance ${grievance.referenceNumber} status changed to ${changed.status}`,
    metadata: { status: changed.status, updatedBy: actor.name },
  });
  return changed;
}
