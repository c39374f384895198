/** The lines behind the figures: bills, purchases and payouts, kharcha and salaries. */

import type { DayKey } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { spanText } from "../../ui/kit/hooks/days.ts";
import { DataTable } from "../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import styles from "./Closing.module.css";
import type { ShownClosing } from "./useClosing.ts";

type Line = readonly [text: string, amount: number];

interface RegistersProps {
  closing: ShownClosing;
  day: DayKey;
  isRestaurant: boolean;
}

export function Registers({ closing, day, isRestaurant }: RegistersProps) {
  const date = spanText(day, day);
  const { bills, rawPurchases, vendorPayouts, staffPayouts, expenses, netProfit } = closing;
  const vendorLines: Line[] = [
    ...rawPurchases.map(
      ({ itemName, quantity, unit, supplierName, amount }): Line => [
        `${itemName} (${quantity} ${unit}) — ${supplierName}`,
        amount,
      ],
    ),
    ...vendorPayouts.map(({ supplierName, mode, amount }): Line => [`Paid ${supplierName} [${mode}]`, amount]),
  ];
  const spentLines: Line[] = [
    ...expenses.map(
      ({ categoryLabel, note, paymentMode, amount }): Line => [
        `${categoryLabel}${note && `: ${note}`} [${paymentMode || "CASH"}]`,
        amount,
      ],
    ),
    ...staffPayouts.map(({ staffName, mode, amount }): Line => [`Staff Salary: ${staffName} [${mode}]`, amount]),
  ];
  return (
    <>
      <div className={styles.purses}>
        <Lines
          title={isRestaurant ? "Raw Material & Vendor Payouts" : "Maal & Vendor Payouts"}
          sum={`Bought ${formatInr(closing.rawMaterialPurchasesTotal)} · Paid ${formatInr(closing.vendorPayoutsTotal)}`}
          lines={vendorLines}
          empty={`No supplier entries on ${date}.`}
        />
        <Lines
          title="Daily Kharcha & Staff Salary"
          sum={formatInr(closing.kitchenExpensesTotal + closing.staffPayoutsTotal)}
          lines={spentLines}
          empty={`No extra expenses or staff payouts on ${date}.`}
          last={["Net Profit Summary", netProfit]}
        />
      </div>
      <section>
        <h2 className={styles.title}>
          Itemized Bills Settled on {date} ({bills.length})
        </h2>
        <DataTable
          label="Bills"
          rows={bills.map((bill, at) => ({ ...bill, key: `${at} ${bill.billNumber}` }))}
          keyOf={({ key }) => key}
          empty={<EmptyText>No bills settled on {date}.</EmptyText>}
          columns={[
            { key: "number", label: "Bill #", tight: true, phone: "beside", cell: ({ billNumber }) => billNumber },
            { key: "customer", label: "Customer", phone: "name", cell: ({ customerName }) => customerName },
            { key: "items", label: "Items", cell: ({ itemsSummary }) => itemsSummary },
            { key: "mode", label: "Mode", phone: "time", cell: ({ paymentMode }) => paymentMode },
            {
              key: "amount",
              label: "Amount",
              number: true,
              phone: "amount",
              cell: ({ grossTotal }) => <b>{formatInr(grossTotal)}</b>,
            },
          ]}
        />
      </section>
    </>
  );
}

interface LinesProps {
  title: string;
  sum: string;
  lines: readonly Line[];
  empty: string;
  last?: Line;
}

const Lines = ({ title, sum, lines, empty, last }: LinesProps) => (
  <section className={styles.purse}>
    <header>
      <h2>{title}</h2>
      <b>{sum}</b>
    </header>
    {lines.length === 0 && <p>{empty}</p>}
    <dl>
      {lines.map(([text, amount], at) => (
        <div key={at}>
          <dt>{text}</dt>
          <dd>{formatInr(amount)}</dd>
        </div>
      ))}
      {last && (
        <div data-last="">
          <dt>{last[0]}</dt>
          <dd data-tone={last[1] < 0 ? "due" : undefined}>{formatInr(last[1])}</dd>
        </div>
      )}
    </dl>
  </section>
);
