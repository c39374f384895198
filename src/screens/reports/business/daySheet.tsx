/** One day on one sheet, beside the same weekday of last week. */
import { profitIn } from "../../../engines/account/profit.ts";
import {
  buildDailySummaryReport,
  buildPaymentReport,
  buildSalesReport,
  type SalesReport,
  salesByHour,
} from "../../../engines/reports/index.ts";
import { addDays, type DayKey } from "../../../shared/days.ts";
import { formatInr, roundPaise, sumOf } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { Hisab, type HisabLine } from "../../../ui/kit/figures/Hisab.tsx";
import { InkStat, StatCard } from "../../../ui/kit/figures/StatCard.tsx";
import { ChartBox, Ranks, TwinBars } from "../../../ui/reports/charts.tsx";
import styles from "./Business.module.css";
import { givenBackPart } from "./parts.tsx";
import { type Ask, type Sheet, sheetTable } from "./sheet.ts";

interface DayLine extends HisabLine {
  name: string;
  note?: string;
}

interface Group {
  title: string;
  lines: readonly DayLine[];
  total?: string;
}

export function daySheet({ filter, role, open }: Ask): Sheet {
  const { businessId, startDate: day = "" } = filter;
  const weekAgo = addDays(day, -7);
  const salesOf = (of: DayKey) => buildSalesReport({ businessId, preset: "CUSTOM", startDate: of, endDate: of }, role);
  const report = buildDailySummaryReport(businessId, day, role);
  const now = salesOf(day);
  const before = salesOf(weekAgo);
  const names = { before: wordOf(weekAgo), now: wordOf(day) };
  const isCompared = before.summary.invoiceCount > 0;
  const then = (text: string) => (isCompared ? [`${text} then`] : []);
  const profitOn = (of: DayKey) => profitIn(businessId, of, of).profit;

  const sales: Group[] = [howPaid(now, before), howPriced(now, before)].map((group) => ({
    ...group,
    lines: group.lines.map((line) => ({ ...line, onOpen: () => open("SALES", day) })),
  }));
  const money: Group = {
    title: "Paisa",
    total: "Cash aur bank",
    lines: moneyOf(report, buildPaymentReport(filter, role)).map((line) => ({
      ...line,
      onOpen: () => open("PAYMENTS", day),
    })),
  };
  const standing: Group = { title: "Baaki aur maal", lines: standingOf(report, now.sold.credit, open) };

  return {
    figures: (
      <>
        <InkStat
          label={`Bikri, ${names.now}`}
          amount={now.sold.amount}
          onClick={() => open("SALES", day)}
          parts={[
            ...(isCompared
              ? ([
                  [names.before, formatInr(before.sold.amount)],
                  ["Farak", withSign(roundPaise(now.sold.amount - before.sold.amount))],
                ] as const)
              : []),
            ...givenBackPart(now.summary.givenBack),
          ]}
        />
        <StatCard
          label="Bills"
          value={String(now.summary.invoiceCount)}
          lines={then(String(before.summary.invoiceCount))}
        />
        <StatCard
          label="Average bill"
          value={formatInr(now.sold.average, "whole")}
          lines={then(formatInr(before.sold.average, "whole"))}
        />
        <StatCard
          label="Est. profit"
          value={formatInr(profitOn(day))}
          tone={profitOn(day) < 0 ? "due" : "plain"}
          lines={then(formatInr(profitOn(weekAgo)))}
        />
      </>
    ),
    drawing: (
      <>
        {now.summary.invoiceCount > 0 && (
          <div className={styles.pictures}>
            <ChartBox title="Sales by hour" legend={isCompared ? names : { now: names.now }}>
              <TwinBars
                names={names}
                bars={hoursOf(salesByHour(businessId, day, role), salesByHour(businessId, weekAgo, role))}
                height={170}
              />
            </ChartBox>
            <ChartBox title="Top items">
              <Ranks
                items={now.byProduct
                  .map(({ productName: name, billedSales: value }) => ({ name, value: roundPaise(value) }))
                  .filter(({ value }) => value > 0)
                  .sort((a, b) => b.value - a.value)
                  .slice(0, 5)}
              />
            </ChartBox>
          </div>
        )}
        <div className={styles.groups}>
          <div>
            {sales.map((group) => (
              <Hisab key={group.title} {...group} heads={isCompared ? [names.now, names.before] : []} compares />
            ))}
          </div>
          <Hisab {...money} />
          <Hisab {...standing} heads={["Aaj tak"]} empty="Abhi kuch baaki nahi, aur koi maal nahi." />
        </div>
      </>
    ),
    tables: [],
    file: sheetTable("Daily Summary Report", rowsOf([...sales, money, standing]), (column) => ({
      name: "Summary",
      keyOf: ({ key }) => key,
      empty: "",
      columns: [
        column.name("What", ({ name }) => name),
        column.text("Book", ({ title }) => title),
        column.rupees("Amount", ({ amount }) => amount),
        column.text("Note", ({ note }) => note),
      ],
    })),
  };
}

/** "Sat 26 Dec" */
const wordOf = (day: DayKey): string =>
  new Date(`${day}T12:00:00`)
    .toLocaleDateString("en-IN", { weekday: "short", day: "numeric", month: "short" })
    .replace(",", "");

const withSign = (amount: number): string => `${amount > 0 ? "+" : ""}${formatInr(amount)}`;

/** A second column only where there was something then. */
const beside = (before: SalesReport, now: number, then: number): number[] =>
  before.summary.invoiceCount > 0 ? [now, then] : [now];

/** How customers paid for what was sold, and what was given back for bills of earlier days. */
function howPaid(now: SalesReport, before: SalesReport): Group {
  const parts = ({ sold, summary }: SalesReport) => {
    const digital = roundPaise(sold.upi + sold.card + sold.bank);
    const { cash, credit, elsewhere } = sold;
    const back = roundPaise(summary.netSales - cash - digital - credit - elsewhere);
    return { cash, digital, credit, elsewhere, back };
  };
  const today = parts(now);
  const then = parts(before);
  const line = (name: string, part: keyof typeof today) => ({ name, amounts: beside(before, today[part], then[part]) });
  return {
    title: "Bikri",
    total: "Net sales",
    lines: [
      line("Cash sales", "cash"),
      line("UPI, card, bank sales", "digital"),
      line("Udhaar sales", "credit"),
      line("Alag se mila", "elsewhere"),
      line("Purana wapas", "back"),
    ],
  };
}

/** From the prices of the day's own goods to what was asked for them. GST that the prices hold already is not added again. */
function howPriced(now: SalesReport, before: SalesReport): Group {
  const parts = ({ sold }: SalesReport) => {
    const { gross, discount, tax, roundOff: rounding, amount } = sold;
    const added = roundPaise(amount - gross + discount - rounding);
    const gst = tax < 0 ? Math.max(tax, Math.min(0, added)) : Math.min(tax, Math.max(0, added));
    return { gross, discount: 0 - discount, gst, charges: roundPaise(added - gst), rounding };
  };
  const today = parts(now);
  const then = parts(before);
  const line = (name: string, part: keyof typeof today) => ({ name, amounts: beside(before, today[part], then[part]) });
  const inPrices = roundPaise(now.sold.tax - today.gst);
  return {
    title: "Discount aur GST",
    total: "Bikri",
    lines: [
      { ...line("Gross sales", "gross"), ...(inPrices > 0 && { note: `Isme GST ${formatInr(inPrices)}` }) },
      line("Discount", "discount"),
      line("GST", "gst"),
      line("Other charges", "charges"),
      line("Round off", "rounding"),
    ],
  };
}

type DayReport = ReturnType<typeof buildDailySummaryReport>;

/** From the morning's money to the evening's, the owner's own included. */
function moneyOf(
  { liquidity, expenses, purchases }: DayReport,
  { summary: moved }: ReturnType<typeof buildPaymentReport>,
): DayLine[] {
  const { outstandingExpenses } = expenses;
  return [
    { name: "In the morning", amounts: [liquidity.openingEstimatedCash] },
    { name: "Bills par mila", amounts: [moved.posDirectCollectionsTotal] },
    { name: "Udhaar wapas", amounts: [moved.customerCollectionsTotal] },
    ...moved.otherTotals.map(({ purpose, amount }) => ({ name: purpose || "Other", amounts: [amount] })),
    {
      name: "Suppliers ko diya",
      amounts: [0 - moved.supplierPaymentsTotal],
      note: purchases.purchaseCount
        ? `${countOf(purchases.purchaseCount, "purchase")}, ${formatInr(purchases.netPurchases)}`
        : "",
    },
    {
      name: "Kharche me gaya",
      amounts: [0 - moved.expensePaymentsTotal],
      note: outstandingExpenses ? `${formatInr(outstandingExpenses)} abhi dena hai` : "",
    },
  ];
}

/** What stands now, whichever day is looked at; that day's part of it stands beneath. */
function standingOf(
  { partyPosition, purchases, inventory }: DayReport,
  givenOnKhata: number,
  open: Ask["open"],
): DayLine[] {
  const said = (parts: readonly (readonly [word: string, amount: number | string])[]) =>
    parts
      .filter(([, amount]) => amount && amount !== "0")
      .map(([word, amount]) => `${word} ${typeof amount === "number" ? formatInr(amount) : amount}`)
      .join(", ");
  return [
    {
      name: "Stock value",
      amounts: [inventory.totalStockValuation],
      note: said([
        ["Bika", inventory.itemsSold],
        ["Wapas aaya", inventory.itemsReturned],
        ["Aaya", inventory.itemsPurchased],
        ["Theek kiya", inventory.adjustments],
      ]),
      onOpen: () => open("INVENTORY"),
    },
    {
      name: "Lena baaki, all customers",
      amounts: [partyPosition.totalNetOutstandingReceivable],
      note: said([
        ["Diya", givenOnKhata],
        ["wapas", partyPosition.receivablesCollectedToday],
      ]),
      onOpen: () => open("RECEIVABLES"),
    },
    {
      name: "Dena baaki, all suppliers",
      amounts: [partyPosition.totalNetOutstandingPayable],
      note: said([
        ["Purchases on credit", purchases.creditPurchases],
        ["GST on purchases", purchases.taxes],
      ]),
      onOpen: () => open("PAYABLES"),
    },
  ];
}

/** From the first hour that sold something to the last, of both days. */
function hoursOf(now: readonly number[], before: readonly number[]) {
  const open = now.flatMap((amount, hour) => (amount || before[hour] ? [hour] : []));
  const first = open[0] ?? 0;
  return Array.from({ length: (open.at(-1) ?? 0) - first + 1 }, (_, at) => {
    const hour = first + at;
    const label = at === 0 ? `${hour % 12 || 12} ${hour < 12 ? "am" : "pm"}` : String(hour % 12 || 12);
    return { label, before: before[hour]!, now: now[hour]! };
  });
}

const rowsOf = (groups: readonly Group[]) =>
  groups.flatMap(({ title, lines, total }) => {
    const rows = lines.map(({ name, note = "", amounts }) => ({ name, note, amount: amounts[0] ?? 0 }));
    const sum = { name: total ?? "", note: "", amount: sumOf(rows, ({ amount }) => amount) };
    return [...rows, ...(total ? [sum] : [])].map((row) => ({ ...row, title, key: `${title} ${row.name}` }));
  });
