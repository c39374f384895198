/*
 * Shows who handles grievances, lists those the customer has filed with deadline and finding, and
 * takes new ones. The officer's card is read from the entity configuration, while the grievances
 * and tickets come from the parent. Filing goes through a dialog to the trust engine, which
 * returns the record with the reference number that the customer is then told.
 */
import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { Plus } from "lucide-react";
import { useState } from "react";
import { dmy } from "../../../shared/days.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { GrievanceOfficerCard } from "../../../ui/legal/GrievanceOfficerCard.tsx";
import {
  GRIEVANCE_CATEGORIES,
  type Grievance,
  LEGAL_RECORDS_UPDATED_EVENT,
  LegalPolicyEngine,
  type SupportTicket,
  CustomerTrustEngine as trust,
} from "../../../utils/customerTrust/index.ts";
import { asWords, badgeWord, choicesOf, toneOf } from "../states.ts";
import styles from "./CustomerPrivacyCenter.module.css";
import { actor, customer } from "./customer.ts";

interface GrievancesProps {
  grievances: readonly Grievance[];
  /**
   * Needed only by the form, as the choices for a linked ticket.
   */
  tickets: readonly SupportTicket[];
}

export function Grievances({ grievances, tickets }: GrievancesProps) {
  const [isFiling, setFiling] = useState(false);
  // The function is handed over uncalled so that `useStore` can read it again. It is cut off from
  // its engine this way, so `getEntityConfig` must not rely on `this`.
  const entity = useStore(LegalPolicyEngine.getEntityConfig, LEGAL_RECORDS_UPDATED_EVENT);
  // The card shows the officer configured now, but each record names the officer stored in the
  // grievance itself, so the two can differ after a change. Deadline and finding are left out
  // while they are empty; without a deadline the small line simply ends with the officer's name.
  return (
    <section className={styles.sheet} aria-label="Grievances">
      <GrievanceOfficerCard
        officer={{ name: entity.grievanceContactName, email: entity.grievanceEmail, phone: entity.grievancePhone }}
        line="Decides within 15 days what support could not settle."
      />
      <p className={styles.actions}>
        <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setFiling(true)}>
          File a grievance
        </Button>
      </p>
      {grievances.length === 0 && <EmptyText>You have filed no grievance.</EmptyText>}
      {grievances.map((grievance) => (
        <article key={grievance.grievanceId} className={styles.record}>
          <header>
            <h2>{grievance.subject}</h2>
            <StateBadge tone={toneOf(grievance.status)}>{badgeWord(grievance.status)}</StateBadge>
          </header>
          <small>
            {grievance.referenceNumber} · {asWords(grievance.category)} · {rowTime(grievance.submittedAt)} · with{" "}
            {grievance.grievanceOfficer.name}
            {grievance.resolutionDeadline && ` until ${dmy(grievance.resolutionDeadline)}`}
          </small>
          <p>{grievance.description}</p>
          {grievance.resolutionSummary && (
            <blockquote>
              <small>Finding</small>
              {grievance.resolutionSummary}
            </blockquote>
          )}
        </article>
      ))}
      {isFiling && <GrievanceForm tickets={tickets} onClose={() => setFiling(false)} />}
    </section>
  );
}

/**
 * Tickets of every status are offered for linking, closed ones too, since a grievance may well be
 * about a ticket that support has already ended. The ticket's id is the value and number and
 * subject are only its label, so two tickets with the same subject stay distinct.
 */
function GrievanceForm({ tickets, onClose }: { tickets: readonly SupportTicket[]; onClose(): void }) {
  const toast = useToast(4000, "legal");
  // An empty `linkedSupportTicketId` stands for no ticket, which is allowed. The category starts
  // filled and cannot be cleared.
  const form = useForm({ category: "CONSENT_VIOLATION", subject: "", description: "", linkedSupportTicketId: "" });
  return (
    <FormDialog
      title="File a grievance"
      form={form}
      saveLabel="Submit grievance"
      onSave={({ linkedSupportTicketId, ...input }) => {
        const { id, name, email, phone } = customer;
        // Turns "no ticket" into undefined, so that the engine does not get "" as if it were an
        // id. `||` also covers null, which a Mantine Select reports when it is cleared; a real id
        // passes unchanged.
        const given = { ...input, linkedSupportTicketId: linkedSupportTicketId || undefined };
        // Mind the order: the phone comes last, after the actor, and not beside the e-mail. The
        // message has to wait for this call, because the reference number exists only in what it
        // returns.
        const { referenceNumber } = trust.submitGrievance(id, name, email, given, actor, phone);
        toast.success(`Statutory grievance ${referenceNumber} submitted to Grievance Officer.`);
      }}
      onClose={onClose}
    >
      <Select label="About" data={choicesOf(GRIEVANCE_CATEGORIES)} allowDeselect={false} {...form.field("category")} />
      <TextInput label="Subject" data-autofocus {...form.field("subject")} />
      <Textarea label="What happened?" rows={5} {...form.field("description")} />
      <Select
        label="Support ticket (optional)"
        data={tickets.map(({ ticketId, ticketNumber, subject }) => ({
          value: ticketId,
          label: `${ticketNumber} ${subject}`,
        }))}
        clearable
        {...form.field("linkedSupportTicketId")}
      />
    </FormDialog>
  );
}
