import { dmy } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { type BadgeTone, StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../../ui/kit/lists/VirtualList.tsx";
import type { SalaryPayment } from "../../../utils/payroll/index.ts";
import { paymentKind } from "./staffLedger.ts";

const tones: Record<ReturnType<typeof paymentKind>, BadgeTone> = {
  Kharcha: "red",
  Advance: "yellow",
  "Salary Paid": "green",
};

export function PaymentHistory({ payments }: { payments: readonly SalaryPayment[] }) {
  return (
    <section>
      <PageTitle
        section
        ruled
        title="Kharcha, Advance & Salary History"
        aside={countOf(payments.length, "entry", "entries")}
      />
      {payments.length === 0 && (
        <EmptyText>Abhi tak koi Advance, Kharcha ya Salary payment entry record nahi hui hai.</EmptyText>
      )}
      <VirtualList items={payments} keyOf={({ id }) => id} label="Payments">
        {(payment) => {
          const kind = paymentKind(payment);
          return (
            <ListRow
              name={dmy(payment.paymentDate)}
              beside={payment.slipNumber}
              details={payment.note}
              time={payment.mode}
              badge={<StateBadge tone={tones[kind]}>{kind}</StateBadge>}
              amount={formatInr(payment.amount)}
            />
          );
        }}
      </VirtualList>
    </section>
  );
}
