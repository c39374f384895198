/** What a person types into an expense voucher, and the voucher that this makes. */
import type {
  ExpenseAttachmentInput,
  ExpenseCategory,
  ExpenseDiscountType,
  ExpenseDraft,
  ExpenseDraftInput,
  ExpenseFrequency,
  ExpensePayee,
  ExpensePaymentMethod,
} from "../../../engines/expenses/index.ts";
import type { Supplier } from "../../../engines/suppliers/index.ts";
import { todayKey } from "../../../shared/days.ts";
import { parseAmount } from "../../../shared/money.ts";
import type { FieldErrors } from "../../../ui/kit/hooks/useForm.ts";

export interface VoucherFields {
  title: string;
  description: string;
  referenceNumber: string;
  categoryId: string;
  expenseDate: string;
  dueDate: string;
  grossAmount: string;
  discountType: ExpenseDiscountType;
  discountValue: string;
  taxRate: string;
  isTaxExempt: boolean;
  isInterState: boolean;
  paymentMethod: ExpensePaymentMethod;
  paidAmount: string;
  paymentReference: string;
  payeeMode: "existing" | "custom" | "none";
  supplierId: string;
  payeeName: string;
  companyName: string;
  mobile: string;
  email: string;
  gstin: string;
  state: string;
  attachments: readonly ExpenseAttachmentInput[];
  isRecurring: boolean;
  frequency: ExpenseFrequency;
  internalNotes: string;
  paymentNotes: string;
}

/** A shop without a GSTIN types what it paid, and nothing comes on top of that. */
export const newVoucher = (categoryId = "", hasGstin = true): VoucherFields => ({
  title: "",
  description: "",
  referenceNumber: "",
  categoryId,
  expenseDate: todayKey(),
  dueDate: "",
  grossAmount: "",
  discountType: "NONE",
  discountValue: "",
  taxRate: hasGstin ? "18" : "0",
  isTaxExempt: false,
  isInterState: false,
  paymentMethod: "BANK_TRANSFER",
  paidAmount: "",
  paymentReference: "",
  payeeMode: "existing",
  supplierId: "",
  payeeName: "",
  companyName: "",
  mobile: "",
  email: "",
  gstin: "",
  state: "Delhi",
  attachments: [],
  isRecurring: false,
  frequency: "MONTHLY",
  internalNotes: "",
  paymentNotes: "",
});

export function fieldsOfVoucher(voucher: ExpenseDraft): VoucherFields {
  const { payee, recurringConfig } = voucher;
  const isSupplier = Boolean(payee?.isExistingSupplier && payee.payeeId);
  return {
    ...newVoucher(voucher.categoryId),
    title: voucher.title,
    description: voucher.description ?? "",
    referenceNumber: voucher.referenceNumber ?? "",
    expenseDate: voucher.expenseDate,
    dueDate: voucher.dueDate ?? "",
    grossAmount: String(voucher.grossAmount),
    discountType: voucher.discountType,
    discountValue: voucher.discountValue ? String(voucher.discountValue) : "",
    taxRate: String(voucher.taxRate),
    isTaxExempt: voucher.isTaxExempt,
    isInterState: voucher.isInterState,
    paymentMethod: voucher.paymentMethod,
    paidAmount: voucher.paidAmount ? String(voucher.paidAmount) : "",
    paymentReference: voucher.paymentReference ?? "",
    payeeMode: isSupplier ? "existing" : payee ? "custom" : "none",
    supplierId: isSupplier ? payee!.payeeId! : "",
    payeeName: payee?.payeeName ?? "",
    companyName: payee?.companyName ?? "",
    mobile: payee?.mobile ?? "",
    email: payee?.email ?? "",
    gstin: payee?.gstin ?? "",
    state: payee?.state || "Delhi",
    attachments: voucher.attachments,
    isRecurring: Boolean(recurringConfig),
    frequency: recurringConfig?.frequency ?? "MONTHLY",
    internalNotes: voucher.internalNotes ?? "",
    paymentNotes: voucher.paymentNotes ?? "",
  };
}

type Choice = Pick<ExpenseCategory, "id" | "name">;

/** A record under a category that was switched off must not look as if it stood under the first one of the list. */
export const choicesWith = (
  filed: Pick<ExpenseDraft, "categoryId" | "categoryName"> | undefined,
  categories: readonly Choice[],
): readonly Choice[] =>
  !filed || categories.some(({ id }) => id === filed.categoryId)
    ? categories
    : [...categories, { id: filed.categoryId, name: `${filed.categoryName} (INACTIVE)` }];

export const rules = (typed: VoucherFields): FieldErrors<VoucherFields> => ({
  title: !typed.title.trim() && "Expense title is required.",
  categoryId: !typed.categoryId && "Category chunein.",
  expenseDate: !typed.expenseDate && "A valid expense date (YYYY-MM-DD) is required.",
  grossAmount: parseAmount(typed.grossAmount) <= 0 && "Kitna kharcha hua, likhein.",
});

/** The amounts that the totals are worked out from. */
export const termsOf = (typed: VoucherFields) => ({
  grossAmount: parseAmount(typed.grossAmount),
  discountType: typed.discountType,
  // What was typed before "No discount" was chosen must not count in secret.
  discountValue: typed.discountType === "NONE" ? 0 : parseAmount(typed.discountValue),
  taxRate: parseAmount(typed.taxRate),
  isTaxExempt: typed.isTaxExempt,
  isInterState: typed.isInterState,
  paymentMethod: typed.paymentMethod,
  paidAmount: parseAmount(typed.paidAmount),
});

function payeeOf(typed: VoucherFields, suppliers: readonly Supplier[]): ExpensePayee | undefined {
  const supplier = typed.payeeMode === "existing" && suppliers.find(({ id }) => id === typed.supplierId);
  if (supplier) {
    const { id, name, companyName, mobile, email, gstin, state } = supplier;
    return { payeeId: id, payeeName: name, companyName, mobile, email, gstin, state, isExistingSupplier: true };
  }
  if (typed.payeeMode !== "custom" || !typed.payeeName.trim()) return undefined;
  const given = (text: string) => text.trim() || undefined;
  return {
    payeeName: typed.payeeName.trim(),
    companyName: given(typed.companyName),
    mobile: given(typed.mobile),
    email: given(typed.email),
    gstin: given(typed.gstin),
    state: given(typed.state),
    isExistingSupplier: false,
  };
}

/** An emptied field is sent as it is, or the voucher would keep what stood there. */
export function inputOf(typed: VoucherFields, suppliers: readonly Supplier[]): ExpenseDraftInput {
  const { title, categoryId, expenseDate, dueDate, attachments, isRecurring, frequency } = typed;
  return {
    ...termsOf(typed),
    title,
    categoryId,
    expenseDate,
    dueDate,
    description: typed.description,
    referenceNumber: typed.referenceNumber,
    paymentReference: typed.paymentReference,
    internalNotes: typed.internalNotes,
    paymentNotes: typed.paymentNotes,
    payee: payeeOf(typed, suppliers) ?? null,
    attachments,
    ...(isRecurring && {
      recurringConfig: {
        title: title.trim() || "Recurring Expense",
        frequency,
        startDate: expenseDate,
        isActive: true,
      },
    }),
  };
}

/** The voucher as it would be saved, for a look at it beforehand. */
export function previewOf(
  typed: VoucherFields,
  suppliers: readonly Supplier[],
  category: ExpenseCategory | undefined,
  totals: Pick<ExpenseDraft, "grandTotal"> & Partial<ExpenseDraft>,
  edited?: ExpenseDraft,
): ExpenseDraft {
  const input = inputOf(typed, suppliers);
  return {
    ...({ businessId: "", createdAt: "", updatedAt: "", createdByUserId: "", createdByUserName: "" } as ExpenseDraft),
    ...totals,
    id: edited?.id ?? "draft_preview_temp",
    expenseNumber: edited ? "EXP-EXISTING" : "EXP-PREVIEW",
    title: typed.title.trim() || "Untitled Expense",
    description: typed.description.trim(),
    referenceNumber: typed.referenceNumber.trim(),
    categoryId: typed.categoryId,
    categoryName: category?.name ?? "General Overhead",
    payee: input.payee ?? undefined,
    expenseDate: typed.expenseDate,
    dueDate: typed.dueDate,
    status: "DRAFT",
    paymentMethod: typed.paymentMethod,
    paymentReference: typed.paymentReference.trim(),
    attachments: typed.attachments as ExpenseDraft["attachments"],
    recurringConfig: typed.isRecurring
      ? ({ frequency: typed.frequency, startDate: typed.expenseDate } as ExpenseDraft["recurringConfig"])
      : undefined,
  };
}
