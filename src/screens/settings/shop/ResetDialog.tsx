import { PasswordInput } from "@mantine/core";
import { useState } from "react";
import { type ResetOptions, resetSwitches, resetTestData, trialBillsOf } from "../../../engines/shopSettings/index.ts";
import { countOf } from "../../../shared/words.ts";
import form from "../../../ui/kit/fields/Form.module.css";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { useIndustry } from "../../../ui/page/useIndustry.ts";

const names = Object.keys(resetSwitches) as (keyof ResetOptions)[];
const allOn = Object.fromEntries(names.map((name) => [name, true])) as ResetOptions;
const ofTables: readonly (keyof ResetOptions)[] = ["keepMenu", "clearKots", "resetTables"];

/** Clears what was tried out, so that the first day begins with empty books. */
export function ResetDialog({ businessId, onClose }: { businessId: string; onClose(): void }) {
  const [bills] = useState(() => trialBillsOf(businessId) ?? 0);
  const reset = useForm({ ...allOn, confirmation: "" });
  const { isRestaurant } = useIndustry();
  const toast = useToast();
  return (
    <FormDialog
      title="Clear test data?"
      width={560}
      danger
      form={reset}
      saveLabel={reset.values.clearBills && bills > 0 ? `Clear ${countOf(bills, "bill")}` : "Clear"}
      onSave={async ({ confirmation, ...options }) => {
        const { isSaved, message } = await resetTestData(businessId, confirmation, options);
        if (!isSaved) return message;
        toast.success(message);
      }}
      onClose={onClose}
    >
      <div className={form.pair}>
        {names
          .filter((name) => isRestaurant || !ofTables.includes(name))
          .map((name) => (
            <SwitchField key={name} framed label={resetSwitches[name]} {...reset.tick(name)} />
          ))}
      </div>
      <PasswordInput
        label="Your password, or RESET DATA"
        autoComplete="current-password"
        {...reset.field("confirmation")}
      />
    </FormDialog>
  );
}
