/**
 * A customer's wish to be forgotten: filed with a reason, reviewed by an administrator, then carried out. Bills and ledgers
 * stay for eight years; what other engines keep about the person they take away themselves, when they are told.
 */
import { nowIso } from "../../shared/clock.ts";
import { trimmed } from "../../shared/given.ts";
import { newId } from "../../shared/ids.ts";
import { append, replaced } from "../../shared/lists.ts";
import { memoryOf } from "../memory.ts";
import { LegalAuditLogger, logChange } from "./auditLog.ts";
import { latestFirst } from "./latestFirst.ts";
import { isAdministrator, refuse, type TrustActor } from "./rights.ts";
import { sampleShopId } from "./sampleCustomer.ts";

/**
 * A new request starts as REQUESTED, and a review moves it to APPROVED or REJECTED. Only COMPLETED
 * is final: a rejected request can still be approved by a later review, and an approved one
 * rejected. processDataDeletion demands APPROVED, while closeDeletion may complete a request from
 * any earlier state.
 */
export type DeletionStatus = "REQUESTED" | "UNDER_REVIEW" | "APPROVED" | "REJECTED" | "PROCESSING" | "COMPLETED";

/** What the law makes a shop keep after a deletion. */
export interface RetainedRecords {
  financialInvoicesCount: number;
  taxAuditRecordsCount: number;
  ledgerEntriesCount: number;
  legalRetentionYears: number;
}

export interface DeletionRequest {
  requestId: string;
  userId?: string | undefined;
  customerEmail: string;
  customerPhone?: string | undefined;
  businessId?: string | undefined;
  tenantId?: string | undefined;
  reason: string;
  status: DeletionStatus;
  requestedAt: string;
  /**
   * The three review fields are written together by decide. They stay unset when closeDeletion
   * completes a request that nobody has reviewed here.
   */
  reviewedAt?: string;
  reviewedBy?: string;
  decisionNotes?: string;
  retainedRecordsSummary?: RetainedRecords;
  anonymizedFields?: readonly string[];
  completedAt?: string;
}

export type NewDeletionRequest = Pick<
  DeletionRequest,
  "userId" | "customerEmail" | "customerPhone" | "businessId" | "tenantId" | "reason"
>;

/** Whom a deletion is about: known by id, or only by the address that the request names. */
export interface Person {
  customerId?: string | undefined;
  email: string;
  phone?: string | undefined;
  /** The shop that the request names. */
  businessId?: string | undefined;
}

/** Set by the engines that know: this one is loaded before them. */
export const deletionNeeds = {
  /** Whether a court or an audit forbids deleting this person's records in this shop; without one, in any shop. */
  isOnLegalHold: (_shopId: string | undefined, _personId: string): boolean => false,
  /** Takes away what is kept about the person elsewhere. */
  erase: (_person: Person): void => undefined,
  /** Closes the privacy request by which the customer asked: one wish waits on no second desk. */
  close: (_deletion: DeletionRequest, _actor: TrustActor): void => undefined,
};

/**
 * The completed request, the returned summary and the log entry all take their names from this one
 * list, so the three agree.
 */
const anonymizedFields = ["fullName", "phoneNumber", "deliveryAddress", "userProfilePic", "marketingPreferences"];
const keptInvoices = 3;

/**
 * Each write assigns a whole new list to memory.now.requests, so read that property afresh and do
 * not hold on to a list across a change.
 */
const memory = memoryOf(() => ({
  requests: [
    {
      requestId: "req_del_demo_01",
      userId: "usr_cust_past_882",
      customerEmail: "former.customer@customer.example",
      customerPhone: "+91 98XXXXXXXX",
      businessId: sampleShopId,
      reason: "No longer using the service; requesting account removal.",
      status: "UNDER_REVIEW",
      requestedAt: "2026-08-20T10:30:00Z",
      retainedRecordsSummary: {
        financialInvoicesCount: 4,
        taxAuditRecordsCount: 4,
        ledgerEntriesCount: 8,
        legalRetentionYears: 8,
      },
    },
  ] as readonly DeletionRequest[],
}));

export const DataDeletionEngine = {
  submitDeletionRequest,
  reviewDeletionRequest,
  processDataDeletion,
  getAllRequests,
  // Hands out the stored object itself and gives undefined for an unknown id. Callers that cannot
  // go on without a request use known, which refuses instead.
  getRequestById: (requestId: string): DeletionRequest | undefined =>
    memory.now.requests.find((request) => request.requestId === requestId),
  getRequestsByStatus,
  getRequests,
  keepState: memory.keepState,
};

/** Newest first. */
function getAllRequests(): DeletionRequest[] {
  return latestFirst(memory.now.requests, ({ requestedAt }) => requestedAt);
}

/**
 * Compares the status exactly and keeps the order of filing, unlike getAllRequests. A word that is
 * no status gives an empty list, not an error.
 */
function getRequestsByStatus(status: string): DeletionRequest[] {
  return memory.now.requests.filter((request) => request.status === status);
}

/** "PENDING" stands for all that wait for a review. */
function getRequests({ status }: { status?: string } = {}): DeletionRequest[] {
  // An empty status counts as no filter, just like a missing one.
  if (!status) return getAllRequests();
  if (status !== "PENDING") return getRequestsByStatus(status);
  return memory.now.requests.filter((request) => ["REQUESTED", "UNDER_REVIEW"].includes(request.status));
}

/**
 * Both checks come before the first write, so a refused submission leaves neither a request nor a
 * log entry.
 */
function submitDeletionRequest(given: NewDeletionRequest): DeletionRequest {
  // The optional chaining lets a missing address end in the same refusal as a malformed one,
  // instead of a TypeError.
  if (!given.customerEmail?.includes("@")) {
    refuse("INVALID_EMAIL", "A valid customer email is required to submit a deletion request.");
  }
  // Trimmed before it is measured, so that blanks do not count: " ok  " has five characters but
  // only two remain, and it is refused.
  const reason = given.reason?.trim() ?? "";
  if (reason.length < 5) refuse("INVALID_REASON", "Please provide a clear reason for your deletion request.");
  const request: DeletionRequest = {
    requestId: newId("delreq", 4),
    userId: given.userId,
    customerEmail: given.customerEmail.trim(),
    customerPhone: trimmed(given.customerPhone),
    businessId: given.businessId,
    tenantId: given.tenantId,
    reason,
    status: "REQUESTED",
    requestedAt: nowIso(),
  };
  memory.now.requests = append(memory.now.requests, [request]);
  LegalAuditLogger.log({
    actorId: given.userId ?? "",
    actorName: given.customerEmail,
    actorRole: "CUSTOMER",
    action: "DELETION_REQUESTED",
    targetType: "DELETION_REQUEST",
    targetId: request.requestId,
    businessId: given.businessId,
    tenantId: given.tenantId,
    details: `Submitted account deletion request for ${request.customerEmail}.`,
  });
  return request;
}

function known(requestId: string): DeletionRequest {
  return (
    DataDeletionEngine.getRequestById(requestId) ??
    refuse("DELETION_REQUEST_NOT_FOUND", `Request ${requestId} does not exist.`)
  );
}

/**
 * Fields that are not named in the changes survive: a completed request still carries the
 * reviewer, time and notes of its approval.
 */
function change(old: DeletionRequest, changes: Partial<DeletionRequest>): DeletionRequest {
  const changed = { ...old, ...changes };
  memory.now.requests = replaced(memory.now.requests, old, changed);
  return changed;
}

function reviewDeletionRequest(
  requestId: string,
  decision: "APPROVE" | "REJECT",
  notes: string,
  reviewer: TrustActor,
): DeletionRequest {
  // Rights are checked before the lookup, so a caller without them gets the same refusal whether
  // or not the id exists.
  if (!isAdministrator(reviewer)) {
    refuse("UNAUTHORIZED", "Only compliance administrators can review data deletion requests.");
  }
  const request = known(requestId);
  // Any other word would be somebody's mistake, and a mistake must not delete.
  if (decision !== "APPROVE" && decision !== "REJECT") refuse("INVALID_DECISION", "Choose APPROVE or REJECT.");
  if (request.status === "COMPLETED") {
    refuse("DELETION_ALREADY_COMPLETED", "This deletion has been carried out and can no longer be reviewed.");
  }
  const reviewed = decide(request, decision, notes, reviewer);
  // Only a rejection ends the matter here. An approved request still has to be carried out, and
  // processDataDeletion makes this call after that. The hook gets the changed request, so it sees
  // the new status.
  if (reviewed.status === "REJECTED") deletionNeeds.close(reviewed, reviewer);
  return reviewed;
}

/**
 * Records a decision without checking rights or status; reviewDeletionRequest and closeDeletion do
 * their own checks first. It does not call the close hook either, so a rejection that comes from
 * the privacy desk is not sent back there.
 */
function decide(
  request: DeletionRequest,
  decision: "APPROVE" | "REJECT",
  notes: string,
  reviewer: TrustActor,
): DeletionRequest {
  const { requestId } = request;
  const isRejected = decision === "REJECT";
  const reviewed = change(request, {
    status: isRejected ? "REJECTED" : "APPROVED",
    reviewedAt: nowIso(),
    reviewedBy: reviewer.id,
    decisionNotes: notes,
  });
  logChange(reviewer, {
    action: isRejected ? "DELETION_REJECTED" : "DELETION_APPROVED",
    targetType: "DELETION_REQUEST",
    targetId: requestId,
    businessId: request.businessId,
    details: isRejected
      ? `Rejected deletion request ${requestId}. Reason: ${notes}`
      : `Approved deletion request ${requestId} for processing.`,
  });
  return reviewed;
}

/** Refuses while somebody has to be able to look at the records. */
export function assertNoLegalHold(shopId: string | undefined, personId: string | undefined): void {
  // The hook is read from deletionNeeds at each call, so a function that is set later takes effect
  // at once.
  if (personId && deletionNeeds.isOnLegalHold(shopId, personId)) {
    refuse("LEGAL_HOLD_ACTIVE", "A legal hold protects these records. Release it before deleting them.");
  }
}

/**
 * The order matters: status, legal hold, erasure, completion, closing. Until erase has returned
 * nothing is written here, so a refusal or an error up to that point leaves the request APPROVED
 * and it can be tried again.
 */
function processDataDeletion(requestId: string, actor: TrustActor) {
  const request = known(requestId);
  // This also stops a second run, since the first one leaves the request COMPLETED.
  if (request.status !== "APPROVED") {
    const sentence = "Deletion request must be in APPROVED state before execution.";
    refuse("CANNOT_PROCESS_UNAPPROVED_REQUEST", sentence);
  }
  // The tenant goes before the business. When the request names neither, the shop is undefined and
  // a hold in any shop counts.
  assertNoLegalHold(request.tenantId || request.businessId, request.userId);
  const { userId: customerId, customerEmail: email, customerPhone: phone, businessId } = request;
  deletionNeeds.erase({ customerId, email, phone, businessId });
  const completed = complete(request, actor);
  // Comes after COMPLETED has been stored, so that a hook which leads back to closeDeletion finds
  // a finished request and changes nothing.
  deletionNeeds.close(completed, actor);
  const anonymizedSummary = {
    originalEmailMasked: masked(request.customerEmail),
    anonymizedFields,
    financialRecordsPreserved: keptInvoices,
  };
  return { success: true, request: completed, anonymizedSummary };
}

/**
 * Stores and logs the end of a deletion, but neither erases nor checks anything.
 * processDataDeletion calls erase before it; closeDeletion relies on the other desk having done
 * the work. A summary that the request already had is replaced.
 */
function complete(request: DeletionRequest, actor: TrustActor): DeletionRequest {
  const { requestId } = request;
  const completed = change(request, {
    status: "COMPLETED",
    completedAt: nowIso(),
    anonymizedFields,
    retainedRecordsSummary: {
      financialInvoicesCount: keptInvoices,
      taxAuditRecordsCount: keptInvoices,
      ledgerEntriesCount: 2 * keptInvoices,
      legalRetentionYears: 8,
    },
  });
  logChange(actor, {
    action: "DELETION_COMPLETED",
    targetType: "DELETION_REQUEST",
    targetId: requestId,
    businessId: request.businessId,
    details: `Completed data deletion for user ${request.userId}. Financial records preserved: ${keptInvoices} invoices. PII fields anonymized: ${anonymizedFields.join(", ")}.`,
  });
  return completed;
}

/** Closes what the desk for privacy requests has carried out or rejected; a finished deletion stays finished. */
export function closeDeletion(
  requestId: string | undefined,
  status: "COMPLETED" | "REJECTED",
  notes: string,
  actor: TrustActor,
): void {
  // A missing or unknown id is passed over in silence, because a privacy request need not have a
  // deletion beside it.
  const request = requestId && DataDeletionEngine.getRequestById(requestId);
  if (!request || request.status === "COMPLETED") return;
  // Neither branch calls deletionNeeds.close: the caller is the desk that this hook would tell.
  if (status === "COMPLETED") complete(request, actor);
  else decide(request, "REJECT", notes, actor);
}

/** "as***@example.in" */
function masked(email: string): string {
  const [name = "", host] = email.split("@");
  return `${name.slice(0, 2)}***@${host || "customer.example"}`;
}
