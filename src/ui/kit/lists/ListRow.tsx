import type { ReactNode } from "react";
import styles from "./ListRow.module.css";

interface ListRowProps {
  name: ReactNode;
  /** The name comes out of the shop's books, and no language rewrites it. */
  isOwnName?: boolean;
  /** Beside the name: a bill number, a note. */
  beside?: ReactNode;
  /** What stands beside finds the record, as a bill's number does: in a narrow row the name is shortened instead. */
  findsByBeside?: boolean;
  /** Under the name; shortened when the row is narrow. */
  details?: ReactNode;
  /** The details are a sentence that is read to its end: they take as many lines as they need. */
  wrapsDetails?: boolean;
  /** Behind the details, never shortened: the time. */
  time?: ReactNode;
  icon?: ReactNode;
  badge?: ReactNode;
  amount?: ReactNode;
  amountTone?: "due" | "paid" | undefined;
  /** `RowTool`s, last in the row. */
  tools?: ReactNode;
  selected?: boolean;
  /** The row on which the keyboard begins, as the first one of a dialog that asks for a choice. */
  autoFocus?: boolean;
  onClick?(): void;
}

/** One record in a list. With `onClick` the whole row answers, and its tools still do their own. */
export function ListRow(props: ListRowProps) {
  const name = (
    <>
      <b translate={props.isOwnName ? "no" : undefined}>{props.name}</b>
      {props.beside && <span className={styles.beside}> {props.beside}</span>}
    </>
  );
  const keepsBeside = props.findsByBeside || undefined;
  return (
    <div className={styles.frame} data-selected={props.selected || undefined}>
      <div className={styles.row}>
        {props.icon && <span className={styles.icon}>{props.icon}</span>}
        <div className={styles.words}>
          {props.onClick ? (
            <button
              type="button"
              className={styles.open}
              data-keeps-beside={keepsBeside}
              data-autofocus={props.autoFocus || undefined}
              onClick={props.onClick}
              aria-current={props.selected}
            >
              {name}
            </button>
          ) : (
            <div className={styles.name} data-keeps-beside={keepsBeside}>
              {name}
            </div>
          )}
          {(props.details || props.time) && (
            <div className={styles.second} data-wraps={props.wrapsDetails || undefined}>
              {props.details && <span className={styles.details}>{props.details}</span>}
              {props.time && (
                <span className={styles.time}>
                  {props.details && "\u00a0· "}
                  {props.time}
                </span>
              )}
            </div>
          )}
        </div>
        {props.badge && <span className={styles.badge}>{props.badge}</span>}
        {props.amount !== undefined && (
          <span className={styles.amount} data-tone={props.amountTone}>
            {props.amount}
          </span>
        )}
        {props.tools && <span className={styles.tools}>{props.tools}</span>}
      </div>
    </div>
  );
}

interface RowToolProps {
  /** A plain word: "Edit", "Trash". */
  label: ReactNode;
  /** Says the whole: "Edit Bill". */
  hint: string;
  /** The record's own name, where the hint is the same in every row: who hears the page must know which one. */
  of?: string;
  onClick(): void;
}

/** Stands at the end of a row. */
export function RowTool({ label, hint, of, onClick }: RowToolProps) {
  return (
    <button
      type="button"
      className={styles.tool}
      title={hint}
      aria-label={of ? `${label} ${of}` : hint}
      onClick={onClick}
    >
      {label}
    </button>
  );
}
