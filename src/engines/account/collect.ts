/** Money that somebody pays back. Each part is booked where its credit stands: one payment, one receipt, no copies. */
import { dueChangedText } from "../../shared/khata.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { type Refusal, Refused, refused } from "../../shared/refused.ts";
import { type WayToPay, waysToPay } from "../../shared/waysToPay.ts";
import { currentActor } from "../../utils/actor.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { type ReceivablesActor, receivablesEngine } from "../receivables/index.ts";
import { isKhataDue } from "../receivables/khataDues.ts";
import { findPerson, type Person } from "./people.ts";
import { shareOut } from "./share.ts";

export interface Collected {
  success: true;
  /** What went into which khata. */
  shares: { counter: number; office: number };
}

export interface CollectionTerms {
  note?: string | undefined;
  reference?: string | undefined;
  /** The day on which it was paid, where that is not today. */
  paidAt?: string | undefined;
  /** By the customer's word, instead of the oldest credit first; ids as in `receivablesEngine`. */
  allocations?: readonly { invoiceId: string; amount: number }[] | undefined;
  /** One for an opened dialog: a second press books the same payment and no other. */
  idempotencyKey?: string | undefined;
}

/** Refuses with a sentence, answered or thrown, and then has booked nothing. More than is due stays as an advance. */
export function collectFrom(
  businessId: string,
  { counter, office }: Pick<Person, "counter" | "office">,
  payment: number,
  method: WayToPay,
  actorUser: ReceivablesActor,
  terms: CollectionTerms = {},
): Collected | Refusal {
  const amount = roundPaise(payment);
  if (!(amount > 0)) return refused("AMOUNT_NON_POSITIVE", "Kripya valid rakam (₹) darj karein.");
  const { note, reference, paidAt, allocations, idempotencyKey } = terms;
  const onInvoices = allocations?.filter(({ invoiceId }) => !isKhataDue(invoiceId));
  const ledger = office ? customerEngine.getCustomerLedger(businessId, office.id) : [];
  const shares = !counter
    ? { counter: 0, office: amount }
    : onInvoices
      ? splitAt(amount, office ? sumOf(onInvoices, (share) => share.amount) : 0)
      : asOwed(
          shareOut(amount, [
            {
              due: counter.totalUdhaar,
              given: counter.billHistory.map(({ dateIso, udhaarAmount }) => ({ at: dateIso, amount: udhaarAmount })),
            },
            {
              due: office?.netOutstanding ?? 0,
              given: ledger.map(({ entryDate, debit }) => ({ at: entryDate, amount: debit })),
            },
          ]),
        );
  return allOrNothing(() => {
    if (shares.office > 0 && office) {
      const taken = receivablesEngine.collectCustomerPayment({
        businessId,
        customerId: office.id,
        amount: shares.office,
        paymentMethod: method,
        actorUser,
        ...(onInvoices?.length && { allocations: onInvoices }),
        ...(paidAt && { paymentDate: paidAt }),
        ...(reference && { referenceNumber: reference }),
        ...(note && { notes: note }),
        ...(idempotencyKey && { idempotencyKey }),
      });
      if (!taken.success) throw new Refused("NOT_COLLECTED", taken.message);
      if ("isIdempotentReplay" in taken) return { success: true, shares };
    }
    if (shares.counter > 0 && counter) {
      const mode = waysToPay[method].inKhata;
      const words = [note, reference].filter(Boolean).join(" · ") || undefined;
      const paid = DukanStoreEngine.collectUdhaarPayment(counter.id, shares.counter, mode, words, businessId, paidAt);
      if (!paid) throw new Refused("NOT_COLLECTED", "Yeh khata ab nahi mila. Grahak dobara chunein.");
    }
    return { success: true, shares };
  });
}

/** Whoever the shop lets into its khata may take money on it, whatever his title. */
export function whoCollects(): ReceivablesActor {
  const { id = "counter", name, role } = currentActor();
  return { id, name, role: role === "STAFF" ? "BILLER" : "OWNER" };
}

const splitAt = (amount: number, office: number) => ({ counter: roundPaise(amount - office), office });
const asOwed = ([counter = 0, office = 0]: readonly number[]) => ({ counter, office });

/**
 * The same for a person at a screen, who is told of it once it is on disk. `shownDue` is what the screen said is owed: when
 * another window has collected meanwhile, the same money is not booked twice.
 */
export function collectAndSave(
  businessId: string,
  personId: string,
  shownDue: number,
  ...[payment, method, actorUser, terms]: [number, WayToPay, ReceivablesActor, CollectionTerms?]
): Promise<Collected | Refusal> {
  return bookAndSave(businessId, undefined, () => {
    const person = findPerson(businessId, personId);
    if (!person) return refused("CUSTOMER_NOT_FOUND", "Yeh khata ab nahi mila. Grahak dobara chunein.");
    if (person.due !== shownDue) return refused("DUES_CHANGED", dueChangedText(person.due));
    return collectFrom(businessId, person, payment, method, actorUser, terms);
  });
}
