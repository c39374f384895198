/** A small shop expense in a few taps: what for, how much, from which pocket. */

import { Button, TextInput } from "@mantine/core";
import {
  Bike,
  Coffee,
  Droplets,
  House,
  Lightbulb,
  type LucideIcon,
  Package,
  ShoppingBasket,
  UserRound,
} from "lucide-react";
import { type FormEvent, useId, useState } from "react";
import { nowMs } from "../../shared/clock.ts";
import { todayKey } from "../../shared/days.ts";
import { formatInr, parseAmount } from "../../shared/money.ts";
import { whenSaved } from "../../utils/documents/index.ts";
import { DukanStoreEngine, type PaymentSource, type PettyExpense } from "../../utils/dukanStoreEngine/index.ts";
import { DayField } from "../kit/fields/DayField.tsx";
import styles from "../kit/fields/Form.module.css";
import { MoneyField } from "../kit/fields/MoneyField.tsx";
import { useBusinessDay } from "../kit/hooks/useBusinessDay.ts";
import { useSaving } from "../kit/hooks/useSaving.ts";
import { useToast } from "../kit/hooks/useToast.ts";
import { Dialog } from "../kit/layers/Dialog.tsx";
import { Chips } from "../kit/lists/Chips.tsx";

interface Preset {
  category: string;
  label: string;
  icon: LucideIcon;
  amounts: readonly [number, number, number, number];
}

export const QUICK_EXPENSE_PRESETS: readonly Preset[] = [
  { category: "CHAI_SAMOSA", label: "Chai-Nashta", icon: Coffee, amounts: [50, 80, 120, 200] },
  { category: "KIRAYA", label: "Kiraya", icon: House, amounts: [1000, 2500, 5000, 10000] },
  { category: "BIJLI", label: "Bijli", icon: Lightbulb, amounts: [500, 1200, 2000, 3500] },
  { category: "PETROL", label: "Petrol", icon: Bike, amounts: [100, 200, 300, 500] },
  { category: "STAFF_SALARY", label: "Staff", icon: UserRound, amounts: [500, 1000, 2000, 5000] },
  { category: "SAMAN_PURCHASE", label: "Saman", icon: ShoppingBasket, amounts: [300, 800, 1500, 3000] },
  { category: "SAFAAI_WATER", label: "Safaai & Paani", icon: Droplets, amounts: [40, 80, 150, 250] },
  { category: "PACKING_MISC", label: "Packing & Misc", icon: Package, amounts: [50, 150, 300, 500] },
];

const sources = [
  { value: "GALLAH", label: "Gallay Ka Cash" },
  { value: "OWNER_PERSONAL", label: "Owner Pocket" },
  { value: "UPI", label: "UPI" },
] as const;

/** The next expense is often like the last one, so these stay while the page is open. */
let lastChoice = { category: "CHAI_SAMOSA", amount: "80", source: "GALLAH" as PaymentSource };

interface QuickExpenseDialogProps {
  businessId: string;
  onClose(): void;
  onExpenseAdded?(expense: PettyExpense): void;
}

export function QuickExpenseDialog({ businessId, onClose, onExpenseAdded }: QuickExpenseDialogProps) {
  const formId = useId();
  const toast = useToast();
  const { isBusy, error, save } = useSaving();
  const [choice, setChoice] = useState(lastChoice);
  const [isTyped, setTyped] = useState(false);
  const { selected: day, select: setDay } = useBusinessDay();
  const [note, setNote] = useState("");
  const [inDrawer] = useState(() => DukanStoreEngine.getDashboardSummary(businessId).cashInHand);
  const amount = parseAmount(choice.amount);
  const preset =
    QUICK_EXPENSE_PRESETS.find(({ category }) => category === choice.category) ?? QUICK_EXPENSE_PRESETS[0]!;

  const choose = (changes: Partial<typeof choice>) => {
    lastChoice = { ...choice, ...changes };
    setChoice(lastChoice);
  };

  const submit = async (event: FormEvent) => {
    event.preventDefault();
    const isDone = await save(async () => {
      if (amount < 1) return "Kitna kharcha hua? Kam se kam ₹1 likhein.";
      const time = timeOn(day);
      const text = note.trim() || undefined;
      const expense = DukanStoreEngine.addPettyExpense(amount, choice.category, text, choice.source, time, businessId);
      onExpenseAdded?.(expense);
      const outcome = await whenSaved();
      if (!outcome.saved) toast.warning("Kharcha likh liya hai, par abhi is device par save nahi hua.");
      else
        toast.success(
          `Kharcha Darj Ho Gaya! ${formatInr(amount)} (${preset.label}) Date-Wise Kharcha ledger mein save ho gaya.`,
        );
    });
    if (isDone) onClose();
  };

  return (
    <Dialog
      title="Dukaan Ka Kharcha Dalein"
      subtitle={`Date-Wise Kharcha & Daybook · Gallay Mein Cash: ${formatInr(inDrawer)}`}
      width={560}
      busy={isBusy}
      error={error}
      onClose={onClose}
      footer={
        <Button type="submit" form={formId} size="lg" fullWidth loading={isBusy}>
          Kharcha Darj Karein ({formatInr(amount)}) →
        </Button>
      }
    >
      <form id={formId} className={styles.form} onSubmit={(event) => void submit(event)} noValidate>
        <div>
          <b className={styles.caption}>Kharcha Kis Cheez Ka Hai?</b>
          <div className={styles.choices} role="group" aria-label="Kharcha Kis Cheez Ka Hai?">
            {QUICK_EXPENSE_PRESETS.map(({ category, label, icon: Icon, amounts }) => (
              <button
                key={category}
                type="button"
                className={styles.choice}
                aria-pressed={category === choice.category}
                // The field has the cursor: who has typed what it cost says afterwards what for.
                onClick={() => choose({ category, ...(!isTyped && { amount: String(amounts[0]) }) })}
              >
                <Icon size={20} aria-hidden />
                {label}
              </button>
            ))}
          </div>
        </div>
        <MoneyField
          label="Kitna Paisa Kharch Hua (₹)"
          required
          autoFocus
          placeholder="80"
          value={choice.amount}
          onChange={(typed) => {
            setTyped(typed !== "");
            choose({ amount: typed });
          }}
        />
        <Chips
          label="Quick Amount"
          items={preset.amounts.map((quick) => ({ value: String(quick), label: formatInr(quick) }))}
          value={choice.amount}
          onChange={(quick) => {
            // It is one of this kind's: another kind begins with its own.
            setTyped(false);
            choose({ amount: quick });
          }}
        />
        <div>
          <b className={styles.caption}>Payment Source</b>
          <Chips<PaymentSource>
            label="Payment Source"
            items={sources}
            value={choice.source}
            onChange={(source) => choose({ source })}
          />
        </div>
        {choice.source === "GALLAH" && amount > inDrawer && (
          <p className={styles.advice} role="status">
            Gallay me sirf {formatInr(inDrawer)} cash hai. Owner Pocket ya UPI chunein taaki Galla negative na ho.
          </p>
        )}
        <div className={styles.pair}>
          <TextInput
            label="Kahan Kharcha Hua (Description / Note)"
            placeholder="e.g. 4 Cup Chai & Samosa / Shop Bijli Bill / Bike Petrol"
            value={note}
            onChange={(event) => setNote(event.currentTarget.value)}
          />
          <DayField label="Kharcha Date" max={todayKey()} value={day} onChange={setDay} />
        </div>
      </form>
    </Dialog>
  );
}

/** The chosen day at the present time of day; without a whole date, now. */
function timeOn(day: string): string {
  const now = new Date(nowMs());
  const [year, month, date] = day.split("-").map(Number);
  if (year && month && date) now.setFullYear(year, month - 1, date);
  return now.toISOString();
}
