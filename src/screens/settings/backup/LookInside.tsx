/*
 * Shows one set of books as totals, a daily chart and six tables, either from the live business or
 * from an opened file. The dataset is taken once for each source, then narrowed by search text and
 * day range into the found lists. Their lengths label the table chips and, for a file, decide
 * which tables are offered at all. The column lists at the top are fixed and built from small
 * helpers, so the component just picks a table and hands over its rows. Nothing here writes to the
 * books.
 */
import { useMemo, useState } from "react";
import type {
  BusinessDataset,
  DailyBill,
  DailyResult,
  PayableRow,
  StaffRow,
  StockRow,
  UdhaariRow,
} from "../../../engines/workbook/index.ts";
import { dayText } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { Bars, ChartBox } from "../../../ui/reports/charts.tsx";
import styles from "./Backup.module.css";

/**
 * Each entry pairs a label with the function that reads its figure from a day. The chips, the
 * chart title and the bars all draw on this table, so a further entry becomes a further chart
 * without other changes.
 */
const charts = {
  pnl: { label: "Profit", of: ({ netProfit }: DailyResult) => netProfit },
  sales: { label: "Sales", of: ({ revenue }: DailyResult) => revenue },
  expenses: { label: "Kharcha", of: ({ expenses }: DailyResult) => expenses },
};
type ChartView = keyof typeof charts;

/**
 * Names the tables. The value of each chip, the chosen state and the conditions that draw the
 * tables must agree on these words.
 */
type Sheet = "bills" | "days" | "udhaar" | "vendors" | "stock" | "staff";

/**
 * Builds a money column from a function that reads the number. The comma in the type parameter is
 * needed in a TSX file, where a bare one would be read as the start of an element.
 */
const amount = <T,>(key: string, label: string, of: (row: T) => number): Column<T> => ({
  key,
  label,
  number: true,
  cell: (row) => formatInr(of(row)),
});
/**
 * Builds a column whose cell is shown as it comes. The extra settings are spread last, so they can
 * add to or override key, label and cell.
 */
const text = <T,>(key: string, label: string, of: (row: T) => string | number, more: Partial<Column<T>> = {}) =>
  ({ key, label, cell: of, ...more }) as Column<T>;
/**
 * Works for any row type with a date field. Each call returns a new column object, so one table
 * can extend it without touching another.
 */
const day = <T extends { date: string }>() => text<T>("date", "Date", ({ date }) => dayText(date), { tight: true });
const last = <T extends { lastDate: string }>() =>
  text<T>("last", "Last date", ({ lastDate }) => dayText(lastDate), { tight: true });

/**
 * The phone setting gives a column its part in the narrow layout: here the customer is the name,
 * the bill number stands beside it and the total is the amount. The amount helper takes no extra
 * settings, so the total is spread into a new object to receive one.
 */
const billColumns: Column<DailyBill>[] = [
  day(),
  text("bill", "Bill", ({ billNo }) => billNo, { phone: "beside", tight: true }),
  text("customer", "Customer", ({ customer }) => customer, { phone: "name" }),
  text("items", "Items", ({ items }) => items),
  { ...amount("total", "Total", ({ total }) => total), phone: "amount" },
  amount("udhaar", "Udhaar", ({ udhaari }) => udhaari),
  text("mode", "Mode", ({ mode }) => mode),
];

/**
 * A day has no person to name it, so the date column itself takes the name part, added over what
 * the day helper returns.
 */
const dayColumns: Column<DailyResult>[] = [
  { ...day(), phone: "name" },
  text("bills", "Bills", ({ billCount }) => billCount, { number: true }),
  amount("sales", "Sales", ({ revenue }) => revenue),
  amount("goods", "Goods", ({ cogs }) => cogs),
  amount("spent", "Kharcha", ({ expenses }) => expenses),
  { ...amount("profit", "Profit", ({ netProfit }) => netProfit), phone: "amount" },
];

/**
 * The outstanding sum takes the amount part, not the sum given, so a narrow screen shows what is
 * still owed.
 */
const udhaarColumns: Column<UdhaariRow>[] = [
  text("name", "Customer", ({ customerName }) => customerName, { phone: "name" }),
  text("phone", "Mobile", ({ phone }) => phone, { phone: "beside" }),
  amount("given", "Given", ({ totalCredit }) => totalCredit),
  amount("paid", "Paid", ({ paidAmount }) => paidAmount),
  { ...amount("due", "Baaki", ({ pendingUdhaari }) => pendingUdhaari), phone: "amount" },
  last(),
];

const vendorColumns: Column<PayableRow>[] = [
  text("name", "Vendor", ({ vendorName }) => vendorName, { phone: "name" }),
  text("kind", "Category", ({ category }) => category, { phone: "beside" }),
  amount("bought", "Bought", ({ totalPurchases }) => totalPurchases),
  amount("paid", "Paid", ({ paidAmount }) => paidAmount),
  { ...amount("due", "To pay", ({ pendingDue }) => pendingDue), phone: "amount" },
  last(),
];

/**
 * Quantity and unit are joined into one text, 5 and kg giving "5 kg", while the column is still
 * marked as a number.
 */
const stockColumns: Column<StockRow>[] = [
  text("name", "Item", ({ itemName }) => itemName, { phone: "name" }),
  text("kind", "Category", ({ category }) => category, { phone: "beside" }),
  text("quantity", "Quantity", ({ quantity, unit }) => `${quantity} ${unit}`, { number: true }),
  amount("buying", "Buying rate", ({ buyingRate }) => buyingRate),
  amount("selling", "Selling rate", ({ sellingRate }) => sellingRate),
  { ...amount("value", "Value", ({ stockValue }) => stockValue), phone: "amount" },
];

/**
 * What remains to be paid is read from netPayable as it stands; it is not worked out here from the
 * earned and advance columns.
 */
const staffColumns: Column<StaffRow>[] = [
  text("name", "Name", ({ staffName }) => staffName, { phone: "name" }),
  text("role", "Role", ({ role }) => role, { phone: "beside" }),
  text("days", "Days", ({ presentDays }) => presentDays, { number: true }),
  amount("earned", "Earned", ({ earnedSalary }) => earnedSalary),
  amount("advance", "Advance & kharcha", ({ advanceAndKharcha }) => advanceAndKharcha),
  { ...amount("due", "To pay", ({ netPayable }) => netPayable), phone: "amount" },
];

/** The live business or an opened copy, day by day and person by person. */
export function LookInside({ dataset, source }: { dataset(): BusinessDataset; source: BusinessDataset | undefined }) {
  // The view picks the chart and the sheet picks the table; the two are independent. Empty search
  // and day texts mean no filter.
  const [view, setView] = useState<ChartView>("pnl");
  const [sheet, setSheet] = useState<Sheet>("bills");
  const [search, setSearch] = useState("");
  const [from, setFrom] = useState("");
  const [to, setTo] = useState("");
  // biome-ignore lint/correctness/useExhaustiveDependencies: the books are looked through when they are opened, not at each key
  const data = useMemo(dataset, [source]);
  // Filters again only when the data or a filter changes. Days follow the range but not the
  // search, since they hold no words to match. Customers and vendors follow the search but not the
  // range, and bills must pass both.
  const found = useMemo(() => {
    const wanted = search.trim().toLowerCase();
    // Both ends are included, so the same day in From and To keeps just that day, and an empty end
    // leaves that side open. The comparison is on text and needs day keys that sort in calendar
    // order.
    const isWithin = ({ date }: { date: string }) => (!from || date >= from) && (!to || date <= to);
    // One matching field is enough, and a part of a word counts: "ram" finds "Sitaram". With
    // nothing typed, each row passes.
    const says = (...words: string[]) => !wanted || words.some((word) => word.toLowerCase().includes(wanted));
    return {
      days: data.dailyPnl.filter(isWithin),
      bills: data.dailyBills.filter(
        (bill) => isWithin(bill) && says(bill.billNo, bill.customer, bill.items, bill.mode),
      ),
      customers: data.customerUdhaari.filter(({ customerName, phone }) => says(customerName, phone)),
      vendors: data.vendorPayables.filter(({ vendorName, category }) => says(vendorName, category)),
    };
  }, [data, search, from, to]);
  // The totals belong to the whole dataset, so they stay put while the filters change the chart
  // and the tables.
  const { kpis } = data;
  // The first four counts are taken after filtering and follow the search or range. Stock and
  // staff are counted from the full data, because no filter applies to them. The order here is the
  // order of the chips and of the fallback below.
  const sheets: [Sheet, string, number][] = [
    ["bills", "Bills", found.bills.length],
    ["days", "Days", found.days.length],
    ["udhaar", "Udhaar", found.customers.length],
    ["vendors", "Vendors", found.vendors.length],
    ["stock", "Stock", data.inventory.length],
    ["staff", "Staff", data.staffHisab.length],
  ];
  // Of a file only what it really brings.
  const brought = sheets.filter(([, , count]) => !source || count > 0);
  // A chosen table that is no longer offered gives way to the first one that is: for a file with
  // no bills and no days but 2 customers, "bills" becomes "udhaar". The choice itself is not
  // overwritten, so it returns once it has rows again. If a file offers nothing, this is undefined
  // and no table is drawn.
  const shown = brought.some(([value]) => value === sheet) ? sheet : brought[0]?.[0];
  // The chart takes the last 31 of the found days, so it relies on dailyPnl running from oldest to
  // newest: of 40 days, the first 9 are left out. A year at the end of a label is cut off to save
  // room. A negative figure, such as a loss of 200, gets the danger look; otherwise the spread of
  // false adds nothing.
  return (
    <div className={styles.inside}>
      <StatStrip label="Totals">
        <InkStat
          label={source ? `Sales in ${source.sourceName}` : "Sales so far"}
          amount={kpis.billedSales}
          parts={[
            ["Bills", String(kpis.totalBills)],
            ["Profit", formatInr(kpis.netProfit)],
          ]}
        />
        <StatCard label="Udhaar baaki" value={formatInr(kpis.totalUdhaariPending)} tone="due" />
        <StatCard label="To pay vendors" value={formatInr(kpis.totalVendorDue)} />
        <StatCard label="Stock" value={formatInr(kpis.totalStockValue)} />
      </StatStrip>
      <div className={styles.filters}>
        <SearchBox value={search} placeholder="Search bills, people" onChange={setSearch} />
        <DayField ariaLabel="From" placeholder="From" value={from} onChange={setFrom} clearable />
        <DayField ariaLabel="To" placeholder="To" value={to} onChange={setTo} clearable />
        <Chips<ChartView>
          label="Chart"
          items={(Object.keys(charts) as ChartView[]).map((value) => ({ value, label: charts[value].label }))}
          value={view}
          onChange={setView}
        />
      </div>
      {found.days.length > 0 && (
        <ChartBox title={`${charts[view].label} by day`}>
          <Bars
            name={charts[view].label}
            bars={found.days.slice(-31).map((result) => ({
              label: dayText(result.date).replace(/ \d{4}$/, ""),
              value: charts[view].of(result),
              ...(charts[view].of(result) < 0 && { look: "danger" as const }),
            }))}
          />
        </ChartBox>
      )}
      <Chips<Sheet>
        label="Table"
        items={brought.map(([value, label, count]) => ({ value, label: `${label} ${count}` }))}
        value={shown ?? sheet}
        onChange={setSheet}
      />
      {shown === "bills" && (
        <DataTable
          label="Bills"
          rows={found.bills}
          keyOf={(bill) => `${bill.source} ${bill.billNo} ${bill.date} ${bill.total}`}
          columns={billColumns}
        />
      )}
      {shown === "days" && <DataTable label="Days" rows={found.days} keyOf={({ date }) => date} columns={dayColumns} />}
      {shown === "udhaar" && (
        <DataTable
          label="Udhaar"
          rows={found.customers}
          keyOf={(row) => `${row.customerName} ${row.phone} ${row.note}`}
          columns={udhaarColumns}
        />
      )}
      {shown === "vendors" && (
        <DataTable
          label="Vendors"
          rows={found.vendors}
          keyOf={(row) => `${row.vendorName} ${row.phone} ${row.category}`}
          columns={vendorColumns}
        />
      )}
      {shown === "stock" && (
        <DataTable
          label="Stock"
          rows={data.inventory}
          keyOf={(row) => `${row.itemName} ${row.category} ${row.sellingRate}`}
          columns={stockColumns}
        />
      )}
      {shown === "staff" && (
        <DataTable
          label="Staff"
          rows={data.staffHisab}
          keyOf={({ staffName, role }) => `${staffName} ${role}`}
          columns={staffColumns}
        />
      )}
    </div>
  );
}
