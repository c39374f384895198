/*
 * Holds the dialogs through which a vendor, a category, a bill on credit or an instalment is
 * entered. Each dialog keeps its typed values in `useForm`, hands them to the engine on save and
 * then reports a finished sentence through `onDone`. A save handler answers with a text when the
 * entry is refused and with undefined when it went through. Bills and instalments also pass the
 * resulting voucher to `onDone`, along with whether the vendor should be told of it.
 */
import { NativeSelect, Select, TextInput } from "@mantine/core";
import { useState } from "react";
import {
  RawMaterialSupplierEngine as khata,
  type RawMaterialSupplierState,
  type RawMaterialSupplierSummary,
  type SupplierPaymentVoucher,
} from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { dayText, todayKey } from "../../../shared/days.ts";
import { formatInr, parseAmount, roundRupee } from "../../../shared/money.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { ChoiceButtons } from "../../../ui/kit/fields/ChoiceButtons.tsx";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { useEntryDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { type BillRow, BillRows, billTotal, itemsOfRows, newBillRow, stockText } from "../../../ui/shop/BillRows.tsx";
import { useVendorTrade } from "../../../ui/shop/vendorTrade.ts";
import { defaultPayer, payModes } from "./vendorKhata.ts";

interface VendorFormProps {
  /**
   * `voucher` is present when money was paid with the entry, and `isUpdateWanted` says whether the
   * vendor should hear of it. Adding a vendor or a category passes the text alone.
   */
  businessId: string;
  /** Told in a sentence what was booked. */
  onDone(text: string, voucher?: SupplierPaymentVoucher, isUpdateWanted?: boolean): void;
  onClose(): void;
}

/** The engine throws why it refuses; the form shows it and keeps what was typed. */
const refusalOf = (book: () => void, fallback: string): string | undefined => {
  // `book` must do its work synchronously, because a rejected promise would slip past this catch.
  // Calls to `onDone` sit inside `book`, after the engine call, so a refusal never announces a
  // success.
  try {
    book();
    return undefined;
  } catch (error) {
    return sentenceOf(error, fallback);
  }
};

/**
 * Rounds by `roundRupee` and lifts a negative amount to 0, so a figure below zero cannot raise
 * what is still owed.
 */
const paidNowOf = (typed: string): number => Math.max(0, roundRupee(parseAmount(typed)));

/**
 * Creates the vendor and, if an old debt was typed, books that debt as the first purchase. The
 * debt then shows up in the khata like other goods taken.
 */
export function AddVendorForm({ businessId, onDone, onClose }: VendorFormProps) {
  const { categories, example } = useVendorTrade(businessId);
  // The `!` relies on the trade offering at least one category. The object also gives `save` its
  // parameter type, so a new field has to be added here.
  const start = { name: "", mobile: "", category: categories[0]!, item: "", credit: "" };
  const form = useForm(start, ({ name }) => ({ name: !name.trim() && "Vendor ka naam likhein." }));
  // The mobile check runs before anything is booked. If it returns a text, `??` passes that on as
  // the refusal and the engine is not asked to add anything; null or undefined lets the booking go
  // ahead.
  const save = ({ name, mobile, category, item, credit }: typeof start) =>
    khata.mobileOfAnother(businessId, name, mobile) ??
    refusalOf(() => {
      // The vendor has to exist first, since the purchase below needs its id.
      const vendor = khata.addSupplier(businessId, { name: name.trim(), mobile: mobile.trim(), category });
      const owed = paidNowOf(credit);
      if (owed > 0) {
        // The old debt has no real quantity, so it goes in as 1 Lot dated today. With 1500 typed,
        // category "Chicken Wala" and no item, the entry reads 1 Lot of "Chicken Wala Stock" for
        // 1500. A blank or zero amount books no purchase.
        khata.addPurchaseEntry(businessId, {
          supplierId: vendor.id,
          supplierName: vendor.name,
          supplierMobile: vendor.mobile,
          category: vendor.category,
          itemName: item.trim() || `${category} Stock`,
          quantity: 1,
          unit: "Lot",
          purchaseAmount: owed,
          purchaseDate: todayKey(),
        });
      }
      onDone(`Vendor "${name.trim()}" added${owed > 0 ? ` with ${formatInr(owed)} credit.` : "!"}`);
    }, "Could not add vendor.");
  return (
    <FormDialog title="Add Vendor" form={form} columns={2} saveLabel="Add Vendor" onSave={save} onClose={onClose}>
      <TextInput data-wide label="Vendor Name" required data-autofocus {...form.field("name")} />
      <TextInput label="Mobile" inputMode="tel" {...form.field("mobile")} />
      <NativeSelect label="Category" data={[...categories]} {...form.field("category")} />
      <TextInput label="Pehla saman" placeholder={example} {...form.field("item")} />
      <MoneyField label="Pehle ka udhaar" {...form.field("credit")} />
    </FormDialog>
  );
}

export function CategoryForm({ businessId, onDone, onClose }: VendorFormProps) {
  const form = useForm({ name: "" }, ({ name }) => ({ name: !name.trim() && "Category ka naam likhein." }));
  return (
    <FormDialog
      title="Custom Category"
      form={form}
      saveLabel="Add Category"
      onSave={({ name }) => {
        khata.addCustomCategory(businessId, name);
        onDone("Custom supplier category added.");
        return undefined;
      }}
      onClose={onClose}
    >
      <TextInput label="Category" data-autofocus placeholder="e.g. Paneer Wala" {...form.field("name")} />
    </FormDialog>
  );
}

interface BillFormProps extends VendorFormProps {
  /**
   * When given, the bill belongs to this vendor and the name, mobile and category fields are not
   * shown. Without it the form asks for them.
   */
  vendor?: RawMaterialSupplierSummary | undefined;
  /** The category that the list shows at present. */
  category: string;
}

/** Goods on credit, several rows of one bill, and what of it is paid right away. */
export function BillForm({ businessId, vendor, category: shown, onDone, onClose }: BillFormProps) {
  const { categories, unit } = useVendorTrade(businessId);
  const { isRestaurant } = useIndustry();
  // The rows live outside `useForm`, so the form's own check does not see them and `save` has to
  // examine them. The initializer function builds the first blank row once, not on every render.
  const [rows, setRows] = useState<readonly BillRow[]>(() => [newBillRow(unit)]);
  // A known vendor's category wins, then the category filtered in the list, then the first one on
  // offer. "ALL" is a filter value and not a category, so it must not reach the bill.
  const form = useForm(
    {
      name: vendor?.name ?? "",
      mobile: vendor?.mobile ?? "",
      category: vendor?.category ?? (shown !== "ALL" ? shown : categories[0]!),
      day: todayKey(),
      paid: "0",
      mode: "CASH",
      paidBy: defaultPayer(),
      paidTo: vendor?.name ?? "",
      note: "",
    },
    ({ name }) => ({ name: !name.trim() && "Supplier name is required." }),
  );
  const { values } = form;
  // The hook gets the current day together with a setter, so it can move the form's date as well
  // as read it.
  useEntryDay(values.day, (day) => form.set({ day }));
  const total = billTotal(rows);
  // A preview for the dialog's total line. A bill of 1000 with 300 paid leaves 700; with 1200 paid
  // it shows 0 and not a negative sum.
  const left = Math.max(0, total - paidNowOf(values.paid));

  // The checks go from the rows to the vendor's mobile and then to the engine, and the first text
  // returned ends the save. Nothing is booked until all of them have passed.
  const save = (typed: typeof values) => {
    const items = itemsOfRows(rows);
    if (items.length === 0) return "Add at least one valid item with quantity and unit rate.";
    if (items.some((item) => item.rowTotal <= 0)) return "Please enter Unit Rate (₹) > 0 for every item row.";
    // For a vendor already chosen this is false and the check is skipped, since name and mobile
    // came from the record and cannot be edited here.
    const doubt = !vendor && khata.mobileOfAnother(businessId, typed.name, typed.mobile);
    if (doubt) return doubt;
    return refusalOf(() => {
      // `supplierId` is sent when the vendor is known; otherwise the engine has just the name and
      // mobile to go by. Spreading an undefined `vendor` adds no key.
      const booked = khata.addMultiItemPurchaseBill(businessId, {
        ...(vendor && { supplierId: vendor.id }),
        supplierName: typed.name.trim(),
        supplierMobile: typed.mobile.trim(),
        category: typed.category,
        items,
        purchaseDate: typed.day,
        paidNowAmount: paidNowOf(typed.paid),
        paidNowMode: typed.mode,
        paidBy: typed.paidBy,
        paidTo: typed.paidTo || typed.name,
        note: typed.note,
      });
      const what = `${items.length} item(s) saved for ${typed.name.trim()}`;
      const stock = stockText(isRestaurant, items.length, booked);
      // The voucher comes from the engine's result and not from the typed amount, so an update is
      // asked for exactly when a payment was booked with the bill.
      onDone(
        `${what} · Bill ${formatInr(booked.grandTotal)} · ${stock}.`,
        booked.upfrontPayment,
        Boolean(booked.upfrontPayment),
      );
    }, "Unable to save purchase entry.");
  };

  return (
    <FormDialog
      title={vendor ? `+ Maal Udhaar: ${vendor.name}` : "+ Maal Udhaar"}
      form={form}
      columns={3}
      width={860}
      saveLabel="Save Bill"
      onSave={save}
      onClose={onClose}
      total={{ label: "Baaki dena hai", note: `Bill ${formatInr(total)}`, amount: left }}
    >
      {!vendor && (
        <>
          <TextInput label="Supplier Name" required data-autofocus {...form.field("name")} />
          <TextInput label="Mobile" inputMode="tel" {...form.field("mobile")} />
          <NativeSelect label="Category" data={[...categories]} {...form.field("category")} />
        </>
      )}
      <div data-wide>
        <BillRows businessId={businessId} label="Saman" rows={rows} onChange={setRows} />
      </div>
      <MoneyField label="Abhi diya" {...form.field("paid")} />
      <NativeSelect label="Kaise" data={payModes} {...form.field("mode")} />
      <DayField label="Date" {...form.field("day")} />
      <TextInput label="Paid By" {...form.field("paidBy")} />
      <TextInput label="Paid To" {...form.field("paidTo")} />
      <TextInput label="Note" {...form.field("note")} />
    </FormDialog>
  );
}

interface PaymentFormProps extends VendorFormProps {
  vendor: RawMaterialSupplierSummary;
  state: RawMaterialSupplierState;
  /**
   * The purchase to preselect. Without it the form starts on the first of the vendor's purchases,
   * in the order in which `state` holds them.
   */
  purchaseId?: string | undefined;
  /** The item that the vendor's ledger shows at present. */
  itemName?: string | undefined;
}

/** An instalment (kist), against one purchase of the vendor. */
export function PaymentForm({ businessId, vendor, state, purchaseId, itemName, onDone, onClose }: PaymentFormProps) {
  const purchases = state.purchases.filter(({ supplierId }) => supplierId === vendor.id);
  // The amount starts at the full balance, or blank when nothing is owed. An empty `linkedId`
  // stands for a payment tied to no purchase.
  const form = useForm({
    amount: vendor.remainingPayable > 0 ? String(vendor.remainingPayable) : "",
    mode: "CASH",
    day: todayKey(),
    linkedId: purchaseId ?? purchases[0]?.id ?? "",
    paidBy: defaultPayer(),
    paidTo: vendor.name,
    note: "",
    tells: true,
  });
  const { values } = form;
  useEntryDay(values.day, (day) => form.set({ day }));
  // Positive when more is typed than is owed. With 3500 owed, typing 4000 gives 500, shown as a
  // warning beside a balance of 0; typing 800 gives −2700, shown as 2700 left. `save` does not
  // consult it, so here it informs and does not block.
  const tooMuch = paidNowOf(values.amount) - vendor.remainingPayable;
  const save = (typed: typeof values) =>
    refusalOf(() => {
      // The choice can be empty or cleared, in which case no purchase is found and the item name
      // below falls back further.
      const linked = purchases.find(({ id }) => id === typed.linkedId);
      // The item open in the ledger names the payment first, then the linked purchase, then the
      // vendor's first purchase. The amount is passed as parsed, without the rounding and floor of
      // the preview, and a refusal thrown by the engine appears in the form.
      const voucher = khata.recordSupplierPayment(businessId, {
        supplierId: vendor.id,
        amount: parseAmount(typed.amount),
        mode: typed.mode,
        paymentDate: typed.day,
        linkedPurchaseId: typed.linkedId || undefined,
        itemName: itemName ?? linked?.itemName ?? purchases[0]?.itemName,
        paidBy: typed.paidBy,
        paidTo: typed.paidTo || vendor.name,
        note: typed.note,
      });
      const text = `${formatInr(voucher.amount)} paid to ${vendor.name}`;
      // The balance quoted is the one the engine wrote on the voucher, not the preview. The
      // switch's value travels on as `isUpdateWanted`.
      onDone(`${text}. Remaining: ${formatInr(voucher.remainingBalanceAfter)}`, voucher, typed.tells);
    }, "Unable to save payment.");
  return (
    <FormDialog
      title={`Pay Kist: ${vendor.name}`}
      form={form}
      columns={2}
      saveLabel="Pay Kist"
      onSave={save}
      onClose={onClose}
      total={{
        label: "Iske baad baaki",
        note: tooMuch > 0 ? `Baaki se ${formatInr(tooMuch)} zyada` : `Abhi ${formatInr(vendor.remainingPayable)}`,
        amount: Math.max(0, -tooMuch),
      }}
    >
      <MoneyField label="Amount" required autoFocus {...form.field("amount")} />
      <DayField label="Date" {...form.field("day")} />
      <div data-wide>
        <ChoiceButtons label="Mode" items={payModes} value={values.mode} onChange={(mode) => form.set({ mode })} />
      </div>
      {purchases.length > 0 && (
        <Select
          data-wide
          label="Kis purchase ke liye"
          data={purchases.map((entry) => ({
            value: entry.id,
            label: `${dayText(entry.purchaseDate)} · ${entry.quantity} ${entry.unit} ${entry.itemName} · ${formatInr(entry.purchaseAmount)}`,
          }))}
          {...form.field("linkedId")}
        />
      )}
      <TextInput label="Paid By" {...form.field("paidBy")} />
      <TextInput label="Paid To" {...form.field("paidTo")} />
      <TextInput data-wide label="Note" {...form.field("note")} />
      <div data-wide>
        <SwitchField label="Vendor ko WhatsApp update bhejein" {...form.tick("tells")} />
      </div>
    </FormDialog>
  );
}
