import { Button } from "@mantine/core";
import { ShieldCheck } from "lucide-react";
import type { ReactNode } from "react";
import { StateBadge } from "../kit/figures/StateBadge.tsx";
import { PageTitle } from "../kit/layers/PageHeader.tsx";
import styles from "./ModulePlaceholderScreen.module.css";

interface ModulePlaceholderScreenProps {
  title: string;
  description: string;
  /** Drawn small in the header and large in the empty state. */
  icon: ReactNode;
  onQuickActionClick(): void;
  actionText?: string;
}

const promises = [
  [
    "01. Tenant Isolation",
    "Server-Side Authorization",
    "All data operations pass through server-side tenant checks verifying business membership.",
  ],
  [
    "02. Real Empty States",
    "Zero Simulated Metrics",
    "No fake transaction figures or mock numbers are rendered on empty accounts.",
  ],
  [
    "03. Audit Logging",
    "Immutable Audit Trail",
    "Every operational action is recorded with correlation ID, actor email, and timestamp.",
  ],
] as const;

/** The screen of a view whose module is still to come. */
export function ModulePlaceholderScreen(props: ModulePlaceholderScreenProps) {
  const { title, description, icon, onQuickActionClick, actionText = "Get Started" } = props;
  return (
    <div className={styles.screen}>
      <div className={styles.head}>
        <span className={styles.tile}>{icon}</span>
        <PageTitle
          title={title}
          badge={<StateBadge tone="yellow">COMING SOON FOR PHASE 5</StateBadge>}
          line={description}
        >
          <StateBadge tone="green">
            <ShieldCheck size={14} aria-hidden /> Phase 4B Architecture Verified
          </StateBadge>
        </PageTitle>
      </div>
      <section className={styles.empty}>
        <span className={styles.large} aria-hidden>
          {icon}
        </span>
        <h2>No {title} Records Found</h2>
        <p>
          Your {title.toLowerCase()} repository is ready. Once transactions begin in Phase 5, all real operational data
          will populate here cleanly.
        </p>
        <div className={styles.actions}>
          <Button onClick={onQuickActionClick}>{actionText}</Button>
          <Button component="a" href="#spec-docs" variant="subtle" color="accent">
            Read Phase Spec
          </Button>
        </div>
      </section>
      <div className={styles.cards}>
        {promises.map(([label, heading, text]) => (
          <section key={label} className={styles.card}>
            <p className={styles.label}>{label}</p>
            <h3>{heading}</h3>
            <p>{text}</p>
          </section>
        ))}
      </div>
    </div>
  );
}
