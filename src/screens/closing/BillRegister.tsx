import type { DayKey } from "../../shared/days.ts";
import { formatInr } from "../../shared/money.ts";
import { spanText } from "../../ui/kit/hooks/days.ts";
import { DataTable } from "../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import styles from "./Closing.module.css";
import type { ShownClosing } from "./useClosing.ts";

/** The bills behind the figures. What was corrected has a line as well, and is no bill. */
export function BillRegister({ closing, day }: { closing: ShownClosing; day: DayKey }) {
  const date = spanText(day, day);
  return (
    <section>
      <h2 className={styles.heading}>
        Itemized Bills Settled on {date} ({closing.billsCount})
      </h2>
      <DataTable
        label="Bills"
        rows={closing.bills.map((bill, at) => ({ ...bill, key: `${at} ${bill.billNumber}` }))}
        keyOf={({ key }) => key}
        empty={<EmptyText>{`No bills settled on ${date}.`}</EmptyText>}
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
  );
}
