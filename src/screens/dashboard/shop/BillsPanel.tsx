import { Button } from "@mantine/core";
import { ReceiptText, Trash2 } from "lucide-react";
import { outsideSales } from "../../../engines/account/money.ts";
import { payModeOf } from "../../../shared/bill.ts";
import { madeOn, time12 } from "../../../shared/days.ts";
import { formatInr, roundPaise, sumOf } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { BillRow, type BillRowData, counterBillRow } from "../../../ui/bills/BillRow.tsx";
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import type { OpenView } from "../../../ui/page/view.ts";
import type { GuardedAction } from "../../../ui/staff/usePinGate.tsx";
import { currentActor } from "../../../utils/actor.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngine/session.ts";
import {
  DUKAN_STORE_UPDATED_EVENT,
  DukanStoreEngine,
  isCounterBillCounted,
  type OutsideSale,
  type QuickBill,
} from "../../../utils/dukanStoreEngine/index.ts";
import styles from "../Dashboard.module.css";
import { openQuickBill } from "../layers.ts";

interface BillsPanelProps {
  businessId: string;
  day: BusinessDay;
  /** Since when the figures above count, where the day was started anew. */
  startedAt: string;
  session: ActiveStaffSession;
  openView: OpenView;
  onGuarded(action: GuardedAction): void;
}

const rowsShown = 8;

/** The newest bills, and the calendar day's count, which neither the chosen day nor a new start changes. */
export function BillsPanel({ businessId, day, startedAt, session, openView, onGuarded }: BillsPanelProps) {
  const { newest, takenBack, count, collected, earlier, binned } = useStore(
    () => billsOf(businessId, day.today, startedAt),
    DUKAN_STORE_UPDATED_EVENT,
  );

  const toast = useToast(3500);
  const edit = ({ id, billNumber }: QuickBill) =>
    onGuarded({
      title: `Edit Bill ${billNumber}`,
      description: "Admin Security PIN required before editing a generated bill.",
      confirmLabel: "Verify PIN & Edit",
      action: () => openView("sales-invoices", { editBillId: id }),
    });
  const trash = (bill: QuickBill) => {
    const { id, billNumber, grandTotal } = bill;
    onGuarded({
      title: `Delete Bill ${billNumber}`,
      description: `Enter Admin Security PIN to move Bill ${billNumber} (${formatInr(grandTotal)}) to Recycle Bin.`,
      confirmLabel: "Verify PIN & Delete",
      danger: true,
      action: async () => {
        const { changeBillWithPlan } = await import("../../../engines/emi/billPlans.ts");
        const bin = () => DukanStoreEngine.softDeleteQuickBill(id, currentActor().label, businessId);
        const answer = await changeBillWithPlan(businessId, bill, bin);
        if (!answer.success) toast.error(answer.message);
      },
    });
  };

  return (
    <section className={styles.panel}>
      <PageTitle
        section
        ruled
        title="Today's Bills & Recent Sales History"
        line={`Aaj ke Kul Bills: ${count} · Today's Total Collection: ${formatInr(collected)}`}
      >
        {!session.hideDeleteAndRecycleBin && (
          <Button
            variant="subtle"
            color="gray"
            px="0.5rem"
            leftSection={<Trash2 size={18} aria-hidden />}
            onClick={() => openView("recycle-bin")}
          >
            Recycle Bin ({binned})
          </Button>
        )}
        <Button variant="subtle" color="accent" px="0.5rem" onClick={() => openView("sales-invoices")}>
          Manage All Bills →
        </Button>
      </PageTitle>
      {startedAt && earlier.count > 0 && (
        <p className={styles.earlier}>
          {time12(startedAt)} se pehle ke {countOf(earlier.count, "bill")} ({formatInr(earlier.total)}) bhi is list mein
          hain. Upar ke figures naye din ke hain.
        </p>
      )}
      {newest.length === 0 && (
        <EmptyText
          icon={<ReceiptText />}
          hint={
            currentActor().role === "STAFF"
              ? "Doosre device par bane bills wahin save hain. Malik unhe Backup & Data se yahan la sakte hain."
              : "Doosre device par bane bills wahin save hain. Unhe yahan Backup & Data se laayein."
          }
          actionLabel="+ Naya Bill Banayein"
          onAction={openQuickBill}
        >
          Abhi tak koi bill nahi bana hai (0 Bills, ₹0). Shuru karne ke liye <em>+ Naya Bill Banayein</em> par click
          karein.
        </EmptyText>
      )}
      {newest.map((bill) =>
        "sale" in bill ? (
          <BillRow key={bill.id} bill={outsideRow(bill, takenBack.includes(bill))} />
        ) : (
          <BillRow
            key={bill.id}
            bill={counterBillRow(bill)}
            actions={
              <>
                <RowTool label="Edit" hint="Edit Bill" of={bill.billNumber} onClick={() => edit(bill)} />
                <RowTool label="Trash" hint="Move to Recycle Bin" of={bill.billNumber} onClick={() => trash(bill)} />
              </>
            }
          />
        ),
      )}
    </section>
  );
}

/** A tax invoice or an online order: it stands in a book of its own, and is changed there. */
const outsideRow = (
  { text, customerName, createdAt, label, cash, upi, sale }: OutsideSale,
  isTakenBack: boolean,
): BillRowData => ({
  billNumber: text,
  party: customerName || "Walk-in",
  // What a party paid came before it was over.
  paymentMode: cash || upi || sale.udhaar ? payModeOf({ cash, upi, udhaar: sale.udhaar }) : "PAID",
  createdAt,
  total: sale.sales,
  itemsText: label,
  ...(isTakenBack && { approvalStatus: "REJECTED" }),
});

function billsOf(businessId: string, today: string, startedAt: string) {
  const { bills, recycleBin } = DukanStoreEngine.getState(businessId);
  const outside = outsideSales(businessId);
  const todays = madeOn(bills, today).filter(isCounterBillCounted);
  const todaysOutside = madeOn(outside, today).filter(({ isLateChange }) => !isLateChange);
  const earlier = todays.filter(({ createdAt }) => createdAt < startedAt);
  const lately = outside.filter(({ sale }) => sale.count > 0).slice(-rowsShown);
  // A return or void is an entry of its own, later in the same book; a party that became cheaper is one, too.
  const isTakenBack = (sold: OutsideSale) =>
    outside
      .slice(outside.indexOf(sold) + 1)
      .some(({ text, sale }) => text === sold.text && sale.sales <= 0 - sold.sale.sales);
  return {
    newest: [...bills.slice(0, rowsShown), ...lately]
      .sort((a, b) => (a.createdAt > b.createdAt ? -1 : Number(a.createdAt < b.createdAt)))
      .slice(0, rowsShown),
    takenBack: lately.filter(isTakenBack),
    count: todays.length + sumOf(todaysOutside, ({ sale }) => sale.count),
    collected: roundPaise(
      sumOf(todays, ({ cashPaid, upiPaid }) => cashPaid + upiPaid) +
        sumOf(todaysOutside, ({ cash, upi }) => cash + upi),
    ),
    earlier: { count: earlier.length, total: sumOf(earlier, ({ grandTotal }) => grandTotal) },
    binned: recycleBin.length,
  };
}
