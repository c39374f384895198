/** The daily work on dues: whom to call, what was said, what was promised. */

import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { groupedBy, prepend, replaced } from "../../shared/lists.ts";
import { roundPaise } from "../../shared/money.ts";
import { refused } from "../../shared/refused.ts";
import type { RecordList } from "../../utils/books/recordList.ts";
import { financialEngine } from "../../utils/financialEngine/index.ts";
import { findPerson } from "../account/people.ts";
import { notes, promises } from "./books.ts";
import { isOpen } from "./dues.ts";
import { owesNothing, rebuildReceivables, receivablesOf } from "./khataDues.ts";
import { listCustomerRiskProfiles } from "./risk.ts";
import type {
  CollectionNote,
  CollectionNoteInput,
  CollectionQueueEntry,
  MessageResult,
  PriorityLevel,
  PromiseInput,
  PromiseToPay,
  RiskLevel,
} from "./types.ts";

const notFound = refused("NOT_FOUND", "Customer not found or unauthorized.");

/** Whoever was known to the counter alone when something was written down has another id since he got a record of his own. */
const idNow = (businessId: string, customerId: string): string => findPerson(businessId, customerId)?.id ?? customerId;

const ofCustomer = <T extends { customerId: string; createdAt: string }>(
  list: RecordList<T>,
  businessId: string,
  customerId?: string,
): T[] => {
  const wanted = customerId && idNow(businessId, customerId);
  return list
    .read(businessId)
    .filter((record) => !wanted || idNow(businessId, record.customerId) === wanted)
    .sort((a, b) => (a.createdAt > b.createdAt ? -1 : Number(a.createdAt < b.createdAt)));
};

export const getCollectionNotes = (businessId: string, customerId?: string): CollectionNote[] =>
  ofCustomer(notes, businessId, customerId);
export const getPromisesToPay = (businessId: string, customerId?: string): PromiseToPay[] =>
  ofCustomer(promises, businessId, customerId);

/** What a note and a promise have in common; nothing for a customer whom the business does not have. */
function followUp(businessId: string, input: CollectionNoteInput | PromiseInput, prefix: string) {
  const { customerId, invoiceId, idempotencyKey, actorUser } = input;
  const customer = findPerson(businessId, customerId);
  if (!customer) return undefined;
  const dues = invoiceId ? receivablesOf(businessId, customerId) : [];
  const invoiceNumber = dues.find((receivable) => receivable.invoiceId === invoiceId)?.invoiceNumber;
  const now = nowIso();
  return {
    id: newId(prefix, 4),
    businessId,
    customerId,
    customerName: customer.name,
    customerCode: customer.customerCode,
    ...(invoiceId && { invoiceId }),
    ...(invoiceNumber && { invoiceNumber }),
    ...(idempotencyKey && { idempotencyKey }),
    createdByUserId: actorUser.id,
    createdByUserName: actorUser.name,
    createdAt: now,
    updatedAt: now,
  };
}

/** What an earlier press of the same button has written. */
const writtenBefore = <T extends { customerId: string; idempotencyKey?: string }>(
  list: readonly T[],
  { customerId, idempotencyKey }: { customerId: string; idempotencyKey?: string },
): T | undefined =>
  idempotencyKey
    ? list.find((record) => record.idempotencyKey === idempotencyKey && record.customerId === customerId)
    : undefined;

export function addCollectionNote(
  businessId: string,
  input: CollectionNoteInput,
): { success: boolean; message: string; note?: CollectionNote } {
  const base = followUp(businessId, input, "note");
  if (!base) return notFound;
  const before = writtenBefore(notes.read(businessId), input);
  if (before) return { success: true, note: before, message: "Replayed existing note" };

  const { note: text, actionType, followUpDate } = input;
  const amountMentioned = roundPaise(Number(input.amountMentioned));
  const note: CollectionNote = {
    ...base,
    note: text,
    actionType,
    ...(followUpDate && { followUpDate }),
    ...(amountMentioned !== 0 && { amountMentioned }),
  };
  notes.advance(businessId, prepend(note, notes.read(businessId)));
  financialEngine.recordOutboxEvent({
    businessId,
    eventType: "COLLECTION_NOTE_CREATED",
    aggregateType: "COLLECTION_NOTE",
    aggregateId: note.id,
    payload: { noteId: note.id, customerId: note.customerId, actionType },
  });
  return { success: true, note, message: "Collection note created successfully." };
}

export function recordPromiseToPay(
  businessId: string,
  input: PromiseInput,
): { success: boolean; message: string; promise?: PromiseToPay } {
  const base = followUp(businessId, input, "prom");
  if (!base) return notFound;
  const promisedAmount = roundPaise(Number(input.promisedAmount));
  if (promisedAmount <= 0) return refused("INVALID", "Promised amount must be greater than zero.");
  const before = writtenBefore(promises.read(businessId), input);
  if (before) return { success: true, promise: before, message: "Replayed existing promise" };

  const { promiseDate, notes: words } = input;
  const promise: PromiseToPay = {
    ...base,
    promisedAmount,
    promiseDate,
    ...(words && { notes: words }),
    status: "PENDING",
  };
  promises.advance(businessId, prepend(promise, promises.read(businessId)));
  tellOfPromise(promise, "PROMISE_TO_PAY_CREATED", {
    promiseId: promise.id,
    customerId: promise.customerId,
    promisedAmount,
    promiseDate,
  });
  return { success: true, promise, message: "Promise to pay recorded successfully." };
}

export function updatePromiseToPayStatus(
  businessId: string,
  promiseId: string,
  status: string,
  paymentId?: string,
): MessageResult {
  const list = promises.read(businessId);
  const known = list.find(({ id }) => id === promiseId);
  if (!known) return refused("NOT_FOUND", "Promise to pay record not found.");
  const now = nowIso();
  const promise = { ...known, status, resolvedAt: now, resolvedPaymentId: paymentId, updatedAt: now };
  promises.advance(businessId, replaced(list, known, promise));
  tellOfPromise(promise, "PROMISE_TO_PAY_UPDATED", { promiseId, newStatus: status, resolvedPaymentId: paymentId });
  return { success: true, message: `Promise status updated to ${status}.` };
}

const tellOfPromise = ({ businessId, id }: PromiseToPay, eventType: string, payload: Record<string, unknown>): void =>
  void financialEngine.recordOutboxEvent({
    businessId,
    eventType,
    aggregateType: "PROMISE_TO_PAY",
    aggregateId: id,
    payload,
  });

export interface QueueFilter {
  riskLevel?: RiskLevel;
  priorityLevel?: PriorityLevel;
  search?: string;
}

const earliest = (dates: readonly (string | undefined)[]): string | undefined =>
  dates.filter((date) => date !== undefined).sort()[0];

/** Everybody who owes, the most urgent first. */
export function getCollectionQueue(businessId: string, filter: QueueFilter = {}): CollectionQueueEntry[] {
  const { riskLevel, priorityLevel, search = "" } = filter;
  const term = search.trim().toLowerCase();
  const dues = groupedBy(rebuildReceivables(businessId).filter(isOpen), ({ customerId }) => customerId);
  const said = groupedBy(getCollectionNotes(businessId), ({ customerId }) => idNow(businessId, customerId));
  const promised = groupedBy(getPromisesToPay(businessId), ({ customerId }) => idNow(businessId, customerId));
  return listCustomerRiskProfiles(businessId)
    .filter(
      (profile) =>
        profile.outstandingAmount > 0 &&
        !owesNothing(findPerson(businessId, profile.customerId)!) &&
        (!riskLevel || profile.riskLevel === riskLevel) &&
        (!priorityLevel || profile.priorityLevel === priorityLevel) &&
        [profile.customerName, profile.customerCode].some((text) => text.toLowerCase().includes(term)),
    )
    .map(({ totalInvoiceCount: _, riskScore: _score, riskReasons: _reasons, ...profile }) => {
      const { customerId } = profile;
      const open = dues.get(customerId) ?? [];
      const own = said.get(customerId) ?? [];
      return {
        id: `queue_${customerId}`,
        ...profile,
        oldestDueDate: earliest(open.map(({ dueDate }) => dueDate)),
        pendingPromise: promised.get(customerId)?.find(({ status }) => status === "PENDING"),
        lastFollowUpDate: own[0]?.createdAt,
        nextFollowUpDate: earliest(own.map(({ followUpDate }) => followUpDate)),
        activeInvoicesCount: open.length,
      };
    })
    .sort((a, b) => b.priorityScore - a.priorityScore || b.overdueAmount - a.overdueAmount);
}
