/** Everybody the shop buys from, and what it owes them. */

import { ActionIcon, Button } from "@mantine/core";
import { Archive, ArchiveRestore, Building2, Download, Eye, Pencil, Plus, Upload, User, Users } from "lucide-react";
import { useState } from "react";
import { SUPPLIER_EVENTS } from "../../../engines/account/supplierKhata.ts";
import { suppliersOf } from "../../../engines/account/suppliers.ts";
import { type Supplier, type SupplierQuery, supplierEngine } from "../../../engines/suppliers/index.ts";
import { nowIso } from "../../../shared/clock.ts";
import { isDemonstrationBusiness } from "../../../shared/demonstration.ts";
import { unsettledText } from "../../../shared/khata.ts";
import { formatInr } from "../../../shared/money.ts";
import { IconTool } from "../../../ui/kit/fields/IconTool.tsx";
import { StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { useDirectory } from "../../../ui/kit/hooks/useDirectory.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { SelfTest } from "../../../ui/kit/layers/SelfTest.tsx";
import { type Column, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../../ui/kit/lists/Directory.tsx";
import { downloadText } from "../../../ui/page/download.ts";
import { standingColumns } from "../parties/standingColumns.tsx";
import type { KhataActor } from "../parties/types.ts";
import { Supplier360Drawer } from "./Supplier360Drawer.tsx";
import { SupplierFormModal } from "./SupplierFormModal.tsx";
import { SupplierGroupsModal } from "./SupplierGroupsModal.tsx";
import { SupplierImportDialog } from "./SupplierImportDialog.tsx";

interface SupplierManagementScreenProps {
  businessId: string;
  user: KhataActor;
  /** Whose khata is open from the start. */
  supplierId?: string | undefined;
  onOpenTestRunner?: (() => void) | undefined;
}

type Criteria = Required<Pick<SupplierQuery, "search" | "groupId" | "supplierType" | "creditStatus" | "status">>;
const everybody: Criteria = {
  search: "",
  groupId: "",
  supplierType: "ALL",
  creditStatus: "ALL",
  status: "ACTIVE",
};

export function SupplierManagementScreen({ businessId, user, ...props }: SupplierManagementScreenProps) {
  const list = useDirectory(
    everybody,
    (criteria) =>
      supplierEngine.querySuppliers(
        { businessId, ...criteria, sortBy: "updatedAt", sortOrder: "desc", limit: 10 },
        suppliersOf(businessId),
      ),
    SUPPLIER_EVENTS,
  );
  const [openId, setOpenId] = useState(props.supplierId);
  /** "new", or the supplier who is being changed. */
  const [edited, setEdited] = useState<"new" | Supplier>();
  const [archived, setArchived] = useState<Supplier>();
  const [layer, setLayer] = useState<"groups" | "import">();
  const toast = useToast();
  const { suppliers, total, totalPages, metrics } = list.answer;
  const groups = supplierEngine.getActiveSupplierGroups(businessId);
  const open = ({ id }: Supplier) => setOpenId(id);
  const restore = ({ id }: Supplier) => {
    // The next supplier comes under the finger.
    restSpot();
    supplierEngine.restoreSupplier(businessId, user, id);
  };
  const archive = (supplier: Supplier) => {
    if (supplier.netOutstanding === 0) setArchived(supplier);
    else toast.warning(unsettledText(supplier.name, supplier.netOutstanding));
  };
  const close = () => setLayer(undefined);

  const exportCsv = () => {
    const { search, groupId } = list.criteria;
    const result = supplierEngine.exportSupplierDirectoryCsv(
      businessId,
      user,
      { businessId, search, groupId },
      suppliersOf(businessId),
    );
    if (!result.success) return;
    downloadText(`Supplier_Directory_${businessId}_${nowIso().slice(0, 10)}.csv`, result.csvContent);
  };

  return (
    <Directory
      title="Supplier Management"
      line={
        isDemonstrationBusiness(businessId)
          ? "Phase 6B • Vendor directory, supplier groups, GST tracking, credit limits, and ledger foundation"
          : "Vendor directory, supplier groups, GST tracking and credit limits"
      }
      actions={
        <>
          {props.onOpenTestRunner && (
            <SelfTest businessId={businessId} label="Phase 6B Test Suite" onClick={props.onOpenTestRunner} />
          )}
          <Button variant="default" leftSection={<Users size={18} aria-hidden />} onClick={() => setLayer("groups")}>
            Supplier Groups
          </Button>
          <Button variant="default" leftSection={<Download size={18} aria-hidden />} onClick={exportCsv}>
            Export CSV
          </Button>
          <Button variant="default" leftSection={<Upload size={18} aria-hidden />} onClick={() => setLayer("import")}>
            Import CSV
          </Button>
          <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setEdited("new")}>
            New Supplier
          </Button>
        </>
      }
      figures={<SupplierFigures metrics={metrics} />}
      list={list}
      search="Search name, code, mobile, email, GSTIN..."
      filters={{
        groupId: [["", "All Supplier Groups"], ...groups.map(({ id, name }) => [id, name] as const)],
        supplierType: [
          ["ALL", "All Supplier Types"],
          ["BUSINESS", "Business Entity"],
          ["INDIVIDUAL", "Individual Vendor"],
        ],
        creditStatus: [
          ["ALL", "All Balance Statuses"],
          ["WITH_PAYABLE", "With Payable Balance"],
          ["CREDIT_EXCEEDED", "Credit Limit Exceeded"],
          ["WITH_CREDIT_LIMIT", "With Credit Limit Configured"],
        ],
        status: [
          ["ACTIVE", "Active Suppliers"],
          ["ARCHIVED", "Archived Suppliers"],
        ],
      }}
      label="Suppliers"
      columns={columnsOf({
        onOpen: open,
        onEdit: setEdited,
        onArchive: archive,
        onRestore: restore,
      })}
      rows={suppliers}
      keyOf={({ id }) => id}
      selectedKey={openId}
      onOpen={open}
      empty={
        list.isNarrowed
          ? {
              text: "No suppliers found matching criteria.",
              hint: "Try adjusting search query or active filters.",
            }
          : { text: "Abhi koi supplier nahi", hint: "New Supplier se pehla maal wala jodein." }
      }
      pageText={`Showing Page ${list.page} of ${totalPages} (${total} total suppliers)`}
    >
      {openId && (
        <Supplier360Drawer
          key={openId}
          businessId={businessId}
          supplierId={openId}
          user={user}
          onEdit={setEdited}
          onArchive={(supplier) => (supplier.status === "ARCHIVED" ? restore(supplier) : archive(supplier))}
          onClose={() => setOpenId(undefined)}
        />
      )}
      {edited && (
        <SupplierFormModal
          businessId={businessId}
          user={user}
          supplier={edited === "new" ? undefined : edited}
          onClose={() => setEdited(undefined)}
        />
      )}
      {layer === "groups" && <SupplierGroupsModal businessId={businessId} user={user} onClose={close} />}
      {layer === "import" && <SupplierImportDialog businessId={businessId} user={user} onClose={close} />}
      {archived && (
        <Confirm
          title={`Archive ${archived.name}?`}
          message="Are you sure you want to archive this supplier? Financial ledger history will be preserved."
          confirmLabel="Archive Supplier"
          danger
          onConfirm={() => {
            supplierEngine.archiveSupplier(businessId, user, archived.id);
            setArchived(undefined);
          }}
          onCancel={() => setArchived(undefined)}
        />
      )}
    </Directory>
  );
}

function SupplierFigures({ metrics }: { metrics: ReturnType<typeof supplierEngine.querySuppliers>["metrics"] }) {
  const net = metrics.totalNetOutstanding;
  return (
    <>
      <StatCard
        label="Net Outstanding"
        value={formatInr(Math.abs(net))}
        lines={[net > 0 ? "Net Payable (We owe)" : net < 0 ? "Net Advance Paid" : "Balanced"]}
        tone={net > 0 ? "due" : net < 0 ? "paid" : "plain"}
      />
      <StatCard label="Total Payables" value={formatInr(metrics.totalPayable)} lines={["Total owed to vendors"]} />
      <StatCard label="Total Advances" value={formatInr(metrics.totalAdvance)} lines={["Advance money with vendors"]} />
      <StatCard
        label="Active Suppliers"
        value={`${metrics.activeSuppliers} / ${metrics.totalSuppliers}`}
        lines={["Active business vendors"]}
      />
      <StatCard
        label="Credit Exceeded"
        value={String(metrics.creditExceededCount)}
        lines={["Vendors over credit limit"]}
        tone={metrics.creditExceededCount > 0 ? "warn" : "plain"}
      />
    </>
  );
}

interface Deeds {
  onOpen(supplier: Supplier): void;
  onEdit(supplier: Supplier): void;
  onArchive(supplier: Supplier): void;
  onRestore(supplier: Supplier): void;
}

const columnsOf = ({ onOpen, onEdit, onArchive, onRestore }: Deeds): Column<Supplier>[] => [
  {
    key: "name",
    label: "Supplier Code & Name",
    phone: "name",
    cell: ({ name, companyName, supplierCode, supplierType }) => (
      <NameCell
        icon={supplierType === "BUSINESS" ? <Building2 size={18} aria-hidden /> : <User size={18} aria-hidden />}
        name={name}
        isOwnName
      >
        {[companyName, supplierCode].filter(Boolean).join(" · ")}
      </NameCell>
    ),
  },
  {
    key: "group",
    label: "Group & Type",
    tight: true,
    phone: "hidden",
    cell: ({ groupName, supplierType }) => <NameCell name={groupName || "General"}>{supplierType}</NameCell>,
  },
  {
    key: "contact",
    label: "Contact Details",
    cell: ({ mobile, email }) => <NameCell name={mobile}>{email}</NameCell>,
  },
  {
    key: "tax",
    label: "GSTIN & Tax Status",
    phone: "hidden",
    cell: ({ gstin, taxRegistrationType }) => (
      <NameCell name={gstin || "Unregistered"}>{gstin && taxRegistrationType?.replaceAll("_", " ")}</NameCell>
    ),
  },
  ...standingColumns({
    days: "Days Credit",
    balance: "Net Outstanding Balance",
    owed: "Payable",
    even: "Zero Balance",
  }),
  {
    key: "tools",
    label: "Actions",
    width: "9rem",
    phone: "hidden",
    cell: (supplier) => (
      <ActionIcon.Group>
        <IconTool label="View 360 Ledger & Profile" of={supplier.name} icon={Eye} onClick={() => onOpen(supplier)} />
        <IconTool label="Edit Supplier Profile" of={supplier.name} icon={Pencil} onClick={() => onEdit(supplier)} />
        {!supplier.supplierCode ? null : supplier.status === "ACTIVE" ? (
          <IconTool label="Archive Supplier" of={supplier.name} icon={Archive} onClick={() => onArchive(supplier)} />
        ) : (
          <IconTool
            label="Restore Supplier"
            of={supplier.name}
            icon={ArchiveRestore}
            onClick={() => onRestore(supplier)}
          />
        )}
      </ActionIcon.Group>
    ),
  },
];
