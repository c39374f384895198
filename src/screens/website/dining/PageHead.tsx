import type { ReactNode } from "react";
import styles from "./Pages.module.css";

/** What every page of the site begins with. */
export const PageHead = ({ label, title, children }: { label?: string; title: string; children: ReactNode }) => (
  <header className={styles.head}>
    {label && <p>{label}</p>}
    <h1>{title}</h1>
    <p>{children}</p>
  </header>
);

export interface SitePageProps {
  onNavigate(route: string): void;
}
