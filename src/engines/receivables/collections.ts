/**
 * A customer pays: the money goes against open invoices, into an account and onto the khata. Everything is booked or
 * nothing is, and a payment is undone as a whole.
 */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append, prepend, without } from "../../shared/lists.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { refused } from "../../shared/refused.ts";
import { accountOfMethod } from "../../shared/waysToPay.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { answersOf } from "../../utils/books/answersBook.ts";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";
import { replayable } from "../../utils/books/replayable.ts";
import { type Customer, customerEngine } from "../../utils/customerEngine/index.ts";
import { type FinancialMovement, financialEngine } from "../../utils/financialEngine/index.ts";
import { findPerson } from "../account/people.ts";
import { allocations, collections } from "./books.ts";
import { duesOf, isOpen } from "./dues.ts";
import type {
  CollectionErrorCode,
  CollectionFailure,
  CollectionRequest,
  CollectionResult,
  CollectionSuccess,
  MessageResult,
  PaymentAllocation,
  PaymentCollection,
  Receivable,
  ReceivablesActor,
  Share,
} from "./types.ts";

const everything = ["OWNER", "ADMIN", "CLIENT_ADMIN", "MANAGER", "ACCOUNTANT"];
const rights: Readonly<Record<string, readonly string[]>> = {
  STAFF_BILLER: ["view", "collect"],
  BILLER: ["view", "collect"],
  VIEWER: ["view"],
};

export function hasReceivablesPermission(role: string | undefined, action: string): boolean {
  const code = role?.toUpperCase() ?? "";
  return everything.includes(code) || Boolean(Object.hasOwn(rights, code) && rights[code]?.includes(action));
}

/** `error` is a second code, which some callers read. */
const notCollected = (errorCode: CollectionErrorCode, error: string, sentence: string): CollectionFailure => ({
  ...refused(errorCode, sentence),
  error,
});

export function collectCustomerPayment(request: CollectionRequest): CollectionResult {
  const { businessId, customerId, actorUser, idempotencyKey } = request;
  if (!hasReceivablesPermission(actorUser?.role, "collect")) {
    const who = `User with role "${actorUser?.role || "UNKNOWN"}"`;
    const message = `Unauthorized: ${who} does not have permission to collect receivables.`;
    return notCollected("RBAC_FORBIDDEN", "UNAUTHORIZED_ROLE", message);
  }
  const amount = roundPaise(Number(request.amount));
  if (amount <= 0) {
    const message = "Payment collection amount must be strictly greater than zero.";
    return notCollected("AMOUNT_NON_POSITIVE", "INVALID_AMOUNT", message);
  }
  const customer = customerEngine.getCustomerById(businessId, customerId);
  if (!customer) {
    const message = `Customer not found or unauthorized for business tenant ${businessId}.`;
    return notCollected("TENANT_MISMATCH", "CUSTOMER_NOT_FOUND", message);
  }
  // Who was archived and owes something again is present.
  const { status } = findPerson(businessId, customerId) ?? customer;
  if (status !== "ACTIVE") {
    const message = `Cannot collect payment for customer "${customer.name}" with status ${status}.`;
    return notCollected("CUSTOMER_NOT_ACTIVE", "CUSTOMER_INACTIVE", message);
  }

  return replayable(idempotencyKey, answersOf<CollectionResult>(businessId), () => {
    const shares = allocate(request, customer, amount);
    if (!Array.isArray(shares)) return shares;
    try {
      return allOrNothing(() => book({ ...request, amount }, customer, shares));
    } catch (failure) {
      console.error("Collect payment failed, rolling back atomic transaction:", failure);
      const error = failure instanceof Error ? failure.message : String(failure);
      const message = `Transaction failed and was safely rolled back: ${error}`;
      return notCollected("TRANSACTION_ROLLBACK", error, message);
    }
  });
}

/** Which invoices the money goes to: as asked, else the oldest first. */
function allocate(request: CollectionRequest, customer: Customer, amount: number): Share[] | CollectionFailure {
  const own = duesOf(request.businessId).ofCustomer(customer.id);
  const open = own.filter(isOpen);
  const total = sumOf(open, ({ outstandingAmount }) => outstandingAmount);
  const shares = request.allocations?.length
    ? asAsked(request.allocations, own, customer, amount)
    : spreadOldestFirst(open, amount).filter((share) => share.amount > 0);
  if (Array.isArray(shares) && shares.length === 0 && total > 0 && amount > total) {
    const message = `Overpayment Protection: Payment amount ₹${amount} exceeds total customer outstanding balance ₹${total}.`;
    return notCollected("TOTAL_OVERPAYMENT", "OVERPAYMENT_EXCEEDS_OUTSTANDING", message);
  }
  return shares;
}

function asAsked(
  asked: NonNullable<CollectionRequest["allocations"]>,
  own: readonly Receivable[],
  customer: Customer,
  payment: number,
): Share[] | CollectionFailure {
  const shares = new Map<string, Share>();
  for (const line of asked) {
    const amount = roundPaise(Number(line.amount));
    if (amount <= 0) continue;
    const receivable = own.find(({ invoiceId }) => invoiceId === line.invoiceId);
    if (!receivable || receivable.status === "VOIDED") {
      const message = `Invoice ID "${line.invoiceId}" is not an open receivable for customer ${customer.name}.`;
      return notCollected("INVALID_ALLOCATION_TARGET", "INVOICE_NOT_OPEN", message);
    }
    // Two lines for one invoice count together, or the second would vanish.
    const sum = roundPaise((shares.get(line.invoiceId)?.amount ?? 0) + amount);
    const { outstandingAmount, invoiceNumber } = receivable;
    if (sum > outstandingAmount) {
      const excess = `Requested allocation ₹${sum} exceeds outstanding balance ₹${outstandingAmount}`;
      const message = `Overpayment Rejected! ${excess} on Invoice #${invoiceNumber}.`;
      return notCollected("ALLOCATION_EXCEEDS_OUTSTANDING", "OVERPAYMENT_REJECTED", message);
    }
    shares.set(line.invoiceId, { receivable, amount: sum });
  }
  const sum = sumOf([...shares.values()], ({ amount }) => amount);
  if (sum > payment) {
    const message = `Sum of allocations (₹${sum}) exceeds collected payment amount (₹${payment}).`;
    return notCollected("ALLOCATION_OVERFLOW", "ALLOCATION_EXCEEDS_PAYMENT", message);
  }
  return [...shares.values()];
}

/** How a payment spreads over open invoices, the oldest first; one that it does not reach gets nothing. */
export function spreadOldestFirst(open: readonly Receivable[], payment: number): Share[] {
  let left = payment;
  return open
    .toSorted((a, b) => Date.parse(a.invoiceDate) - Date.parse(b.invoiceDate))
    .map((receivable) => {
      const amount = roundPaise(Math.min(left, receivable.outstandingAmount));
      left = roundPaise(left - amount);
      return { receivable, amount };
    });
}

function book(request: CollectionRequest, customer: Customer, shares: readonly Share[]): CollectionSuccess {
  const { businessId, amount, paymentMethod, referenceNumber, notes, idempotencyKey, actorUser } = request;
  const failAfter = (step: CollectionRequest["forceFailStepForRollbackTest"]) => {
    if (request.forceFailStepForRollbackTest === step) throw new Error(`TEST_ROLLBACK_${step}`);
  };
  const now = nowIso();
  const made = { createdAt: now, createdByUserId: actorUser.id, createdByUserName: actorUser.name };
  const whose = { customerId: customer.id, customerName: customer.name, customerCode: customer.customerCode };
  const paymentId = newId("pay_coll", 4);

  const allocated: PaymentAllocation[] = shares.map(({ receivable, amount: allocatedAmount }) => ({
    id: newId("alloc", 4),
    businessId,
    paymentId,
    customerId: customer.id,
    invoiceId: receivable.invoiceId,
    invoiceNumber: receivable.invoiceNumber,
    receivableId: receivable.id,
    allocatedAmount,
    ...made,
  }));
  const payment: PaymentCollection = {
    id: paymentId,
    businessId,
    ...whose,
    amount,
    paymentMethod,
    ...(referenceNumber && { referenceNumber }),
    ...(notes && { notes }),
    paymentDate: request.paymentDate || now,
    allocations: allocated,
    unallocatedAmount: roundPaise(Math.max(0, amount - sumOf(allocated, (one) => one.allocatedAmount))),
    ...(idempotencyKey && { idempotencyKey }),
    ...made,
  };
  failAfter("AFTER_PAYMENT_CREATE");

  const movement: FinancialMovement = {
    id: newId("fin_mvt", 4),
    businessId,
    paymentId,
    accountType: accountOfMethod(paymentMethod),
    direction: "IN",
    amount,
    reference: referenceNumber || `PAY_COLL_${paymentId}`,
    description: `Customer payment received via ${paymentMethod} from ${customer.name} (${customer.customerCode})`,
    ...made,
  };
  failAfter("AFTER_FIN_MOVEMENT_CREATE");

  const against = allocated.map(({ invoiceNumber }) => invoiceNumber).join(", ");
  const receipt = {
    id: newId("led_pay"),
    customerId: customer.id,
    entryDate: payment.paymentDate,
    entryType: "RECEIPT",
    referenceType: "PAYMENT_RECEIPT",
    referenceId: paymentId,
    debit: 0,
    credit: amount,
    description:
      `Payment received via ${paymentMethod}` +
      (against && ` against Invoices: ${against}`) +
      (referenceNumber ? ` (Ref: ${referenceNumber})` : ""),
    createdByUserId: actorUser.id,
    createdByUserName: actorUser.name,
  } as const;
  failAfter("AFTER_LEDGER_POST");

  collections.advance(businessId, prepend(payment, collections.read(businessId)));
  allocations.advance(businessId, append(allocations.read(businessId), allocated));
  financialEngine.appendFinancialMovements(businessId, [movement]);
  customerEngine.postCustomerLedgerEntry(businessId, receipt);
  failAfter("AFTER_ALLOCATION_POST");
  duesOf(businessId).ofCustomer(customer.id);
  failAfter("AFTER_RECEIVABLE_UPDATE");

  const tell = (eventType: string, aggregateType: string, payload: Record<string, unknown>) =>
    financialEngine.recordOutboxEvent({ businessId, eventType, aggregateType, aggregateId: paymentId, payload });
  const allocationsCount = allocated.length;
  tell("CUSTOMER_PAYMENT_RECEIVED", "CUSTOMER_PAYMENT", {
    paymentId,
    customerId: customer.id,
    amount,
    paymentMethod,
    allocationsCount,
  });
  if (allocationsCount > 0) tell("PAYMENT_ALLOCATED", "RECEIVABLE", { paymentId, allocations: allocated });

  return {
    success: true,
    message: `Successfully collected ₹${amount.toFixed(2)} from ${customer.name} via ${paymentMethod}.`,
    paymentId,
    payment,
    allocationsCount,
    ledgerEntryId: receipt.id,
    financialMovementId: movement.id,
  };
}

/** Undoes a payment, such as a cheque that bounced: its invoices are open again, and the khata shows both. */
export function reversePaymentCollection(
  businessId: string,
  paymentId: string,
  reason: string,
  actorUser: ReceivablesActor,
): MessageResult {
  if (!hasReceivablesPermission(actorUser?.role, "collect")) {
    return { success: false, message: "Unauthorized", error: "UNAUTHORIZED_ROLE" };
  }
  const payment = collections.read(businessId).find(({ id }) => id === paymentId);
  if (!payment) return { success: false, message: "Payment collection record not found.", error: "NOT_FOUND" };
  const customer = customerEngine.getCustomerById(businessId, payment.customerId);
  if (!customer) return { success: false, message: "Customer not found.", error: "CUSTOMER_NOT_FOUND" };

  const { amount, paymentMethod, idempotencyKey } = payment;
  const by = { createdByUserId: actorUser.id, createdByUserName: actorUser.name };
  try {
    allOrNothing(() => {
      financialEngine.appendFinancialMovements(businessId, [
        {
          id: newId("fin_mvt_rev", 4),
          businessId,
          paymentId,
          accountType: accountOfMethod(paymentMethod),
          direction: "OUT",
          amount,
          reference: `REV_PAY_${paymentId}`,
          description: `REVERSAL of Payment Collection #${paymentId}: ${reason}`,
          createdAt: nowIso(),
          ...by,
        },
      ]);
      customerEngine.postCustomerLedgerEntry(businessId, {
        id: newId("led_rev", 4),
        customerId: payment.customerId,
        entryType: "REVERSAL",
        referenceType: "REVERSAL",
        referenceId: `REV-${paymentId}`,
        debit: amount,
        credit: 0,
        description: `REVERSAL of payment ${paymentId}: ${reason}`,
        ...by,
      });
      const others = allocations.read(businessId).filter((allocation) => allocation.paymentId !== paymentId);
      allocations.advance(businessId, others);
      collections.advance(businessId, without(collections.read(businessId), payment));
      if (idempotencyKey) answersOf(businessId).forget(idempotencyKey);
    });
  } catch (failure) {
    const error = failure instanceof Error ? failure.message : String(failure);
    return { success: false, message: `The payment could not be reversed: ${error}`, error };
  }
  return { success: true, message: `Payment #${paymentId} (₹${amount.toFixed(2)}) reversed successfully.` };
}

/** The same for a person at a screen, who is told of it once it is on disk. */
export const reverseAndSave = (
  businessId: string,
  paymentId: string,
  reason: string,
  actorUser: ReceivablesActor,
): Promise<MessageResult> =>
  bookAndSave(businessId, undefined, () => reversePaymentCollection(businessId, paymentId, reason, actorUser));
