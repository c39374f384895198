import { NativeSelect, TextInput } from "@mantine/core";
import { type ExpenseActor, type ExpenseCategory, expenseEngine } from "../../../engines/expenses/index.ts";
import { nowMs } from "../../../shared/clock.ts";
import { todayKey } from "../../../shared/days.ts";
import { groupIndian, parseAmount } from "../../../shared/money.ts";
import { DayField } from "../../../ui/kit/DayField.tsx";
import { FormDialog } from "../../../ui/kit/FormDialog.tsx";
import { MoneyField } from "../../../ui/kit/MoneyField.tsx";
import { PayModes } from "../../../ui/kit/PayModes.tsx";
import { useForm } from "../../../ui/kit/useForm.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { quickFormUser } from "./businessSummary.ts";

interface QuickShopExpenseModalProps {
  businessId: string;
  actor: ExpenseActor;
  categories: readonly ExpenseCategory[];
  onRecorded(text: string, refusal?: string): void;
  onClose(): void;
}

/** Money that has just left the drawer: amount, save. */
export function QuickShopExpenseModal({
  businessId,
  actor,
  categories,
  onRecorded,
  onClose,
}: QuickShopExpenseModalProps) {
  const { activeIndustry } = useIndustry();
  const form = useForm(
    {
      reference: `EXP-${String(nowMs()).slice(-4)}`,
      expenseDate: todayKey(),
      categoryId: categories[0]?.id ?? "",
      amount: "",
      method: "CASH" as "CASH" | "UPI" | "CARD",
      payee: "",
      notes: "",
    },
    ({ amount, expenseDate }) => ({
      amount: parseAmount(amount) <= 0 && "Please enter a valid expense amount greater than ₹0.",
      expenseDate: !expenseDate && "A valid expense date (YYYY-MM-DD) is required.",
    }),
  );

  const save = (typed: typeof form.values, key: string) => {
    const amount = parseAmount(typed.amount);
    const reference = typed.reference.trim();
    const notes = typed.notes.trim();
    const category = categories.find(({ id }) => id === typed.categoryId) ?? categories[0];
    const payeeName = typed.payee.trim() || category?.name || "General Shop Expense";
    const title = `${reference || "EXP"} · ${payeeName}`;
    const refusal = bookVoucher();
    const note = notes ? `${title} (${notes})` : title;
    const isCash = typed.method === "CASH";
    const paidAt = timeOn(typed.expenseDate);
    if (activeIndustry === "RESTAURANT_CAFE_KESTRAVA") {
      // A restaurant's drawer stands in its own books, which all of its devices share.
      RestaurantOmniEngine.addKitchenExpense(businessId, {
        ...{ category: "PACKAGING_RENT", categoryLabel: category?.name ?? "Kharcha", amount, note },
        ...{ paymentMode: isCash ? "CASH" : "UPI", createdAt: paidAt },
      });
    } else {
      DukanStoreEngine.addPettyExpense(amount, "PACKING_MISC", note, isCash ? "GALLAH" : "UPI", paidAt, businessId);
    }
    const way = typed.method === "CASH" ? "Cash / Galla" : typed.method;
    onRecorded(`Expense Voucher ${reference} (₹${groupIndian(amount)} via ${way}) recorded live!`, refusal);

    /** The drawer has given the money whatever the vouchers say to it. */
    function bookVoucher(): string | undefined {
      const by = { ...actor, userId: quickFormUser };
      const made = expenseEngine.createExpenseDraft(businessId, by, {
        ...{ title, referenceNumber: reference, categoryId: category?.id ?? "expcat_misc" },
        ...{ expenseDate: typed.expenseDate, grossAmount: amount, taxRate: 0, isTaxExempt: true },
        ...{ paymentMethod: typed.method, internalNotes: notes || undefined },
        payee: { payeeName, isExistingSupplier: false },
      });
      if (!made.success) return made.error;
      const posted = expenseEngine.finalizeExpense({
        ...{ businessId, expenseId: made.expense.id, idempotencyKey: key, notes: notes || title },
        payments: [{ method: typed.method, amount: made.expense.grandTotal, reference: reference || undefined }],
        ...{ actorUserId: by.userId, actorUserName: by.userName, actorRole: by.role },
      });
      return posted.success ? undefined : posted.error;
    }
  };

  return (
    <FormDialog
      title="Quick Kharcha"
      form={form}
      saveLabel="Save Kharcha"
      onSave={save}
      onClose={onClose}
      total={{
        label: form.values.method === "CASH" ? "Galla se" : `${form.values.method} se`,
        amount: parseAmount(form.values.amount),
      }}
    >
      <MoneyField label="Amount (₹)" required autoFocus {...form.field("amount")} />
      <PayModes
        modes={["CASH", "UPI", "CARD"]}
        value={form.values.method}
        onChange={(method) => form.set({ method })}
      />
      <NativeSelect
        label="Category"
        data={categories.map(({ id, name }) => ({ value: id, label: name }))}
        {...form.field("categoryId")}
      />
      <TextInput label="Paid to" placeholder="Kisko diya" {...form.field("payee")} />
      <DayField label="Date" max={todayKey()} {...form.field("expenseDate")} />
      <TextInput label="Voucher Reference" {...form.field("reference")} />
      <TextInput label="Notes" {...form.field("notes")} />
    </FormDialog>
  );
}

/** The chosen day at the present time: a drawer cleared this morning must still see this afternoon's expense leave. */
function timeOn(day: string): string {
  const time = new Date(nowMs());
  const [year, month, date] = day.split("-").map(Number) as [number, number, number];
  time.setFullYear(year, month - 1, date);
  return time.toISOString();
}
