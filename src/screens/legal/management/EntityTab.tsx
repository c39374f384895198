/*
 * Edits the company and contact details as one form and saves them all at once. The form starts
 * from the engine's present configuration and, after saving, takes over what the engine returns.
 * The line beside the button tells of success or gives the reason for a refusal.
 */
import { Button, TextInput } from "@mantine/core";
import { useState } from "react";
import { sentenceOf } from "../../../shared/refused.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { type LegalEntityConfig, LegalPolicyEngine, type TrustActor } from "../../../utils/customerTrust/index.ts";
import styles from "./EntityTab.module.css";

/**
 * One text field per entry, in this order. The first value must be a key of LegalEntityConfig, so
 * a misspelled one does not compile. The effective date is absent because it needs a day field.
 */
const fields: readonly (readonly [field: keyof LegalEntityConfig, label: string, type?: string])[] = [
  ["legalEntityName", "Registered name"],
  ["brandName", "Brand"],
  ["registeredAddress", "Registered address"],
  ["gstNumber", "GSTIN"],
  ["jurisdiction", "Jurisdiction"],
  ["website", "Website", "url"],
  ["supportEmail", "Support e-mail", "email"],
  ["supportPhone", "Support phone", "tel"],
  ["grievanceContactName", "Grievance officer"],
  ["grievanceEmail", "Officer's e-mail", "email"],
  ["grievancePhone", "Officer's phone", "tel"],
];

/** Who answers for the platform; every legal text is filled from here. */
export function EntityTab({ actor }: { actor: TrustActor }) {
  const form = useForm(LegalPolicyEngine.getEntityConfig());
  const [said, say] = useState<{ text: string; isRefusal: boolean }>();
  const save = () => {
    try {
      // Puts the returned configuration into the form, so the fields show what was stored even
      // where it differs from what was typed. A throw skips this and the typed values stay.
      form.set(LegalPolicyEngine.updateEntityConfig(form.values, actor));
      say({ text: "Legal entity credentials & grievance contacts updated successfully.", isRefusal: false });
    } catch (error) {
      // Each outcome sets `said` anew, so an old message needs no clearing. The flag makes a
      // refusal an alert for screen readers.
      say({ text: sentenceOf(error), isRefusal: true });
    }
  };
  return (
    <Sheet>
      <form
        className={styles.form}
        onSubmit={(event) => {
          event.preventDefault();
          save();
        }}
      >
        {fields.map(([field, label, type]) => (
          <TextInput key={field} label={label} type={type} {...form.field(field)} />
        ))}
        <DayField label="Effective date" {...form.field("effectiveDate")} />
        <footer>
          <Button type="submit">Save</Button>
          {said && (
            <p role={said.isRefusal ? "alert" : "status"} data-refusal={said.isRefusal || undefined}>
              {said.text}
            </p>
          )}
        </footer>
      </form>
    </Sheet>
  );
}
