/** What customers ask about their data: a copy, a correction, or to be forgotten; and what staff answers them. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { prepend, replaced } from "../../shared/lists.ts";
import { logChange } from "../legal/auditLog.ts";
import { closeDeletion, DataDeletionEngine, type DeletionRequest } from "../legal/deletions.ts";
import { assertGiven, assertOwnRecord, assertStaff, isCustomerSide, refuse, type TrustActor } from "../legal/rights.ts";
import { eraseCustomer } from "./erase.ts";
import { memory } from "./records.ts";
import { DATA_REQUEST_DECISIONS, DATA_REQUEST_TYPES, type PrivacyDataRequest } from "./types.ts";

/**
 * What the customer may fill in; id, status, times and the link to a deletion are set by
 * submitDataRequest.
 */
export type NewDataRequest = Pick<PrivacyDataRequest, "requestType" | "subject" | "description" | "businessId">;

/**
 * Decides in three places: whether a deletion is filed, whether completing a request erases
 * records, and whether the answer lists anonymized fields. A new kind of deletion has to be added
 * here to get all three.
 */
export const isDeletion = ({ requestType }: Pick<PrivacyDataRequest, "requestType">): boolean =>
  requestType === "ACCOUNT_DELETION" || requestType === "PERSONAL_DATA_DELETION";

/** As the customer may see it. */
const forCustomer = ({ internalNotes: _, ...request }: PrivacyDataRequest): PrivacyDataRequest => request;

/**
 * With the internal notes, unlike the two readers below that serve customers.
 */
export const getAllDataRequests = (): readonly PrivacyDataRequest[] => memory.now.dataRequests;

export const getDataRequests = (customerId: string): PrivacyDataRequest[] =>
  memory.now.dataRequests.filter((request) => request.customerId === customerId).map(forCustomer);

export function getDataRequestById(
  customerId: string,
  requestId: string,
  role: string,
): PrivacyDataRequest | undefined {
  const request = memory.now.dataRequests.find((known) => known.requestId === requestId);
  // An unknown id gives undefined to everybody. Staff gets the stored request with its notes,
  // without any comparison of customers.
  if (!request || !isCustomerSide({ role })) return request;
  if (request.customerId !== customerId) {
    refuse("UNAUTHORIZED_IDOR", "Cannot view privacy request of another customer");
  }
  return forCustomer(request);
}

/**
 * Checks everything, files the deletion if one is wanted, and only then stores the request, so a
 * failure on the way leaves no request behind.
 */
export function submitDataRequest(
  customerId: string,
  email: string,
  name: string,
  input: NewDataRequest,
  actor: TrustActor,
): PrivacyDataRequest {
  assertGiven(customerId && email, "Customer identity and email are required");
  assertOwnRecord(actor, customerId, "Cannot submit privacy request for another customer");
  const { requestType, subject, description, businessId } = input;
  // Looks at the type and not at the length, so that trim below cannot fail on a missing subject
  // or description. Only the request type must also be non-empty.
  const isWhole = [requestType, subject, description].every((text) => typeof text === "string");
  assertGiven(isWhole && requestType, "Request type, subject, and description are mandatory for privacy requests");
  // "account_deletion" would be answered as done, and delete nothing.
  const isKnown = DATA_REQUEST_TYPES.some((known) => known === requestType);
  assertGiven(isKnown, `Request type must be one of ${DATA_REQUEST_TYPES.join(", ")}`);
  // First, since its refusal is the answer: nothing may be filed as a deletion that nobody could carry out.
  const deletion = isDeletion(input)
    ? DataDeletionEngine.submitDeletionRequest({
        userId: customerId,
        customerEmail: email,
        businessId,
        reason: description,
      })
    : undefined;
  const now = nowIso();
  // Carries the id of the deletion filed above, or undefined for a copy or a correction.
  // closeDataRequest finds the request by this link.
  const request: PrivacyDataRequest = {
    requestId: newId("pdr", 5),
    customerId,
    customerEmail: email,
    customerName: name,
    businessId,
    requestType,
    status: "REQUESTED",
    subject: subject.trim(),
    description: description.trim(),
    createdAt: now,
    updatedAt: now,
    retainedRecordsSummary: {
      financialInvoicesCount: 14,
      taxAuditRecordsCount: 28,
      ledgerEntriesCount: 14,
      legalRetentionYears: 8,
    },
    deletionRequestId: deletion?.requestId,
  };
  // Newest first, unlike the addresses.
  memory.now.dataRequests = prepend(request, memory.now.dataRequests);
  logChange(actor, {
    action: "DATA_REQUEST_CREATED",
    targetType: "DATA_REQUEST",
    targetId: request.requestId,
    details: `Privacy request submitted by ${customerId} (${requestType})`,
    metadata: { requestType },
  });
  return request;
}

/**
 * The order is check, erase, close the deletion, answer. If erasing is refused, as under a legal
 * hold, the error leaves here and the request keeps its old status instead of claiming to be done.
 */
export function adminReviewDataRequest(
  requestId: string,
  decision: string,
  customerResponse: string,
  internalNotes: string,
  actor: TrustActor,
): PrivacyDataRequest {
  assertStaff(actor, "Customers cannot review privacy requests");
  const request = memory.now.dataRequests.find((known) => known.requestId === requestId);
  assertGiven(request, "Privacy request not found");
  // Finds the decision in the list rather than trusting the text, which also narrows it to the
  // allowed values; "DONE" would give undefined and be refused in the next line.
  const status = DATA_REQUEST_DECISIONS.find((known) => known === decision);
  assertGiven(status, `Decision must be one of ${DATA_REQUEST_DECISIONS.join(", ")}`);
  // The stored request says customerEmail where eraseCustomer expects email, hence the renaming.
  // Its businessId goes along and decides in which shop offers are stopped.
  if (status === "COMPLETED" && isDeletion(request)) eraseCustomer({ ...request, email: request.customerEmail });
  // A request that is only under review is still undecided, so its deletion stays open. A final
  // decision closes both, or the same wish would still wait at the other desk.
  if (status !== "UNDER_REVIEW") closeDeletion(request.deletionRequestId, status, internalNotes, actor);
  return answer(request, status, { customerResponse, internalNotes }, actor);
}

/** Called when the deletion that was filed with a request has been carried out or rejected. */
export function closeDataRequest({ requestId, status, decisionNotes }: DeletionRequest, actor: TrustActor): void {
  // A deletion that was not filed through submitDataRequest has no request here, and then there is
  // nothing to close.
  const request = memory.now.dataRequests.find(({ deletionRequestId }) => deletionRequestId === requestId);
  if (!request || (status !== "COMPLETED" && status !== "REJECTED")) return;
  // Passes no customerResponse, so one that was given earlier stays on the request.
  answer(request, status, { internalNotes: decisionNotes }, actor);
}

/**
 * The common end of both ways to close a request, by review here or by the deletion's own desk. It
 * only records the outcome; erasing is done before it is called.
 */
function answer(
  request: PrivacyDataRequest,
  status: (typeof DATA_REQUEST_DECISIONS)[number],
  words: Pick<PrivacyDataRequest, "customerResponse" | "internalNotes">,
  actor: TrustActor,
): PrivacyDataRequest {
  const now = nowIso();
  const reviewedBy = `${actor.name} (${actor.role})`;
  // Later parts win, so the new words and status replace the old ones while the rest is kept. For
  // Nikhil of support, reviewedBy reads "Nikhil (SUPPORT_AGENT)".
  const reviewed = { ...request, ...words, status, reviewedBy, updatedAt: now };
  if (status === "COMPLETED") {
    // Takes the same instant as updatedAt, and is set for no other decision.
    reviewed.completedAt = now;
    if (isDeletion(request)) {
      reviewed.anonymizedFields = ["name", "mobile", "deliveryAddresses", "ipAddresses", "email"];
    }
  }
  memory.now.dataRequests = replaced(memory.now.dataRequests, request, reviewed);
  logChange(actor, {
    action: "ADMIN_PRIVACY_ACTION",
    targetType: "DATA_REQUEST",
    targetId: request.requestId,
    details: `Privacy request ${request.requestId} reviewed with status: ${status}`,
    metadata: { decision: status, reviewedBy: actor.name },
  });
  return reviewed;
}
