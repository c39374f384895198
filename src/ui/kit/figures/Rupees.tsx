import { formatInr, type RupeeDecimals } from "../../../shared/money.ts";
import styles from "./Rupees.module.css";

/** The amount that a screen is about: big figures, the sign smaller before them. */
export function Rupees({ amount, decimals = "auto" }: { amount: number; decimals?: RupeeDecimals }) {
  const text = formatInr(amount, decimals);
  const at = text.indexOf("₹");
  return (
    <span className={styles.amount}>
      {text.slice(0, at)}
      <span className={styles.sign}>₹</span>
      {text.slice(at + 1)}
    </span>
  );
}
