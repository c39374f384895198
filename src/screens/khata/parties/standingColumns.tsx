import { creditLimitText } from "../../../shared/khata.ts";
import { formatInr } from "../../../shared/money.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { type Column, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { isOverLimit } from "../../../utils/parties/master.ts";
import type { Party } from "../../../utils/parties/types.ts";
import styles from "./Khata.module.css";

interface StandingWords {
  days: string;
  balance: string;
  owed: string;
  even: string;
}

/** How a party stands with the shop: its terms, what is owed and in a word which way, and whether it is still served. */
export const standingColumns = (words: StandingWords): Column<Party>[] => [
  {
    key: "terms",
    label: "Credit Terms",
    tight: true,
    phone: "hidden",
    cell: ({ creditLimit, creditDays }) => (
      <NameCell name={creditLimitText(creditLimit)}>
        {creditDays} {words.days}
      </NameCell>
    ),
  },
  {
    key: "due",
    label: words.balance,
    number: true,
    phone: "amount",
    cell: (party) => {
      const { netOutstanding: net } = party;
      const word = net > 0 ? words.owed : net < 0 ? "Advance" : words.even;
      return (
        <span className={styles.balance}>
          <b data-tone={net > 0 ? "due" : net < 0 ? "paid" : undefined} className={styles.toned}>
            {formatInr(Math.abs(net))}
          </b>
          <small>{isOverLimit(party) ? "⚠️ Limit Exceeded" : word}</small>
        </span>
      );
    },
  },
  {
    key: "status",
    label: "Status",
    phone: "hidden",
    cell: ({ status }) => <StateBadge tone={status === "ACTIVE" ? "green" : "gray"}>{status}</StateBadge>,
  },
];
