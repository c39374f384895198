import type { ReactNode } from "react";
import styles from "./EditorPage.module.css";

interface EditorPageProps {
  /** `PageBar`; the screen draws it itself, because the panel stands beside it. */
  bar?: ReactNode;
  /** The fields above the lines: who, which number, which day. */
  head: ReactNode;
  /** Heads the panel at the right: "Naya Purchase". */
  title: string;
  /** "Draft" */
  state?: ReactNode;
  /** What is agreed: payment, dates, discount, notes. */
  terms: ReactNode;
  sums?: ReactNode;
  /** `TotalsBox` with the next step; it never scrolls away. */
  total: ReactNode;
  /** `EntryGrid`. */
  children: ReactNode;
}

/** A document that is written line by line: its head and lines at the left, terms and total at the right. */
export const EditorPage = ({ bar, head, title, state, terms, sums, total, children }: EditorPageProps) => (
  <div className={styles.page}>
    <div className={styles.screen}>
      <section className={styles.document}>
        {bar}
        <div className={styles.head}>{head}</div>
        <div className={styles.lines}>{children}</div>
        <footer className={styles.keys}>
          <span>
            <kbd>Enter</kbd> agla khana
          </span>
          <span>
            <kbd>↑</kbd> <kbd>↓</kbd> doosri line
          </span>
          <span>
            <kbd>Ctrl</kbd> <kbd>Delete</kbd> line hatayein
          </span>
        </footer>
      </section>
      <aside className={styles.panel}>
        <header className={styles.panelHead}>
          <h1>{title}</h1>
          <span>{state}</span>
        </header>
        <div className={styles.terms}>{terms}</div>
        {sums}
        <div className={styles.total}>{total}</div>
      </aside>
    </div>
  </div>
);

/** How a total came about, sum by sum. */
export const Sums = ({ items }: { items: readonly (readonly [name: ReactNode, amount: ReactNode])[] }) => (
  <dl className={styles.sums}>
    {items.map(([name, amount], at) => (
      <div key={at}>
        <dt>{name}</dt>
        <dd>{amount}</dd>
      </div>
    ))}
  </dl>
);
