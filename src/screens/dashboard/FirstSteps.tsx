import { Check } from "lucide-react";
import styles from "./FirstSteps.module.css";

export interface FirstStep {
  label: string;
  hint: string;
  isDone: boolean;
  onClick(): void;
}

/** Stands on the dashboard until the first bill, since figures that are all zero tell nobody where to begin. */
export const FirstSteps = ({ steps }: { steps: readonly FirstStep[] }) => (
  <section className={styles.frame} aria-label="Pehla din">
    <div className={styles.welcome}>
      <b>Namaste! Aaj pehla din hai.</b>
      Teen kadam, aur dukan chalu.
    </div>
    {steps.map(({ label, hint, isDone, onClick }, at) => (
      <button key={label} type="button" className={styles.step} data-done={isDone || undefined} onClick={onClick}>
        <span className={styles.number}>{isDone ? <Check size={16} aria-label="Ho gaya" /> : at + 1}</span>
        <span className={styles.words}>
          <b>{label}</b>
          <small>{hint}</small>
        </span>
      </button>
    ))}
  </section>
);
