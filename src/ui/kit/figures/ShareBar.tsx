import type { ReactNode } from "react";
import styles from "./ShareBar.module.css";

export interface Share {
  name: string;
  amount: number;
  /** The amount in words beside its name: "₹8,300", "74%". */
  text: ReactNode;
  /** `open` is not yet due or still free, `late` wants action, `used` is simply taken. */
  tone: "open" | "late" | "used" | "free";
}

/** What something is made of, as one bar with its amounts beneath: the age of dues, the use of a limit. */
export function ShareBar({ title, shares, note }: { title: string; shares: readonly Share[]; note?: ReactNode }) {
  const shown = shares.filter(({ amount }) => amount > 0);
  return (
    <section>
      <h3 className={styles.title}>{title}</h3>
      <div className={styles.bar} aria-hidden>
        {shown.map(({ name, amount, tone }) => (
          <i key={name} data-tone={tone} style={{ flexGrow: amount }} />
        ))}
      </div>
      <p className={styles.legend}>
        {shown
          .filter(({ tone }) => tone !== "free")
          .map(({ name, text, tone }) => (
            <span key={name}>
              <i data-tone={tone} aria-hidden /> {name} <b>{text}</b>
            </span>
          ))}
        {note && <span>{note}</span>}
      </p>
    </section>
  );
}
