/** Support tickets: a customer asks, the desk answers, notes what the customer never sees, and brings it to an end. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { prepend, replaced } from "../../shared/lists.ts";
import { logChange } from "../legal/auditLog.ts";
import { assertGiven, assertOwnRecord, assertStaff, isCustomerSide, type TrustActor } from "../legal/rights.ts";
import { sampleCustomer, sampleShopId } from "../legal/sampleCustomer.ts";
import { drawReference, memory, textsOf } from "./records.ts";
import { type SupportTicket, TICKET_PRIORITIES, TICKET_STATUSES, type TicketMessage } from "./types.ts";

/**
 * Carries a ticket from its opening through replies and status changes to its end, and back again
 * when a customer reopens it. Each operation finds the ticket, checks the actor and the input,
 * stores a new version of the record and logs it; later changes all go through `change`, so stored
 * tickets are replaced and not edited. Messages are built by `said`, and `afterReply` decides
 * whose turn it is. Customers read through `forCustomer`, which removes internal notes.
 */
export interface NewTicket extends Pick<SupportTicket, "category" | "subject" | "description" | "orderId"> {
  /** Anything but the known ones counts as "MEDIUM". */
  priority?: string | undefined;
  /**
   * They end up on the opening message, not on the ticket itself.
   */
  attachments?: readonly string[] | undefined;
}

/**
 * Plain strings, held against the known values only in `adminUpdateTicket`. A field that is
 * missing or empty leaves the ticket's value as it is, so an assignee cannot be cleared this way.
 */
export interface TicketUpdates {
  status?: string;
  priority?: string;
  assignedToId?: string;
  assignedToName?: string;
}

/** As the customer may see it. */
const forCustomer = (ticket: SupportTicket): SupportTicket => ({
  ...ticket,
  messages: ticket.messages.filter(({ isInternalNote }) => !isInternalNote),
});

export const getAllSupportTickets = (): readonly SupportTicket[] => memory.now.tickets;

export const getTicketsForCustomer = (customerId: string): SupportTicket[] =>
  memory.now.tickets.filter((ticket) => ticket.customerId === customerId).map(forCustomer);

const find = (ticketId: string) => memory.now.tickets.find((ticket) => ticket.ticketId === ticketId);

export function getTicketById(ticketId: string, actor: TrustActor): SupportTicket | undefined {
  const ticket = find(ticketId);
  if (!ticket) return undefined;
  assertOwnRecord(actor, ticket.customerId, "Cannot access support tickets of another customer");
  return isCustomerSide(actor) ? forCustomer(ticket) : ticket;
}

/**
 * For the operations that change a ticket: where `getTicketById` answers undefined for an unknown
 * id, these are refused.
 */
function known(ticketId: string): SupportTicket {
  const ticket = find(ticketId);
  assertGiven(ticket, "Support ticket not found");
  return ticket;
}

/**
 * `old` must be the object now in the list, as it is what `replaced` looks for. A key present in
 * `changes` with the value undefined would wipe the old value, so callers include only the keys
 * they mean to set.
 */
const change = (old: SupportTicket, changes: Partial<SupportTicket>): SupportTicket => {
  const changed = { ...old, ...changes };
  memory.now.tickets = replaced(memory.now.tickets, old, changed);
  return changed;
};

const log = (
  actor: TrustActor,
  ticketId: string,
  action: string,
  details: string,
  metadata?: Record<string, unknown>,
) =>
  logChange(actor, {
    action,
    targetType: "SUPPORT_TICKET",
    targetId: ticketId,
    details,
    ...(metadata && { metadata }),
  });

/**
 * The set follows the list: once a ticket has been prepended there is a new version, and the next
 * draw knows its number.
 */
const numbersOf = textsOf((ticket: SupportTicket) => ticket.ticketNumber);

/** The sample customer's records belong to the sample shop; others name their own, or none. */
export const shopOf = (customerId: string, businessId: string | undefined): string | undefined =>
  businessId ?? (customerId === sampleCustomer.id ? sampleShopId : undefined);

export function createSupportTicket(
  customerId: string,
  name: string,
  email: string,
  input: NewTicket,
  actor: TrustActor,
  phone?: string,
  businessId?: string,
): SupportTicket {
  const { category, orderId, attachments } = input;
  // Trimmed before the check, so blanks alone do not pass as a subject or a description.
  const subject = input.subject?.trim();
  const description = input.description?.trim();
  assertGiven(
    category && subject && description,
    "Category, subject, and description are mandatory for support tickets",
  );
  assertOwnRecord(actor, customerId, "Cannot create support ticket on behalf of another customer");
  // Creation, last update and opening message share this one time, so they cannot differ by a few
  // milliseconds.
  const now = nowIso();
  const ticket: SupportTicket = {
    ticketId: newId("tkt", 5),
    ticketNumber: drawReference("TKT", numbersOf(memory.now.tickets)),
    customerId,
    customerName: name,
    customerEmail: email,
    customerPhone: phone,
    businessId: shopOf(customerId, businessId),
    category,
    subject,
    description,
    priority: TICKET_PRIORITIES.find((priority) => priority === input.priority) ?? "MEDIUM",
    status: "OPEN",
    createdAt: now,
    updatedAt: now,
    orderId,
    canReopen: false,
    messages: [{ ...said(actor, description, now), senderRole: actor.role, attachments }],
  };
  memory.now.tickets = prepend(ticket, memory.now.tickets);
  const details = `Support ticket ${ticket.ticketNumber} created by ${name} (${category})`;
  log(actor, ticket.ticketId, "SUPPORT_TICKET_CREATED", details, { priority: ticket.priority, category });
  return ticket;
}

/**
 * The sender is taken from the actor, never from the input. Callers that need another role or more
 * fields put them after the spread, where they win over what is set here.
 */
const said = (actor: TrustActor, message: string, timestamp: string): TicketMessage => ({
  messageId: newId("msg", 3),
  senderId: actor.id,
  senderName: actor.name,
  senderRole: isCustomerSide(actor) ? "CUSTOMER" : "SUPPORT_AGENT",
  message,
  timestamp,
});

export function addTicketMessage(
  ticketId: string,
  text: string,
  actor: TrustActor,
  isInternalNote = false,
): TicketMessage {
  const ticket = known(ticketId);
  const isCustomer = isCustomerSide(actor);
  assertOwnRecord(actor, ticket.customerId, "Cannot reply to another customer ticket");
  if (isInternalNote) assertStaff(actor, "Customers cannot post internal staff notes");
  // Only the customer is stopped by a closed ticket. Staff may still add to it, and `afterReply`
  // then leaves it closed.
  const isClosed = isCustomer && ticket.status === "CLOSED";
  assertGiven(!isClosed, "Ticket is closed. Please reopen ticket before adding messages.");
  assertGiven(typeof text === "string", "Message cannot be empty");
  const now = nowIso();
  const message = { ...said(actor, text.trim(), now), isInternalNote };
  // An internal note must not move the status, or the ticket would wait for a customer who was
  // never shown an answer. `updatedAt` moves all the same.
  const status = isInternalNote ? ticket.status : afterReply(ticket.status, isCustomer);
  change(ticket, { status, updatedAt: now, messages: [...ticket.messages, message] });
  const details = `Message added to support ticket ${ticket.ticketNumber} by ${actor.name}`;
  log(actor, ticketId, "SUPPORT_TICKET_UPDATED", details);
  return message;
}

/** Whoever has answered waits for the other; a ticket that was ended stays so. */
function afterReply(status: SupportTicket["status"], isCustomer: boolean): SupportTicket["status"] {
  // An "OPEN" ticket stays open when the customer adds something, as the desk has yet to answer. A
  // full round: staff reply, "OPEN" becomes "WAITING_FOR_CUSTOMER"; the customer replies, it
  // becomes "IN_PROGRESS".
  if (isCustomer) return status === "WAITING_FOR_CUSTOMER" ? "IN_PROGRESS" : status;
  return status === "OPEN" || status === "IN_PROGRESS" ? "WAITING_FOR_CUSTOMER" : status;
}

export function adminUpdateTicket(ticketId: string, updates: TicketUpdates, actor: TrustActor): SupportTicket {
  // Stands before the lookup, so an actor who is not staff gets the same refusal whether or not
  // the ticket exists.
  assertStaff(actor, "Only support agents or admins can update ticket lifecycle");
  const ticket = known(ticketId);
  // Inside the callback `known` is the listed status and hides the function of that name used just
  // above.
  const status = TICKET_STATUSES.find((known) => known === updates.status);
  const priority = TICKET_PRIORITIES.find((known) => known === updates.priority);
  assertGiven(status || !updates.status, `Status must be one of ${TICKET_STATUSES.join(", ")}`);
  assertGiven(priority || !updates.priority, `Priority must be one of ${TICKET_PRIORITIES.join(", ")}`);
  const now = nowIso();
  // Filled key by key, so that `change` leaves everything not asked for alone. Even an update with
  // no fields moves `updatedAt` and is logged.
  const changes: Partial<SupportTicket> = { updatedAt: now };
  if (status) changes.status = status;
  // Resolving opens the way for `customerReopenTicket`; closing, on the next line, shuts it again.
  if (status === "RESOLVED") Object.assign(changes, { resolvedAt: now, canReopen: true });
  if (status === "CLOSED") Object.assign(changes, { closedAt: now, canReopen: false });
  if (priority) changes.priority = priority;
  if (updates.assignedToId) changes.assignedToId = updates.assignedToId;
  if (updates.assignedToName) changes.assignedToName = updates.assignedToName;
  const changed = change(ticket, changes);
  const details = `Support ticket ${ticket.ticketNumber} status updated to ${changed.status}`;
  log(actor, ticketId, "ADMIN_SUPPORT_ACTION", details, { updates });
  return changed;
}

export function customerReopenTicket(ticketId: string, reason: string, actor: TrustActor): SupportTicket {
  const ticket = known(ticketId);
  assertOwnRecord(actor, ticket.customerId, "Cannot reopen another customer ticket");
  // Both are needed: staff may move a resolved ticket back to "IN_PROGRESS", which leaves
  // `canReopen` true although there is nothing to reopen.
  const canReopen = ticket.status === "RESOLVED" && ticket.canReopen;
  assertGiven(canReopen, "Only resolved tickets with reopen eligibility can be reopened");
  const now = nowIso();
  const note = { ...said(actor, `Ticket reopened by customer: ${reason}`, now), senderRole: "CUSTOMER" };
  const messages = [...ticket.messages, note];
  // The right to reopen is used up here; it comes back when staff resolve the ticket again.
  const reopened = change(ticket, { status: "OPEN", canReopen: false, updatedAt: now, messages });
  const details = `Ticket ${ticket.ticketNumber} reopened by customer ${actor.name}`;
  log(actor, ticketId, "SUPPORT_TICKET_UPDATED", details);
  // The stored ticket keeps its internal notes; only the copy handed to the customer's side is
  // without them.
  return isCustomerSide(actor) ? forCustomer(reopened) : reopened;
}
