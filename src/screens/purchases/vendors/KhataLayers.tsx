import type {
  RawMaterialSupplierState,
  RawMaterialSupplierSummary,
  SupplierPaymentVoucher,
} from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { AddVendorForm, BillForm, CategoryForm, PaymentForm } from "./VendorForms.tsx";

export type KhataLayer =
  | { is: "vendor" }
  | { is: "category" }
  | { is: "bill"; vendor?: RawMaterialSupplierSummary | undefined }
  | { is: "payment"; vendor: RawMaterialSupplierSummary; purchaseId?: string | undefined }
  | { is: "delete"; title: string; message: string; act(): void };

interface KhataLayersProps {
  layer: KhataLayer;
  businessId: string;
  state: RawMaterialSupplierState;
  /** What the list shows, for a new bill; what is looked at in a vendor's detail, for a payment. */
  category: string;
  itemName: string | undefined;
  onDone(text: string, voucher?: SupplierPaymentVoucher, isUpdateWanted?: boolean): void;
  onClose(): void;
}

/** The form or question that lies over the khata. */
export function KhataLayers({ layer, state, category, itemName, ...form }: KhataLayersProps) {
  if (layer.is === "vendor") return <AddVendorForm {...form} />;
  if (layer.is === "category") return <CategoryForm {...form} />;
  if (layer.is === "bill") return <BillForm {...form} vendor={layer.vendor} category={category} />;
  if (layer.is === "payment") {
    return (
      <PaymentForm {...form} vendor={layer.vendor} state={state} purchaseId={layer.purchaseId} itemName={itemName} />
    );
  }
  return (
    <Confirm
      title={layer.title}
      message={layer.message}
      confirmLabel="Delete"
      danger
      onConfirm={() => {
        layer.act();
        form.onClose();
      }}
      onCancel={form.onClose}
    />
  );
}
