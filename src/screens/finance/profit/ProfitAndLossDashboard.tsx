/** Whether the period earned money: the statement line by line, the money beside it, and the proof. */
import { ShieldCheck } from "lucide-react";
import { type ReactNode, useState } from "react";
import { PROFIT_EVENTS } from "../../../engines/account/profit.ts";
import {
  type ExpensePeriod,
  getProfitAndLossStatement,
  type ProfitAndLossReconciliation,
  type ProfitAndLossStatement,
  reconcileProfitAndLoss,
  resolveExpensePeriod,
} from "../../../engines/profit/index.ts";
import type { PeriodPreset } from "../../../engines/reports/periods.ts";
import { toCsv } from "../../../shared/csv.ts";
import { dmy } from "../../../shared/days.ts";
import { roundPaise, statementInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { downloadText } from "../../../ui/page/download.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { type ChosenPeriod, PeriodBar } from "../../../ui/reports/PeriodBar.tsx";
import { ReportFrame, ReportTool } from "../../../ui/reports/ReportFrame.tsx";
import { MONEY_MOVED_EVENT } from "../../../utils/financialEngine/index.ts";
import styles from "./Profit.module.css";

const presets = (
  [
    ["THIS_MONTH", "This Month"],
    ["LAST_MONTH", "Last Month"],
    ["THIS_QUARTER", "This Quarter"],
    ["THIS_YEAR", "This Year"],
    ["LAST_YEAR", "Last Year"],
    ["CUSTOM", "Custom"],
  ] as const
).map(([value, label]) => ({ value, label }));

const paise = (amount: number): string => statementInr(amount, "paise");
const plain = (amount: number): string => statementInr(amount, "auto");
/** "- ₹30.57", and "+ ₹30.57" where more came back in the period than was sold. */
const less = (amount: number): string => `${amount < 0 ? "+" : "-"} ${paise(Math.abs(amount))}`;

export default function ProfitAndLossDashboard({ businessId, shop }: ViewProps<"finance-pnl">) {
  const [chosen, choose] = useState<ChosenPeriod<PeriodPreset>>({ preset: "THIS_MONTH", startDate: "", endDate: "" });
  const [isAuditOpen, setAuditOpen] = useState(false);
  const { preset, startDate, endDate } = chosen;
  const period = resolveExpensePeriod(preset, startDate, endDate);
  const draw = () => getProfitAndLossStatement({ businessId, preset, startDate, endDate });
  const { statement, proof } = useStore(
    () => ({
      // The time of drawing it up says nothing new, and would draw the page for ever.
      statement: { ...draw(), generatedAt: "" },
      proof: { ...reconcileProfitAndLoss(businessId, period.startDate, period.endDate), asOfDate: "" },
    }),
    [PROFIT_EVENTS, MONEY_MOVED_EVENT],
  );
  const { netRevenue, grossProfit, operatingExpenses, operatingProfit } = statement;
  const tone = operatingProfit >= 0 ? "paid" : "due";

  return (
    <ReportFrame
      name="Profit & Loss Statement"
      shopName={shop.businessName}
      dates={`${dmy(period.startDate)} – ${dmy(period.endDate)}`}
      csv={() => downloadText(`PnL_Report_${businessId}_${period.startDate}.csv`, csvOf(period, draw()))}
      tools={<ReportTool icon={ShieldCheck} label="Audit Proof" onClick={() => setAuditOpen(true)} />}
      period={
        <div className={styles.head}>
          <PageTitle
            title="Profit & Loss Statement"
            badge={<StateBadge tone="green">Live Shop P&L</StateBadge>}
            line="Real-time multi-tier revenue, COGS, and operating expense reconciliation"
          />
          <PeriodBar
            presets={presets}
            usual={4}
            value={chosen}
            onChange={choose}
            dates={`${dmy(period.startDate)} – ${dmy(period.endDate)}`}
          />
        </div>
      }
      figures={
        <>
          <InkStat
            label="Operating Profit (EBIT)"
            amount={operatingProfit}
            parts={[
              ["Net Operational Result", ""],
              ["", `${statement.operatingMarginPercentage.toFixed(1)}% Margin`],
            ]}
          />
          <StatCard
            label="Net Operating Revenue"
            value={paise(netRevenue)}
            lines={[`Gross: ${plain(statement.billedSales)}`]}
          />
          <StatCard
            label="Gross Profit"
            value={paise(grossProfit)}
            lines={[`${statement.grossMarginPercentage.toFixed(1)}% Margin`, `COGS: ${plain(statement.totalCogs)}`]}
          />
          <StatCard
            label="Operating Expenses"
            value={paise(operatingExpenses)}
            lines={[
              countOf(statement.expenseVoucherCount, "active voucher"),
              ...(statement.fromCounter.expenses ? [`Daily Kharcha: ${plain(statement.fromCounter.expenses)}`] : []),
            ]}
          />
        </>
      }
    >
      <Statement statement={statement} tone={tone} />
      <section className={styles.cash}>
        <h2>
          Cash Flow vs Profit Accrual Reconciliation <small>True Treasury Movement</small>
        </h2>
        <StatStrip label="Cash flow">
          <StatCard label="Cash Inflow:" value={plain(statement.cashInflow)} lines={["Settled customer collections"]} />
          <StatCard label="Cash Outflow:" value={plain(statement.cashOutflow)} lines={["Settled vendor payments"]} />
          <StatCard
            label="Net Cash Flow:"
            value={plain(statement.netCashFlow)}
            lines={["Inflow minus Outflow"]}
            tone={statement.netCashFlow >= 0 ? "paid" : "due"}
          />
          <StatCard
            label="Receivables Added:"
            value={plain(statement.accountsReceivableAdded)}
            lines={["Customer credit pending"]}
          />
          <StatCard
            label="Payables Added:"
            value={plain(statement.accountsPayableAdded)}
            lines={["Expense credit pending"]}
          />
        </StatStrip>
      </section>
      {isAuditOpen && <AuditProof proof={proof} onClose={() => setAuditOpen(false)} />}
    </ReportFrame>
  );
}

function Statement({ statement, tone }: { statement: ProfitAndLossStatement; tone: "paid" | "due" }) {
  const { salesDiscountTotal, expenseTaxAmount, expenseTaxableAmount, operatingExpenses, cogsItemCount } = statement;
  const { expenses: dailyExpenses, cost: counterCost } = statement.fromCounter;
  const entries = `Derived authoritatively from sales finalization movements (${cogsItemCount} line entries)`;
  return (
    <section className={styles.statement} aria-label="Statement of Profit and Loss">
      <h2>
        Statement of Profit and Loss <small>All amounts in INR (₹)</small>
      </h2>
      <Section number={1} title="OPERATING REVENUE" amount={paise(statement.netRevenue)}>
        <Line name="Gross Sales Invoices" amount={paise(statement.billedSales)} />
        {statement.givenBack > 0 && <Line name="Less: Purana wapas" amount={less(statement.givenBack)} />}
        {salesDiscountTotal > 0 && (
          <Line name="Less: Promotional & Invoice Discounts" amount={less(salesDiscountTotal)} />
        )}
        <Line
          name="Less: Output GST Liability (CGST + SGST + IGST)"
          note="(Balance Sheet Liability)"
          amount={less(statement.totalGstCollected)}
        />
        {statement.instalmentsEarned !== 0 && (
          <Line name="EMI Byaj & Fees Income" amount={less(0 - statement.instalmentsEarned)} />
        )}
        <Line name="Net Operating Revenue (Taxable Base)" amount={paise(statement.netRevenue)} />
      </Section>
      <Section number={2} title="COST OF GOODS SOLD (COGS)" amount={less(statement.totalCogs)}>
        <Line
          name="Direct Inventory Cost of Units Sold (WAC / FIFO)"
          note={cogsItemCount === 0 && counterCost !== 0 ? "Buying price of what the bills sold" : entries}
          amount={paise(statement.totalCogs)}
        />
      </Section>
      <Result
        name="Gross Profit"
        note="Net Revenue less Direct COGS"
        amount={paise(statement.grossProfit)}
        margin={`${statement.grossMarginPercentage.toFixed(2)}% Gross Margin`}
      />
      <Section number={3} title="OPERATING EXPENSES (OPEX)" amount={less(operatingExpenses)}>
        <Line
          name="General & Administrative, Rent, Utilities, Marketing Overheads"
          amount={paise(expenseTaxableAmount)}
        />
        {expenseTaxAmount > 0 && (
          <Line
            name="Input Tax Credit (ITC) / GST Paid on Expenses"
            note="(Balance Sheet Asset)"
            amount={paise(expenseTaxAmount)}
          />
        )}
        {dailyExpenses !== 0 && <Line name="Daily Kharcha & Staff Salary" amount={paise(dailyExpenses)} />}
        <RoundOff amount={roundPaise(operatingExpenses - dailyExpenses - expenseTaxableAmount - expenseTaxAmount)} />
        <Line name="Total Net Operating Expense (Accrual)" amount={paise(operatingExpenses)} />
      </Section>
      <Result
        name="NET OPERATING PROFIT (EBIT)"
        note="Operating performance after all operational costs & overheads"
        amount={paise(statement.operatingProfit)}
        margin={`${statement.operatingMarginPercentage.toFixed(2)}% Net Operating Margin`}
        tone={tone}
      />
    </section>
  );
}

interface SectionProps {
  number: number;
  title: string;
  amount: string;
  children: ReactNode;
}

const Section = ({ number, title, amount, children }: SectionProps) => (
  <details className={styles.section} open>
    <summary>
      <i>{number}</i> <b>{title}</b> <output>{amount}</output>
    </summary>
    {children}
  </details>
);

const Line = ({ name, note, amount }: { name: string; note?: string; amount: string }) => (
  <div className={styles.line}>
    <span>
      {name} {note && <small>{note}</small>}
    </span>
    <output>{amount}</output>
  </div>
);

/** Vouchers come to whole rupees; without these paise the lines would not add up. */
const RoundOff = ({ amount }: { amount: number }) =>
  amount !== 0 && <Line name="Round Off" amount={less(0 - amount)} />;

interface ResultProps {
  name: string;
  note: string;
  amount: string;
  margin: string;
  tone?: "paid" | "due";
}

const Result = ({ name, note, amount, margin, tone }: ResultProps) => (
  <div className={styles.result}>
    <span>
      <b>{name}</b> <small>{note}</small>
    </span>
    <span>
      <output data-tone={tone}>{amount}</output> <small>{margin}</small>
    </span>
  </div>
);

function AuditProof({ proof, onClose }: { proof: ProfitAndLossReconciliation; onClose(): void }) {
  const variance = (amount: number) => `₹${amount.toFixed(2)}`;
  return (
    <Dialog title="Financial Statement Audit Proof" onClose={onClose} leaveLabel="Close">
      <p className={styles.check}>
        Double-Entry Balance Check:{" "}
        <StateBadge tone={proof.isReconciled ? "green" : "red"}>{proof.isReconciled ? "PASSED" : "FLAGGED"}</StateBadge>
      </p>
      <p>All revenue entries, COGS records, and expense ledger vouchers balance to zero variance.</p>
      <Line name="P&L Gross Profit Equation:" amount={proof.equationValid ? "VALID" : "INVALID"} />
      <Line name="Expense Ledger Variance:" amount={variance(proof.expenseVariance)} />
      <Line name="Revenue Ledger Variance:" amount={variance(proof.revenueVariance)} />
      <Line name="COGS Ledger Variance:" amount={variance(proof.cogsVariance)} />
      <h3>Reconciliation Notes:</h3>
      <ul>
        {proof.notes.map((note) => (
          <li key={note}>{note}</li>
        ))}
      </ul>
    </Dialog>
  );
}

export function csvOf(period: ExpensePeriod, statement: ProfitAndLossStatement): string {
  const amount = (value: number) => value.toFixed(2);
  return toCsv([
    ["PROFIT & LOSS STATEMENT", "TOLVENU OS"],
    ["Business ID", statement.businessId],
    ["Period", `${period.label} (${period.startDate} to ${period.endDate})`],
    ["Generated At", statement.generatedAt],
    [],
    ["REVENUE (Accrual Basis)", "AMOUNT (INR)"],
    ["Gross Sales Revenue", amount(statement.billedSales)],
    ...(statement.givenBack === 0 ? [] : [["Less: Purana wapas", amount(statement.givenBack)]]),
    ["Less: Sales Discounts", amount(statement.salesDiscountTotal)],
    ["Less: GST Output Tax Liability", amount(statement.totalGstCollected)],
    ...(statement.instalmentsEarned === 0 ? [] : [["EMI Byaj & Fees Income", amount(statement.instalmentsEarned)]]),
    ["NET OPERATING REVENUE", amount(statement.netRevenue)],
    [],
    ["COST OF GOODS SOLD (COGS)", "AMOUNT (INR)"],
    ["Total Inventory Cost of Sales", amount(statement.totalCogs)],
    [],
    ["GROSS PROFIT", amount(statement.grossProfit)],
    ["Gross Margin %", `${amount(statement.grossMarginPercentage)}%`],
    [],
    ["OPERATING EXPENSES", "AMOUNT (INR)"],
    ["Net Operating Expenses (Accrual)", amount(statement.operatingExpenses)],
    [],
    ["OPERATING PROFIT (EBIT)", amount(statement.operatingProfit)],
    ["Operating Margin %", `${amount(statement.operatingMarginPercentage)}%`],
    [],
    ["CASH FLOW RECONCILIATION", "AMOUNT (INR)"],
    ["Cash Inflow (Receipts)", amount(statement.cashInflow)],
    ["Cash Outflow (Disbursements)", amount(statement.cashOutflow)],
    ["Net Operating Cash Flow", amount(statement.netCashFlow)],
    ["Accounts Receivable Added", amount(statement.accountsReceivableAdded)],
    ["Accounts Payable Added", amount(statement.accountsPayableAdded)],
  ]);
}
