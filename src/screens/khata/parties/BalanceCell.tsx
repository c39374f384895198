import { formatInr } from "../../../shared/money.ts";
import { isOverLimit } from "../../../utils/parties/master.ts";
import type { Party } from "../../../utils/parties/types.ts";
import styles from "./Khata.module.css";

interface BalanceCellProps {
  party: Party;
  owed: string;
  even: string;
}

/** What stands between the shop and a party: the amount, and in a word which way it is owed. */
export function BalanceCell({ party, owed, even }: BalanceCellProps) {
  const { netOutstanding: net } = party;
  const tone = net > 0 ? "due" : net < 0 ? "paid" : undefined;
  return (
    <span className={styles.balance}>
      <b data-tone={tone} className={styles.toned}>
        {formatInr(Math.abs(net))}
      </b>
      <small>{isOverLimit(party) ? "⚠️ Limit Exceeded" : net > 0 ? owed : net < 0 ? "Advance" : even}</small>
    </span>
  );
}
