/*
 * Lets the desk answer support tickets, write internal notes, assign them, set their priority, and
 * resolve or close them. Resolving and closing happen at one click and are confirmed by a toast;
 * answering and assigning each open a dialog first. Whichever button is used, the ticket is also
 * made the open one, so the detail follows the work. Changes go to the engine, and the lists and
 * conversations redraw from the tickets prop.
 */
import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { useState } from "react";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import {
  isOpenTicket,
  type SupportTicket,
  TICKET_PRIORITIES,
  type TrustActor,
  CustomerTrustEngine as trust,
} from "../../../utils/customerTrust/index.ts";
import { Conversation } from "../Conversation.tsx";
import { Desk } from "../Desk.tsx";
import { asWords, badgeWord, choicesOf, toneOf } from "../states.ts";
import { useSteps } from "../useSteps.ts";

interface TicketDeskProps {
  tickets: readonly SupportTicket[];
  actor: TrustActor;
}

/** Whoever wrote last waits; after an answer it is the customer's turn. */
export function TicketDesk({ tickets, actor }: TicketDeskProps) {
  const [openId, open] = useState<string>();
  // One state for both dialogs, so they cannot be open together; kind chooses which of them is
  // mounted.
  const [form, setForm] = useState<{ ticket: SupportTicket; kind: "answer" | "assign" }>();
  const step = useSteps();
  const end = (ticket: SupportTicket, status: string) => {
    // It moves to the other part of the list and stays in sight.
    open(ticket.ticketId);
    // The status code is turned into words for the toast: RESOLVED on ticket T-7 reads "T-7 is
    // resolved." If the engine refuses, the refusal is shown instead and the ticket stays open in
    // view.
    step(
      () => trust.adminUpdateTicket(ticket.ticketId, { status }, actor),
      `${ticket.ticketNumber} is ${asWords(status).toLowerCase()}.`,
    );
  };
  // Called while rendering to make a handler; the state changes only at the click.
  const show = (ticket: SupportTicket, kind: "answer" | "assign") => () => {
    open(ticket.ticketId);
    setForm({ ticket, kind });
  };
  // A row's badge shows the priority while the ticket is OPEN or IN_PROGRESS, since that tells
  // staff what to take first; in any other status it shows the status itself. Close is offered
  // until the ticket is CLOSED, so a resolved one can still be closed, while Resolve is gone in
  // both of those states.
  return (
    <>
      <Desk<SupportTicket>
        label="Support tickets"
        records={tickets}
        idOf={({ ticketId }) => ticketId}
        isWaiting={isOpenTicket}
        textOf={({ ticketNumber, subject, customerName, customerEmail, orderId, assignedToName }) =>
          [ticketNumber, subject, customerName, customerEmail, orderId, assignedToName].join("\n")
        }
        row={({ subject, customerName, updatedAt, priority, status }) => ({
          name: subject,
          details: customerName || "Name deleted",
          time: rowTime(updatedAt),
          badge:
            status === "OPEN" || status === "IN_PROGRESS" ? (
              <StateBadge tone={toneOf(priority)}>{priority}</StateBadge>
            ) : (
              <StateBadge tone={toneOf(status)}>{badgeWord(status)}</StateBadge>
            ),
        })}
        detail={(ticket) => <Ticket ticket={ticket} />}
        actions={(ticket) => (
          <>
            <Button variant="subtle" color="gray" onClick={show(ticket, "assign")}>
              Assign & priority
            </Button>
            {ticket.status !== "CLOSED" && (
              <Button variant="default" onClick={() => end(ticket, "CLOSED")}>
                Close
              </Button>
            )}
            {ticket.status !== "CLOSED" && ticket.status !== "RESOLVED" && (
              <Button variant="default" onClick={() => end(ticket, "RESOLVED")}>
                Resolve
              </Button>
            )}
            <Button variant={isOpenTicket(ticket) ? "filled" : "default"} onClick={show(ticket, "answer")}>
              Answer
            </Button>
          </>
        )}
        empty="No customer has asked for help."
        openId={openId}
        onOpen={open}
      />
      {form?.kind === "answer" && <AnswerForm {...form} actor={actor} onClose={() => setForm(undefined)} />}
      {form?.kind === "assign" && <AssignForm {...form} actor={actor} onClose={() => setForm(undefined)} />}
    </>
  );
}

/**
 * Name, phone and e-mail are tested with || because an empty string must fall through as well: no
 * phone shows the e-mail, and neither shows a dash. The order and the assignee fall back only when
 * they are null or undefined.
 */
const Ticket = ({ ticket }: { ticket: SupportTicket }) => (
  <>
    <PageTitle
      section
      title={ticket.subject}
      badge={<StateBadge tone={toneOf(ticket.status)}>{badgeWord(ticket.status)}</StateBadge>}
      line={`${ticket.ticketNumber} · ${asWords(ticket.category)}`}
    />
    <Details
      items={[
        ["Customer", ticket.customerName || "Name deleted"],
        ["Reach them at", ticket.customerPhone || ticket.customerEmail || "–"],
        ["Order", ticket.orderId ?? "–"],
        ["With", ticket.assignedToName ?? "Nobody yet"],
      ]}
    />
    <Conversation messages={ticket.messages} side="desk" />
  </>
);

/**
 * Shared by both dialogs. The spread at the call also carries kind, which neither of them reads.
 */
interface TicketFormProps {
  ticket: SupportTicket;
  actor: TrustActor;
  onClose(): void;
}

function AnswerForm({ ticket, actor, onClose }: TicketFormProps) {
  // The cast keeps the two allowed readers in the type; without it the field would widen to any
  // string. The trim only checks that something was written, and the text is sent as typed.
  const form = useForm({ text: "", to: "CUSTOMER" as "CUSTOMER" | "DESK" }, ({ text }) => ({
    text: !text.trim() && "Nothing is written yet.",
  }));
  // Follows the choice while the form is open, so title line, field label and save button change
  // with it. The same value is the engine's note flag on saving, so what the dialog promises and
  // what is sent cannot differ.
  const isNote = form.values.to === "DESK";
  return (
    <FormDialog
      title={ticket.subject}
      subtitle={isNote ? "The customer never sees this." : `${ticket.customerName} reads this.`}
      form={form}
      saveLabel={isNote ? "Save note" : "Send answer"}
      onSave={({ text }) => void trust.addTicketMessage(ticket.ticketId, text, actor, isNote)}
      onClose={onClose}
    >
      <ChoiceButtons
        label="Who reads it"
        items={[
          { value: "CUSTOMER", label: "Answer" },
          { value: "DESK", label: "Internal note" },
        ]}
        value={form.values.to}
        onChange={(to) => form.set({ to })}
      />
      <Textarea label={isNote ? "Note" : "Answer"} data-autofocus rows={5} {...form.field("text")} />
    </FormDialog>
  );
}

function AssignForm({ ticket, actor, onClose }: TicketFormProps) {
  // An unassigned ticket is prefilled with the name of whoever opened the dialog, so saving it
  // untouched, or changing only the priority, takes the ticket over. The priority is widened to
  // string to fit the plain choices of the select.
  const form = useForm({ priority: ticket.priority as string, assignedToName: ticket.assignedToName ?? actor.name });
  return (
    <FormDialog
      title="Assign & priority"
      subtitle={ticket.ticketNumber}
      form={form}
      saveLabel="Save"
      onSave={({ priority, assignedToName }) => {
        // Trimmed before the comparison, so a stray space does not hide that staff named
        // themselves. Another name gets an id made from it: "Night  Shift" becomes "night_shift",
        // as a run of spaces turns into one underscore.
        const name = assignedToName.trim();
        // Only the desk's own people have an id here.
        const assignedToId = name === actor.name ? actor.id : name.toLowerCase().replace(/\s+/g, "_");
        // Name and id travel in the same update, so the ticket does not carry one person's name
        // with another's id.
        trust.adminUpdateTicket(ticket.ticketId, { priority, assignedToName: name, assignedToId }, actor);
      }}
      onClose={onClose}
    >
      <TextInput label="Who takes care of it" data-autofocus {...form.field("assignedToName")} />
      <Select label="Priority" data={choicesOf(TICKET_PRIORITIES)} allowDeselect={false} {...form.field("priority")} />
    </FormDialog>
  );
}
