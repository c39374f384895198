import { Button } from "@mantine/core";
import { Plus } from "lucide-react";
import { useState } from "react";
import { whyNotCorrected } from "../../engines/emi/index.ts";
import { formatInr, parseAmount } from "../../shared/money.ts";
import { isPlaceholderPhone } from "../../shared/phones.ts";
import { OrderLine } from "../../ui/bills/OrderLine.tsx";
import { BillCustomer } from "../../ui/khata/UdhaarCustomerPicker.tsx";
import formStyles from "../../ui/kit/fields/Form.module.css";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { PayModes } from "../../ui/kit/fields/PayModes.tsx";
import { SplitFields } from "../../ui/kit/fields/SplitFields.tsx";
import { SwitchField } from "../../ui/kit/fields/SwitchField.tsx";
import { TotalsBox } from "../../ui/kit/figures/TotalsBox.tsx";
import { useSaving } from "../../ui/kit/hooks/useSaving.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { InventoryItemPicker } from "../../ui/shop/InventoryItemPicker.tsx";
import { typedUnit } from "../../ui/shop/typedUnit.ts";
import { whenSaved } from "../../utils/documents/index.ts";
import { DukanStoreEngine, type QuickBill, type QuickBillItem } from "../../utils/dukanStoreEngine/index.ts";
import { getGstBillingConfig } from "../../utils/gstBilling.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import styles from "./BillsRegister.module.css";
import { type RetailDraft, retailDraft, retailPreview, withPicked } from "./retailBillEdit.ts";

/** As at the counter: what the product says, or its item on the shelf, else the shop's usual rate. */
function taxOf(businessId: string, itemId: string): Pick<QuickBillItem, "gstRate" | "isTaxInPrice"> {
  const { productId = itemId, gstRate } = DukanStoreEngine.getState(businessId).stockOverrides[itemId] ?? {};
  const filed = productCatalogEngine.getProductById(businessId, productId)?.taxConfig;
  return {
    gstRate: Number(filed?.gstRate ?? gstRate ?? (getGstBillingConfig(businessId).defaultSlabPercent || 5)),
    isTaxInPrice: filed?.isInclusiveOfTax || undefined,
  };
}

interface RetailBillEditorProps {
  businessId: string;
  bill: QuickBill;
  onSaved(bill: QuickBill): void;
  onClose(): void;
}

/** Corrects a counter bill: its lines, discount, tax, payment and customer. Whoever opens it has asked for the PIN. */
export function RetailBillEditor({ businessId, bill, onSaved, onClose }: RetailBillEditorProps) {
  const [draft, setDraft] = useState(() => retailDraft(bill));
  const set = (fields: Partial<RetailDraft>) => setDraft((now) => ({ ...now, ...fields }));
  const [isAdding, setAdding] = useState(false);
  const preview = retailPreview(bill, draft, ({ id }) => taxOf(businessId, id));
  const { after } = preview;
  const { isBusy, error, save } = useSaving();

  const change = (at: number, line: QuickBillItem | undefined) =>
    set({ items: line ? draft.items.with(at, line) : draft.items.toSpliced(at, 1) });
  const store = () =>
    save(async () => {
      const refusal = preview.refusal ?? whyNotCorrected(businessId, bill, after);
      if (refusal) return refusal;
      const saved = DukanStoreEngine.updateQuickBill(bill.id, preview.updates, businessId);
      if (!saved) return "Yeh bill ab nahi hai. List dobara dekhein.";
      await whenSaved();
      onSaved(saved);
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
          label="Recalculated Total"
          total={after.grandTotal}
          note={
            <>
              Total Items: {preview.quantities}
              {after.isGstBill && ` · GST: ${formatInr(after.gstTotal)}`}
              {` · Subtotal: ${formatInr(after.subTotal)}`}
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
              key={`${line.id}/${at}`}
              name={line.name}
              details={[formatInr(line.price), line.detail].filter(Boolean).join(" · ")}
              qty={line.quantity}
              unitPrice={line.price}
              onStep={(step) =>
                change(at, line.quantity + step > 0 ? { ...line, quantity: line.quantity + step } : undefined)
              }
              onQty={(quantity) => change(at, quantity > 0 ? { ...line, quantity } : undefined)}
              // A line without a unit is an older bill's, which may well be sugar.
              unit={typedUnit(businessId, line.unit)}
              onPrice={(typed) => change(at, { ...line, price: Math.max(0, parseAmount(typed)) })}
            />
          ))}
        </div>
        {isAdding || draft.items.length === 0 ? (
          <InventoryItemPicker
            businessId={businessId}
            onAddItem={(line) => set({ items: withPicked(draft.items, line) })}
          />
        ) : (
          <Button variant="default" leftSection={<Plus size={18} aria-hidden />} onClick={() => setAdding(true)}>
            Add item
          </Button>
        )}
        <div className={formStyles.pair}>
          <MoneyField
            label="Discount"
            value={draft.discount ?? String(after.discountAmount)}
            onChange={(discount) => set({ discount })}
          />
          <div className={styles.besideField}>
            <SwitchField
              framed
              label="GST Bill"
              checked={draft.isGstBill}
              onChange={(isGstBill) => set({ isGstBill })}
            />
          </div>
        </div>
        <PayModes
          modes={["CASH", "UPI", "SPLIT", "UDHAAR"]}
          value={draft.paymentMode}
          onChange={(paymentMode) => set({ paymentMode })}
        />
        {draft.paymentMode === "SPLIT" && (
          <SplitFields
            givesChange
            total={after.grandTotal}
            cash={draft.cash}
            upi={draft.upi}
            onChange={(cash, upi) => set({ cash, upi })}
          />
        )}
        <BillCustomer
          mode="RETAIL"
          businessId={businessId}
          selectedCustomerId={draft.accountId}
          customerName={draft.customerName}
          customerPhone={draft.customerPhone}
          udhaarBalanceAmount={after.udhaarAmount}
          previousModeLabel={bill.paymentMode}
          onSelectExisting={({ id, name, phone }) =>
            set({ accountId: id, customerName: name, customerPhone: isPlaceholderPhone(phone) ? "" : phone })
          }
          onChangeName={(customerName) => set({ customerName, accountId: "" })}
          // A mobile typed for whoever owes is a new one of his account.
          onChangePhone={(customerPhone) => set({ customerPhone, ...(after.udhaarAmount === 0 && { accountId: "" }) })}
        />
      </div>
    </Dialog>
  );
}
