import { Check } from "lucide-react";
import { todayKey, toLocalDateKey } from "../../shared/days.ts";
import { useSession } from "../../ui/page/useSession.ts";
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
  /** Where the bills are of a shop to which only this device is new. */
  olderBills?: string | false;
}

export const FirstSteps = ({ steps, olderBills }: FirstStepsProps) => (
  <section className={styles.frame} aria-label={olderBills ? "Naya device" : "Pehla din"}>
    <div className={styles.welcome}>
      <b>{olderBills ? "Is device par abhi koi bill nahi hai." : "Namaste! Aaj pehla din hai."}</b>
      {olderBills || "Teen kadam, aur dukan chalu."}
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

export function useIsOlderShop(): boolean {
  const openedAt = useSession()?.tenant.createdAt;
  return !!openedAt && toLocalDateKey(openedAt) < todayKey();
}
