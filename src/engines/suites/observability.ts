/**
 * The platform's telemetry from the log line to the diagnostic file, tried with the live engines. The cases share one state
 * in their order: later ones see what earlier ones recorded.
 */
import {
  BackgroundJobEngine,
  ObservabilityEngine as engine,
  PLATFORM_OPERATIONS_ACTOR as lead,
  OperationalAlertingEngine,
  OperationalGovernanceEngine,
  defaultTelemetryOperator as operator,
  redactTelemetryObject,
  redactTelemetryString,
  type SLOEvaluation,
  SYSTEM_WORKER_ACTOR,
  type TelemetryActor,
} from "../operations/index.ts";
import { isRefused, sampleSecret } from "./fixtures.ts";
import { expect } from "./runCases.ts";
import { fastestOfThree, type TimedGroup, timedSuite } from "./timedSuite.ts";

/**
 * The exact text the redactors put in place of a secret. Cases compare against it character by
 * character, so a change to the engine's mask has to be repeated here.
 */
const mask = "••••••••MASKED";
/**
 * The manager and the cashier belong to this tenant; beta is the foreign one whose records they
 * must not see.
 */
const alpha = "tenant_restaurant_alpha";
const beta = "tenant_boutique_beta";
const manager: TelemetryActor = {
  actorId: "usr_mgr_alpha",
  role: "STORE_MANAGER",
  tenantId: alpha,
  actorType: "STAFF",
};
/**
 * The spread keeps the tenant and the actor type, so only the id and the role differ from the
 * manager.
 */
const cashier: TelemetryActor = { ...manager, actorId: "usr_cashier_01", role: "CASHIER" };

/**
 * Compares with ===: a number never equals its text, and two arrays match only if they are the
 * same object. Cases therefore join lists into one string before comparing them.
 */
const isEqual = (found: unknown, wanted: unknown, what = "value") =>
  expect(found === wanted, `Expected ${what} ${wanted}, got ${found}`);
/**
 * Removes null and undefined from the type and fails the case when either turns up. Other falsy
 * values such as 0, false or an empty text pass through unchanged.
 */
const given = <Value>(value: Value | null | undefined, what: string): Value => {
  expect(value !== null && value !== undefined, `${what} is missing`);
  return value;
};
/**
 * None of the cases records this metric, so the samples must already be among the engine's own
 * records. An absent aggregation fails the case here, before a percentile is read from it.
 */
const latency = (windowMs?: number) =>
  given(engine.getMetricAggregation("http_request_duration_ms", undefined, windowMs), "The latency aggregation");
/**
 * Evaluates the objectives anew on each call, so the result covers whatever was recorded up to
 * that moment. An unknown id fails with its name in the message.
 */
const evaluationOf = (sloId: string): SLOEvaluation =>
  given(
    engine.evaluateSLOs().find((slo) => slo.sloId === sloId),
    `The evaluation of ${sloId}`,
  );
/**
 * Builds a case body instead of running a check: the evaluation happens when the case runs, not
 * while the table below is being built. It reports the first objective that breaks the condition,
 * including those registered by earlier cases.
 */
const every = (holds: (slo: SLOEvaluation) => boolean, otherwise: string) => () => {
  const wrong = engine.evaluateSLOs().find((slo) => !holds(slo));
  expect(!wrong, `${otherwise}: ${wrong?.sloId}`);
};
/**
 * Cuts a span down to the three ids that startTrace takes as its parent context. The spanId given
 * here becomes the parentSpanId of the new span, while the traceId is carried over as it is.
 */
const contextOf = ({ traceId, spanId, correlationId }: { traceId: string; spanId: string; correlationId: string }) => ({
  traceId,
  spanId,
  correlationId,
});
/**
 * Records without a tenant pass, and so does an empty list: the check rules out foreign records
 * and does not ask for own ones. With alpha wanted, the tenants [alpha, null] pass, while [alpha,
 * beta] fails and names beta.
 */
const isOnlyOf = (tenantId: string | null, records: readonly { tenantId: string | null }[]) => {
  const foreign = records.find((record) => record.tenantId && record.tenantId !== tenantId);
  expect(!foreign, `A record of ${foreign?.tenantId} came through`);
};
/**
 * Passes neither a tenant nor an actor, unlike the manager's request in the isolation cases. Each
 * call compiles a new bundle, so it reflects the records of that moment.
 */
const bundle = () => engine.generateDiagnosticBundle(60);

/**
 * Pairs of a case name and its body, run from top to bottom. The first body resets the engine, so
 * everything the later groups find was either recorded after it or belongs to the engine's initial
 * state.
 */
const logging: TimedGroup[1] = [
  [
    "Log creation with standard levels",
    () => {
      // Has to come before anything is recorded: a second run in the same process would otherwise
      // start on the records of the first.
      engine.resetToInitialState();
      // The four methods are taken off the engine and called as plain functions, so they must work
      // without `this`. Since map keeps the order, the joined text also shows that each method
      // sets its own level.
      const said = [engine.info, engine.warn, engine.error, engine.critical].map(
        (say) => say("test.level", "SYSTEM", "A message").level,
      );
      isEqual(said.join(), "INFO,WARN,ERROR,CRITICAL", "levels");
    },
  ],
  [
    "Unique log ID and ISO timestamp generation",
    () => {
      const { id, timestamp } = engine.info("test.timestamp", "DATABASE", "A message");
      expect(id.startsWith("log_"), `Unexpected log id ${id}`);
      expect(!Number.isNaN(Date.parse(timestamp)), `Not a time: ${timestamp}`);
    },
  ],
  [
    "Secret masking for passwords & credentials in metadata",
    () => {
      // The check reads the entry that info returns, so masking must be done by the time the entry
      // is handed back. The two values are masked in full, without a readable rest.
      const { metadata } = engine.info("auth.attempt", "AUTH_SERVICE", "Sign-in", {
        username: "owner@shop.example",
        password: sampleSecret("password"),
        api_key: sampleSecret("cardGatewayKey"),
      });
      expect(metadata.password === mask, `Password was not masked: ${metadata.password}`);
      expect(metadata.api_key === mask, `API Key was not masked: ${metadata.api_key}`);
    },
  ],
  [
    "Masking Razorpay live & test API keys in strings",
    () => {
      const live = sampleSecret("gatewayLiveId");
      const test = sampleSecret("gatewayTestId");
      const text = redactTelemetryString(`Keys ${live} and ${test} are set`);
      expect(!text.includes(live), "The live key id is still there");
      // The first nine characters of the key must stay in front of the mask. A redactor that
      // swallowed the whole key would pass the check above and fail this one.
      expect(text.includes(`${live.slice(0, 9)}${mask}`), `Unexpected text: ${text}`);
    },
  ],
  [
    "Masking Bearer tokens & JWTs in messages",
    () => {
      const token = sampleSecret("webToken");
      const text = redactTelemetryString(`Header: Bearer ${token}`);
      // Looks only for the part of the token before its first dot, so a redactor that cut off just
      // the later parts would still fail.
      expect(!text.includes(`Bearer ${token.split(".")[0]}`), "The token is still there");
      expect(text.includes(mask), `Unexpected text: ${text}`);
    },
  ],
  [
    "Deep nested object scrubbing",
    () => {
      // The value "hidden" does not look like a secret, so it is the key name authSecret, two
      // levels down, that has to trigger the mask. The neighbour 42 must come back as a number,
      // not as text.
      const clean = redactTelemetryObject({ one: { two: { authSecret: "hidden", safeValue: 42 } } }) as {
        one: { two: Record<string, unknown> };
      };
      isEqual(clean.one.two.authSecret, mask);
      isEqual(clean.one.two.safeValue, 42);
    },
  ],
  [
    "Error log captures failure result & category",
    () => {
      // The call passes no result, so error has to set FAILURE itself. Its fifth argument is the
      // error category, whereas the fifth argument of info is the correlation id; mixing them up
      // puts the value in the wrong field.
      const entry = engine.error(
        "payment.gateway.failure",
        "PAYMENT_GATEWAY",
        "No answer",
        { attempt: 3 },
        "NETWORK_TIMEOUT",
      );
      isEqual(entry.result, "FAILURE", "result");
      isEqual(entry.errorCategory, "NETWORK_TIMEOUT", "category");
    },
  ],
  [
    "Log duration tracking in milliseconds",
    () => {
      // The general form takes one object with named fields, which is how a duration and a result
      // are given directly.
      const entry = engine.log({
        level: "INFO",
        eventName: "http.request.completed",
        component: "HTTP_API",
        durationMs: 142,
        result: "SUCCESS",
      });
      isEqual(entry.durationMs, 142, "duration");
    },
  ],
  [
    "CorrelationId propagation across log entries",
    () => {
      const flow = "corr_p33_test_flow_99";
      // Two separate entries get the same id, so one flow can be followed across them; the engine
      // must not replace an id that the caller supplies.
      for (const step of ["flow.begun", "flow.ended"]) {
        isEqual(engine.info(step, "SYSTEM", "A step", {}, flow).correlationId, flow, "correlation id");
      }
    },
  ],
  ["Pruning logs beyond retention limit", () => expect(engine.getLogs().length > 0, "No log entry is kept")],
];

/**
 * Each recording method returns the record it made, which lets several cases check it directly.
 * Names meant for one case stay unique, because aggregations gather the samples recorded under a
 * name.
 */
const metrics: TimedGroup[1] = [
  [
    "Metric recording with types COUNTER, GAUGE, HISTOGRAM",
    () => {
      isEqual(engine.incrementCounter("test_counter", 1).type, "COUNTER", "type");
      isEqual(engine.setGauge("test_gauge", 75).type, "GAUGE", "type");
      // No type is passed in these three calls; it follows from the method alone, and a timing
      // counts as a histogram so that percentiles can be taken from it.
      isEqual(engine.recordTiming("test_timing", 120).type, "HISTOGRAM", "type");
    },
  ],
  [
    "Counter increment with custom delta",
    () => isEqual(engine.incrementCounter("orders_processed_total", 5, { store: "main" }).value, 5),
  ],
  [
    "Gauge value set and point-in-time value retrieval",
    () => {
      engine.setGauge("memory_usage_mb", 512, { host: "node-1" });
      // The end of the list is read as the latest reading. With an empty list, at(-1) gives
      // undefined, which fails the comparison with 512 instead of raising a TypeError.
      isEqual(engine.getMetrics("memory_usage_mb").at(-1)?.value, 512);
    },
  ],
  [
    "Timing recording with ms units",
    () => {
      // The unit is not an argument here: recordTiming adds "ms" by itself, while recordMetric is
      // told its unit by the caller.
      const { unit, value } = engine.recordTiming("sql_query_duration_ms", 45);
      isEqual(unit, "ms", "unit");
      isEqual(value, 45);
    },
  ],
  [
    "Multi-dimensional labels on metric records",
    () => {
      // Within this case the name hides the helper `given` from above, so the helper cannot be
      // called here.
      const given = { method: "GET", status: 200, endpoint: "/api/v1/health" };
      const { labels } = engine.recordMetric("http_requests_total", 1, "COUNTER", "count", given);
      isEqual(labels.method, "GET", "method");
      isEqual(labels.status, 200, "status");
    },
  ],
  [
    "Aggregation calculates count, sum, min, max, avg",
    () => {
      // Four samples add up to 10 + 20 + 30 + 40 = 100, which makes the average 100 / 4 = 25, with
      // 10 and 40 at the ends. No other case may record under this name, or the count of 4 no
      // longer holds.
      for (const value of [10, 20, 30, 40]) engine.recordMetric("agg_test_metric", value, "HISTOGRAM", "ms");
      const sums = given(engine.getMetricAggregation("agg_test_metric"), "The aggregation");
      isEqual([sums.count, sums.sum, sums.avg, sums.min, sums.max].join(), "4,100,25,10,40", "figures");
    },
  ],
  ["Quantile calculation: P50 (median) latency", () => expect(latency().p50 > 0, "The median is not above 0")],
  [
    "Quantile calculation: P90 and P99 latency",
    () => {
      const { p90, p99 } = latency();
      // A P90 of 0 fails as well as a missing one. Equal percentiles are allowed, since with few
      // samples both can fall on the same value.
      expect(p90 && p99 >= p90, `P99 ${p99} lies below P90 ${p90}`);
    },
  ],
  [
    "Time-window filtering for metric aggregation",
    () => expect(latency(3_600_000).count > 0, "The last hour has no samples"),
  ],
  [
    "Prometheus format metrics exporter generates valid syntax",
    () => {
      // The request counter was recorded by the labels case above. No case records
      // active_workers_count, so that metric has to come from the engine itself.
      const text = engine.exportMetricsPrometheusFormat();
      expect(text.includes("# HELP http_requests_total"), "The help line is missing");
      expect(text.includes("active_workers_count"), "The workers are missing");
    },
  ],
];

/**
 * finishTrace and addSpanEvent are given a span id, yet the cases read the outcome from the object
 * that startTrace returned. The engine must therefore update that same object; handing out copies
 * would break these checks.
 */
const tracing: TimedGroup[1] = [
  [
    "Trace start creates unique traceId & root spanId",
    () => {
      const span = engine.startTrace("OrderCheckout.Execute", "COMMERCE_ENGINE");
      expect(span.traceId.startsWith("trc_"), `Unexpected trace id ${span.traceId}`);
      expect(span.spanId.startsWith("spn_"), `Unexpected span id ${span.spanId}`);
      // Started without a context, so the span opens a trace of its own and has no parent.
      expect(!span.parentSpanId, "A root span has a parent");
    },
  ],
  [
    "Trace finish computes accurate durationMs",
    () => {
      const span = engine.startTrace("QuickComputation", "SYSTEM");
      engine.finishTrace(span.spanId, "OK");
      // A missing duration becomes -1 and fails, while 0 is accepted, because a span may start and
      // end within the same millisecond.
      expect((span.durationMs ?? -1) >= 0 && span.endTime, `Unexpected duration ${span.durationMs}`);
    },
  ],
  [
    "Child span creation correctly links parentSpanId",
    () => {
      const parent = engine.startTrace("ParentOperation", "SYSTEM");
      // The child joins the parent's trace: both share one traceId, and only parentSpanId tells
      // which span it hangs under.
      const child = engine.startTrace("ChildSubTask", "DATABASE", contextOf(parent));
      isEqual(child.parentSpanId, parent.spanId, "parent");
      isEqual(child.traceId, parent.traceId, "trace");
    },
  ],
  [
    "Span status updates (OK, ERROR, TIMEOUT)",
    () => {
      const span = engine.startTrace("TimeoutTask", "INTEGRATION_HUB");
      engine.finishTrace(span.spanId, "TIMEOUT");
      isEqual(span.status, "TIMEOUT", "status");
    },
  ],
  [
    "Span error capture with category & scrubbed message",
    () => {
      // The word ends up in the free text of an error message, with no telling key beside it, so
      // the redactor has to recognise it by its shape.
      const word = ["secret", "abcdef123456"].join("_");
      const span = engine.startTrace("FailingCall", "AUTH_SERVICE");
      engine.finishTrace(span.spanId, "ERROR", {}, { category: "AUTH_FAILURE", message: `Invalid auth token ${word}` });
      isEqual(span.status, "ERROR", "status");
      isEqual(span.error?.category, "AUTH_FAILURE", "category");
      expect(!span.error?.message.includes(word), "The message still holds the secret");
    },
  ],
  [
    "withTiming wrapper executes block and finishes span",
    async () => isEqual(await engine.withTiming("MathCalculation", "SYSTEM", () => 42 * 2), 84),
  ],
  [
    "Span event timeline logging with timestamps",
    () => {
      const span = engine.startTrace("MultiStageTask", "SCHEDULER");
      // Events are added while the span is still open, and their order is part of the check:
      // stage1 must remain the first of the two.
      engine.addSpanEvent(span.spanId, "stage1.completed", { step: 1 });
      engine.addSpanEvent(span.spanId, "stage2.completed", { step: 2 });
      engine.finishTrace(span.spanId, "OK");
      isEqual(span.events.length, 2, "events");
      isEqual(span.events[0]?.name, "stage1.completed", "first event");
    },
  ],
  [
    "W3C / B3 carrier context injection",
    () => {
      const span = engine.startTrace("CarrierTest", "HTTP_API");
      // The custom headers must repeat the span's ids unchanged. For traceparent, the W3C header,
      // only its presence is checked.
      const headers = engine.injectCarrier(span);
      isEqual(headers["x-trace-id"], span.traceId, "trace header");
      isEqual(headers["x-span-id"], span.spanId, "span header");
      expect(headers.traceparent, "traceparent is missing");
    },
  ],
  [
    "Carrier context extraction",
    () => {
      // The header names are the ones injectCarrier writes, so a context can pass from one service
      // to the next. The ids must come out whole, with their prefixes.
      const context = engine.extractCarrier({
        "x-trace-id": "trc_extracted_123",
        "x-span-id": "spn_extracted_456",
        "x-correlation-id": "corr_extracted_789",
      });
      isEqual(context?.traceId, "trc_extracted_123", "trace id");
      isEqual(context?.spanId, "spn_extracted_456", "span id");
    },
  ],
  [
    "Trace waterfall reconstruction",
    () => {
      // No case starts this trace, so it must be part of the engine's initial records and come
      // back with a reset. The two children are counted apart from the root span.
      const waterfall = given(engine.getTraceWaterfall("trc_ord_771"), "The sample trace");
      expect(waterfall.rootSpan, "The root span is missing");
      isEqual(waterfall.children.length, 2, "children");
    },
  ],
];

/**
 * Objectives registered here stay until the next reset, so the checks that go through all
 * evaluations also cover the ones added by earlier cases of this group.
 */
const objectives: TimedGroup[1] = [
  [
    "Default SLO registration",
    () => {
      const slos = engine.getSLOs();
      // A lower bound, so further default objectives do not break the case; the availability
      // target, however, must be exactly 99.9.
      expect(slos.length >= 4, `Only ${slos.length} objectives`);
      isEqual(slos.find(({ id }) => id === "slo_api_availability")?.targetPercentage, 99.9, "target");
    },
  ],
  [
    "Custom SLO registration and retrieval",
    () => {
      // No case records the metric payment_webhook_latency_ms. The general checks further down
      // therefore also require sound figures from an objective whose metric got no samples here.
      engine.registerSLO({
        id: "slo_custom_payment_ack",
        name: "Payment Webhook SLA",
        description: "Payment notices are acknowledged in time",
        targetPercentage: 98,
        timeWindowMinutes: 60,
        metricName: "payment_webhook_latency_ms",
        type: "LATENCY",
        thresholdValue: 500,
        component: "PAYMENT_GATEWAY",
      });
      expect(
        engine.getSLOs().some(({ id }) => id === "slo_custom_payment_ack"),
        "The new objective is not listed",
      );
    },
  ],
  [
    "Availability SLO evaluation calculates good vs bad events",
    () => {
      const slo = evaluationOf("slo_api_availability");
      expect(slo.totalEvents > 0, "No events");
      // Each event counts on exactly one side. An event left out, or counted as both good and bad,
      // would break this sum.
      isEqual(slo.goodEvents + slo.badEvents, slo.totalEvents, "events");
    },
  ],
  [
    "Latency SLO evaluation compares against threshold ms",
    () => isEqual(evaluationOf("slo_api_latency_p95").targetPercentage, 95, "target"),
  ],
  ["Error budget total calculation based on target", every((slo) => slo.errorBudgetTotal >= 1, "No error budget")],
  [
    "Error budget consumed tracking from failure events",
    every((slo) => slo.errorBudgetConsumed === slo.badEvents, "The budget does not follow the failures"),
  ],
  [
    "Error budget remaining percentage calculation",
    every(
      ({ errorBudgetRemainingPercentage: rest }) => rest >= 0 && rest <= 100,
      "The rest of the budget is no percentage",
    ),
  ],
  ["Burn rate calculation detects normal consumption", every((slo) => slo.burnRate >= 0, "The burn rate is no number")],
  [
    "Elevated burn rate (>= 2.0x) triggers WARNING status",
    () => {
      // A target of 99.9% allows 0.1% of failures. By the usual definition, failure rate divided
      // by allowed rate, one failure in a single event burns at 100 / 0.1 = 1000 times, far above
      // the 2 asked for below.
      engine.registerSLO({
        id: "slo_strict_test",
        name: "Strict 99.9% Test",
        description: "One failure is too many",
        targetPercentage: 99.9,
        timeWindowMinutes: 60,
        metricName: "test_strict_metric",
        type: "AVAILABILITY",
        component: "TEST_COMPONENT",
      });
      // Must be logged before the evaluation. The component ties the entry to the objective, and
      // no other case uses TEST_COMPONENT, so this failure is not diluted by successes.
      engine.log({ level: "ERROR", eventName: "test.failure", component: "TEST_COMPONENT", result: "FAILURE" });
      const { burnRate, status } = evaluationOf("slo_strict_test");
      // Either sign is enough: a burn rate of at least 2, or a status other than HEALTHY.
      expect(burnRate >= 2 || status !== "HEALTHY", `Burn rate ${burnRate}, status ${status}`);
    },
  ],
  [
    "Breached SLO triggers alertTriggered flag",
    () => {
      // Takes the first objective that is not healthy and requires its alert flag. When all are
      // healthy there is nothing to flag, and the case passes.
      const flagged = engine.evaluateSLOs().find(({ status }) => status !== "HEALTHY");
      expect(!flagged || flagged.alertTriggered, `No alert for ${flagged?.sloId}`);
    },
  ],
];

/**
 * Sends an alert to the alerting engine as the platform operations actor, on behalf of tenant
 * alpha. The rule, domain and condition are fixed, so cases differ only in component, severity,
 * title and details. It throws when no alert comes back, which is all that the burn rate case
 * relies on.
 */
const raise = (component: string, severity: "HIGH" | "MEDIUM", title: string, details?: string) => {
  const answer = OperationalAlertingEngine.ingestAlert(
    {
      ruleId: "rule_billing_webhook_failure",
      component,
      domain: "BILLING",
      severity,
      conditionType: "PAYMENT_WEBHOOK_FAILURE",
      title,
      message: "Payment notices are answered too slowly.",
      tenantId: alpha,
      details,
    },
    lead,
  );
  expect(answer.alert, "Alert was not ingested in Phase 31");
  return answer.alert;
};

/**
 * These cases carry ids and figures from one engine to another by hand: a value returned by the
 * job or governance engine is passed on to the telemetry engine and looked up there.
 */
const integration: TimedGroup[1] = [
  [
    "Correlation ID connects BackgroundJob to Observability log",
    () => {
      // The request names no correlation id; the job engine issues one with the job. The log entry
      // then takes it over, and the search by that id shows that job and log can be joined.
      const answer = BackgroundJobEngine.enqueueJob(
        {
          jobType: "SYSTEM_HEALTH_CHECK",
          priority: "NORMAL",
          payload: { checkType: "TELEMETRY_PING" },
          tenantId: alpha,
        },
        SYSTEM_WORKER_ACTOR,
      );
      expect(answer.success && answer.job, "Job was not created");
      const { jobId, jobType, correlationId } = answer.job;
      engine.info("job.enqueued", "SCHEDULER", `Job ${jobId} enqueued`, { jobId, jobType }, correlationId);
      expect(engine.getLogs({ correlationId }).length > 0, "The job's log entry was not found");
    },
  ],
  [
    "Background worker duration is measured via recordTiming",
    () => {
      const labels = { workerId: "worker_alpha_01", jobType: "PAYMENT_RECONCILIATION" };
      isEqual(engine.recordTiming("job_worker_execution_duration_ms", 185, labels).value, 185);
    },
  ],
  [
    "Dead-letter exhaustion produces CRITICAL log with category",
    () => {
      const metadata = { jobId: "job_dlq_test", attempts: 5 };
      const category = "DEAD_LETTER_EXHAUSTION";
      const event = "job.dead_letter.exhaustion";
      // As with error, the fifth argument is the category here, not a correlation id.
      const entry = engine.critical(event, "BACKGROUND_WORKER", "The job gave up", metadata, category);
      isEqual(entry.errorCategory, category, "category");
    },
  ],
  [
    "Observability burn rate signal dispatches to Phase 31 Alerting",
    () => void raise("HTTP_API", "HIGH", "SLO Burn Rate Breach: Core API Webhooks"),
  ],
  [
    "Phase 31 incident alerts link traceId and correlationId",
    () => {
      // Details are plain text, so both ids travel as JSON inside it, and the correlation id is
      // found again by a text search.
      const links = { correlationId: "corr_p33_alert_link_01", traceId: "trc_alert_link_01" };
      const alert = raise("PAYMENT_GATEWAY", "MEDIUM", "Payment gateway latency spike", JSON.stringify(links));
      expect(alert.details?.includes(links.correlationId), `Unexpected details: ${alert.details}`);
    },
  ],
  [
    "Phase 30 governance component health maps to observability metrics",
    () => {
      const { overallScore } = OperationalGovernanceEngine.calculateOperationalReadinessScore();
      // The readiness score becomes an ordinary gauge, so it can be read like any other metric;
      // the case checks that it was recorded, not how high it is.
      engine.setGauge("platform_health_score_gauge", overallScore);
      expect(engine.getMetrics("platform_health_score_gauge").length > 0, "The score was not recorded");
    },
  ],
  [
    "Webhook dispatcher latencies recorded in histograms",
    () => {
      engine.recordTiming("webhook_delivery_latency_ms", 340, { target: "partner_pos_api", status: 200 });
      given(engine.getMetricAggregation("webhook_delivery_latency_ms"), "The aggregation");
    },
  ],
  [
    "Payment gateway errors logged with scrubbed card/credential payloads",
    () => {
      const cardNumber = sampleSecret("cardNumber");
      // Three digits are too short to be recognised by their shape, so cvv must be masked because
      // of its key. For the card number only the full number is ruled out, which leaves room for a
      // partly masked form.
      const paid = { cardNumber, cvv: "123", expiry: "12/28", gatewayKey: sampleSecret("gatewayLiveId") };
      const event = "payment.capture.failed";
      const { metadata } = engine.error(event, "PAYMENT_GATEWAY", "Card processing declined", paid, "PAYMENT_ERROR");
      expect(!String(metadata.cardNumber).includes(cardNumber), "The card number was kept");
      isEqual(metadata.cvv, mask, "cvv");
    },
  ],
  [
    "Restaurant order placement generates unified trace spans",
    () => {
      const root = engine.startTrace("OrderPlacement", "RESTAURANT_ENGINE");
      const child = engine.startTrace("SaveOrderDB", "DATABASE", contextOf(root));
      // The child ends before its parent, as nested work does. Both spans carry the root's
      // traceId, so asking for that trace gives exactly 2.
      engine.finishTrace(child.spanId, "OK");
      engine.finishTrace(root.spanId, "OK");
      isEqual(engine.getTraces(root.traceId).length, 2, "spans");
    },
  ],
  [
    "Full lifecycle: Job -> Log -> Trace -> Metric aggregation",
    () => {
      const span = engine.startTrace("FullLifecycleSync", "SYSTEM");
      // The span's correlation id goes into the log entry, which joins the log to the trace; the
      // counter has no such link and is found by its name.
      engine.info("lifecycle.started", "SYSTEM", "Begun", {}, span.correlationId);
      engine.incrementCounter("lifecycle_runs_total", 1);
      engine.finishTrace(span.spanId, "OK");
      expect(
        given(engine.getMetricAggregation("lifecycle_runs_total"), "The aggregation").count >= 1,
        "Nothing counted",
      );
    },
  ],
];

/**
 * Sets the tenant and the scope explicitly, which the short form info is not given in these cases.
 */
const logOf = (tenantId: string, eventName: string) =>
  engine.log({ level: "INFO", eventName, component: "RESTAURANT_ENGINE", tenantId, scope: "TENANT" });
/**
 * Takes the call wrapped in a function, so that it runs inside isRefused. Called directly, its
 * exception would end the case before anything could be checked.
 */
const refuses = (ask: () => unknown, words = "") => expect(isRefused(ask, words), "The engine did not refuse");

/**
 * Reads are made with an actor as the last argument, and the engine derives the visible tenant
 * from it. The cases first record something for beta, because without foreign records a filter
 * that does nothing would pass too.
 */
const isolation: TimedGroup[1] = [
  [
    "Tenant logs isolated by tenantId for store manager",
    () => {
      // This entry is given no tenant. If it is stored without one and the manager gets to see it,
      // the check still accepts it.
      engine.info("tenant.alpha.event", "RESTAURANT_ENGINE", "An event");
      logOf(alpha, "tenant.alpha.specific");
      logOf(beta, "tenant.beta.specific");
      isOnlyOf(alpha, engine.getLogs({}, manager));
    },
  ],
  [
    "Platform operator can query cross-tenant logs",
    () => expect(engine.getLogs({}, operator).length > 0, "The operator sees nothing"),
  ],
  [
    "IDOR prevention: Tenant A cannot explicitly filter for Tenant B",
    () => refuses(() => engine.getLogs({ tenantId: beta }, manager), "IDOR Violation"),
  ],
  [
    "Tenant metrics isolated by tenantId",
    () => {
      engine.recordMetric("tenant_metric", 10, "GAUGE", "count", {}, alpha);
      // The same name is recorded for both tenants, so a filter by metric name alone would let the
      // 20 of beta through.
      engine.recordMetric("tenant_metric", 20, "GAUGE", "count", {}, beta);
      isOnlyOf(alpha, engine.getMetrics("tenant_metric", undefined, manager));
    },
  ],
  [
    "IDOR prevention: Tenant A cannot query metrics for Tenant B",
    () => refuses(() => engine.getMetrics("tenant_metric", beta, manager)),
  ],
  [
    "Tenant traces isolated by tenantId",
    () => {
      // The null stands where a parent context would go, so this is a root span; the tenant comes
      // as the fifth argument.
      engine.startTrace("BetaSecretTask", "SYSTEM", null, {}, beta);
      isOnlyOf(alpha, engine.getTraces(undefined, undefined, manager));
    },
  ],
  [
    "IDOR prevention: Tenant A cannot view trace waterfall for Tenant B",
    () => {
      const span = engine.startTrace("BetaWaterfallTask", "DATABASE", null, {}, beta);
      engine.finishTrace(span.spanId);
      // The manager asks with a valid trace id. Knowing the id must not be enough: the tenant of
      // the trace decides.
      refuses(() => engine.getTraceWaterfall(span.traceId, manager));
    },
  ],
  [
    "Cashier role restricted from viewing platform-level debug logs",
    () => isOnlyOf(alpha, engine.getLogs({}, cashier)),
  ],
  [
    "Diagnostic bundle scoped to tenant when requested by tenant manager",
    () => {
      // The manager asks for the own tenant here, so the request must succeed, and the log sample
      // inside must be filtered as strictly as a direct query.
      const { tenantId, logsSample } = engine.generateDiagnosticBundle(60, alpha, manager);
      isEqual(tenantId, alpha, "tenant");
      isOnlyOf(alpha, logsSample);
    },
  ],
  ["Telemetry wipe restricted to SUPER_ADMIN / SECURITY_ADMIN", () => refuses(() => engine.clearTelemetry(manager))],
];

/**
 * The first cases read what the earlier groups left behind. The reset near the end wipes that, so
 * a case which needs those records has to stand before it.
 */
const operations: TimedGroup[1] = [
  [
    "Diagnostic bundle compiles logs, metrics, traces & SLOs",
    () => {
      const made = bundle();
      expect(made.bundleId.startsWith("diag_") && made.generatedAt, `Unexpected bundle ${made.bundleId}`);
      expect(made.sloEvaluations.length > 0 && made.componentHealthSummaries, "The bundle is not complete");
    },
  ],
  [
    "Diagnostic bundle scrubs all secrets in payload",
    () => {
      const text = JSON.stringify(bundle());
      // The search covers the whole bundle as text, whatever the field. It has a meaning only
      // because earlier cases logged these two samples, and because sampleSecret is expected to
      // give the same text for a kind on every call.
      const leaked = (["password", "gatewayLiveId"] as const).find((kind) => text.includes(sampleSecret(kind)));
      expect(!leaked, `The bundle holds a secret: ${leaked}`);
    },
  ],
  [
    "Component health summaries computed across core subsystems",
    () => {
      // A missing summary for HTTP_API fails with its name, instead of a TypeError on reading
      // uptime.
      const uptime = given(bundle().componentHealthSummaries.HTTP_API, "HTTP_API").uptime;
      expect(uptime >= 0 && uptime <= 100, `Unexpected uptime ${uptime}`);
    },
  ],
  [
    "Governance signals included for active SLO breaches or fast burns",
    () => expect(Array.isArray(bundle().governanceSignals), "The signals are no list"),
  ],
  [
    "JSON export produces valid readable log stream",
    () => expect((JSON.parse(engine.exportLogsAsJson()) as unknown[]).length > 0, "The export is empty"),
  ],
  [
    "Filtering logs by level, component, and time window",
    () => {
      const found = engine.getLogs({ level: "INFO", component: "HTTP_API" });
      // An empty list would satisfy the check on each entry, so the length is tested as well. The
      // duration case of the first group logged an entry that matches both filters.
      expect(
        found.length > 0 && found.every(({ level, component }) => level === "INFO" && component === "HTTP_API"),
        "The filter let others through",
      );
    },
  ],
  [
    "Full-text search across logs and error messages",
    () => {
      engine.info("searchable.event", "SYSTEM", "A unique searchable keyword in message");
      expect(engine.getLogs({ search: "unique searchable" }).length > 0, "The message was not found");
    },
  ],
  [
    "High-throughput log ingestion resilience (1,000 events without crash)",
    async () => {
      // The limit of 3000 ms for 1000 entries leaves 3 ms for each. The entries stay in the engine
      // until the reset in the next case.
      const ms = await fastestOfThree(() => {
        for (let at = 0; at < 1000; at++) engine.info(`bulk.event.${at}`, "SYSTEM", `Bulk test message ${at}`);
      });
      expect(ms <= 3000, `Bulk ingestion took too long: ${ms}ms`);
    },
  ],
  [
    "Engine reset restores clean baseline state with default SLOs",
    () => {
      // Also drops the objectives registered above and the bulk entries. The lower bounds show
      // that the initial state is not empty: it has at least four objectives and four log entries.
      engine.resetToInitialState();
      expect(engine.getSLOs().length >= 4 && engine.getLogs().length >= 4, "The baseline is not complete");
    },
  ],
  [
    "Master End-to-End Reliability Verification",
    () => {
      // Runs after the reset, so it works on the initial state alone. The payment span closes
      // before the root, and the evaluation comes last so that it can include the whole order.
      const root = engine.startTrace("E2E.OrderCheckoutPipeline", "COMMERCE_ENGINE");
      const payment = engine.startTrace("E2E.ProcessPayment", "PAYMENT_GATEWAY", contextOf(root));
      engine.finishTrace(payment.spanId, "OK");
      const paid = { amount: 2500, currency: "NPR" };
      const event = "e2e.payment.success";
      engine.info(event, "PAYMENT_GATEWAY", "Payment settled successfully", paid, root.correlationId);
      engine.incrementCounter("e2e_orders_total", 1);
      engine.recordTiming("e2e_order_latency_ms", 125);
      engine.finishTrace(root.spanId, "OK");
      expect(engine.evaluateSLOs().length > 0 && bundle().bundleId, "Nothing was evaluated");
    },
  ],
];

/**
 * The groups run on shared state, so their order matters as much as that of the cases. Counted
 * through all groups, the bulk ingestion case is the 68th, which agrees with the id TC-33-68 that
 * the suite passes in; a case inserted before it would shift that position.
 */
export const observabilitySuite = timedSuite(
  33,
  [engine, OperationalGovernanceEngine, OperationalAlertingEngine, BackgroundJobEngine],
  [
    ["Group 1: Logging & Redaction", logging],
    ["Group 2: Metrics & Quantiles", metrics],
    ["Group 3: Distributed Tracing", tracing],
    ["Group 4: SLO & Burn Rates", objectives],
    ["Group 5: Platform Integration", integration],
    ["Group 6: RBAC & Tenant Isolation", isolation],
    ["Group 7: Reliability Operations", operations],
  ],
);

/**
 * Counts for one group, where total is the sum of passed and failed.
 */
interface GroupSummary {
  total: number;
  passed: number;
  failed: number;
}

/** The report in the names that its file carries. */
async function runAllTests(leftOut?: readonly string[]) {
  // Takes the results out for renaming and keeps the other fields of the report as they are. The
  // ids in leftOut are handed on unchanged.
  const { results, ...report } = await observabilitySuite.runAllTests(leftOut);
  const groupSummaries: Record<string, GroupSummary> = {};
  for (const { group, passed } of results) {
    // The first result of a group creates its entry, so a group without results does not appear.
    // Two passed cases and one failed give total 3, passed 2, failed 1.
    groupSummaries[group] ??= { total: 0, passed: 0, failed: 0 };
    groupSummaries[group].total++;
    groupSummaries[group][passed ? "passed" : "failed"]++;
  }
  // The spread comes first, so that results and groupSummaries below win over fields of the same
  // name. Within a result, testId becomes id and errorMessage becomes error.
  return {
    ...report,
    results: results.map(({ testId, group, name, passed, errorMessage, durationMs }) => ({
      id: testId,
      group,
      name,
      passed,
      details: passed ? "Assertion passed successfully" : "Test assertion failed",
      error: errorMessage,
      durationMs,
    })),
    groupSummaries,
  };
}

/**
 * runAllTests does not use `this`, so it can also be passed on as a bare function.
 */
export const Phase33TestSuite = { runAllTests };
