import { Button, TextInput } from "@mantine/core";
import { ArrowLeft } from "lucide-react";
import { formatInr, roundPaise } from "../../../shared/money.ts";
import { OrderLine } from "../../../ui/bills/OrderLine.tsx";
import { balanceOf } from "../../../ui/khata/khataAccounts.ts";
import { UdhaarFields } from "../../../ui/khata/UdhaarFields.tsx";
import { useMissingDebtor } from "../../../ui/khata/useMissingDebtor.ts";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { PayModes } from "../../../ui/kit/fields/PayModes.tsx";
import { SplitFields } from "../../../ui/kit/fields/SplitFields.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useLanguage } from "../../../ui/kit/hooks/useLanguage.ts";
import styles from "./QuickBillingPos.module.css";
import { dueOf, type QuickLine, quickTotals } from "./quickBill.ts";
import type { useQuickBill } from "./useQuickBill.ts";

export function GstSwitch({ quick }: Pick<BillPanelProps, "quick">) {
  const { isGstBill } = quick.draft;
  return (
    <SwitchField
      label={isGstBill ? "GST Bill (Tax On)" : "Non-GST (0%)"}
      checked={isGstBill}
      onChange={(isOn) => quick.set({ isGstBill: isOn })}
    />
  );
}

interface BillPanelProps {
  quick: ReturnType<typeof useQuickBill>;
  /** On a phone, where the catalogue lies behind. */
  onBack?: (() => void) | undefined;
}

const paise = (amount: number) => formatInr(amount, "paise");
const whole = (amount: number) => formatInr(amount, "whole");

export function BillPanel({ quick, onBack }: BillPanelProps) {
  const { draft, set } = quick;
  const { t } = useLanguage();
  const totals = quickTotals(draft);
  const missing = useMissingDebtor(quick.refusal, { name: draft.customerName, phone: draft.customerPhone });
  return (
    <section className={styles.bill} aria-label="Bill">
      {onBack && (
        <div className={styles.back}>
          <Button variant="subtle" color="gray" leftSection={<ArrowLeft size={18} />} onClick={onBack}>
            Aur saman jodein
          </Button>
          <GstSwitch quick={quick} />
        </div>
      )}
      <div className={styles.billBody}>
        <div className={styles.customer}>
          <p>Grahak Ka Vivaran (Customer Info)</p>
          <TextInput
            {...missing.name}
            aria-label="Customer Name"
            placeholder="Customer Name"
            autoComplete="off"
            value={draft.customerName}
            onChange={(event) => set({ customerName: event.currentTarget.value, accountId: "" })}
          />
          <TextInput
            {...missing.phone}
            aria-label="WhatsApp Mobile"
            placeholder="WhatsApp Mobile"
            type="tel"
            autoComplete="off"
            value={draft.customerPhone}
            onChange={(event) => set({ customerPhone: event.currentTarget.value, accountId: "" })}
          />
        </div>
        <CartLines quick={quick} />
        <Payment quick={quick} total={totals.grandTotal} />
      </div>
      <TotalsBox
        paise
        rows={[
          ["Subtotal:", paise(totals.subTotal)],
          ...(draft.isGstBill ? [["GST Tax (CGST+SGST):", paise(totals.gstTotal)] as const] : []),
        ]}
        label="KUL RAKAM (Net Payable):"
        total={totals.grandTotal}
      >
        <MainButton
          shortcut="F8"
          disabled={draft.lines.length === 0}
          busy={quick.isSaving}
          onClick={() => void quick.generate()}
        >
          {quick.isWaiting
            ? "Books khul rahi hain, bill abhi save hoga …"
            : `${t("pos.generateBill")} (${paise(totals.grandTotal)}) →`}
        </MainButton>
      </TotalsBox>
    </section>
  );
}

function CartLines({ quick }: Pick<BillPanelProps, "quick">) {
  const { lines, isGstBill, isTaxInPrice } = quick.draft;
  const taxText = (line: QuickLine) =>
    isTaxInPrice || line.isTaxInPrice ? ` (${line.gstRate}% GST incl.)` : ` (+${line.gstRate}% GST)`;
  return (
    <div className={styles.lines}>
      <p className={styles.linesHead}>
        <span>Saman ({lines.length})</span>
        <span>Total</span>
      </p>
      {lines.length === 0 && <p className={styles.none}>Koi saman add nahi hua hai. Upar/Left se add karein.</p>}
      {lines.map((line) => (
        <OrderLine
          key={line.id}
          paise
          name={line.name}
          details={`${formatInr(line.price)} x ${line.quantity}${isGstBill ? taxText(line) : ""}`}
          qty={line.quantity}
          unitPrice={line.price}
          onStep={(by) => quick.setQuantity(line.id, (quantity) => quantity + by)}
          onQty={(typed) => quick.setQuantity(line.id, () => typed)}
          unit={quick.typedUnit(line.unit)}
        />
      ))}
    </div>
  );
}

function Payment({ quick, total }: Pick<BillPanelProps, "quick"> & { total: number }) {
  const { draft, accounts, set } = quick;
  const due = dueOf(draft);
  return (
    <div className={styles.payment}>
      <p>Payment Kaise Milegi? (Full / Split + Partial Udhaar)</p>
      <PayModes
        icons={false}
        modes={["CASH", "UPI", "SPLIT", "UDHAAR"]}
        labels={{ SPLIT: "Split + Udhaar", UDHAAR: "Full Baaki" }}
        value={draft.mode}
        onChange={quick.setMode}
      />
      {draft.mode === "SPLIT" && (
        <SplitFields
          givesChange
          total={total}
          cash={draft.cash}
          upi={draft.upi}
          onChange={(cash, upi) => set({ cash, upi })}
          labels={{ cash: "Cash Paid (₹)", upi: "UPI Paid (₹)", due: "Udhaar Due (₹)" }}
        />
      )}
      {due > 0 && (
        <UdhaarFields
          accounts={accounts}
          query={draft.accountSearch}
          onQuery={(accountSearch) => set({ accountSearch })}
          selectedId={draft.accountId}
          onPick={quick.pickAccount}
          name={draft.customerName}
          phone={draft.customerPhone}
          due={due}
          onNew={() => quick.pickAccount(null)}
          texts={{
            title: "Search Existing Udhaar Customer",
            addNew: "+ New Customer",
            search: "Search by Name or Mobile...",
            chosen: (account) => {
              const before = balanceOf(account);
              const total = roundPaise(before + due);
              return `${account.name} (${account.phone}) · Purana ${whole(before)} + Naya ${whole(due)} = Kul ${whole(total)}`;
            },
          }}
        />
      )}
    </div>
  );
}
