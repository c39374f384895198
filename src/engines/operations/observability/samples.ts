/** What the page begins with: four objectives, and a quarter of an hour of one restaurant's telemetry as a sample. */
import { nowMs } from "../../../shared/clock.ts";
import type { MetricPoint, ObservabilityLogEntry, SLODefinition, Telemetry, TraceSpan } from "./types.ts";

/**
 * A LATENCY objective is judged by the points named in `metricName`, the other types by the logs
 * of their `component`; there `metricName` has no effect, and descriptions are never evaluated. On
 * the samples, one latency of 14 is above 300, so 13 / 14 = 92.86% misses the target of 95 and
 * that objective starts as BREACHED. The other three find no logs of their component and start at
 * 100%. Ids must differ, since they are the keys in memory, and the objects are put there
 * uncopied, so changing one in place changes this list too.
 */
export const defaultObjectives: readonly SLODefinition[] = [
  {
    id: "slo_api_availability",
    name: "Core HTTP API Availability",
    description: "99.9% of all HTTP requests must return non-5xx response codes within the rolling window",
    targetPercentage: 99.9,
    timeWindowMinutes: 60,
    metricName: "http_requests_total",
    type: "AVAILABILITY",
    component: "HTTP_API",
  },
  {
    id: "slo_api_latency_p95",
    name: "API Latency P95 Under 300ms",
    description: "95% of API requests must complete with latency under 300ms",
    targetPercentage: 95,
    timeWindowMinutes: 60,
    metricName: "http_request_duration_ms",
    type: "LATENCY",
    thresholdValue: 300,
    component: "HTTP_API",
  },
  {
    id: "slo_durable_jobs_success",
    name: "Durable Job Execution Success Rate",
    description: "99.5% of durable background jobs must succeed without dead-letter exhaustion",
    targetPercentage: 99.5,
    timeWindowMinutes: 1440,
    metricName: "job_execution_total",
    type: "JOB_SUCCESS",
    component: "BACKGROUND_WORKER",
  },
  {
    id: "slo_webhook_delivery_success",
    name: "Outbound Webhook Delivery Reliability",
    description: "99.0% of partner & payment webhooks must be acknowledged within SLA",
    targetPercentage: 99,
    timeWindowMinutes: 1440,
    metricName: "webhook_delivery_total",
    type: "WEBHOOK_DELIVERY",
    component: "WEBHOOK_DISPATCHER",
  },
];

/**
 * Owner of the sample trace, the latencies and three of the four logs. The remaining log and the
 * two gauges belong to no tenant, so staff of this tenant do not see them.
 */
const tenantId = "tenant_restaurant_alpha";

/**
 * Builds new records with each call, dated back from the current time, so that they fall inside
 * the objectives' windows whenever the page is opened. They go into memory directly, past `log`
 * and `recordMetric`: nothing is masked or given an id on the way, so ids must be unique and
 * values harmless as written here.
 */
export function baselineTelemetry(): Telemetry {
  // Read once, so that all samples are dated from the same moment and the gaps between them are
  // exact.
  const now = nowMs();
  const ago = (seconds: number) => new Date(now - seconds * 1000).toISOString();
  // Built once and used twice: the list by trace and the map by span id hold the same objects, so
  // a change made through one is seen through the other. The key of the trace must equal the
  // `traceId` inside the spans.
  const spans = sampleTrace(ago);
  return {
    logs: sampleLogs(ago),
    metrics: sampleMetrics(ago),
    traces: new Map([["trc_ord_771", spans]]),
    spans: new Map(spans.map((span) => [span.spanId, span])),
  };
}

type Ago = (seconds: number) => string;

/**
 * Oldest first, one a minute. Only 310 is above the 300 ms limit of the latency objective.
 */
const latencies = [42, 65, 88, 120, 155, 180, 210, 245, 290, 310, 85, 92, 110, 135];

/**
 * The order has to be oldest first, because new points are added at the end and the front is
 * dropped when the list is full. The first latency is 14 * 60 = 840 seconds old, the last 60, and
 * the gauges follow at 10 and 8. `as const` keeps the type from widening to any string inside
 * `map`, which `MetricPoint` would not accept.
 */
const sampleMetrics = (ago: Ago): MetricPoint[] => [
  ...latencies.map((value, at) => ({
    id: `met_lat_${at}`,
    name: "http_request_duration_ms",
    type: "HISTOGRAM" as const,
    value,
    unit: "ms",
    timestamp: ago((latencies.length - at) * 60),
    tenantId,
    labels: { route: "/api/v1/orders", status: 200, method: "POST" },
  })),
  {
    id: "met_workers_gauge",
    name: "active_workers_count",
    type: "GAUGE",
    value: 4,
    unit: "count",
    timestamp: ago(10),
    tenantId: null,
    labels: { cluster: "default", pool: "general" },
  },
  {
    id: "met_queue_depth_gauge",
    name: "queue_depth_count",
    type: "GAUGE",
    value: 12,
    unit: "count",
    timestamp: ago(8),
    tenantId: null,
    labels: { priority: "NORMAL" },
  },
];

/** The oldest stands first, so that the newest of them is the first to give way. */
const sampleLogs = (ago: Ago): ObservabilityLogEntry[] => [
  {
    id: "log_seed_1",
    timestamp: ago(250),
    level: "INFO",
    eventName: "system.startup.ready",
    component: "SYSTEM_GOVERNANCE",
    source: "ClusterBootstrapper",
    correlationId: "corr_boot_001",
    tenantId: null,
    scope: "PLATFORM",
    result: "SUCCESS",
    metadata: { runtimeVersion: "v20.x", environment: "production", activeServices: 14 },
  },
  {
    id: "log_seed_2",
    timestamp: ago(180),
    level: "INFO",
    eventName: "auth.session.created",
    component: "AUTH_SERVICE",
    source: "AuthGuard",
    correlationId: "corr_auth_882",
    requestId: "req_auth_882",
    tenantId,
    scope: "TENANT",
    actor: { actorId: "user_owner_01", role: "STORE_MANAGER", tenantId, actorType: "STAFF" },
    durationMs: 45,
    result: "SUCCESS",
    metadata: { loginMethod: "PASSWORD_HASH_VERIFIED", ipMasked: "192.168.1.xxx" },
  },
  {
    id: "log_seed_3",
    timestamp: ago(120),
    level: "WARN",
    eventName: "payment.webhook.signature_retry",
    component: "PAYMENT_GATEWAY",
    source: "RazorpayWebhookReceiver",
    correlationId: "corr_pay_901",
    requestId: "req_pay_901",
    tenantId,
    scope: "TENANT",
    durationMs: 210,
    result: "RETRY_SCHEDULED",
    errorCategory: "NETWORK_TIMEOUT",
    errorMessage: "Webhook signature verification latency exceeded 200ms threshold",
    metadata: { attempt: 1, provider: "RAZORPAY_INDIA", payloadScrubbed: true },
  },
  {
    id: "log_seed_4",
    timestamp: ago(60),
    level: "INFO",
    eventName: "order.placed.dispatched",
    component: "RESTAURANT_ENGINE",
    source: "KitchenDisplayRouter",
    correlationId: "corr_order_771",
    traceId: "trc_ord_771",
    spanId: "spn_ord_root",
    tenantId,
    scope: "TENANT",
    durationMs: 82,
    result: "SUCCESS",
    metadata: { orderId: "ORD-2026-0042", totalAmount: 1840, itemCount: 4 },
  },
];

/**
 * One order as a root span with two children that name it as their parent. The fourth sample log
 * carries the same trace, root span and correlation id, so a search for any of these leads from
 * the log to the trace; change them together.
 */
const sampleTrace = (ago: Ago): TraceSpan[] => {
  const ofOrder = { traceId: "trc_ord_771", status: "OK", tenantId, correlationId: "corr_order_771" };
  // Durations are written by hand and have to agree with the times: 61 to 60 seconds ago is 1000
  // ms, 60.8 to 60.55 is 250 and 60.3 to 60.1 is 200. Both children and both events lie within the
  // root's second, and the children do not overlap.
  return [
    {
      ...ofOrder,
      spanId: "spn_ord_root",
      name: "RestaurantOrder.CreatePipeline",
      component: "RESTAURANT_ENGINE",
      startTime: ago(61),
      endTime: ago(60),
      durationMs: 1000,
      tags: { "http.method": "POST", "http.route": "/api/v1/restaurant/orders" },
      events: [
        { name: "validation.complete", timestamp: ago(60.9) },
        { name: "kot.generated", timestamp: ago(60.4) },
      ],
    },
    {
      ...ofOrder,
      spanId: "spn_ord_db_insert",
      parentSpanId: "spn_ord_root",
      name: "PostgreSQL.InsertOrderRecord",
      component: "DATABASE",
      startTime: ago(60.8),
      endTime: ago(60.55),
      durationMs: 250,
      tags: { "db.system": "postgresql", "db.table": "restaurant_orders" },
      events: [],
    },
    {
      ...ofOrder,
      spanId: "spn_ord_job_enqueue",
      parentSpanId: "spn_ord_root",
      name: "BackgroundJobEngine.EnqueueReceiptPrint",
      component: "SCHEDULER",
      startTime: ago(60.3),
      endTime: ago(60.1),
      durationMs: 200,
      tags: { "job.type": "PRINT_RECEIPT_JOB", "job.priority": "HIGH" },
      events: [],
    },
  ];
};
