/*
 * Creates a new expense draft or edits an existing one, depending on whether a voucher is passed
 * in. The form's values feed three places: the engine's totals in the footer, the voucher preview,
 * and the input that is built on saving. Saving from the preview submits the same form as the
 * dialog, so there is one save path. The supplier list is loaded here because the payee picker,
 * the preview and the save must agree on it.
 */
import { Button, NativeSelect, Select, TextInput } from "@mantine/core";
import { useMemo, useRef, useState } from "react";
import {
  type ExpenseActor,
  type ExpenseCategory,
  type ExpenseDraft,
  expenseEngine,
} from "../../../engines/expenses/index.ts";
import { type Supplier, supplierEngine } from "../../../engines/suppliers/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { useEntryDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { getBusinessProfile } from "../../../utils/onboardingEngine/index.ts";
import { ExpenseVoucherPreviewModal } from "./ExpenseVoucherPreviewModal.tsx";
import { VoucherAnswers } from "./VoucherAnswers.tsx";
import {
  choicesWith,
  fieldsOfVoucher,
  inputOf,
  newVoucher,
  previewOf,
  rules,
  termsOf,
  type VoucherFields,
} from "./voucherForm.ts";

interface VoucherFormModalProps {
  businessId: string;
  actor: ExpenseActor;
  categories: readonly ExpenseCategory[];
  /** The draft that is being changed. */
  voucher?: ExpenseDraft | undefined;
  /**
   * Called with the finished message after the engine has accepted the draft, not on a refusal.
   */
  onSaved(text: string): void;
  onOpenCategories(): void;
  onClose(): void;
}

/**
 * CREDIT is special in this form: choosing it hides the Paid Amount input, since nothing is paid
 * yet.
 */
const methods = [
  { value: "CASH", label: "Cash" },
  { value: "UPI", label: "UPI" },
  { value: "CARD", label: "Card" },
  { value: "BANK_TRANSFER", label: "Bank Transfer" },
  { value: "CREDIT", label: "Udhaar (pay later)" },
  { value: "OTHER", label: "Other" },
];
export function VoucherFormModal(props: VoucherFormModalProps) {
  const { businessId, actor, categories, voucher } = props;
  const hasGstin = Boolean(getBusinessProfile(businessId)?.taxSettings?.gstin);
  // With no categories the new voucher starts with an undefined category id. Whether the business
  // has a GSTIN in its profile is passed along for new vouchers only; a draft starts from its own
  // stored fields.
  const start = voucher ? fieldsOfVoucher(voucher) : newVoucher(categories[0]?.id, hasGstin);
  const form = useForm<VoucherFields>(start, rules);
  const { values } = form;
  useEntryDay(values.expenseDate, (expenseDate) => form.set({ expenseDate }), !voucher);
  // Memoized so that the supplier queries do not run again on each keystroke, only when the
  // business or the draft changes.
  const suppliers = useMemo(() => suppliersFor(businessId, voucher), [businessId, voucher]);
  const [isPreviewed, setPreviewed] = useState(false);
  // The form element belongs to FormDialog, so this button inside it is the way to reach that
  // element.
  const previewKey = useRef<HTMLButtonElement>(null);
  // Worked out from the unsaved values on every render. The footer and the preview share this one
  // result and so cannot show different sums.
  const totals = expenseEngine.calculateExpenseTotals(termsOf(values));
  const category = categories.find(({ id }) => id === values.categoryId);

  // An accepted answer is announced and returned; a refused one is returned at once for the
  // dialog. inputOf may give a null payee: an update passes it on as it is, while a create gets
  // undefined in its place.
  const save = (typed: VoucherFields) => {
    const input = inputOf(typed, suppliers);
    const answer = voucher
      ? expenseEngine.updateExpenseDraft(businessId, voucher.id, actor, input)
      : expenseEngine.createExpenseDraft(businessId, actor, { ...input, payee: input.payee ?? undefined });
    if (!answer.success) return answer;
    const { expenseNumber } = answer.expense;
    props.onSaved(
      voucher
        ? `Expense draft updated successfully (${expenseNumber}).`
        : `Expense voucher ${expenseNumber} created in Draft status.`,
    );
    return answer;
  };

  return (
    <FormDialog
      title={voucher ? `Edit Draft ${voucher.expenseNumber}` : "New Expense Voucher"}
      form={form}
      saveLabel="Save Draft"
      onSave={save}
      onClose={props.onClose}
      total={{
        label: "Grand Total",
        note: `${formatInr(totals.taxableAmount)} + GST ${formatInr(totals.taxAmount)} · Baaki ${formatInr(totals.outstandingAmount)}`,
        amount: totals.grandTotal,
      }}
      answers={<VoucherAnswers form={form} suppliers={suppliers} isNew={!voucher} />}
    >
      <TextInput
        data-wide
        label="Expense Title"
        required
        data-autofocus
        placeholder="Dukan ka kiraya"
        {...form.field("title")}
      />
      <MoneyField label="Amount (₹)" {...form.field("grossAmount")} />
      <CategorySelect
        form={form}
        categories={choicesWith(voucher, categories)}
        onOpenCategories={props.onOpenCategories}
      />
      <DayField label="Expense Date" required {...form.field("expenseDate")} />
      <DayField label="Due Date" clearable {...form.field("dueDate")} />
      <NativeSelect label="Payment Method" data={methods} {...form.field("paymentMethod")} />
      {values.paymentMethod !== "CREDIT" && (
        <MoneyField label="Paid Amount (₹)" placeholder="0" {...form.field("paidAmount")} />
      )}
      <TextInput
        data-wide
        label="Payment Reference"
        placeholder="UTR, cheque number"
        {...form.field("paymentReference")}
      />
      <Button data-wide variant="default" ref={previewKey} onClick={() => setPreviewed(true)}>
        Preview Voucher
      </Button>
      {isPreviewed && (
        <ExpenseVoucherPreviewModal
          isOpen
          draft={previewOf(values, suppliers, category, totals, voucher)}
          onConfirm={() => {
            // The preview is closed before the form is submitted, so a message about a wrong field
            // is not hidden behind it.
            setPreviewed(false);
            // requestSubmit fires the submit event as a submit button would; the plain submit
            // method would skip that event and with it the dialog's handling.
            previewKey.current?.form?.requestSubmit();
          }}
          onClose={() => setPreviewed(false)}
        />
      )}
    </FormDialog>
  );
}

/** Whom the shop buys from now, and whom the draft names already: saving it must not lose its payee. */
function suppliersFor(businessId: string, voucher: ExpenseDraft | undefined): Supplier[] {
  // Active suppliers by name, at most 1000. A draft's payee can be missing because it is inactive
  // or beyond that limit.
  const { suppliers } = supplierEngine.querySuppliers({ businessId, status: "ACTIVE", sortBy: "name", limit: 1000 });
  const payeeId = voucher?.payee?.payeeId;
  // True when the draft names a payee id that the list lacks. With s1 and s2 listed and a draft
  // for s9, s9 is looked up and appended, giving s1, s2, s9. A lookup that finds nothing leaves
  // the list as queried.
  const known = payeeId && !suppliers.some(({ id }) => id === payeeId);
  const payee = known ? supplierEngine.getSupplierById(businessId, payeeId) : undefined;
  return payee ? [...suppliers, payee] : suppliers;
}

/**
 * Marks the last entry of the category list, which is an action and not a category. It must differ
 * from every category id.
 */
const another = "+";

function CategorySelect({
  form,
  categories,
  onOpenCategories,
}: {
  form: ReturnType<typeof useForm<VoucherFields>>;
  categories: readonly Pick<ExpenseCategory, "id" | "name">[];
  onOpenCategories(): void;
}) {
  // The form's own onChange is taken out and wrapped, so that the "+" entry opens the category
  // manager and never becomes the voucher's categoryId. An empty id is dropped too, which keeps
  // the earlier choice.
  const { onChange, ...field } = form.field("categoryId");
  return (
    <Select
      label="Category"
      required
      searchable
      allowDeselect={false}
      data={[
        ...categories.map(({ id, name }) => ({ value: id, label: name })),
        { value: another, label: "+ Category" },
      ]}
      {...field}
      onChange={(id) => (id === another ? onOpenCategories() : id && onChange(id))}
    />
  );
}
