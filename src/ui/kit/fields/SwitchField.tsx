import { Switch } from "@mantine/core";
import type { ReactNode } from "react";
import styles from "./SwitchField.module.css";

interface SwitchFieldProps {
  label: ReactNode;
  checked: boolean;
  onChange(checked: boolean): void;
  /** As high and framed as the fields beside it, the switch at its end. */
  framed?: boolean;
  disabled?: boolean;
}

export function SwitchField({ label, checked, onChange, framed, disabled }: SwitchFieldProps) {
  return (
    <Switch
      label={label}
      labelPosition={framed ? "left" : "right"}
      className={framed ? styles.framed : undefined}
      classNames={framed ? { body: styles.body, labelWrapper: styles.label } : {}}
      checked={checked}
      disabled={disabled}
      onChange={(event) => onChange(event.currentTarget.checked)}
    />
  );
}
