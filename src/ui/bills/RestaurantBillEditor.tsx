import { Button, TextInput } from "@mantine/core";
import { Plus } from "lucide-react";
import { useState } from "react";
import { formatInr, parseAmount } from "../../shared/money.ts";
import { whenSaved } from "../../utils/documents/index.ts";
import {
  addLine,
  type RestaurantBill,
  RestaurantOmniEngine,
  type TableOrderItem,
} from "../../utils/restaurantOmniEngine/index.ts";
import { MenuQuickItemPicker } from "../dishes/MenuQuickItemPicker.tsx";
import { BillCustomer } from "../khata/UdhaarCustomerPicker.tsx";
import formStyles from "../kit/fields/Form.module.css";
import { MainButton } from "../kit/fields/MainButton.tsx";
import { MoneyField } from "../kit/fields/MoneyField.tsx";
import { PayModes } from "../kit/fields/PayModes.tsx";
import { SplitFields } from "../kit/fields/SplitFields.tsx";
import { TotalsBox } from "../kit/figures/TotalsBox.tsx";
import { useSaving } from "../kit/hooks/useSaving.ts";
import { Dialog } from "../kit/layers/Dialog.tsx";
import { OrderLine } from "./OrderLine.tsx";
import { type BillEditDraft, billEditDraft, billEditPreview } from "./restaurantBillEdit.ts";

const usualTexts = {
  noLines: "Keep at least 1 dish item or use Void / Reject Bill instead.",
  noCustomer: "Please select an Existing Udhaari Customer or enter New Customer Name.",
  total: "Recalculated Grand Total",
};

interface RestaurantBillEditorProps {
  businessId: string;
  bill: RestaurantBill;
  texts?: Partial<typeof usualTexts>;
  /** With the bill as it stands in the books now; `isStored` is false while the disk refuses it. */
  onSaved(bill: RestaurantBill, isStored: boolean): void;
  onClose(): void;
}

/** Corrects a recorded bill: its dishes, discount, payment and customer. Whoever opens it has asked for the PIN. */
export function RestaurantBillEditor({ businessId, bill, texts, onSaved, onClose }: RestaurantBillEditorProps) {
  const words = { ...usualTexts, ...texts };
  const [draft, setDraft] = useState(() => billEditDraft(bill));
  const set = (fields: Partial<BillEditDraft>) => setDraft((now) => ({ ...now, ...fields }));
  const [isAdding, setAdding] = useState(false);
  const preview = billEditPreview(bill, draft, words);
  const { isBusy, error, save } = useSaving();

  const change = (at: number, line: TableOrderItem | undefined) =>
    set({ items: line ? draft.items.with(at, line) : draft.items.toSpliced(at, 1) });
  const store = () =>
    save(async () => {
      if (preview.refusal) return preview.refusal;
      const saved = RestaurantOmniEngine.updateBill(businessId, bill.id, preview.updates);
      if (!saved) return "Yeh bill ab nahi hai. List dobara dekhein.";
      onSaved(saved, (await whenSaved()).saved);
      return undefined;
    });

  return (
    <Dialog
      title={`Edit ${bill.billNumber}`}
      width={640}
      busy={isBusy}
      error={error}
      onClose={onClose}
      footer={
        <TotalsBox
          inline
          label={words.total}
          total={preview.total}
          note={
            <>
              Total Items: {preview.pieces}
              {bill.gstEnabled && ` · GST (${preview.slabPercent}%): ${formatInr(preview.gst)}`}
              {` · Subtotal: ${formatInr(preview.subTotal)}`}
            </>
          }
        >
          <MainButton busy={isBusy} onClick={() => void store()}>
            Save & Regenerate
          </MainButton>
        </TotalsBox>
      }
    >
      <div className={formStyles.form}>
        <div>
          {draft.items.map((line, at) => (
            <OrderLine
              key={`${line.dishId}/${line.portion}/${at}`}
              name={line.name}
              details={`${line.portion === "HALF" ? "Half" : "Full"} · ${formatInr(line.unitPrice)}`}
              note={line.itemNote}
              qty={line.qty}
              unitPrice={line.unitPrice}
              onStep={(step) => change(at, line.qty + step > 0 ? { ...line, qty: line.qty + step } : undefined)}
              onQty={(qty) => change(at, qty > 0 ? { ...line, qty } : undefined)}
              onPrice={(typed) => change(at, { ...line, unitPrice: Math.max(0, parseAmount(typed)) })}
            />
          ))}
        </div>
        {isAdding || draft.items.length === 0 ? (
          <MenuQuickItemPicker
            businessId={businessId}
            onAddItem={(line) => set({ items: addLine(draft.items, line) })}
          />
        ) : (
          <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => setAdding(true)}>
            Add dish
          </Button>
        )}
        <div className={formStyles.pair}>
          <TextInput
            label="Table"
            value={draft.tableLabel}
            onChange={(event) => set({ tableLabel: event.currentTarget.value })}
          />
          <MoneyField
            label="Discount"
            value={draft.discount ?? String(preview.discount)}
            onChange={(discount) => set({ discount })}
          />
        </div>
        <PayModes
          modes={["CASH", "UPI", "CARD", "SPLIT", "UDHAAR"]}
          value={draft.paymentMode}
          onChange={(paymentMode) => set({ paymentMode })}
        />
        {draft.paymentMode === "SPLIT" && (
          <SplitFields
            whole
            total={preview.total - preview.otherPaid}
            cash={draft.cash}
            upi={draft.upi}
            labels={{ cash: "Advance Cash (₹)", upi: "Advance UPI (₹)" }}
            onChange={(cash, upi) => set({ cash, upi })}
          />
        )}
        <BillCustomer
          mode="RESTAURANT"
          businessId={businessId}
          selectedCustomerId={draft.khataCustomerId}
          customerName={draft.customerName}
          customerPhone={draft.customerPhone}
          udhaarBalanceAmount={preview.due}
          previousModeLabel={bill.paymentMode}
          onSelectExisting={({ id, name, phone }) =>
            set({ khataCustomerId: id, customerName: name, customerPhone: phone })
          }
          // A paid bill stays on its account, whatever name it is given.
          onChangeName={(customerName) => set({ customerName, ...(preview.due > 0 && { khataCustomerId: "" }) })}
          onChangePhone={(customerPhone) => set({ customerPhone })}
        />
      </div>
    </Dialog>
  );
}
