import { ActionIcon } from "@mantine/core";
import { Undo2 } from "lucide-react";
import { Fragment, type ReactNode } from "react";
import { formatInr } from "../../shared/money.ts";
import { type Column, DataTable } from "./DataTable.tsx";
import { EmptyText } from "./EmptyText.tsx";
import styles from "./LedgerTable.module.css";
import { type BadgeTone, StateBadge } from "./StateBadge.tsx";

export interface LedgerLine {
  id: string;
  entryDate: string;
  referenceId: string;
  entryType: string;
  description: string;
  debit: number;
  credit: number;
  runningBalance: number;
}

interface LedgerTableProps<T extends LedgerLine> {
  entries: readonly T[];
  /** The words of its Part for the last three columns. */
  labels?: { debit?: string; credit?: string; balance?: string };
  /** Which side lowers what is owed; it stands in green. */
  paidBy?: "debit" | "credit";
  balanceText?(balance: number): ReactNode;
  /** A key "Reverse Entry" on every entry that may be taken back. */
  onReverse?(entry: T): void;
  empty: string;
}

const tones: Record<string, BadgeTone> = { OPENING_BALANCE: "blue", REVERSAL: "yellow" };
const amount = (value: number): string => (value > 0 ? formatInr(value, "upToThree") : "-");

/** A party's khata: what was given, what came in, and what was open after each. */
export function LedgerTable<T extends LedgerLine>(props: LedgerTableProps<T>) {
  const { entries, labels = {}, paidBy = "credit", onReverse, empty } = props;
  const balanceText = props.balanceText ?? ((balance: number) => formatInr(balance, "upToThree"));
  const side = (key: "debit" | "credit", label: string): Column<T> => ({
    key,
    label,
    number: true,
    phone: "hidden",
    cell: (entry) => (
      <span className={key === paidBy && entry[key] > 0 ? styles.paid : undefined}>{amount(entry[key])}</span>
    ),
  });
  const columns: Column<T>[] = [
    { key: "date", label: "Date", tight: true, phone: "time", cell: ({ entryDate }) => entryDate.slice(0, 10) },
    {
      key: "ref",
      label: "Ref ID",
      phone: "name",
      cell: ({ referenceId }) => <b className={styles.ref}>{referenceId}</b>,
    },
    {
      key: "type",
      label: "Type",
      phone: "hidden",
      cell: ({ entryType }) =>
        tones[entryType] ? (
          <span className={styles.type}>
            <StateBadge tone={tones[entryType]}>
              <Code text={entryType} />
            </StateBadge>
          </span>
        ) : (
          <Code text={entryType} />
        ),
    },
    {
      key: "text",
      label: "Description",
      cell: ({ description }) => (
        <span className={styles.text} title={description}>
          {description}
        </span>
      ),
    },
    side("debit", labels.debit ?? "Debit (₹)"),
    side("credit", labels.credit ?? "Credit (₹)"),
    {
      key: "balance",
      label: labels.balance ?? "Running Bal",
      number: true,
      phone: "amount",
      cell: ({ runningBalance }) => <b>{balanceText(runningBalance)}</b>,
    },
  ];
  if (onReverse) {
    columns.push({
      key: "tools",
      label: "Action",
      phone: "tools",
      cell: (entry) =>
        entry.entryType !== "REVERSAL" && (
          <ActionIcon
            title="Reverse Entry"
            aria-label={`Reverse Entry ${entry.referenceId}`}
            onClick={() => onReverse(entry)}
          >
            <Undo2 size={18} aria-hidden />
          </ActionIcon>
        ),
    });
  }
  return (
    <DataTable
      label="Ledger"
      columns={columns}
      rows={entries}
      keyOf={({ id }) => id}
      empty={<EmptyText>{empty}</EmptyText>}
    />
  );
}

/** "OPENING_BALANCE" may break behind its underscore. */
const Code = ({ text }: { text: string }) =>
  text.split("_").map((word, at) => (
    <Fragment key={at}>
      {at > 0 && (
        <>
          _<wbr />
        </>
      )}
      {word}
    </Fragment>
  ));
