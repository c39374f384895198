/** Everybody who buys on credit or pays ahead: found, counted, and opened with a tap on the name. */
import { ActionIcon, Button } from "@mantine/core";
import { Building2, Download, Eye, MessageCircle, MessageCircleOff, Pencil, Plus, User, Users } from "lucide-react";
import { useState } from "react";
import { KHATA_EVENTS } from "../../../engines/account/khata.ts";
import { peopleOf } from "../../../engines/account/people.ts";
import { nowIso } from "../../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { formatInr } from "../../../shared/money.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useDirectory } from "../../../ui/kit/hooks/useDirectory.ts";
import { SelfTest } from "../../../ui/kit/layers/SelfTest.tsx";
import { type Column, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../../ui/kit/lists/Directory.tsx";
import { downloadText } from "../../../ui/page/download.ts";
import { type Customer, type CustomerQuery, customerEngine } from "../../../utils/customerEngine/index.ts";
import { standingColumns } from "../parties/standingColumns.tsx";
import type { KhataActor } from "../parties/types.ts";
import { Customer360Drawer } from "./Customer360Drawer.tsx";
import { CustomerFormModal } from "./CustomerFormModal.tsx";
import { CustomerGroupsModal } from "./CustomerGroupsModal.tsx";

interface CustomerManagementScreenProps {
  businessId: string;
  businessName: string;
  user: KhataActor;
  onOpenTestRunner?: (() => void) | undefined;
}

type Criteria = Required<Pick<CustomerQuery, "search" | "groupId" | "customerType" | "creditStatus">>;
const everybody: Criteria = { search: "", groupId: "", customerType: "ALL", creditStatus: "ALL" };

export function CustomerManagementScreen({ businessId, businessName, user, ...props }: CustomerManagementScreenProps) {
  const list = useDirectory(
    everybody,
    (criteria) => customerEngine.queryCustomers({ businessId, ...criteria }, peopleOf(businessId)),
    KHATA_EVENTS,
  );
  const [openId, setOpenId] = useState<string>();
  /** "new", or the customer who is being changed. */
  const [edited, setEdited] = useState<"new" | Customer>();
  const [isGrouping, setGrouping] = useState(false);
  const { customers, total, totalPages, metrics } = list.answer;
  const groups = customerEngine.getActiveCustomerGroups(businessId);
  const open = ({ id }: Customer) => setOpenId(id);

  const exportCsv = () => {
    const day = nowIso().slice(0, 10);
    downloadText(
      `Tenant_Customers_${businessId}_${day}.csv`,
      customerEngine.exportCustomerDirectoryCsv(businessId, peopleOf(businessId)),
    );
  };

  return (
    <Directory
      title="Customer Management"
      badge={isDemonstrationBusiness(businessId) && <StateBadge>Phase 6A Foundation</StateBadge>}
      line="Manage customers, credit limits, tax registrations and transactional ledgers"
      actions={
        <>
          {props.onOpenTestRunner && (
            <SelfTest businessId={businessId} label="Phase 6A Test Suite" onClick={props.onOpenTestRunner} />
          )}
          <Button variant="default" leftSection={<Users size={18} aria-hidden />} onClick={() => setGrouping(true)}>
            Groups
          </Button>
          <Button variant="default" leftSection={<Download size={18} aria-hidden />} onClick={exportCsv}>
            Export CSV
          </Button>
          <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setEdited("new")}>
            Add Customer
          </Button>
        </>
      }
      figures={
        <>
          <StatCard
            label="Total Customers"
            value={String(metrics.totalCustomers)}
            lines={[`${metrics.activeCustomers} Active`]}
          />
          <StatCard label="Total Receivables" value={formatInr(metrics.totalReceivable)} />
          <StatCard label="Total Advance Deposits" value={formatInr(metrics.totalAdvance)} />
          <StatCard
            label="Net Outstanding"
            value={formatInr(Math.abs(metrics.totalNetOutstanding))}
            tone={metrics.totalNetOutstanding > 0 ? "due" : metrics.totalNetOutstanding < 0 ? "paid" : "plain"}
          />
          <StatCard
            label="Credit Exceeded"
            value={String(metrics.creditExceededCount)}
            lines={["accounts"]}
            tone={metrics.creditExceededCount > 0 ? "warn" : "plain"}
          />
        </>
      }
      list={list}
      search="Search by Name, Code, Mobile, Email, GSTIN, Company..."
      filters={{
        groupId: [["", "All Customer Groups"], ...groups.map(({ id, name }) => [id, name] as const)],
        customerType: [
          ["ALL", "All Category Types"],
          ["INDIVIDUAL", "Individual"],
          ["BUSINESS", "Business / Company"],
        ],
        creditStatus: [
          ["ALL", "All Credit Balances"],
          ["WITH_OUTSTANDING", "Has Outstanding Balance"],
          ["CREDIT_EXCEEDED", "Credit Limit Exceeded"],
          ["WITH_CREDIT_LIMIT", "With Assigned Credit Limit"],
        ],
      }}
      label="Customers"
      columns={columnsOf(open, setEdited)}
      rows={customers}
      keyOf={({ id }) => id}
      selectedKey={openId}
      onOpen={open}
      empty={{
        text: "No customers found.",
        hint: 'Click "Add Customer" to add your first customer.',
        narrowedHint: "Try clearing your search terms or filters.",
      }}
      pageText={`Showing ${customers.length} of ${total} customers (Page ${list.page} of ${totalPages})`}
    >
      {openId && (
        <Customer360Drawer
          key={openId}
          businessId={businessId}
          businessName={businessName}
          customerId={openId}
          user={user}
          onEdit={setEdited}
          onClose={() => setOpenId(undefined)}
        />
      )}
      {edited && (
        <CustomerFormModal
          businessId={businessId}
          user={user}
          initialCustomer={edited === "new" ? undefined : edited}
          onCustomerSaved={({ id }) => edited === "new" && setOpenId(id)}
          onClose={() => setEdited(undefined)}
        />
      )}
      {isGrouping && <CustomerGroupsModal businessId={businessId} user={user} onClose={() => setGrouping(false)} />}
    </Directory>
  );
}

const columnsOf = (onOpen: (one: Customer) => void, onEdit: (one: Customer) => void): Column<Customer>[] => [
  {
    key: "name",
    label: "Customer",
    phone: "name",
    cell: ({ name, companyName, customerCode, customerType }) => (
      <NameCell
        icon={customerType === "BUSINESS" ? <Building2 size={18} aria-hidden /> : <User size={18} aria-hidden />}
        name={name}
        isOwnName
      >
        {[companyName, customerCode].filter(Boolean).join(" · ")}
      </NameCell>
    ),
  },
  {
    key: "contact",
    label: "Contact Info",
    cell: ({ mobile, email, gstin, whatsappOptIn }) => (
      <NameCell name={<ContactLine mobile={mobile} isOptedIn={whatsappOptIn === "OPTED_IN"} />}>
        {[email, gstin && `GST: ${gstin}`].filter(Boolean).join(" · ")}
      </NameCell>
    ),
  },
  {
    key: "group",
    label: "Type & Group",
    tight: true,
    phone: "hidden",
    cell: ({ groupName, customerType }) => <NameCell name={groupName || "General"}>{customerType}</NameCell>,
  },
  ...standingColumns({ days: "Credit Days", balance: "Net Outstanding", owed: "Receivable", even: "Balanced" }),
  {
    key: "tools",
    label: "Actions",
    width: "6.5rem",
    phone: "hidden",
    cell: (customer) => (
      <ActionIcon.Group>
        <IconTool label="View Profile & Ledger" of={customer.name} icon={Eye} onClick={() => onOpen(customer)} />
        <IconTool label="Edit Customer" of={customer.name} icon={Pencil} onClick={() => onEdit(customer)} />
      </ActionIcon.Group>
    ),
  },
];

const ContactLine = ({ mobile, isOptedIn }: { mobile: string; isOptedIn: boolean }) => {
  const Mark = isOptedIn ? MessageCircle : MessageCircleOff;
  const title = isOptedIn ? "WhatsApp Opted In" : "WhatsApp Opted Out";
  return (
    <>
      {mobile}{" "}
      <span title={title}>
        <Mark size={16} aria-label={title} color={isOptedIn ? "var(--paid)" : "var(--text-2)"} />
      </span>
    </>
  );
};
