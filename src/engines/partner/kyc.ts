/** The papers of an outlet. Only what they say is kept here; the files lie in the document store. */
import { nowIso, nowMs } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, replaced, without } from "../../shared/lists.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { logAs } from "./audit.ts";
import { allBusinesses, papers } from "./books.ts";
import { isOwnBusiness, mayChangePapers, notForStaff } from "./profiles.ts";
import type { PartnerActor, RestaurantDocument } from "./types.ts";

/**
 * Keeps the papers an outlet hands in and the verdicts on them. The papers of all businesses share
 * one list, so owners' reads go through getRestaurantDocuments, which picks out one outlet of one
 * business. An upload enters as PENDING and replaces the earlier paper of its kind; an
 * administrator then verifies or rejects it, both through judge. Deleting takes the record out
 * again. Verdicts and deletions are logged to the audit trail, uploads when an actor is given.
 */
export const KYC_DOCUMENT_TYPES = [
  {
    type: "FSSAI_LICENSE",
    label: "FSSAI Food Safety License / Registration",
    description: "Mandatory 14-digit central/state food business license.",
    required: true,
  },
  {
    type: "GST_CERTIFICATE",
    label: "GST Registration Certificate (Form REG-06)",
    description: "State tax registration certificate for formal invoicing.",
    required: true,
  },
  {
    type: "PAN_CARD",
    label: "Business / Proprietor PAN Card",
    description: "10-digit alphanumeric permanent account number.",
    required: true,
  },
  {
    type: "BANK_PROOF",
    label: "Bank Account Proof (Cancelled Cheque / Passbook)",
    description: "Clear image of bank proof showing account number and IFSC.",
    required: true,
  },
  {
    type: "IDENTITY_PROOF",
    label: "Authorized Signatory / Owner ID (Aadhaar / Passport)",
    description: "Government photo identification proof of registered owner.",
    required: true,
  },
  {
    type: "BUSINESS_REGISTRATION",
    label: "Shop & Establishment / Trade License",
    description: "Local municipal commercial trade or establishment certificate.",
    required: false,
  },
] as const;

export type DocumentResult = { success: true; document: RestaurantDocument } | Refusal;

/**
 * No actor at all counts as no administrator. The approval steps rest on this same test, so a role
 * added here gains those rights as well.
 */
export const isPlatformAdmin = (actor: PartnerActor | undefined): boolean =>
  actor?.role === "SUPER_ADMIN" || actor?.role === "ADMIN";

/**
 * Both ids have to match, so a restaurant's id together with another business's id finds nothing.
 */
export const getRestaurantDocuments = (restaurantId: string, businessId: string): RestaurantDocument[] =>
  papers
    .read(allBusinesses)
    .filter((document) => document.restaurantId === restaurantId && document.businessId === businessId);

/** A paper of a kind takes the place of the one before it, and is looked at anew. */
export function uploadRestaurantDocument(
  restaurantId: string,
  businessId: string,
  documentType: string,
  fileName: string,
  fileSizeBytes?: number,
  mimeType?: string,
  documentNumber?: string,
  fileUrl?: string,
  actor?: PartnerActor,
): DocumentResult {
  if (!fileName) return refused("FILE_MISSING", "Document file name is required");
  if (!documentType) return refused("TYPE_MISSING", "Document type is required");
  if (!isOwnBusiness({ businessId }, businessId, actor)) return notTheirs;
  if (!mayChangePapers(actor)) return notForStaff;

  const document: RestaurantDocument = {
    id: newId("doc"),
    restaurantId,
    businessId,
    documentType,
    documentNumber: documentNumber?.trim() ?? "",
    fileName,
    fileUrl: fileUrl || documentAddress(`${restaurantId}_${documentType.toLowerCase()}_${nowMs()}.pdf`),
    fileSizeBytes: fileSizeBytes || 500000,
    mimeType: mimeType || "application/pdf",
    uploadedAt: nowIso(),
    verificationStatus: "PENDING",
  };
  // Looked up within this outlet only, and by the exact type, so a new PAN_CARD leaves the
  // GST_CERTIFICATE and other outlets' papers alone.
  const before = getRestaurantDocuments(restaurantId, businessId).find((old) => old.documentType === documentType);
  const all = papers.read(allBusinesses);
  papers.advance(allBusinesses, before ? replaced(all, before, document) : append(all, [document]));
  // An entry in the trail needs someone who acted, so an upload without an actor is stored but not
  // logged.
  if (actor) logAs(actor, document, "DOCUMENT_UPLOADED", { documentType, fileName, documentNumber });
  return { success: true, document };
}

/**
 * Only puts the address together; nothing is fetched or stored by it.
 */
export const documentAddress = (fileName: string): string => `https://documents.tolvenu.example/docs/${fileName}`;

/**
 * One answer for a paper that does not exist and for one of another business, so the reply does
 * not tell which it was.
 */
const notTheirs = refused("NOT_FOUND", "Document not found or access denied");

export function verifyRestaurantDocument(documentId: string, actor: PartnerActor): DocumentResult {
  if (!isPlatformAdmin(actor)) {
    return refused("ADMINS_ONLY", "Only authorized platform administrators can verify KYC documents");
  }
  return judge(documentId, actor, { verificationStatus: "VERIFIED" }, "DOCUMENT_VERIFIED");
}

export function rejectRestaurantDocument(documentId: string, reason: string, actor: PartnerActor): DocumentResult {
  if (!isPlatformAdmin(actor)) {
    return refused("ADMINS_ONLY", "Only authorized platform administrators can reject KYC documents");
  }
  // Spaces alone do not count as a reason. The trimmed text goes into the document, the text as
  // typed into the trail.
  const rejectionReason = reason?.trim();
  if (!rejectionReason) return refused("REASON_MISSING", "Rejection reason is required");
  const verdict = { verificationStatus: "REJECTED", rejectionReason } as const;
  return judge(documentId, actor, verdict, "DOCUMENT_REJECTED", { rejectionReason: reason });
}

/**
 * Writes either verdict, found by document id across all businesses. It does not check the right
 * itself; both callers have done so. The present status is not asked for, so a verified paper can
 * still be rejected and the other way round.
 */
function judge(
  documentId: string,
  actor: PartnerActor,
  verdict: Pick<RestaurantDocument, "verificationStatus" | "rejectionReason">,
  action: string,
  metadata?: { rejectionReason: string },
): DocumentResult {
  const before = papers.read(allBusinesses).find(({ id }) => id === documentId);
  if (!before) return refused("NOT_FOUND", "Document not found");
  // Drops the reason of an earlier rejection, which would otherwise survive on a paper that is now
  // verified. A new rejection brings its own reason in the verdict.
  const { rejectionReason: _earlier, ...paper } = before;
  // verifiedAt and verifiedBy are set for a rejection too: they tell when and by whom the paper
  // was judged, not that it passed.
  const document: RestaurantDocument = { ...paper, ...verdict, verifiedAt: nowIso(), verifiedBy: actor.email };
  papers.advance(allBusinesses, replaced(papers.read(allBusinesses), before, document));
  logAs(actor, document, action, { documentId, documentType: document.documentType, ...metadata });
  return { success: true, document };
}

export function deleteRestaurantDocument(
  documentId: string,
  restaurantId: string,
  businessId: string,
  actor: PartnerActor,
): { success: true } | Refusal {
  // Searches only among this outlet's papers, so the id of another outlet's document ends in the
  // same refusal as an unknown one.
  const document = getRestaurantDocuments(restaurantId, businessId).find(({ id }) => id === documentId);
  if (!document || !isOwnBusiness(document, businessId, actor)) return notTheirs;
  if (!mayChangePapers(actor)) return notForStaff;
  // The rights have been checked by now. The whole list is read here, not the filtered one,
  // because what is written back holds the papers of all businesses.
  papers.advance(allBusinesses, without(papers.read(allBusinesses), document));
  const { documentType, fileName } = document;
  // Type and file name go into the entry because the record itself is gone and can no longer be
  // looked up by its id.
  logAs(actor, document, "DOCUMENT_DELETED", { documentType, fileName });
  return { success: true };
}
