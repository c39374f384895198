import { ActionIcon, Button } from "@mantine/core";
import { CheckCheck, Pencil, Plus, Trash2 } from "lucide-react";
import { PROFIT_EVENTS } from "../../../engines/account/profit.ts";
import type { ExpenseDraft } from "../../../engines/expenses/index.ts";
import { dmy, monthName, todayKey } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { type WayToPay, waysToPay } from "../../../shared/waysToPay.ts";
import { countOf } from "../../../shared/words.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { InkStat, StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { spanText } from "../../../ui/kit/hooks/days.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { type Column, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../../ui/kit/lists/Directory.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { ChartBox, Ranks } from "../../../ui/reports/charts.tsx";
import { isDue, statusTones } from "./ExpenseDetailModal.tsx";
import { type Kharcha, monthOfKharcha } from "./kharcha.ts";
import type { Vouchers } from "./useVouchers.ts";

type Month = ReturnType<typeof monthOfKharcha>;

/** All that the shop itself costs, newest first, and where the month's money went. */
export function KharchaList({ vouchers }: { vouchers: Vouchers }) {
  const { businessId, list } = vouchers;
  const { found, total, totalPages, categories } = list.answer;
  const month = useStore(() => monthOfKharcha(businessId), PROFIT_EVENTS);
  const isNarrow = useNarrow();
  const name = monthName(month.month).split(" ")[0]!;
  return (
    <Directory
      title="Payment & Expenses"
      line="Kiraya, bijli, staff aur dukan ka har kharcha"
      actions={
        <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => vouchers.openLayer("quick")}>
          Kharcha
        </Button>
      }
      figures={<MonthFigures name={name} month={month} />}
      aside={
        month.categories.length > 0 && (
          <ChartBox title="Kahan gaya" note={name}>
            <Ranks items={largest(month.categories, isNarrow ? 5 : 9)} />
          </ChartBox>
        )
      }
      list={list}
      search="Search number, title, payee, category..."
      filters={{
        category: [["", "All Categories"], ...categories.map((category) => [category, category] as const)],
        status: [["", "All Statuses"], ...Object.keys(statusTones).map((status) => [status, status] as const)],
      }}
      label="Kharcha"
      columns={columnsOf(isNarrow, {
        onEdit: vouchers.edit,
        onDelete: vouchers.askToDelete,
        onFinalize: ({ id }) => vouchers.openLayerOf(id, "finalize"),
        onPay: ({ id }) => vouchers.openLayerOf(id, "pay"),
      })}
      rows={found}
      keyOf={({ id }) => id}
      selectedKey={vouchers.openId}
      onOpen={({ id }) => vouchers.open(id)}
      empty={{ text: "Abhi koi kharcha nahi likha.", narrowedHint: "Search ya filter badal kar dekhein." }}
      pageText={`Page ${list.page} of ${totalPages} (${total})`}
    />
  );
}

function MonthFigures({ name, month }: { name: string; month: Month }) {
  const { total, atCounter, before, due, dueCount } = month;
  const onPaper = sumOf([total, 0 - atCounter], Number);
  return (
    <>
      <InkStat
        label={`${name} ka kharcha`}
        amount={total}
        parts={
          atCounter && onPaper
            ? [
                ["Counter", formatInr(atCounter)],
                ["Vouchers", formatInr(onPaper)],
              ]
            : []
        }
      />
      {before && (
        <StatCard
          label={`vs ${spanText(before.days.startDate, before.days.endDate).replace(/ \d{4}$/, "")}`}
          value={before.formattedChange}
          tone={before.trendDirection === "UP" ? "warn" : before.trendDirection === "DOWN" ? "paid" : "plain"}
          lines={[`${formatInr(before.amount)} then`]}
        />
      )}
      <StatCard
        label="Baaki dena"
        value={formatInr(due)}
        tone={due > 0 ? "due" : "plain"}
        lines={dueCount > 0 ? [countOf(dueCount, "voucher")] : []}
      />
      <StatCard
        label="GST on expenses"
        value={formatInr(month.tax)}
        lines={month.taxedCount > 0 ? [countOf(month.taxedCount, "voucher")] : []}
      />
    </>
  );
}

/** The largest ones; the rest together, so that the bars still come to the month's sum. */
function largest(categories: Month["categories"], count: number) {
  const rest = categories.slice(count);
  if (rest.length < 2) return categories;
  return [...categories.slice(0, count), { name: `Aur ${rest.length}`, value: sumOf(rest, ({ value }) => value) }];
}

interface Deeds {
  onEdit(voucher: ExpenseDraft): void;
  onDelete(voucher: ExpenseDraft): void;
  onFinalize(voucher: ExpenseDraft): void;
  onPay(voucher: ExpenseDraft): void;
}

/** "Counter · Cash", "Counter · Owner Pocket", "EXP-000023 · Bank" */
function fromWhere({ voucher, isCounted, paidAmount, paymentMethod }: Kharcha): string {
  const purse = waysToPay[(paymentMethod ?? "CASH") as WayToPay]?.label ?? (!voucher && "Owner Pocket");
  return [voucher?.expenseNumber ?? "Counter", isCounted && paidAmount !== 0 && purse].filter(Boolean).join(" · ");
}

/** At the counter people write what it was for, and seldom more. */
function wordsOf({ voucher, title, categoryName, payee }: Kharcha): { name: string; note: string } {
  const name = voucher ? title : categoryName;
  const others = [payee?.payeeName ?? payee?.companyName, title, categoryName];
  return { name, note: others.find((text) => text && text !== name) ?? "" };
}

const dayOf = (day: string): string => (day.slice(0, 4) === todayKey().slice(0, 4) ? dmy(day).slice(0, -5) : dmy(day));

const columnsOf = (isNarrow: boolean, { onEdit, onDelete, onFinalize, onPay }: Deeds): Column<Kharcha>[] => [
  { key: "date", label: "Date", phone: "time", tight: true, cell: ({ expenseDate }) => dayOf(expenseDate) },
  {
    key: "name",
    label: "Kharcha",
    phone: "name",
    cell: (one) => {
      const { name, note } = wordsOf(one);
      return isNarrow ? name : <NameCell name={name}>{note}</NameCell>;
    },
  },
  {
    key: "from",
    label: "Kahan se",
    tight: true,
    cell: (one) => [fromWhere(one), isNarrow && wordsOf(one).note].filter(Boolean).join(" · "),
  },
  {
    key: "state",
    label: "",
    phone: "badge",
    cell: ({ status, outstandingAmount }) =>
      status !== "COMPLETED" ? (
        <StateBadge tone={statusTones[status]}>{status}</StateBadge>
      ) : outstandingAmount > 0 ? (
        <StateBadge tone="red">BAAKI {formatInr(outstandingAmount)}</StateBadge>
      ) : null,
  },
  {
    key: "amount",
    label: "Total",
    number: true,
    phone: "amount",
    cell: ({ grandTotal, isCounted }) => (isCounted ? <b>{formatInr(grandTotal)}</b> : formatInr(grandTotal)),
  },
  {
    key: "tools",
    label: "",
    phone: "tools",
    cell: (one) =>
      isDue(one) ? (
        <RowTool
          label="Pay"
          hint={`Pay ${formatInr(one.outstandingAmount)} of ${one.title}`}
          onClick={() => onPay(one)}
        />
      ) : one.status === "DRAFT" ? (
        <ActionIcon.Group>
          <IconTool label="Finalize Expense" of={one.title} icon={CheckCheck} onClick={() => onFinalize(one)} />
          <IconTool label="Edit Draft" of={one.title} icon={Pencil} onClick={() => onEdit(one)} />
          <IconTool label="Delete Draft" of={one.title} icon={Trash2} onClick={() => onDelete(one)} />
        </ActionIcon.Group>
      ) : undefined,
  },
];
