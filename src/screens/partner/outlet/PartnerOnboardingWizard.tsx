/** Nine steps from a new partner's account to the application, each saved before the next one opens. */
import { Button, Select, Textarea, TextInput } from "@mantine/core";
import { dequal } from "dequal";
import { type FormEvent, useEffect, useRef, useState } from "react";
import {
  type GstTaxStatus,
  PARTNER_ONBOARDING_STEPS,
  type PartnerActor,
  type RestaurantPartnerProfile,
  restaurantEngine,
  type WeeklyBusinessHours,
} from "../../../engines/partner/index.ts";
import { refused } from "../../../shared/refused.ts";
import { MoneyField } from "../../../ui/kit/fields/MoneyField.tsx";
import { type Form, useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { cuisinesIn } from "./cuisines.ts";
import { FieldGroup, SaveNotice } from "./OutletForm.tsx";
import styles from "./outlet.module.css";
import { hoursOf, WeeklyHours } from "./PartnerBusinessHoursForm.tsx";
import { withGstin } from "./PartnerGstBankForm.tsx";
import PartnerKycDocuments from "./PartnerKycDocuments.tsx";
import { usePartnerSave } from "./usePartnerSave.ts";

interface WizardProps {
  profile: RestaurantPartnerProfile;
  actor: PartnerActor;
  onComplete(): void;
  onCancel?(): void;
}

const valuesOf = (profile: RestaurantPartnerProfile) => ({
  restaurantName: profile.restaurantName,
  cuisines: profile.cuisineTypes.join(", ") || "North Indian, Biryani",
  cost: String(profile.averageCostForTwo || 600),
  description: profile.description,
  legalBusinessName: profile.legalBusinessName,
  addressLine1: profile.address.addressLine1,
  city: profile.address.city,
  state: profile.address.state,
  postalCode: profile.address.postalCode,
  taxStatus: profile.gstDetails.taxStatus || ("REGISTERED" as GstTaxStatus),
  gstin: profile.gstDetails.gstin,
  accountHolderName: profile.bankDetails.accountHolderName || profile.ownerName,
  bankName: profile.bankDetails.bankName,
  accountNumber: profile.bankDetails.accountNumber,
  ifscCode: profile.bankDetails.ifscCode,
  /** Only once a day was changed here. */
  week: undefined as WeeklyBusinessHours | undefined,
});
type Values = ReturnType<typeof valuesOf>;

export default function PartnerOnboardingWizard({ profile, actor, onComplete, onCancel }: WizardProps) {
  const [step, setStep] = useState(profile.onboardingStep || 1);
  const form = useForm(valuesOf(profile));
  const saving = usePartnerSave();
  const { title, desc } = PARTNER_ONBOARDING_STEPS[step - 1]!;
  const percent = Math.round((step / 9) * 100);
  const id = "partner-onboarding-step";
  const place = useRef<HTMLDivElement>(null);
  const isNarrow = useNarrow();
  const shownStep = useRef(step);
  useEffect(() => {
    if (shownStep.current === step) return;
    shownStep.current = step;
    // The step before may have been long, and the next one begins at its head.
    place.current?.closest("[role=tabpanel]")?.scrollTo?.(0, 0);
    // On a phone the keyboard would hide what the step is about.
    if (!isNarrow) place.current?.querySelector<HTMLElement>(`#${id} input`)?.focus();
  }, [step, isNarrow]);

  const goTo = (next: number) => {
    saving.say("");
    setStep(next);
  };
  const next = async (event: FormEvent) => {
    event.preventDefault();
    // The next step's key comes under the finger, and the last one sends the application.
    restSpot();
    const saveStep = stepSaves[step];
    if (step === 9) {
      const submit = () => restaurantEngine.submitRestaurantForApproval(profile.id, profile.businessId, actor);
      if (await saving.save(submit, "")) onComplete();
    } else if (!saveStep || (await saving.save(() => saveStep(form.values, profile, actor), ""))) goTo(step + 1);
  };
  return (
    <div ref={place} className={styles.wizard}>
      <PageTitle
        section
        title={title}
        line={`Step ${step} of 9 — Restaurant Partner Onboarding · ${desc}`}
        aside={`${percent}%`}
      />
      <ol className={styles.steps} aria-label="Onboarding steps">
        {PARTNER_ONBOARDING_STEPS.map((each) => (
          <li
            key={each.step}
            title={each.title}
            data-done={each.step < step || undefined}
            aria-current={each.step === step ? "step" : undefined}
          />
        ))}
      </ol>
      {/* The hours and the papers are forms of their own. */}
      {step === 7 && (
        <WeeklyHours
          profile={profile}
          actor={actor}
          week={form.values.week ?? hoursOf(profile)}
          onChange={(week) => form.set({ week })}
          isStep
        />
      )}
      {step === 8 && <PartnerKycDocuments profile={profile} actor={actor} isStep />}
      <form id={id} noValidate onSubmit={(event) => void next(event)}>
        {step !== 7 && step !== 8 && <StepFields step={step} form={form} profile={profile} />}
      </form>
      <footer className={styles.wizardFoot} data-keep-clear="">
        <SaveNotice {...saving} />
        {step > 1 ? (
          <Button variant="default" disabled={saving.isBusy} onClick={() => goTo(step - 1)}>
            Previous Step
          </Button>
        ) : (
          onCancel && (
            <Button variant="default" onClick={onCancel}>
              Cancel Onboarding
            </Button>
          )
        )}
        <Button type="submit" form={id} loading={saving.isBusy}>
          {step === 9 ? "Submit Application for Review" : "Next Step"}
        </Button>
      </footer>
    </div>
  );
}

type StepSave = (values: Values, profile: RestaurantPartnerProfile, actor: PartnerActor) => unknown;

const missing = (sentence: string) => refused("MISSING", sentence);
const areFilled = (...texts: string[]): boolean => texts.every((text) => text.trim());

/** What a step looks at and keeps; a step without one only shows. */
const stepSaves: Partial<Record<number, StepSave>> = {
  2: (values, { id, businessId }, actor) => {
    if (!areFilled(values.restaurantName)) return missing("Restaurant brand name is required");
    const updates = {
      restaurantName: values.restaurantName.trim(),
      cuisineTypes: cuisinesIn(values.cuisines),
      averageCostForTwo: Number(values.cost) || 500,
      description: values.description.trim(),
      onboardingStep: 3,
    };
    return restaurantEngine.updateRestaurantProfile(id, businessId, updates, actor);
  },
  3: (values, { id, businessId }, actor) => {
    if (!areFilled(values.legalBusinessName)) return missing("Legal business name is required");
    const updates = { legalBusinessName: values.legalBusinessName.trim(), onboardingStep: 4 };
    return restaurantEngine.updateRestaurantProfile(id, businessId, updates, actor);
  },
  4: (values, { id, businessId, address }, actor) => {
    const { addressLine1, city, state, postalCode } = values;
    if (!areFilled(addressLine1, city, state, postalCode)) {
      return missing("Complete address with City, State and PIN is required");
    }
    const updates = {
      address: {
        addressLine1: addressLine1.trim(),
        addressLine2: address.addressLine2.trim(),
        city: city.trim(),
        state: state.trim(),
        postalCode: postalCode.trim(),
        country: "India",
      },
      onboardingStep: 5,
    };
    return restaurantEngine.updateRestaurantProfile(id, businessId, updates, actor);
  },
  5: (values, { id, businessId }, actor) => {
    const details = {
      gstin: values.gstin.trim().toUpperCase(),
      legalName: values.legalBusinessName || values.restaurantName,
      registeredState: values.state || "Delhi",
      taxStatus: values.taxStatus,
    };
    return restaurantEngine.updateRestaurantGstDetails(id, businessId, details, actor);
  },
  6: (values, { id, businessId, bankDetails }, actor) => {
    const { accountHolderName, bankName, accountNumber, ifscCode } = values;
    if (!areFilled(accountHolderName, bankName, accountNumber, ifscCode)) {
      return missing("All bank settlement fields are required");
    }
    const details = {
      accountHolderName: accountHolderName.trim(),
      bankName: bankName.trim(),
      accountNumber: accountNumber.trim(),
      ifscCode: ifscCode.trim().toUpperCase(),
      accountType: bankDetails.accountType || "CURRENT",
    };
    return restaurantEngine.updateRestaurantBankDetails(id, businessId, details, actor);
  },
  // Whoever changed a day and goes on means it, as in the steps before.
  7: ({ week }, profile, actor) =>
    week && !dequal(week, profile.businessHours)
      ? restaurantEngine.updateRestaurantBusinessHours(profile.id, profile.businessId, week, actor)
      : undefined,
};

const taxStatuses = [
  { value: "REGISTERED", label: "GST Registered" },
  { value: "COMPOSITION", label: "Composition Scheme" },
  { value: "UNREGISTERED", label: "Unregistered" },
];

interface StepProps {
  step: number;
  form: Form<Values>;
  profile: RestaurantPartnerProfile;
}

function StepFields({ step, form, profile }: StepProps) {
  if (step === 1) {
    return (
      <>
        <Facts
          facts={[
            ["Partner Owner:", profile.ownerName],
            ["Owner Email:", profile.ownerEmail],
            ["Mobile Contact:", profile.ownerPhone],
            ["Tenant / Business ID:", profile.businessId],
          ]}
        />
        <p className={styles.note}>
          Your partner account is verified. Click Next to configure restaurant brand and menu specifics.
        </p>
      </>
    );
  }
  if (step === 9) {
    const { address, gstDetails, bankDetails } = profile;
    return (
      <section className={styles.panel}>
        <PageTitle section title="Application Summary Review" />
        <Facts
          facts={[
            ["Brand Name: ", profile.restaurantName],
            ["Legal Name: ", profile.legalBusinessName],
            ["City / State: ", `${address.city}, ${address.state}`],
            ["GSTIN: ", gstDetails.gstin || "Unregistered"],
            ["Bank: ", `${bankDetails.bankName} (${bankDetails.ifscCode})`],
            ["Approval Status: ", profile.approvalStatus],
          ]}
        />
        <p className={styles.note}>
          By submitting this application, you certify that all business, food safety (FSSAI), and tax credentials
          provided are authentic and compliant with local regulations.
        </p>
      </section>
    );
  }
  return (
    <FieldGroup isLocked={false}>
      {step === 2 && (
        <>
          <TextInput label="Restaurant Brand / Display Name *" {...form.field("restaurantName")} />
          <TextInput
            label="Primary Cuisines (comma separated)"
            placeholder="North Indian, Chinese, Fast Food"
            {...form.field("cuisines")}
          />
          <MoneyField label="Average Cost For Two (₹)" {...form.field("cost")} />
          <Textarea data-wide="" label="Short Description / Tagline" rows={2} {...form.field("description")} />
        </>
      )}
      {step === 3 && (
        <TextInput
          data-wide=""
          label="Legal Entity / Company Name (as per PAN/GST) *"
          placeholder="e.g. Swad Sangam Foods LLP"
          {...form.field("legalBusinessName")}
        />
      )}
      {step === 4 && (
        <>
          <TextInput
            data-wide=""
            label="Address Line 1 *"
            placeholder="Shop number, building, street"
            {...form.field("addressLine1")}
          />
          <TextInput label="City *" {...form.field("city")} />
          <TextInput label="State *" {...form.field("state")} />
          <TextInput label="PIN Code *" inputMode="numeric" {...form.field("postalCode")} />
        </>
      )}
      {step === 5 && (
        <>
          <Select
            label="Tax Registration Status *"
            data={taxStatuses}
            allowDeselect={false}
            {...form.field("taxStatus")}
          />
          <TextInput
            label={`GSTIN (15 Digits) ${form.values.taxStatus === "REGISTERED" ? "*" : ""}`}
            placeholder="07AAAAA0000A1Z5"
            maxLength={15}
            {...form.field("gstin")}
            onChange={({ currentTarget }) => form.set(withGstin(currentTarget.value, form.values.taxStatus))}
          />
        </>
      )}
      {step === 6 && (
        <>
          <TextInput label="Beneficiary / Account Holder Name *" {...form.field("accountHolderName")} />
          <TextInput label="Bank Name *" placeholder="HDFC Bank" {...form.field("bankName")} />
          <TextInput
            label="Bank Account Number *"
            placeholder="50100012345678"
            inputMode="numeric"
            autoComplete="off"
            {...form.field("accountNumber")}
          />
          <TextInput
            label="IFSC Code *"
            placeholder="HDFC0000123"
            maxLength={11}
            {...form.field("ifscCode")}
            onChange={({ currentTarget }) => form.set({ ifscCode: currentTarget.value.toUpperCase() })}
          />
        </>
      )}
    </FieldGroup>
  );
}

const Facts = ({ facts }: { facts: readonly (readonly [name: string, value: string])[] }) => (
  <dl className={styles.facts}>
    {facts.map(([name, value]) => (
      <div key={name} className={styles.fact}>
        <dt>{name}</dt>
        <dd>{value}</dd>
      </div>
    ))}
  </dl>
);
