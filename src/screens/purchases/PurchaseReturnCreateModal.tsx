/*
 * Lets the user pick quantities from a purchase to send back to the supplier, and books the
 * return. Typed quantities live in the form as text; on each render they are parsed into return
 * items, which feed both the engine's valuation on screen and the booking. Saving first creates a
 * draft return and then, if the switch is on, finalizes it. The id of the last draft is remembered
 * so that a retry with the same entries finalizes that draft instead of creating another.
 */
import { NativeSelect, TextInput } from "@mantine/core";
import { type ReactNode, useRef, useState } from "react";
import {
  type PurchaseDraft,
  type PurchaseLineItem,
  type PurchaseReturn,
  type PurchaseReturnReason,
  purchaseReturnEngine as returns,
} from "../../engines/purchases/index.ts";
import { todayKey } from "../../shared/days.ts";
import { formatInr, parseAmount, roundRupee } from "../../shared/money.ts";
import { DayField } from "../../ui/kit/fields/DayField.tsx";
import { QuantityField } from "../../ui/kit/fields/QuantityField.tsx";
import { SwitchField } from "../../ui/kit/fields/SwitchField.tsx";
import { useEntryDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { useForm } from "../../ui/kit/hooks/useForm.ts";
import { Sums } from "../../ui/kit/layers/EditorPage.tsx";
import { FormDialog } from "../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable } from "../../ui/kit/lists/DataTable.tsx";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";
import { productCell } from "./productCell.tsx";

/**
 * The actor is the user on whose behalf the return is booked. The detail dialog for an existing
 * return extends these props too.
 */
export interface ReturnDialogProps {
  businessId: string;
  actor: { userId: string; userName: string; role: string };
  onClose(): void;
}

/**
 * The defaults in the destructuring are there for the type checker, since the pairs are typed as
 * plain string arrays; every pair does have both values.
 */
const reasons = [
  ["DAMAGED", "Damaged Goods"],
  ["DEFECTIVE", "Defective Product"],
  ["WRONG_PRODUCT", "Wrong Product Delivered"],
  ["EXCESS_QUANTITY", "Excess Quantity Supplied"],
  ["QUALITY_ISSUE", "Quality Discrepancy"],
  ["PRICE_ISSUE", "Price / Tax Discrepancy"],
  ["SUPPLIER_REQUEST", "Supplier Requested Return"],
  ["OTHER", "Other Reason"],
].map(([value = "", label = ""]) => ({ value, label }));

interface PurchaseReturnCreateModalProps extends ReturnDialogProps {
  purchase: PurchaseDraft;
  onReturnCreated(purchaseReturn: PurchaseReturn): void;
}

/** Which pieces of a completed purchase go back, and what they are worth. */
export function PurchaseReturnCreateModal(props: PurchaseReturnCreateModalProps) {
  const { businessId, actor, purchase, onReturnCreated, onClose } = props;
  // Read once, when the dialog mounts, so the limits stay put while the user types. A return
  // booked elsewhere in the meantime is not reflected until the dialog is mounted again.
  const [remaining] = useState(() => {
    const left = purchase.items.map(({ id }): [string, number] => [
      id,
      returns.getReturnableQuantity(businessId, purchase.id, id).remainingQuantity,
    ]);
    return new Map(left);
  });
  // Quantities are keyed by purchase line id and kept as typed text, so half-typed input survives.
  // A line that was never touched has no entry.
  const form = useForm({
    reason: "DAMAGED",
    notes: "",
    day: todayKey(),
    isFinal: true,
    quantities: {} as Readonly<Record<string, string>>,
  });
  const { values } = form;
  useEntryDay(values.day, (day) => form.set({ day }));
  // Lines whose quantity does not parse to more than zero are left out. With 2 typed on the first
  // line and 0 on the second, only the first becomes a return item.
  const items = purchase.items
    .map(({ id }) => ({ originalPurchaseItemId: id, returnQuantity: parseAmount(values.quantities[id]) }))
    .filter(({ returnQuantity }) => returnQuantity > 0);
  const reason = values.reason as PurchaseReturnReason;
  // Valued by the engine from the same items that get booked. When it reports no success, the
  // total shows 0 and the breakdown is hidden.
  const worth = returns.calculatePurchaseReturn(businessId, purchase, reason, values.notes, items);
  /** A refused completion leaves its draft behind; the next try completes that one. */
  const sent = useRef<{ typed: string; returnId: string }>(undefined);

  const book = () => {
    // A fingerprint of the entries that go into the draft. The finalize switch is deliberately not
    // part of it, so flipping the switch after a draft was made still finds that draft, while
    // changing a quantity, reason, note or day leads to a new one.
    const typed = JSON.stringify([items, reason, values.notes, values.day]);
    const known = sent.current?.typed === typed ? returns.getPurchaseReturn(businessId, sent.current.returnId) : null;
    const input = {
      originalPurchaseId: purchase.id,
      reason,
      reasonNotes: values.notes,
      returnDate: values.day,
      items,
    };
    // A remembered draft is wrapped in the same shape as a fresh result, so the steps below need
    // not tell them apart. If the engine no longer finds it, known is null and a new draft is
    // created.
    const draft = known
      ? { success: true as const, purchaseReturn: known }
      : returns.createPurchaseReturnDraft(businessId, input, actor);
    if (!draft.success) return draft;
    const returnId = draft.purchaseReturn.id;
    // Must be stored before finalizing: if that step is refused, the next attempt needs this id to
    // avoid a duplicate draft.
    sent.current = { typed, returnId };
    if (!values.isFinal) return draft;
    const by = { actorUserId: actor.userId, actorUserName: actor.userName, actorRole: actor.role };
    return returns.finalizePurchaseReturn({ businessId, returnId, ...by });
  };
  const save = async () => {
    // Stops before anything is booked, so an empty return never creates a draft.
    if (items.length === 0) return "Please specify return quantity for at least one item.";
    const outcome = await bookAndSave(businessId, undefined, book);
    if (outcome.success) onReturnCreated(outcome.purchaseReturn);
    return outcome;
  };

  // A remaining quantity of 0 is falsy, so fully returned lines are passed over and the focus
  // lands on the first line that can still be edited.
  const first = purchase.items.find(({ id }) => remaining.get(id));
  const quantityField = (line: PurchaseLineItem) => {
    const most = remaining.get(line.id) ?? 0;
    if (most === 0) return "Fully Returned";
    return (
      <QuantityField
        autoFocus={line === first}
        whole={!line.allowDecimal}
        ariaLabel={`Return Qty, ${line.productName}`}
        placeholder="0"
        value={values.quantities[line.id] ?? ""}
        onChange={(typed) => {
          // Typing more than the limit is replaced by the limit: with 5 left, 7 becomes "5".
          // Anything within it is stored exactly as typed.
          const held = parseAmount(typed) > most ? String(most) : typed;
          form.set({ quantities: { ...values.quantities, [line.id]: held } });
        }}
      />
    );
  };
  const estimateOf = ({ id, quantity, unitCost, discountAmount, taxRate }: PurchaseLineItem): number => {
    const back = parseAmount(values.quantities[id]);
    // Takes a proportional share of the line's discount, then adds tax. For 4 of 10 pieces at 100
    // with a discount of 50 and 18% tax: 400 - 20 = 380, times 1.18 is 448.4 before rounding. A
    // purchased quantity of 0 divides by 1 instead. This is a per-line guide; the dialog's total
    // comes from the engine.
    return roundRupee((back * unitCost - (back * discountAmount) / (quantity || 1)) * (1 + taxRate / 100));
  };
  return (
    <FormDialog
      title="Process Purchase Return"
      subtitle={`Purchase #${purchase.purchaseNumber} • Supplier: ${purchase.supplier.supplierName}`}
      form={form}
      columns={3}
      width={940}
      saveLabel={values.isFinal ? "Process & Finalize Return" : "Save Return Draft"}
      onSave={save}
      onClose={onClose}
      total={{
        label: "Grand Total Return",
        note: `${items.length} SKU(s)`,
        amount: worth.success ? worth.grandTotal : 0,
      }}
    >
      <NativeSelect label="Return Reason *" data={reasons} {...form.field("reason")} />
      <DayField label="Return Date" {...form.field("day")} />
      <TextInput label="Reason Notes" placeholder="Additional notes for return log..." {...form.field("notes")} />
      <div data-wide>
        <PageTitle section title="Select Items & Quantities to Return" />
        <DataTable
          label="Items"
          columns={columnsOf(remaining, quantityField, estimateOf)}
          rows={purchase.items}
          keyOf={({ id }) => id}
        />
      </div>
      {worth.success && (
        <div data-wide>
          <Sums
            items={[
              ["Subtotal (Gross)", formatInr(worth.subtotal)],
              ["Taxable Return Value", formatInr(worth.taxableAmount)],
              ["Total Tax Reversal", formatInr(worth.taxTotal)],
            ]}
          />
        </div>
      )}
      <div data-wide>
        <SwitchField
          label="Automatically finalize and post inventory OUT & supplier ledger debit immediately"
          {...form.tick("isFinal")}
        />
      </div>
    </FormDialog>
  );
}

/**
 * Built on each render, because the cells close over the current form values and the limits held
 * by the dialog.
 */
const columnsOf = (
  remaining: ReadonlyMap<string, number>,
  quantityField: (line: PurchaseLineItem) => ReactNode,
  estimateOf: (line: PurchaseLineItem) => number,
): Column<PurchaseLineItem>[] => [
  { key: "name", label: "Product Name / SKU", phone: "name", cell: productCell },
  {
    key: "bought",
    label: "Orig Qty",
    number: true,
    tight: true,
    phone: "hidden",
    cell: ({ quantity, unit }) => `${quantity} ${unit}`,
  },
  {
    key: "most",
    label: "Max Returnable",
    number: true,
    tight: true,
    cell: ({ id, unit }) => `${remaining.get(id)} ${unit}`,
  },
  { key: "cost", label: "Unit Cost (₹)", number: true, cell: ({ unitCost }) => formatInr(unitCost) },
  { key: "back", label: "Return Qty", width: "8rem", phone: "tools", cell: quantityField },
  {
    key: "worth",
    label: "Estimated Credit (₹)",
    number: true,
    phone: "amount",
    cell: (line) => formatInr(estimateOf(line)),
  },
];
