/** What the shop itself costs: vouchers from draft to posting, the quick expense from the drawer, and where it all goes. */

import { ActionIcon, Button } from "@mantine/core";
import { CalendarSync, CheckCheck, Pencil, Plus, Tags, Trash2, Zap } from "lucide-react";
import { useMemo, useState } from "react";
import {
  drawerUser,
  EXPENSES_UPDATED_EVENT,
  type ExpenseDraft,
  expenseEngine,
} from "../../../engines/expenses/index.ts";
import { dmy } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { InkStat, StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useDirectory } from "../../../ui/kit/hooks/useDirectory.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { PageTools } from "../../../ui/kit/layers/PageTools.tsx";
import { type Column, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../../ui/kit/lists/Directory.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { ChartBox, TwinBars } from "../../../ui/reports/charts.tsx";
import { businessSummary } from "./businessSummary.ts";
import { ExpenseAnalyticsDashboard } from "./ExpenseAnalyticsDashboard.tsx";
import { ExpenseCategoryManager } from "./ExpenseCategoryManager.tsx";
import { ExpenseDetailModal, isDue, statusTones } from "./ExpenseDetailModal.tsx";
import { FinalizeExpenseModal } from "./FinalizeExpenseModal.tsx";
import { PayExpenseDueModal } from "./PayExpenseDueModal.tsx";
import { QuickShopExpenseModal } from "./QuickShopExpenseModal.tsx";
import { RecurringExpensesModal } from "./RecurringExpensesModal.tsx";
import { VoidExpenseModal } from "./VoidExpenseModal.tsx";
import { VoucherFormModal } from "./VoucherFormModal.tsx";

type Tab = "vouchers" | "analytics";
type Layer = "quick" | "categories" | "recurring" | "finalize" | "void" | "pay";

export default function ExpenseManagerScreen({ businessId, actor: person }: ViewProps<"finance-expenses">) {
  const [tab, showTab] = useState<Tab>("vouchers");
  const actor = useMemo(
    () => ({ userId: person.id || "usr_current", userName: person.name || "Shop Owner", role: person.role }),
    [person],
  );
  const list = useDirectory(
    { search: "", categoryId: "", status: "" },
    (criteria) => {
      const found = expenseEngine.listExpenses({ businessId, ...criteria, limit: 10 });
      const all = expenseEngine.listExpenses({ businessId, ...criteria, page: 1, limit: Math.max(1, found.total) });
      return { ...found, counted: all.expenses.filter(isCounted) };
    },
    EXPENSES_UPDATED_EVENT,
  );
  const [layer, setLayer] = useState<Layer>();
  const [openId, setOpenId] = useState<string>();
  /** "new", or the draft that is being changed. */
  const [edited, setEdited] = useState<"new" | ExpenseDraft>();
  const [unwanted, setUnwanted] = useState<ExpenseDraft>();
  const toast = useToast();
  const say = useSavedToast();

  const categories = expenseEngine.listExpenseCategories(businessId);
  const open = openId ? expenseEngine.getExpenseDraft(businessId, openId) : undefined;
  const summary = businessSummary(businessId);
  const { expenses, total, totalPages } = list.answer;
  const close = () => setLayer(undefined);

  const cancel = (id: string) => {
    const answer = expenseEngine.cancelExpenseDraft(businessId, id, actor, "Cancelled by user");
    if (!answer.success) return toast.error(answer.error || "Failed to cancel draft");
    setOpenId(undefined);
    void say("Expense draft cancelled.");
  };
  const remove = ({ id }: ExpenseDraft) => {
    const answer = expenseEngine.deleteExpenseDraft(businessId, id, actor);
    if (!answer.success) return answer.error || "Failed to delete draft";
    setUnwanted(undefined);
    return void say("Expense draft deleted.");
  };
  const voided = ({ expenseNumber, createdByUserId, drawerEntryId }: ExpenseDraft) => {
    if (createdByUserId !== drawerUser) return void say(`${expenseNumber} void ho gaya, paisa wapas likh diya.`);
    if (drawerEntryId && expenseEngine.removeDrawerEntry(businessId, drawerEntryId, actor.userName)) {
      return void say(`${expenseNumber} void ho gaya. Galla ka kharcha Recycle Bin me hai.`);
    }
    // An older one does not know its entry in the drawer.
    toast.warning(`${expenseNumber} void ho gaya. Galla me yeh kharcha abhi likha hai, use Bills History se hatayein.`);
  };
  const recorded = (text: string, refusal?: string) => {
    if (refusal) toast.warning(`Galla ka kharcha likh diya. Voucher nahi bana: ${refusal}`);
    else void say(text);
  };

  return (
    <>
      <PageTools>
        <Tabs<Tab>
          label="Expenses"
          value={tab}
          onChange={showTab}
          items={[
            { value: "vouchers", label: "Vouchers" },
            { value: "analytics", label: "Analytics" },
          ]}
        />
      </PageTools>
      {tab === "analytics" ? (
        <ExpenseAnalyticsDashboard businessId={businessId} onViewExpenseDetail={setOpenId} />
      ) : (
        <Directory
          title="Payment & Expenses"
          line="Kiraya, bijli, staff aur dukan ka har kharcha"
          actions={
            <>
              <Button
                variant="default"
                leftSection={<Tags size={18} aria-hidden />}
                onClick={() => setLayer("categories")}
              >
                Categories
              </Button>
              <Button
                variant="default"
                leftSection={<CalendarSync size={18} aria-hidden />}
                onClick={() => setLayer("recurring")}
              >
                Recurring
              </Button>
              <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => setEdited("new")}>
                New Voucher
              </Button>
              <Button leftSection={<Zap size={18} aria-hidden />} onClick={() => setLayer("quick")}>
                Quick Kharcha
              </Button>
            </>
          }
          figures={
            <>
              <InkStat
                label="Profit, ab tak"
                amount={summary.netProfit}
                parts={[
                  ["Sales", formatInr(summary.totalSales)],
                  ["Maal", formatInr(summary.goodsCost)],
                  ...(summary.gst ? [["GST", formatInr(summary.gst)] as const] : []),
                  ["Kharcha", formatInr(summary.totalExpenses)],
                ]}
              />
              <VoucherFigures vouchers={list.answer.counted} bills={summary.billCount} petty={summary.pettyCount} />
            </>
          }
          drawing={
            summary.days.length > 1 && (
              <ChartBox title="Sales aur kharcha, din ke hisaab se" legend={{ before: "Kharcha", now: "Sales" }}>
                <TwinBars
                  names={{ before: "Kharcha", now: "Sales" }}
                  bars={summary.days.map((day) => ({ label: day.date, before: day.expenses, now: day.sales }))}
                />
              </ChartBox>
            )
          }
          list={list}
          search="Search number, title, payee, category..."
          filters={{
            categoryId: [["", "All Categories"], ...categories.map(({ id, name }) => [id, name] as const)],
            status: [["", "All Statuses"], ...Object.keys(statusTones).map((status) => [status, status] as const)],
          }}
          label="Expense vouchers"
          columns={columnsOf({
            onEdit: setEdited,
            onDelete: setUnwanted,
            onFinalize: ({ id }) => {
              setOpenId(id);
              setLayer("finalize");
            },
            onPay: ({ id }) => {
              setOpenId(id);
              setLayer("pay");
            },
          })}
          rows={expenses}
          keyOf={({ id }) => id}
          selectedKey={openId}
          onOpen={({ id }) => setOpenId(id)}
          empty={{
            text: "Abhi koi kharcha nahi likha.",
            hint: "Quick Kharcha se galla ka kharcha turant likhein.",
            narrowedHint: "Search ya filter badal kar dekhein.",
          }}
          pageText={`Page ${list.page} of ${totalPages} (${total} vouchers)`}
        />
      )}

      {unwanted && (
        <Confirm
          title={`Delete draft "${unwanted.title}"?`}
          message={`${unwanted.expenseNumber} cannot be brought back.`}
          confirmLabel="Delete"
          danger
          onConfirm={() => remove(unwanted)}
          onCancel={() => setUnwanted(undefined)}
        />
      )}
      {openId && layer === undefined && (
        <ExpenseDetailModal
          isOpen
          draft={open}
          onClose={() => setOpenId(undefined)}
          onCancelDraft={cancel}
          onOpenFinalizeModal={() => setLayer("finalize")}
          onOpenVoidModal={() => setLayer("void")}
          onPay={() => setLayer("pay")}
        />
      )}
      {layer === "pay" && open && (
        <PayExpenseDueModal
          voucher={open}
          actor={actor}
          onPaid={({ expenseNumber }, amount) => void say(`${expenseNumber}: ${formatInr(amount)} diya.`)}
          onClose={close}
        />
      )}
      <FinalizeExpenseModal
        isOpen={layer === "finalize"}
        draft={open}
        businessId={businessId}
        actor={actor}
        onSuccess={({ expense }) => void say(`${expense?.expenseNumber} books me likh diya.`)}
        onClose={close}
      />
      <VoidExpenseModal
        isOpen={layer === "void"}
        expense={open}
        businessId={businessId}
        actor={actor}
        onVoidSuccess={({ expense }) => voided(expense!)}
        onClose={close}
      />
      {layer === "quick" && (
        <QuickShopExpenseModal
          businessId={businessId}
          actor={actor}
          categories={categories}
          onRecorded={recorded}
          onClose={close}
        />
      )}
      <RecurringExpensesModal
        isOpen={layer === "recurring"}
        businessId={businessId}
        actor={actor}
        onDraftGenerated={setOpenId}
        onClose={close}
      />
      {edited && (
        <VoucherFormModal
          businessId={businessId}
          actor={actor}
          categories={categories}
          voucher={edited === "new" ? undefined : edited}
          onSaved={(text) => void say(text)}
          onOpenCategories={() => setLayer("categories")}
          onClose={() => setEdited(undefined)}
        />
      )}
      <ExpenseCategoryManager
        isOpen={layer === "categories"}
        businessId={businessId}
        actor={actor}
        onCategoriesUpdated={list.refresh}
        onClose={close}
      />
    </>
  );
}

/** What was cancelled or voided counts no more. */
const isCounted = ({ status }: ExpenseDraft): boolean => status !== "CANCELLED" && status !== "VOIDED";

/** Sums of the vouchers that the filters leave. */
function VoucherFigures({
  vouchers,
  bills,
  petty,
}: {
  vouchers: readonly ExpenseDraft[];
  bills: number;
  petty: number;
}) {
  const due = sumOf(vouchers, ({ outstandingAmount }) => outstandingAmount);
  const paid = sumOf(vouchers, ({ paidAmount }) => paidAmount);
  return (
    <>
      <StatCard
        label="Vouchers"
        value={formatInr(sumOf(vouchers, ({ grandTotal }) => grandTotal))}
        lines={[countOf(vouchers.length, "voucher")]}
      />
      <StatCard
        label="Baaki dena"
        value={formatInr(due)}
        lines={[`Paid ${formatInr(paid)}`]}
        tone={due > 0 ? "due" : "plain"}
      />
      <StatCard
        label="GST on expenses"
        value={formatInr(sumOf(vouchers, ({ taxAmount }) => taxAmount))}
        lines={[`${countOf(bills, "bill")}, ${countOf(petty, "galla kharcha", "galla kharche")}`]}
      />
    </>
  );
}

interface Deeds {
  onEdit(voucher: ExpenseDraft): void;
  onDelete(voucher: ExpenseDraft): void;
  onFinalize(voucher: ExpenseDraft): void;
  onPay(voucher: ExpenseDraft): void;
}

const columnsOf = ({ onEdit, onDelete, onFinalize, onPay }: Deeds): Column<ExpenseDraft>[] => [
  {
    key: "title",
    label: "Voucher",
    phone: "name",
    cell: ({ title, expenseNumber, categoryName }) => (
      <NameCell name={title}>
        {expenseNumber} · {categoryName}
      </NameCell>
    ),
  },
  {
    key: "payee",
    label: "Payee",
    phone: "hidden",
    cell: ({ payee }) => payee?.payeeName || payee?.companyName || "–",
  },
  { key: "date", label: "Date", phone: "time", tight: true, cell: ({ expenseDate }) => dmy(expenseDate) },
  {
    key: "status",
    label: "Status",
    phone: "badge",
    cell: ({ status }) => <StateBadge tone={statusTones[status]}>{status}</StateBadge>,
  },
  {
    key: "due",
    label: "Baaki",
    number: true,
    phone: "hidden",
    cell: (voucher) =>
      isCounted(voucher) && voucher.outstandingAmount > 0 ? formatInr(voucher.outstandingAmount) : "–",
  },
  { key: "amount", label: "Total", number: true, phone: "amount", cell: ({ grandTotal }) => formatInr(grandTotal) },
  {
    key: "tools",
    label: "",
    phone: "tools",
    cell: (voucher) =>
      isDue(voucher) ? (
        <RowTool
          label="Pay"
          hint={`Pay ${formatInr(voucher.outstandingAmount)} of ${voucher.title}`}
          onClick={() => onPay(voucher)}
        />
      ) : voucher.status === "DRAFT" ? (
        <ActionIcon.Group>
          <IconTool label="Finalize Expense" of={voucher.title} icon={CheckCheck} onClick={() => onFinalize(voucher)} />
          <IconTool label="Edit Draft" of={voucher.title} icon={Pencil} onClick={() => onEdit(voucher)} />
          <IconTool label="Delete Draft" of={voucher.title} icon={Trash2} onClick={() => onDelete(voucher)} />
        </ActionIcon.Group>
      ) : undefined,
  },
];
