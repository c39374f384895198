import { ActionIcon, Button } from "@mantine/core";
import { Archive, Building2, Download, Plus, Undo2, User } from "lucide-react";
import { useState } from "react";
import { formatInr } from "../../shared/money.ts";
import { type Column, DataTable } from "../../ui/kit/DataTable.tsx";
import { PageBar, PageTitle } from "../../ui/kit/PageHeader.tsx";
import { SearchBox } from "../../ui/kit/SearchBox.tsx";
import { SidePanel } from "../../ui/kit/SidePanel.tsx";
import { StatCard, StatStrip } from "../../ui/kit/StatCard.tsx";
import { type BadgeTone, StateBadge } from "../../ui/kit/StateBadge.tsx";
import { Tabs } from "../../ui/kit/Tabs.tsx";
import styles from "./KitPage.module.css";

const customers = [
  ["Mahesh Joshi", "Mahesh Tiffin Service · CUST-0012", "98260 11876", "company"],
  ["Sunita Sharma", "CUST-0041", "98930 22417", ""],
  ["Imran Qureshi", "CUST-0038", "97520 60314", ""],
  ["Rekha Patidar", "Annapurna Mess · CUST-0007", "94250 81190", "company"],
  ["Kavita Joshi", "CUST-0029", "99070 43728", ""],
] as const;
type Customer = (typeof customers)[number];

const customerColumns: Column<Customer>[] = [
  {
    key: "name",
    label: "Customer",
    phone: "name",
    cell: ([name, code, , kind]) => (
      <span className={styles.person}>
        {kind ? <Building2 size={18} /> : <User size={18} />}
        <span>
          <b>{name}</b>
          <br />
          {code}
        </span>
      </span>
    ),
  },
  { key: "contact", label: "Contact Info", cell: ([, , phone]) => phone },
];

type Entry = [date: string, ref: string, type: string, text: string, debit: number, credit: number, balance: number];
const entries: Entry[] = [
  ["2026-11-02", "OPENING", "OPENING_BALANCE", "Opening balance", 6000, 0, 6000],
  ["2026-11-14", "INV-0382", "INVOICE", "Ration, November", 4880, 0, 10880],
  ["2026-11-20", "RCPT-0117", "RECEIPT", "UPI payment", 0, 5000, 5880],
  ["2026-12-01", "INV-0419", "INVOICE", "Ration, December", 9870, 0, 15750],
  ["2026-12-08", "RCPT-0131", "RECEIPT", "Cash at counter", 0, 3000, 12750],
  ["2026-12-19", "REV-INV-0460", "REVERSAL", "Billed twice", 0, 1140, 18750],
];
const typeTones: Record<string, BadgeTone> = { OPENING_BALANCE: "blue", REVERSAL: "yellow" };
const orDash = (amount: number) => (amount ? formatInr(amount) : "-");

const entryColumns: Column<Entry>[] = [
  { key: "date", label: "Date", tight: true, phone: "time", cell: ([date]) => date },
  { key: "ref", label: "Ref ID", tight: true, phone: "name", cell: ([, ref]) => ref },
  {
    key: "type",
    label: "Type",
    phone: "hidden",
    cell: ([, , type]) => (typeTones[type] ? <StateBadge tone={typeTones[type]}>{type}</StateBadge> : type),
  },
  { key: "text", label: "Description", cell: ([, , , text]) => text },
  { key: "debit", label: "Debit (₹)", number: true, phone: "hidden", cell: (entry) => orDash(entry[4]) },
  {
    key: "credit",
    label: "Credit (₹)",
    number: true,
    phone: "hidden",
    cell: (entry) => <span className={entry[5] ? styles.paid : undefined}>{orDash(entry[5])}</span>,
  },
  {
    key: "balance",
    label: "Running Bal",
    number: true,
    phone: "amount",
    cell: (entry) => <b>{formatInr(entry[6])}</b>,
  },
  {
    key: "tools",
    label: "Action",
    phone: "hidden",
    cell: ([, ref]) => (
      <ActionIcon aria-label={`Reverse ${ref}`}>
        <Undo2 size={18} />
      </ActionIcon>
    ),
  },
];

const tabs = [
  "Overview",
  "📖 Dukandaar Passbook",
  "Customer Ledger",
  "Contact & Address",
  "Tax & GST",
  "Credit Terms",
  "Transactions",
];

export function CustomersPlate() {
  const [search, setSearch] = useState("");
  const [open, setOpen] = useState<Customer | undefined>(customers[0]);
  const [tab, setTab] = useState("Customer Ledger");
  return (
    <>
      <PageBar name="Customers" onBack={() => {}} />
      <div className={styles.page}>
        <PageTitle
          title="Customer Management"
          badge={<StateBadge>Phase 6A Foundation</StateBadge>}
          line="Manage customers, credit limits, tax registrations and transactional ledgers"
        />
        <StatStrip label="Customers">
          <StatCard label="Total Customers" value="64" lines={["61 Active"]} />
          <StatCard label="Total Receivables" value="₹1,12,430" />
          <StatCard label="Overdue" value="₹18,200" tone="due" lines={["7 customers"]} />
        </StatStrip>
        <SearchBox
          value={search}
          placeholder="Search by Name, Code, Mobile, Email, GSTIN, Company..."
          onChange={setSearch}
        />
        <DataTable
          label="Customers"
          columns={customerColumns}
          rows={customers}
          keyOf={([name]) => name}
          selectedKey={open?.[0]}
          onOpen={(customer) => setOpen(customer)}
        />
      </div>
      {open && (
        <SidePanel
          title={open[0]}
          beside={
            <>
              CUST-0012 <StateBadge tone="green">ACTIVE</StateBadge>
            </>
          }
          line="Mahesh Tiffin Service • Group: Wholesale"
          icon={<Building2 size={20} />}
          tools={
            <Button variant="subtle" color="gray" leftSection={<Archive size={18} />}>
              Archive
            </Button>
          }
          tabs={<Tabs items={tabs} value={tab} onChange={setTab} label="Customer" />}
          onClose={() => setOpen(undefined)}
        >
          <div className={styles.stack}>
            <PageTitle
              section
              title="Transactional Customer Ledger"
              line="Immutable ledger entries derived directly from financial movements"
            >
              <Button variant="default" leftSection={<Download size={18} />}>
                Export CSV
              </Button>
              <Button leftSection={<Plus size={18} />}>Record Adjustment</Button>
            </PageTitle>
            <DataTable label="Ledger" columns={entryColumns} rows={entries} keyOf={([, ref]) => ref} />
          </div>
        </SidePanel>
      )}
    </>
  );
}
