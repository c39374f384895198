import { Button, PasswordInput } from "@mantine/core";
import { Trash2 } from "lucide-react";
import { useState } from "react";
import { type ResetOptions, resetSwitches, resetTestData, trialBillsOf } from "../../../engines/shopSettings/index.ts";
import { countOf } from "../../../shared/words.ts";
import form from "../../../ui/kit/fields/Form.module.css";
import { SwitchField } from "../../../ui/kit/fields/SwitchField.tsx";
import { useSaving } from "../../../ui/kit/hooks/useSaving.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";

const names = Object.keys(resetSwitches) as (keyof ResetOptions)[];

/** Clears what was tried out, so that the first day begins with empty books. */
export function ResetDialog({ businessId, onClose }: { businessId: string; onClose(): void }) {
  const [bills] = useState(() => trialBillsOf(businessId) ?? 0);
  const [confirmation, setConfirmation] = useState("");
  const [options, setOptions] = useState(() => Object.fromEntries(names.map((name) => [name, true])) as ResetOptions);
  const { isBusy, error, save } = useSaving();
  const toast = useToast();
  const reset = () =>
    save(async () => {
      const { isSaved, message } = await resetTestData(businessId, confirmation, options);
      if (!isSaved) return message;
      toast.success(message);
      onClose();
      return undefined;
    });
  return (
    <Dialog
      title="Clear test data?"
      onClose={onClose}
      width={560}
      busy={isBusy}
      error={error}
      footer={
        <>
          <Button variant="default" onClick={onClose}>
            Cancel
          </Button>
          <Button
            variant="outline"
            color="red"
            loading={isBusy}
            leftSection={<Trash2 size={18} aria-hidden />}
            onClick={() => void reset()}
          >
            {options.clearBills ? `Clear ${countOf(bills, "bill")}` : "Clear"}
          </Button>
        </>
      }
    >
      <div className={form.form}>
        <div className={form.pair}>
          {names.map((name) => (
            <SwitchField
              key={name}
              framed
              label={resetSwitches[name]}
              checked={options[name]}
              onChange={(isOn) => setOptions((before) => ({ ...before, [name]: isOn }))}
            />
          ))}
        </div>
        <PasswordInput
          label="Your password, or RESET DATA"
          value={confirmation}
          autoComplete="current-password"
          onChange={(event) => setConfirmation(event.currentTarget.value)}
        />
      </div>
    </Dialog>
  );
}
