/*
 * Renders the side panel for one vendor, with a table of totals per item above a dated list of
 * purchases and payments. The per-item totals are read from the engine by id, while the dated list
 * is built here from the `state` prop by turning both kinds of record into one row shape. The
 * chosen item lives with the caller: a chip or the reset button calls `onItem`, and the new `item`
 * prop narrows the list on the next render. The footer takes its figures from the vendor summary,
 * so they stay the same whichever item is chosen.
 */
import { Button } from "@mantine/core";
import { Truck } from "lucide-react";
import {
  RawMaterialSupplierEngine as khata,
  type RawMaterialSupplierState,
  type RawMaterialSupplierSummary,
} from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { dayText } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { nameKey } from "../../../shared/phones.ts";
import { InkKey, KeyRow, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { SidePanel } from "../../../ui/kit/layers/SidePanel.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { type Column, DataTable, rupeeColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import styles from "./Vendors.module.css";
import { modeWords, newestFirst } from "./vendorKhata.ts";

interface VendorDetailProps {
  vendor: RawMaterialSupplierSummary;
  state: RawMaterialSupplierState;
  /** "ALL", or the item whose entries alone are listed. */
  item: string;
  onItem(item: string): void;
  onBill(): void;
  onPay(): void;
  onClose(): void;
}

/**
 * Taken from the engine's own return type, so the columns below stop compiling if a ledger field
 * they read is renamed.
 */
type Section = ReturnType<typeof khata.getItemLedger>[number];

/**
 * One row of the dated list, whether goods or money. The builders below fill either `taken` or
 * `paid` and set the other to 0, and the Amount column relies on that to pick the sign.
 */
interface Entry {
  id: string;
  day: string;
  createdAt: string;
  what: string;
  detail: string;
  taken: number;
  paid: number;
}

/** A vendor's khata item by item: what each came to, and what of it is paid. */
export function VendorDetail({ vendor, state, item, onItem, onBill, onPay, onClose }: VendorDetailProps) {
  const sections = khata.getItemLedger(state.businessId, vendor.id);
  // Asks for nothing but `supplierId`, so the same test serves purchases and payment vouchers.
  const isOwn = (record: { supplierId: string }) => record.supplierId === vendor.id;
  // Both names go through `nameKey`, so the comparison is between keys and not between raw
  // spellings. "ALL" lets everything through, including records without a name.
  const isShown = (name: string | undefined) => item === "ALL" || nameKey(name) === nameKey(item);
  // Holds the vendor's purchases for every item on purpose: the payments below look up their
  // linked purchase here, and narrowing it by item first would lose links.
  const bought = state.purchases.filter(isOwn);
  // A purchase without an item name is matched by its category instead. A payment follows the item
  // of the purchase it is linked to, and its own `itemName` counts when that link finds nothing.
  // Hidden vouchers are left out.
  const entries: Entry[] = [
    ...bought
      .filter((entry) => isShown(entry.itemName || entry.category))
      .map((entry) => ({
        id: entry.id,
        day: entry.purchaseDate,
        createdAt: entry.createdAt,
        what: "Maal liya",
        detail: `${entry.quantity} ${entry.unit} ${entry.itemName}`,
        taken: entry.purchaseAmount,
        paid: 0,
      })),
    ...state.payments
      .filter((voucher) => isOwn(voucher) && !voucher.isHidden)
      .filter((voucher) =>
        isShown(bought.find(({ id }) => id === voucher.linkedPurchaseId)?.itemName ?? voucher.itemName),
      )
      .map((voucher) => ({
        id: voucher.id,
        day: voucher.paymentDate,
        createdAt: voucher.createdAt,
        what: "Kist di",
        detail: `${voucher.voucherNumber} · ${modeWords[voucher.mode] ?? voucher.mode}`,
        taken: 0,
        paid: voucher.amount,
      })),
  ];
  return (
    <SidePanel
      title={vendor.name}
      line={[vendor.category, vendor.mobile].filter(Boolean).join(" · ")}
      icon={<Truck size={20} />}
      onClose={onClose}
      footer={
        <TotalsBox
          inline
          total={vendor.remainingPayable}
          label="Ab Baaki Dena Hai"
          note={`${formatInr(vendor.totalPurchased)} ka maal · ${formatInr(vendor.totalPaid)} diya`}
        >
          <KeyRow>
            <InkKey onClick={onBill}>+ Maal Udhaar</InkKey>
            <MainButton onClick={onPay}>Pay Kist</MainButton>
          </KeyRow>
        </TotalsBox>
      }
    >
      <div className={styles.detail}>
        <PageTitle section title="Item-Wise Ledger" />
        <DataTable label="Item-Wise Ledger" columns={sectionColumns} rows={sections} keyOf={(one) => one.itemName} />
        {sections.length > 1 && (
          <Chips
            label="Item"
            items={[{ value: "ALL", label: "All" }, ...sections.map(({ itemName }) => itemName)]}
            value={item}
            onChange={onItem}
          />
        )}
        <DataTable
          label="Khata"
          columns={entryColumns}
          rows={newestFirst(entries as (Entry & Record<"day", string>)[], "day")}
          keyOf={({ id }) => id}
          empty={<EmptyText>Abhi koi hisaab nahi hai.</EmptyText>}
        />
        {item !== "ALL" && (
          <Button variant="default" onClick={() => onItem("ALL")}>
            Sab dikhayein
          </Button>
        )}
      </div>
    </SidePanel>
  );
}

/**
 * Declared after the component that uses it, which works because the component reads it while
 * rendering, when the whole module has already been evaluated.
 */
const sectionColumns: Column<Section>[] = [
  { key: "item", label: "Item", phone: "name", cell: ({ itemName }) => <b>{itemName}</b> },
  { key: "quantity", label: "Quantity", number: true, cell: ({ quantity }) => quantity },
  rupeeColumn("taken", "Maal", ({ purchased }) => purchased),
  rupeeColumn("paid", "Paid", ({ paid }) => paid),
  rupeeColumn("left", "Baaki", ({ remaining }) => remaining, "amount"),
];

const entryColumns: Column<Entry>[] = [
  { key: "day", label: "Date", tight: true, phone: "time", cell: ({ day }) => dayText(day) },
  { key: "what", label: "", phone: "name", cell: ({ what }) => <b>{what}</b> },
  { key: "detail", label: "Details", cell: ({ detail }) => detail },
  {
    key: "amount",
    label: "Amount",
    number: true,
    phone: "amount",
    // A purchase with taken 7000 and paid 0 shows ₹7,000 in the plain style. A payment with taken
    // 0 and paid 800 shows −₹800 in the paid style.
    cell: ({ taken, paid }) => (
      <b className={paid > 0 ? styles.paid : undefined}>{taken > 0 ? formatInr(taken) : `−${formatInr(paid)}`}</b>
    ),
  },
];
