/*
 * Shows the decisions of one phase as cards, with chips that change the phase and chips that
 * narrow the cards to one category. The chosen phase and category are the only state; the decision
 * list, the heading and the category chips are worked out from them on each render. The phase
 * comes first: it picks the decisions, the decisions supply the categories, and the category then
 * filters the cards. Turning to another phase therefore also puts the category back to its neutral
 * choice.
 */
import { Check } from "lucide-react";
import { useState } from "react";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { Chips } from "../../ui/kit/lists/Chips.tsx";
import styles from "./Developer.module.css";
import type { SpecPhase } from "./phases.ts";
import { decisionsOf } from "./texts/decisions.ts";

/**
 * A `heading` is given only where the page title differs from the badge; elsewhere the title falls
 * back to the badge text. `satisfies` checks the keys against `SpecPhase` while keeping the exact
 * set of phases written here.
 */
const heads = {
  phase4a: {
    badge: "Phase 4A Client Onboarding & Business Setup Decisions",
    line: "How a business is set up once, changed later and never doubled.",
  },
  phase2: {
    badge: "Phase 2 Super Admin Decisions",
    heading: "Phase 2 Super Admin SaaS Control Center Decisions",
    line: "How the platform's people look after many shops without seeing more than they must.",
  },
  phase1: {
    badge: "Phase 1 Technical Architecture Decisions",
    line: "What the architecture rests on, and which of it is still a plan.",
  },
  phase0: {
    badge: "Phase 0 Product Decisions",
    heading: "Phase 0 Frozen Product Decisions",
    line: "What the product promises to the people at the counter.",
  },
} satisfies Partial<Record<SpecPhase, { badge: string; heading?: string; line: string }>>;

const choices = [
  ["phase0", "P0"],
  ["phase1", "P1"],
  ["phase2", "P2"],
  ["phase4a", "P4A"],
] as const;
/**
 * Stands among the category chips as a choice of its own, so a decision whose category had this
 * very name could not be filtered apart.
 */
const all = "All";

export function ArchitectureDecisionsView({ currentPhase = "phase4a" }: { currentPhase?: SpecPhase }) {
  // The prop counts only at mounting. After that the chips own the phase, and a changed prop does
  // not move it.
  const [phase, setPhase] = useState<SpecPhase>(currentPhase);
  const [category, setCategory] = useState(all);
  const decisions = decisionsOf(phase);
  // A phase without an entry in `heads` borrows the words of phase0. The cast only satisfies the
  // compiler: `phase2` still finds its own entry at run time.
  const head: { badge: string; heading?: string; line: string } =
    heads[phase in heads ? (phase as "phase0") : "phase0"];
  const shown = decisions.filter((decision) => category === all || decision.category === category);
  return (
    <section className={styles.sheet}>
      <PageTitle
        title={head.heading ?? head.badge}
        badge={
          <>
            <StateBadge>{head.badge}</StateBadge> <StateBadge tone="green">Locked Architectural Contracts</StateBadge>
          </>
        }
        line={head.line}
      />
      <Chips<SpecPhase>
        label="Phase"
        items={choices.map(([value, key]) => ({ value, label: `${key} (${decisionsOf(value).length})` }))}
        value={phase}
        onChange={(next) => {
          setPhase(next);
          // Categories belong to the decisions of one phase. A category kept from the last phase
          // might match nothing in the next one and leave the list empty with no chip marked.
          setCategory(all);
        }}
      />
      <p className={styles.filter}>
        <span>Filter Category:</span>
        <Chips
          label="Filter Category:"
          items={[all, ...new Set(decisions.map((decision) => decision.category))]}
          value={category}
          onChange={setCategory}
        />
      </p>
      <ul className={styles.cards}>
        {shown.map(({ id, title, impact, status, description, reason, alternativesRejected, ...decision }) => (
          <li key={id}>
            <h2>
              <StateBadge>{id}</StateBadge> {title}
            </h2>
            <p>
              <StateBadge>{decision.category}</StateBadge>{" "}
              <StateBadge tone="green">
                <Check size={12} aria-hidden /> {status}
              </StateBadge>{" "}
              <StateBadge tone={impact === "Critical" ? "red" : "yellow"}>{impact} Impact</StateBadge>
            </p>
            <p>{description}</p>
            {reason && (
              <p>
                <b>Decision Rationale:</b> {reason}
              </p>
            )}
            {alternativesRejected && (
              <p>
                <b>Alternatives Rejected:</b> <code>{alternativesRejected}</code>
              </p>
            )}
          </li>
        ))}
      </ul>
    </section>
  );
}
