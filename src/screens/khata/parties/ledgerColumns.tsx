/** A khata as a table: what was given and got, and what stood open after each line. */
import { formatInr } from "../../../shared/money.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import type { Column } from "../../../ui/kit/lists/DataTable.tsx";
import type { PartyLedgerEntry } from "../../../utils/parties/types.ts";
import styles from "./Khata.module.css";

type Entry = PartyLedgerEntry & { entryType: string };

const tones: Readonly<Record<string, BadgeTone>> = { OPENING_BALANCE: "blue", REVERSAL: "yellow" };

/** Long codes break at their underscores, so that a khata fits its panel. */
export const breakable = (code: string): string => code.replaceAll("_", "_\u200B");

/** The kind of an entry; openings and reversals stand out. */
export const EntryType = ({ entry: { entryType } }: { entry: Entry }) => {
  const words = breakable(entryType);
  return tones[entryType] ? <StateBadge tone={tones[entryType]}>{words}</StateBadge> : words;
};

interface LineMoneyProps {
  entry: Pick<Entry, "debit" | "credit">;
  /** On which side money came in or was let off. */
  paidSide: "debit" | "credit";
  /** What stands open after the line. */
  balance: string;
}

/** The last column of a khata. A phone has no other one for money, so there the line's own amount comes first. */
function LineMoney({ entry, paidSide, balance }: LineMoneyProps) {
  const isNarrow = useNarrow();
  if (!isNarrow) return <b>{balance}</b>;
  const isPaid = entry[paidSide] > 0;
  return (
    <span className={styles.balance}>
      <b className={styles.toned} data-tone={isPaid ? "paid" : undefined}>
        {isPaid && "− "}
        {formatInr(Math.abs(entry.debit - entry.credit))}
      </b>
      <small>Baaki {balance}</small>
    </span>
  );
}

/** The money columns that every khata ends with, under the names that its screen gives them; `none` stands for no money. */
export const moneyColumns = <E extends Entry>(
  [debit, credit, balance]: readonly [debit: string, credit: string, balance: string],
  paidSide: LineMoneyProps["paidSide"],
  none = "-",
  balanceText: (entry: E) => string = ({ runningBalance }) => formatInr(runningBalance),
): Column<E>[] => [
  ...(
    [
      ["debit", debit],
      ["credit", credit],
    ] as const
  ).map(
    ([side, label]): Column<E> => ({
      key: side,
      label,
      number: true,
      phone: "hidden",
      cell: (entry) => (
        <span className={styles.toned} data-tone={side === paidSide && entry[side] > 0 ? "paid" : undefined}>
          {entry[side] > 0 ? formatInr(entry[side]) : none}
        </span>
      ),
    }),
  ),
  {
    key: "balance",
    label: balance,
    number: true,
    phone: "amount",
    cell: (entry) => <LineMoney entry={entry} paidSide={paidSide} balance={balanceText(entry)} />,
  },
];

export const descriptionColumn = <E extends Entry>(): Column<E> => ({
  key: "description",
  label: "Description",
  cell: ({ description }) => (
    <span className={styles.cut} title={description}>
      {description}
    </span>
  ),
});
