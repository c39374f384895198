import { Lightbulb, TriangleAlert } from "lucide-react";
import { useMemo } from "react";
import type { AnalyticsAnomaly, BusinessInsight } from "../../engines/analytics/judgement.ts";
import { type AiRequestContext, buildAiDataContext } from "../../engines/assistant/index.ts";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import styles from "./Assistant.module.css";

/** What the analytics say about this shop, and nothing else. */
export function Insights({ asker }: { asker: AiRequestContext }) {
  const { today } = useBusinessDay();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new day is judged anew
  const { insights, anomalies, refusal } = useMemo(() => read(asker), [asker, today]);
  return (
    <section className={styles.sheet}>
      <PageTitle
        section
        title="Deterministic Business Intelligence Insights"
        badge={<StateBadge tone="green">Live Engine Stream</StateBadge>}
        line="Real-time operational signals generated from Phase 13B Analytics Engine"
      />
      {refusal && <EmptyText>{refusal}</EmptyText>}
      {!refusal && insights.length + anomalies.length === 0 && (
        <EmptyText icon={<Lightbulb size={24} />} hint="They appear here as soon as this month's books show something.">
          No insights yet
        </EmptyText>
      )}
      <ul className={styles.insights}>
        {insights.map(({ id, title, description, recommendation, type }) => (
          <li key={id}>
            <b>
              {type !== "POSITIVE" && <TriangleAlert size={16} aria-label="Needs attention" />} {title}
            </b>
            <span>{description}</span>
            <span>{recommendation}</span>
          </li>
        ))}
        {anomalies.map(({ id, metric, reason }) => (
          <li key={id}>
            <b>
              <TriangleAlert size={16} aria-label="Unusual" /> {metric}
            </b>
            <span>{reason}</span>
          </li>
        ))}
      </ul>
    </section>
  );
}

interface Seen {
  insights: readonly BusinessInsight[];
  anomalies: readonly AnalyticsAnomaly[];
  refusal?: string | undefined;
}

function read(asker: AiRequestContext): Seen {
  const nothing = { insights: [], anomalies: [] };
  try {
    const { metrics, accessDeniedReason: refusal } = buildAiDataContext("ANOMALY_QUERY", asker);
    return { ...nothing, ...metrics, refusal };
  } catch (error) {
    // A role that may not see reports.
    if (!String(error).includes("PERMISSION_DENIED")) throw error;
    return { ...nothing, refusal: "You do not have permission to see these figures. Ask the owner." };
  }
}
