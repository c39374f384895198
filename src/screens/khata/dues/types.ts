import type { Receivable, ReceivablesActor } from "../../../engines/receivables/index.ts";

/** What the dialogs of the collections work are about. */
export interface DuesDialogProps {
  businessId: string;
  customer: { customerId: string; customerName: string; customerCode: string };
  invoice?: Pick<Receivable, "invoiceId" | "invoiceNumber"> | undefined;
  actorUser: ReceivablesActor;
  onSuccess?(): void;
  onClose(): void;
}
