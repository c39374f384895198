/*
 * Shows the expense vouchers of a business as a filtered, paged table, under figures for profit,
 * dues and GST. Two sources feed it: the list answer held by the vouchers object, for the rows and
 * voucher sums, and the business summary, for profit, the daily chart and the bill counts. Nothing
 * is changed here; buttons and row tools call the vouchers object, whose state decides which
 * dialog opens. The table's columns are built by a function that receives those actions.
 */
import { ActionIcon, Button } from "@mantine/core";
import { CalendarSync, CheckCheck, Pencil, Plus, Tags, Trash2, Zap } from "lucide-react";
import { PROFIT_EVENTS } from "../../../engines/account/profit.ts";
import type { ExpenseDraft } from "../../../engines/expenses/index.ts";
import { dmy } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { InkStat, StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { type Column, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../../ui/kit/lists/Directory.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { ChartBox, TwinBars } from "../../../ui/reports/charts.tsx";
import { businessSummary } from "./businessSummary.ts";
import { isDue, statusTones } from "./ExpenseDetailModal.tsx";
import { isCounted, type Vouchers } from "./useVouchers.ts";

/** All that the shop itself costs, with what is left of its sales. */
export function VoucherList({ vouchers }: { vouchers: Vouchers }) {
  const { businessId, list, categories } = vouchers;
  // These are the rows and counts for the table and its page line. The voucher figures use
  // `counted` from the same answer instead, so they do not depend on which rows the table shows.
  const { expenses, total, totalPages } = list.answer;
  // Read for the whole business, without the list's search or filters. In the profit card,
  // instalment earnings and GST appear as parts only when they are not zero.
  const summary = useStore(() => businessSummary(businessId), PROFIT_EVENTS);
  // On a narrow screen the chart keeps the last five entries: of 12 days, slice(-5) leaves 5 and
  // slice(0) leaves all 12. With fewer than two days no chart is drawn.
  const isNarrow = useNarrow();
  return (
    <Directory
      title="Payment & Expenses"
      line="Kiraya, bijli, staff aur dukan ka har kharcha"
      actions={
        <>
          <Button
            variant="default"
            leftSection={<Tags size={18} aria-hidden />}
            onClick={() => vouchers.openLayer("categories")}
          >
            Categories
          </Button>
          <Button
            variant="default"
            leftSection={<CalendarSync size={18} aria-hidden />}
            onClick={() => vouchers.openLayer("recurring")}
          >
            Recurring
          </Button>
          <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => vouchers.edit("new")}>
            New Voucher
          </Button>
          <Button leftSection={<Zap size={18} aria-hidden />} onClick={() => vouchers.openLayer("quick")}>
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
              ...(summary.instalmentsEarned ? [["EMI byaj", formatInr(summary.instalmentsEarned)] as const] : []),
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
              bars={summary.days
                .slice(isNarrow ? -5 : 0)
                .map((day) => ({ label: day.date, before: day.expenses, now: day.sales }))}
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
        onEdit: vouchers.edit,
        onDelete: vouchers.askToDelete,
        // The row's id goes along because the voucher acted on need not be the one that is open.
        onFinalize: ({ id }) => vouchers.openLayerOf(id, "finalize"),
        onPay: ({ id }) => vouchers.openLayerOf(id, "pay"),
      })}
      rows={expenses}
      keyOf={({ id }) => id}
      selectedKey={vouchers.openId}
      onOpen={({ id }) => vouchers.open(id)}
      empty={{
        text: "Abhi koi kharcha nahi likha.",
        hint: "Quick Kharcha se galla ka kharcha turant likhein.",
        narrowedHint: "Search ya filter badal kar dekhein.",
      }}
      pageText={`Page ${list.page} of ${totalPages} (${total} vouchers)`}
    />
  );
}

/** Sums of the vouchers that the filters leave. */
function VoucherFigures({
  vouchers,
  bills,
  petty,
}: {
  vouchers: readonly ExpenseDraft[];
  /**
   * This count and the next come from the business summary, so they stay the same while a filter
   * narrows the sums beside them.
   */
  bills: number;
  petty: number;
}) {
  // Adds up grand totals, for the full set and for the posted part alike, so that the difference
  // between the two below compares like with like.
  const total = (ones: readonly ExpenseDraft[]) => sumOf(ones, ({ grandTotal }) => grandTotal);
  // A draft says what is planned; nothing of it has been paid, and nothing is owed.
  const posted = vouchers.filter(({ status }) => status === "COMPLETED");
  // Whatever is not COMPLETED ends up here. A completed voucher of 1000 and a draft of 500 give a
  // total of 1500 and 500 planned; at zero the Draft line is left out.
  const planned = total(vouchers) - total(posted);
  // Taken from posted vouchers alone. If 400 of a completed 1000 is paid and 600 outstanding, the
  // card shows 600 with Paid 400 below, and takes its "due" tone because the sum is above zero.
  const due = sumOf(posted, ({ outstandingAmount }) => outstandingAmount);
  const paid = sumOf(posted, ({ paidAmount }) => paidAmount);
  return (
    <>
      <StatCard
        label="Vouchers"
        value={formatInr(total(vouchers))}
        lines={[countOf(vouchers.length, "voucher"), ...(planned > 0 ? [`Draft ${formatInr(planned)}`] : [])]}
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

/**
 * What a row can ask for. Each action gets the whole voucher: editing and deleting pass it on as
 * it is, while finalizing and paying use only its id.
 */
interface Deeds {
  onEdit(voucher: ExpenseDraft): void;
  onDelete(voucher: ExpenseDraft): void;
  onFinalize(voucher: ExpenseDraft): void;
  onPay(voucher: ExpenseDraft): void;
}

/**
 * Builds the columns with the row actions bound in. The `phone` value of a column names its place
 * in the phone layout; payee and dues are hidden there, so a due amount is then seen through the
 * Pay tool.
 */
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
    // An empty payee name counts as missing and falls through to the company name, then to a dash.
    cell: ({ payee }) => payee?.payeeName || payee?.companyName || "–",
  },
  { key: "date", label: "Date", phone: "time", tight: true, cell: ({ expenseDate }) => dmy(expenseDate) },
  {
    key: "status",
    label: "Status",
    phone: "badge",
    // The same statusTones map supplies the choices of the status filter, so a status added to it
    // gets a badge tone and a filter entry together.
    cell: ({ status }) => <StateBadge tone={statusTones[status]}>{status}</StateBadge>,
  },
  {
    key: "due",
    label: "Baaki",
    number: true,
    phone: "hidden",
    // Both tests must hold: a voucher that isCounted rejects shows a dash even if it carries an
    // outstanding amount, and so does one with nothing left to pay.
    cell: (voucher) =>
      isCounted(voucher) && voucher.outstandingAmount > 0 ? formatInr(voucher.outstandingAmount) : "–",
  },
  { key: "amount", label: "Total", number: true, phone: "amount", cell: ({ grandTotal }) => formatInr(grandTotal) },
  {
    key: "tools",
    label: "",
    phone: "tools",
    // The order decides: a voucher that is due gets Pay alone, and only then is DRAFT looked at
    // for the finalize, edit and delete tools. One that is neither gets an empty cell.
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
