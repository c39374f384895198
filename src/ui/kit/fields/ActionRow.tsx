import { Button } from "@mantine/core";
import type { ReactNode } from "react";
import styles from "./ActionRow.module.css";

export interface RowAction {
  label: string;
  icon?: ReactNode;
  /** The key that does the same from anywhere: "F2". */
  shortcut?: string;
  onClick(): void;
}

/** What is done here most, one tap each. The first is the next step: red and double as wide. */
export function ActionRow({ actions }: { actions: readonly RowAction[] }) {
  return (
    <nav className={styles.frame} aria-label="Quick actions">
      <div className={styles.row}>
        {actions.map((action, at) => (
          <Button
            key={action.label}
            size="lg"
            variant={at === 0 ? "filled" : "default"}
            className={at === 0 ? styles.main : styles.other}
            leftSection={action.icon}
            onClick={action.onClick}
            aria-keyshortcuts={action.shortcut}
          >
            {action.label}
            {action.shortcut && (
              <kbd className={styles.shortcut} aria-hidden>
                {action.shortcut}
              </kbd>
            )}
          </Button>
        ))}
      </div>
    </nav>
  );
}
