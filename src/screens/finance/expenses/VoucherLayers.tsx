/*
 * Renders whichever dialog the shared voucher state calls for, above the expense list. That state,
 * held by the vouchers object, is read here and changed only through its functions; this component
 * has none of its own. Most dialogs hang on the single `layer` name, so two of those cannot show
 * together, while the delete question, the counter entry and the voucher form each hang on a value
 * of their own. Results come back through callbacks that turn them into a message or a further
 * step.
 */
import { Button } from "@mantine/core";
import type { ExpenseDraft } from "../../../engines/expenses/index.ts";
import { dmy } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { ExpenseCategoryManager } from "./ExpenseCategoryManager.tsx";
import { ExpenseDetailModal } from "./ExpenseDetailModal.tsx";
import { FinalizeExpenseModal } from "./FinalizeExpenseModal.tsx";
import { PayExpenseDueModal } from "./PayExpenseDueModal.tsx";
import { QuickShopExpenseModal } from "./QuickShopExpenseModal.tsx";
import { RecurringExpensesModal } from "./RecurringExpensesModal.tsx";
import type { Vouchers } from "./useVouchers.ts";
import { VoidExpenseModal } from "./VoidExpenseModal.tsx";
import { VoucherFormModal } from "./VoucherFormModal.tsx";

interface VoucherLayersProps {
  /**
   * The state and the actions come from one object, so the list and these dialogs work on the same
   * opened voucher.
   */
  vouchers: Vouchers;
  /** Where the drawer's own entries are corrected. */
  onOpenDrawer(): void;
}

/** The voucher that is looked at, and every form and question over the list. */
export function VoucherLayers({ vouchers, onOpenDrawer }: VoucherLayersProps) {
  // The detail view needs an open id and no layer, so it gives way while its voucher is being
  // finalized, voided or paid. Those three work on `opened`; the pay dialog is not rendered at all
  // without it. `edited` holds a draft, or "new", which is turned into an undefined voucher so
  // that the form creates instead of updating.
  const { businessId, actor, categories, opened, layer, edited, unwanted, say, openLayer } = vouchers;
  // Handed to the dialogs that hang on `layer`. The detail view and the counter entry get
  // `vouchers.close` instead, because they hang on what is open and not on a layer.
  const close = vouchers.closeLayer;
  return (
    <>
      {unwanted && (
        <Confirm
          title={`Delete draft "${unwanted.title}"?`}
          message={`${unwanted.expenseNumber} cannot be brought back.`}
          confirmLabel="Delete"
          danger
          onConfirm={() => vouchers.remove(unwanted)}
          onCancel={() => vouchers.askToDelete(undefined)}
        />
      )}
      {vouchers.openId && layer === undefined && (
        <ExpenseDetailModal
          isOpen
          draft={opened}
          onClose={vouchers.close}
          onCancelDraft={vouchers.cancel}
          onOpenFinalizeModal={() => openLayer("finalize")}
          onOpenVoidModal={() => openLayer("void")}
          onPay={() => openLayer("pay")}
        />
      )}
      {vouchers.atCounter && (
        <CounterEntry spent={vouchers.atCounter} onOpenDrawer={onOpenDrawer} onClose={vouchers.close} />
      )}
      {layer === "pay" && opened && (
        <PayExpenseDueModal
          voucher={opened}
          actor={actor}
          onPaid={({ expenseNumber }, amount) => say(`${expenseNumber}: ${formatInr(amount)} diya.`)}
          onClose={close}
        />
      )}
      <FinalizeExpenseModal
        isOpen={layer === "finalize"}
        draft={opened}
        businessId={businessId}
        actor={actor}
        onSuccess={({ expense }) => say(`${expense?.expenseNumber} books me likh diya.`)}
        onClose={close}
      />
      <VoidExpenseModal
        isOpen={layer === "void"}
        expense={opened}
        businessId={businessId}
        actor={actor}
        onVoidSuccess={({ expense }) => vouchers.tellOfVoid(expense!)}
        onClose={close}
      />
      {layer === "quick" && (
        <QuickShopExpenseModal
          businessId={businessId}
          actor={actor}
          categories={categories}
          onRecorded={vouchers.tellOfQuickExpense}
          onNewVoucher={() => {
            // The quick form hangs on `layer` and the full voucher form on `edited`, so moving
            // from one to the other takes both steps: end the layer, then start a new voucher.
            close();
            vouchers.edit("new");
          }}
          onClose={close}
        />
      )}
      <RecurringExpensesModal
        isOpen={layer === "recurring"}
        businessId={businessId}
        actor={actor}
        onDraftGenerated={vouchers.open}
        onClose={close}
      />
      {edited && (
        <VoucherFormModal
          businessId={businessId}
          actor={actor}
          categories={categories}
          voucher={edited === "new" ? undefined : edited}
          onSaved={say}
          onOpenCategories={() => openLayer("categories")}
          onClose={() => vouchers.edit(undefined)}
        />
      )}
      <ExpenseCategoryManager
        isOpen={layer === "categories"}
        businessId={businessId}
        actor={actor}
        onCategoriesUpdated={vouchers.list.refresh}
        onClose={close}
      />
    </>
  );
}

interface CounterEntryProps {
  /**
   * Has the shape of a draft, but was written at the counter and has no voucher behind it, which
   * is why no pay, finalize or void action is offered.
   */
  spent: ExpenseDraft;
  onOpenDrawer(): void;
  onClose(): void;
}

/**
 * Read-only view of a counter expense, with a button that leads to where it can be corrected. The
 * payee row is spread in only when there is a payee; otherwise an empty array adds nothing, and no
 * blank row appears.
 */
const CounterEntry = ({ spent, onOpenDrawer, onClose }: CounterEntryProps) => (
  <Dialog
    title={spent.title}
    subtitle="Counter par likha gaya, voucher nahi hai"
    onClose={onClose}
    footer={
      <Button variant="default" onClick={onOpenDrawer}>
        Dashboard kholein
      </Button>
    }
  >
    <Details
      items={[
        ["Amount", formatInr(spent.grandTotal)],
        ["Date", dmy(spent.expenseDate)],
        ["Category", spent.categoryName],
        ...(spent.payee ? [["Paid to", spent.payee.payeeName] as const] : []),
      ]}
    />
  </Dialog>
);
