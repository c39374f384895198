import { Button } from "@mantine/core";
import { Plus, Truck } from "lucide-react";
import { useState } from "react";
import { SUPPLIER_EVENTS } from "../../../engines/account/supplierKhata.ts";
import { payablesOfShop } from "../../../engines/account/suppliers.ts";
import { KitchenInventoryEngine, type KitchenVendor } from "../../../engines/rawMaterials/kitchenInventoryEngine.ts";
import { payKitchenVendor } from "../../../engines/rawMaterials/kitchenMoney.ts";
import { dmy } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { isPlaceholderPhone, readablePhone } from "../../../shared/phones.ts";
import { countOf } from "../../../shared/words.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { SidePanel } from "../../../ui/kit/layers/SidePanel.tsx";
import { type Column, DataTable, rupeeColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import styles from "./Kitchen.module.css";
import { useKitchen } from "./useKitchen.ts";
import { NewVendorDialog, VendorPaymentDialog, VendorPurchaseDialog } from "./VendorDialogs.tsx";
import { type VendorEntry, vendorLedger, vendorTotals } from "./vendors.ts";

type Layer = { is: "new" } | { is: "purchase" | "payment"; vendor: KitchenVendor };

/** What each vendor of the kitchen delivered, was paid, and is still owed. */
export default function SupplierKhata({ businessId, openView }: Pick<ViewProps, "businessId" | "openView">) {
  const kitchen = useKitchen(businessId);
  const [openId, setOpenId] = useState<string>();
  const [layer, setLayer] = useState<Layer>();
  const say = useSavedToast(2800, "menu");
  const { suppliers } = kitchen;
  const totals = vendorTotals(kitchen);
  const payables = useStore(() => payablesOfShop(businessId), SUPPLIER_EVENTS);
  const open = suppliers.find(({ id }) => id === openId);
  const close = () => setLayer(undefined);

  const tools = (vendor: KitchenVendor) => (
    <>
      <RowTool
        label="+ Purchase"
        hint={`Purchase entry for ${vendor.name}`}
        onClick={() => setLayer({ is: "purchase", vendor })}
      />
      <RowTool label="Pay" hint={`Pay ${vendor.name}`} onClick={() => setLayer({ is: "payment", vendor })} />
    </>
  );
  const columns: Column<KitchenVendor>[] = [
    { key: "name", label: "Vendor", phone: "name", cell: ({ name }) => <b>{name}</b> },
    { key: "category", label: "Category", cell: ({ supplierCategory }) => supplierCategory },
    { key: "phone", label: "Mobile", tight: true, cell: ({ phone }) => mobileText(phone) },
    rupeeColumn("purchased", "Purchased", (vendor) => vendor.totalPurchased),
    rupeeColumn("paid", "Paid", (vendor) => vendor.totalPaid),
    { key: "due", label: "Due", number: true, phone: "amount", cell: (vendor) => <Due {...vendor} /> },
    { key: "tools", label: "Action", phone: "tools", tight: true, number: true, cell: tools },
  ];

  return (
    <>
      <StatStrip label="Supplier khata">
        <StatCard
          label="Total Purchased"
          value={formatInr(totals.purchased)}
          lines={[countOf(suppliers.length, "vendor")]}
        />
        <StatCard label="Total Paid" value={formatInr(totals.paid)} tone="paid" />
        <StatCard
          label="Total Due"
          value={formatInr(totals.due)}
          tone={totals.due > 0 ? "due" : "plain"}
          lines={payables.total === totals.due ? [] : [`Sab khate milakar ${formatInr(payables.total)}`]}
        />
      </StatStrip>
      <PageTitle section title="Vendors" line="Row par tap karein: poora khata khulega">
        <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setLayer({ is: "new" })}>
          Add Vendor
        </Button>
      </PageTitle>
      <DataTable
        label="Vendors"
        columns={columns}
        rows={suppliers}
        keyOf={({ id }) => id}
        selectedKey={openId}
        onOpen={({ id }) => setOpenId(id)}
        empty={
          payables.count > 0 ? (
            <EmptyText
              icon={<Truck />}
              hint={`${countOf(payables.count, "vendor")} ko ${formatInr(payables.total)} dena hai. Unka khata “Suppliers & Vendors” mein hai.`}
              actionLabel="Khata kholein"
              onAction={() => openView("suppliers")}
            >
              Is khate mein koi vendor nahi hai
            </EmptyText>
          ) : (
            <EmptyText icon={<Truck />} hint="Kachha Maal mein purchase likhte hi vendor yahan aa jata hai.">
              Abhi koi vendor nahi hai
            </EmptyText>
          )
        }
      />
      {open && (
        <SidePanel
          title={open.name}
          line={`${open.supplierCategory} · ${mobileText(open.phone)}`}
          icon={<Truck size={20} />}
          onClose={() => setOpenId(undefined)}
          tools={
            <>
              <Button variant="default" onClick={() => setLayer({ is: "purchase", vendor: open })}>
                + Purchase
              </Button>
              <Button onClick={() => setLayer({ is: "payment", vendor: open })}>Pay Vendor</Button>
            </>
          }
        >
          <div className={styles.ledger}>
            <StatStrip small="row" label={`Khata of ${open.name}`}>
              <StatCard label="Purchased" value={formatInr(open.totalPurchased)} />
              <StatCard label="Paid" value={formatInr(open.totalPaid)} tone="paid" />
              <StatCard
                label="Due"
                value={formatInr(open.remainingBalance)}
                tone={open.remainingBalance > 0 ? "due" : "plain"}
              />
            </StatStrip>
            <DataTable
              label="Ledger"
              columns={ledgerColumns}
              rows={vendorLedger(kitchen, open.id)}
              keyOf={({ id }) => id}
              empty={<EmptyText>Is vendor ka abhi koi hisaab nahi hai</EmptyText>}
            />
          </div>
        </SidePanel>
      )}

      {layer?.is === "new" && (
        <NewVendorDialog
          onClose={close}
          onSave={(vendor) => {
            KitchenInventoryEngine.addSupplier(businessId, vendor);
            close();
            say(`Supplier "${vendor.name}" added to Supplier Khata!`);
          }}
        />
      )}
      {layer?.is === "purchase" && (
        <VendorPurchaseDialog
          vendor={layer.vendor}
          onClose={close}
          onSave={(entry) => {
            KitchenInventoryEngine.recordSupplierPurchaseEntry(businessId, { supplierId: layer.vendor.id, ...entry });
            close();
            say("Supplier purchase entry added!");
          }}
        />
      )}
      {layer?.is === "payment" && (
        <VendorPaymentDialog
          vendor={layer.vendor}
          onClose={close}
          onSave={(payment) => {
            payKitchenVendor(businessId, { supplierId: layer.vendor.id, ...payment });
            close();
            say(`Payment of ${formatInr(payment.amount)} (${payment.paymentMode}) recorded!`);
          }}
        />
      )}
    </>
  );
}

const mobileText = (phone: string): string => (isPlaceholderPhone(phone) ? "No mobile" : readablePhone(phone));

const Due = ({ remainingBalance }: KitchenVendor) => (
  <b className={remainingBalance > 0 ? styles.due : undefined}>{formatInr(remainingBalance)}</b>
);

const orDash = (amount: number) => (amount > 0 ? formatInr(amount) : "-");

/** A phone has one place for money: there stands what was bought, too. */
function Paid({ purchased, paid }: VendorEntry) {
  const isNarrow = useNarrow();
  if (paid <= 0) return isNarrow ? formatInr(purchased) : "-";
  return (
    <span className={styles.paid}>
      {isNarrow && "− "}
      {formatInr(paid)}
    </span>
  );
}

const ledgerColumns: Column<VendorEntry>[] = [
  { key: "date", label: "Date", tight: true, cell: ({ date }) => dmy(date) },
  { key: "text", label: "Details", phone: "name", cell: ({ text }) => text },
  { key: "note", label: "Qty / Note", phone: "beside", cell: ({ note }) => note },
  {
    key: "purchased",
    label: "Purchase",
    number: true,
    phone: "hidden",
    cell: ({ purchased }) => orDash(purchased),
  },
  {
    key: "paid",
    label: "Payment",
    number: true,
    phone: "amount",
    cell: (entry) => <Paid {...entry} />,
  },
];
