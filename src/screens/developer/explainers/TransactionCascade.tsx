/*
 * Shows what one sale sets off, as a strip of eight buttons with the details of the chosen step
 * below. The chosen step number is the only state, and both the pressed button and the detail
 * panel follow from it. The steps are constant data that name their icons as strings, which are
 * turned into components here. It illustrates the cascade and posts nothing.
 */
import {
  Check,
  CreditCard,
  Database,
  FileText,
  type LucideIcon,
  Package,
  PieChart,
  ShoppingCart,
  TrendingUp,
  Users,
  Wallet,
} from "lucide-react";
import { useState } from "react";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { cascadeSteps } from "./cascadeSteps.ts";
import { Explainer, Facts } from "./Explainer.tsx";
import styles from "./Explainers.module.css";

/**
 * The keys must match the icon strings of the steps letter for letter, as "PieChart" does for step
 * 8. The value type admits undefined because a plain string may miss, which makes the compiler
 * demand a fallback at each lookup. A new icon needs its import and an entry here.
 */
const icons: Readonly<Record<string, LucideIcon | undefined>> = {
  ShoppingCart,
  FileText,
  Package,
  Users,
  CreditCard,
  Wallet,
  TrendingUp,
  PieChart,
};

export function TransactionCascadeView() {
  const [step, select] = useState(1);
  // Found by step number, with the first step as a fallback that also satisfies the type. The
  // heading says "of 8" as fixed text, as do the badge and the introducing line, so another step
  // means changing those words too.
  const shown = cascadeSteps.find((one) => one.step === step) ?? cascadeSteps[0]!;
  // The variable begins with a capital because JSX takes a lower-case tag for an HTML element. A
  // name without an entry draws the database icon.
  const Icon = icons[shown.icon] ?? Database;
  return (
    <Explainer
      badge="Core Architectural Rule #1"
      caption="ACID Transaction Atomicity"
      title="Single Transaction Automated Cascade Engine"
      tools={<StateBadge>1 POS Action = 8 Automated Ledger Updates</StateBadge>}
      line="When a cashier finalises a sale or invoice, all eight downstream systems are updated inside one atomic database transaction. If a step fails, everything is rolled back and no record stays behind alone."
    >
      <h3>
        Automated Execution Pipeline (Click Step to Inspect) <small>Atomic Commit Window &lt; 25ms</small>
      </h3>
      <div className={styles.strip}>
        <div className={styles.steps}>
          {cascadeSteps.map((one) => {
            // The same lookup as for the panel, once for each button, so a step has the same icon
            // in the strip and in its details.
            const StepIcon = icons[one.icon] ?? Database;
            return (
              <button key={one.step} type="button" aria-pressed={one.step === step} onClick={() => select(one.step)}>
                <small>
                  STEP 0{one.step} {one.step === step && <Check size={12} aria-hidden />}
                </small>
                <StepIcon size={20} aria-hidden />
                {one.entity}
              </button>
            );
          })}
        </div>
      </div>
      <div className={styles.detail}>
        <section>
          <small>
            <Icon size={16} aria-hidden /> Cascade Sequence Step {shown.step} of 8
          </small>
          <h3>
            {shown.entity}: {shown.action}
          </h3>
          <p>{shown.description}</p>
          <Facts label="Affected Database Table Fields:" items={shown.affectedFields} />
        </section>
        <section>
          <small>Architectural Guarantee</small>
          <h3>Zero Reconcilation Drift</h3>
          <p>
            Batches at night find differences and have to explain them. Here a stock reduction, its customer ledger
            entry and its revenue are committed together, so there is nothing to reconcile.
          </p>
          <small>Database Engine: PostgreSQL / SQLite WAL Mode</small>
        </section>
      </div>
    </Explainer>
  );
}
