/** The answer of the evening: what must lie in the drawer, why, and how the customers paid. */
import type { DayKey } from "../../shared/days.ts";
import { formatInr, roundPaise, sumOf } from "../../shared/money.ts";
import { Hisab, type HisabLine } from "../../ui/kit/figures/Hisab.tsx";
import { InkStat, StatCard, StatStrip } from "../../ui/kit/figures/StatCard.tsx";
import { spanText } from "../../ui/kit/hooks/days.ts";
import { readableCode } from "../../utils/printing/receiptFacts.ts";
import styles from "./Closing.module.css";
import type { ShownClosing } from "./useClosing.ts";

interface FiguresProps {
  closing: ShownClosing;
  day: DayKey;
  isRestaurant: boolean;
}

export function Figures({ closing, day, isRestaurant }: FiguresProps) {
  const { drawer, netProfit } = closing;
  const cash = purseOf(closing, "Cash");
  const upi = purseOf(closing, "Upi");
  const inDrawer = drawer ? "Raat ko galla mein" : "Net Cash";
  const part = (name: string, amount: number) => [name, formatInr(amount)] as const;
  // A server of an older version doesn't name what was given back.
  const { refundsCash = 0, refundsUpi = 0 } = closing;
  return (
    <>
      <StatStrip label={`Closing of ${spanText(day, day)}`}>
        <InkStat
          label={inDrawer}
          amount={drawer ? drawer.closing : closing.netCashInHand}
          parts={[
            ...(drawer ? [part("Subah galla mein tha", drawer.opening)] : []),
            part("Aaya (+)", closing.cashInflow),
            part("Kharcha (-)", roundPaise(closing.cashOutflow - refundsCash)),
            ...(refundsCash ? [part("Purana wapas (-)", refundsCash)] : []),
            ...(drawer?.cleared ? [part("Galla khaali kiya (-)", drawer.cleared)] : []),
          ]}
        />
        <StatCard
          label="Net UPI"
          value={formatInr(closing.netUpiInBank)}
          tone={closing.netUpiInBank < 0 ? "due" : "plain"}
          lines={[
            `Aaya ${formatInr(closing.upiInflow)}`,
            `Kharcha (-) ${formatInr(roundPaise(closing.upiOutflow - refundsUpi))}`,
            ...(refundsUpi ? [`Purana wapas (-) ${formatInr(refundsUpi)}`] : []),
          ]}
        />
        <StatCard
          label="New Udhaar"
          value={formatInr(closing.newUdhaarGiven)}
          tone={closing.newUdhaarGiven > 0 ? "due" : "plain"}
          lines={[`Vasooli Recv ${formatInr(closing.udhaarRecovered)}`]}
        />
        <StatCard
          label="Total Bills"
          value={String(closing.billsCount)}
          lines={[
            `Total Sales ${formatInr(closing.billedSales)}`,
            <span key="profit" data-tone={netProfit < 0 ? "due" : undefined}>
              Est. Profit {formatInr(netProfit)}
            </span>,
          ]}
        />
      </StatStrip>
      <div className={styles.columns}>
        <Hisab
          title="Cash Breakdown (Galla)"
          total={inDrawer}
          lines={[
            { name: "Subah galla mein tha", amounts: [drawer?.opening] },
            ...cash,
            { name: "Galla khaali kiya", amounts: [0 - (drawer?.cleared ?? 0)] },
          ]}
        />
        <div>
          <Hisab title="UPI Breakdown (Bank)" total="Net UPI" lines={upi} />
          <NetBalance closing={closing} />
          <PaymentMix closing={closing} />
          {isRestaurant && <Channels closing={closing} day={day} />}
        </div>
        <Spent closing={closing} day={day} isRestaurant={isRestaurant} />
      </div>
    </>
  );
}

/** Everything that came into a purse and left it, so that the lines come to its sum. */
function purseOf(closing: ShownClosing, purse: "Cash" | "Upi"): HisabLine[] {
  const isCash = purse === "Cash";
  // A server of an older version names neither what was given back nor what else came in.
  const { refundsCash = 0, refundsUpi = 0, otherReceipts = [] } = closing;
  const line = (name: string, amount: number): HisabLine => ({ name, amounts: [amount] });
  return [
    line("Bills", isCash ? closing.cashReceived : closing.upiReceived),
    line("Vasooli", isCash ? closing.cashRecovered : closing.upiRecovered),
    ...otherReceipts.map(({ name, cash, upi }) => line(name, isCash ? cash : upi)),
    line("Money In", isCash ? closing.gallaMoneyInTotal : 0),
    line(isCash ? "Petty Cash" : "Petty UPI", 0 - closing[`kitchenExpenses${purse}`]),
    line("Vendor", 0 - closing[`vendorPayouts${purse}`]),
    line("Staff", 0 - closing[`staffPayouts${purse}`]),
    line("Purana wapas", 0 - (isCash ? refundsCash : refundsUpi)),
  ];
}

/** What the day itself brought; the morning's cash is not in it, so its parts stand beside it. */
function NetBalance({ closing }: { closing: ShownClosing }) {
  const { netCashInHand, netUpiInBank, totalNetBalance, cardReceived } = closing;
  return (
    <dl className={styles.also}>
      {cardReceived !== 0 && (
        <div>
          <dt>Card Recv</dt>
          <dd>{formatInr(cardReceived)}</dd>
        </div>
      )}
      <div>
        <dt>
          Total Net Balance (Cash + UPI)
          <small>
            Net Cash {formatInr(netCashInHand)} · Net UPI {formatInr(netUpiInBank)}
          </small>
        </dt>
        <dd>{formatInr(totalNetBalance)}</dd>
      </div>
    </dl>
  );
}

function PaymentMix({ closing }: { closing: ShownClosing }) {
  const parts = (
    [
      ["Cash", closing.cashReceived + closing.cashRecovered],
      ["UPI", closing.upiReceived + closing.upiRecovered],
      ["Card", closing.cardReceived],
      ["Udhaar", closing.newUdhaarGiven],
    ] as const
  ).filter(([, amount]) => amount > 0);
  if (parts.length === 0) return null;
  return (
    <section>
      <h2 className={styles.title}>Payment Collection Mix</h2>
      <div className={styles.mix} aria-hidden>
        {parts.map(([name, amount]) => (
          <i key={name} data-part={name} style={{ flexGrow: amount }} />
        ))}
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
  const add = (name: string, count: number, amount: number) => {
    const known = channels.get(name) ?? { count: 0, amount: 0 };
    channels.set(name, { count: known.count + count, amount: known.amount + amount });
  };
  for (const { orderType = "DINE_IN", grossTotal, count = 1, isLateChange } of closing.bills) {
    // What was given back for it is no smaller sale of this day.
    if (isLateChange) add("Purane bill", 0, Math.max(0, grossTotal));
    else add(orderTypeNames[orderType] ?? orderType, count, grossTotal);
  }
  const { zomatoTotal = 0, zomatoCount = 0, swiggyTotal = 0, swiggyCount = 0 } = closing;
  const online = [
    zomatoTotal > 0 && `Zomato ${formatInr(zomatoTotal)} (${zomatoCount})`,
    swiggyTotal > 0 && `Swiggy ${formatInr(swiggyTotal)} (${swiggyCount})`,
  ].filter(Boolean);
  return (
    <Hisab
      title="Channel Split (Dine-In / Parcel / Online)"
      total="Total Sales"
      empty={`No bills settled on ${spanText(day, day)}.`}
      lines={[...channels].map(([name, { count, amount }]) => ({
        name: count ? `${name} (${count})` : name,
        note: name === "Online" && online.join(" · "),
        amounts: [amount],
      }))}
    />
  );
}

/** What the day was spent on, and whom it paid for goods. */
function Spent({ closing, day, isRestaurant }: FiguresProps) {
  const { expenses, staffPayouts, rawPurchases, vendorPayouts } = closing;
  const date = spanText(day, day);
  const isBought = rawPurchases.length > 0;
  return (
    <div>
      <Hisab
        title="Daily Kharcha & Staff Salary"
        total={sumOf(staffPayouts, ({ amount }) => amount) ? "Kharcha + Staff" : "Petty Kharcha"}
        empty={`No extra expenses or staff payouts on ${date}.`}
        lines={[
          ...expenses.map(({ categoryLabel, note, paymentMode, amount }) => ({
            name: `${categoryLabel}${note && `: ${note}`} [${readableCode(paymentMode || "CASH")}]`,
            amounts: [amount],
          })),
          ...staffPayouts.map(({ staffName, mode, amount }) => ({
            name: `Staff Salary: ${staffName} [${readableCode(mode)}]`,
            amounts: [amount],
          })),
        ]}
      />
      <Hisab
        title={isRestaurant ? "Raw Material & Vendor Payouts" : "Maal & Vendor Payouts"}
        heads={isBought ? ["Bought", "Paid"] : []}
        total={rawPurchases.length + vendorPayouts.length > 1 && "Total"}
        empty={`No supplier entries on ${date}.`}
        lines={[
          ...rawPurchases.map(({ itemName, quantity, unit, supplierName, amount }) => ({
            name: `${itemName} (${quantity} ${unit}) — ${supplierName}`,
            amounts: [amount, undefined],
          })),
          ...vendorPayouts.map(({ supplierName, mode, amount }) => ({
            name: `Paid ${supplierName} [${readableCode(mode)}]`,
            amounts: isBought ? [undefined, amount] : [amount],
          })),
        ]}
      />
    </div>
  );
}
