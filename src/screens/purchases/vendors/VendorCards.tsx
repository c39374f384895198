import { Truck } from "lucide-react";
import { findSupplier } from "../../../engines/account/suppliers.ts";
import type {
  RawMaterialSupplierState,
  RawMaterialSupplierSummary,
  SupplierPaymentVoucher,
} from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { VendorCard } from "./VendorCard.tsx";
import styles from "./Vendors.module.css";

interface VendorCardsProps {
  businessId: string;
  vendors: readonly RawMaterialSupplierSummary[];
  emptyText: string;
  state: RawMaterialSupplierState;
  onAdd(): void;
  onOpen(vendor: RawMaterialSupplierSummary): void;
  onBill(vendor: RawMaterialSupplierSummary): void;
  onPay(vendor: RawMaterialSupplierSummary): void;
  onReceipt(voucher: SupplierPaymentVoucher): void;
  onSend(voucher: SupplierPaymentVoucher): void;
  onDelete(vendor: RawMaterialSupplierSummary): void;
}

export function VendorCards({ businessId, vendors, emptyText, state, onAdd, ...on }: VendorCardsProps) {
  return (
    <>
      {vendors.length === 0 && (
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
            onBills={findSupplier(businessId, vendor.id)?.office?.netOutstanding}
            onOpen={() => on.onOpen(vendor)}
            onBill={() => on.onBill(vendor)}
            onPay={() => on.onPay(vendor)}
            onReceipt={on.onReceipt}
            onSend={on.onSend}
            onDelete={() => on.onDelete(vendor)}
          />
        ))}
      </div>
    </>
  );
}
