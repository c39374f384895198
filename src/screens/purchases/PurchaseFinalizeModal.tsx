import { Button, NativeSelect, TextInput } from "@mantine/core";
import { CircleCheck } from "lucide-react";
import { useState } from "react";
import {
  type PurchaseCompleted,
  type PurchaseDraft,
  type PurchaseFailureStage,
  type PurchaseLineItem,
  purchaseEngine,
} from "../../engines/purchases/index.ts";
import { nowMs } from "../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { formatInr, parseAmount, roundPaise } from "../../shared/money.ts";
import { refused } from "../../shared/refused.ts";
import type { WayToPay } from "../../shared/waysToPay.ts";
import { AnswerRow, AnswerRows } from "../../ui/kit/fields/AnswerRows.tsx";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { Details } from "../../ui/kit/figures/Details.tsx";
import { PostingTrace } from "../../ui/kit/figures/PostingTrace.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../ui/kit/hooks/useForm.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { FormDialog, keepOpen } from "../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable } from "../../ui/kit/lists/DataTable.tsx";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";
import styles from "./Purchases.module.css";

interface PurchaseFinalizeModalProps {
  draft: PurchaseDraft;
  businessId: string;
  actor: { userId: string; userName: string; role: string };
  onSuccess?(result: PurchaseCompleted): void;
  onClose(): void;
}

const methods: readonly { value: WayToPay; label: string }[] = [
  { value: "BANK_TRANSFER", label: "Bank Transfer" },
  { value: "UPI", label: "UPI / QR" },
  { value: "CASH", label: "Cash" },
  { value: "CARD", label: "Card" },
];

const stages = [
  { value: "NONE", label: "None (Normal Atomic Success)" },
  { value: "INVOICE", label: "Fail at INVOICE creation" },
  { value: "INVENTORY", label: "Fail at INVENTORY stock IN" },
  { value: "LEDGER", label: "Fail at SUPPLIER LEDGER posting" },
  { value: "PAYMENT", label: "Fail at PAYMENT processing" },
  { value: "OUTBOX", label: "Fail at OUTBOX event dispatch" },
];

/** The last look before a purchase counts: what is paid now, how, and what stays owed. */
export function PurchaseFinalizeModal(props: PurchaseFinalizeModalProps) {
  const { draft, businessId, actor, onSuccess, onClose } = props;
  const [result, setResult] = useState<PurchaseCompleted>();
  const form = useForm({
    // Whoever chose "Cash" on the bill and presses Enter here has paid from the drawer.
    method: (draft.paymentTerms === "CASH" ? "CASH" : "BANK_TRANSFER") as WayToPay,
    amount: String(draft.paymentTerms === "CASH" ? draft.grandTotal : (draft.paidAmount ?? 0)),
    reference: draft.supplierInvoiceNumber ?? "",
    idempotencyKey: `IDEMP_PUR_${draft.id}_${nowMs()}`,
    stage: "NONE",
  });
  const { values } = form;
  const isSample = isDemonstrationBusiness(businessId);
  const outstanding = Math.max(0, roundPaise(draft.grandTotal - parseAmount(values.amount)));

  const finalize = async ({ method, amount, reference, idempotencyKey, stage }: typeof values) => {
    await new Promise((painted) => setTimeout(painted, 400));
    const outcome = await bookAndSave(businessId, idempotencyKey, () => {
      const changed = changedMeanwhile(draft);
      if (changed) return refused("CHANGED", changed);
      return purchaseEngine.finalizePurchase({
        businessId,
        purchaseId: draft.id,
        // Also when nothing is paid: without a line the engine would book what the draft had planned.
        payments: [{ method, amount: parseAmount(amount), reference }],
        ...(stage !== "NONE" && { forceFailAtStage: stage as PurchaseFailureStage }),
        actorUserId: actor.userId,
        actorUserName: actor.userName,
        actorRole: actor.role,
      });
    });
    if (!outcome.success) return outcome.error || "Failed to finalize purchase transaction.";
    setResult(outcome);
    onSuccess?.(outcome);
    return keepOpen;
  };

  if (result) return <Finalized result={result} method={values.method} onClose={onClose} />;
  return (
    <FormDialog
      title="Atomic Purchase Finalization"
      columns={2}
      width={isSample ? 1060 : 760}
      subtitle={`Purchase #${draft.purchaseNumber} • Supplier: ${draft.supplier.supplierName}`}
      form={form}
      saveLabel="Finalize Purchase (Server Authoritative)"
      onSave={finalize}
      onClose={onClose}
      total={{
        label: "Grand Total",
        note: `Outstanding payable after payment: ${formatInr(outstanding)}`,
        amount: draft.grandTotal,
      }}
      answers={
        isSample && (
          <AnswerRows title="Testing">
            <AnswerRow
              label="Atomic Rollback & Idempotency Simulation Controls"
              value={stages.find(({ value }) => value === values.stage)?.label}
            >
              <TextInput label="Idempotency Key" {...form.field("idempotencyKey")} />
              <NativeSelect label="Simulate Failure Stage" data={stages} {...form.field("stage")} />
            </AnswerRow>
          </AnswerRows>
        )
      }
    >
      <div data-wide>
        <Details
          items={[
            ["Supplier", draft.supplier.supplierName],
            ["Supplier Invoice #", draft.supplierInvoiceNumber || "N/A"],
            ["Payment Terms", draft.paymentTerms],
            ["Items", draft.items.length],
          ]}
        />
      </div>
      <div data-wide>
        <b className={styles.caption}>Payment Allocation & Method</b>
        <ChoiceButtons
          label="Payment Allocation & Method"
          items={methods}
          value={values.method}
          onChange={(method) => form.set({ method })}
        />
      </div>
      <MoneyField label="Payment Amount (₹)" autoFocus {...form.field("amount")} />
      <TextInput label="Payment Reference / UTR" placeholder="e.g. UTR-4082915637" {...form.field("reference")} />
      <div data-wide>
        <DataTable label="Items" columns={columns} rows={draft.items} keyOf={({ id }) => id} pageSize={8} />
      </div>
    </FormDialog>
  );
}

const columns: Column<PurchaseLineItem>[] = [
  { key: "name", label: "Item", phone: "name", cell: ({ productName }) => <b>{productName}</b> },
  { key: "qty", label: "Qty", number: true, tight: true, cell: ({ quantity, unit }) => `${quantity} ${unit}` },
  { key: "cost", label: "Unit Cost", number: true, cell: ({ unitCost }) => formatInr(unitCost, "upToThree") },
  { key: "gst", label: "GST", number: true, phone: "hidden", cell: ({ taxRate }) => `${taxRate}%` },
  { key: "total", label: "Total", number: true, phone: "amount", cell: ({ lineTotal }) => formatInr(lineTotal) },
];

/** Another window may have completed this purchase, with a payment of its own, or changed what it comes to. */
function changedMeanwhile({ businessId, id, purchaseNumber, grandTotal }: PurchaseDraft): string | undefined {
  const now = purchaseEngine.getPurchaseDraft(businessId, id);
  if (now?.status === "COMPLETED") return `${purchaseNumber} doosri window mein finalize ho chuka hai.`;
  if (!now || now.grandTotal === grandTotal) return undefined;
  return `${purchaseNumber} badal gaya hai: ab ${formatInr(now.grandTotal)} ka hai. Band karke dobara kholein.`;
}

interface FinalizedProps {
  result: PurchaseCompleted;
  method: WayToPay;
  onClose(): void;
}

function Finalized({ result, method, onClose }: FinalizedProps) {
  const { invoice, inventoryMovements = [], cascadeTrace, isIdempotentReplay } = result;
  return (
    <Dialog
      title="Purchase Finalized Successfully!"
      mark={<CircleCheck size={24} className={styles.good} aria-hidden />}
      width={640}
      onClose={onClose}
      footer={
        <Button onClick={onClose} data-autofocus>
          Close
        </Button>
      }
    >
      <div className={styles.paper}>
        <p>
          Permanent Invoice <b>#{invoice?.purchaseInvoiceNumber}</b> created. Stock and supplier ledger updated
          atomically.
        </p>
        {isIdempotentReplay && (
          <StateBadge tone="blue">⚡ Idempotent Replay (Returned existing transaction result)</StateBadge>
        )}
        <PageTitle section title="Atomic Cascade Execution Trace" />
        <Details
          items={[
            ["Purchase Invoice", invoice?.purchaseInvoiceNumber],
            ["Inventory Movement", `${inventoryMovements.length} items added (IN)`],
            ["Supplier Ledger", `Credited ${formatInr(invoice?.grandTotal ?? 0)}`],
            ["Payment OUT", `${formatInr(invoice?.paidAmount ?? 0)} via ${method}`],
          ]}
        />
        {cascadeTrace && (
          <PostingTrace
            title="Cascade Verification Identifiers"
            items={[
              ["Trace Purchase ID:", cascadeTrace.purchaseId],
              ["Trace Invoice ID:", cascadeTrace.invoiceId],
              ["Trace Ledger ID:", cascadeTrace.supplierLedgerEntryId],
              ["Trace Outbox Events:", cascadeTrace.outboxEventIds.join(", ")],
            ]}
          />
        )}
      </div>
    </Dialog>
  );
}
