/** All telemetry lives as long as the page, in lists that never grow beyond their bounds. */
import { memoryOf } from "../../../utils/memory.ts";
import { baselineTelemetry, defaultObjectives } from "./samples.ts";
import type { SLODefinition, Telemetry } from "./types.ts";

export interface ObservabilityState extends Telemetry {
  objectives: Map<string, SLODefinition>;
}

export const noTelemetry = (): Telemetry => ({ logs: [], metrics: [], traces: new Map(), spans: new Map() });

export const memory = memoryOf<ObservabilityState>(() => ({
  ...baselineTelemetry(),
  objectives: new Map(defaultObjectives.map((objective) => [objective.id, objective])),
}));
