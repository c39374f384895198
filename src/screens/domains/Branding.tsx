import { Button, Checkbox, ColorInput, TextInput } from "@mantine/core";
import { Check } from "lucide-react";
import { useEffect, useState } from "react";
import formStyles from "../../ui/kit/fields/Form.module.css";
import { useForm } from "../../ui/kit/hooks/useForm.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import type { BusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { saveBranding, storedBranding } from "./branding.ts";
import styles from "./domains.module.css";

const noteMs = 3000;

interface BrandingProps {
  businessId: string;
  shop: BusinessProfile;
  onOpenSettings(): void;
}

export function Branding({ businessId, shop, onOpenSettings }: BrandingProps) {
  const form = useForm(storedBranding(businessId, shop));
  const [savedAt, setSavedAt] = useState(0);
  useEffect(() => {
    if (!savedAt) return;
    const timer = setTimeout(() => setSavedAt(0), noteMs);
    return () => clearTimeout(timer);
  }, [savedAt]);
  return (
    <form
      className={`${styles.part} ${formStyles.form}`}
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        saveBranding(businessId, form.values);
        setSavedAt(Date.now());
      }}
    >
      <PageTitle section title="White-Label Branding & Themes" />
      <TextInput label="Brand Name" {...form.field("brandName")} />
      <TextInput label="Brand Logo Image URL" type="url" {...form.field("logoUrl")} />
      <ColorInput label="Primary Theme Color" format="hex" {...form.field("primaryColorHex")} />
      <TextInput label="Login Portal Title" {...form.field("loginTitle")} />
      <div className={formStyles.pair}>
        <TextInput label="Support Email" type="email" {...form.field("supportEmail")} />
        <TextInput label="Support Phone" type="tel" {...form.field("supportPhone")} />
      </div>
      <TextInput label="Custom Invoice / Receipt Footer" {...form.field("footerText")} />
      <Checkbox
        label="Hide default platform branding on customer-facing portals and receipts"
        checked={form.values.hideTolvenuBranding}
        onChange={(event) => form.set({ hideTolvenuBranding: event.currentTarget.checked })}
      />
      <p className={styles.note}>
        Yeh branding abhi sirf likhi jaati hai: koi page ya slip ise nahi padhta. Slip par naam aur footer{" "}
        <Button variant="subtle" color="accent" size="compact-sm" px={0} onClick={onOpenSettings}>
          Settings & Printer
        </Button>{" "}
        se aate hain.
      </p>
      <div className={styles.save}>
        <Button type="submit" variant="default">
          Save Branding Settings
        </Button>
        <span role="status">
          {savedAt > 0 && (
            <>
              <Check size={18} aria-hidden /> Settings updated successfully!
            </>
          )}
        </span>
      </div>
    </form>
  );
}
