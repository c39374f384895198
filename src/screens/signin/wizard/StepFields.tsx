/** The fields of each step. Every change stays in the working copy until the step is saved. */

import { Button, NativeSelect, Switch, Textarea, TextInput } from "@mantine/core";
import { useRef, useState } from "react";
import { INDUSTRY_WORDS, wordsOfTrade } from "../../../config/industryRegistry/counter.ts";
import { oneLineAddress } from "../../../shared/address.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { processLogoImage } from "../../../ui/kit/fields/processLogoImage.ts";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { getEffectiveAuthSession } from "../../../utils/apiBase.ts";
import { BUSINESS_TYPES, type BusinessProfile, type LogoUploadRequest } from "../../../utils/onboardingEngine/index.ts";
import styles from "./OnboardingWizard.module.css";

/**
 * The shop here is the wizard's working copy. The wizard merges changes one level deep, so a
 * nested part such as the address has to be handed over whole.
 */
interface StepFieldsProps {
  step: number;
  shop: BusinessProfile;
  change(changes: Partial<BusinessProfile>): void;
  /** Saved at once, unlike everything typed; throws why a picture is refused. Without one the logo goes. */
  changeLogo(logo: LogoUploadRequest | undefined): void;
}

/**
 * Picks the keys whose values are text. Each such key maps to itself and the rest to never, which
 * drops out when the map is read by all its keys. ownerName stays, while completedSteps, a list of
 * numbers, goes. The -? takes away optionality, which would otherwise bring undefined into the
 * union.
 */
type TextOf<T> = { [K in keyof T]-?: T[K] extends string | undefined ? K : never }[keyof T];

export function StepFields({ step, shop, change, changeLogo }: StepFieldsProps) {
  // Gives the value and onChange of one text field, ready to be spread into an input. An absent
  // value becomes "", which keeps the input controlled by the working copy from the start.
  const text = (name: TextOf<BusinessProfile>) => ({
    value: String(shop[name] ?? ""),
    // The field's name becomes the key of the change: typing in Owner Name sends { ownerName:
    // "Asha" } and leaves the rest of the shop alone.
    onChange: (event: { currentTarget: { value: string } }) => change({ [name]: event.currentTarget.value }),
  });
  // These numbers are the wizard's steps counted from 1. findMissing checks by the same numbers,
  // and profileSoFar looks for 3 and 5 among the completed steps, so moving a case means changing
  // those and the order of ONBOARDING_STEPS together.
  switch (step) {
    case 1:
      return (
        <p>
          Naam, pata, GST aur bill ki jaankari ek baar bhar dein. Har step apne aap save hota hai; aap kabhi bhi yahin
          se aage badh sakte hain.
        </p>
      );
    case 2:
      return (
        <>
          <TextInput label="Business Name" data-autofocus {...text("businessName")} />
          <TextInput label="Legal Business Name" {...text("legalBusinessName")} />
          <TextInput label="Owner Name" {...text("ownerName")} />
        </>
      );
    case 3:
      return <TradeStep shop={shop} change={change} />;
    case 4:
      return (
        <>
          <TextInput label="Owner Email" type="email" {...text("ownerEmail")} />
          <TextInput label="Mobile Number" type="tel" inputMode="tel" {...text("ownerMobile")} />
        </>
      );
    // The old address is spread under the change. Sending { city } by itself as the address would
    // wipe its other lines, as the wizard replaces the whole nested object. Tax and invoice
    // settings are handled alike.
    case 5:
      return (
        <AddressStep part={shop.address} change={(changes) => change({ address: { ...shop.address, ...changes } })} />
      );
    case 6:
      return (
        <TaxStep
          part={shop.taxSettings}
          change={(changes) => change({ taxSettings: { ...shop.taxSettings, ...changes } })}
        />
      );
    case 7:
      return (
        <NativeSelect label="Currency" data={[{ value: "INR", label: "₹ Indian Rupee (INR)" }]} {...text("currency")} />
      );
    case 8:
      return (
        <NativeSelect
          label="Timezone"
          data={[{ value: "Asia/Kolkata", label: "India (Asia/Kolkata)" }]}
          {...text("timezone")}
        />
      );
    case 9:
      return (
        <NativeSelect
          label="Financial year"
          data={[
            { value: "APRIL_MARCH", label: "1 April to 31 March" },
            { value: "JANUARY_DECEMBER", label: "1 January to 31 December" },
          ]}
          {...text("financialYear")}
        />
      );
    case 10:
      return (
        <InvoiceStep
          part={shop.invoiceSettings}
          change={(changes) => change({ invoiceSettings: { ...shop.invoiceSettings, ...changes } })}
        />
      );
    // Gets changeLogo in place of change, because a picture is stored at once and does not wait
    // for the step's button.
    case 11:
      return <LogoStep logoUrl={shop.logoUrl} changeLogo={changeLogo} />;
    case 12:
      return <Review shop={shop} />;
    // The closing step has no fields, and any number without a case of its own ends here too.
    default:
      return <p>Sab taiyaar hai. Finish dabate hi aapki dukan ka profile chalu ho jayega.</p>;
  }
}

/**
 * The type and the category are set apart from each other; picking one leaves the other as it is.
 * The buttons carry type="button", as a plain button inside the wizard's form would submit the
 * step. Their aria-pressed tells a screen reader which type is chosen, and beginTyping looks for
 * it when the step opens.
 */
const TradeStep = ({ shop, change }: Pick<StepFieldsProps, "shop" | "change">) => (
  <>
    <div className={styles.types} role="group" aria-label="Business type">
      {BUSINESS_TYPES.map(({ code, label, description }) => (
        <button
          key={code}
          type="button"
          className={styles.type}
          aria-pressed={shop.businessType === code}
          onClick={() => change({ businessType: code })}
        >
          <strong>{label}</strong>
          <span>{description}</span>
        </button>
      ))}
    </div>
    <CategoryField shop={shop} change={change} />
  </>
);

/**
 * A part reports just the fields that changed; StepFields lays them over the rest of that part.
 */
interface PartProps<Part> {
  part: Part;
  change(changes: Partial<Part>): void;
}

function AddressStep({ part, change }: PartProps<BusinessProfile["address"]>) {
  // Works as text() does, one level down: the change names a line of the address, and the caller
  // merges it into the whole.
  const address = (name: keyof BusinessProfile["address"]) => ({
    value: part[name] ?? "",
    onChange: (event: { currentTarget: { value: string } }) => change({ [name]: event.currentTarget.value }),
  });
  return (
    <>
      <TextInput label="Address Line 1" {...address("addressLine1")} />
      <TextInput label="Address Line 2" {...address("addressLine2")} />
      <div className={styles.pair}>
        <TextInput label="City" {...address("city")} />
        <TextInput label="Postal Code" inputMode="numeric" {...address("postalCode")} />
        <TextInput label="State" {...address("state")} />
        <TextInput label="Country" {...address("country")} />
      </div>
    </>
  );
}

/**
 * The GSTIN is turned to capitals at each keystroke, so "22abc" is held as "22ABC"; findMissing
 * asks for it when the status is REGISTERED. A select hands back plain text, so the two casts hold
 * as long as its choices are values the type allows: a choice added here needs its value in the
 * type as well.
 */
const TaxStep = ({ part: tax, change }: PartProps<BusinessProfile["taxSettings"]>) => (
  <>
    <NativeSelect
      label="Tax status"
      data={["REGISTERED", "UNREGISTERED", "COMPOSITION", "EXEMPT"]}
      value={tax.taxStatus}
      onChange={(event) => change({ taxStatus: event.currentTarget.value as typeof tax.taxStatus })}
    />
    <div className={styles.pair}>
      <TextInput
        label="GSTIN"
        value={tax.gstin}
        onChange={(event) => change({ gstin: event.currentTarget.value.toUpperCase() })}
      />
      <TextInput
        label="Registered State"
        value={tax.registeredState}
        onChange={(event) => change({ registeredState: event.currentTarget.value })}
      />
    </div>
    <TextInput
      label="Legal name on GST"
      value={tax.legalName}
      onChange={(event) => change({ legalName: event.currentTarget.value })}
    />
    <NativeSelect
      label="Prices"
      data={[
        { value: "EXCLUSIVE", label: "Tax is added to the price" },
        { value: "INCLUSIVE", label: "Tax is inside the price" },
        { value: "NO_TAX", label: "No tax" },
      ]}
      value={tax.defaultTaxPreference}
      onChange={(event) =>
        change({ defaultTaxPreference: event.currentTarget.value as typeof tax.defaultTaxPreference })
      }
    />
    <Switch
      label="E-invoicing"
      checked={tax.eInvoicingEnabled}
      onChange={(event) => change({ eInvoicingEnabled: event.currentTarget.checked })}
    />
  </>
);

/**
 * Pairs of a setting's name and its label, one switch for each. The const assertion keeps the
 * names as exact keys; as plain strings they could not be used to read invoice[name] with its
 * type.
 */
const printed = [
  ["showLogo", "Logo"],
  ["showGstin", "GSTIN"],
  ["showAddress", "Address"],
  ["showPhone", "Phone"],
  ["showEmail", "Email"],
] as const;

/**
 * The first number is held as a number and shown as text. Whatever is not a digit is taken out
 * first, so "No. 101" becomes 101 and "007" becomes 7. An emptied field becomes 0, and 0 is shown
 * as an empty field, so the person can clear it and type anew.
 */
const InvoiceStep = ({ part: invoice, change }: PartProps<BusinessProfile["invoiceSettings"]>) => (
  <>
    <div className={styles.pair}>
      <TextInput
        label="Bill number begins with"
        value={invoice.prefix}
        onChange={(event) => change({ prefix: event.currentTarget.value })}
      />
      <TextInput
        label="First number"
        inputMode="numeric"
        value={String(invoice.numberStart || "")}
        onChange={(event) => change({ numberStart: Number(event.currentTarget.value.replace(/\D/g, "")) || 0 })}
      />
    </div>
    <div className={styles.pair}>
      {printed.map(([name, label]) => (
        <Switch
          key={name}
          label={`${label} on bills`}
          checked={invoice[name]}
          onChange={(event) => change({ [name]: event.currentTarget.checked })}
        />
      ))}
    </div>
    <TextInput
      label="Line under every bill"
      value={invoice.defaultNotes}
      onChange={(event) => change({ defaultNotes: event.currentTarget.value })}
    />
    <Textarea
      label="Terms and conditions"
      autosize
      minRows={2}
      value={invoice.termsAndConditions}
      onChange={(event) => change({ termsAndConditions: event.currentTarget.value })}
    />
  </>
);

/** The kind of shop decides its screens. Where a shop has its account, the account has settled it. */
function CategoryField({ shop, change }: Pick<StepFieldsProps, "shop" | "change">) {
  // True when the signed-in tenant is the very shop being described, and then the choice is
  // locked. With no session the left side is undefined, which matches no shop id, and the category
  // stays open.
  const isSettled = getEffectiveAuthSession()?.tenant.id === shop.businessId;
  // The shop's own trade is laid over the known ones under its id. That way the selected value is
  // among the choices even where INDUSTRY_WORDS does not list it, and an entry already under that
  // id is replaced instead of shown twice.
  const own = wordsOfTrade(shop.businessCategory);
  return (
    <NativeSelect
      label="Category"
      description={isSettled ? "Sign-up ke baad category nahi badalti." : undefined}
      disabled={isSettled}
      data={Object.values({ ...INDUSTRY_WORDS, [own.id]: own }).map(({ id, name }) => ({ value: id, label: name }))}
      value={own.id}
      onChange={(event) => change({ businessCategory: event.currentTarget.value })}
    />
  );
}

/**
 * The error and the busy mark live here and not in the wizard, so they vanish when the step is
 * left. The visible button opens the hidden file input through the ref.
 */
function LogoStep({ logoUrl, changeLogo }: Pick<StepFieldsProps, "changeLogo"> & { logoUrl: string | undefined }) {
  const picker = useRef<HTMLInputElement>(null);
  const [error, setError] = useState("");
  const [isBusy, setBusy] = useState(false);

  const take = async (file: File | undefined) => {
    // Closing the picker without a choice can give no file; then nothing changes, not even an
    // error already shown.
    if (!file) return;
    setError("");
    setBusy(true);
    try {
      // The picked file is worked into a coloured and a one-colour picture before it goes on. The
      // size handed over is the estimate for the processed picture, while the name is still that
      // of the picked file.
      const logo = await processLogoImage(file);
      changeLogo({
        fileName: file.name,
        mimeType: "image/png",
        sizeBytes: logo.byteLengthEstimate,
        fileUrl: logo.colorDataUrl,
        monoFileUrl: logo.monoDataUrl,
      });
    } catch (failure) {
      // Catches both a picture that cannot be processed and a refusal thrown by changeLogo, which
      // is called inside the same try. The second argument is the sentence to fall back on.
      setError(sentenceOf(failure, "Unable to upload shop logo."));
    } finally {
      // Runs after success and failure alike; without it a refused picture would leave the button
      // loading.
      setBusy(false);
    }
  };

  return (
    <div className={styles.logo}>
      {logoUrl && <img src={logoUrl} alt="Shop logo" />}
      <Button variant="default" loading={isBusy} onClick={() => picker.current?.click()}>
        {logoUrl ? "Change logo" : "Upload logo"}
      </Button>
      {logoUrl && (
        <Button variant="subtle" color="gray" onClick={() => changeLogo(undefined)}>
          Remove
        </Button>
      )}
      <Refusal>{error}</Refusal>
      <input
        ref={picker}
        type="file"
        hidden
        accept="image/png,image/jpeg,image/webp,image/svg+xml"
        aria-label="Shop logo"
        onChange={(event) => {
          // The file is read out before the input is emptied on the next line. Emptying matters
          // because a browser reports no change when the same file is picked twice, so a second
          // try with it would do nothing.
          void take(event.currentTarget.files?.[0]);
          event.currentTarget.value = "";
        }}
      />
    </div>
  );
}

/**
 * Reads the working copy and changes nothing. An empty value is shown as a dash.
 */
function Review({ shop }: { shop: BusinessProfile }) {
  // Each row settles its own gaps. A type without a matching label shows its code, a shop without
  // a GSTIN shows its tax status, and contact details are filtered before joining, so a mobile
  // number alone has no stray dot. A prefix "INV-" with first number 1 reads "INV-1".
  const rows: [string, string | undefined][] = [
    ["Business", shop.businessName],
    ["Legal name", shop.legalBusinessName],
    ["Owner", shop.ownerName],
    ["Type", BUSINESS_TYPES.find(({ code }) => code === shop.businessType)?.label ?? shop.businessType],
    ["Contact", [shop.ownerMobile, shop.ownerEmail].filter(Boolean).join(" · ")],
    ["Address", oneLineAddress(shop.address)],
    ["GST", shop.taxSettings.gstin || shop.taxSettings.taxStatus],
    ["Bill numbers", `${shop.invoiceSettings.prefix}${shop.invoiceSettings.numberStart}`],
  ];
  return (
    <dl className={styles.review}>
      {rows.map(([label, value]) => (
        <div key={label} style={{ display: "contents" }}>
          <dt>{label}</dt>
          <dd>{value || "–"}</dd>
        </div>
      ))}
    </dl>
  );
}
