/*
 * Lets the desk work through customers' privacy requests: take them up, reject them or complete
 * them. A button only records the chosen decision together with the request; nothing reaches the
 * engine until the review dialog is saved. One dialog serves all decisions, and turns into a
 * warning when completing means deleting the customer's data. The list, the detail and the buttons
 * are laid out by Desk from the functions handed to it.
 */
import { Button, Textarea } from "@mantine/core";
import { useState } from "react";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import {
  isDeletion,
  isOpenDataRequest,
  type PrivacyDataRequest,
  type TrustActor,
  CustomerTrustEngine as trust,
} from "../../../utils/customerTrust/index.ts";
import { Desk } from "../Desk.tsx";
import { asWords, badgeWord, toneOf } from "../states.ts";

interface RequestDeskProps {
  requests: readonly PrivacyDataRequest[];
  actor: TrustActor;
}

/**
 * Each value is passed to the engine as it stands and also picks the dialog's wording through
 * titles.
 */
type Decision = "UNDER_REVIEW" | "REJECTED" | "COMPLETED";

export function RequestDesk({ requests, actor }: RequestDeskProps) {
  const [openId, open] = useState<string>();
  // Holds the request as it was at the click along with the decision; undefined means that no
  // dialog is shown.
  const [review, setReview] = useState<{ request: PrivacyDataRequest; decision: Decision }>();
  return (
    <>
      <Desk<PrivacyDataRequest>
        label="Privacy requests"
        records={requests}
        idOf={({ requestId }) => requestId}
        isWaiting={isOpenDataRequest}
        textOf={({ requestId, subject, requestType, customerName, customerEmail }) =>
          [requestId, subject, requestType, customerName, customerEmail].join("\n")
        }
        row={(request) => ({
          name: request.subject || asWords(request.requestType),
          details: request.customerName,
          time: rowTime(request.createdAt),
          badge: <StateBadge tone={toneOf(request.status)}>{badgeWord(request.status)}</StateBadge>,
        })}
        detail={(request) => <Wish request={request} />}
        actions={(request) => {
          // Returns the handler for one button. It opens the request too, so the dialog stands
          // over the detail it is about.
          const decide = (decision: Decision) => () => {
            open(request.requestId);
            setReview({ request, decision });
          };
          // A request that no longer waits gets no buttons, so a finished decision cannot be
          // changed from this desk. Among the open ones, taking up is offered only from REQUESTED,
          // while rejecting and completing are possible at once.
          if (!isOpenDataRequest(request)) return null;
          return (
            <>
              <Button variant="default" onClick={decide("REJECTED")}>
                Reject
              </Button>
              {request.status === "REQUESTED" && (
                <Button variant="default" onClick={decide("UNDER_REVIEW")}>
                  Take up
                </Button>
              )}
              <Button onClick={decide("COMPLETED")}>{isDeletion(request) ? "Delete and answer" : "Complete"}</Button>
            </>
          );
        }}
        empty="No customer has asked about their data."
        openId={openId}
        onOpen={open}
      />
      {review && <ReviewForm {...review} actor={actor} onClose={() => setReview(undefined)} />}
    </>
  );
}

/**
 * A request without a subject is titled by its type in words. Empty answers and notes show a dash,
 * and the line on what was taken away appears only once the record carries anonymizedFields.
 */
const Wish = ({ request }: { request: PrivacyDataRequest }) => (
  <>
    <PageTitle
      section
      title={request.subject || asWords(request.requestType)}
      badge={<StateBadge tone={toneOf(request.status)}>{badgeWord(request.status)}</StateBadge>}
      line={request.requestId}
    />
    <p>{request.description}</p>
    <Details
      items={[
        ["Wants", asWords(request.requestType)],
        ["Customer", request.customerName],
        ["E-mail", request.customerEmail],
        ["Reviewed by", request.reviewedBy ?? "–"],
        ["Answer", request.customerResponse || "–"],
        ["Internal notes", request.internalNotes || "–"],
      ]}
    />
    {request.anonymizedFields && (
      <p>
        Taken away: {request.anonymizedFields.join(", ")}. The shop's customer list keeps the person beside bills and
        khata.
      </p>
    )}
  </>
);

interface ReviewFormProps {
  request: PrivacyDataRequest;
  decision: Decision;
  actor: TrustActor;
  onClose(): void;
}

/**
 * Typed as a Record over Decision, so a new decision without a title does not compile.
 */
const titles: Record<Decision, string> = {
  UNDER_REVIEW: "Take up request",
  REJECTED: "Reject request",
  COMPLETED: "Complete request",
};

function ReviewForm({ request, decision, actor, onClose }: ReviewFormProps) {
  // Starts from the texts already on the record, so an answer written when taking the request up
  // is there again when completing it. Both texts are sent on each save, so a field that was
  // cleared is sent as an empty string.
  const form = useForm({ answer: request.customerResponse ?? "", notes: request.internalNotes ?? "" });
  // Both halves matter: rejecting or taking up a deletion request deletes nothing and keeps the
  // ordinary wording. This flag changes only the dialog; the engine gets the same call with the
  // decision COMPLETED.
  const deletes = decision === "COMPLETED" && isDeletion(request);
  return (
    <FormDialog
      title={deletes ? `Delete the data of ${request.customerName}?` : titles[decision]}
      subtitle={
        deletes
          ? "Addresses, message choices and the contacts on tickets go for good. Bills, consents and grievances stay, and so does the person in the shop's customer list, beside bills and khata."
          : request.customerName
      }
      form={form}
      danger={deletes}
      saveLabel={deletes ? "Delete data" : titles[decision]}
      onSave={({ answer, notes }) =>
        void trust.adminReviewDataRequest(request.requestId, decision, answer.trim(), notes.trim(), actor)
      }
      onClose={onClose}
    >
      <Textarea label="Answer to the customer" data-autofocus rows={3} {...form.field("answer")} />
      <Textarea label="Internal notes" rows={2} {...form.field("notes")} />
    </FormDialog>
  );
}
