/*
 * Leads a deletion request from its arrival to its end: somebody approves or rejects it, and an
 * approved one is then processed in a separate step. The desk lists the requests and offers the
 * steps that fit each status. A step only notes which request it concerns, and the review form or
 * the confirmation then calls the deletion engine. The changed requests come back through the
 * `requests` prop, as nothing is altered here.
 */
import { Button, Textarea } from "@mantine/core";
import { useState } from "react";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { DataDeletionEngine, type DeletionRequest, type TrustActor } from "../../../utils/customerTrust/index.ts";
import { Desk } from "../Desk.tsx";
import { badgeWord, toneOf } from "../states.ts";
import { useSteps } from "../useSteps.ts";

/**
 * Also used by the parent for its header and tab label. APPROVED is left out because the decision
 * has been made and only the carrying out remains.
 */
export const needsDecision = ({ status }: DeletionRequest): boolean =>
  status === "REQUESTED" || status === "UNDER_REVIEW";

interface DeletionsTabProps {
  requests: readonly DeletionRequest[];
  actor: TrustActor;
}

type Decision = "APPROVE" | "REJECT";

export function DeletionsTab({ requests, actor }: DeletionsTabProps) {
  const [openId, open] = useState<string>();
  // Request and decision are kept together, so the form cannot open with one and without the
  // other.
  const [review, setReview] = useState<{ request: DeletionRequest; decision: Decision }>();
  // The request that the confirmation asks about. Nothing has been deleted while this is set; that
  // happens on confirming.
  const [processed, setProcessed] = useState<DeletionRequest>();
  const step = useSteps();
  return (
    <>
      <Desk<DeletionRequest>
        label="Deletion requests"
        records={requests}
        idOf={({ requestId }) => requestId}
        isWaiting={(request) => needsDecision(request) || request.status === "APPROVED"}
        textOf={({ requestId, customerEmail, customerPhone, reason }) =>
          `${requestId}\n${customerEmail}\n${customerPhone}\n${reason}`
        }
        row={({ customerEmail, reason, requestedAt, status }) => ({
          name: customerEmail,
          details: reason,
          time: rowTime(requestedAt),
          badge: <StateBadge tone={toneOf(status)}>{badgeWord(status)}</StateBadge>,
        })}
        detail={(request) => <Wish request={request} />}
        actions={(request) => {
          // Called while drawing, it returns the click handler for one decision. It also marks the
          // request as the open one: on a wide screen the desk may show it merely as the first in
          // the list, and without an id it would jump to another record as soon as the decision
          // moves this one.
          const decide = (decision: Decision) => () => {
            open(request.requestId);
            setReview({ request, decision });
          };
          const { status } = request;
          if (status === "COMPLETED") return null;
          // The status decides the buttons. REQUESTED and UNDER_REVIEW offer Reject and Approve,
          // APPROVED offers Reject and Process, and REJECTED offers only a plain Approve, so a
          // refusal can be turned round. COMPLETED has left above with none, since it cannot be
          // taken back.
          return (
            <>
              {status !== "REJECTED" && (
                <Button variant="default" onClick={decide("REJECT")}>
                  Reject
                </Button>
              )}
              {status !== "APPROVED" && (
                <Button variant={status === "REJECTED" ? "default" : "filled"} onClick={decide("APPROVE")}>
                  Approve
                </Button>
              )}
              {status === "APPROVED" && <Button onClick={() => setProcessed(request)}>Process</Button>}
            </>
          );
        }}
        empty="Nobody has asked to be forgotten."
        openId={openId}
        onOpen={open}
      />
      {review && <ReviewForm {...review} actor={actor} onClose={() => setReview(undefined)} />}
      {processed && (
        <Confirm
          danger
          title={`Delete the data of ${processed.customerEmail}?`}
          message="Execute PII anonymization? Financial invoices and tax ledgers will be strictly preserved, and the shop's customer list keeps the person beside them, without offers."
          confirmLabel="Delete data"
          onConfirm={() => {
            // The first function does the work, the second makes the message from its result: with
            // financialRecordsPreserved at 12 it says "Preserved 12 financial records". Only the
            // id is handed over, not the request as it was when the question opened.
            step(
              () => DataDeletionEngine.processDataDeletion(processed.requestId, actor),
              ({ anonymizedSummary }) =>
                `Deletion processed. Preserved ${anonymizedSummary.financialRecordsPreserved} financial records. PII anonymized.`,
            );
            setProcessed(undefined);
          }}
          onCancel={() => setProcessed(undefined)}
        />
      )}
    </>
  );
}

/**
 * Shows one request in full. The two closing paragraphs depend on whether their data exists, not
 * on the status. The dashes stand in for null and undefined only, so an empty phone number shows
 * as blank.
 */
function Wish({ request }: { request: DeletionRequest }) {
  const { retainedRecordsSummary: kept } = request;
  return (
    <>
      <PageTitle
        section
        title={request.customerEmail}
        badge={<StateBadge tone={toneOf(request.status)}>{badgeWord(request.status)}</StateBadge>}
        line={request.requestId}
      />
      <p>{request.reason}</p>
      <Details
        items={[
          ["Asked", rowTime(request.requestedAt)],
          ["Customer", request.userId ?? "–"],
          ["Phone", request.customerPhone ?? "–"],
          ["Shop", request.businessId ?? "–"],
          ["Reviewed by", request.reviewedBy ?? "–"],
          ["Notes", request.decisionNotes ?? "–"],
        ]}
      />
      {request.anonymizedFields && (
        <p>
          Taken away {rowTime(request.completedAt ?? "")}: {request.anonymizedFields.join(", ")}. The shop's customer
          list keeps the person beside bills and khata.
        </p>
      )}
      {kept && (
        <p>
          Stays for {kept.legalRetentionYears} years by law: {kept.financialInvoicesCount} invoices,{" "}
          {kept.taxAuditRecordsCount} tax records, {kept.ledgerEntriesCount} ledger entries.
        </p>
      )}
    </>
  );
}

interface ReviewFormProps {
  request: DeletionRequest;
  decision: Decision;
  actor: TrustActor;
  onClose(): void;
}

/**
 * One form for both decisions; `decision` changes the wording and is passed to the engine as it
 * is. The notes are optional, so useForm gets no check.
 */
function ReviewForm({ request, decision, actor, onClose }: ReviewFormProps) {
  const form = useForm({ notes: "" });
  return (
    <FormDialog
      title={decision === "APPROVE" ? "Approve deletion" : "Reject deletion"}
      subtitle={request.customerEmail}
      form={form}
      saveLabel={decision === "APPROVE" ? "Approve" : "Reject"}
      onSave={({ notes }) => {
        // Notes of blanks only become the standard sentence, the same one the placeholder shows; "
        // Identity checked " is stored as "Identity checked".
        const written = notes.trim() || "Reviewed by compliance admin";
        // Not wrapped in `step` as the processing is: a throw goes up to the dialog that called
        // onSave.
        DataDeletionEngine.reviewDeletionRequest(request.requestId, decision, written, actor);
      }}
      onClose={onClose}
    >
      <Textarea
        label={`Enter review notes for ${decision}:`}
        placeholder="Reviewed by compliance admin"
        data-autofocus
        rows={3}
        {...form.field("notes")}
      />
    </FormDialog>
  );
}
