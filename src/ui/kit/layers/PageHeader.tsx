import { ArrowLeft } from "lucide-react";
import type { ReactNode } from "react";
import { useLanguage } from "../hooks/useLanguage.ts";
import styles from "./PageHeader.module.css";

interface PageBarProps {
  onBack?(): void;
  /** The view's name; shown in capitals. */
  name: string;
  /** The screen's own tools, at the right. */
  children?: ReactNode;
}

/** The thin bar under the header: the way back, where one is, and the screen's tools. */
export function PageBar({ onBack, name, children }: PageBarProps) {
  const { t } = useLanguage();
  return (
    <div className={styles.bar}>
      {onBack && (
        <button type="button" className={styles.back} aria-label="Go Back" onClick={onBack}>
          <ArrowLeft size={18} aria-hidden />
          {t("common.back")}
        </button>
      )}
      <span className={styles.name}>{name}</span>
      <div className={styles.tools}>{children}</div>
    </div>
  );
}

interface PageTitleProps {
  title: ReactNode;
  /** Beside the title: a badge. */
  badge?: ReactNode;
  /** One secondary line under the title. */
  line?: ReactNode;
  /** Beside the title instead of under it: "Saturday, 26 Dec 2026". */
  aside?: ReactNode;
  /** Buttons at the right. */
  children?: ReactNode;
  /** Heading and buttons never wrap: for the head of a panel. */
  compact?: boolean;
  /** A line under it, where rows follow. */
  ruled?: boolean;
  /** A heading within the page instead of the page's own. */
  section?: boolean;
}

export function PageTitle({ title, badge, line, aside, children, section, compact, ruled }: PageTitleProps) {
  const Heading = section ? "h2" : "h1";
  return (
    <header className={styles.title} data-compact={compact || undefined} data-ruled={ruled || undefined}>
      <div className={styles.words}>
        <div className={styles.heading}>
          <Heading>{title}</Heading>
          {badge}
          {aside && <span className={styles.aside}>{aside}</span>}
        </div>
        {line && <p className={styles.line}>{line}</p>}
      </div>
      {children && <div className={styles.actions}>{children}</div>}
    </header>
  );
}
