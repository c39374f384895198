/*
 * Shows the stages of a request as a column of buttons beside a card with the details of one
 * stage. A single step number is the whole state: the rows set it directly, the two footer buttons
 * move it by one, and the card is looked up from it. The texts come from the constant list of
 * stages, and no request is made or measured here.
 */
import { Button } from "@mantine/core";
import { ArrowDown, Check, ShieldCheck } from "lucide-react";
import { useState } from "react";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Explainer, Facts } from "./Explainer.tsx";
import styles from "./Explainers.module.css";
import { pipelineStages } from "./pipelineStages.ts";

/**
 * The highest step number. It stops the Next button, leaves out the arrow below the final row and
 * stands in both counters, so it has to change together with the list of stages.
 */
const last = 8;

export function RequestPipelineVisualizer() {
  // The view opens on stage 3, the rate limit, and not on the first one.
  const [step, select] = useState(3);
  // Looks the stage up by its step number and not by its position: step 3 is the entry at index 2.
  // The footer buttons count by one between 1 and 8, so the numbers must run without a gap, or the
  // card would fall back to the first stage while the counter state stood elsewhere. The views put
  // a "0" before the number, which suits single digits only.
  const shown = pipelineStages.find((stage) => stage.step === step) ?? pipelineStages[0]!;
  return (
    <Explainer
      badge="Layered Backend Architecture"
      caption="Zero Direct Database Access"
      title="Request Execution Pipeline Visualizer"
      tools={
        <StateBadge tone="green">
          <ShieldCheck size={12} aria-hidden /> Defense-in-Depth Protection
        </StateBadge>
      }
      line="Every API request passes through 8 defensive security layers before PostgreSQL executes a tenant query."
    >
      <div className={styles.columns}>
        <section>
          <h3>Execution Pipeline Stages (1 to 8)</h3>
          {pipelineStages.map((stage) => (
            <div key={stage.step} className={styles.stage}>
              <button
                type="button"
                className={styles.row}
                aria-pressed={stage.step === step}
                onClick={() => select(stage.step)}
              >
                <b>0{stage.step}</b>
                <span>
                  <b>{stage.layer}</b>
                  <small>{stage.tech}</small>
                </span>
                <StateBadge>Step {stage.step}</StateBadge>
              </button>
              {stage.step < last && <ArrowDown size={12} aria-hidden />}
            </div>
          ))}
        </section>
        <section className={styles.card}>
          <p>
            <StateBadge>
              Pipeline Stage 0{shown.step} / 0{last}
            </StateBadge>{" "}
            <small>{shown.tech}</small>
          </p>
          <h3>{shown.layer}</h3>
          <h4>Operational Purpose</h4>
          <p>{shown.purpose}</p>
          <Facts
            label="Security Checks & Validations Executed"
            items={shown.securityChecks}
            mark={<Check size={16} aria-hidden />}
          />
          <h4>Security Violation & Failure Action</h4>
          <p className={styles.warning}>{shown.failureAction}</p>
          <footer>
            <Button variant="default" disabled={step === 1} onClick={() => select(Math.max(1, step - 1))}>
              ← Previous Stage
            </Button>
            <span>
              Stage {shown.step} of {last}
            </span>
            <Button variant="default" disabled={step === last} onClick={() => select(Math.min(last, step + 1))}>
              Next Stage →
            </Button>
          </footer>
        </section>
      </div>
    </Explainer>
  );
}
