/** The vendor khata: raw material on credit, paid back in instalments, each with its voucher. */
import { Button } from "@mantine/core";
import { FolderPlus, Plus, Truck } from "lucide-react";
import { useState } from "react";
import { SUPPLIER_EVENTS } from "../../../engines/account/supplierKhata.ts";
import { findSupplier, payablesOfShop } from "../../../engines/account/suppliers.ts";
import {
  RawMaterialSupplierEngine as khata,
  RAW_MATERIAL_SUPPLIERS_UPDATED_EVENT,
  type RawMaterialSupplierSummary,
  type SupplierPaymentVoucher,
} from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { phoneWith91 } from "../../../shared/phones.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Confirm } from "../../../ui/kit/layers/Confirm.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { useVendorTrade } from "../../../ui/shop/vendorTrade.ts";
import { PaymentList, PurchaseList } from "./KhataLists.tsx";
import { VendorCard } from "./VendorCard.tsx";
import { VendorDetail } from "./VendorDetail.tsx";
import { AddVendorForm, BillForm, CategoryForm, PaymentForm } from "./VendorForms.tsx";
import styles from "./Vendors.module.css";
import { VoucherReceipt } from "./VoucherReceipt.tsx";
import { foundPayments, foundPurchases, foundVendors, noFilters, paymentMessage } from "./vendorKhata.ts";

type List = "vendors" | "purchases" | "payments";

type Layer =
  | { is: "vendor" | "category" }
  | { is: "bill"; vendor?: RawMaterialSupplierSummary | undefined }
  | { is: "payment"; vendor: RawMaterialSupplierSummary; purchaseId?: string }
  | { is: "delete"; title: string; message: string; act(): void };

export default function SupplierKhataScreen({ businessId, shop }: ViewProps) {
  const state = useStore(() => khata.getState(businessId), RAW_MATERIAL_SUPPLIERS_UPDATED_EVENT);
  const vendors = khata.getSupplierSummaries(businessId);
  const { categories } = useVendorTrade(businessId);
  const due = sumOf(vendors, (vendor) => vendor.remainingPayable);
  const payables = useStore(() => payablesOfShop(businessId).total, SUPPLIER_EVENTS);
  const [list, setList] = useState<List>("vendors");
  const [filters, setFilters] = useState(noFilters);
  const [layer, setLayer] = useState<Layer>();
  const [shownId, setShownId] = useState<string>();
  const [item, setItem] = useState("ALL");
  const [receipt, setReceipt] = useState<SupplierPaymentVoucher>();
  const [status, setStatus] = useState("");
  const say = useSavedToast(3500, "vendors");
  const whatsApp = useWhatsApp();
  const close = () => setLayer(undefined);
  const choose = (changes: Partial<typeof filters>) => setFilters({ ...filters, ...changes });
  const shown = vendors.find(({ id }) => id === shownId);
  const businessName = shop.businessName || "Restaurant";

  /** `mayOpenChat` only after a tap that asked for it: nobody wants a chat to open by itself. */
  const tellVendor = async (voucher: SupplierPaymentVoucher, mayOpenChat: boolean) => {
    const mobile = voucher.supplierMobile || vendors.find(({ id }) => id === voucher.supplierId)?.mobile || "";
    const message = paymentMessage(voucher, khata.getState(businessId), businessName);
    const phone = phoneWith91(mobile);
    const hasNumber = phone !== "";
    if (!hasNumber && !mayOpenChat) return setStatus("Add vendor 10-digit mobile number to send WhatsApp update.");
    const result = await whatsApp.send({
      route: "/api/tenants/whatsapp/send-message",
      body: { phone, message, isVendorUpdate: !mayOpenChat },
      phone: mobile,
      ...(mayOpenChat && { fallbackText: message }),
    });
    if (result?.how === "sent") setStatus(`✓ Auto-WhatsApp update delivered to ${voucher.supplierName} (+${phone})`);
    else if (!hasNumber) setStatus("Add vendor 10-digit mobile number to send WhatsApp update.");
    else setStatus('Shop WhatsApp session disconnected — tap "Send WhatsApp Update" below to send immediately.');
  };

  const done = (text: string, voucher?: SupplierPaymentVoucher, isUpdateWanted = false) => {
    close();
    void say(text);
    if (!voucher) return;
    setStatus("");
    setReceipt(voucher);
    if (isUpdateWanted) void tellVendor(voucher, false);
  };
  const showReceipt = (voucher: SupplierPaymentVoucher) => {
    setStatus("");
    setReceipt(voucher);
  };
  const pay = (vendor: RawMaterialSupplierSummary, purchaseId?: string) =>
    setLayer({ is: "payment", vendor, ...(purchaseId && { purchaseId }) });
  const form = { businessId, onDone: done, onClose: close };

  const found = foundVendors(vendors, filters);
  return (
    <div className={styles.page}>
      <PageTitle title="Raw Material & Suppliers" line="Kis se kitna maal udhaar liya, kab kitna diya">
        <div className={styles.actions}>
          <Button
            variant="default"
            leftSection={<FolderPlus size={18} aria-hidden />}
            onClick={() => setLayer({ is: "category" })}
          >
            Category
          </Button>
          <Button
            variant="default"
            leftSection={<Truck size={18} aria-hidden />}
            onClick={() => setLayer({ is: "vendor" })}
          >
            Add Vendor
          </Button>
          <Button leftSection={<Plus size={18} aria-hidden />} onClick={() => setLayer({ is: "bill" })}>
            Maal Udhaar
          </Button>
        </div>
      </PageTitle>
      <StatStrip label="Vendor khata">
        <StatCard label="Total Maal Liya" value={formatInr(sumOf(vendors, (vendor) => vendor.totalPurchased))} />
        <StatCard label="Total Paid" value={formatInr(sumOf(vendors, (vendor) => vendor.totalPaid))} tone="paid" />
        <StatCard
          label="Baaki Dena Hai"
          value={formatInr(due)}
          tone={due > 0 ? "due" : "plain"}
          lines={payables === due ? [] : [`Kharid ke bill milakar ${formatInr(payables)}`]}
        />
      </StatStrip>
      <Tabs<List>
        label="Vendor khata"
        items={[
          { value: "vendors", label: `Vendors (${vendors.length})` },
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

      {list === "vendors" && found.length === 0 && (
        <EmptyText
          icon={<Truck />}
          hint="Pehla vendor jodein, ya seedha uska bill likhein."
          actionLabel="Add Vendor"
          onAction={() => setLayer({ is: "vendor" })}
        >
          {vendors.length === 0 ? "Abhi koi vendor nahi hai" : "Is filter mein koi vendor nahi"}
        </EmptyText>
      )}
      {list === "vendors" && (
        <div className={styles.cards}>
          {found.map((vendor) => (
            <VendorCard
              key={vendor.id}
              vendor={vendor}
              state={state}
              onBills={findSupplier(businessId, vendor.id)?.office?.netOutstanding}
              onOpen={() => {
                setItem("ALL");
                setShownId(vendor.id);
              }}
              onBill={() => setLayer({ is: "bill", vendor })}
              onPay={() => pay(vendor)}
              onReceipt={showReceipt}
              onSend={(voucher) => void tellVendor(voucher, true)}
              onDelete={() =>
                setLayer({
                  is: "delete",
                  title: `Delete ${vendor.name}?`,
                  message: `Maal aur kist ka poora hisaab hat jayega. Baaki: ${formatInr(vendor.remainingPayable)}.`,
                  act: () => khata.deleteSupplier(businessId, vendor.id),
                })
              }
            />
          ))}
        </div>
      )}
      {list === "purchases" && (
        <PurchaseList
          purchases={foundPurchases(state, filters)}
          vendors={vendors}
          onPay={pay}
          onDelete={(entry) =>
            setLayer({
              is: "delete",
              title: `Delete ${entry.itemName} (${formatInr(entry.purchaseAmount)})?`,
              message: `${entry.supplierName}, ${entry.purchaseDate}`,
              act: () => khata.deletePurchaseEntry(businessId, entry.id),
            })
          }
        />
      )}
      {list === "payments" && (
        <PaymentList
          payments={foundPayments(state, filters)}
          vendors={vendors}
          filters={filters}
          onChoose={choose}
          onReceipt={showReceipt}
          onSend={(voucher) => void tellVendor(voucher, true)}
          onDelete={(voucher) =>
            setLayer({
              is: "delete",
              title: `Delete voucher ${voucher.voucherNumber} (${formatInr(voucher.amount)})?`,
              message: "Iska kharcha bhi recycle bin mein jayega, aur galla phir se barabar hoga.",
              act: () => khata.deletePaymentEntry(businessId, voucher.id),
            })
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
      {layer?.is === "vendor" && <AddVendorForm {...form} />}
      {layer?.is === "category" && <CategoryForm {...form} />}
      {layer?.is === "bill" && <BillForm {...form} vendor={layer.vendor} category={filters.category} />}
      {layer?.is === "payment" && (
        <PaymentForm
          {...form}
          vendor={layer.vendor}
          state={state}
          purchaseId={layer.purchaseId}
          itemName={shown && item !== "ALL" ? item : undefined}
        />
      )}
      {layer?.is === "delete" && (
        <Confirm
          title={layer.title}
          message={layer.message}
          confirmLabel="Delete"
          danger
          onConfirm={() => {
            layer.act();
            close();
          }}
          onCancel={close}
        />
      )}
      {receipt && (
        <VoucherReceipt
          voucher={receipt}
          businessName={businessName}
          logoUrl={shop.logoUrl}
          status={status}
          onSend={(voucher) => void tellVendor(voucher, true)}
          onClose={() => setReceipt(undefined)}
        />
      )}
    </div>
  );
}
