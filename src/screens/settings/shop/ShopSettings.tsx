/** Who the shop is: typed once, printed on every slip and read on every menu. */

import { Button, Textarea, TextInput } from "@mantine/core";
import { Eraser, Save } from "lucide-react";
import { type ReactNode, useState } from "react";
import { fieldOf, type ProfileField, trialBillsOf } from "../../../engines/shopSettings/index.ts";
import { isGstin } from "../../../shared/phones.ts";
import { countOf } from "../../../shared/words.ts";
import form from "../../../ui/kit/fields/Form.module.css";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { Refusal } from "../../../ui/kit/fields/Refusal.tsx";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { GstSettings } from "../GstSettings.tsx";
import { LogoCard } from "./LogoCard.tsx";
import { ResetDialog } from "./ResetDialog.tsx";
import styles from "./ShopSettings.module.css";
import { useProfileEdits } from "./useProfileEdits.ts";

interface ShopSettingsProps {
  businessId: string;
  actorEmail?: string | undefined;
  /** Only the owner's word counts on the server. */
  mayEdit: boolean;
  /** Settings of this kind of shop, below those for GST. */
  children?: ReactNode;
}

export function ShopSettings({ businessId, actorEmail, mayEdit, children }: ShopSettingsProps) {
  const { stored, edits, profile, email, error, isBusy, change, save } = useProfileEdits(
    businessId,
    actorEmail,
    mayEdit,
  );
  const [isResetting, setResetting] = useState(false);

  /** Where no town or state is known, "India" stands in for them, which nobody has typed. */
  const isStandIn = (field: ProfileField) =>
    field.startsWith("address.") && !(field in edits) && fieldOf(stored, field) === "India";
  const text = (
    field: ProfileField,
    label: string,
    more: { placeholder?: string; error?: string; type?: string } = {},
  ) => (
    <TextInput
      label={label}
      value={isStandIn(field) ? "" : String(fieldOf(profile, field) ?? "")}
      disabled={!mayEdit}
      onChange={(event) => change(field, event.currentTarget.value)}
      {...more}
    />
  );
  const note = (field: ProfileField, label: string) => (
    <Textarea
      label={label}
      rows={2}
      value={String(fieldOf(profile, field) ?? "")}
      disabled={!mayEdit}
      onChange={(event) => change(field, event.currentTarget.value)}
    />
  );
  const toggle = (field: ProfileField, label: string) => (
    <SwitchField
      framed
      label={label}
      checked={fieldOf(profile, field) !== false}
      onChange={(isOn) => change(field, isOn)}
    />
  );
  const { gstin = "" } = profile.taxSettings;
  const trialBills = trialBillsOf(businessId);
  const { isRestaurant } = useIndustry();

  return (
    <div className={styles.columns}>
      <form className={styles.form} onSubmit={(event) => void save(event)}>
        <section className={form.form}>
          <PageTitle
            section
            title="Shop"
            line={`Naam aur number har bill${isRestaurant ? ", menu" : ""} aur WhatsApp par yahi dikhte hain.`}
          />
          <div className={form.pair}>
            {text("businessName", "Shop name")}
            {text("legalBusinessName", "Legal name")}
          </div>
          {text("tagline", "Tagline", { placeholder: `Under the name on bills${isRestaurant ? " and menus" : ""}` })}
          <div className={form.pair}>
            {text("ownerMobile", "Phone on bills", { type: "tel" })}
            {text("ownerEmail", "E-mail", { type: "email" })}
          </div>
        </section>
        <section className={form.form}>
          <PageTitle section title="Address" />
          {text("address.addressLine1", "Shop no. and street")}
          {text("address.addressLine2", "Area or landmark")}
          <div className={form.pair}>
            {text("address.city", "City")}
            {text("address.state", "State")}
            {text("address.postalCode", "PIN code")}
          </div>
        </section>
        <section className={form.form}>
          <PageTitle section title="Licences" />
          <div className={form.pair}>
            <TextInput
              label="GSTIN"
              maxLength={15}
              value={gstin}
              disabled={!mayEdit}
              error={gstin && !isGstin(gstin) ? "GSTIN mein 15 akshar hote hain, jaise 23ABCDE1234F1Z5." : undefined}
              onChange={(event) => change("taxSettings.gstin", event.currentTarget.value.toUpperCase().trim())}
            />
            {text("fssaiNumber", "FSSAI number")}
          </div>
        </section>
        <section className={form.form}>
          <PageTitle section title="On the bill" />
          {note("invoiceSettings.headerNote", "Note at the top")}
          {note("invoiceSettings.defaultNotes", "Note at the end")}
          <div className={form.pair}>
            {text("invoiceSettings.prefix", "Invoice number begins with")}
            {note("invoiceSettings.termsAndConditions", "Terms")}
          </div>
          <div className={form.pair}>
            {toggle("invoiceSettings.showAddress", "Address")}
            {toggle("invoiceSettings.showPhone", "Phone")}
            {toggle("invoiceSettings.showGstin", "GSTIN")}
            {toggle("invoiceSettings.showEmail", "E-mail")}
          </div>
        </section>
        <div className={styles.foot} data-keep-clear="">
          <Refusal>{error}</Refusal>
          <MainButton type="submit" icon={<Save size={20} aria-hidden />} busy={isBusy}>
            Save All Settings
          </MainButton>
        </div>
      </form>
      <aside className={styles.aside}>
        <LogoCard businessId={businessId} profile={stored} actorEmail={email} mayEdit={mayEdit} />
        <fieldset className={styles.gst} disabled={!mayEdit}>
          <GstSettings businessId={businessId}>{children}</GstSettings>
        </fieldset>
        {mayEdit && trialBills !== undefined && (
          <section className={form.form}>
            <PageTitle
              section
              title="Before the first real bill"
              line={`${countOf(trialBills, "trial bill")}: saaf karne par galla, khata aur stock pehle jaise.`}
            />
            <Button variant="default" leftSection={<Eraser size={18} aria-hidden />} onClick={() => setResetting(true)}>
              Clear test data
            </Button>
          </section>
        )}
      </aside>
      {isResetting && <ResetDialog businessId={businessId} onClose={() => setResetting(false)} />}
    </div>
  );
}
