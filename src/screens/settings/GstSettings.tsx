/** How a new bill is taxed; every change counts at once. */
import { Button } from "@mantine/core";
import { type ReactNode, useState } from "react";
import { saveGstPreferences } from "../../engines/shopSettings/gstPreferences.ts";
import { parseAmount } from "../../shared/money.ts";
import { isGstin } from "../../shared/phones.ts";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import formStyles from "../../ui/kit/fields/Form.module.css";
import { QuantityField } from "../../ui/kit/fields/QuantityField.tsx";
import { SwitchField } from "../../ui/kit/fields/SwitchField.tsx";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import {
  GST_BILLING_CONFIG_UPDATED_EVENT,
  type GstBillingConfig,
  getGstBillingConfig,
  startsWithGst,
  type TaxPreference,
} from "../../utils/gstBilling.ts";
import styles from "./Settings.module.css";

/**
 * Each control saves through one path: save hands the change to saveGstPreferences, and useStore
 * reads the config again when GST_BILLING_CONFIG_UPDATED_EVENT fires. There is no submit step.
 * Only the rate is held back in local state, until its field loses focus. Whatever is passed as
 * children is drawn below the last switch.
 */
export function GstSettings({ businessId, children }: { businessId: string; children?: ReactNode }) {
  // The spread comes first so that the answer of startsWithGst replaces the gstEnabledDefault of
  // the stored config. The switch, both hints and save then all work from that one value.
  const config = useStore(
    () => ({ ...getGstBillingConfig(businessId), gstEnabledDefault: startsWithGst(businessId) }),
    GST_BILLING_CONFIG_UPDATED_EVENT,
  );
  // The rate is kept as text so that a half-typed or empty value can stand in the box without
  // being saved. useState takes the config's rate at mount only; after that the text changes by
  // typing or by the blur handler below.
  const [slab, setSlab] = useState(String(config.defaultSlabPercent));
  // The first change also writes down where the switch stood before anybody had said anything.
  const save = (changes: Partial<GstBillingConfig>) =>
    saveGstPreferences(businessId, { gstEnabledDefault: config.gstEnabledDefault, ...changes });

  // The two hints under the first switch exclude each other. A valid GSTIN with the switch off
  // offers the button that turns it on, while a missing or invalid GSTIN with the switch on shows
  // the advice. In the other two cases neither appears.
  return (
    <div className={styles.form}>
      <PageTitle
        section
        title="GST on bills"
        line="Naye bill isi tarah shuru honge; har bill par alag se badal sakte hain."
      />
      <SwitchField
        framed
        label="New bills start with GST"
        checked={config.gstEnabledDefault}
        onChange={(gstEnabledDefault) => save({ gstEnabledDefault })}
      />
      {isGstin(config.gstin) && !config.gstEnabledDefault && (
        <Button variant="default" onClick={() => save({ gstEnabledDefault: true })}>
          Naye bill GST ke saath shuru karein
        </Button>
      )}
      {!isGstin(config.gstin) && config.gstEnabledDefault && (
        <p className={formStyles.advice}>
          GST number ke bina grahak se GST lena mana hai. Apna GSTIN likh kar save karein, ya ise band rakhein.
        </p>
      )}
      <QuantityField
        label="Usual GST rate"
        suffix="%"
        value={slab}
        onChange={setSlab}
        onBlur={() => {
          // An emptied rate would send bills out without tax, and whoever only passes by has decided nothing.
          const typed = /\d/.test(slab) ? parseAmount(slab) : config.defaultSlabPercent;
          // With 18 saved and the box emptied, typed falls back to 18, nothing counts as changed
          // and nothing is written. With 5 typed instead, typed differs from 18 and is saved.
          const isChanged = typed !== config.defaultSlabPercent;
          // The box is filled again from the config that save returns, or from the current one if
          // nothing changed, so it ends up showing the rate in force and not the raw typing.
          setSlab(String((isChanged ? save({ defaultSlabPercent: typed }) : config).defaultSlabPercent));
        }}
      />
      <div className={styles.fields}>
        <ChoiceButtons<TaxPreference>
          label="Prices and tax"
          items={[
            { value: "EXCLUSIVE", label: "Tax on top" },
            { value: "INCLUSIVE", label: "Tax inside price" },
          ]}
          value={config.taxPreference}
          onChange={(taxPreference) => save({ taxPreference })}
        />
        <small>Tax inside price: grahak wahi deta hai jo saman par likha hai.</small>
      </div>
      <SwitchField
        framed
        label="Show CGST and SGST apart"
        checked={config.splitCgstSgst}
        onChange={(splitCgstSgst) => save({ splitCgstSgst })}
      />
      {children}
    </div>
  );
}
