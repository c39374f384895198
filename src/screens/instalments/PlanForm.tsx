/** A new plan: what was sold, what is paid now, and what every month costs while it is being typed. */
import { TextInput } from "@mantine/core";
import { useState } from "react";
import { debtors } from "../../engines/account/people.ts";
import { billOfCredit, createContractAndSave, creditToTakeOver } from "../../engines/emi/index.ts";
import { nowMs } from "../../shared/clock.ts";
import { findByMobile } from "../../shared/khata.ts";
import { formatInr, parseAmount } from "../../shared/money.ts";
import { AccountSelect } from "../../ui/khata/AccountSelect.tsx";
import { AnswerRow, AnswerRows } from "../../ui/kit/fields/AnswerRows.tsx";
import { MoneyField } from "../../ui/kit/fields/MoneyField.tsx";
import { NumberField } from "../../ui/kit/fields/NumberField.tsx";
import { SwitchField } from "../../ui/kit/fields/SwitchField.tsx";
import { type FieldErrors, type Form, useForm } from "../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../ui/kit/layers/FormDialog.tsx";
import type { OpenView } from "../../ui/page/view.ts";
import { type DeviceType, type EmiContract, emiTerms, longestTenure } from "../../utils/emi/index.ts";
import styles from "./Instalments.module.css";

interface PlanValues {
  customerId: string;
  customerName: string;
  customerPhone: string;
  imeiNumber: string;
  assetName: string;
  assetTotalAmount: string;
  downPayment: string;
  interestRatePercentage: string;
  processingFee: string;
  tenureMonths: string;
  dueDayOfMonth: string;
  lateFinePerDay: string;
  graceDays: string;
  notes: string;
}

const usual = {
  customerId: "",
  customerName: "",
  customerPhone: "+91 ",
  imeiNumber: "",
  assetName: "",
  downPayment: "10000",
  processingFee: "500",
  lateFinePerDay: "50",
  graceDays: "3",
  notes: "",
};

/** Stays with its screen: the next customer begins with the last one's terms. */
export const usePlanForm = (): Form<PlanValues> =>
  useForm<PlanValues>(
    { ...usual, assetTotalAmount: "40000", interestRatePercentage: "2.0", tenureMonths: "10", dueDayOfMonth: "5" },
    ({ customerName, assetName, ...terms }) => ({
      customerName: !customerName.trim() && "Customer Name and Asset Name are required.",
      assetName: !assetName.trim() && "Customer Name and Asset Name are required.",
      ...termErrors(terms),
    }),
  );

export const useFinancingForm = (): Form<PlanValues> =>
  useForm<PlanValues>(
    {
      ...usual,
      customerPhone: "",
      assetTotalAmount: "45000",
      interestRatePercentage: "1.8",
      tenureMonths: "6",
      dueDayOfMonth: "",
    },
    ({ customerName, customerPhone, ...terms }) => ({
      customerName: !customerName.trim() && "Customer Name aur Phone Number zaroori hain.",
      customerPhone: !customerPhone.trim() && "Customer Name aur Phone Number zaroori hain.",
      ...termErrors(terms),
    }),
  );

function termErrors(
  values: Pick<PlanValues, "assetTotalAmount" | "downPayment" | "tenureMonths" | "dueDayOfMonth">,
): FieldErrors<PlanValues> {
  const { assetTotalAmount, downPayment, tenureMonths, dueDayOfMonth } = values;
  return {
    downPayment:
      parseAmount(downPayment) >= parseAmount(assetTotalAmount) && "Down payment total amount se kam honi chahiye.",
    tenureMonths: parseAmount(tenureMonths) > longestTenure && `${longestTenure} mahine tak.`,
    dueDayOfMonth: parseAmount(dueDayOfMonth) > 31 && "1 se 31 tak.",
  };
}

const debtorsOf = (businessId: string) =>
  debtors(businessId).map(({ id, name, mobile, due, counter }) => {
    return { id, name, phone: mobile, totalUdhaar: due, credits: counter?.billHistory ?? [] };
  });

interface PlanFormProps {
  businessId: string;
  openView: OpenView;
  form: Form<PlanValues>;
  title: string;
  /** The device-lock screen tells the server, too, and knows phones by their IMEI. */
  isForDevices?: boolean;
  /** Told by the item's name unless the shop sells one kind only. */
  deviceType?: DeviceType | undefined;
  onCreated(contract: EmiContract, isOnServer: boolean): void;
  onClose(): void;
}

export function PlanForm({
  businessId,
  openView,
  form,
  title,
  isForDevices,
  deviceType,
  onCreated,
  onClose,
}: PlanFormProps) {
  const { values, set, field } = form;
  const [people, setPeople] = useState(() => debtorsOf(businessId));
  /** Nothing until somebody has decided. */
  const [wantsUdhaar, setWantsUdhaar] = useState<boolean>();
  const amounts = {
    assetTotalAmount: parseAmount(values.assetTotalAmount),
    downPayment: parseAmount(values.downPayment),
    interestRatePercentage: parseAmount(values.interestRatePercentage),
    processingFee: parseAmount(values.processingFee),
    tenureMonths: parseAmount(values.tenureMonths) || 10,
  };
  const terms = emiTerms(amounts);
  const personOf = ({ customerId, customerName: name, customerPhone: phone }: PlanValues) =>
    customerId ? people.find(({ id }) => id === customerId) : findByMobile(people, { name, phone });
  const person = personOf(values);
  const due = person?.totalUdhaar ?? 0;
  const fromKhata = Math.min(due, terms.principalFinanced);
  const billed = person && creditToTakeOver(person.credits, terms.principalFinanced);
  // A bill that left just this much on credit, or has it left by now, is the sale that the plan is for.
  const takesUdhaar =
    fromKhata > 0 && (wantsUdhaar ?? (billed?.isExact || Math.abs(due - terms.principalFinanced) < 1));

  const save = async (typed: PlanValues, key: string) => {
    // What was paid for the bill before would be asked for again.
    if (takesUdhaar && billed?.isExact && terms.principalFinanced - due >= 1) {
      return `Khata mein ${formatInr(due)} hi baaki hai. Jo mil chuka hai, use Down payment mein jodein, ya udhaar ko plan mein na lein.`;
    }
    const known = personOf(typed);
    const imei = typed.imeiNumber.trim();
    const answer = await createContractAndSave(
      {
        ...amounts,
        tenantId: businessId,
        invoiceId: takesUdhaar && billed ? billOfCredit(businessId, billed.credit)?.id : undefined,
        customerId: known?.id || `cust_${nowMs()}`,
        customerName: typed.customerName,
        customerPhone: typed.customerPhone.trim() === usual.customerPhone.trim() ? "" : typed.customerPhone,
        imeiNumber: imei,
        deviceType,
        assetName: typed.assetName.trim() || (imei ? `Mobile IMEI ${imei.slice(-4)}` : "Smart Gadget"),
        dueDayOfMonth: parseAmount(typed.dueDayOfMonth) || undefined,
        lateFinePerDay: parseAmount(typed.lateFinePerDay),
        graceDays: parseAmount(typed.graceDays),
        notes: typed.notes,
      },
      key,
      { server: isForDevices ? "ask" : "leave out", takesUdhaar, shownDue: known?.totalUdhaar },
    );
    if (!answer.success) {
      // What they owe may have changed since the form opened.
      setPeople(debtorsOf(businessId));
      return answer;
    }
    setWantsUdhaar(undefined);
    set({
      customerId: "",
      customerName: "",
      customerPhone: isForDevices ? "" : usual.customerPhone,
      imeiNumber: "",
      assetName: "",
      notes: "",
    });
    onCreated(answer.contract, answer.isOnServer);
    return undefined;
  };

  return (
    <FormDialog
      staysTyped
      title={title}
      form={form}
      saveLabel="Save"
      total={{
        label: `Har mahine, ${amounts.tenureMonths} kisht`,
        note: `${formatInr(terms.totalPayable)} total, ${formatInr(terms.interestAmountTotal)} byaj`,
        amount: terms.monthlyInstallmentEmi,
      }}
      answers={
        <AnswerRows>
          <AnswerRow label="Processing fee" value={formatInr(amounts.processingFee)}>
            <MoneyField ariaLabel="Processing fee" {...field("processingFee")} />
          </AnswerRow>
          <AnswerRow
            label="Kisht ki tareekh"
            value={values.dueDayOfMonth ? `Har mahine ki ${values.dueDayOfMonth}` : "Jis din becha"}
            open={Boolean(form.errors.dueDayOfMonth)}
          >
            <NumberField decimals={0} ariaLabel="Kisht ki tareekh" {...field("dueDayOfMonth")} />
          </AnswerRow>
          <AnswerRow
            label="Late fine"
            value={`${formatInr(parseAmount(values.lateFinePerDay))} roz, ${values.graceDays || 0} din baad`}
          >
            <MoneyField label="Fine per day" {...field("lateFinePerDay")} />
            <NumberField decimals={0} label="Grace days" {...field("graceDays")} />
          </AnswerRow>
          <AnswerRow label="Note" value={values.notes || "Nahi likha"}>
            <TextInput aria-label="Note" {...field("notes")} />
          </AnswerRow>
        </AnswerRows>
      }
      onSave={save}
      onClose={onClose}
    >
      {people.length > 0 && (
        <div data-wide>
          <AccountSelect
            label="Khata customer"
            placeholder="Naam ya mobile likhein"
            data-autofocus
            accounts={people}
            value={values.customerId}
            onChange={(person) =>
              set(
                person
                  ? { customerId: person.id, customerName: person.name, customerPhone: person.phone }
                  : { customerId: "" },
              )
            }
          />
        </div>
      )}
      <TextInput
        label="Customer name"
        required
        data-autofocus={people.length === 0 || undefined}
        {...field("customerName")}
      />
      <TextInput label="Mobile" type="tel" required={isForDevices} {...field("customerPhone")} />
      <TextInput label="Item" required={!isForDevices} placeholder="Phone 128 GB Blue" {...field("assetName")} />
      <TextInput label="IMEI" inputMode="numeric" {...field("imeiNumber")} />
      <MoneyField label="Total price" required {...field("assetTotalAmount")} />
      <MoneyField label="Down payment" {...field("downPayment")} />
      <NumberField decimals={0} label="Mahine" {...field("tenureMonths")} />
      <NumberField decimals={2} label="Byaj har mahine" suffix="%" {...field("interestRatePercentage")} />
      {fromKhata > 0 && (
        <div data-wide>
          <SwitchField
            framed
            label={`Khata ka ${formatInr(fromKhata)} udhaar isi plan mein lein${billed ? ` (${billed.credit.billNumber})` : ""}`}
            checked={takesUdhaar}
            onChange={setWantsUdhaar}
          />
        </div>
      )}
      <p data-wide className={styles.onlyPlan}>
        Yahan sirf kishtein likhi jaati hain: bikri, stock aur down payment bill se aate hain.{" "}
        <button type="button" onClick={() => openView("sales-pos", { tab: "detailed" })}>
          Bill banayein →
        </button>
      </p>
    </FormDialog>
  );
}
