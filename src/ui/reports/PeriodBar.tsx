import { Menu } from "@mantine/core";
import { ChevronDown } from "lucide-react";
import type { DayKey } from "../../shared/days.ts";
import { DayField } from "../kit/fields/DayField.tsx";
import { useNarrow } from "../kit/hooks/useNarrow.ts";
import { Chips } from "../kit/lists/Chips.tsx";
import styles from "./PeriodBar.module.css";

/** What is chosen: a preset, and the days that count while it is `CUSTOM`. */
export interface ChosenPeriod<Preset extends string = string> {
  preset: Preset;
  startDate: DayKey;
  endDate: DayKey;
}

interface PeriodBarProps<Preset extends string> {
  presets: readonly { value: Preset; label: string }[];
  /** How many of them stand as chips; the others open under "More". All when not given. */
  usual?: number;
  value: ChosenPeriod<Preset>;
  onChange(period: ChosenPeriod<Preset>): void;
  /** The days that the choice means: "1 – 31 Dec 2026". */
  dates?: string;
}

/** Which days a report speaks of: the usual periods one tap away, the dates in words beside them. */
export function PeriodBar<Preset extends string>(props: PeriodBarProps<Preset>) {
  const { presets, value, onChange } = props;
  const isNarrow = useNarrow();
  const usual = isNarrow ? presets.length : (props.usual ?? presets.length);
  const others = presets.slice(usual);
  const other = others.find(({ value: preset }) => preset === value.preset);
  const choose = (preset: Preset) => onChange({ ...value, preset });
  return (
    <div className={styles.bar} data-screen-only="">
      <Chips items={presets.slice(0, usual)} value={value.preset} onChange={choose} label="Period" tight={isNarrow} />
      {others.length > 0 && (
        <Menu position="bottom-start">
          <Menu.Target>
            <button type="button" className={styles.more} data-chosen={other ? "" : undefined}>
              {other?.label ?? "More"} <ChevronDown size={16} aria-hidden />
            </button>
          </Menu.Target>
          <Menu.Dropdown>
            {others.map(({ value: preset, label }) => (
              <Menu.Item key={preset} onClick={() => choose(preset)}>
                {label}
              </Menu.Item>
            ))}
          </Menu.Dropdown>
        </Menu>
      )}
      {value.preset === "CUSTOM" && (
        <div className={styles.days}>
          <DayField
            ariaLabel="Start"
            placeholder="Start"
            value={value.startDate}
            max={value.endDate || undefined}
            onChange={(startDate) => onChange({ ...value, startDate })}
          />
          <DayField
            ariaLabel="End"
            placeholder="End"
            value={value.endDate}
            min={value.startDate || undefined}
            onChange={(endDate) => onChange({ ...value, endDate })}
          />
        </div>
      )}
      {props.dates && <span className={styles.dates}>{props.dates}</span>}
    </div>
  );
}
