/*
 * Draws the side navigation of the specification view: the phase switch, the tools of the chosen
 * phase and the sections under their categories. It keeps no state of its own. The phase, the view
 * and the chosen section come in as props, and a click only calls back to the parent, so a button
 * looks chosen once the parent passes the new value down. The parent also passes the sections
 * already searched, and the count in the list's heading is therefore the number of hits.
 */
import { Lock } from "lucide-react";
import { groupedBy } from "../../shared/lists.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import styles from "./Developer.module.css";
import { allPhases, type DevViewId, phases, type SpecPhase } from "./phases.ts";
import type { SpecSection } from "./texts/section.ts";
import { shortTitle } from "./texts/sections.ts";

interface SidebarProps {
  /** What the search has found. */
  sections: readonly SpecSection[];
  /**
   * Marks an entry only while activeView is "spec". With a tool open, no section is highlighted,
   * even if this id is still set.
   */
  activeSectionId: number | undefined;
  onSelectSection(id: number): void;
  /** Nothing while the whole document is shown. */
  activeView: DevViewId | undefined;
  setActiveView(view: DevViewId): void;
  currentPhase: SpecPhase;
  setCurrentPhase(phase: SpecPhase): void;
}

export function DevSpecSidebar(props: SidebarProps) {
  const { sections, activeView, currentPhase } = props;
  // The tools are pairs of label and view id. The render adds the "decisions" pair after them in
  // each phase and uses the view id as React key, so a phase must not list "decisions" itself or
  // name one view twice.
  const { name, tools, listName } = phases[currentPhase];
  // Spread into an array because the render needs map on the pairs of category and sections. The
  // category is the key of its block.
  const groups = [...groupedBy(sections, ({ category }) => category)];
  return (
    <nav className={styles.side} aria-label="Specification">
      <h2>
        Active Phase Mode <StateBadge>{name}</StateBadge>
      </h2>
      <div className={styles.phases}>
        {allPhases.map((phase) => (
          <button
            key={phase}
            type="button"
            aria-pressed={phase === currentPhase}
            onClick={() => props.setCurrentPhase(phase)}
          >
            {phases[phase].key}
          </button>
        ))}
      </div>
      <h2>Interactive Architectural Tools</h2>
      {[...tools, ["Frozen Decisions Matrix", "decisions"] as const].map(([tool, view]) => (
        <button
          key={view}
          type="button"
          className={styles.entry}
          aria-current={view === activeView ? "page" : undefined}
          onClick={() => props.setActiveView(view)}
        >
          {tool}
        </button>
      ))}
      <h2>
        {listName} ({sections.length})
        <span>
          <Lock size={12} aria-hidden /> LOCKED
        </span>
      </h2>
      {groups.map(([category, own]) => (
        <div key={category}>
          <h3>{category}</h3>
          {own.map(({ id, title, codeSnippet }) => (
            <button
              key={id}
              type="button"
              className={styles.entry}
              aria-current={activeView === "spec" && id === props.activeSectionId ? "page" : undefined}
              onClick={() => props.onSelectSection(id)}
            >
              {id}. {shortTitle(title)} {codeSnippet && <small>code</small>}
            </button>
          ))}
        </div>
      ))}
      <footer>
        <b>Tolvenu OS Arch Hub</b> <StateBadge>v2.0.0-PHASE2</StateBadge>
        <p>Phase 0, Phase 1 & Phase 2 Multi-Tenant SaaS Master Specification Hub.</p>
      </footer>
    </nav>
  );
}
