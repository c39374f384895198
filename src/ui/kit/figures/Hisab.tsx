import type { ReactNode } from "react";
import { formatInr, sumOf } from "../../../shared/money.ts";
import styles from "./Hisab.module.css";

export interface HisabLine {
  name: ReactNode;
  /** What it was, in a second line. */
  note?: ReactNode;
  /** One for each column; below zero what went out. A column that has no such figure gets none. */
  amounts: readonly (number | undefined)[];
  onOpen?(): void;
}

interface HisabProps {
  title?: string;
  /** Above the columns, where there are several. */
  heads?: readonly string[];
  lines: readonly HisabLine[];
  /** Names the sum of each column; a single line needs none. */
  total?: ReactNode;
  /** The columns after the first only compare. */
  compares?: boolean;
  /** Stands in place of the lines when there are none. */
  empty?: string;
}

/** A few lines that add up, as in a notebook: what was there, what came, what went, a line, the sum. Without lines of nothing. */
export function Hisab({ title, heads, lines, total, compares, empty }: HisabProps) {
  const shown = lines.filter(({ amounts, note }) => note || amounts.some(Boolean));
  const columns = lines[0]?.amounts.map((_, at) => at) ?? [0];
  const hasNothing = shown.length === 0 && !!empty;
  const isMixed = shown.some(({ amounts }) => amounts.some((amount = 0) => amount < 0));
  return (
    <div className={styles.frame}>
      <table className={styles.hisab} data-compares={compares || undefined}>
        {title && (
          <thead>
            <tr>
              <th scope="col">
                <h2>{title}</h2>
              </th>
              {columns.map((at) => (
                <th key={at} scope="col">
                  {heads?.[at]}
                </th>
              ))}
            </tr>
          </thead>
        )}
        <tbody>
          {hasNothing && (
            <tr>
              <td colSpan={columns.length + 1}>{empty}</td>
            </tr>
          )}
          {shown.map(({ name, note, amounts, onOpen }, line) => (
            <tr key={line} data-open={onOpen && ""}>
              <th scope="row">
                {onOpen ? (
                  <button type="button" onClick={onOpen}>
                    {name}
                  </button>
                ) : (
                  name
                )}
                {note && <small>{note}</small>}
              </th>
              {columns.map((at) => (
                <td key={at}>{signed(amounts[at], isMixed && line > 0)}</td>
              ))}
            </tr>
          ))}
        </tbody>
        {total && !hasNothing && (
          <tfoot>
            <tr>
              <th scope="row">{total}</th>
              {columns.map((at) => (
                <td key={at}>{formatInr(sumOf(shown, ({ amounts }) => amounts[at] ?? 0))}</td>
              ))}
            </tr>
          </tfoot>
        )}
      </table>
    </div>
  );
}

const signed = (amount: number | undefined, isAdded: boolean): string =>
  amount ? `${amount > 0 && isAdded ? "+" : ""}${formatInr(amount)}` : "–";
