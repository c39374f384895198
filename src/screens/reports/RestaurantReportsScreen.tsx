/** What the restaurant sold on approved bills and what is left of it after kitchen, vendors and staff. */
import { MoonStar } from "lucide-react";
import { useMemo, useState } from "react";
import { PROFIT_EVENTS, profitIn } from "../../engines/account/profit.ts";
import { SUPPLIER_EVENTS } from "../../engines/account/supplierKhata.ts";
import { payablesOfShop } from "../../engines/account/suppliers.ts";
import {
  buildRestaurantReport,
  type DishRow,
  daysOfPeriod,
  type RestaurantPeriod,
  type RestaurantReport,
  registerOf,
} from "../../engines/reports/restaurant.ts";
import {
  type PayrollRegisterRow,
  STAFF_PAYROLL_UPDATED_EVENT,
  StaffPayrollEngine,
} from "../../engines/staff/staffPayrollEngine.ts";
import { csvTable, plain, words } from "../../shared/csv.ts";
import { formatInr, roundPaise } from "../../shared/money.ts";
import { InkStat, StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { spanText } from "../../ui/kit/hooks/days.ts";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../ui/kit/layers/PageHeader.tsx";
import { downloadText } from "../../ui/page/download.ts";
import type { OpenView } from "../../ui/page/view.ts";
import { PeriodBar } from "../../ui/reports/PeriodBar.tsx";
import { ReportFrame, ReportRows, ReportTool } from "../../ui/reports/ReportFrame.tsx";
import { reportTable } from "../../ui/reports/reportTable.ts";
import { RestaurantBillingNav } from "../../ui/tables/RestaurantBillingNav.tsx";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import styles from "./Sections.module.css";

const periods: readonly { value: RestaurantPeriod; label: string }[] = [
  { value: "TODAY", label: "Today" },
  { value: "7D", label: "7 Days" },
  { value: "MONTH", label: "This Month" },
  { value: "ALL", label: "All Time" },
];

const rupees = (amount: number) => formatInr(amount);

interface RestaurantReportsScreenProps {
  businessId: string;
  businessName: string;
  onNavigate?: OpenView;
  onOpenDailyClosing?(): void;
  /** A report of today opens on today; every other one on the month. */
  firstPeriod?: string | undefined;
}

export function RestaurantReportsScreen(props: RestaurantReportsScreenProps) {
  const { businessId, businessName, onNavigate, onOpenDailyClosing } = props;
  const [period, setPeriod] = useState<RestaurantPeriod>(props.firstPeriod === "TODAY" ? "TODAY" : "MONTH");
  const { today } = useBusinessDay();
  const books = useStore(() => RestaurantOmniEngine.getState(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const payroll = useStore(() => StaffPayrollEngine.getState(businessId), STAFF_PAYROLL_UPDATED_EVENT);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the register is drawn up from the payroll
  const staff = useMemo(() => registerOf(businessId, period, today), [businessId, period, today, payroll]);
  const report = useMemo(() => buildRestaurantReport(books, staff, period, today), [books, staff, period, today]);
  const { startDate, endDate } = daysOfPeriod(period, today);
  const dates = period === "ALL" ? "All Time" : spanText(startDate, endDate);
  const { sales, makingCost, pettyCash, pendingCount, rejectedCount } = report;
  // At whichever device they were paid; wages as the profit beside them counts them.
  const { vendorPayouts, wages } = useStore(() => {
    const { vendors, staff } = RestaurantOmniEngine.getFigures(businessId, startDate, endDate);
    return { vendorPayouts: vendors.all, wages: staff.all };
  }, RESTAURANT_OMNI_UPDATED_EVENT);
  const whole = useStore(() => profitIn(businessId, startDate, endDate), PROFIT_EVENTS);
  const { profit } = whole;
  const soldElsewhere = roundPaise(whole.billedSales - whole.billedAtTables);

  return (
    <>
      <RestaurantBillingNav activeTab="monthly-profit-margin" onNavigate={onNavigate} />
      <ReportFrame
        name="Restaurant Reports & Analytics"
        shopName={businessName}
        dates={dates}
        csv={() =>
          downloadText(
            `restaurant_analytics_${period.toLowerCase()}_${today}.csv`,
            csvTable(dishColumns, report.dishes),
          )
        }
        tools={
          onOpenDailyClosing && <ReportTool icon={MoonStar} label="11:59 PM Closing" onClick={onOpenDailyClosing} />
        }
        period={
          <div className={styles.head}>
            <PageTitle
              title="Restaurant Reports & Analytics"
              badge={<StateBadge tone="green">100% Restaurant Isolated</StateBadge>}
              line="Dine-In vs Parcel vs QR · Dish & Category Performance · Vendor Payouts & Petty Cash · Staff Payroll · Approved Bills Only"
            />
            <PeriodBar
              presets={periods}
              value={{ preset: period, startDate: "", endDate: "" }}
              onChange={({ preset }) => setPeriod(preset)}
              dates={dates}
            />
          </div>
        }
        figures={
          <>
            <InkStat
              label="Approved Restaurant Sales"
              amount={sales}
              parts={[
                ["Approved Bills", String(report.billCount)],
                ["Making Cost", rupees(makingCost)],
              ]}
            />
            <StatCard
              label="Vendor Payouts + Petty Cash"
              value={rupees(vendorPayouts + pettyCash)}
              lines={[`Paid Vendors: ${rupees(vendorPayouts)}`, `Kharcha: ${rupees(pettyCash)}`]}
            />
            <StatCard
              label={`Staff Salary Cost (${period})`}
              value={rupees(report.staffEarned)}
              lines={[
                `${staff.length} Active Staff`,
                `Paid in these days: ${rupees(wages)}`,
                `Paid Total: ${rupees(report.staffPaid)}`,
              ]}
            />
            <StatCard
              label="Net Restaurant Profit"
              value={rupees(profit)}
              tone={profit < 0 ? "due" : "paid"}
              lines={[
                "Sales − GST − Dish Cost",
                "− Kharche − Staff Paid",
                ...(soldElsewhere > 0 ? [`Counter ki ${rupees(soldElsewhere)} bikri ke saath`] : []),
              ]}
            />
          </>
        }
      >
        {pendingCount + rejectedCount > 0 && (
          <p className={styles.notice}>
            <b>Strict Approval Filter Active:</b> {pendingCount} Pending Approval and {rejectedCount} Rejected/Duplicate
            bill(s) are excluded from sales & payment totals below.
          </p>
        )}
        <div className={styles.pair}>
          <Channels channels={report.channels} />
          <Payments payments={report.payments} />
        </div>
        <div className={styles.pair}>
          <section>
            <h2>Category Performance (Starters, Main Course, Biryani, Beverages, etc.)</h2>
            <ReportRows table={categoryTable(report.categories)} />
          </section>
          <section>
            <h2>Top-Selling Dishes ({report.dishes.length})</h2>
            <ReportRows table={dishTable(report.dishes.slice(0, 15))} />
          </section>
        </div>
        <section>
          <header className={styles.sectionHead}>
            <h2>Staff Salary & Attendance Cost Report + Supplier Payable Snapshot</h2>
            <VendorDues businessId={businessId} />
          </header>
          <ReportRows table={staffTable(staff, period)} />
        </section>
      </ReportFrame>
    </>
  );
}

const dishColumns = [
  words<DishRow>("Dish Name", ({ name }) => name),
  words<DishRow>("Category", ({ category }) => category),
  plain<DishRow>("Qty Sold", ({ quantity }) => quantity),
  plain<DishRow>("Revenue (INR)", ({ sales }) => sales),
  plain<DishRow>("Gross Profit (INR)", ({ profit }) => profit),
];

function VendorDues({ businessId }: { businessId: string }) {
  const dues = useStore(() => payablesOfShop(businessId).total, SUPPLIER_EVENTS);
  return (
    <p data-tone={dues > 0 ? "due" : undefined}>
      Remaining Vendor Denadari: <b>{rupees(dues)}</b>
    </p>
  );
}

const Channels = ({ channels }: Pick<RestaurantReport, "channels">) => (
  <section>
    <h2>Dine-In Table Sales vs Parcel vs QR Table Orders</h2>
    <ul className={styles.channels}>
      {channels.map(({ channel, name, count, total, share }) => (
        <li key={channel}>
          <span>
            {name} ({count} bills)
          </span>
          <b>
            {rupees(total)} ({share}%)
          </b>
          <i aria-hidden>
            <i style={{ width: `${share}%` }} />
          </i>
        </li>
      ))}
    </ul>
  </section>
);

const Payments = ({ payments }: Pick<RestaurantReport, "payments">) => (
  <section>
    <h2>Payment Mode Breakdown (Approved Bills Only)</h2>
    <StatStrip label="Payment modes" small="row">
      <StatCard label="Cash" value={rupees(payments.cash)} />
      <StatCard label="UPI / QR" value={rupees(payments.upi)} />
      <StatCard label="Card" value={rupees(payments.card)} />
      <StatCard label="Udhaar Given" value={rupees(payments.udhaar)} tone={payments.udhaar > 0 ? "due" : "plain"} />
      {payments.online > 0 && <StatCard label="Zomato + Swiggy" value={rupees(payments.online)} />}
    </StatStrip>
    <p className={styles.recovered}>
      Udhaar Recovered (Vasooli Collected) <b>{rupees(payments.recovered)}</b>
    </p>
  </section>
);

const categoryTable = (rows: readonly DishRow[]) =>
  reportTable<DishRow>({
    name: "Categories",
    rows,
    keyOf: ({ name }) => name,
    empty: "No approved restaurant sales in this period yet.",
    columns: [
      { key: "name", label: "Category", phone: "name", value: ({ name }) => name },
      { key: "plates", label: "Plates", number: true, phone: "beside", value: ({ quantity }) => quantity },
      { key: "sales", label: "Sales ₹", rupees: true, phone: "amount", value: ({ sales }) => sales },
      { key: "profit", label: "Dish Profit ₹", rupees: true, phone: "hidden", value: ({ profit }) => profit },
    ],
  });

const dishTable = (rows: readonly DishRow[]) =>
  reportTable<DishRow>({
    name: "Dishes",
    rows,
    keyOf: ({ name }) => name,
    empty: "No dishes billed in this period yet.",
    columns: [
      {
        key: "name",
        label: "Dish Name",
        phone: "name",
        value: ({ name }) => name,
        cell: ({ name, category }) => (
          <span className={styles.dish}>
            <b>{name}</b> <small>{category}</small>
          </span>
        ),
      },
      { key: "plates", label: "Qty", number: true, phone: "beside", value: ({ quantity }) => quantity },
      { key: "sales", label: "Sales ₹", rupees: true, phone: "amount", value: ({ sales }) => sales },
      { key: "profit", label: "Profit ₹", rupees: true, phone: "hidden", value: ({ profit }) => profit },
    ],
  });

const rateOf = ({ rateMode, monthlySalary, weeklySalary, perDayRate }: PayrollRegisterRow["staff"]): number =>
  Number(rateMode === "MONTHLY" ? monthlySalary : rateMode === "WEEKLY" ? weeklySalary : perDayRate) || 0;

const staffTable = (rows: readonly PayrollRegisterRow[], period: RestaurantPeriod) =>
  reportTable<PayrollRegisterRow>({
    name: "Staff",
    rows,
    keyOf: ({ staff }) => staff.id,
    empty:
      "No staff payroll records yet. Add restaurant staff & attendance in Staff & Payroll to track salary costs here.",
    columns: [
      {
        key: "name",
        label: "Staff Member",
        phone: "name",
        value: ({ staff }) => staff.name,
        cell: ({ staff }) => (
          <span className={styles.dish}>
            <b>{staff.name}</b> <small>{staff.roleLabel}</small>
          </span>
        ),
      },
      {
        key: "cycle",
        label: "Pay Cycle",
        phone: "hidden",
        value: ({ staff }) => `${staff.rateMode} (${rupees(rateOf(staff))})`,
      },
      { key: "days", label: "Days Worked", number: true, value: (row) => `${row.effectivePayableDays}d` },
      {
        key: "earned",
        label: `Earned (${period})`,
        rupees: true,
        value: ({ earnedSalary }) => earnedSalary,
      },
      { key: "paid", label: "Paid Till Date", rupees: true, phone: "hidden", value: (row) => row.totalPaidAllTime },
      { key: "due", label: "Balance Due", rupees: true, phone: "amount", value: (row) => row.netRemainingPayable },
    ],
  });
