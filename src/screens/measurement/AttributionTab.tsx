/*
 * Shows the campaign touch that is currently held and lets an operator change how many days such a
 * touch counts. Both facts arrive as props, while the typed text and the refusal stay local to the
 * form. Saving passes the number to the attribution engine, which accepts it or throws; a refusal
 * becomes a sentence under the field.
 */
import { Button } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { type AttributionTouch, MarketingAttributionEngine as attribution } from "../../engines/measurement/index.ts";
import { sentenceOf } from "../../shared/refused.ts";
import { NumberField } from "../../ui/kit/fields/NumberField.tsx";
import { Details } from "../../ui/kit/figures/Details.tsx";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { Sheet } from "../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import styles from "./Measurement.module.css";

interface AttributionTabProps {
  windowDays: number;
  /**
   * Undefined stands for no stored touch, and the hint with a sample query is shown in place of
   * the details.
   */
  touch: AttributionTouch | undefined;
}

export function AttributionTab({ windowDays, touch }: AttributionTabProps) {
  const toast = useToast(3000, "measurement");
  // The prop only seeds the field; a later change of windowDays does not overwrite what is being
  // typed.
  const [typed, setTyped] = useState(String(windowDays));
  const [error, setError] = useState("");
  const save = (event: FormEvent) => {
    event.preventDefault();
    try {
      // An empty field arrives as 0, since Number("") is 0 and not NaN. The range is left to the
      // engine, so this call has to stay inside the try.
      attribution.setAttributionWindowDays(Number(typed));
      // Reached only if the engine did not throw, so a refused number keeps its error and gets no
      // success toast.
      setError("");
      toast.success("Attribution lookback window updated.");
    } catch (refusal) {
      setError(sentenceOf(refusal));
    }
  };
  return (
    <Sheet>
      <PageTitle
        section
        title="Marketing Attribution"
        line="Which campaign or partner brought this visitor, and for how long that counts."
      />
      <form className={styles.line} onSubmit={save}>
        <NumberField
          label="Attribution Window:"
          suffix="Days"
          decimals={0}
          value={typed}
          error={error || undefined}
          onChange={setTyped}
        />
        <Button type="submit">Update</Button>
      </form>
      {touch ? (
        <Details
          items={[
            ["UTM SOURCE", touch.utm.utm_source ?? "N/A"],
            ["UTM CAMPAIGN", touch.utm.utm_campaign ?? "N/A"],
            ["PARTNER", touch.referral.partnerId ?? touch.referral.ref ?? "Direct"],
            ["EXPIRES AT", new Date(touch.expiresAt).toLocaleDateString()],
          ]}
        />
      ) : (
        <p className={styles.hint}>
          No active campaign attribution stored in current session. Visit the site with{" "}
          <code>?utm_source=test&utm_campaign=diwali2026&ref=partner_123</code> to trigger attribution.
        </p>
      )}
    </Sheet>
  );
}
