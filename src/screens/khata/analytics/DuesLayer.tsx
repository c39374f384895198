import { findPerson } from "../../../engines/account/people.ts";
import type { Receivable } from "../../../engines/receivables/index.ts";
import { CollectionNoteModal } from "../dues/CollectionNoteModal.tsx";
import { PaymentReminderModal } from "../dues/PaymentReminderModal.tsx";
import { PromiseToPayModal } from "../dues/PromiseToPayModal.tsx";
import type { KhataActor } from "../parties/types.ts";
import { CollectPaymentModal } from "../receivables/CollectPaymentModal.tsx";

/** What is to be done about whose dues: one bill's, or everything that a customer owes. */
export interface DuesDeed {
  kind: "remind" | "note" | "promise" | "collect";
  person: { customerId: string; customerName: string; customerCode: string; outstandingAmount: number };
  invoice?: Receivable;
}

interface DuesLayerProps {
  businessId: string;
  businessName: string;
  actorUser: KhataActor;
  deed: DuesDeed;
  onClose(): void;
}

export function DuesLayer({ businessId, businessName, actorUser, deed, onClose }: DuesLayerProps) {
  const { kind, person, invoice } = deed;
  const dialog = { businessId, customer: person, invoice, actorUser, onClose };
  if (kind === "note") return <CollectionNoteModal {...dialog} />;
  if (kind === "promise") return <PromiseToPayModal {...dialog} defaultAmount={person.outstandingAmount} />;
  if (kind === "collect") {
    return (
      <CollectPaymentModal
        businessId={businessId}
        user={actorUser}
        preselectedCustomerId={person.customerId}
        preselectedInvoiceId={invoice?.invoiceId}
        onSuccess={onClose}
        onClose={onClose}
      />
    );
  }
  const customer = findPerson(businessId, person.customerId);
  if (!customer) return null;
  return (
    <PaymentReminderModal
      businessId={businessId}
      businessName={businessName}
      customer={customer}
      invoice={invoice}
      // Nobody is asked for more than the khata says, whatever his bills come to.
      outstandingAmount={invoice ? person.outstandingAmount : customer.netOutstanding}
      onClose={onClose}
    />
  );
}
