/** A customer's account as it is handed over: on the screen, as a file, and on paper. */
import { Button } from "@mantine/core";
import { Download, Printer } from "lucide-react";
import { useRef } from "react";
import { type AgingAmounts, agingNames, receivablesEngine } from "../../../engines/receivables/index.ts";
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { dmy } from "../../../shared/days.ts";
import { creditLimitText } from "../../../shared/khata.ts";
import { formatInr } from "../../../shared/money.ts";
import formStyles from "../../../ui/kit/fields/Form.module.css";
import { ShareBar } from "../../../ui/kit/figures/ShareBar.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { printPart } from "../../../ui/kit/hooks/usePrinting.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { downloadText } from "../../../ui/page/download.ts";
import { ReportTool } from "../../../ui/reports/ReportFrame.tsx";
import { type CustomerLedgerEntry, customerEngine } from "../../../utils/customerEngine/index.ts";
import { paperNumber } from "../../../utils/parties/khata.ts";
import { descriptionColumn, EntryType, moneyColumns } from "../parties/ledgerColumns.tsx";
import { withCode } from "../parties/withCode.ts";
import { besideBills } from "./besideBills.ts";

interface CustomerStatementModalProps {
  businessId: string;
  businessName: string;
  customerId: string;
  onCollect?(): void;
  onClose(): void;
}

export function CustomerStatementModal({ businessId, customerId, ...props }: CustomerStatementModalProps) {
  const sheet = useRef<HTMLDivElement>(null);
  const statement = receivablesEngine.buildCustomerStatement(businessId, customerId);
  if (!statement) return null;
  const { customer, agingSummary: aging, entries, closingBalance } = statement;
  const beside = besideBills(closingBalance, aging.totalOutstanding);
  const exportCsv = () =>
    downloadText(
      `${customer.customerCode || customer.name}_Statement_${nowIso().slice(0, 10)}.csv`,
      customerEngine.exportCustomerLedgerCsv(businessId, customerId, entries),
    );
  return (
    <Dialog
      title="Customer Account Statement"
      subtitle={`${withCode(customer.name, customer.customerCode)} • Mobile: ${customer.mobile}`}
      width={940}
      onClose={props.onClose}
      tools={
        <>
          <ReportTool icon={Printer} label="Print" onClick={() => printPart(sheet.current)} />
          <ReportTool icon={Download} label="Export CSV" onClick={exportCsv} />
        </>
      }
      leaveLabel="Close Statement"
      footer={props.onCollect && aging.totalOutstanding > 0 && <Button onClick={props.onCollect}>Collect</Button>}
    >
      <div ref={sheet} className={formStyles.form}>
        <header data-print-only="">
          <PageTitle
            title={withCode(customer.name, customer.customerCode)}
            line={`${props.businessName}, ${dmy(nowMs())}`}
          />
        </header>
        <StatStrip label="Statement">
          <StatCard
            label="Net Outstanding"
            // What the last line says, so that nobody is handed two balances.
            value={formatInr(closingBalance, "paise")}
            lines={[`Across ${aging.totalInvoicesCount} invoices`, ...(beside ? [beside] : [])]}
          />
          <StatCard
            label="Credit Limit"
            value={creditLimitText(customer.creditLimit)}
            lines={[`Standard Credit Days: ${customer.creditDays} days`]}
          />
          <StatCard
            label="Overdue Invoices"
            value={String(aging.overdueInvoicesCount)}
            lines={["Past payment due date"]}
            tone={aging.overdueInvoicesCount > 0 ? "due" : "plain"}
          />
        </StatStrip>
        {aging.totalOutstanding > 0 && (
          <ShareBar
            title="Aging Analysis of Outstanding Balance"
            shares={Object.entries(agingNames).map(([field, name]) => {
              const amount = aging[field as keyof AgingAmounts];
              return { name, amount, text: formatInr(amount), tone: field === "current" ? "open" : "late" };
            })}
          />
        )}
        <section>
          <PageTitle section compact title="Transaction Ledger & Statement" />
          <DataTable
            label="Transaction Ledger & Statement"
            columns={columns}
            rows={entries}
            keyOf={({ id }) => id}
            empty={<EmptyText>No ledger transactions recorded yet.</EmptyText>}
          />
        </section>
      </div>
    </Dialog>
  );
}

const columns: Column<CustomerLedgerEntry>[] = [
  { key: "date", label: "Date", tight: true, phone: "time", cell: ({ entryDate }) => dmy(entryDate) },
  { key: "type", label: "Type", phone: "hidden", cell: (entry) => <EntryType entry={entry} /> },
  { key: "reference", label: "Reference", phone: "name", cell: ({ referenceId }) => paperNumber(referenceId) || "-" },
  descriptionColumn(),
  ...moneyColumns<CustomerLedgerEntry>(["Debit (+)", "Credit (-)", "Running Balance"], "credit"),
];
