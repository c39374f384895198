import { NativeSelect } from "@mantine/core";
import type {
  RawMaterialPurchaseEntry,
  RawMaterialSupplierSummary,
  SupplierPaymentVoucher,
} from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { dayText, time12 } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { type Column, DataTable, rupeeColumn } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { supplierOption } from "../../../ui/shop/supplierOption.ts";
import styles from "./Vendors.module.css";
import { type KhataFilters, type PaymentPeriod, payModes } from "./vendorKhata.ts";

interface PurchaseListProps {
  purchases: readonly RawMaterialPurchaseEntry[];
  vendors: readonly RawMaterialSupplierSummary[];
  onPay(vendor: RawMaterialSupplierSummary, purchaseId: string): void;
  onDelete(entry: RawMaterialPurchaseEntry): void;
}

export function PurchaseList({ purchases, vendors, onPay, onDelete }: PurchaseListProps) {
  const columns: Column<RawMaterialPurchaseEntry>[] = [
    { key: "date", label: "Date", tight: true, phone: "time", cell: ({ purchaseDate }) => dayText(purchaseDate) },
    {
      key: "vendor",
      label: "Vendor",
      phone: "name",
      cell: ({ supplierName, supplierMobile }) => (
        <>
          <b>{supplierName}</b>
          {supplierMobile && <small className={styles.two}>{supplierMobile}</small>}
        </>
      ),
    },
    { key: "category", label: "Category", phone: "hidden", cell: ({ category }) => category },
    {
      key: "goods",
      label: "Saman",
      cell: ({ itemName, quantity, unit, ratePerUnit }) =>
        `${itemName} · ${quantity} ${unit}${ratePerUnit ? ` @ ${formatInr(ratePerUnit)}/${unit}` : ""}`,
    },
    rupeeColumn("amount", "Amount", ({ purchaseAmount }) => purchaseAmount, "amount"),
    {
      key: "tools",
      label: "Action",
      phone: "tools",
      cell: (entry) => {
        const vendor = vendors.find(({ id }) => id === entry.supplierId);
        return (
          <>
            {vendor && vendor.remainingPayable > 0 && (
              <RowTool
                label="Pay Installment"
                hint={`Pay Installment for ${entry.itemName}`}
                onClick={() => onPay(vendor, entry.id)}
              />
            )}
            <RowTool label="Delete" hint={`Delete ${entry.itemName}`} onClick={() => onDelete(entry)} />
          </>
        );
      },
    },
  ];
  return (
    <DataTable
      label="Purchases"
      columns={columns}
      rows={purchases}
      keyOf={({ id }) => id}
      empty={<EmptyText hint="Maal Udhaar se pehla bill likhein.">Abhi koi maal nahi likha</EmptyText>}
    />
  );
}

interface PaymentListProps {
  payments: readonly SupplierPaymentVoucher[];
  vendors: readonly RawMaterialSupplierSummary[];
  filters: KhataFilters;
  onChoose(changes: Partial<KhataFilters>): void;
  onReceipt(voucher: SupplierPaymentVoucher): void;
  onSend(voucher: SupplierPaymentVoucher): void;
  onDelete(voucher: SupplierPaymentVoucher): void;
}

const periods: readonly { value: PaymentPeriod; label: string }[] = [
  { value: "ALL", label: "Sab din" },
  { value: "TODAY", label: "Aaj" },
  { value: "7D", label: "7 din" },
  { value: "MONTH", label: "Is mahine" },
  { value: "CUSTOM", label: "Ek din" },
];

export function PaymentList({ payments, vendors, filters, onChoose, ...on }: PaymentListProps) {
  return (
    <>
      <div className={styles.filters}>
        <NativeSelect
          aria-label="Period"
          data={[...periods]}
          value={filters.period}
          onChange={(event) => onChoose({ period: event.currentTarget.value as PaymentPeriod })}
        />
        {filters.period === "CUSTOM" && (
          <DayField ariaLabel="Day" value={filters.day} onChange={(day) => onChoose({ day })} />
        )}
        <NativeSelect
          aria-label="Vendor"
          data={[{ value: "ALL", label: "Sab vendors" }, ...vendors.map(supplierOption)]}
          value={filters.vendorId}
          onChange={(event) => onChoose({ vendorId: event.currentTarget.value })}
        />
        <NativeSelect
          aria-label="Mode"
          data={[{ value: "ALL", label: "Sab modes" }, ...payModes]}
          value={filters.mode}
          onChange={(event) => onChoose({ mode: event.currentTarget.value })}
        />
      </div>
      <DataTable
        label="Payments"
        columns={paymentColumns(on)}
        rows={payments}
        keyOf={({ id }) => id}
        empty={<EmptyText>Abhi koi kist (payment) nahi di gayi hai.</EmptyText>}
      />
    </>
  );
}

const paymentColumns = ({
  onReceipt,
  onSend,
  onDelete,
}: Pick<PaymentListProps, "onReceipt" | "onSend" | "onDelete">): Column<SupplierPaymentVoucher>[] => [
  {
    key: "date",
    label: "Date",
    tight: true,
    phone: "time",
    cell: ({ paymentDate, voucherNumber, createdAt }) => (
      <>
        {dayText(paymentDate)}
        <small className={styles.two}>
          {voucherNumber || "VPV"}
          {createdAt && ` · ${time12(createdAt)}`}
        </small>
      </>
    ),
  },
  {
    key: "vendor",
    label: "Vendor",
    phone: "name",
    cell: ({ supplierName, category }) => (
      <>
        <b>{supplierName}</b>
        <small className={styles.two}>{category}</small>
      </>
    ),
  },
  {
    key: "what",
    label: "Kis liye",
    cell: ({ linkedPurchaseSummary, itemName, note }) => (
      <>
        {linkedPurchaseSummary || itemName || note || "Account Balance Payment"}
        {note && linkedPurchaseSummary && <small className={styles.two}>{note}</small>}
      </>
    ),
  },
  {
    key: "people",
    label: "Paid By / To",
    phone: "hidden",
    cell: ({ paidBy, paidTo, supplierName }) => (
      <>
        {paidBy || "Owner / Admin"}
        <small className={styles.two}>{paidTo || supplierName}</small>
      </>
    ),
  },
  {
    key: "amount",
    label: "Amount",
    number: true,
    phone: "amount",
    cell: ({ amount, mode }) => (
      <>
        <b>{formatInr(amount)}</b>
        <small className={styles.two}>{mode === "BANK_TRANSFER" ? "UPI / Bank" : mode}</small>
      </>
    ),
  },
  rupeeColumn("left", "Baaki", ({ remainingBalanceAfter }) => remainingBalanceAfter ?? 0),
  {
    key: "tools",
    label: "Action",
    phone: "tools",
    cell: (voucher) => (
      <>
        <RowTool label="Receipt" hint={`Receipt ${voucher.voucherNumber}`} onClick={() => onReceipt(voucher)} />
        <RowTool label="WhatsApp" hint={`WhatsApp to ${voucher.supplierName}`} onClick={() => onSend(voucher)} />
        <RowTool label="Delete" hint={`Delete ${voucher.voucherNumber}`} onClick={() => onDelete(voucher)} />
      </>
    ),
  },
];
