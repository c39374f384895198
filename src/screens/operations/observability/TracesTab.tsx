/*
 * Lists the recorded traces beside a waterfall of the chosen one. tracesOf folds the flat span
 * list into one span per trace, and the console uses the same result for its counts. Choosing a
 * row stores just the trace ID; the waterfall is then asked from the engine by that ID, and each
 * of its spans becomes a bar.
 */
import { useState } from "react";
import { defaultTelemetryOperator, ObservabilityEngine, type TraceSpan } from "../../../engines/operations/index.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Json, Records } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import styles from "./Observability.module.css";

/** A trace shows as its root span, or as its first one where the root is gone. */
export function tracesOf(spans: readonly TraceSpan[]): TraceSpan[] {
  // Keyed by trace ID. A Map keeps the place of a key that is set again, so a root arriving late
  // replaces the child that stood in for it without moving the trace in the list.
  const traces = new Map<string, TraceSpan>();
  for (const span of spans) {
    // The first span of a trace gets in whatever it is; after that just a span without a parent
    // may replace it. For child A, root R, child B of one trace, A is stored, R takes over and B
    // is passed by.
    if (!traces.has(span.traceId) || !span.parentSpanId) traces.set(span.traceId, span);
  }
  return [...traces.values()];
}

/**
 * A child's share is its part of the total time: 45 of 120 ms is 37.5, shown as 38%. The bar is at
 * least 5% wide so that short spans stay visible, though the text keeps the true share: 1 of 120
 * ms reads 1%.
 */
export function TracesTab({ traces }: { traces: readonly TraceSpan[] }) {
  const isNarrow = useNarrow();
  // A narrow screen begins with the list, a wide one with a trace already open. The width counts
  // for this first value alone; a later change of width leaves the choice as it is.
  const [openId, open] = useState<string | undefined>(isNarrow ? undefined : "trc_ord_771");
  // Read during render, so there is no second copy to keep in step with openId. Null brings the
  // hint to select a trace and takes away the way back on narrow screens.
  const waterfall = openId ? ObservabilityEngine.getTraceWaterfall(openId, defaultTelemetryOperator) : null;
  return (
    <Records
      label="Recorded Traces"
      list={traces.map((trace) => (
        <ListRow
          key={trace.traceId}
          name={trace.name}
          details={`${trace.traceId} · ${trace.component}`}
          time={`${trace.durationMs ?? 0} ms`}
          badge={<StateBadge tone={trace.status === "OK" ? "green" : "red"}>{trace.status}</StateBadge>}
          selected={trace.traceId === openId}
          onClick={() => open(trace.traceId)}
        />
      ))}
      onBack={waterfall && isNarrow ? () => open(undefined) : undefined}
      detail={
        waterfall ? (
          <>
            <PageTitle
              section
              title={waterfall.rootSpan.name}
              line={`Trace ID: ${waterfall.rootSpan.traceId} • Correlation: ${waterfall.rootSpan.correlationId}`}
            >
              <p className={styles.total}>
                <b>{waterfall.totalDurationMs} ms</b>
                Total Pipeline Latency
              </p>
            </PageTitle>
            <section aria-label="Span Waterfall Diagram">
              <h3 className={styles.caption}>Span Waterfall Diagram</h3>
              <Bar span={waterfall.rootSpan} />
              {waterfall.children.map((span) => (
                <Bar
                  key={span.spanId}
                  span={span}
                  share={Math.min(100, Math.round(((span.durationMs ?? 0) / waterfall.totalDurationMs) * 100))}
                />
              ))}
            </section>
            <section>
              <h3 className={styles.caption}>Root Span Attributes & Redacted Tags</h3>
              <Json value={waterfall.rootSpan.tags} />
            </section>
          </>
        ) : (
          <EmptyText>Select a trace from the left panel to inspect its waterfall hierarchy</EmptyText>
        )
      }
    />
  );
}

/** Without a share it is the root: the whole width is its time. */
const Bar = ({ span, share }: { span: TraceSpan; share?: number }) => (
  <div className={styles.span} data-child={share === undefined ? undefined : ""}>
    <p>
      <b>{span.name}</b> ({span.component})
      <span>
        {span.durationMs ?? 0} ms{share !== undefined && ` (${share}%)`}
      </span>
    </p>
    <i style={{ width: `${share === undefined ? 100 : Math.max(5, share)}%` }} />
  </div>
);
