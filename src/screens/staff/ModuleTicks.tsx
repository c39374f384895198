/*
 * Draws a checkbox for each module that useStaffTrade gives and keeps no ticks of its own. A click
 * builds a whole new list and hands it to onChange; the parent has to pass it back as value before
 * the boxes change.
 */
import { Button, Checkbox } from "@mantine/core";
import type { StaffModuleKey } from "../../shared/staffModules.ts";
import { Refusal } from "../../ui/kit/fields/Refusal.tsx";
import styles from "./Staff.module.css";
import { useStaffTrade } from "./staffTrade.ts";

interface ModuleTicksProps {
  value: readonly StaffModuleKey[];
  onChange(modules: StaffModuleKey[]): void;
  /** Buttons that tick or clear all. */
  withAll?: boolean;
  error?: string | undefined;
}

/** What a member of staff may open, screen by screen. */
export function ModuleTicks({ value, onChange, withAll, error }: ModuleTicksProps) {
  const { modules } = useStaffTrade();
  // Counts the ticked modules among those on offer. With five keys in value, one of them not
  // offered, and eight modules, the legend says 4 / 8.
  const chosen = modules.filter(({ key }) => value.includes(key));
  // Starts from value and not from chosen, so a held key without a checkbox survives a tick.
  // Select All, by contrast, replaces the list with the offered keys.
  const toggle = (key: StaffModuleKey) =>
    onChange(value.includes(key) ? value.filter((known) => known !== key) : [...value, key]);
  return (
    <fieldset className={styles.modules} data-wide="">
      <legend>
        Allowed Modules & Dashboard Cards ({chosen.length} / {modules.length} selected)
      </legend>
      {withAll && (
        <div className={styles.allKeys}>
          <Button variant="subtle" color="accent" px="xs" onClick={() => onChange(modules.map(({ key }) => key))}>
            Select All
          </Button>
          <Button variant="subtle" color="gray" px="xs" onClick={() => onChange([])}>
            Clear All
          </Button>
        </div>
      )}
      <Refusal>{error}</Refusal>
      <div className={styles.ticks}>
        {modules.map(({ key, label, hindiHint }) => (
          <Checkbox
            key={key}
            label={label}
            description={hindiHint}
            checked={value.includes(key)}
            aria-invalid={!!error}
            onChange={() => toggle(key)}
          />
        ))}
      </div>
    </fieldset>
  );
}
