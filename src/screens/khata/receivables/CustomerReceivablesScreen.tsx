/** What registered customers owe on their bills, bill by bill, and the two taps that bring it in. */
import { Button } from "@mantine/core";
import { Plus, RefreshCw } from "lucide-react";
import { useState } from "react";
import { KHATA_EVENTS } from "../../../engines/account/khata.ts";
import { debtors } from "../../../engines/account/people.ts";
import {
  type AgingAmounts,
  agingNames,
  type Receivable,
  type ReceivablesQuery,
  type ReceivablesSummary,
  receivablesEngine,
} from "../../../engines/receivables/index.ts";
import { SALES_UPDATED_EVENT } from "../../../engines/sales/index.ts";
import { dmy } from "../../../shared/days.ts";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { formatInr } from "../../../shared/money.ts";
import { ShareBar } from "../../../ui/kit/figures/ShareBar.tsx";
import { InkStat, StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useDirectory } from "../../../ui/kit/hooks/useDirectory.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { lazyLayer } from "../../../ui/kit/layers/lazyPart.tsx";
import { type Column, NameCell, rupeeColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../../ui/kit/lists/Directory.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import khata from "../parties/Khata.module.css";
import type { KhataActor } from "../parties/types.ts";
import { withCode } from "../parties/withCode.ts";
import { SuiteButton } from "../suites/SuiteButton.tsx";
import { AgingBadge, ReceivableStatusBadge } from "./badges.tsx";
import { CollectPaymentModal } from "./CollectPaymentModal.tsx";
import { CustomerStatementModal } from "./CustomerStatementModal.tsx";

const Phase10aTester = lazyLayer(() => import("../suites/Phase10aTester.tsx"));
const Phase10bTester = lazyLayer(() => import("../suites/Phase10bTester.tsx"));

interface CustomerReceivablesScreenProps {
  businessId: string;
  businessName: string;
  user: KhataActor;
}

type Criteria = Required<Pick<ReceivablesQuery, "search" | "customerId" | "status" | "agingBucket" | "sortBy">>;
const everything: Criteria = { search: "", customerId: "", status: "ALL", agingBucket: "ALL", sortBy: "dueDate" };

export function CustomerReceivablesScreen({ businessId, businessName, user }: CustomerReceivablesScreenProps) {
  const list = useDirectory<Criteria, { rows: Receivable[]; totalPages?: number }>(
    everything,
    (criteria) => {
      const found = receivablesEngine.queryReceivables({ businessId, ...criteria, sortOrder: "asc" });
      // Whoever looks for money has no use for years of settled bills before it.
      const isSettled = ({ outstandingAmount }: Receivable) => Number(outstandingAmount <= 0);
      return { rows: found.sort((a, b) => isSettled(a) - isSettled(b)) };
    },
    `${KHATA_EVENTS} ${SALES_UPDATED_EVENT}`,
  );
  /** Whose money is being taken: a bill's, a whole account's, or somebody's who is still to be chosen. */
  const [collected, setCollected] = useState<{ customerId?: string; invoiceId?: string }>();
  const [statementOf, setStatementOf] = useState<string>();
  // A suite is read on a wide screen.
  const isNarrow = useNarrow();
  const summary = receivablesEngine.getReceivablesSummary(businessId);
  const customers = debtors(businessId);
  const close = () => setCollected(undefined);

  return (
    <Directory
      title="Customer Receivables"
      badge={isDemonstrationBusiness(businessId) && <StateBadge>Phase 10A Foundation</StateBadge>}
      line={
        isDemonstrationBusiness(businessId)
          ? "Authoritative tracking of customer credit sales, invoice due dates, aging, and payment collections"
          : "Kis grahak se kitna lena hai, kab tak"
      }
      actions={
        <>
          {!isNarrow && isDemonstrationBusiness(businessId) && (
            <>
              <SuiteButton label="Phase 10A Tests (30)" Suite={Phase10aTester} />
              <SuiteButton label="Phase 10B Tests (45)" Suite={Phase10bTester} />
            </>
          )}
          <Button
            variant="subtle"
            color="gray"
            title="Refresh Data"
            leftSection={<RefreshCw size={18} aria-hidden />}
            onClick={list.refresh}
          >
            Refresh
          </Button>
          <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setCollected({})}>
            Collect Payment
          </Button>
        </>
      }
      figures={<Figures summary={summary} />}
      list={list}
      search="Search invoice or customer..."
      filters={{
        customerId: [
          ["", "All Customers"],
          ...customers.map(({ id, name, customerCode }) => [id, withCode(name, customerCode)] as const),
        ],
        status: [
          ["ALL", "All Statuses"],
          ["OPEN", "OPEN (Unpaid)"],
          ["PARTIAL", "PARTIAL"],
          ["OVERDUE", "OVERDUE"],
          ["PAID", "PAID"],
        ],
        agingBucket: [
          ["ALL", "All Aging"],
          ["CURRENT", "Current (Not Overdue)"],
          ["1_30", "1 - 30 Days"],
          ["31_60", "31 - 60 Days"],
          ["61_90", "61 - 90 Days"],
          ["91_180", "91 - 180 Days"],
          ["180_PLUS", "180+ Days"],
        ],
        sortBy: [
          ["dueDate", "Sort by Due Date"],
          ["invoiceDate", "Sort by Invoice Date"],
          ["outstandingAmount", "Sort by Outstanding"],
          ["customerName", "Sort by Customer"],
        ],
      }}
      drawing={summary.totalOutstanding > 0 && <Aging summary={summary} />}
      label="Receivables"
      columns={columnsOf(
        ({ customerId, invoiceId }) => setCollected({ customerId, invoiceId }),
        ({ customerId }) => setStatementOf(customerId),
      )}
      rows={list.answer.rows}
      keyOf={({ invoiceId }) => invoiceId}
      empty={{
        text: "No receivables found",
        hint: "Credit sales finalized in POS will automatically generate customer receivables.",
      }}
    >
      {statementOf && (
        <CustomerStatementModal
          businessId={businessId}
          businessName={businessName}
          customerId={statementOf}
          onCollect={() => {
            setStatementOf(undefined);
            setCollected({ customerId: statementOf });
          }}
          onClose={() => setStatementOf(undefined)}
        />
      )}
      {collected && (
        <CollectPaymentModal
          businessId={businessId}
          user={user}
          preselectedCustomerId={collected.customerId}
          preselectedInvoiceId={collected.invoiceId}
          onSuccess={close}
          onClose={close}
        />
      )}
    </Directory>
  );
}

const Figures = ({ summary }: { summary: ReceivablesSummary }) => {
  const open = summary.openInvoicesCount + summary.overdueInvoicesCount;
  return (
    <>
      <InkStat label="Net Outstanding" amount={summary.totalOutstanding} parts={[["open receivables", String(open)]]} />
      <StatCard
        label="Overdue Amount"
        value={formatInr(summary.totalOverdue)}
        lines={[`${summary.overdueInvoicesCount} past-due invoices`]}
        tone={summary.totalOverdue > 0 ? "due" : "plain"}
      />
      <StatCard
        label="Collected Amount"
        value={formatInr(summary.totalPaid)}
        lines={[`${summary.paidInvoicesCount} invoices fully settled`]}
      />
      <StatCard
        label="Total Receivables"
        value={formatInr(summary.totalReceivables)}
        lines={[`From ${open + summary.paidInvoicesCount} total invoices`]}
      />
    </>
  );
};

const Aging = ({ summary: { agingBreakdown, totalOutstanding } }: { summary: ReceivablesSummary }) => (
  <ShareBar
    title={`Aging Breakdown of Outstanding Balance (${formatInr(totalOutstanding)})`}
    shares={Object.entries(agingNames).map(([field, name]) => {
      const amount = agingBreakdown[field as keyof AgingAmounts];
      return { name, amount, text: formatInr(amount), tone: field === "current" ? "open" : "late" };
    })}
  />
);

const columnsOf = (
  onCollect: (receivable: Receivable) => void,
  onStatement: (receivable: Receivable) => void,
): Column<Receivable>[] => [
  { key: "number", label: "Invoice #", cell: ({ invoiceNumber }) => <b>{invoiceNumber}</b> },
  {
    key: "customer",
    label: "Customer",
    phone: "name",
    cell: ({ customerName, customerCode }) => (
      <NameCell isOwnName name={customerName}>
        {customerCode}
      </NameCell>
    ),
  },
  {
    key: "date",
    label: "Invoice Date",
    tight: true,
    phone: "hidden",
    cell: ({ invoiceDate }) => dmy(invoiceDate),
  },
  {
    key: "due",
    label: "Due Date",
    tight: true,
    phone: "time",
    cell: ({ dueDate, daysOverdue }) => (
      <span className={khata.toned} data-tone={daysOverdue > 0 ? "due" : undefined}>
        {dmy(dueDate)}
      </span>
    ),
  },
  rupeeColumn("original", "Original Amount", ({ originalAmount }) => originalAmount),
  rupeeColumn("paid", "Paid", ({ paidAmount }) => paidAmount),
  {
    key: "open",
    label: "Outstanding",
    number: true,
    phone: "amount",
    cell: ({ outstandingAmount }) =>
      outstandingAmount > 0 ? <b>{formatInr(outstandingAmount)}</b> : formatInr(outstandingAmount),
  },
  {
    key: "status",
    label: "Status",
    phone: "badge",
    cell: (receivable) => <ReceivableStatusBadge receivable={receivable} />,
  },
  { key: "aging", label: "Aging", phone: "hidden", cell: ({ agingBucket }) => <AgingBadge bucket={agingBucket} /> },
  {
    key: "tools",
    label: "Actions",
    phone: "tools",
    cell: (receivable) => (
      <span className={khata.tools}>
        {receivable.outstandingAmount > 0 && receivable.status !== "VOIDED" && (
          <RowTool label="Collect" hint="Collect" of={receivable.invoiceNumber} onClick={() => onCollect(receivable)} />
        )}
        <RowTool
          label="Statement"
          hint="View Customer Statement"
          of={receivable.customerName}
          onClick={() => onStatement(receivable)}
        />
      </span>
    ),
  },
];
