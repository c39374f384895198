/*
 * Shows one purchase return with its supplier, lines, totals and posting trace, and offers the
 * step its status allows. Finalizing and voiding both go through bookAndSave to the return engine.
 * After either succeeds, the caller is told to refresh and the dialog closes; after a failure it
 * stays open. Voiding opens a second form on top, which asks for a reason first.
 */
import { Button, TextInput } from "@mantine/core";
import { useState } from "react";
import {
  type PurchaseReturn,
  type PurchaseReturnItem,
  purchaseReturnEngine as returns,
} from "../../engines/purchases/index.ts";
import { dayText } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { Details } from "../../ui/kit/figures/Details.tsx";
import { PostingTrace } from "../../ui/kit/figures/PostingTrace.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../ui/kit/hooks/useForm.ts";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { FormDialog } from "../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable, rupeeColumn } from "../../ui/kit/lists/DataTable.tsx";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";
import type { ReturnDialogProps } from "./PurchaseReturnCreateModal.tsx";
import styles from "./Purchases.module.css";
import { productCell } from "./productCell.tsx";
import { returnTones } from "./statuses.ts";

/**
 * The return is passed in by the caller and never altered here, so after a change it is up to
 * onReturnUpdated to bring in the new state.
 */
interface PurchaseReturnDetailModalProps extends ReturnDialogProps {
  purchaseReturn: PurchaseReturn;
  onReturnUpdated(): void;
}

export function PurchaseReturnDetailModal(props: PurchaseReturnDetailModalProps) {
  const { businessId, actor, purchaseReturn, onReturnUpdated, onClose } = props;
  // Status decides the footer: COMPLETED offers voiding, DRAFT and FAILED offer finalizing, and
  // any other status leaves just the close button. A return whose finalizing failed can therefore
  // be tried again from here.
  const { id, returnNumber, status, supplierInvoiceNumber } = purchaseReturn;
  // Controls only whether the void form is mounted. Closing that form unmounts it, so a reason
  // typed earlier is gone when it is opened again.
  const [isVoiding, setVoiding] = useState(false);
  const { isBusy, error, save } = useSaving();
  // Looked up on every render by return id. When there is no trace, the whole panel is left out;
  // when there is one, an absent ledger entry or credit record shows as N/A.
  const trace = returns.getPurchaseReturnCascadeTrace(businessId, id);
  // Shared ending for finalizing and voiding. The caller hears of the change before the dialog is
  // closed.
  const done = () => {
    onReturnUpdated();
    onClose();
  };
  const finalize = async () => {
    // Finalizing expects the user under actor-prefixed names, whereas voiding takes the actor
    // object as it is.
    const by = { actorUserId: actor.userId, actorUserName: actor.userName, actorRole: actor.role };
    const book = () => returns.finalizePurchaseReturn({ businessId, returnId: id, ...by });
    // Booking runs inside save from useSaving, which also supplies the busy flag and error text
    // given to the dialog. Only a truthy result leads on to done, so a refused finalize keeps the
    // dialog open.
    if (await save(() => bookAndSave(businessId, undefined, book))) done();
  };

  return (
    <Dialog
      title={`Purchase Return #${returnNumber}`}
      subtitle={`Original Purchase #${purchaseReturn.originalPurchaseNumber} • Date: ${dayText(purchaseReturn.returnDate)}`}
      tools={<StateBadge tone={returnTones[status]}>{status}</StateBadge>}
      width={940}
      busy={isBusy}
      error={error}
      onClose={onClose}
      footer={
        <>
          {status === "COMPLETED" && (
            <Button variant="outline" color="red" onClick={() => setVoiding(true)}>
              Void Return
            </Button>
          )}
          <Button variant="default" onClick={onClose}>
            Close
          </Button>
          {(status === "DRAFT" || status === "FAILED") && (
            <Button loading={isBusy} onClick={() => void finalize()}>
              Finalize Return
            </Button>
          )}
        </>
      }
    >
      <div className={styles.paper}>
        <PageTitle section title="Supplier Information" />
        <Details
          items={[
            ["Supplier", purchaseReturn.supplierName],
            ["Code:", purchaseReturn.supplierCode],
            ...(supplierInvoiceNumber ? [["Supplier Inv #:", supplierInvoiceNumber] as const] : []),
          ]}
        />
        <PageTitle section title="Return Details" />
        <Details
          items={[
            ["Reason:", purchaseReturn.reason],
            ...(purchaseReturn.reasonNotes ? [["Notes:", purchaseReturn.reasonNotes] as const] : []),
            ["Adjustment Status:", purchaseReturn.adjustmentStatus],
          ]}
        />
        <PageTitle section title="Returned Line Items" />
        <DataTable
          label="Returned Line Items"
          columns={columns}
          rows={purchaseReturn.items}
          keyOf={(item) => item.id}
        />
        <Details
          items={[
            ["Subtotal (Gross)", formatInr(purchaseReturn.subtotal)],
            ["Total Discount", formatInr(purchaseReturn.discountTotal)],
            ["Tax Reversal", formatInr(purchaseReturn.taxTotal)],
            ["Grand Total Return", formatInr(purchaseReturn.grandTotal)],
          ]}
        />
        {trace && (
          <PostingTrace
            title="Financial Diagnostic Cascade Trace"
            items={[
              ["Inventory Mvts:", `${trace.inventoryMovementIds.length} Recorded`],
              ["Ledger Entry:", trace.supplierLedgerEntryId ? "Posted" : "N/A"],
              ["Credit Record:", trace.supplierCreditRecordId ? "Issued" : "N/A"],
              ["Outbox Events:", `${trace.outboxEventIds.length} Events`],
            ]}
          />
        )}
      </div>
      {isVoiding && (
        <VoidForm
          onVoid={(reason) =>
            bookAndSave(businessId, undefined, () => returns.voidPurchaseReturn(businessId, id, actor, reason))
          }
          onVoided={done}
          onClose={() => setVoiding(false)}
        />
      )}
    </Dialog>
  );
}

/**
 * The form knows nothing of the engine: it needs just a success flag back from onVoid. The parent
 * supplies the booking and decides what follows.
 */
interface VoidFormProps {
  onVoid(reason: string): Promise<{ success: boolean }>;
  onVoided(): void;
  onClose(): void;
}

/**
 * Collects the reason and asks for confirmation before the reversal described in its warning text.
 * Cancelling calls onClose, which removes this form and leaves the return's own dialog open.
 */
function VoidForm({ onVoid, onVoided, onClose }: VoidFormProps) {
  // The reason starts filled in, so the user can confirm at once or overwrite it.
  const form = useForm({ reason: "Administrative Reversal" });
  return (
    <FormDialog
      title="Confirm Void Purchase Return"
      form={form}
      saveLabel="Confirm Void Return"
      danger
      onSave={async ({ reason }) => {
        // The reason comes from the values the form passes to onSave.
        const outcome = await onVoid(reason);
        // On success this closes the parent dialog along with the form. On failure it is skipped,
        // and the outcome is still returned so that FormDialog receives the result.
        if (outcome.success) onVoided();
        return outcome;
      }}
      onClose={onClose}
    >
      <p className={styles.warning}>
        Voiding this purchase return will create an inventory IN movement, post a supplier ledger credit entry, and
        restore unpaid payable. This action is irreversible.
      </p>
      <TextInput label="Reason for Voiding *" data-autofocus {...form.field("reason")} />
    </FormDialog>
  );
}

/**
 * Cost, discount and tax are read from the return's own lines, not looked up again in the original
 * purchase. The total is the one rupee column given the extra "amount" argument, the same role the
 * line total has in the other purchase tables here.
 */
const columns: Column<PurchaseReturnItem>[] = [
  { key: "name", label: "Item Name / SKU", phone: "name", cell: productCell },
  {
    key: "qty",
    label: "Return Qty",
    number: true,
    tight: true,
    // The quantity sent back on this return, with its unit, not the quantity originally bought.
    cell: ({ returnQuantity, unit }) => `${returnQuantity} ${unit}`,
  },
  { key: "cost", label: "Orig Unit Cost", number: true, cell: ({ originalUnitCost }) => formatInr(originalUnitCost) },
  rupeeColumn("discount", "Discount", ({ applicableDiscount }) => applicableDiscount),
  rupeeColumn("taxable", "Taxable", ({ taxableAmount }) => taxableAmount),
  rupeeColumn("tax", "Tax", ({ taxAmount }) => taxAmount),
  rupeeColumn("total", "Total", ({ lineTotal }) => lineTotal, "amount"),
];
