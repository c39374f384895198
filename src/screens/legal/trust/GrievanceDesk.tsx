/*
 * Lets the desk read grievances, take them up, and resolve or dismiss them with a written finding.
 * Desk lays out the list, the detail and the buttons, while the open id and the pending form are
 * kept here. Investigating is a single click that goes straight to the engine; the notes, a
 * dismissal and a resolution pass through a dialog first. Every change ends in the same engine
 * update, and the new state comes back through the grievances prop.
 */
import { Button, Textarea } from "@mantine/core";
import { useState } from "react";
import { nowMs } from "../../../shared/clock.ts";
import { dmy } from "../../../shared/days.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { Trouble } from "../../../ui/kit/layers/Console.tsx";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import {
  type Grievance,
  isOpenGrievance,
  type TrustActor,
  CustomerTrustEngine as trust,
} from "../../../utils/customerTrust/index.ts";
import { Desk } from "../Desk.tsx";
import { asWords, badgeWord, toneOf } from "../states.ts";
import { useSteps } from "../useSteps.ts";

interface GrievanceDeskProps {
  grievances: readonly Grievance[];
  actor: TrustActor;
}

/**
 * INVESTIGATING is set directly by its button; the other two are set through the form, because
 * they need a finding.
 */
type Step = "INVESTIGATING" | "DISMISSED" | "RESOLVED";

export function GrievanceDesk({ grievances, actor }: GrievanceDeskProps) {
  // Set by clicks in the list and by the buttons alike, so both agree on which record is open.
  const [openId, open] = useState<string>();
  // Undefined means no dialog. An object without a status means a dialog for the notes alone. The
  // grievance is the record as it was at the click, and the form takes its starting texts from it.
  const [finding, setFinding] = useState<{ grievance: Grievance; status: Step | undefined }>();
  const step = useSteps();
  return (
    <>
      <Desk<Grievance>
        label="Grievances"
        records={grievances}
        idOf={({ grievanceId }) => grievanceId}
        isWaiting={isOpenGrievance}
        textOf={({ referenceNumber, subject, category, customerName, customerEmail }) =>
          [referenceNumber, subject, category, customerName, customerEmail].join("\n")
        }
        row={(grievance) => ({
          name: grievance.subject,
          details: grievance.customerName,
          time: grievance.resolutionDeadline
            ? `until ${dmy(grievance.resolutionDeadline)}`
            : rowTime(grievance.submittedAt),
          badge: <StateBadge tone={toneOf(grievance.status)}>{badgeWord(grievance.status)}</StateBadge>,
        })}
        detail={(grievance) => <Complaint grievance={grievance} />}
        actions={(grievance) => {
          // Builds a click handler and runs nothing yet. The handler also opens the record, so the
          // detail behind the dialog belongs to the grievance being decided.
          const show = (status?: Step) => () => {
            open(grievance.grievanceId);
            setFinding({ grievance, status });
          };
          // No success text is passed, so only a refusal makes a toast; the changed badge shows
          // the rest.
          const investigate = () =>
            step(() => trust.adminUpdateGrievance(grievance.grievanceId, { status: "INVESTIGATING" }, actor));
          // Moves the emphasis to the next sensible step: first Investigate is the filled button,
          // and once the grievance is taken up that button goes and Resolve is filled instead.
          const isTakenUp = grievance.status === "INVESTIGATING";
          return (
            <>
              <Button variant="subtle" color="gray" onClick={show()}>
                Notes
              </Button>
              {isOpenGrievance(grievance) && (
                <>
                  <Button variant="default" onClick={show("DISMISSED")}>
                    Dismiss
                  </Button>
                  <Button variant={isTakenUp ? "filled" : "default"} onClick={show("RESOLVED")}>
                    Resolve
                  </Button>
                  {!isTakenUp && <Button onClick={investigate}>Investigate</Button>}
                </>
              )}
            </>
          );
        }}
        empty="No grievance has been filed."
        openId={openId}
        onOpen={open}
      />
      {finding && <FindingForm {...finding} actor={actor} onClose={() => setFinding(undefined)} />}
    </>
  );
}

function Complaint({ grievance }: { grievance: Grievance }) {
  const { resolutionDeadline: deadline, grievanceOfficer: officer, linkedSupportTicketId } = grievance;
  // Looked up so that staff read the ticket number. If the linked ticket is not found its raw id
  // is shown, and without a link a dash.
  const ticket = trust.getAllSupportTickets().find(({ ticketId }) => ticketId === linkedSupportTicketId);
  // A decided grievance is not called late, however old its deadline. A missing deadline is not
  // late either, and one that cannot be parsed gives NaN, which compares as false.
  const isLate = isOpenGrievance(grievance) && !!deadline && Date.parse(deadline) < nowMs();
  return (
    <>
      <PageTitle
        section
        title={grievance.subject}
        badge={<StateBadge tone={toneOf(grievance.status)}>{badgeWord(grievance.status)}</StateBadge>}
        line={`${grievance.referenceNumber} · ${asWords(grievance.category)}`}
      />
      {isLate && <Trouble>The 15 days ended on {dmy(deadline)}.</Trouble>}
      <p>{grievance.description}</p>
      <Details
        items={[
          ["Customer", grievance.customerName],
          ["Reach them at", grievance.customerPhone || grievance.customerEmail],
          ["Filed", rowTime(grievance.submittedAt)],
          ["Decide until", deadline ? dmy(deadline) : "–"],
          ["Officer", officer.name],
          ["Ticket", ticket?.ticketNumber ?? linkedSupportTicketId ?? "–"],
          ["Finding", grievance.resolutionSummary || "–"],
          ["Internal notes", grievance.internalNotes || "–"],
        ]}
      />
    </>
  );
}

interface FindingFormProps {
  grievance: Grievance;
  /** None: only the notes are written. */
  status: Step | undefined;
  actor: TrustActor;
  onClose(): void;
}

function FindingForm({ grievance, status, actor, onClose }: FindingFormProps) {
  // The finding is required only when a status is being set: "  " with RESOLVED gives the message,
  // while the same text in the notes dialog gives false, meaning no complaint. Both fields start
  // from what the record already holds, so earlier notes are extended and not lost.
  const form = useForm(
    { resolutionSummary: grievance.resolutionSummary ?? "", internalNotes: grievance.internalNotes ?? "" },
    ({ resolutionSummary }) => ({
      resolutionSummary: !!status && !resolutionSummary.trim() && "The customer is owed a reason.",
    }),
  );
  // Also serves as the label of the save button when a status is being set.
  const title = status === "RESOLVED" ? "Resolve grievance" : status === "DISMISSED" ? "Dismiss grievance" : "Notes";
  return (
    <FormDialog
      title={title}
      subtitle={grievance.referenceNumber}
      form={form}
      saveLabel={status ? title : "Save notes"}
      onSave={(written) => {
        // A decision sends finding, notes and status in one update, so the status does not change
        // without its reason. Saving notes leaves the finding out altogether, so it cannot
        // overwrite the one on the record.
        const updates = status ? { ...written, status } : { internalNotes: written.internalNotes };
        trust.adminUpdateGrievance(grievance.grievanceId, updates, actor);
      }}
      onClose={onClose}
    >
      {status && (
        <Textarea
          label="Finding (the customer reads it)"
          data-autofocus
          rows={4}
          {...form.field("resolutionSummary")}
        />
      )}
      <Textarea label="Internal notes" rows={3} {...form.field("internalNotes")} />
    </FormDialog>
  );
}
