/*
 * Draws the payment modes a caller offers as a row of buttons with the current one pressed. The
 * choice itself lives with the caller: `value` marks the button, and a tap only reports its mode
 * through `onChange`. One table supplies icons, default names and the order on screen.
 */
import { Banknote, BookUser, CreditCard, type LucideIcon, Smartphone, Split } from "lucide-react";
import type { PayMode } from "../../../shared/bill.ts";
import { useLanguage } from "../hooks/useLanguage.ts";
import styles from "./PayModes.module.css";

/**
 * The order of these keys is the order of the buttons. The Record type demands an entry for each
 * PayMode.
 */
const looks: Record<PayMode, { label: string; icon: LucideIcon }> = {
  CASH: { label: "Cash", icon: Banknote },
  UPI: { label: "UPI", icon: Smartphone },
  CARD: { label: "Card", icon: CreditCard },
  SPLIT: { label: "Split", icon: Split },
  UDHAAR: { label: "Udhaar", icon: BookUser },
};

interface PayModesProps<M extends PayMode> {
  /** Drawn in the one order in which every screen has them. */
  modes: readonly M[];
  value: M;
  onChange(mode: M): void;
  /**
   * A name given here wins over the translated one.
   */
  labels?: Partial<Record<M, string>>;
  icons?: boolean;
}

export function PayModes<M extends PayMode>({ modes, value, onChange, labels, icons = true }: PayModesProps<M>) {
  const { t } = useLanguage();
  // Cash and UPI have a word in each language, the same one at every counter.
  const nameOf = (mode: PayMode) => t(`pos.${mode.toLowerCase()}`, looks[mode].label);
  // Filters the table and not `modes`, so ["UPI", "CASH"] still draws Cash first, and a mode
  // listed twice appears once.
  const inOrder = (Object.keys(looks) as PayMode[]).filter((mode): mode is M => modes.includes(mode as M));
  return (
    <div className={styles.frame}>
      <div className={styles.modes} role="group" aria-label="Payment mode" data-many={modes.length > 4 || undefined}>
        {inOrder.map((mode) => {
          const Icon = looks[mode].icon;
          return (
            <button
              key={mode}
              type="button"
              className={styles.mode}
              aria-pressed={mode === value}
              onClick={() => onChange(mode)}
            >
              {icons && <Icon size={18} aria-hidden />}
              {labels?.[mode] ?? nameOf(mode)}
            </button>
          );
        })}
      </div>
    </div>
  );
}
