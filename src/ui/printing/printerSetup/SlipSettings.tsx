/** What prints by itself, on which paper, and how a slip looks. */
import { Select } from "@mantine/core";
import type { ThermalPrinterPrefs } from "../../../engines/printing/index.ts";
import { SwitchField } from "../../kit/fields/SwitchField.tsx";
import { Chips } from "../../kit/lists/Chips.tsx";
import { useIndustry } from "../../page/useIndustry.ts";
import styles from "./PrinterSetup.module.css";
import type { PrinterSetup } from "./usePrinterSetup.ts";

export function PaperSettings({ setup: { prefs, change } }: { setup: PrinterSetup }) {
  const { isRestaurant } = useIndustry();
  return (
    <section className={styles.band} aria-label="Paper and automatic printing">
      <div className={styles.labelled}>
        <span className={styles.label}>Paper width</span>
        <Chips
          label="Paper width"
          items={[
            { value: "58mm", label: "58 mm (2 inch)" },
            { value: "80mm", label: "80 mm (3 inch)" },
          ]}
          value={prefs.paperWidth}
          onChange={(paperWidth) => change({ paperWidth })}
        />
      </div>
      {isRestaurant && (
        <div className={styles.switches}>
          <SwitchField
            label="Print the bill when it is settled"
            checked={prefs.autoPrintOnSave}
            onChange={(autoPrintOnSave) => change({ autoPrintOnSave })}
          />
          <SwitchField
            label="Print KOT when it goes to the kitchen"
            checked={prefs.autoPrintKot}
            onChange={(autoPrintKot) => change({ autoPrintKot })}
          />
          <SwitchField
            label="Short KOT without prices"
            checked={prefs.cleanKotMode}
            onChange={(cleanKotMode) => change({ cleanKotMode })}
          />
        </div>
      )}
    </section>
  );
}

const looks: { key: keyof ThermalPrinterPrefs; label: string; choices: Record<string, string> }[] = [
  {
    key: "receiptTemplate",
    label: "Slip style",
    choices: { CLASSIC_CLEAN: "Classic", COMPACT_SAVER: "Paper saver", BOLD_HEADER: "Big shop name" },
  },
  {
    key: "printBrightness",
    label: "Print darkness",
    choices: { LIGHT: "Light", NORMAL: "Normal", DARK: "Dark" },
  },
  { key: "fontScale", label: "Letter size", choices: { COMPACT: "Small", NORMAL: "Normal", LARGE: "Large" } },
  { key: "lineSpacing", label: "Line spacing", choices: { TIGHT: "Tight", NORMAL: "Normal", RELAXED: "Wide" } },
];

const range = (from: number, to: number, step = 1) =>
  Array.from({ length: (to - from) / step + 1 }, (_, at) => from + at * step);

const sizes: { key: keyof ThermalPrinterPrefs; label: string; unit: string; values: number[] }[] = [
  { key: "marginLeftMm", label: "Left margin", unit: "mm", values: range(0, 8) },
  { key: "marginRightMm", label: "Right margin", unit: "mm", values: range(0, 8) },
  { key: "cutFeedLines", label: "Blank lines before cut", unit: "lines", values: range(1, 8) },
  { key: "logoZoomPercent", label: "Logo size", unit: "%", values: range(50, 150, 10) },
];

export function LookSettings({ setup: { prefs, change } }: { setup: PrinterSetup }) {
  return (
    <section className={styles.band} aria-label="Slip layout">
      <h3 className={styles.sectionTitle}>Slip layout</h3>
      <div className={styles.grid}>
        {looks.map(({ key, label, choices }) => (
          <Select
            key={key}
            label={label}
            data={Object.entries(choices).map(([value, text]) => ({ value, label: text }))}
            value={String(prefs[key])}
            onChange={(value) => value && change({ [key]: value })}
          />
        ))}
        {sizes.map(({ key, label, unit, values }) => {
          const stored = Number(prefs[key]);
          const all = values.includes(stored) ? values : [...values, stored].sort((a, b) => a - b);
          return (
            <Select
              key={key}
              label={label}
              data={all.map((value) => ({ value: String(value), label: `${value}\u00a0${unit}` }))}
              value={String(stored)}
              onChange={(value) => value && change({ [key]: Number(value) })}
            />
          );
        })}
      </div>
      <SwitchField
        label="White bars instead of black (saves the print head)"
        checked={prefs.removeDarkBars}
        onChange={(removeDarkBars) => change({ removeDarkBars })}
      />
    </section>
  );
}
