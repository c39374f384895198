/** The answer of the evening: the two purses, what they are made of, and how the customers paid. */
import type { ReactNode } from "react";
import type { DayKey } from "../../shared/days.ts";
import { formatInr, sumOf } from "../../shared/money.ts";
import { InkStat, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { spanText } from "../../ui/kit/hooks/days.ts";
import styles from "./Closing.module.css";
import type { ShownClosing } from "./useClosing.ts";

interface FiguresProps {
  closing: ShownClosing;
  day: DayKey;
  isRestaurant: boolean;
}

export function Figures({ closing, day, isRestaurant }: FiguresProps) {
  const { netCashInHand: cash, netUpiInBank: upi, netProfit, drawer } = closing;
  const out = closing.cashOutflow + closing.upiOutflow;
  const tiles: [name: string, value: string][] = [
    ["Total Bills", String(closing.billsCount)],
    ["Total Sales", formatInr(closing.billedSales)],
    ["Net Cash", formatInr(cash)],
    ["Net UPI", formatInr(upi)],
    ["New Udhaar", formatInr(closing.newUdhaarGiven)],
    ["Vasooli Recv", formatInr(closing.udhaarRecovered)],
    ["Staff + Vendor", formatInr(closing.vendorPayoutsTotal + closing.staffPayoutsTotal)],
    ["Petty Kharcha", formatInr(closing.kitchenExpensesTotal)],
  ];
  return (
    <>
      <StatStrip label={`Closing of ${spanText(day, day)}`}>
        <InkStat
          label="Total Net Balance (Cash + UPI)"
          amount={closing.totalNetBalance}
          parts={[
            ["Card Recv:", formatInr(closing.cardReceived)],
            ["Est. Profit:", formatInr(netProfit)],
            ["Total Kharcha Deducted:", formatInr(out)],
          ]}
        />
      </StatStrip>
      <dl className={styles.tiles}>
        {tiles.map(([name, value]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{value}</dd>
          </div>
        ))}
      </dl>
      <div className={styles.purses}>
        <Purse title="Cash Breakdown (Galla)" net={cash}>
          {drawer && (
            <>
              <dt>Subah galla mein tha</dt>
              <dd>{formatInr(drawer.opening)}</dd>
            </>
          )}
          <dt>Aaya (Money In {formatInr(closing.gallaMoneyInTotal)} + Bills/Vasooli)</dt>
          <dd>{formatInr(closing.cashInflow)}</dd>
          <dt>Kharcha (-)</dt>
          <dd>{formatInr(closing.cashOutflow)}</dd>
          <Refunds amount={closing.refundsCash} />
          {drawer && drawer.cleared !== 0 && (
            <>
              <dt>Galla khaali kiya (-)</dt>
              <dd>{formatInr(drawer.cleared)}</dd>
            </>
          )}
          {drawer && (
            <>
              <dt data-sum="">Raat ko galla mein</dt>
              <dd data-sum="">{formatInr(drawer.closing)}</dd>
            </>
          )}
          <dt>
            Petty Cash: {formatInr(closing.kitchenExpensesCash)} · Vendor: {formatInr(closing.vendorPayoutsCash)} ·
            Staff: {formatInr(closing.staffPayoutsCash)}
          </dt>
        </Purse>
        <Purse title="UPI Breakdown (Bank)" net={upi}>
          <dt>Aaya (Bills + Vasooli)</dt>
          <dd>{formatInr(closing.upiInflow)}</dd>
          <dt>Kharcha (-)</dt>
          <dd>{formatInr(closing.upiOutflow)}</dd>
          <Refunds amount={closing.refundsUpi} />
          <dt>
            Petty UPI: {formatInr(closing.kitchenExpensesUpi)} · Vendor: {formatInr(closing.vendorPayoutsUpi)} · Staff:{" "}
            {formatInr(closing.staffPayoutsUpi)}
          </dt>
        </Purse>
      </div>
      <PaymentMix closing={closing} />
      {isRestaurant && <Channels closing={closing} day={day} />}
    </>
  );
}

/** Part of what went out: nothing came in less because of it. */
const Refunds = ({ amount = 0 }: { amount?: number }) =>
  amount > 0 && (
    <>
      <dt>Isme se purane bill ka wapas</dt>
      <dd>{formatInr(amount)}</dd>
    </>
  );

const Purse = ({ title, net, children }: { title: string; net: number; children: ReactNode }) => (
  <section className={styles.purse}>
    <header>
      <h2>{title}</h2>
      <b data-tone={net < 0 ? "due" : undefined}>Net Bacha: {formatInr(net)}</b>
    </header>
    <dl>{children}</dl>
  </section>
);

function PaymentMix({ closing }: { closing: ShownClosing }) {
  const parts = [
    ["Cash", closing.cashReceived + closing.cashRecovered],
    ["UPI", closing.upiReceived + closing.upiRecovered],
    ["Card", closing.cardReceived],
    ["Udhaar", closing.newUdhaarGiven],
  ] as const;
  const total = Math.max(
    1,
    sumOf(parts, ([, amount]) => amount),
  );
  return (
    <section>
      <h2 className={styles.title}>Payment Collection Mix</h2>
      <div className={styles.mix}>
        {parts.map(
          ([name, amount]) =>
            amount > 0 && (
              <i key={name} data-part={name} title={name} style={{ width: `${(amount / total) * 100}%` }} />
            ),
        )}
      </div>
      <p className={styles.mixLegend}>
        {parts.map(([name, amount]) => (
          <span key={name} data-part={name}>
            {name} <b>{formatInr(amount)}</b>
          </span>
        ))}
      </p>
    </section>
  );
}

const orderTypeNames: Readonly<Record<string, string>> = {
  COUNTER: "Counter",
  DINE_IN: "Dine-In",
  PARCEL: "Parcel",
  TAKEAWAY: "Parcel",
  DELIVERY: "Delivery",
  ZOMATO: "Zomato",
  SWIGGY: "Swiggy",
  ZOMATO_SWIGGY: "Online",
};

function Channels({ closing, day }: { closing: ShownClosing; day: DayKey }) {
  const channels = new Map<string, { count: number; amount: number }>();
  for (const { orderType = "DINE_IN", grossTotal, isLateChange } of closing.bills) {
    if (isLateChange) continue;
    const { count, amount } = channels.get(orderType) ?? { count: 0, amount: 0 };
    channels.set(orderType, { count: count + 1, amount: amount + grossTotal });
  }
  const { zomatoTotal = 0, zomatoCount = 0, swiggyTotal = 0, swiggyCount = 0 } = closing;
  return (
    <section>
      <h2 className={styles.title}>
        Channel Split (Dine-In / Parcel / Online) <small>{closing.billsCount} Bills</small>
      </h2>
      <p className={styles.channels}>
        {channels.size === 0 && `No bills settled on ${spanText(day, day)}.`}
        {[...channels].map(([type, { count, amount }]) => (
          <StateBadge key={type}>
            {orderTypeNames[type] ?? type} {formatInr(amount)} ({count})
          </StateBadge>
        ))}
        {zomatoTotal + swiggyTotal > 0 && (
          <>
            <StateBadge tone="red">
              Zomato: {formatInr(zomatoTotal)} ({zomatoCount})
            </StateBadge>
            <StateBadge tone="yellow">
              Swiggy: {formatInr(swiggyTotal)} ({swiggyCount})
            </StateBadge>
          </>
        )}
      </p>
    </section>
  );
}
