/*
 * Lets the reader browse the planned workspace, with a filtered list on the left and the card of
 * one chosen entry on the right. Two independent pieces of state drive it: the filter decides
 * which rows are listed, and the selected name decides which card is shown. Both are applied to
 * the same constant list on each render, so nothing has to be kept in step between them.
 */
import { AppWindow, Check, Package } from "lucide-react";
import { useState } from "react";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { Explainer, Facts } from "./Explainer.tsx";
import styles from "./Explainers.module.css";
import { workspacePackages } from "./workspacePackages.ts";

type Filter = "all" | "apps" | "packages";
/**
 * Translates the plural filter values into the singular types of the records. "all" has no entry
 * here, so it must be handled before this lookup.
 */
const typeOf = { apps: "app", packages: "package" } as const;

export function MonorepoPackageExplorer() {
  const [filter, setFilter] = useState<Filter>("all");
  // Holds the name and not the record. The first entry is read without a check, so the list must
  // never be empty.
  const [selected, select] = useState(workspacePackages[0]!.name);
  const shown = workspacePackages.find(({ name }) => name === selected) ?? workspacePackages[0]!;
  // The test for "all" comes first and also narrows the type, so that typeOf can be indexed.
  // "apps" becomes "app" and passes 4 of the 11 entries, "packages" passes the other 7. The chips
  // carry the 4 and the 7 as fixed text, so a new entry in the list means changing them too.
  const listed = workspacePackages.filter(({ type }) => filter === "all" || type === typeOf[filter]);
  return (
    <Explainer
      badge="Monorepo Architecture"
      caption="pnpm workspaces and Turborepo, as planned"
      title="Tolvenu OS Monorepo Package Explorer"
      line="A plan of an isolated, type-safe workspace in which the web, mobile, admin and API applications share authentication, types, validation, design tokens and database schemas. Each entry names the folder that does its work today."
    >
      <Chips<Filter>
        label="Workspace"
        items={[
          { value: "all", label: `All Workspace (${workspacePackages.length})` },
          { value: "apps", label: "Applications (4)" },
          { value: "packages", label: "Packages (7)" },
        ]}
        value={filter}
        onChange={setFilter}
      />
      <div className={styles.columns}>
        <section className={styles.list}>
          <h4>
            Workspace entry <small>Path</small>
          </h4>
          {listed.map(({ name, type, description, path }) => (
            <button
              key={name}
              type="button"
              className={styles.row}
              aria-pressed={name === shown.name}
              onClick={() => select(name)}
            >
              {type === "app" ? <AppWindow size={18} aria-hidden /> : <Package size={18} aria-hidden />}
              <span>
                <code>{name}</code> <StateBadge>{type}</StateBadge>
                <small>{description}</small>
              </span>
              <small>{path}</small>
            </button>
          ))}
        </section>
        <section className={styles.card}>
          <h3>
            {shown.name} <StateBadge>{shown.path}</StateBadge>
          </h3>
          <p>{shown.description}</p>
          <p>
            <b>Tech Stack:</b> {shown.tech}
          </p>
          <Facts label="Exported Modules / Capabilities" items={shown.exports} mark={<Check size={16} aria-hidden />} />
          {shown.dependencies.length > 0 ? (
            <Facts label="Workspace Package Dependencies" items={shown.dependencies} />
          ) : (
            <>
              <h4>Workspace Package Dependencies</h4>
              <p>Self-contained base package (No internal workspace dependencies).</p>
            </>
          )}
          <pre>pnpm --filter {shown.name} build</pre>
          <small>Target of the build cache</small>
        </section>
      </div>
    </Explainer>
  );
}
