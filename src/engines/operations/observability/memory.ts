/** All telemetry lives as long as the page, in lists that never grow beyond their bounds. */
import { memoryOf } from "../../../utils/memory.ts";
import type { ObservabilityLogEntry } from "./logs.ts";
import type { MetricPoint } from "./metrics.ts";
import type { SLODefinition } from "./objectives.ts";
import { baselineTelemetry, defaultObjectives } from "./samples.ts";
import type { TraceSpan } from "./traces.ts";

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

export interface ObservabilityState extends Telemetry {
  objectives: Map<string, SLODefinition>;
}

export const noTelemetry = (): Telemetry => ({ logs: [], metrics: [], traces: new Map(), spans: new Map() });

export const memory = memoryOf<ObservabilityState>(() => ({
  ...baselineTelemetry(),
  objectives: new Map(defaultObjectives.map((objective) => [objective.id, objective])),
}));
