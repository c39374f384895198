/**
 * The platform's telemetry: logs, metrics and traces, what they say about the objectives, and the file that sums them up.
 * It lives in the page's memory and is sent nowhere.
 */
import { Refused } from "../../../shared/refused.ts";
import { exportMetricsPrometheusFormat, generateDiagnosticBundle } from "./bundle.ts";
import { critical, debug, error, exportLogsAsJson, getLogs, info, log, warn } from "./logs.ts";
import { memory, noTelemetry } from "./memory.ts";
import { getMetricAggregation, getMetrics, incrementCounter, recordMetric, recordTiming, setGauge } from "./metrics.ts";
import { evaluateSLOs, getSLOs, registerSLO } from "./objectives.ts";
import { assertTenantAccess, isPrivileged, type TelemetryActor } from "./rights.ts";
import {
  addSpanEvent,
  extractCarrier,
  finishTrace,
  finishTraceIfKept,
  getTraces,
  getTraceWaterfall,
  injectCarrier,
  startTrace,
  withTiming,
} from "./traces.ts";

export type { DiagnosticBundle } from "./bundle.ts";
export type { MetricAggregation } from "./metrics.ts";
export type { SLOEvaluation } from "./objectives.ts";
export { redactTelemetryObject, redactTelemetryString, SENSITIVE_KEY_PATTERNS } from "./redaction.ts";
export { defaultTelemetryOperator, type TelemetryActor } from "./rights.ts";
export type { TraceWaterfall } from "./traces.ts";
export type { MetricPoint, ObservabilityLogEntry, SLODefinition, TraceSpan } from "./types.ts";

/** Empties the telemetry; the objectives stay. */
function clearTelemetry(actor?: TelemetryActor): true {
  // A call without an actor passes. `isPrivileged` also accepts PLATFORM_OPERATOR, who may see
  // everything, so that role is ruled out by name here and a named actor needs SUPER_ADMIN or
  // SECURITY_ADMIN. The refusal comes before anything is touched.
  if (actor && (!isPrivileged(actor) || actor.role === "PLATFORM_OPERATOR")) {
    throw new Refused(
      "PERMISSION_DENIED",
      "Unauthorized: Only SUPER_ADMIN or SECURITY_ADMIN can clear telemetry history",
    );
  }
  // Puts fresh lists and maps into the same state object. `noTelemetry` has no `objectives`
  // member, which is why those survive. Spans still running are forgotten too, so a later
  // `finishTrace` with such an id throws.
  Object.assign(memory.now, noTelemetry());
  return true;
}

/**
 * Tenant rights are checked on reading: `getLogs` and `getMetrics` take the actor who asks, while
 * `log` uses its actor only to fill in the entry. `getMetricAggregation` and `evaluateSLOs` take
 * no actor at all, so a caller that answers to a tenant has to check access first.
 */
export const ObservabilityEngine = {
  log,
  debug,
  info,
  warn,
  error,
  critical,
  getLogs,
  exportLogsAsJson,

  recordMetric,
  incrementCounter,
  setGauge,
  recordTiming,
  getMetrics,
  getMetricAggregation,
  exportMetricsPrometheusFormat,

  startTrace,
  finishTrace,
  finishTraceIfKept,
  withTiming,
  addSpanEvent,
  injectCarrier,
  extractCarrier,
  getTraces,
  getTraceWaterfall,

  registerSLO,
  getSLOs,
  evaluateSLOs,
  generateDiagnosticBundle,

  assertTenantAccess,
  clearTelemetry,
  resetToInitialState: memory.beginAnew,
  keepState: memory.keepState,
};
