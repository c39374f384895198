import type { ReactNode } from "react";
import styles from "./Details.module.css";

/** What is known of a record, in columns; on a phone in two. */
export const Details = ({ items }: { items: readonly (readonly [name: string, value: ReactNode])[] }) => (
  <dl className={styles.details}>
    {items.map(([name, value]) => (
      <div key={name}>
        <dt>{name}</dt>
        <dd>{value}</dd>
      </div>
    ))}
  </dl>
);
