/** What the charts of a report draw. Their library is larger than the rest of a report, so `charts.tsx` fetches it. */
import { AreaChart, BarChart } from "@mantine/charts";
import { compactRupees, formatInr } from "../../shared/money.ts";
import { useNarrow } from "../kit/hooks/useNarrow.ts";
import styles from "./charts.module.css";

export interface Bar {
  label: string;
  /** Nothing is drawn for a day still to come. */
  value: number | null;
  /** Written above the bar: "Sun ₹27,447", "Aaj". */
  note?: string;
  /** `top` is the one bar spoken of, `open` is not over yet, `danger` wants attention. */
  look?: "top" | "open" | "danger";
}

export interface BarsProps {
  bars: readonly Bar[];
  height?: number;
  /** A dashed line across; its amount stands on it where no bars are, and else beside the title. */
  average?: number;
  /** What a bar shows, for its tooltip: "Sales". */
  name?: string;
  format?(value: number): string;
}

const looks = { top: "var(--chart-top)", open: "url(#open-bar)", danger: "var(--due)" };

/** One bar a day, a week or a month. */
export function Bars({ bars, height = 142, average, name = "Amount", format = formatInr }: BarsProps) {
  const isNarrow = useNarrow();
  const hasRoom = !isNarrow && bars.slice(-3).every(({ value }) => !value);
  const axes = quietAxes(bars.map(({ value }) => value ?? 0));
  // On a phone every fifth day of a month has room for its name; "25 Dec" takes that of two days.
  const isLong = bars.some(({ label }) => label.length > 3);
  const every = Math.ceil(bars.length / (isNarrow ? 7 : isLong ? 16 : 31));
  const data = bars.map((bar) => ({ ...bar, ...(bar.look && { color: looks[bar.look] }) }));
  const chart = (
    <BarChart
      h={height}
      data={data}
      dataKey="label"
      series={[{ name: "value", label: name, color: "var(--chart-bar)" }]}
      {...axes}
      xAxisProps={{ ...axes.xAxisProps, interval: every - 1 }}
      valueFormatter={format}
      referenceLines={
        average && !isNarrow
          ? [
              {
                y: average,
                color: "var(--text-2)",
                strokeDasharray: "4 3",
                ...(hasRoom && {
                  label: { value: `Average ${format(average)}`, position: "insideBottomRight", fontWeight: 500 },
                }),
              },
            ]
          : []
      }
      barProps={{
        radius: [2, 2, 0, 0],
        label: ((place: Place) => <Words place={place} text={bars[place.index ?? 0]?.note} bold />) as never,
      }}
      barChartProps={{ margin }}
      maxBarWidth={22}
    >
      <OpenPattern />
    </BarChart>
  );
  if (!average || hasRoom) return chart;
  return (
    <>
      <p className={styles.average}>Average {format(average)}</p>
      {chart}
    </>
  );
}

export interface TwinBar {
  label: string;
  before: number;
  now: number;
  /** What may still come on top. */
  expected?: number;
}

/** The same weeks or months beside those before, each with its amount on top. */
export function TwinBars({ bars, names, height = 212 }: TwinBarsProps) {
  const axes = quietAxes(bars.flatMap(({ before, now, expected = 0 }) => [before, now + expected]));
  // The hours of a day stand too close for an amount on each: only the highest one is named.
  const isDense = bars.length > (useNarrow() ? 4 : 8);
  const most = Math.max(...bars.map(({ now, expected = 0 }) => now + expected));
  const above = (series: string) => (place: Place) => {
    const { before = 0, now = 0, expected = 0 } = bars[place.index ?? 0] ?? {};
    // Stands on the upper one of two bars on each other.
    if (series !== "before" && (series === "expected") !== expected > 0) return null;
    const amount = series === "before" ? before : now + expected;
    if (isDense && (series === "before" || amount < most)) return null;
    return <Words place={place} text={amount ? shortRupees(amount) : ""} bold={series === "now"} />;
  };
  return (
    <BarChart
      h={height}
      data={bars as TwinBar[]}
      dataKey="label"
      series={[
        { name: "before", label: names.before, color: "var(--surface)", stackId: "before" },
        { name: "now", label: names.now, color: "var(--chart-bar)", stackId: "now" },
        { name: "expected", label: names.expected ?? "Expected", color: looks.open, stackId: "now" },
      ]}
      {...axes}
      valueFormatter={formatInr}
      barProps={({ name }) => ({
        label: above(name) as never,
        ...(name === "before" && { stroke: "var(--chart-bar)", strokeOpacity: 1, strokeWidth: 1 }),
      })}
      barChartProps={{ margin, barCategoryGap: "18%", barGap: isDense ? 1 : 4 }}
      maxBarWidth={52}
    >
      <OpenPattern />
    </BarChart>
  );
}

export interface TwinBarsProps {
  bars: readonly TwinBar[];
  names: { before: string; now: string; expected?: string };
  height?: number;
}

export interface LevelProps {
  points: readonly { label: string; value: number }[];
  /** What the line shows: "Cash and bank". */
  name: string;
  /** The one point spoken of, in red. */
  marked?: number;
  height?: number;
}

/** A level that steps from day to day, such as the cash that is there. */
export function Level({ points, name, marked, height = 170 }: LevelProps) {
  const axes = quietAxes(points.map(({ value }) => value));
  const mark = marked === undefined ? undefined : points[marked];
  return (
    <AreaChart
      h={height}
      data={points as LevelProps["points"][number][]}
      dataKey="label"
      series={[{ name: "value", label: name, color: "var(--chart-top)" }]}
      {...axes}
      xAxisProps={{ ...axes.xAxisProps, interval: Math.max(0, Math.ceil(points.length / 4) - 1) }}
      curveType="stepAfter"
      withDots={false}
      fillOpacity={0.07}
      withGradient={false}
      valueFormatter={formatInr}
      referenceDots={
        mark
          ? [
              {
                x: mark.label,
                y: mark.value,
                r: 4,
                color: "var(--due)",
                label: { value: formatInr(mark.value), position: "bottom", fontWeight: 700 },
              },
            ]
          : []
      }
      areaChartProps={{ margin: { ...margin, right: 20 } }}
    />
  );
}

/** Two bars side by side differ by a few thousand of a lakh. */
const shortRupees = (amount: number) => (amount < 1e5 ? compactRupees(amount) : `₹${(amount / 1e5).toFixed(2)}L`);

const axisWidth = 40;
const halfLetter = 3.4;
const margin = { top: 18, right: 0, bottom: 0, left: 0 };

const tick = { fontSize: 12, fontWeight: 500, fill: "var(--text-2)" };

/** Three thin lines with round amounts, whatever the figures; no frame and no strokes. */
function quietAxes(values: readonly number[]) {
  const lowest = Math.min(0, ...values);
  const highest = Math.max(0, ...values);
  const rough = Math.max(highest - lowest, 1) / 3;
  const power = 10 ** Math.floor(Math.log10(rough));
  const step = ([1, 2, 2.5, 5, 10].find((times) => times * power >= rough) ?? 10) * power;
  const ticks: number[] = [];
  for (let at = Math.floor(lowest / step); at <= Math.ceil(highest / step || 1); at++) ticks.push(at * step);
  return {
    gridAxis: "x" as const,
    tickLine: "none" as const,
    strokeDasharray: "0",
    gridColor: "var(--line)",
    gridProps: { syncWithTicks: true },
    yAxisProps: {
      width: axisWidth,
      domain: [ticks[0], ticks.at(-1)] as [number, number],
      ticks,
      tickFormatter: (value: number) => compactRupees(value).replace("₹", ""),
      tick,
      tickMargin: 6,
    },
    xAxisProps: { tick, tickMargin: 6, height: 22, axisLine: false },
  };
}

const OpenPattern = () => (
  <defs>
    <pattern id="open-bar" width={5} height={5} patternUnits="userSpaceOnUse" patternTransform="rotate(45)">
      <rect width={5} height={5} fill="var(--surface)" />
      <rect width={2.2} height={5} fill="var(--chart-bar)" />
    </pattern>
  </defs>
);

interface Place {
  x?: number;
  y?: number;
  width?: number;
  index?: number;
}

/** Above a bar, with a halo that keeps grid lines out of the figures; beside the axis it begins where the axis ends. */
const Words = ({ place: { x = 0, y = 0, width = 0 }, text, bold }: { place: Place; text?: string; bold?: boolean }) =>
  text ? (
    <text
      x={Math.max(x + width / 2, axisWidth + text.length * halfLetter)}
      y={y - 5}
      textAnchor="middle"
      fontSize={12}
      fontWeight={bold ? 700 : 500}
      fill={bold ? "var(--text)" : "var(--text-2)"}
      stroke="var(--surface)"
      strokeWidth={4}
      strokeLinejoin="round"
      paintOrder="stroke"
    >
      {text}
    </text>
  ) : null;
