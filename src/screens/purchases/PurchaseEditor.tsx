import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { Eye } from "lucide-react";
import { type KeyboardEvent, useEffect, useRef, useState } from "react";
import { supplierEngine } from "../../engines/parties/index.ts";
import {
  type PurchaseDraft,
  type PurchasePaymentTerms,
  type PurchaseTotals,
  purchaseEngine,
} from "../../engines/purchases/index.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import type { DayKey } from "../../shared/days.ts";
import { dayText } from "../../shared/days.ts";
import { formatInr, parseAmount } from "../../shared/money.ts";
import { isMeasured } from "../../shared/units.ts";
import { countOf } from "../../shared/words.ts";
import { DiscountField } from "../../ui/bills/DiscountField.tsx";
import { AnswerRow } from "../../ui/kit/fields/AnswerRows.tsx";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import { DayField } from "../../ui/kit/fields/DayField.tsx";
import { EntryGrid } from "../../ui/kit/fields/EntryGrid.tsx";
import { InkKey, KeyRow, MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { QuantityField } from "../../ui/kit/fields/QuantityField.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { useEntryDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { useForm } from "../../ui/kit/hooks/useForm.ts";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../ui/kit/layers/Confirm.tsx";
import { EditorPage, Sums } from "../../ui/kit/layers/EditorPage.tsx";
import { PageBar } from "../../ui/kit/layers/PageHeader.tsx";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { dueDateOf, type EditorFields, fieldsOfPurchase, inputOf, newPurchase, withProduct } from "./editorFields.ts";
import { PurchasePreviewModal } from "./PurchasePreviewModal.tsx";
import styles from "./Purchases.module.css";
import { fileCounterGoods, findCounterGoods, findProducts, findSuppliers, supplierOption } from "./search.ts";

interface PurchaseEditorProps {
  businessId: string;
  actor: { userId: string; userName: string; role: string };
  /** The draft being changed; none for a new purchase. */
  purchase?: PurchaseDraft | undefined;
  /** What was typed when somebody left for another screen in the middle of it. */
  typed?: EditorFields | undefined;
  onType(typed: EditorFields): void;
  /** Told of the stored draft; `isFinal` when it shall be completed right away. */
  onSaved(draft: PurchaseDraft, isFinal: boolean): void;
  onLeave(): void;
}

const terms: readonly { value: PurchasePaymentTerms; label: string }[] = [
  { value: "CASH", label: "Cash" },
  { value: "CREDIT", label: "Udhaar" },
  { value: "PARTIAL", label: "Thoda abhi" },
];

/** A supplier's bill typed in: Enter leads from field to field, and the engine says at each key what it comes to. */
export function PurchaseEditor(props: PurchaseEditorProps) {
  const { businessId, actor, purchase, onType, onSaved, onLeave } = props;
  const [start] = useState(() => (purchase ? fieldsOfPurchase(purchase) : newPurchase()));
  const form = useForm<EditorFields>(props.typed ?? start);
  const isNarrow = useNarrow();
  const { values } = form;
  useEntryDay(values.purchaseDate, (purchaseDate) => form.set({ purchaseDate }), !purchase);
  const hasTyped = values !== start;
  useEffect(() => {
    if (hasTyped) onType(values);
  });
  // Whoever comes back to a bill goes on with its lines.
  useEffect(() => {
    if (start.supplierId || props.typed?.supplierId) nextLineIn(page.current)?.focus();
  }, [start, props.typed]);
  const { lines, paymentTerms } = values;
  const [isPreview, setPreview] = useState(false);
  const [isLeaving, setLeaving] = useState(false);
  const toast = useToast(4000, "purchases");
  const page = useRef<HTMLDivElement>(null);
  const billNumber = useRef<HTMLInputElement>(null);

  const productOf = (productId: string) => productCatalogEngine.getProductById(businessId, productId);
  const supplier = values.supplierId ? supplierEngine.getSupplierById(businessId, values.supplierId) : undefined;
  const input = inputOf(values);
  const totals = purchaseEngine.calculatePurchaseTotals(
    businessId,
    { state: supplier?.state, gstin: supplier?.gstin, creditDays: supplier?.creditDays },
    input.items,
    input.orderDiscountType,
    input.orderDiscountValue,
    paymentTerms,
    input.creditDays,
    input.paidAmount,
  );

  const missing = (): string | undefined => {
    if (supplier?.status !== "ACTIVE") {
      form.refuse({ supplierId: "Supplier chunein." });
      return "Please select a supplier for the purchase draft.";
    }
    if (lines.length === 0) return "Purchase draft must contain at least one product line item.";
    const empty = lines.find(({ quantity }) => !(quantity > 0));
    if (empty) return `Quantity for product "${productOf(empty.productId)?.name}" must be greater than zero.`;
    const number = values.supplierInvoiceNumber.trim();
    const { isDuplicateSupplierInvoiceNumber } = purchaseEngine;
    if (isDuplicateSupplierInvoiceNumber(businessId, supplier.id, number, purchase?.id, values.purchaseDate)) {
      form.refuse({ supplierInvoiceNumber: "Yeh bill number pehle se hai." });
      return `Supplier Invoice Number "${number}" already exists for this supplier.`;
    }
    return undefined;
  };

  const save = (isFinal: boolean) => {
    const refusal = missing();
    if (refusal) return toast.error(refusal);
    const outcome = purchase
      ? purchaseEngine.updatePurchaseDraft(businessId, { id: purchase.id, ...input }, actor)
      : purchaseEngine.createPurchaseDraft(businessId, input, actor);
    if (outcome.success) return onSaved(outcome.draft, isFinal);
    toast.error(outcome.message || `Failed to ${purchase ? "update" : "create"} purchase draft.`);
  };

  const add = (productId: string): string | undefined => {
    const { userId: id, userName: name } = actor;
    const product = productOf(fileCounterGoods(businessId, productId, { id, name }));
    if (!product) return undefined;
    const [next, key] = withProduct(lines, product);
    form.set({ lines: next });
    return key;
  };
  const scan = (code: string) => {
    const goods = [...findProducts(businessId, code), ...findCounterGoods(businessId, code)];
    const found = goods.find(({ barcode }) => barcode === code);
    if (found) add(found.id);
    else toast.warning(`Barcode ${code} kisi product par nahi hai. Pehle use Products mein jodein.`);
  };

  const chooseSupplier = (supplierId: string | null) => {
    const chosen = supplierId ? supplierEngine.getSupplierById(businessId, supplierId) : undefined;
    if (!chosen) return;
    form.set({ supplierId: chosen.id, creditDays: String(chosen.creditDays || 30), dueDate: "" });
    // The list closes first, and gives the keyboard back to its own field.
    setTimeout(() => billNumber.current?.focus());
  };

  /** Enter goes on to the next field of the bill's head, and from the last one to its lines. */
  const goOn = (event: KeyboardEvent<HTMLDivElement>) => {
    const field = event.target;
    if (event.key !== "Enter" || !(field instanceof HTMLInputElement) || field.ariaExpanded === "true") return;
    event.preventDefault();
    const fields = [...event.currentTarget.querySelectorAll<HTMLInputElement>("input:not([type=hidden])")];
    const next = fields[fields.indexOf(field) + 1] ?? nextLineIn(page.current);
    next?.focus();
  };

  const dueDate = dueDateOf(values);

  return (
    <div ref={page} className={styles.editor}>
      <EditorPage
        bar={
          <PageBar name="Purchases" onBack={() => (hasTyped ? setLeaving(true) : onLeave())}>
            <Button
              variant="subtle"
              color="gray"
              leftSection={<Eye size={18} aria-hidden />}
              onClick={() =>
                supplier && lines.length > 0
                  ? setPreview(true)
                  : toast.error("Please select a supplier and add at least one line item to preview.")
              }
            >
              Preview
            </Button>
          </PageBar>
        }
        head={
          // biome-ignore lint/a11y/noStaticElementInteractions: Enter is only a shorter way for the fields within
          <div className={styles.head} onKeyDown={goOn}>
            <Select
              label={
                <>
                  Supplier
                  {supplier && supplier.totalPayable > 0 && (
                    <span className={styles.aside}>pehle ka dena {formatInr(supplier.totalPayable)}</span>
                  )}
                </>
              }
              data-autofocus
              autoFocus={!values.supplierId}
              searchable
              // On a phone the open list would lie over the lines.
              openOnFocus={!isNarrow}
              limit={50}
              selectFirstOptionOnChange
              placeholder="Naam ya mobile likhein"
              nothingFoundMessage="Kuch nahi mila. Pehle Suppliers mein jodein."
              data={findSuppliers(businessId, supplier).map(supplierOption)}
              error={form.errors.supplierId || undefined}
              value={values.supplierId || null}
              onFocus={(event) => event.currentTarget.select()}
              onChange={chooseSupplier}
            />
            <TextInput ref={billNumber} label="Supplier ka bill no." {...form.field("supplierInvoiceNumber")} />
            <DayField label="Bill ki date" {...form.field("purchaseDate")} />
          </div>
        }
        title={purchase ? purchase.purchaseNumber : "Naya Purchase"}
        state={purchase?.status === "FAILED" ? "Failed" : "Draft"}
        terms={
          <>
            <ChoiceButtons
              label="Payment"
              items={terms}
              value={paymentTerms}
              onChange={(chosen) => form.set({ paymentTerms: chosen })}
            />
            {paymentTerms === "PARTIAL" && <MoneyField label="Abhi diya" {...form.field("paidAmount")} />}
            {paymentTerms !== "CASH" && (
              <div className={styles.pair}>
                <QuantityField
                  whole
                  label="Kitne din"
                  suffix="din"
                  value={values.creditDays}
                  onChange={(creditDays) => form.set({ creditDays, dueDate: "" })}
                />
                <DayField label="Kab tak dena hai" value={dueDate} onChange={(day) => form.set({ dueDate: day })} />
              </div>
            )}
            <DiscountField
              value={values.orderDiscountValue}
              type={values.orderDiscountType === "PERCENTAGE" ? "PERCENT" : "FLAT"}
              onChange={(orderDiscountValue, type) =>
                form.set({ orderDiscountValue, orderDiscountType: type === "PERCENT" ? "PERCENTAGE" : "FIXED" })
              }
            />
            <AnswerRow
              label="Notes & reference"
              value={
                [values.supplierReference, values.notes, values.internalNotes].filter(Boolean).join(" · ") ||
                "Nahi likha"
              }
            >
              <TextInput label="Supplier reference" placeholder="PO number" {...form.field("supplierReference")} />
              <Textarea label="Notes" rows={2} {...form.field("notes")} />
              <Textarea label="Internal notes" rows={2} {...form.field("internalNotes")} />
            </AnswerRow>
          </>
        }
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
          <TotalsBox label={countOf(lines.length, "item")} note={owedText(totals, dueDate)} total={totals.grandTotal}>
            <KeyRow>
              <InkKey onClick={() => save(true)}>Finalize</InkKey>
              <MainButton shortcut="F8" onClick={() => save(false)}>
                Save Draft
              </MainButton>
            </KeyRow>
          </TotalsBox>
        }
      >
        <EntryGrid
          label="Saman"
          lines={lines}
          keyOf={({ key }) => key}
          nameOf={({ productId }) => productOf(productId)?.name ?? `Product ${productId}`}
          unitOf={({ productId }) => productOf(productId)?.unitCode ?? "PCS"}
          columns={[
            {
              key: "quantity",
              label: "Qty",
              width: 5,
              unit: ({ productId }) => {
                const { unitCode = "PCS", allowDecimalQty } = productOf(productId) ?? {};
                return isMeasured(unitCode) === !!allowDecimalQty ? unitCode : allowDecimalQty ? "" : "PCS";
              },
              value: ({ quantity }) => quantity,
            },
            {
              key: "unitCost",
              label: "Rate",
              width: 10.25,
              decimals: 2,
              value: ({ unitCost }) => unitCost,
              before: ({ productId }) => productOf(productId)?.purchasePrice || undefined,
            },
            {
              key: "discountValue",
              label: "Discount",
              width: 5.5,
              optional: true,
              value: ({ discountValue = 0 }) => discountValue,
            },
            { key: "taxRate", label: "GST", width: 4.5, suffix: "%", value: ({ taxRate = 0 }) => taxRate },
          ]}
          onChange={(key, column, value) =>
            form.set({ lines: lines.map((line) => (line.key === key ? { ...line, [column]: value } : line)) })
          }
          onRemove={(key) => form.set({ lines: lines.filter((line) => line.key !== key) })}
          totalOf={(line) => formatInr(totals.items[lines.indexOf(line)]?.lineTotal ?? 0, "paise")}
          search={{
            placeholder: "Naam likhein ya barcode scan karein",
            nothingHint: "Pehle Products & Categories mein jodein.",
            find: (text) => [
              ...findProducts(businessId, text).map(({ id, name, unitCode, purchasePrice, currentStock }) => ({
                id,
                name,
                unit: unitCode,
                notes: [`Stock ${currentStock}`, `pehle ${formatInr(purchasePrice, "paise")}`],
              })),
              ...findCounterGoods(businessId, text).map(({ id, name, unit, buyingRate, availableQty }) => ({
                id,
                name,
                unit,
                notes: [`Stock ${availableQty}`, `pehle ${formatInr(buyingRate, "paise")}`],
              })),
            ],
            onPick: add,
            onScan: scan,
          }}
        />
      </EditorPage>
      {isPreview && supplier && (
        <PurchasePreviewModal
          draft={{
            id: purchase?.id ?? `preview_temp_${nowMs()}`,
            businessId,
            purchaseNumber: purchase?.purchaseNumber ?? "PUR-PREVIEW",
            supplier: {
              supplierId: supplier.id,
              supplierCode: supplier.supplierCode,
              supplierName: supplier.name,
              companyName: supplier.companyName,
              mobile: supplier.mobile,
              address: supplier.address,
              gstin: supplier.gstin,
              state: supplier.state,
            },
            status: "DRAFT",
            ...totals,
            orderDiscountType: values.orderDiscountType,
            orderDiscountValue: parseAmount(values.orderDiscountValue),
            paymentTerms,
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
          }}
          onSaveDraft={() => save(false)}
          onClose={() => setPreview(false)}
        />
      )}
      {isLeaving && (
        <Confirm
          title="Purchase save nahi hua"
          message="Jo likha hai woh chala jayega."
          confirmLabel="Leave Without Saving"
          cancelLabel="Keep Editing"
          danger
          onConfirm={onLeave}
          onCancel={() => setLeaving(false)}
        />
      )}
    </div>
  );
}

function owedText({ outstandingAmount, grandTotal }: PurchaseTotals, dueDate: DayKey): string {
  if (grandTotal === 0) return "";
  if (outstandingAmount === 0) return "Poora abhi diya";
  const until = dayText(dueDate).slice(0, -5);
  return outstandingAmount === grandTotal ? `Dena hai ${until} tak` : `${formatInr(outstandingAmount)} baaki, ${until}`;
}

const nextLineIn = (page: HTMLElement | null): HTMLInputElement | undefined =>
  [...(page?.querySelectorAll<HTMLInputElement>('[role="combobox"]') ?? [])].at(-1);
