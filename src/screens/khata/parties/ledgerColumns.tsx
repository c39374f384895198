/** A khata as a table: what was given and got, and what stood open after each line. */
import { formatInr } from "../../../shared/money.ts";
import type { Column } from "../../../ui/kit/DataTable.tsx";
import { type BadgeTone, StateBadge } from "../../../ui/kit/StateBadge.tsx";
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

const orDash = (amount: number) => (amount > 0 ? formatInr(amount) : "-");

/** The money columns that every khata ends with, under the names that its screen gives them. */
export const moneyColumns = <E extends Entry>(
  [debit, credit, balance]: readonly [debit: string, credit: string, balance: string],
  /** On which side money came in or was let off. */
  paidSide: "debit" | "credit",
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
          {orDash(entry[side])}
        </span>
      ),
    }),
  ),
  {
    key: "balance",
    label: balance,
    number: true,
    phone: "amount",
    cell: (entry) => <b>{balanceText(entry)}</b>,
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
