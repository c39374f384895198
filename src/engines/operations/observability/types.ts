import type { Labels } from "./redaction.ts";
import type { TelemetryActor } from "./rights.ts";

export type LogLevel = "DEBUG" | "INFO" | "WARN" | "ERROR" | "CRITICAL";

export interface ObservabilityLogEntry {
  id: string;
  timestamp: string;
  level: LogLevel;
  /** Dotted: "auth.session.created". */
  eventName: string;
  component: string;
  source: string;
  correlationId: string;
  requestId?: string;
  traceId?: string;
  spanId?: string;
  tenantId: string | null;
  scope: string;
  actor?: TelemetryActor;
  durationMs?: number;
  result: string;
  errorCategory?: string;
  errorMessage?: string;
  stackTraceScrubbed?: string;
  metadata: Labels;
}

export type MetricType = "COUNTER" | "GAUGE" | "HISTOGRAM";

export interface MetricPoint {
  id: string;
  name: string;
  type: MetricType;
  /** A counter's point holds the step and not the running total. */
  value: number;
  unit: string;
  timestamp: string;
  tenantId: string | null;
  labels: Labels;
  /** The same object as the labels, under its other name. */
  tags?: Labels;
}

export interface SpanEvent {
  name: string;
  timestamp: string;
  attributes?: Labels;
}

export interface TraceSpan {
  traceId: string;
  spanId: string;
  /** None for the first span of a trace. */
  parentSpanId?: string;
  name: string;
  component: string;
  startTime: string;
  /** Set when it is finished. */
  endTime?: string;
  durationMs?: number;
  status: string;
  tenantId: string | null;
  correlationId: string;
  tags: Labels;
  events: SpanEvent[];
  error?: { category: string; message: string };
}

export interface Telemetry {
  /** Newest first. */
  logs: ObservabilityLogEntry[];
  /** Oldest first. */
  metrics: MetricPoint[];
  /** The spans of each trace, in the order in which they were started. */
  traces: Map<string, TraceSpan[]>;
  /** The same span objects by their own id, oldest first. */
  spans: Map<string, TraceSpan>;
}

export interface SLODefinition {
  id: string;
  name: string;
  description: string;
  /** The share of good events, in percent. */
  targetPercentage: number;
  timeWindowMinutes: number;
  metricName: string;
  /** `AVAILABILITY`, `LATENCY`, `JOB_SUCCESS` or `WEBHOOK_DELIVERY`; any other one counts like jobs. */
  type: string;
  /** Milliseconds of a latency objective. */
  thresholdValue?: number;
  /** "ALL" stands for every component, where availability is asked for. */
  component: string;
}
