/** The vendor khata: raw material on credit, paid back in instalments, each with its voucher. */
import { useState } from "react";
import { SUPPLIER_EVENTS } from "../../../engines/account/supplierKhata.ts";
import { creditors } from "../../../engines/account/suppliers.ts";
import {
  RawMaterialSupplierEngine as khata,
  RAW_MATERIAL_SUPPLIERS_UPDATED_EVENT,
  type RawMaterialSupplierSummary,
  type SupplierPaymentVoucher,
} from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { formatInr } from "../../../shared/money.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { useVendorTrade } from "../../../ui/shop/vendorTrade.ts";
import { type KhataLayer, KhataLayers } from "./KhataLayers.tsx";
import { PaymentList, PurchaseList } from "./KhataLists.tsx";
import { KhataTop } from "./KhataTop.tsx";
import { useVoucher } from "./useVoucher.ts";
import { VendorCards } from "./VendorCards.tsx";
import { VendorDetail } from "./VendorDetail.tsx";
import styles from "./Vendors.module.css";
import { VoucherReceipt } from "./VoucherReceipt.tsx";
import { deletionText, foundPayments, foundPurchases, foundVendors, noFilters } from "./vendorKhata.ts";

type List = "vendors" | "purchases" | "payments";

export default function SupplierKhataScreen({ businessId, shop, openView }: ViewProps) {
  const state = useStore(() => khata.getState(businessId), RAW_MATERIAL_SUPPLIERS_UPDATED_EVENT);
  const vendors = khata.getSupplierSummaries(businessId);
  const others = useStore(() => creditors(businessId), SUPPLIER_EVENTS)
    .filter(({ vendor }) => !vendor)
    .map(({ id, name, mobile, groupName: category, due }) => ({ id, name, mobile, category, due }));
  const { categories } = useVendorTrade(businessId);
  const [list, setList] = useState<List>("vendors");
  const [filters, setFilters] = useState(noFilters);
  const [layer, setLayer] = useState<KhataLayer>();
  const [shownId, setShownId] = useState<string>();
  const [item, setItem] = useState("ALL");
  const say = useSavedToast(3500, "vendors");
  const close = () => setLayer(undefined);
  const choose = (changes: Partial<typeof filters>) => setFilters({ ...filters, ...changes });
  const shown = vendors.find(({ id }) => id === shownId);
  const businessName = shop.businessName || "Restaurant";
  const receipt = useVoucher(businessId, businessName);

  const done = (text: string, voucher?: SupplierPaymentVoucher, isUpdateWanted = false) => {
    close();
    void say(text);
    if (!voucher) return;
    receipt.show(voucher);
    if (isUpdateWanted) receipt.sendQuietly(voucher);
  };
  const pay = (vendor: RawMaterialSupplierSummary, purchaseId?: string) =>
    setLayer({ is: "payment", vendor, purchaseId });
  const askToDelete = (title: string, message: string, act: () => void) =>
    setLayer({ is: "delete", title, message, act });

  return (
    <div className={styles.page}>
      <KhataTop businessId={businessId} vendors={vendors} onLayer={setLayer} />
      <Tabs<List>
        label="Vendor khata"
        items={[
          { value: "vendors", label: `Vendors (${vendors.length + others.length})` },
          { value: "purchases", label: "Maal (Purchases)" },
          { value: "payments", label: "Kist (Payments)" },
        ]}
        value={list}
        onChange={setList}
      />
      <SearchBox
        value={filters.search}
        placeholder="Vendor, mobile, saman ya voucher..."
        onChange={(search) => choose({ search })}
      />
      <Chips
        label="Category"
        items={[{ value: "ALL", label: "All" }, ...categories]}
        value={filters.category}
        onChange={(category) => choose({ category })}
      />

      {list === "vendors" && (
        <VendorCards
          businessId={businessId}
          vendors={foundVendors(vendors, filters)}
          others={foundVendors(others, filters)}
          emptyText={vendors.length === 0 ? "Abhi koi vendor nahi hai" : "Is filter mein koi vendor nahi"}
          state={state}
          onAdd={() => setLayer({ is: "vendor" })}
          onOpen={(vendor) => {
            setItem("ALL");
            setShownId(vendor.id);
          }}
          onOpenOther={({ id }) => openView("suppliers", { supplierId: id })}
          onBill={(vendor) => setLayer({ is: "bill", vendor })}
          onPay={pay}
          onReceipt={receipt.show}
          onSend={receipt.send}
          onDelete={(vendor) =>
            askToDelete(
              `Delete ${vendor.name}?`,
              `Maal aur kist ka poora hisaab hat jayega. Baaki: ${formatInr(vendor.remainingPayable)}.`,
              () => khata.deleteSupplier(businessId, vendor.id),
            )
          }
        />
      )}
      {list === "purchases" && (
        <PurchaseList
          purchases={foundPurchases(state, filters)}
          vendors={vendors}
          onPay={pay}
          onDelete={(entry) =>
            askToDelete(
              `Delete ${entry.itemName} (${formatInr(entry.purchaseAmount)})?`,
              deletionText(entry, state),
              () => khata.deletePurchaseEntry(businessId, entry.id),
            )
          }
        />
      )}
      {list === "payments" && (
        <PaymentList
          payments={foundPayments(state, filters)}
          vendors={vendors}
          filters={filters}
          onChoose={choose}
          onReceipt={receipt.show}
          onSend={receipt.send}
          onDelete={(voucher) =>
            askToDelete(
              `Delete voucher ${voucher.voucherNumber} (${formatInr(voucher.amount)})?`,
              "Iska kharcha bhi recycle bin mein jayega, aur galla phir se barabar hoga.",
              () => khata.deletePaymentEntry(businessId, voucher.id),
            )
          }
        />
      )}

      {shown && (
        <VendorDetail
          vendor={shown}
          state={state}
          item={item}
          onItem={setItem}
          onBill={() => setLayer({ is: "bill", vendor: shown })}
          onPay={() => pay(shown)}
          onClose={() => setShownId(undefined)}
        />
      )}
      {layer && (
        <KhataLayers
          layer={layer}
          businessId={businessId}
          state={state}
          category={filters.category}
          itemName={shown && item !== "ALL" ? item : undefined}
          onDone={done}
          onClose={close}
        />
      )}
      {receipt.shown && (
        <VoucherReceipt
          voucher={receipt.shown}
          businessName={businessName}
          logoUrl={shop.logoUrl}
          status={receipt.status}
          onSend={receipt.send}
          onClose={receipt.close}
        />
      )}
    </div>
  );
}
