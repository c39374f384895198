/** A report: period, answer, drawings and tables, which print and export as they stand. */
import { Select } from "@mantine/core";
import { useState } from "react";
import { formatInr, sumOf } from "../../shared/money.ts";
import { SearchBox } from "../../ui/kit/fields/SearchBox.tsx";
import { InkStat, StatCard } from "../../ui/kit/figures/StatCard.tsx";
import { spanText } from "../../ui/kit/hooks/days.ts";
import { PageBar } from "../../ui/kit/layers/PageHeader.tsx";
import { type Bar, Bars, ChartBox, Charts, Level, Ranks, TwinBars } from "../../ui/reports/charts.tsx";
import { type ChosenPeriod, PeriodBar } from "../../ui/reports/PeriodBar.tsx";
import { ReportFrame } from "../../ui/reports/ReportFrame.tsx";
import { reportTable } from "../../ui/reports/reportTable.ts";

const reports = ["Day Summary", "Sales", "Purchases", "Stock", "Kharcha", "Payments", "Customers", "Lena baaki"];
const presets = [
  "Today",
  "Yesterday",
  "This Week",
  "This Month",
  "Last Month",
  "This Quarter",
  "This Year",
  "CUSTOM",
].map((name) => ({ value: name, label: name === "CUSTOM" ? "Custom Date Range" : name }));

const days: Bar[] = Array.from({ length: 31 }, (_, at) => ({
  label: String(at + 1),
  value: at < 26 ? 15000 + ((at * 7919) % 13000) : null,
  ...(at === 5 && { value: 28447, look: "top" as const, note: "Sun ₹28,447" }),
  ...(at === 25 && { look: "open" as const, note: "Aaj" }),
}));

const products = [
  { name: "Chakki Atta 5 kg", sold: 288, discount: 0, net: 70560 },
  { name: "Basmati Rice", sold: 366, discount: 950, net: 45898 },
  { name: "Sarson Tel 1 L", sold: 251, discount: 190, net: 43286 },
  { name: "Desi Ghee 500 ml", sold: 114, discount: 0, net: 40698 },
];

const tables = [
  reportTable({
    name: "Products",
    rows: products,
    keyOf: ({ name }) => name,
    columns: [
      { key: "name", label: "Product", phone: "name", value: ({ name }) => name },
      { key: "sold", label: "Sold", number: true, value: ({ sold }) => sold },
      { key: "discount", label: "Discount", rupees: true, phone: "hidden", value: ({ discount }) => discount },
      { key: "net", label: "Net sales", rupees: true, phone: "amount", value: ({ net }) => net },
    ],
    sums: ["Total", undefined, 1140, sumOf(products, ({ net }) => net)],
    empty: "Is period me koi bill nahi hai.",
  }),
  reportTable({
    name: "Days",
    rows: days.filter(({ value }) => value),
    keyOf: ({ label }) => label,
    columns: [
      { key: "day", label: "Day", phone: "name", value: ({ label }) => label },
      { key: "net", label: "Net sales", rupees: true, phone: "amount", value: ({ value }) => value ?? 0 },
    ],
    empty: "Is period me koi bill nahi hai.",
  }),
];

export function ReportPlate() {
  const [report, setReport] = useState("Sales");
  const [period, setPeriod] = useState<ChosenPeriod>({ preset: "This Month", startDate: "", endDate: "" });
  const [search, setSearch] = useState("");
  return (
    <>
      <PageBar name="Reports" onBack={() => {}} />
      <ReportFrame
        name={report}
        shopName="Shree Balaji Kirana Store"
        dates={spanText("2026-12-01", "2026-12-31")}
        tabs={{ items: reports, value: report, onChange: setReport }}
        period={
          <PeriodBar
            presets={presets}
            usual={5}
            value={period}
            onChange={setPeriod}
            dates={spanText("2026-12-01", "2026-12-31")}
          />
        }
        filters={
          <>
            <Select aria-label="Payment" data={["All payments", "Cash", "UPI"]} defaultValue="All payments" />
            <SearchBox value={search} onChange={setSearch} placeholder="Bill, customer, mobile" />
          </>
        }
        refusal={report === "Purchases" ? "Aapko yeh report dekhne ki ijazat nahi hai." : undefined}
        figures={
          <>
            <InkStat
              label="Sales · 768 bills"
              amount={516112}
              parts={[
                ["Cash", "₹1,91,994"],
                ["UPI", "₹2,60,807"],
              ]}
            />
            <StatCard label="vs 1 – 26 Nov" value="+4.3%" tone="paid" lines={["₹4,94,772 then"]} />
            <StatCard label="Udhaar baaki" value="₹42,150" tone="due" lines={["31 bills"]} />
          </>
        }
        tables={tables}
        csv="sales_december"
      >
        <ChartBox title="Sales by day">
          <Bars bars={days} average={19650} name="Sales" />
        </ChartBox>
        {report === "Day Summary" && (
          <Charts>
            <ChartBox
              title="Sales by week"
              note={`${formatInr(21340)} ahead of November`}
              legend={{ before: "November", now: "December", expected: "Expected" }}
            >
              <TwinBars
                names={{ before: "November", now: "December" }}
                bars={[
                  { label: "1 – 7", before: 149000, now: 151000 },
                  { label: "8 – 14", before: 129000, now: 133000 },
                  { label: "15 – 21", before: 124000, now: 98000, expected: 45000 },
                ]}
              />
            </ChartBox>
            <ChartBox title="What earns most" note="Munafa by item">
              <Ranks items={products.map(({ name, net }) => ({ name, value: net / 6 }))} />
            </ChartBox>
            <ChartBox title="Cash, next 30 days" note="Lowest ₹39,162 on 5 Jan">
              <Level
                name="Cash and bank"
                marked={9}
                points={Array.from({ length: 30 }, (_, at) => ({
                  label: `${at + 1} Jan`,
                  value: at === 9 ? 39162 : 90000 + ((at * 7919) % 40000),
                }))}
              />
            </ChartBox>
          </Charts>
        )}
      </ReportFrame>
    </>
  );
}
