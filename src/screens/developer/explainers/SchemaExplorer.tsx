/*
 * Presents the proposed database schema as a row of model cards above the full schema text, with
 * two buttons that copy that text. The text is not kept here but taken from the snippet of a
 * section in the phase 1 documents, while the cards are a constant list of their own. Choosing a
 * card and copying are independent of each other.
 */
import { Button } from "@mantine/core";
import { Check, Copy } from "lucide-react";
import { useState } from "react";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useCopied } from "../../../ui/kit/hooks/useCopied.ts";
import { usePhaseTexts } from "../usePhaseTexts.ts";
import { Explainer } from "./Explainer.tsx";
import styles from "./Explainers.module.css";

/**
 * Each entry holds the model's name, its category, its number of fields and a description, in the
 * order in which the render unpacks them. The name is both React key and selection value, so it
 * must be unique. The field counts are written by hand and not read from the schema text, so both
 * have to be changed together.
 */
const schemaModelCards = [
  ["User", "Identity", 10, "Global identity entity holding email, password hash, and auth status."],
  ["Business", "Tenant", 9, "Sovereign business tenant holding legal name, currency, timezone, and tenant status."],
  ["BusinessMember", "Tenant", 7, "Junction mapping User <-> Business with designated Role and status."],
  ["Role", "RBAC", 7, "Tenant-scoped or System default role definitions."],
  ["Permission", "RBAC", 5, "Granular system action permissions (e.g. pos:create_sale)."],
  ["RolePermission", "RBAC", 2, "Junction mapping Role <-> Permission."],
  ["AuditLog", "Audit", 10, "Immutable audit trail capturing tenant, user, IP, and payload diffs."],
  ["Session", "Auth", 7, "Active user auth sessions and refresh token hashes."],
] as const;

export function DatabaseSchemaExplorer() {
  // Asks for phase 1 by name, whatever phase the reader has chosen in the sidebar, since the
  // schema belongs to that phase.
  const { sections } = usePhaseTexts("phase1");
  // The section is found by its slug, so renaming the slug in the texts cuts the link. The
  // fallback covers a missing section as well as one without a snippet, and keeps the value a
  // string for both the display and the copying.
  const schema = sections.find(({ slug }) => slug === "initial-database-schema")?.codeSnippet ?? "";
  // Only marks the pressed card. The text shown and copied is the whole schema for each choice.
  const [selected, select] = useState<string>("User");
  const { copied, copy } = useCopied();
  // Both copy buttons share one hook, so they change icon and label together, whichever of them
  // was pressed.
  const isCopied = copied !== undefined;
  const icon = isCopied ? <Check size={18} aria-hidden /> : <Copy size={18} aria-hidden />;
  const copySchemaSnippet = () => void copy(schema);
  return (
    <Explainer
      badge="Phase 1 Database Foundation"
      caption="Prisma 5.10+ and PostgreSQL 16, as planned"
      title="Initial Production Schema Explorer"
      tools={
        <Button variant="subtle" color="accent" leftSection={icon} onClick={copySchemaSnippet}>
          {isCopied ? "Schema Copied!" : "Copy Schema Code"}
        </Button>
      }
      line="A complete, production-ready multi-tenant proposal for identity, tenant memberships, role-based access, audit logs and sessions. The tables that stand today are in src/db/schema.ts."
    >
      <div className={styles.models}>
        {schemaModelCards.map(([name, category, fieldsCount, desc]) => (
          <button key={name} type="button" aria-pressed={name === selected} onClick={() => select(name)}>
            <b>{name}</b> <StateBadge>{category}</StateBadge>
            <span>{desc}</span>
            <small>
              {fieldsCount} Fields <code>cuid() PK</code>
            </small>
          </button>
        ))}
      </div>
      <h3>
        <code>packages/database/prisma/schema.prisma</code>
        <Button variant="subtle" color="accent" leftSection={icon} onClick={copySchemaSnippet}>
          {isCopied ? "Copied!" : "Copy Code"}
        </Button>
      </h3>
      <pre className={styles.schema}>{schema}</pre>
    </Explainer>
  );
}
