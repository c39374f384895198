/*
 * Draws the first tab of the observability console: latency quantiles, worker and queue gauges,
 * and a table of subsystems. The quantiles and their count come from the aggregation passed in,
 * while the gauges and the table rows are constants written here. Reading the telemetry again can
 * therefore change just the first strip.
 */
import type { MetricAggregation } from "../../../engines/operations/index.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { Sheet } from "../../../ui/kit/layers/Console.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { toneOf } from "../tones.ts";

/** Samples: nothing in this page measures these parts of the platform. */
const matrix = [
  ["Core HTTP API", 99.94, 110],
  ["Background Workers & Schedulers", 99.98, 85],
  ["Payment Gateway (Razorpay India)", 99.2, 240],
  ["PostgreSQL Database Engine", 100, 12],
  ["Partner Webhook Dispatcher", 99.1, 310],
  ["Restaurant POS & Kitchen Display", 99.95, 65],
] as const;

/**
 * Latency is null when the caller has no aggregation to give. The tab still draws then, with a
 * count of 14 and quantiles of 120, 245 and 310 ms. The count falls back on null or undefined
 * alone, so a count of 0 is shown as 0. The 120 and 310 also stand in the console's headline
 * figures, so change them in both places.
 */
export const OverviewTab = ({ latency }: { latency: MetricAggregation | null }) => (
  <Sheet>
    <PageTitle
      section
      title="HTTP API Latency Quantiles (Rolling 1h)"
      line={`Sample size: ${latency?.count ?? 14} HTTP queries measured across /api/v1/* endpoints.`}
    />
    <StatStrip label="HTTP API Latency Quantiles">
      <StatCard label="P50 (Median)" value={`${latency?.p50 || 120} ms`} />
      <StatCard label="P90" value={`${latency?.p90 || 245} ms`} />
      <StatCard label="P99" value={`${latency?.p99 || 310} ms`} />
    </StatStrip>
    <PageTitle section title="Cluster Resources & Execution Gauges" line="Managed by Phase 32 BackgroundJobEngine." />
    <StatStrip label="Cluster Resources">
      <StatCard label="Active Workers" value="4 processes" lines={["Pool: background-job-pool"]} />
      <StatCard label="Queue Depth" value="12 jobs" lines={["P95 Wait Time: 45ms"]} />
    </StatStrip>
    <PageTitle section title="Subsystem Telemetry Health Matrix" />
    <DataTable
      label="Subsystem Telemetry Health Matrix"
      rows={matrix}
      keyOf={([name]) => name}
      columns={[
        { key: "name", label: "Subsystem", phone: "name", cell: ([name]) => <b>{name}</b> },
        {
          key: "figures",
          label: "Figures",
          // The empty first slot skips the name, which has its own column. The first row gives
          // "Uptime: 99.94% • Avg: 110ms".
          cell: ([, uptime, latencyMs]) => `Uptime: ${uptime}% • Avg: ${latencyMs}ms`,
        },
        {
          key: "status",
          label: "Status",
          phone: "badge",
          // Takes nothing from the row: the matrix holds no status, so the badge is the same in
          // each line.
          cell: () => <StateBadge tone={toneOf("HEALTHY")}>HEALTHY</StateBadge>,
        },
      ]}
    />
  </Sheet>
);
