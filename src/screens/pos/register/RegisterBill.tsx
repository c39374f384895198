import { ActionIcon, Button, TextInput } from "@mantine/core";
import { Eye, MessageCircle, ReceiptIndianRupee, X } from "lucide-react";
import { findAccount } from "../../../shared/khata.ts";
import { formatInr } from "../../../shared/money.ts";
import { hasTenDigits } from "../../../shared/phones.ts";
import { OrderLine } from "../../../ui/bills/OrderLine.tsx";
import { balanceOf } from "../../../ui/khata/khataAccounts.ts";
import { InkKey, KeyRow, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { PayModes } from "../../../ui/kit/fields/PayModes.tsx";
import { QuantityField } from "../../../ui/kit/fields/QuantityField.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import body from "../BillBody.module.css";
import { gstLabel } from "../fast/fastBill.ts";
import styles from "./DetailedGstRegisterPos.module.css";
import { type Details, detailText } from "./details.ts";
import type { Register } from "./useRegister.ts";

interface RegisterBillProps {
  register: Register;
  onNavigateToKhata(customerId: string): void;
}

export function RegisterBill({ register, onNavigateToKhata }: RegisterBillProps) {
  const { lines } = register;
  return (
    <>
      <header className={body.panelHead}>
        <h2>Tax Invoice</h2>
        <Button
          variant="subtle"
          color="gray"
          leftSection={<Eye size={18} aria-hidden />}
          onClick={register.openPreview}
        >
          Preview
        </Button>
      </header>
      <div className={body.body}>
        <div className={body.lines}>
          {lines.length === 0 && (
            <EmptyText icon={<ReceiptIndianRupee size={24} />} hint="Item par tap karein.">
              Bill khaali hai
            </EmptyText>
          )}
          {lines.map((line) => (
            <div key={line.id} className={styles.line}>
              <OrderLine
                name={line.name}
                details={`${formatInr(line.price)} / ${line.unit}`}
                qty={line.quantity}
                unitPrice={line.price}
                onStep={(by) => register.setQuantity(line.id, (quantity) => quantity + by)}
                onQty={(typed) => register.setQuantity(line.id, () => typed)}
                unit={register.typedUnit(line.unit)}
              />
              <ActionIcon
                variant="subtle"
                color="gray"
                size={32}
                aria-label={`Remove ${line.name}`}
                onClick={() => register.removeLine(line.id)}
              >
                <X size={16} aria-hidden />
              </ActionIcon>
              <LineDetails details={line.industryData} concerns={register.concernsIn(line.industryData)} />
            </div>
          ))}
        </div>
        <Terms register={register} onNavigateToKhata={onNavigateToKhata} />
      </div>
      <Total register={register} />
    </>
  );
}

/** As it will stand on the paper, and what should be looked at before. */
function LineDetails({ details, concerns }: { details: Details; concerns: string }) {
  const text = detailText(details);
  if (!text && !concerns) return null;
  return (
    <p className={styles.told}>
      {text} <b>{concerns}</b>
    </p>
  );
}

function Terms({ register, onNavigateToKhata }: RegisterBillProps) {
  const { terms, setTerms, totals, accounts, customerName: name, customerPhone } = register;
  const account = hasTenDigits(customerPhone) ? findAccount(accounts, { name, phone: customerPhone }) : undefined;
  return (
    <div className={body.fields}>
      <TextInput
        aria-label="Customer name"
        placeholder="Customer name"
        autoComplete="off"
        value={register.customerName}
        onChange={(event) => register.setCustomerName(event.currentTarget.value)}
      />
      <TextInput
        aria-label="Mobile"
        placeholder="Mobile"
        type="tel"
        autoComplete="off"
        value={customerPhone}
        onChange={(event) => register.setCustomerPhone(event.currentTarget.value)}
      />
      {account && (
        <Button className={body.wide} variant="subtle" color="accent" onClick={() => onNavigateToKhata(account.id)}>
          <span translate="no">{account.name}</span> · Baaki {formatInr(balanceOf(account))} · Khata dekhein
        </Button>
      )}
      <QuantityField
        prefix="Discount"
        suffix="%"
        ariaLabel="Discount in per cent"
        value={terms.discountPercent}
        onChange={(discountPercent) => setTerms({ discountPercent })}
      />
      <SwitchField
        framed
        label={gstLabel(register.lines, terms)}
        checked={terms.isGstOn}
        onChange={(isGstOn) => setTerms({ isGstOn })}
      />
      {terms.isGstOn && (
        <div className={body.wide}>
          <SwitchField
            framed
            label="Grahak doosre state se (IGST)"
            checked={!!terms.isInterState}
            onChange={(isInterState) => setTerms({ isInterState })}
          />
        </div>
      )}
      <div className={body.modes}>
        {/* Instalments take the place that a split has elsewhere: a part now, the rest later. */}
        <PayModes
          icons={false}
          modes={["CASH", "UPI", "SPLIT", "UDHAAR"]}
          labels={{ SPLIT: "EMI" }}
          value={terms.paymentMode === "FINANCE_EMI" ? "SPLIT" : terms.paymentMode}
          onChange={(mode) => setTerms({ paymentMode: mode === "SPLIT" ? "FINANCE_EMI" : mode })}
        />
      </div>
      {terms.paymentMode === "FINANCE_EMI" && (
        <>
          <MoneyField
            label="Down payment (cash)"
            value={terms.downPayment}
            onChange={(downPayment) => setTerms({ downPayment })}
          />
          {register.keepsPlans ? (
            <>
              <QuantityField whole label="Months" value={terms.months} onChange={(months) => setTerms({ months })} />
              <p className={body.wide}>
                Baaki {formatInr(totals.financedBalance)} · har mahine <b>{formatInr(totals.monthlyEmi)}</b>
              </p>
            </>
          ) : (
            <p className={body.wide}>
              Baaki <b>{formatInr(totals.financedBalance)}</b> grahak ke khate mein likha jayega.
            </p>
          )}
        </>
      )}
    </div>
  );
}

function Total({ register }: { register: Register }) {
  const { totals, terms } = register;
  const paise = (amount: number) => formatInr(amount, "paise");
  const rows: [string, string][] = [["Subtotal:", paise(totals.subtotal)]];
  if (totals.discountAmount > 0) rows.push(["Discount:", `−${paise(totals.discountAmount)}`]);
  if (terms.isGstOn) {
    if (terms.isInterState) rows.push(["IGST:", paise(totals.igst)]);
    else if (terms.splitCgstSgst) rows.push(["CGST:", paise(totals.cgst)], ["SGST:", paise(totals.sgst)]);
    else rows.push(["GST:", paise(totals.totalGst)]);
  }
  return (
    <TotalsBox rows={rows} label="Grand Total" total={totals.grandTotal}>
      <KeyRow>
        <InkKey
          icon={<MessageCircle size={20} aria-hidden />}
          busy={register.isSending}
          onClick={() => void register.sendOnWhatsApp()}
        >
          WhatsApp
        </InkKey>
        <MainButton shortcut="F8" onClick={() => void register.create()}>
          Bill banayein
        </MainButton>
      </KeyRow>
    </TotalsBox>
  );
}
