/** Straight from the dashboard: a vendor's bill of several items, or a payment to a vendor. */

import { Button, Select, TextInput } from "@mantine/core";
import { type FormEvent, useId, useState } from "react";
import { type Creditor, creditors, payAndSave } from "../../engines/account/suppliers.ts";
import { RawMaterialSupplierEngine } from "../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { todayKey } from "../../shared/days.ts";
import { formatInr, parseAmount, roundRupee } from "../../shared/money.ts";
import { Refused } from "../../shared/refused.ts";
import { currentActor } from "../../utils/actor.ts";
import { whenSaved } from "../../utils/documents/index.ts";
import { DayField } from "../kit/fields/DayField.tsx";
import styles from "../kit/fields/Form.module.css";
import { MoneyField } from "../kit/fields/MoneyField.tsx";
import { useBusinessDay } from "../kit/hooks/useBusinessDay.ts";
import { useSaving } from "../kit/hooks/useSaving.ts";
import { useToast } from "../kit/hooks/useToast.ts";
import { Dialog } from "../kit/layers/Dialog.tsx";
import { type ChipItem, Chips } from "../kit/lists/Chips.tsx";
import { EmptyText } from "../kit/lists/EmptyText.tsx";
import { Tabs } from "../kit/lists/Tabs.tsx";
import { useIndustry } from "../page/useIndustry.ts";
import { type BillRow, BillRows, billTotal, itemsOfRows, newBillRow, stockText } from "./BillRows.tsx";
import { supplierOption } from "./supplierOption.ts";
import { useVendorTrade } from "./vendorTrade.ts";

export type QuickPurchaseTab = "RASHAN" | "VENDOR_PAYMENT";

interface QuickPurchaseDialogProps {
  businessId: string;
  initialTab?: QuickPurchaseTab;
  onClose(): void;
  onSaved?(text: string): void;
}

type VendorPayMode = "CASH" | "UPI" | "BANK_TRANSFER";
const payModes = (upi: string): ChipItem<VendorPayMode>[] => [
  { value: "CASH", label: "Cash (Galla)" },
  { value: "UPI", label: upi },
  { value: "BANK_TRANSFER", label: "Bank Transfer" },
];

export function QuickPurchaseDialog({ initialTab = "RASHAN", onClose, ...props }: QuickPurchaseDialogProps) {
  const toast = useToast();
  const { purchases } = useIndustry().profile;
  const formId = useId();
  const [tab, setTab] = useState(initialTab);
  const { isBusy, error, save } = useSaving();
  const [vendors, setVendors] = useState(() => creditors(props.businessId));

  const submit = async (book: FormBooking) => {
    const isDone = await save(async () => {
      const text = await book();
      props.onSaved?.(text);
      const outcome = await whenSaved();
      if (outcome.saved) toast.success(text);
      else toast.warning("Likh liya hai, par abhi is device par save nahi hua.");
    });
    if (isDone) onClose();
    // Another window may have paid since, which is why this one was refused.
    else setVendors(creditors(props.businessId));
  };
  const form = { formId, businessId: props.businessId, vendors, submit };

  return (
    <Dialog
      title={`Quick ${purchases} & Vendor Payout`}
      subtitle="Record directly from Dashboard (Cash/UPI auto-deducts from Galla/Bank)"
      width={860}
      busy={isBusy}
      error={error}
      onClose={onClose}
      footer={
        <Button
          type="submit"
          form={formId}
          size="lg"
          fullWidth
          loading={isBusy}
          disabled={tab === "VENDOR_PAYMENT" && vendors.length === 0}
        >
          {tab === "RASHAN" ? `Save ${purchases} Entry` : "Record Vendor Payment"}
        </Button>
      }
    >
      <div className={styles.form}>
        <Tabs<QuickPurchaseTab>
          label="What to record"
          items={[
            { value: "RASHAN", label: `+ Add ${purchases} Item` },
            { value: "VENDOR_PAYMENT", label: "+ Vendor Payment" },
          ]}
          value={tab}
          onChange={setTab}
        />
        {tab === "RASHAN" ? <PurchaseForm {...form} /> : <PaymentForm {...form} />}
      </div>
    </Dialog>
  );
}

interface FormProps {
  formId: string;
  businessId: string;
  vendors: readonly Creditor[];
  submit(book: FormBooking): Promise<void>;
}

/** Answers what to tell the owner, or throws why not. */
type FormBooking = () => string | Promise<string>;

const vendorOption = (vendor: Creditor) => {
  const { value, label } = supplierOption(vendor);
  const category = vendor.vendor?.category || vendor.groupName;
  return { value, label: `${label}${category && ` (${category})`} · Due ${formatInr(vendor.totalPayable)}` };
};

function PurchaseForm({ formId, businessId, vendors, submit }: FormProps) {
  const { categories, unit } = useVendorTrade(businessId);
  const { isRestaurant, profile } = useIndustry();
  const { purchases } = profile;
  const [vendorId, setVendorId] = useState("");
  const [name, setName] = useState("");
  const [mobile, setMobile] = useState("");
  const [category, setCategory] = useState(categories[0] ?? "");
  const [rows, setRows] = useState<readonly BillRow[]>(() => [newBillRow(unit)]);
  const [paid, setPaid] = useState("");
  const [mode, setMode] = useState<VendorPayMode>("CASH");
  const { selected: day, select: setDay } = useBusinessDay();
  const [note, setNote] = useState("");
  const known = vendors.filter((one) => one.vendor);
  const vendor = known.find(({ id }) => id === vendorId)?.vendor;
  const total = billTotal(rows);
  const paidNow = Math.max(0, roundRupee(parseAmount(paid)));
  const due = Math.max(0, total - paidNow);

  const book = (): string => {
    const items = itemsOfRows(rows);
    if (!items.length) throw new Refused("INVALID", `Add at least one valid ${purchases} item with quantity and rate.`);
    if (items.some((item) => item.rowTotal <= 0))
      throw new Refused("INVALID", "Enter Unit Rate (₹) > 0 for every added item.");
    const bill = items.reduce((sum, item) => sum + item.rowTotal, 0);
    const doubt = !vendor && RawMaterialSupplierEngine.mobileOfAnother(businessId, name, mobile);
    if (doubt) throw new Refused("INVALID", doubt);
    const booked = RawMaterialSupplierEngine.addMultiItemPurchaseBill(businessId, {
      ...(vendor && { supplierId: vendor.id }),
      supplierName: vendor?.name ?? (name.trim() || `General ${purchases} Supplier`),
      supplierMobile: vendor?.mobile ?? mobile.trim(),
      category: vendor?.category ?? category,
      items,
      purchaseDate: day,
      paidNowAmount: paidNow,
      paidNowMode: mode,
      ...(note.trim() && { note: note.trim() }),
    });
    const left = Math.max(0, bill - paidNow);
    const udhaar = left > 0 ? ` (Udhaar ${formatInr(left)})` : "";
    return `Saved ${items.length} item(s) · Bill ${formatInr(bill)}${udhaar} · ${stockText(isRestaurant, items.length, booked)}`;
  };

  return (
    <form id={formId} className={styles.form} onSubmit={(event) => submitting(event, () => submit(book))} noValidate>
      <Select
        label="Supplier / Vendor"
        searchable
        data={[{ value: "", label: "+ New / Direct Market Supplier" }, ...known.map(vendorOption)]}
        value={vendorId}
        onChange={(id) => setVendorId(id ?? "")}
      />
      {!vendor && (
        <div className={styles.pair}>
          <TextInput
            label="Supplier Name"
            data-autofocus
            value={name}
            onChange={(event) => setName(event.currentTarget.value)}
          />
          <TextInput
            label="Mobile (Optional)"
            type="tel"
            value={mobile}
            onChange={(event) => setMobile(event.currentTarget.value)}
          />
          <Select
            label="Category"
            data={[...categories]}
            value={category}
            onChange={(chosen) => setCategory(chosen ?? "")}
          />
        </div>
      )}
      <b className={styles.caption}>
        Itemized Purchase Rows (Auto-added to Stock{isRestaurant ? "" : ", if the item is there already"}) *
      </b>
      <BillRows businessId={businessId} label="Itemized Purchase Rows" rows={rows} onChange={setRows} />
      <div className={styles.sum}>
        <span>Grand Total Bill: {formatInr(total)} · Udhaar Due:</span>
        <output>{formatInr(due)}</output>
      </div>
      <div className={styles.pair}>
        <MoneyField label="Paid Now (₹)" placeholder="0 = Udhaar" value={paid} onChange={setPaid} />
        <DayField label="Date" max={todayKey()} value={day} onChange={setDay} />
        <TextInput
          label="Note"
          placeholder="Optional note"
          value={note}
          onChange={(event) => setNote(event.currentTarget.value)}
        />
      </div>
      <Chips<VendorPayMode> label="Pay Mode" items={payModes("UPI / Bank")} value={mode} onChange={setMode} />
    </form>
  );
}

function PaymentForm({ formId, businessId, vendors, submit }: FormProps) {
  const { isRestaurant, profile } = useIndustry();
  const [vendorId, setVendorId] = useState(() => (vendors.find(({ due }) => due > 0) ?? vendors[0])?.id ?? "");
  const [typed, setTyped] = useState("");
  const [mode, setMode] = useState<VendorPayMode>("CASH");
  const { selected: day, select: setDay } = useBusinessDay();
  const [note, setNote] = useState("");
  const vendor = vendors.find(({ id }) => id === vendorId);
  // Where other books owe him as well, the vendor khata's sums are not all, and paise count.
  const khata = vendor?.office || vendor?.kitchen ? undefined : vendor?.vendor;
  const sums = khata && `Purchased: ${formatInr(khata.totalPurchased)} · Paid: ${formatInr(khata.totalPaid)} · `;
  // A restaurant counts what its vendor khata pays on the day named there, and all other money today: one payment has one day.
  const isDated = khata || !isRestaurant;
  if (!vendors.length) return <EmptyText>{`No vendors yet — add ${profile.purchases} purchase first`}</EmptyText>;

  const book = async (): Promise<string> => {
    if (!vendor) throw new Refused("INVALID", "Select a Vendor / Supplier first.");
    const amount = khata ? roundRupee(parseAmount(typed)) : parseAmount(typed);
    const { id = "counter", name } = currentActor();
    const payment = { amount, method: mode, day: isDated ? day : undefined, note: note.trim() };
    const paid = await payAndSave(businessId, vendor.id, vendor.due, payment, { id, name });
    if (!paid.success) throw new Refused("INVALID", paid.error);
    const voucher = paid.voucherNumber ? ` (${paid.voucherNumber})` : "";
    return `Paid ${formatInr(amount)} (${mode}) to ${vendor.name}${voucher}`;
  };

  return (
    <form id={formId} className={styles.form} onSubmit={(event) => submitting(event, () => submit(book))} noValidate>
      <Select
        label="Select Vendor / Supplier"
        searchable
        data={vendors.map(vendorOption)}
        value={vendorId}
        onChange={(id) => setVendorId(id ?? "")}
      />
      {vendor && (
        <div className={styles.sum}>
          <span>{sums}Remaining Due:</span>
          <output>{formatInr(vendor.totalPayable)}</output>
        </div>
      )}
      <div className={styles.pair}>
        <MoneyField
          label="Amount Paid (₹)"
          required
          autoFocus
          placeholder="e.g. 1500"
          value={typed}
          onChange={setTyped}
        />
        {isDated && <DayField label="Date" max={todayKey()} value={day} onChange={setDay} />}
        <TextInput
          label="Note"
          placeholder="Optional payment reference"
          value={note}
          onChange={(event) => setNote(event.currentTarget.value)}
        />
      </div>
      <Chips<VendorPayMode> label="Payment Mode" items={payModes("UPI")} value={mode} onChange={setMode} />
    </form>
  );
}

function submitting(event: FormEvent, submit: () => Promise<void>): void {
  event.preventDefault();
  void submit();
}
