/*
 * Checks the telemetry from outside, by writing through the engine and reading back what it gives.
 * The cases share one memory and one clock, so the state is reset before each and the clock after
 * each. Sample records are present from the start, which is why the cases use names of their own
 * or filter by them. Covered are bounds, tenant rights, masking, objectives, ageing and traces.
 */
import { afterEach, beforeEach, describe, expect, test } from "vitest";
import { nowMs, setClock } from "../../../shared/clock.ts";
import { ObservabilityEngine as engine, redactTelemetryObject, type TelemetryActor } from "./index.ts";

/**
 * Spelled out again because the mask in redaction.ts is not exported; the two have to change
 * together.
 */
const mask = `${"•".repeat(8)}MASKED`;
/**
 * STORE_MANAGER is not among the privileged roles, so the tenant alone decides what this actor
 * sees.
 */
const staff = (tenantId: string | null): TelemetryActor => ({
  actorId: "a",
  role: "STORE_MANAGER",
  tenantId,
  actorType: "STAFF",
});

beforeEach(() => engine.resetToInitialState());
// Without this, the time set an hour ahead in the ageing case would carry over to the cases after
// it.
afterEach(() => setClock());

test("lists stay within their bounds, newest kept, however much comes in", () => {
  // 6000 rounds exceed both bounds, 2500 logs and 5000 points. No metric is recorded by hand: the
  // points come from the spans.
  for (let at = 0; at < 6000; at++) {
    engine.info("bulk", "SYSTEM", String(at));
    engine.finishTrace(engine.startTrace("work", "SYSTEM").spanId);
  }
  expect(engine.getLogs({ limit: 1e9 })).toHaveLength(2500);
  expect(engine.getLogs({ limit: 1 })[0]?.metadata).toEqual({ message: "5999" });
  expect(engine.getMetrics()).toHaveLength(5000);
  expect(engine.getTraces()).toHaveLength(5000);
  // The sample trace is the oldest, so it must have given way.
  expect(engine.getTraceWaterfall("trc_ord_771")).toBeNull();
});

describe("who sees whose telemetry", () => {
  beforeEach(() => {
    for (const tenantId of ["a", "b", null]) {
      engine.log({ level: "INFO", eventName: "e", component: "C", tenantId });
      engine.recordMetric("m", 1, "GAUGE", "count", {}, tenantId);
      engine.startTrace("t", "C", null, {}, tenantId);
    }
  });

  test.each<[string, TelemetryActor | undefined, (string | null)[]]>([
    ["a tenant's people their own", staff("a"), ["a"]],
    ["a person without a tenant only what belongs to none", staff(null), [null]],
    ["the platform everything", undefined, ["a", "b", null]],
  ])("%s", (_name, actor, tenants) => {
    const seen = (records: { tenantId: string | null }[]) => new Set(records.map(({ tenantId }) => tenantId));
    expect(seen(engine.getLogs({ component: "C" }, actor))).toEqual(new Set(tenants));
    expect(seen(engine.getMetrics("m", undefined, actor))).toEqual(new Set(tenants));
    expect(seen(engine.getTraces(null, undefined, actor).filter(({ name }) => name === "t"))).toEqual(new Set(tenants));
    const { metricsSummary } = engine.generateDiagnosticBundle(60, undefined, actor);
    // One point was written for each tenant, so the count shows that the summary keeps to the same
    // rights as the lists.
    expect(metricsSummary.m?.count).toBe(tenants.length);
  });

  test("asking for another tenant is refused", () => {
    const actor = staff("a");
    for (const ask of [
      () => engine.getLogs({ tenantId: "b" }, actor),
      () => engine.getMetrics("m", "b", actor),
      () => engine.getTraces(null, "b", actor),
      () => engine.generateDiagnosticBundle(60, "b", actor),
    ]) {
      expect(ask).toThrow("IDOR Violation: Actor from tenant 'a'");
    }
  });
});

test("secrets are masked by name and by shape, and what lies too deep is left out", () => {
  const token = ["eyJhbGci", "eyJzdWIi", "c2ln"].join(".");
  let nested: unknown = 1;
  // Nine wrappings put the 1 at depth 9, one past the deepest level that is still copied.
  for (let at = 0; at < 9; at++) nested = { nested };
  // `spanName` is masked because it contains "pan", even though its value is a number. The 16 and
  // 15 characters are the shortest that the password and bearer rules catch.
  expect(
    redactTelemetryObject({
      spanName: 7,
      note: `password="${"x".repeat(16)}" and ${token}`,
      header: `bearer ${"t".repeat(15)}`,
      failure: new Error("no answer"),
    }),
  ).toEqual({
    spanName: mask,
    note: `password=${mask} and eyJ••••.••••.••••MASKED`,
    header: `Bearer ${mask}`,
    failure: "Error: no answer",
  });
  expect(JSON.stringify(redactTelemetryObject(nested))).toContain("[MAX_DEPTH_REACHED]");
});

describe("objectives", () => {
  const latency = (values: number[], targetPercentage: number) => {
    engine.registerSLO({
      id: "own",
      name: "Own",
      description: "",
      targetPercentage,
      timeWindowMinutes: 60,
      metricName: "own_ms",
      type: "LATENCY",
      component: "ALL",
    });
    for (const value of values) engine.recordTiming("own_ms", value);
    // A new objective goes behind the four defaults, and registering "own" again keeps its place,
    // so the last evaluation is the one wanted.
    return engine.evaluateSLOs().at(-1);
  };

  test("a value at the limit is good, and a budget used up warns without an alert", () => {
    // One bad event in ten uses up a budget of one: 90% still meets the target and the burn rate
    // is 0.1 / 0.1 = 1, below the 2 that raises an alert.
    expect(latency([301, ...Array<number>(9).fill(300)], 90)).toMatchObject({
      currentPercentage: 90,
      burnRate: 1,
      errorBudgetRemainingPercentage: 0,
      status: "WARNING",
      alertTriggered: false,
    });
    // The ten earlier points still count, so 2 of 11 are bad. A target of 100 allows no share to
    // divide by, hence the burn rate of 0.
    expect(latency([302], 100)).toMatchObject({ burnRate: 0, status: "BREACHED", alertTriggered: true });
  });

  test("a component that only fails has no uptime", () => {
    engine.critical("down", "DATABASE");
    const { componentHealthSummaries } = engine.generateDiagnosticBundle();
    expect(componentHealthSummaries.DATABASE).toMatchObject({ uptime: 0, status: "CRITICAL" });
  });

  test("samples age out of the hour", () => {
    // The window now begins at the present moment, and even the youngest sample is 8 seconds
    // older.
    const later = nowMs() + 3_600_000;
    setClock(later);
    expect(engine.getMetricAggregation("http_request_duration_ms")).toBeNull();
    expect(engine.exportMetricsPrometheusFormat().split("\n")).toHaveLength(8);
  });
});

test("telemetry cleared during measured work changes neither its result nor its failure", async () => {
  const clearing = (end: () => number) =>
    engine.withTiming("work", "SYSTEM", () => {
      // The open span disappears while the work runs, so `withTiming` has nothing left to finish
      // when it ends.
      engine.clearTelemetry();
      return end();
    });
  await expect(clearing(() => 84)).resolves.toBe(84);
  await expect(
    clearing(() => {
      throw new Error("own failure");
    }),
  ).rejects.toThrow("own failure");
  expect(() => engine.finishTrace("gone")).toThrow("Trace span 'gone' not found in active spans registry");
});

test("a trace travels in headers of either kind", () => {
  const span = engine.startTrace("t", "C");
  expect(engine.extractCarrier(engine.injectCarrier(span))).toMatchObject({
    traceId: span.traceId,
    spanId: span.spanId,
    correlationId: span.correlationId,
  });
  // The header name matches in spite of its capital, and the correlation id is made from the first
  // eight characters of the trace id.
  expect(engine.extractCarrier({ Traceparent: "00-0123456789ab-cd-01" })).toEqual({
    traceId: "0123456789ab",
    spanId: "cd",
    correlationId: "corr_01234567",
  });
  // A trace id without a span id is not enough to carry on a trace.
  expect(engine.extractCarrier({ "x-trace-id": "only" })).toBeNull();
});
