/*
 * Edits a module's settings as a draft and shows its version. The fields follow from the module's
 * default settings, so a new default brings its own field. Edits reach `modules` only on saving,
 * whereas an upgrade of the version is carried out at once and is not undone by Cancel.
 */
import { Button, TextInput } from "@mantine/core";
import { useState } from "react";
import type { IndustryModuleDefinition } from "../../engines/industryModules/types.ts";
import { parseAmount } from "../../shared/money.ts";
import { NumberField } from "../../ui/kit/fields/NumberField.tsx";
import { SwitchField } from "../../ui/kit/fields/SwitchField.tsx";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import styles from "./industry.module.css";
import type { IndustryModules } from "./useIndustryModules.ts";

interface SettingsDialogProps {
  module: IndustryModuleDefinition;
  modules: IndustryModules;
  onClose(): void;
}

export function SettingsDialog({ module, modules, onClose }: SettingsDialogProps) {
  // Copied once, when the dialog opens, so that typing leaves the stored settings alone and Cancel
  // has nothing to restore.
  const [settings, setSettings] = useState(() => ({ ...modules.settingsOf(module) }));
  // Read at each render and not kept in the draft; that is how an upgrade shows while the dialog
  // stays open.
  const version = modules.versionOf(module);
  // Builds on the latest draft, so two changes in quick succession do not overwrite each other.
  const set = (key: string, value: boolean | number | string) => setSettings((draft) => ({ ...draft, [key]: value }));

  // Saving closes the dialog only if `saveSettings` returns something truthy; after a refusal it
  // stays open with the draft intact.
  return (
    <Dialog
      title={`${module.displayName} Settings`}
      subtitle="Configure industry-specific operating parameters"
      onClose={onClose}
      leaveLabel="Cancel"
      footer={
        <Button onClick={() => modules.saveSettings(module.industryCode, settings) && onClose()}>Save Settings</Button>
      }
    >
      <div className={styles.form}>
        {Object.entries(module.defaultSettings).map(([key, usual]) => {
          // `??` and not `||`, because a saved false or 0 is a choice: with a default of 5 and a
          // saved 0 the field must show 0.
          const value = settings[key] ?? usual;
          const label = readableKey(key);
          // The default's type picks the field and thereby the kind of value that is saved, so
          // switches give booleans and amounts give numbers.
          if (typeof usual === "boolean")
            return (
              <div key={key} className={styles.setting}>
                <span>{label}</span>
                <SwitchField
                  label={value ? "Enabled" : "Disabled"}
                  checked={!!value}
                  onChange={(checked) => set(key, checked)}
                />
              </div>
            );
          if (typeof usual === "number")
            return (
              <NumberSetting key={key} label={label} value={Number(value)} onChange={(amount) => set(key, amount)} />
            );
          return (
            <TextInput
              key={key}
              label={label}
              value={String(value)}
              onChange={(event) => set(key, event.currentTarget.value)}
            />
          );
        })}
        <p className={styles.version}>
          Module Version: <b>v{version}</b>
          <Button
            variant="subtle"
            color="accent"
            onClick={() => modules.upgrade(module.industryCode, nextVersion(version))}
          >
            Upgrade Version
          </Button>
        </p>
      </div>
    </Dialog>
  );
}

/** Keeps the text while it is typed, so that "8." can become 8.5. */
function NumberSetting({ value, onChange, label }: { value: number; onChange(value: number): void; label: string }) {
  // `value` is read on mounting only; a later change from outside would not reach the field.
  const [text, setText] = useState(String(value));
  return (
    <NumberField
      label={label}
      decimals={2}
      value={text}
      onChange={(typed) => {
        // Text and number are both passed on at every keystroke, so saving never has to wait for
        // the field to lose focus.
        setText(typed);
        onChange(parseAmount(typed));
      }}
    />
  );
}

/** `defaultSlaMinutes` → "Default Sla Minutes" */
const readableKey = (key: string): string =>
  key.replace(/([A-Z])/g, " $1").replace(/^./, (letter) => letter.toUpperCase());

/** Raises the second number and leaves the others: 0.9.0 → 0.10.0. */
function nextVersion(version: string): string {
  // Numbers, not strings, so that 9 is followed by 10. "0.5.3" becomes 0, 5, 3 and then "0.6.3"; a
  // version without a second part counts it as 0, so "1" gives "1.1".
  const parts = version.split(".").map(Number);
  parts[1] = (parts[1] || 0) + 1;
  return parts.join(".");
}
