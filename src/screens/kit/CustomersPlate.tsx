/** A back-office directory with everything that opens over it: the form, the record and its ledger. */
import { ActionIcon, Button, Select, TextInput } from "@mantine/core";
import { Archive, Building2, Download, Eye, Pencil, Plus, User, Users } from "lucide-react";
import { useState } from "react";
import { formatInr, parseAmount } from "../../shared/money.ts";
import { AnswerRow, AnswerRows } from "../../ui/kit/AnswerRows.tsx";
import { type Column, NameCell } from "../../ui/kit/DataTable.tsx";
import { Directory } from "../../ui/kit/Directory.tsx";
import { FormDialog } from "../../ui/kit/FormDialog.tsx";
import { type LedgerLine, LedgerTable } from "../../ui/kit/LedgerTable.tsx";
import { InkKey, KeyRow, MainButton } from "../../ui/kit/MainButton.tsx";
import { MoneyField } from "../../ui/kit/MoneyField.tsx";
import { PageBar, PageTitle } from "../../ui/kit/PageHeader.tsx";
import { Details, RecordPanel } from "../../ui/kit/RecordPanel.tsx";
import { ShareBar } from "../../ui/kit/ShareBar.tsx";
import { StatCard } from "../../ui/kit/StatCard.tsx";
import { StateBadge } from "../../ui/kit/StateBadge.tsx";
import { TotalsBox } from "../../ui/kit/TotalsBox.tsx";
import { useDirectory } from "../../ui/kit/useDirectory.ts";
import { useForm } from "../../ui/kit/useForm.ts";

const customers = [
  ["Mahesh Joshi", "Mahesh Tiffin Service · CUST-0012", "98260 11876", "company", 18450],
  ["Sunita Sharma", "CUST-0041", "98930 22417", "", 0],
  ["Imran Qureshi", "CUST-0038", "97520 60314", "", 1382],
  ["Rekha Patidar", "Annapurna Mess · CUST-0007", "94250 81190", "company", 42300],
  ["Kavita Joshi", "CUST-0029", "99070 43728", "", 0],
  ["Deepak Verma", "CUST-0033", "98271 90456", "", 2760],
  ["Shivam Yadav", "Shivam Kirana, Rau · CUST-0018", "96300 17752", "company", 9875],
] as const;
type Customer = (typeof customers)[number];

const everyone = { search: "", customerType: "ALL" };
const find = ({ search, customerType, page }: typeof everyone & { page: number }) => {
  const found = customers.filter(
    ([name, code, phone, kind]) =>
      `${name} ${code} ${phone}`.toLowerCase().includes(search.toLowerCase()) &&
      (customerType === "ALL" || (customerType === "BUSINESS") === Boolean(kind)),
  );
  return {
    customers: found.slice(page * 5 - 5, page * 5),
    total: found.length,
    totalPages: Math.ceil(found.length / 5),
  };
};

const customerColumns = (onOpen: (customer: Customer) => void, onEdit: () => void): Column<Customer>[] => [
  {
    key: "name",
    label: "Customer",
    phone: "name",
    cell: ([name, code, , kind]) => (
      <NameCell icon={kind ? <Building2 size={18} /> : <User size={18} />} name={name}>
        {code}
      </NameCell>
    ),
  },
  { key: "contact", label: "Contact Info", cell: ([, , phone]) => phone },
  {
    key: "due",
    label: "Net Outstanding",
    number: true,
    phone: "amount",
    cell: ([, , , , due]) => <b>{formatInr(due)}</b>,
  },
  {
    key: "tools",
    label: "Actions",
    width: "6.5rem",
    phone: "hidden",
    cell: (customer) => (
      <ActionIcon.Group>
        <ActionIcon aria-label="View Profile & Ledger" onClick={() => onOpen(customer)}>
          <Eye size={18} />
        </ActionIcon>
        <ActionIcon aria-label="Edit Customer" onClick={onEdit}>
          <Pencil size={18} />
        </ActionIcon>
      </ActionIcon.Group>
    ),
  },
];

export function CustomersPlate() {
  const list = useDirectory(everyone, find);
  const [open, setOpen] = useState<Customer>();
  const [isAdding, setAdding] = useState(false);
  return (
    <>
      <PageBar name="Customers" onBack={() => {}} />
      <Directory
        title="Customer Management"
        badge={<StateBadge>Phase 6A Foundation</StateBadge>}
        line="Manage customers, credit limits, tax registrations and transactional ledgers"
        actions={
          <>
            <Button variant="default" leftSection={<Users size={18} />}>
              Groups
            </Button>
            <Button variant="default" leftSection={<Download size={18} />}>
              Export CSV
            </Button>
            <Button leftSection={<Plus size={18} />} onClick={() => setAdding(true)}>
              Add Customer
            </Button>
          </>
        }
        figures={
          <>
            <StatCard label="Total Customers" value="64" lines={["61 Active"]} />
            <StatCard label="Total Receivables" value="₹1,12,430" />
            <StatCard label="Overdue" value="₹18,200" tone="due" lines={["7 customers"]} />
          </>
        }
        list={list}
        search="Search by Name, Code, Mobile, Email, GSTIN, Company..."
        filters={{
          customerType: [
            ["ALL", "All Category Types"],
            ["INDIVIDUAL", "Individual"],
            ["BUSINESS", "Business / Company"],
          ],
        }}
        label="Customers"
        columns={customerColumns(setOpen, () => setAdding(true))}
        rows={list.answer.customers}
        keyOf={([name]) => name}
        selectedKey={open?.[0]}
        onOpen={setOpen}
        empty={{ text: "No customers found.", narrowedHint: "Try clearing your search terms or filters." }}
        pageText={`Showing ${list.answer.customers.length} of ${list.answer.total} customers (Page ${list.page} of ${list.answer.totalPages})`}
      />
      {open && <CustomerPanel customer={open} onClose={() => setOpen(undefined)} />}
      {isAdding && <NewCustomer onClose={() => setAdding(false)} />}
    </>
  );
}

function NewCustomer({ onClose }: { onClose(): void }) {
  const form = useForm({ name: "", mobile: "", group: "Retail", limit: "", opening: "", notes: "" }, (typed) => ({
    name: !typed.name.trim() && "Naam likhein.",
  }));
  return (
    <FormDialog
      title="Add Customer"
      form={form}
      saveLabel="Create Customer"
      onSave={({ mobile }) => mobile.length !== 10 && "Enter a valid 10-digit mobile number."}
      onClose={onClose}
      total={{ label: "Opening Balance", note: "Customer owes us", amount: parseAmount(form.values.opening) }}
      answers={
        <AnswerRows>
          <AnswerRow label="Credit Terms" value={form.values.limit ? `₹${form.values.limit}` : "Unlimited"}>
            <MoneyField label="Credit Limit" {...form.field("limit")} />
          </AnswerRow>
          <AnswerRow label="Internal Notes" value={form.values.notes || "Nahi likha"}>
            <TextInput label="Notes" {...form.field("notes")} />
          </AnswerRow>
        </AnswerRows>
      }
    >
      <TextInput data-wide label="Customer Name" required data-autofocus {...form.field("name")} />
      <TextInput label="Mobile" required inputMode="tel" {...form.field("mobile")} />
      <Select label="Group" data={["Retail", "Wholesale"]} {...form.field("group")} />
      <MoneyField label="Opening Balance" {...form.field("opening")} />
    </FormDialog>
  );
}

const entries: LedgerLine[] = [
  ["2026-11-02", "OPENING", "OPENING_BALANCE", "Opening balance", 6000, 0, 6000] as const,
  ["2026-11-14", "INV-0382", "INVOICE", "Ration, November", 4880, 0, 10880] as const,
  ["2026-11-20", "RCPT-0117", "RECEIPT", "UPI payment", 0, 5000, 5880] as const,
  ["2026-12-01", "INV-0419", "INVOICE", "Ration, December", 9870, 0, 15750] as const,
  ["2026-12-08", "RCPT-0131", "RECEIPT", "Cash at counter", 0, 3000, 12750] as const,
  ["2026-12-19", "REV-INV-0460", "REVERSAL", "Billed twice", 0, 1140, 18750] as const,
].map(([entryDate, referenceId, entryType, description, debit, credit, runningBalance]) => ({
  id: referenceId,
  ...{ entryDate, referenceId, entryType, description, debit, credit, runningBalance },
}));

const CustomerPanel = ({ customer: [name, , phone, , due], onClose }: { customer: Customer; onClose(): void }) => (
  <RecordPanel
    label="Customer"
    title={name}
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
    tabs={[
      {
        value: "overview",
        label: "Overview",
        content: (show) => (
          <>
            <ShareBar
              title="Baaki kab se hai"
              shares={[
                { name: "Abhi time hai", amount: 8300, text: "₹8,300", tone: "open" },
                { name: "Late, 10 se 27 din", amount: 10150, text: "₹10,150", tone: "late" },
              ]}
            />
            <Details
              items={[
                ["Primary Mobile", phone],
                ["Contact Person", "Pooja Joshi"],
                ["Email Address", "N/A"],
                ["GSTIN", "Unregistered"],
              ]}
            />
            <Button variant="default" onClick={() => show("ledger")}>
              Customer Ledger
            </Button>
          </>
        ),
      },
      {
        value: "ledger",
        label: "Customer Ledger",
        content: () => (
          <>
            <PageTitle
              section
              title="Transactional Customer Ledger"
              line="Immutable ledger entries derived directly from financial movements"
            >
              <Button variant="default" leftSection={<Download size={18} />}>
                Export CSV
              </Button>
            </PageTitle>
            <LedgerTable entries={entries} onReverse={() => {}} empty="No ledger entries found for this customer." />
          </>
        ),
      },
    ]}
    footer={
      due > 0 && (
        <TotalsBox inline total={due} label="Net Outstanding Balance" note="(Receivable) · 4 bill, 2 late">
          <KeyRow>
            <InkKey>Yaad dilayein</InkKey>
            <MainButton>Paise jama karein</MainButton>
          </KeyRow>
        </TotalsBox>
      )
    }
    onClose={onClose}
  />
);
