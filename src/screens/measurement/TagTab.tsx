/*
 * Lets an operator replace the Google measurement ID and shows the consent signals the tag
 * integration reports. The ID is checked here before it is handed to the integration, so a refused
 * one changes nothing but the error under the field. The signals are display only and come from
 * the parent as a set of names and values, drawn in whatever number they arrive.
 */
import { Button, TextInput } from "@mantine/core";
import { type FormEvent, useState } from "react";
import { GoogleAnalyticsIntegration as tag } from "../../engines/measurement/index.ts";
import { Details } from "../../ui/kit/figures/Details.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { Sheet } from "../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import styles from "./Measurement.module.css";

interface TagTabProps {
  measurementId: string;
  /**
   * Taken from the method's own return type, so the prop follows the integration when its signals
   * change.
   */
  signals: ReturnType<typeof tag.getConsentModeState>;
}

export function TagTab({ measurementId, signals }: TagTabProps) {
  const toast = useToast(3000, "measurement");
  // Seeded once from the prop; the field then belongs to the operator until the tab is mounted
  // again.
  const [typed, setTyped] = useState(measurementId);
  const [error, setError] = useState("");
  const save = (event: FormEvent) => {
    event.preventDefault();
    const id = typed.trim();
    // The check is on the prefix alone and minds the case: " G-1 " passes after trimming, "g-1"
    // does not.
    if (!id.startsWith("G-")) {
      // Leaves before updateConfig, so the former ID stays in force and the typed text stays for
      // correction.
      return setError("Invalid Measurement ID. Format must start with G- (e.g. G-AB12CD34EF)");
    }
    setError("");
    tag.updateConfig({ measurementId: id });
    toast.success("Google Analytics Measurement ID updated successfully.");
  };
  return (
    <Sheet>
      <PageTitle
        section
        title="Google Analytics 4 & Tag Configuration"
        badge={<StateBadge>GA4 / GTM</StateBadge>}
        line="Events are only dispatched if visitor has granted ANALYTICS cookie consent."
      />
      <form className={styles.line} onSubmit={save}>
        <TextInput
          label="Google Measurement ID"
          placeholder="G-XXXXXXXXXX"
          value={typed}
          error={error}
          onChange={(event) => setTyped(event.currentTarget.value)}
        />
        <Button type="submit">Save ID</Button>
      </form>
      <Details
        items={[
          ["IP Anonymization:", "Always Enforced (anonymize_ip: true)"],
          ["Automatic Page View Tracking:", "Enabled"],
        ]}
      />
      <PageTitle
        section
        title="Google Consent Mode v2 Signals"
        badge={<StateBadge>Live State</StateBadge>}
        line="Signals update automatically whenever a user accepts, alters, or withdraws cookie preferences."
      />
      <ul className={styles.signals}>
        {Object.entries(signals).map(([name, value]) => (
          <li key={name}>
            {name} <StateBadge tone={value === "granted" ? "green" : "red"}>{value.toUpperCase()}</StateBadge>
          </li>
        ))}
      </ul>
    </Sheet>
  );
}
