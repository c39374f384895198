/*
 * Shows a customer their support tickets beside the conversation of the chosen one, and lets them
 * ask, reply or reopen. The parent owns which ticket is open: a click reports an id through
 * onOpen, and it comes back as openId. The ticket's status then decides whether a closed notice, a
 * reopen button or a reply box ends the conversation. All writes go to the trust engine as the
 * sample customer, and their result is seen once the parent passes new tickets.
 */
import { ActionIcon, Button, Select, Textarea, TextInput } from "@mantine/core";
import { ArrowLeft, MessageSquare, Plus } from "lucide-react";
import { useState } from "react";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { rowTime } from "../../../ui/kit/hooks/days.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import {
  type SupportTicket,
  TICKET_CATEGORIES,
  CustomerTrustEngine as trust,
} from "../../../utils/customerTrust/index.ts";
import { Conversation } from "../Conversation.tsx";
import { asWords, badgeWord, choicesOf, toneOf } from "../states.ts";
import { useSteps } from "../useSteps.ts";
import { actor, customer } from "./customer.ts";
import styles from "./Tickets.module.css";

interface TicketsProps {
  tickets: readonly SupportTicket[];
  openId: string | undefined;
  /**
   * Undefined closes the open ticket; the back arrow on a narrow screen sends it.
   */
  onOpen(ticketId: string | undefined): void;
}

export function Tickets({ tickets, openId, onOpen }: TicketsProps) {
  const isNarrow = useNarrow();
  // The dialog is mounted only while this is true, so each new question starts from a fresh form.
  const [isAsking, setAsking] = useState(false);
  // An openId that matches no ticket counts as none. With tickets A and B and no openId, a wide
  // screen shows A beside the list, while a narrow one shows the list alone, because there the
  // list and a ticket take turns. With no tickets this is undefined on both, so the list section
  // still appears with its empty text.
  const open = tickets.find(({ ticketId }) => ticketId === openId) ?? (isNarrow ? undefined : tickets[0]);
  return (
    <div className={styles.tickets}>
      {(!isNarrow || !open) && (
        <section className={styles.list} aria-label="Support tickets">
          <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => setAsking(true)}>
            New ticket
          </Button>
          {tickets.length === 0 && <EmptyText>You have not asked support anything.</EmptyText>}
          {tickets.map((ticket) => (
            <ListRow
              key={ticket.ticketId}
              icon={<MessageSquare size={18} />}
              name={ticket.subject}
              details={ticket.ticketNumber}
              time={rowTime(ticket.updatedAt)}
              selected={ticket === open}
              onClick={() => onOpen(ticket.ticketId)}
            />
          ))}
        </section>
      )}
      {open && <Ticket key={open.ticketId} ticket={open} onBack={isNarrow ? () => onOpen(undefined) : undefined} />}
      {isAsking && <TicketForm onOpened={onOpen} onClose={() => setAsking(false)} />}
    </div>
  );
}

/**
 * Its key is the ticketId, so moving to another ticket mounts it anew and a half-written reply
 * does not slip into the wrong conversation.
 */
function Ticket({ ticket, onBack }: { ticket: SupportTicket; onBack: (() => void) | undefined }) {
  // A ticket may have no orderId; the header line filters it out, so no separator is left dangling
  // at the end.
  const { ticketId, ticketNumber, category, orderId, status } = ticket;
  return (
    <section className={styles.ticket} aria-label={ticket.subject} data-conversation="">
      <header>
        {onBack && (
          <ActionIcon aria-label="All tickets" onClick={onBack}>
            <ArrowLeft size={20} aria-hidden />
          </ActionIcon>
        )}
        <div>
          <h2>{ticket.subject}</h2>
          <p>{[ticketNumber, asWords(category), orderId].filter(Boolean).join(" · ")}</p>
        </div>
        <StateBadge tone={toneOf(status)}>{badgeWord(status)}</StateBadge>
      </header>
      <div className={styles.messages}>
        <Conversation messages={ticket.messages} side="customer" />
      </div>
      {status === "CLOSED" ? (
        <p className={styles.ended}>This ticket is closed. Open a new one if you need more help.</p>
      ) : status === "RESOLVED" ? (
        <Resolved ticketId={ticketId} />
      ) : (
        <Reply ticketId={ticketId} />
      )}
    </section>
  );
}

/** A reply would change nothing that the desk looks at, so the way back is offered in its place. */
function Resolved({ ticketId }: { ticketId: string }) {
  const step = useSteps();
  // The button asks for no explanation, so this fixed sentence goes to the engine as the reason.
  const reason = "Customer still requires assistance with this issue.";
  return (
    <p className={styles.ended}>
      Support has resolved this.
      <Button
        variant="default"
        onClick={() => step(() => trust.customerReopenTicket(ticketId, reason, actor), "Ticket reopened.")}
      >
        Reopen
      </Button>
    </p>
  );
}

/**
 * Stands under a ticket in any status but CLOSED and RESOLVED. The draft lives here, so it is gone
 * once the status swaps this box for another ending.
 */
function Reply({ ticketId }: { ticketId: string }) {
  const [reply, setReply] = useState("");
  const step = useSteps();
  const send = () => {
    // The trim only tests for blank text; what is sent keeps its spaces and line breaks.
    if (!reply.trim()) return;
    // The last argument marks an internal note of the desk, so a customer's message passes false.
    const isSent = step(() => trust.addTicketMessage(ticketId, reply, actor, false), "Message sent to support team.");
    // A refused message stays in the box, so the customer can try again without retyping it.
    if (isSent) setReply("");
  };
  return (
    <form
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page again.
        event.preventDefault();
        send();
      }}
    >
      <textarea
        rows={1}
        aria-label="Your reply"
        placeholder="Write a reply"
        value={reply}
        onChange={(event) => setReply(event.currentTarget.value)}
        onKeyDown={(event) => {
          // Plain Enter still makes a new line; Ctrl+Enter or Cmd+Enter sends.
          if (event.key !== "Enter" || !(event.ctrlKey || event.metaKey)) return;
          event.preventDefault();
          send();
        }}
      />
      <MainButton type="submit">Send</MainButton>
    </form>
  );
}

function TicketForm({ onOpened, onClose }: { onOpened(ticketId: string): void; onClose(): void }) {
  const toast = useToast(4000, "legal");
  const form = useForm({ category: "ORDER_ISSUE", subject: "", description: "", orderId: "" });
  return (
    <FormDialog
      title="New ticket"
      form={form}
      saveLabel="Send to support"
      onSave={({ orderId, ...input }) => {
        const { id, name, email, phone } = customer;
        // A blank order number becomes undefined: "  " is left out, and " A-1 " is passed as
        // "A-1". The other fields go as typed. If the engine throws here, neither the toast nor
        // onOpened below is reached.
        const ticket = trust.createSupportTicket(
          id,
          name,
          email,
          { ...input, orderId: orderId.trim() || undefined },
          actor,
          phone,
        );
        toast.success(`Support Ticket ${ticket.ticketNumber} created.`);
        // Needs the id the engine has just given, so it can only follow the creation.
        onOpened(ticket.ticketId);
      }}
      onClose={onClose}
    >
      <Select label="About" data={choicesOf(TICKET_CATEGORIES)} allowDeselect={false} {...form.field("category")} />
      <TextInput label="Subject" data-autofocus {...form.field("subject")} />
      <Textarea label="What happened?" rows={4} {...form.field("description")} />
      <TextInput label="Order number (optional)" placeholder="ORD-2026-8912" {...form.field("orderId")} />
    </FormDialog>
  );
}
