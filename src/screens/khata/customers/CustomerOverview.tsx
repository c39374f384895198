import { khataLines } from "../../../engines/account/khata.ts";
import { receivablesEngine } from "../../../engines/receivables/index.ts";
import { dmy } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { Details } from "../../../ui/kit/figures/Details.tsx";
import { ShareBar } from "../../../ui/kit/figures/ShareBar.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import type { Customer, CustomerLedgerEntry } from "../../../utils/customerEngine/index.ts";
import { paperNumber } from "../../../utils/parties/khata.ts";
import styles from "../parties/Khata.module.css";
import { moneyColumns } from "../parties/ledgerColumns.tsx";
import { besideBills } from "../receivables/besideBills.ts";

interface CustomerOverviewProps {
  customer: Customer;
  onOpenPassbook(): void;
  onOpenLedger(): void;
}

const mostMovements = 6;

/** What somebody wants to know while the customer stands at the counter. */
export function CustomerOverview({ customer, onOpenPassbook, onOpenLedger }: CustomerOverviewProps) {
  const { businessId, id, netOutstanding: net } = customer;
  const entries = khataLines(businessId, id);
  return (
    <>
      <div className={styles.twin}>
        <DuesByAge customer={customer} />
        <CreditUse customer={customer} />
      </div>
      <section>
        <PageTitle section compact title="Hisab">
          <button type="button" className={styles.link} onClick={onOpenPassbook}>
            📖 Dukandaar Passbook Kholein →
          </button>
        </PageTitle>
        <DataTable
          label="Hisab"
          columns={movementColumns}
          rows={entries.toReversed().slice(0, mostMovements)}
          keyOf={(entry) => entry.id}
          onOpen={onOpenLedger}
          empty={<EmptyText hint="Udhaar, payment aur adjustment yahan dikhenge.">Abhi koi hisab nahi</EmptyText>}
        />
      </section>
      <Details
        items={[
          ...(net <= 0
            ? [["Net Outstanding Balance", `${formatInr(-net)} ${net < 0 ? "(Advance)" : "(Balanced)"}`] as const]
            : []),
          ["Primary Mobile", customer.mobile],
          ["Contact Person", customer.contactPerson || "N/A"],
          ["Email Address", customer.email || "N/A"],
          ["GSTIN", customer.gstin || "Unregistered"],
          ["Opening Balance", `${formatInr(customer.openingBalance)} ${customer.openingBalanceType}`],
          ["Customer Type", customer.customerType],
          ["Created Date", dmy(customer.createdAt)],
          ...(customer.notes ? [["Customer Internal Notes", customer.notes] as const] : []),
        ]}
      />
    </>
  );
}

function DuesByAge({ customer: { businessId, id, netOutstanding } }: { customer: Customer }) {
  const open = receivablesEngine
    .queryReceivables({ businessId, customerId: id })
    .filter(({ outstandingAmount }) => outstandingAmount > 0);
  const late = open.filter(({ daysOverdue }) => daysOverdue > 0);
  const sum = (list: typeof open) => sumOf(list, ({ outstandingAmount }) => outstandingAmount);
  const days = late.map(({ daysOverdue }) => daysOverdue);
  const least = Math.min(...days);
  const most = Math.max(...days);
  const inTime = sum(open) - sum(late);
  return (
    <ShareBar
      title="Baaki kab se hai"
      shares={[
        { name: "Abhi time hai", amount: inTime, text: formatInr(inTime), tone: "open" },
        {
          name: `Late, ${least === most ? most : `${least} se ${most}`} din`,
          amount: sum(late),
          text: formatInr(sum(late)),
          tone: "late",
        },
      ]}
      note={besideBills(netOutstanding, sum(open)) ?? (open.length === 0 ? "Koi bill khula nahi" : undefined)}
    />
  );
}

function CreditUse({ customer }: { customer: Customer }) {
  const { creditLimit: limit, creditDays, netOutstanding } = customer;
  const title = "Credit Limit & Usage";
  if (limit <= 0) return <ShareBar title={title} shares={[]} note={<b>Unlimited</b>} />;
  const isOver = netOutstanding > limit;
  const used = Math.min(limit, Math.max(0, netOutstanding));
  const share = Math.round((used / limit) * 100);
  return (
    <ShareBar
      title={title}
      shares={[
        { name: "Used", amount: used, text: `${share}% of ${formatInr(limit)}`, tone: isOver ? "late" : "used" },
        { name: "", amount: limit - used, text: "", tone: "free" },
      ]}
      note={isOver ? "⚠️ Credit Limit Exceeded!" : `${creditDays} Credit Days Allowed`}
    />
  );
}

/** As somebody would write it into the book: "UPI se mila". */
function inNotebookWords({ entryType, description }: CustomerLedgerEntry): string {
  if (entryType === "OPENING_BALANCE") return "Purana hisab";
  const [, method] = /^Payment received via (\w+)/.exec(description) ?? [];
  if (method) return `${method.replace("_", " ")} se mila`;
  const [, reason] = /^REVERSAL of (?:payment|Ref) \S+: (.+)/s.exec(description) ?? [];
  return reason ? `Wapas liya: ${reason}` : description;
}

/** What finds the paper behind a line: a cheque's number, else the bills. Words that name it already need no more. */
function paperOf({ description, referenceId }: CustomerLedgerEntry): string {
  const [, reference] = /\(Ref: (.+)\)$/.exec(description) ?? [];
  const [, bills] = / against Invoices: ([^(]+)/.exec(description) ?? [];
  if (reference || bills) return reference || bills || "";
  const isNamed = description.includes(referenceId.replace(/^(PAY|REV)-/, ""));
  return isNamed ? "" : paperNumber(referenceId);
}

const movementColumns: Column<CustomerLedgerEntry>[] = [
  { key: "day", label: "Date", tight: true, phone: "time", cell: ({ entryDate }) => dmy(entryDate).slice(0, -5) },
  {
    key: "what",
    label: "Kya hua",
    phone: "name",
    cell: (entry) => (
      <>
        <b>{inNotebookWords(entry)}</b> <span className={styles.ref}>{paperOf(entry)}</span>
      </>
    ),
  },
  ...moneyColumns<CustomerLedgerEntry>(["Udhaar diya", "Jama mila", "Baaki"], "credit", ""),
];
