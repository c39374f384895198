import type { ReactNode } from "react";
import { PageTitle } from "../layers/PageHeader.tsx";
import styles from "./PostingTrace.module.css";

/** What a posting wrote into the books, record by record, for whoever has to find it there. */
export const PostingTrace = ({
  title,
  items,
}: {
  title: string;
  items: readonly (readonly [name: string, record: ReactNode])[];
}) => (
  <section className={styles.trace}>
    <PageTitle section title={title} />
    <dl>
      {items.map(([name, record]) => (
        <div key={name}>
          <dt>{name}</dt> <dd>{record}</dd>
        </div>
      ))}
    </dl>
  </section>
);
