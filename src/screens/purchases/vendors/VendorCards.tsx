import { Truck } from "lucide-react";
import { type Creditor, findSupplier } from "../../../engines/account/suppliers.ts";
import type {
  RawMaterialSupplierState,
  RawMaterialSupplierSummary,
  SupplierPaymentVoucher,
} from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { formatInr } from "../../../shared/money.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { VendorCard } from "./VendorCard.tsx";
import styles from "./Vendors.module.css";
import { owedOnBills } from "./vendorKhata.ts";

type OtherSupplier = Pick<Creditor, "id" | "name" | "mobile" | "due"> & { category: string };

interface VendorCardsProps {
  businessId: string;
  vendors: readonly RawMaterialSupplierSummary[];
  /** Who has no khata here: the shop buys from them on bills, or for the stock room. */
  others: readonly OtherSupplier[];
  emptyText: string;
  state: RawMaterialSupplierState;
  onAdd(): void;
  onOpen(vendor: RawMaterialSupplierSummary): void;
  onOpenOther(supplier: OtherSupplier): void;
  onBill(vendor: RawMaterialSupplierSummary): void;
  onPay(vendor: RawMaterialSupplierSummary): void;
  onReceipt(voucher: SupplierPaymentVoucher): void;
  onSend(voucher: SupplierPaymentVoucher): void;
  onDelete(vendor: RawMaterialSupplierSummary): void;
}

export function VendorCards({ businessId, vendors, others, emptyText, state, onAdd, ...on }: VendorCardsProps) {
  return (
    <>
      {vendors.length === 0 && others.length === 0 && (
        <EmptyText
          icon={<Truck />}
          hint="Pehla vendor jodein, ya seedha uska bill likhein."
          actionLabel="Add Vendor"
          onAction={onAdd}
        >
          {emptyText}
        </EmptyText>
      )}
      <div className={styles.cards}>
        {vendors.map((vendor) => (
          <VendorCard
            key={vendor.id}
            vendor={vendor}
            state={state}
            onBills={owedOnBills(findSupplier(businessId, vendor.id)?.office, vendor)}
            onOpen={() => on.onOpen(vendor)}
            onBill={() => on.onBill(vendor)}
            onPay={() => on.onPay(vendor)}
            onReceipt={on.onReceipt}
            onSend={on.onSend}
            onDelete={() => on.onDelete(vendor)}
          />
        ))}
      </div>
      {others.length > 0 && (
        <section aria-label="Doosre suppliers">
          <PageTitle section title="Doosre suppliers" line="Inka hisaab Suppliers & Vendors mein hai" />
          {others.map((supplier) => (
            <ListRow
              key={supplier.id}
              name={supplier.name}
              details={[supplier.category, supplier.mobile].filter(Boolean).join(" · ")}
              amount={supplier.due < 0 ? `Advance ${formatInr(0 - supplier.due)}` : `Due ${formatInr(supplier.due)}`}
              amountTone={supplier.due > 0 ? "due" : undefined}
              onClick={() => on.onOpenOther(supplier)}
            />
          ))}
        </section>
      )}
    </>
  );
}
