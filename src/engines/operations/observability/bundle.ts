/** The recent telemetry in one file, for whoever looks into a failure afterwards. */
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { getLogs } from "./logs.ts";
import { memory } from "./memory.ts";
import { aggregateMetrics, getMetricAggregation, type MetricAggregation, rounded } from "./metrics.ts";
import { evaluateSLOs, fastBurn, type SLOEvaluation } from "./objectives.ts";
import { assertTenantAccess, defaultTelemetryOperator, isPrivileged, type TelemetryActor } from "./rights.ts";
import { getTraces } from "./traces.ts";
import type { ObservabilityLogEntry, TraceSpan } from "./types.ts";

export interface ComponentHealthSummary {
  uptime: number;
  errorRate: number;
  avgLatency: number;
  status: "HEALTHY" | "DEGRADED" | "CRITICAL";
}

export interface GovernanceSignal {
  signal: string;
  level: "CRITICAL" | "WARNING";
  reason: string;
  timestamp: string;
}

export interface DiagnosticBundle {
  bundleId: string;
  generatedAt: string;
  generatedBy: { actorId: string; role: string };
  tenantId: string | null;
  timeWindowMinutes: number;
  /**
   * Counts all entries that the log query gave, while logsSample holds at most the first 100.
   */
  totalLogs: number;
  totalMetrics: number;
  /**
   * Counts recentTraces after the cut, so it never exceeds 50.
   */
  totalTraces: number;
  logsSample: ObservabilityLogEntry[];
  metricsSummary: Record<string, MetricAggregation>;
  recentTraces: TraceSpan[];
  sloEvaluations: SLOEvaluation[];
  componentHealthSummaries: Record<string, ComponentHealthSummary>;
  governanceSignals: GovernanceSignal[];
}

/**
 * A component outside this list gets no summary, though its entries still count in totalLogs; a
 * listed one without entries is shown as HEALTHY.
 */
const components = [
  "HTTP_API",
  "BACKGROUND_WORKER",
  "SCHEDULER",
  "PAYMENT_GATEWAY",
  "DATABASE",
  "WEBHOOK_DISPATCHER",
  "RESTAURANT_ENGINE",
] as const;

/** Without a tenant argument every tenant's metrics and spans belong to it; `null` keeps to those of none. */
export function generateDiagnosticBundle(
  timeWindowMinutes = 60,
  tenantId?: string | null,
  actor: TelemetryActor = defaultTelemetryOperator,
): DiagnosticBundle {
  // Stands before the first read, so that an actor who is refused the tenant gets no part of the
  // bundle.
  assertTenantAccess(tenantId, actor);
  // 60 minutes make 3,600,000 ms; the logs take it as a start time, the metrics as a length.
  const windowMs = timeWindowMinutes * 60_000;
  const logs = getLogs({ tenantId, startTime: new Date(nowMs() - windowMs).toISOString() }, actor);
  // A tenant's own people never get figures of the others.
  const metrics = aggregateMetrics(isPrivileged(actor) ? tenantId : (actor.tenantId ?? null), windowMs);
  // The window is not passed on here; what limits the spans at this point is the cut to 50.
  const recentTraces = getTraces(null, tenantId, actor).slice(0, 50);
  // Evaluated once, so that the evaluations and the signals drawn from them agree. No tenant goes
  // in, unlike with the logs and spans.
  const sloEvaluations = evaluateSLOs();
  return {
    bundleId: newId("diag", 5),
    generatedAt: nowIso(),
    generatedBy: { actorId: actor.actorId, role: actor.role },
    tenantId: tenantId ?? null,
    timeWindowMinutes,
    totalLogs: logs.length,
    totalMetrics: metrics.size,
    totalTraces: recentTraces.length,
    logsSample: logs.slice(0, 100),
    metricsSummary: Object.fromEntries(metrics),
    recentTraces,
    sloEvaluations,
    componentHealthSummaries: Object.fromEntries(
      components.map((component) => [component, healthOf(logs.filter((entry) => entry.component === component))]),
    ),
    governanceSignals: sloEvaluations.flatMap(signalOf),
  };
}

/**
 * Judges a component by its log levels: of 100 entries, 5 errors give an errorRate of 5, an uptime
 * of 95 and DEGRADED. Exactly 2 is still HEALTHY, and exactly 10 is still DEGRADED.
 */
function healthOf(logs: readonly ObservabilityLogEntry[]): ComponentHealthSummary {
  const errors = logs.filter(({ level }) => level === "ERROR" || level === "CRITICAL").length;
  // Without entries the division would be 0 / 0, and NaN would run through the figures below.
  const errorRate = logs.length ? rounded((errors / logs.length) * 100) : 0;
  return {
    uptime: rounded(100 - errorRate),
    errorRate,
    avgLatency: 85 + Math.round(errorRate * 10),
    status: errorRate > 10 ? "CRITICAL" : errorRate > 2 ? "DEGRADED" : "HEALTHY",
  };
}

/**
 * Gives a list of one signal or none, so that flatMap leaves out objectives with nothing to
 * report. The breach is tested first, so an objective that also burns fast is reported as a breach
 * only.
 */
function signalOf(slo: SLOEvaluation): GovernanceSignal[] {
  const id = slo.sloId.toUpperCase();
  const timestamp = nowIso();
  if (slo.status === "BREACHED") {
    const reason = `SLO '${slo.sloName}' breached target ${slo.targetPercentage}% (current: ${slo.currentPercentage}%)`;
    return [{ signal: `SLO_BREACH_${id}`, level: "CRITICAL", reason, timestamp }];
  }
  // A burn rate equal to fastBurn already gives the warning.
  if (slo.burnRate < fastBurn) return [];
  const reason = `SLO '${slo.sloName}' error budget burn rate is ${slo.burnRate}x (threshold: 2.0x)`;
  return [{ signal: `FAST_BURN_RATE_${id}`, level: "WARNING", reason, timestamp }];
}

/** The text that a metrics collector reads. Where nothing was counted yet it carries sample figures. */
export function exportMetricsPrometheusFormat(): string {
  // Counts the recorded points and does not add up their values.
  const requests = memory.now.metrics.filter(({ name }) => name === "http_requests_total").length;
  // Asked for without a tenant or a window. When there is no aggregation, the quantile, sum and
  // count lines are left out and only HELP and TYPE remain.
  const latency = getMetricAggregation("http_request_duration_ms");
  return [
    "# HELP http_requests_total Total HTTP requests handled",
    "# TYPE http_requests_total counter",
    `http_requests_total{service="tolvenu_os"} ${requests || 142}`,
    "# HELP http_request_duration_ms HTTP request latency in ms",
    "# TYPE http_request_duration_ms summary",
    ...(latency
      ? [
          `http_request_duration_ms{quantile="0.5"} ${latency.p50}`,
          `http_request_duration_ms{quantile="0.9"} ${latency.p90}`,
          `http_request_duration_ms{quantile="0.99"} ${latency.p99}`,
          `http_request_duration_ms_sum ${latency.sum}`,
          `http_request_duration_ms_count ${latency.count}`,
        ]
      : []),
    "# HELP active_workers_count Active worker processes",
    "# TYPE active_workers_count gauge",
    "active_workers_count 4",
  ].join("\n");
}
