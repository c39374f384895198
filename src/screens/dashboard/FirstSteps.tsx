import { Check } from "lucide-react";
import styles from "./FirstSteps.module.css";

export interface FirstStep {
  label: string;
  hint: string;
  isDone: boolean;
  onClick(): void;
}

/** Stands on the dashboard until the first bill, since figures that are all zero tell nobody where to begin. */
interface FirstStepsProps {
  steps: readonly FirstStep[];
  /** The shop is older than today: only this device is new to it. */
  isNewDevice?: boolean;
}

export const FirstSteps = ({ steps, isNewDevice }: FirstStepsProps) => (
  <section className={styles.frame} aria-label={isNewDevice ? "Naya device" : "Pehla din"}>
    <div className={styles.welcome}>
      <b>{isNewDevice ? "Is device par abhi koi bill nahi hai." : "Namaste! Aaj pehla din hai."}</b>
      {isNewDevice ? "Purane bills purane device par hain." : "Teen kadam, aur dukan chalu."}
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
