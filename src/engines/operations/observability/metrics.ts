/*
 * Keeps measured points in the order in which they came and sums them up by name. Counters,
 * timings and gauges all go through `recordMetric` and differ only in type and unit; the
 * aggregation treats their values alike. Writing and reading share `memory.now.metrics`, which is
 * oldest first, the reverse of the logs. `getMetrics` checks the actor, but `aggregateMetrics`
 * knows none and relies on its caller to pass the right tenant.
 */
import { nowIso, nowMs } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { memory } from "./memory.ts";
import { type Labels, redactLabels } from "./redaction.ts";
import { assertTenantAccess, seenBy, type TelemetryActor } from "./rights.ts";
import type { MetricPoint, MetricType } from "./types.ts";

/**
 * Percentiles, `min` and `max` are values that were really measured, never a mean of two
 * neighbours.
 */
export interface MetricAggregation {
  name: string;
  count: number;
  sum: number;
  avg: number;
  min: number;
  max: number;
  p50: number;
  p90: number;
  p95: number;
  p99: number;
  ratePerSecond: number;
}

const mostPoints = 5000;

const hour = 3_600_000;

/** Rounds the exact value, so that 151.925 as the machine knows it never becomes what only its text says. */
export const rounded = (value: number, decimals = 2): number => Number(value.toFixed(decimals));

export function recordMetric(
  name: string,
  value: number,
  type: MetricType = "GAUGE",
  unit = "count",
  labels?: Labels,
  tenantId?: string | null,
): MetricPoint {
  // One masked copy serves as both `labels` and `tags`, so a change to either shows in both.
  const clean = redactLabels(labels);
  const point: MetricPoint = {
    id: newId("met", 5),
    name,
    type,
    value,
    unit,
    timestamp: nowIso(),
    tenantId: tenantId ?? null,
    labels: clean,
    tags: clean,
  };
  const { metrics } = memory.now;
  metrics.push(point);
  // One point in, at most one out, keeps the bound. The oldest goes whatever its name, so a busy
  // metric can push out a rare one.
  if (metrics.length > mostPoints) metrics.shift();
  return point;
}

/**
 * The point holds the step, not a running total: steps of 1 and 3 give a `sum` of 4 and a `count`
 * of 2.
 */
export const incrementCounter = (name: string, delta = 1, labels?: Labels, tenantId?: string | null): MetricPoint =>
  recordMetric(name, delta, "COUNTER", "count", labels, tenantId);

export const recordTiming = (name: string, ms: number, labels?: Labels, tenantId?: string | null): MetricPoint =>
  recordMetric(name, ms, "HISTOGRAM", "ms", labels, tenantId);

/** `setGauge(name, value, labels, tenant)`, or with the unit before the labels. */
export function setGauge(
  name: string,
  value: number,
  unitOrLabels?: string | Labels,
  labelsOrTenant?: Labels | string | null,
  tenant?: string | null,
): MetricPoint {
  // A text in third place can only be the unit, which moves labels and tenant one place on.
  // `setGauge("m", 4, { pool: "x" }, "a")` therefore has unit "count" and tenant "a".
  const hasUnit = typeof unitOrLabels === "string";
  const labels = hasUnit ? labelsOrTenant : unitOrLabels;
  const owner = hasUnit ? tenant : labelsOrTenant;
  return recordMetric(
    name,
    value,
    "GAUGE",
    hasUnit ? unitOrLabels : "count",
    labels && typeof labels === "object" ? labels : {},
    typeof owner === "string" ? owner : null,
  );
}

/** Without a tenant argument all tenants count; `null` stands for what belongs to none. */
const isOf = (tenantId: string | null | undefined) => (record: { tenantId: string | null }) =>
  tenantId === undefined || record.tenantId === tenantId;

export const getMetricAggregation = (
  name: string,
  tenantId?: string | null,
  windowMs = hour,
): MetricAggregation | null => aggregateMetrics(tenantId, windowMs, name).get(name) ?? null;

/** Every metric of the window at once, in the order in which their names first came up. */
export function aggregateMetrics(
  tenantId: string | null | undefined,
  windowMs: number,
  onlyName?: string,
): Map<string, MetricAggregation> {
  const since = nowMs() - windowMs;
  const isWanted = isOf(tenantId);
  // A name is entered even when its point is too old or another tenant's, which fixes the order of
  // names; names left without values are dropped at the end, so `aggregate` never divides by zero.
  const values = new Map<string, number[]>();
  for (const point of memory.now.metrics) {
    if (onlyName !== undefined && point.name !== onlyName) continue;
    const ofName = values.get(point.name) ?? [];
    values.set(point.name, ofName);
    if (isWanted(point) && Date.parse(point.timestamp) >= since) ofName.push(point.value);
  }
  return new Map(
    [...values].flatMap(([name, ofName]) => (ofName.length ? [[name, aggregate(name, ofName, windowMs)]] : [])),
  );
}

function aggregate(name: string, values: number[], windowMs: number): MetricAggregation {
  const sorted = values.toSorted((a, b) => a - b);
  const count = sorted.length;
  const total = values.reduce((sum, value) => sum + value, 0);
  // Takes the value at the rank rounded down, capped at the last one. For the 14 sample latencies
  // p50 is index 7 (135), p90 index 12 (290), p95 index 13 (310), and 100 would be index 14
  // without the cap.
  const quantile = (q: number) => sorted[Math.min(count - 1, Math.floor((q * count) / 100))]!;
  return {
    name,
    count,
    sum: rounded(total),
    avg: rounded(total / count),
    min: quantile(0),
    max: quantile(100),
    p50: quantile(50),
    p90: quantile(90),
    p95: quantile(95),
    p99: quantile(99),
    ratePerSecond: rounded(count / (windowMs / 1000), 4),
  };
}

/** Oldest first. */
export function getMetrics(name?: string, tenantId?: string | null, actor?: TelemetryActor): MetricPoint[] {
  assertTenantAccess(tenantId, actor);
  const isSeen = seenBy(actor);
  const isWanted = isOf(tenantId);
  return memory.now.metrics.filter((point) => isSeen(point) && isWanted(point) && (!name || point.name === name));
}
