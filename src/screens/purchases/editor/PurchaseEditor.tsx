/*
 * Lays out the page on which a purchase is typed and joins its parts. One bill object from
 * `usePurchaseBill` is shared by head, lines and terms, so a change in one shows in the sums at
 * the next render. This component adds what concerns the page alone: where the keyboard goes, the
 * preview, and the question before leaving typed work. Saving is left to the bill, whether as a
 * draft or to be finalized.
 */
import { Button } from "@mantine/core";
import { Eye } from "lucide-react";
import { useEffect, useRef, useState } from "react";
import { type PurchaseDraft, type PurchaseTotals, supplierOnBill } from "../../../engines/purchases/index.ts";
import type { Supplier } from "../../../engines/suppliers/index.ts";
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { type DayKey, dayText } from "../../../shared/days.ts";
import { formatInr, parseAmount } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { InkKey, KeyRow, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { EditorPage, Sums } from "../../../ui/kit/layers/EditorPage.tsx";
import { LeaveQuestion } from "../../../ui/kit/layers/LeaveQuestion.tsx";
import { PageBar } from "../../../ui/kit/layers/PageHeader.tsx";
import { PurchasePreviewModal } from "../PurchasePreviewModal.tsx";
import styles from "../Purchases.module.css";
import { BillHead } from "./BillHead.tsx";
import { BillLines } from "./BillLines.tsx";
import { BillTerms } from "./BillTerms.tsx";
import { type PurchaseBill, type PurchaseEditorProps, usePurchaseBill } from "./usePurchaseBill.ts";

/** A supplier's bill typed in: Enter leads from its head to its lines, and what it comes to stands below. */
export function PurchaseEditor(props: PurchaseEditorProps) {
  const { purchase, onLeave } = props;
  // Called once and handed down; a second call in a child would hold a separate form, and its
  // typing would not reach these totals.
  const bill = usePurchaseBill(props);
  const { supplier, totals, save } = bill;
  const { lines } = bill.form.values;
  const [isPreview, setPreview] = useState(false);
  const [isLeaving, setLeaving] = useState(false);

  const page = useRef<HTMLDivElement>(null);
  // Looks the field up at the moment of the call, as lines may have come or gone since the last
  // render.
  const goToLines = () => nextLineIn(page.current)?.focus();
  // Fixed at the first render. Were it read anew each time, choosing a supplier on a fresh bill
  // would turn it true and pull the keyboard to the lines, past the bill number. It complements
  // the supplier field, which takes the focus when no supplier is set.
  const [isBegun] = useState(() => !!bill.form.values.supplierId);
  // Whoever comes back to a bill goes on with its lines.
  useEffect(() => {
    // Runs after mounting, since the fields are not in the page before that.
    if (isBegun) nextLineIn(page.current)?.focus();
  }, [isBegun]);

  // `asTyped` cannot do without a supplier, and a bill without lines has nothing to show, so
  // either lack ends in a message.
  const preview = () =>
    supplier && lines.length > 0
      ? setPreview(true)
      : bill.toast.error("Please select a supplier and add at least one line item to preview.");

  // Going back asks first when something was typed and leaves at once otherwise. The preview
  // checks the supplier again because it can be missing in a later render while the preview flag
  // is still set.
  return (
    <div ref={page} className={styles.editor}>
      <EditorPage
        bar={
          <PageBar name="Purchases" onBack={() => (bill.hasTyped ? setLeaving(true) : onLeave())}>
            <Button variant="subtle" color="gray" leftSection={<Eye size={18} aria-hidden />} onClick={preview}>
              Preview
            </Button>
          </PageBar>
        }
        head={<BillHead bill={bill} onFilled={goToLines} />}
        title={purchase ? purchase.purchaseNumber : "Naya Purchase"}
        state={purchase?.status === "FAILED" ? "Failed" : "Draft"}
        terms={<BillTerms bill={bill} />}
        sums={
          <Sums
            items={[
              ["Saman", formatInr(totals.subtotal, "paise")],
              ["Discount", `−${formatInr(totals.totalDiscount, "paise")}`],
              [totals.isInterState ? "IGST" : "CGST + SGST", formatInr(totals.taxTotal, "paise")],
              ["Round-off", formatInr(totals.roundOff, "paise")],
            ]}
          />
        }
        total={
          <TotalsBox
            label={countOf(lines.length, "item")}
            note={owedText(totals, bill.dueDate)}
            total={totals.grandTotal}
          >
            <KeyRow>
              <InkKey onClick={() => save(true)}>Finalize</InkKey>
              <MainButton shortcut="F8" onClick={() => save(false)}>
                Save Draft
              </MainButton>
            </KeyRow>
          </TotalsBox>
        }
      >
        <BillLines bill={bill} />
      </EditorPage>
      {isPreview && supplier && (
        <PurchasePreviewModal
          draft={asTyped(props, bill, supplier)}
          onSaveDraft={() => save(false)}
          onClose={() => setPreview(false)}
        />
      )}
      {isLeaving && <LeaveQuestion title="Purchase save nahi hua" onLeave={onLeave} onStay={() => setLeaving(false)} />}
    </div>
  );
}

/** The document as it would be stored now. */
function asTyped(
  { businessId, purchase, actor }: PurchaseEditorProps,
  { form: { values }, totals, dueDate }: PurchaseBill,
  supplier: Supplier,
): PurchaseDraft {
  // Serves the preview and stores nothing; a new purchase gets a passing id and number. Items and
  // amounts come in with `totals`, and the fields written after that spread win over any of the
  // same name. A blank bill number becomes undefined rather than an empty text.
  return {
    id: purchase?.id ?? `preview_temp_${nowMs()}`,
    businessId,
    purchaseNumber: purchase?.purchaseNumber ?? "PUR-PREVIEW",
    supplier: supplierOnBill(supplier),
    status: "DRAFT",
    ...totals,
    orderDiscountType: values.orderDiscountType,
    orderDiscountValue: parseAmount(values.orderDiscountValue),
    paymentTerms: values.paymentTerms,
    supplierInvoiceNumber: values.supplierInvoiceNumber.trim() || undefined,
    supplierReference: values.supplierReference,
    internalNotes: values.internalNotes,
    notes: values.notes,
    purchaseDate: values.purchaseDate,
    dueDate,
    createdByUserId: actor.userId,
    createdByUserName: actor.userName,
    createdAt: nowIso(),
    updatedAt: nowIso(),
  };
}

function owedText({ outstandingAmount, grandTotal }: PurchaseTotals, dueDate: DayKey): string {
  // Has to come first: an empty bill also has nothing outstanding and would otherwise read as
  // fully paid.
  if (grandTotal === 0) return "";
  if (outstandingAmount === 0) return "Poora abhi diya";
  // Cuts the last five characters of the day text, so this depends on how `dayText` ends and must
  // change along with it.
  const until = dayText(dueDate).slice(0, -5);
  // With a total of 1000, an outstanding 1000 gives the "Dena hai" wording, while an outstanding
  // 400 names the 400 still open.
  return outstandingAmount === grandTotal ? `Dena hai ${until} tak` : `${formatInr(outstandingAmount)} baaki, ${until}`;
}

/**
 * Takes the last combobox in document order, so one placed after the lines would catch the focus
 * instead. Without a page or a match it answers undefined, which the callers pass over.
 */
const nextLineIn = (page: HTMLElement | null): HTMLInputElement | undefined =>
  [...(page?.querySelectorAll<HTMLInputElement>('[role="combobox"]') ?? [])].at(-1);
