/** Every salary, advance and kharcha that was paid, with its slip. */
import { Button, Select } from "@mantine/core";
import { useState } from "react";
import {
  type SalaryPayment,
  STAFF_PAY_TYPE_LABELS,
  StaffPayrollEngine,
} from "../../../engines/staff/staffPayrollEngine.ts";
import { addDays, type DayKey, dayText, dmy, monthName, time12, weekOf } from "../../../shared/days.ts";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { DayField } from "../../../ui/kit/fields/DayField.tsx";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { type Column, DataTable, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import { PeriodBar } from "../../../ui/reports/PeriodBar.tsx";
import styles from "./Payroll.module.css";
import { modeText, type PaymentFilter, type PaymentPeriod, paymentsIn, payTypeOf } from "./payrollRules.ts";
import type { Payroll } from "./usePayroll.ts";

/**
 * The parent hands in the full list of payments and owns the slip dialog; only the choice of what
 * to show is kept here.
 */
interface PaymentHistoryProps {
  payroll: Payroll;
  payments: readonly SalaryPayment[];
  /** The register's own, which "Day", "Week" and "Month" mean. */
  day: DayKey;
  month: string;
  onSlip(payment: SalaryPayment): void;
}

/**
 * Each value goes into the filter as its period and is what paymentsIn selects by, so a new entry
 * needs a case there as well. The last two have no fixed dates and bring up day fields of their
 * own instead.
 */
const periods: readonly { value: PaymentPeriod; label: string }[] = [
  { value: "ALL", label: "All" },
  { value: "DAILY", label: "Day" },
  { value: "WEEKLY", label: "Week" },
  { value: "MONTHLY", label: "Month" },
  { value: "CUSTOM_DATE", label: "Date" },
  { value: "CUSTOM_RANGE", label: "From – to" },
];

/**
 * Filter state and the register's day and month narrow the payments to rows, and the cards and the
 * table are both drawn from those same rows. A total therefore covers exactly the payments listed
 * under it, not everything ever paid.
 */
export function PaymentHistory({ payroll, payments, day, month, onSlip }: PaymentHistoryProps) {
  const isNarrow = useNarrow();
  const say = useSavedToast(4000, "payroll");
  // These are starting values, read once when the component mounts. The range opens on the seven
  // days before the register's day plus that day itself: on the 15th it runs from the 8th to the
  // 15th.
  const [filter, setFilter] = useState<PaymentFilter>({
    period: "ALL",
    staffId: "ALL",
    day,
    month,
    customDay: day,
    range: [addDays(day, -7), day],
  });
  // Merges a few changed fields into the filter of the current render. Two calls in one handler
  // would both start from that same filter and the later would undo the earlier, so pass fields
  // that change together in one call.
  const change = (changes: Partial<PaymentFilter>) => setFilter({ ...filter, ...changes });
  const { period, range, customDay } = filter;
  // The day and month of the props override the copies held in state, so Day, Week and Month
  // follow the register when it moves. The custom day and range come from state alone and stay as
  // they were picked.
  const rows = paymentsIn(payments, { ...filter, day, month });
  const week = weekOf(day);
  const wordsOf = (one: DayKey) => dmy(one);
  // Text for the periods whose dates follow from the register. The lookup gives undefined for All
  // and for the custom periods, the latter showing their dates in the day fields.
  const dates: Partial<Record<PaymentPeriod, string>> = {
    DAILY: wordsOf(day),
    WEEKLY: `${wordsOf(week.start)} – ${wordsOf(week.end)}`,
    MONTHLY: monthName(month),
  };
  // Adds up one kind of payment among the rows shown, going by payTypeOf, as the Type badge does.
  // With advances of 500 and 300 and a salary of 2,000 listed, Advance shows 800 while Total paid
  // shows 2,800.
  const paidAs = (type: string) =>
    formatInr(
      sumOf(
        rows.filter((payment) => payTypeOf(payment) === type),
        ({ amount }) => amount,
      ),
    );
  // The text that sendSlip resolves to is the message for the user, so it has to be awaited before
  // it can be shown.
  const send = async (payment: SalaryPayment) => payroll.say.info(await payroll.sendSlip(payment));
  // Deletes as soon as it is pressed, by business and payment id, then tells the user. The list is
  // not changed here: the row goes once the parent passes payments without it. A payment with no
  // slip number is called "Payment" in the message.
  const remove = ({ id, slipNumber, staffName }: SalaryPayment) => {
    StaffPayrollEngine.deleteSalaryPayment(payroll.businessId, id);
    void say(`${slipNumber || "Payment"} of ${staffName} deleted; its kharcha is in the Recycle Bin.`);
  };
  // An emptied field is ignored, so the filter keeps its last day and paymentsIn gets a real one
  // each time.
  const dayField = (value: DayKey, label: string, onChange: (chosen: DayKey) => void) => (
    <DayField ariaLabel={label} value={value} onChange={(chosen) => chosen && onChange(chosen)} />
  );

  // Of what the period bar reports, only the preset is taken; the dates of a custom period are
  // changed through the day fields beside it. Clearing the staff choice yields null, which is
  // turned back into "ALL".
  return (
    <div className={styles.page}>
      <StatStrip label="Payments">
        <InkStat
          label={`Total paid · ${countOf(rows.length, "payment")}`}
          amount={sumOf(rows, ({ amount }) => amount)}
        />
        <StatCard label="Advance" value={paidAs("ADVANCE")} />
        <StatCard label="Kharcha" value={paidAs("KHARCHA")} />
      </StatStrip>
      <div className={styles.filters}>
        <PeriodBar
          presets={periods}
          value={{ preset: period, startDate: range[0], endDate: range[1] }}
          onChange={({ preset }) => change({ period: preset })}
          dates={dates[period]}
        />
        {period === "CUSTOM_DATE" && dayField(customDay, "Payment date", (chosen) => change({ customDay: chosen }))}
        {period === "CUSTOM_RANGE" && (
          <>
            {dayField(range[0], "From", (chosen) => change({ range: [chosen, range[1]] }))}
            {dayField(range[1], "To", (chosen) => change({ range: [range[0], chosen] }))}
          </>
        )}
        <Select
          aria-label="Staff"
          searchable
          data={[
            { value: "ALL", label: "All staff" },
            ...payroll.staffList.map(({ id, name }) => ({ value: id, label: name })),
          ]}
          value={filter.staffId}
          onChange={(chosen) => change({ staffId: chosen ?? "ALL" })}
        />
      </div>
      <DataTable
        label="Payment history"
        columns={isNarrow ? phoneColumns : columnsOf({ onSlip, send, remove })}
        rows={rows}
        keyOf={({ id }) => id}
        onOpen={onSlip}
        empty={
          <EmptyText hint="Salary, advance ya kharcha dene par slip yahan aati hai.">Koi payment nahi mila</EmptyText>
        }
      />
    </div>
  );
}

/**
 * What the buttons of a row call. They are passed in because the columns are built outside the
 * component and cannot reach its closures.
 */
interface PaymentDeeds {
  onSlip(payment: SalaryPayment): void;
  send(payment: SalaryPayment): Promise<void>;
  remove(payment: SalaryPayment): void;
}

/** A tap opens the slip, which sends, prints and deletes. */
const phoneColumns: Column<SalaryPayment>[] = [
  { key: "person", label: "Staff", phone: "name", cell: ({ staffName }) => staffName },
  { key: "type", label: "Type", cell: (payment) => STAFF_PAY_TYPE_LABELS[payTypeOf(payment)] },
  { key: "mode", label: "Mode", cell: ({ mode }) => modeText(mode) },
  { key: "date", label: "Date", phone: "time", cell: ({ paymentDate }) => dmy(paymentDate) },
  { key: "amount", label: "Amount", phone: "amount", cell: ({ amount }) => formatInr(amount) },
];

/**
 * The wide table's columns, rebuilt at each render so that the buttons hold the current callbacks.
 * The phone columns need none and are a constant.
 */
const columnsOf = ({ onSlip, send, remove }: PaymentDeeds): Column<SalaryPayment>[] => [
  {
    key: "date",
    label: "Date",
    tight: true,
    // The day comes from paymentDate and the time from createdAt, the moment of recording, so the
    // two need not belong to the same day. "SAL" fills in for an empty slip number.
    cell: (payment) => (
      <span className={styles.lines}>
        <b>{dayText(payment.paymentDate)}</b>
        <small>
          {payment.slipNumber || "SAL"} · {time12(payment.createdAt)}
        </small>
      </span>
    ),
  },
  {
    key: "person",
    label: "Staff",
    // The note comes first since it tells most about this payment; an empty one gives way to the
    // role, and an empty role to plain "Staff".
    cell: ({ staffName, note, roleLabel }) => <NameCell name={staffName}>{note || roleLabel || "Staff"}</NameCell>,
  },
  {
    key: "type",
    label: "Type",
    // Yellow marks an advance, red a kharcha, and every other pay type is green.
    cell: (payment) => {
      const type = payTypeOf(payment);
      const tone = type === "ADVANCE" ? "yellow" : type === "KHARCHA" ? "red" : "green";
      return <StateBadge tone={tone}>{STAFF_PAY_TYPE_LABELS[type]}</StateBadge>;
    },
  },
  { key: "amount", label: "Amount", number: true, cell: ({ amount }) => <b>{formatInr(amount)}</b> },
  { key: "mode", label: "Mode", cell: ({ mode }) => modeText(mode) },
  {
    key: "left",
    label: "Remaining",
    number: true,
    // The balance recorded with the payment, not today's. A payment without one shows as zero.
    cell: ({ remainingBalanceAfter }) => formatInr(remainingBalanceAfter ?? 0),
  },
  {
    key: "deeds",
    label: "",
    // Slip opens the same dialog as a tap on the row, while WhatsApp and Delete act straight from
    // the list. The promise of send is dropped with void because the click handler has no use for
    // it.
    cell: (payment) => (
      <span className={styles.deeds}>
        <Button variant="subtle" color="gray" px="xs" onClick={() => onSlip(payment)}>
          Slip
        </Button>
        <Button variant="subtle" color="gray" px="xs" onClick={() => void send(payment)}>
          WhatsApp
        </Button>
        <Button variant="subtle" color="gray" px="xs" onClick={() => remove(payment)}>
          Delete
        </Button>
      </span>
    ),
  },
];
