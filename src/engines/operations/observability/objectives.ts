/** Service level objectives: how much may go wrong, how much did, and how fast the rest is used up. */
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { memory } from "./memory.ts";
import { rounded } from "./metrics.ts";
import type { SLODefinition } from "./types.ts";

export interface SLOEvaluation {
  sloId: string;
  sloName: string;
  targetPercentage: number;
  currentPercentage: number;
  totalEvents: number;
  goodEvents: number;
  badEvents: number;
  /** Bad events that are allowed. */
  errorBudgetTotal: number;
  errorBudgetConsumed: number;
  errorBudgetRemainingPercentage: number;
  burnRate: number;
  status: "HEALTHY" | "WARNING" | "BREACHED";
  alertTriggered: boolean;
  evaluatedAt: string;
}

/** An objective with a known id takes the place of the old one. */
export function registerSLO(objective: SLODefinition): void {
  memory.now.objectives.set(objective.id, objective);
}

export const getSLOs = (): SLODefinition[] => [...memory.now.objectives.values()];

/** Every tenant's telemetry counts, whoever asks: only figures come out. */
export const evaluateSLOs = (): SLOEvaluation[] => getSLOs().map(evaluate);

/** A budget burns fast from here on. */
export const fastBurn = 2;

function evaluate(objective: SLODefinition): SLOEvaluation {
  const events = eventsOf(objective);
  const totalEvents = Math.max(1, events.length);
  const badEvents = events.filter(Boolean).length;
  const goodEvents = totalEvents - badEvents;
  const target = objective.targetPercentage;
  const currentPercentage = rounded((goodEvents / totalEvents) * 100);
  const allowedShare = (100 - target) / 100;
  const errorBudgetTotal = Math.max(1, Math.round(totalEvents * allowedShare));
  const remaining = rounded(Math.max(0, ((errorBudgetTotal - badEvents) / errorBudgetTotal) * 100));
  const burnRate = allowedShare > 0 ? rounded(badEvents / totalEvents / allowedShare) : 0;
  const isBreached = currentPercentage < target || badEvents > errorBudgetTotal;
  return {
    sloId: objective.id,
    sloName: objective.name,
    targetPercentage: target,
    currentPercentage,
    totalEvents,
    goodEvents,
    badEvents,
    errorBudgetTotal,
    errorBudgetConsumed: badEvents,
    errorBudgetRemainingPercentage: remaining,
    burnRate,
    status: isBreached ? "BREACHED" : burnRate >= fastBurn || remaining < 25 ? "WARNING" : "HEALTHY",
    alertTriggered: isBreached || burnRate >= fastBurn,
    evaluatedAt: nowIso(),
  };
}

/** Whether each event of the window was bad. */
function eventsOf({ type, component, metricName, thresholdValue, timeWindowMinutes }: SLODefinition): boolean[] {
  const since = nowMs() - timeWindowMinutes * 60_000;
  const isRecent = ({ timestamp }: { timestamp: string }) => Date.parse(timestamp) >= since;
  const { logs, metrics } = memory.now;
  if (type === "LATENCY") {
    const limit = thresholdValue || 300;
    return metrics.filter((point) => point.name === metricName && isRecent(point)).map(({ value }) => value > limit);
  }
  const isAvailability = type === "AVAILABILITY";
  return logs
    .filter((entry) => (entry.component === component || (isAvailability && component === "ALL")) && isRecent(entry))
    .map(({ level, result }) => result === "FAILURE" || level === "ERROR" || (isAvailability && level === "CRITICAL"));
}
