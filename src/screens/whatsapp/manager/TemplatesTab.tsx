/*
 * Shows the manager's templates for reading only, each with its category, status and text, or a
 * hint when there are none.
 */
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import styles from "./Manager.module.css";
import type { Manager } from "./types.ts";

/**
 * Any status but APPROVED gets the yellow badge. Header and footer are optional and take no room
 * when empty, while the body is shown as stored, with its placeholders unfilled.
 */
export const TemplatesTab = ({ manager: { templates } }: { manager: Manager }) =>
  templates.length === 0 ? (
    <EmptyText hint="Bina template ke message seedhe text mein likha jaata hai.">Koi template nahi hai</EmptyText>
  ) : (
    <ul className={styles.templates}>
      {templates.map(({ templateId, name, category, status, body, headerText, footerText }) => (
        <li key={templateId}>
          <header>
            <b>{name}</b>
            <StateBadge>{category}</StateBadge>
            <StateBadge tone={status === "APPROVED" ? "green" : "yellow"}>{status}</StateBadge>
          </header>
          {headerText && <b>{headerText}</b>}
          <p>{body}</p>
          {footerText && <small>{footerText}</small>}
        </li>
      ))}
    </ul>
  );
