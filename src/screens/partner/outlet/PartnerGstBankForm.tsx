/** An outlet's tax registration, and the account that its money would go to. Each is saved by itself. */
import { Select, TextInput } from "@mantine/core";
import { useState } from "react";
import {
  type GstTaxStatus,
  type PartnerActor,
  type RestaurantPartnerProfile,
  restaurantEngine,
} from "../../../engines/partner/index.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FieldGroup, OutletForm } from "./OutletForm.tsx";
import styles from "./outlet.module.css";
import { usePartnerSave } from "./usePartnerSave.ts";

interface OutletProps {
  profile: RestaurantPartnerProfile;
  actor: PartnerActor;
}

export default function PartnerGstBankForm(props: OutletProps) {
  return (
    <div className={styles.stack}>
      <GstForm {...props} />
      <BankForm {...props} />
    </div>
  );
}

/** Whoever types a number is registered. */
export const withGstin = (typed: string, taxStatus: GstTaxStatus) => ({
  gstin: typed.toUpperCase(),
  taxStatus: typed && taxStatus === "UNREGISTERED" ? ("REGISTERED" as const) : taxStatus,
});

const taxStatuses: { value: GstTaxStatus; label: string }[] = [
  { value: "REGISTERED", label: "GST Registered (Regular)" },
  { value: "COMPOSITION", label: "Composition Scheme" },
  { value: "UNREGISTERED", label: "Unregistered Business" },
  { value: "EXEMPT", label: "Exempt Services" },
];

const fillIn = "Please fill in this field";

function GstForm({ profile, actor }: OutletProps) {
  const { gstDetails, approvalStatus } = profile;
  const saving = usePartnerSave();
  const isLocked = approvalStatus === "SUSPENDED";
  const form = useForm(
    {
      taxStatus: gstDetails.taxStatus || "REGISTERED",
      gstin: gstDetails.gstin,
      legalName: gstDetails.legalName || profile.legalBusinessName,
      registeredState: gstDetails.registeredState || profile.address.state,
    },
    ({ legalName, registeredState }) => ({
      legalName: !legalName && fillIn,
      registeredState: !registeredState && fillIn,
    }),
  );
  const { taxStatus, gstin, legalName, registeredState } = form.values;
  const save = () => {
    if (!form.check()) return;
    const details = {
      gstin: gstin.trim().toUpperCase(),
      legalName: legalName.trim(),
      registeredState: registeredState.trim(),
      taxStatus,
    };
    void saving.save(
      () => restaurantEngine.updateRestaurantGstDetails(profile.id, profile.businessId, details, actor),
      "GST details verified and saved successfully!",
    );
  };
  return (
    <OutletForm
      title="Goods & Services Tax (GST) Information"
      badge={gstDetails.isVerified && <StateBadge tone="green">GST Verified</StateBadge>}
      line="Provide your GST registration details for compliant B2B invoicing and state tax calculations."
      saveLabel="Save GST Details"
      saving={saving}
      isLocked={isLocked}
      isQuiet
      onSave={save}
    >
      <FieldGroup isLocked={isLocked}>
        <Select
          label="Tax Registration Status *"
          data={taxStatuses}
          allowDeselect={false}
          {...form.field("taxStatus")}
        />
        <TextInput
          label={`GSTIN (15 Alphanumeric) ${taxStatus === "REGISTERED" ? "*" : ""}`}
          placeholder="07AAAAA0000A1Z5"
          maxLength={15}
          {...form.field("gstin")}
          onChange={({ currentTarget }) => form.set(withGstin(currentTarget.value, taxStatus))}
        />
        <TextInput label="Legal Business Name *" {...form.field("legalName")} />
        <TextInput label="Registered State *" {...form.field("registeredState")} />
      </FieldGroup>
    </OutletForm>
  );
}

const accountTypes = [
  { value: "CURRENT", label: "Current Business Account" },
  { value: "SAVINGS", label: "Savings Account (Proprietorship)" },
];

function BankForm({ profile, actor }: OutletProps) {
  const { bankDetails, approvalStatus } = profile;
  const saving = usePartnerSave();
  const isLocked = approvalStatus === "SUSPENDED";
  const [isRevealed, setRevealed] = useState(false);
  const form = useForm(
    {
      accountHolderName: bankDetails.accountHolderName || profile.ownerName,
      bankName: bankDetails.bankName,
      accountType: bankDetails.accountType || "CURRENT",
      accountNumber: bankDetails.accountNumber,
      ifscCode: bankDetails.ifscCode,
    },
    (values) => ({
      accountHolderName: !values.accountHolderName && fillIn,
      bankName: !values.bankName && fillIn,
      accountNumber: !values.accountNumber && fillIn,
      ifscCode: !values.ifscCode && fillIn,
    }),
  );
  const save = () => {
    if (!form.check()) return;
    const { values } = form;
    const details = {
      accountHolderName: values.accountHolderName.trim(),
      bankName: values.bankName.trim(),
      accountNumber: values.accountNumber.trim(),
      ifscCode: values.ifscCode.trim().toUpperCase(),
      accountType: values.accountType,
    };
    void saving.save(
      () => restaurantEngine.updateRestaurantBankDetails(profile.id, profile.businessId, details, actor),
      "Settlement bank account details updated successfully!",
    );
  };
  return (
    <OutletForm
      title="Partner Payout & Settlement Bank Account"
      badge={bankDetails.isVerified && <StateBadge tone="green">Penny Drop Verified</StateBadge>}
      line="Daily restaurant net order payouts will be settled to this verified bank account. Sensitive account numbers are securely masked."
      saveLabel="Save Bank Settlement Details"
      saving={saving}
      isLocked={isLocked}
      isQuiet
      onSave={save}
    >
      <FieldGroup isLocked={isLocked}>
        <TextInput label="Account Beneficiary Name *" {...form.field("accountHolderName")} />
        <TextInput label="Bank Name *" placeholder="e.g. HDFC Bank, ICICI Bank, SBI" {...form.field("bankName")} />
        <Select label="Account Type *" data={accountTypes} allowDeselect={false} {...form.field("accountType")} />
        <TextInput
          label="Bank Account Number *"
          placeholder="Enter complete 9-18 digit account number"
          type={isRevealed ? "text" : "password"}
          inputMode="numeric"
          autoComplete="off"
          description={
            !isRevealed &&
            bankDetails.accountNumber &&
            `Masked Display: ${restaurantEngine.maskAccountNumber(bankDetails.accountNumber)}`
          }
          inputWrapperOrder={["label", "input", "description", "error"]}
          {...form.field("accountNumber")}
        />
        <TextInput
          label="IFSC Code (11 Alphanumeric) *"
          placeholder="HDFC0000123"
          maxLength={11}
          {...form.field("ifscCode")}
          onChange={({ currentTarget }) => form.set({ ifscCode: currentTarget.value.toUpperCase() })}
        />
      </FieldGroup>
      <div className={styles.labelled}>
        <button type="button" aria-pressed={isRevealed} onClick={() => setRevealed(!isRevealed)}>
          {isRevealed ? "Hide Masked" : "Reveal Full Account"}
        </button>
      </div>
    </OutletForm>
  );
}
