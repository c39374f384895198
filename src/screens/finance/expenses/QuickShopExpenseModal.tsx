import { Button, NativeSelect, TextInput } from "@mantine/core";
import { type ExpenseActor, type ExpenseCategory, expenseEngine } from "../../../engines/expenses/index.ts";
import { nowMs } from "../../../shared/clock.ts";
import { todayKey } from "../../../shared/days.ts";
import { groupIndian, parseAmount } from "../../../shared/money.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { PayModes } from "../../../ui/kit/fields/PayModes.tsx";
import { useEntryDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";

interface QuickShopExpenseModalProps {
  businessId: string;
  actor: ExpenseActor;
  categories: readonly ExpenseCategory[];
  onRecorded(text: string, refusal?: string): void;
  onNewVoucher(): void;
  onClose(): void;
}

/** Money that has just left the drawer: amount, save. */
export function QuickShopExpenseModal({
  businessId,
  actor,
  categories,
  onRecorded,
  onNewVoucher,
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
  useEntryDay(form.values.expenseDate, (expenseDate) => form.set({ expenseDate }));

  const save = (typed: typeof form.values) => {
    const amount = parseAmount(typed.amount);
    const reference = typed.reference.trim();
    const notes = typed.notes.trim();
    const category = categories.find(({ id }) => id === typed.categoryId) ?? categories[0];
    const payeeName = typed.payee.trim() || category?.name || "General Shop Expense";
    const title = `${reference || "EXP"} · ${payeeName}`;
    const note = notes ? `${title} (${notes})` : title;
    const isCash = typed.method === "CASH";
    const paidAt = timeOn(typed.expenseDate);
    const source = isCash ? "GALLAH" : "UPI";
    // A restaurant's drawer stands in its own books, which all of its devices share.
    const { id: drawerEntryId } =
      activeIndustry === "RESTAURANT_CAFE_KESTRAVA"
        ? RestaurantOmniEngine.addKitchenExpense(businessId, {
            category: "PACKAGING_RENT",
            categoryLabel: category?.name ?? "Kharcha",
            amount,
            note,
            paymentMode: isCash ? "CASH" : "UPI",
            createdAt: paidAt,
          })
        : DukanStoreEngine.addPettyExpense(amount, "PACKING_MISC", note, source, paidAt, businessId);
    const refusal = expenseEngine.bookDrawerVoucher(businessId, actor, {
      drawerEntryId,
      title,
      referenceNumber: reference,
      categoryId: category?.id ?? "expcat_misc",
      expenseDate: typed.expenseDate,
      amount,
      method: typed.method,
      internalNotes: notes || undefined,
      payee: { payeeName, isExistingSupplier: false },
    });
    const way = typed.method === "CASH" ? "Cash / Galla" : typed.method;
    onRecorded(`Expense Voucher ${reference} (₹${groupIndian(amount)} via ${way}) recorded live!`, refusal);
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
      <Button variant="subtle" color="accent" onClick={onNewVoucher}>
        GST, bill ya baaki? New Voucher →
      </Button>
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
