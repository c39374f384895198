import { Button, TextInput } from "@mantine/core";
import { Printer } from "lucide-react";
import { formatInr } from "../../../shared/money.ts";
import { AccountSelect } from "../../../ui/khata/AccountSelect.tsx";
import { balanceOf, phoneOrNone } from "../../../ui/khata/khataAccounts.ts";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { PayModes } from "../../../ui/kit/fields/PayModes.tsx";
import { QtyStepper } from "../../../ui/kit/fields/QtyStepper.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import type { RestaurantBill } from "../../../utils/restaurantOmniEngine/index.ts";
import { allOfIt, halfOfAll, lineKey, withStep } from "../splitBill.ts";
import styles from "../TouchPos.module.css";
import type { TableOrder } from "../useTableOrder.ts";
import { UnsentDishes, unheardLines } from "./UnsentDishes.tsx";
import { type SplitBill, useSplitBill } from "./useSplitBill.ts";
import type { TableDesk } from "./useTableDesk.ts";

interface SplitDialogProps {
  businessId: string;
  order: TableOrder;
  desk: TableDesk;
  onClose(): void;
}

/** Guests at one table pay one after the other, each for their own plates; the last one frees the table. */
export function SplitDialog({ businessId, order, desk, onClose }: SplitDialogProps) {
  const { slot, lines } = order;
  const label = slot?.label ?? "";
  const split = useSplitBill(businessId, order, desk);
  const { guestTag, total, lastBill } = split;
  const isDone = lines.length === 0;
  return (
    <Dialog
      title={`Split Table Bills — ${label}`}
      subtitle="Ek hi table par baithe alag-alag customers ke liye alag bill & payment settle karein"
      width={640}
      error={split.refusal}
      onClose={onClose}
      footer={
        isDone ? (
          <MainButton onClick={onClose}>Done & Return to Tables</MainButton>
        ) : (
          <TotalsBox inline label={`Split Bill Total (${label} - ${guestTag})`} total={total}>
            <MainButton onClick={() => void split.settle()}>Settle Split Bill ({formatInr(total)}) & Print</MainButton>
          </TotalsBox>
        )
      }
    >
      <div className={styles.stack}>
        {lastBill && (
          <LastShare
            bill={lastBill}
            left={lines.length}
            onPrint={() => void desk.print(desk.receipts.receiptOf(lastBill))}
          />
        )}
        {isDone ? (
          <p>Table {label.replace(/^Table /, "")} is now completely settled & vacant.</p>
        ) : (
          <>
            <ShareOfPlates lines={lines} split={split} />
            <UnsentDishes lines={unheardLines(slot)} sends={split.sendsKot} onChange={split.setSendsKot} />
            <PayingGuest split={split} />
          </>
        )}
      </div>
    </Dialog>
  );
}

const ShareOfPlates = ({ lines, split }: { lines: TableOrder["lines"]; split: SplitBill }) => (
  <>
    <div className={styles.splitTools}>
      <TextInput
        label="Guest Tag:"
        placeholder="A / Guest 1"
        value={split.tag}
        onChange={(event) => split.setTag(event.currentTarget.value)}
      />
      <Button variant="default" onClick={() => split.setShares(halfOfAll(lines))}>
        Auto Half Qty
      </Button>
      <Button variant="default" onClick={() => split.setShares(allOfIt(lines))}>
        Select Remaining All
      </Button>
    </div>
    <div>
      {lines.map((line) => (
        <div key={lineKey(line)} className={styles.share}>
          <span>
            <b>
              <span translate="no">{line.name}</span> ({line.portion})
            </b>
            Available on Table: {line.qty} · {formatInr(line.unitPrice)}/unit
          </span>
          <QtyStepper
            qty={split.shares[lineKey(line)] ?? 0}
            label={line.name}
            onStep={(step) => split.setShares((now) => withStep(now, line, step))}
          />
        </div>
      ))}
    </div>
  </>
);

function PayingGuest({ split: { guest, set, accounts } }: { split: SplitBill }) {
  const isNarrow = useNarrow();
  return (
    <>
      <PayModes
        icons={!isNarrow}
        modes={["CASH", "UPI", "CARD", "UDHAAR"]}
        value={guest.mode}
        onChange={(mode) => set({ mode })}
      />
      {guest.mode === "UDHAAR" && accounts.length > 0 && (
        <AccountSelect
          label="Udhaar Khata"
          placeholder="-- New / Select Udhaar Khata Account --"
          accounts={accounts}
          value={guest.accountId}
          textOf={(account) => `${account.name} (${phoneOrNone(account.phone)}) · Due ${formatInr(balanceOf(account))}`}
          onChange={(account) => set({ accountId: account?.id ?? "" })}
        />
      )}
      <div className={styles.pair}>
        <TextInput
          label="Customer Name (optional / Udhaar)"
          value={guest.customerName}
          onChange={(event) => set({ customerName: event.currentTarget.value })}
        />
        <TextInput
          label="Mobile Number"
          type="tel"
          inputMode="tel"
          value={guest.customerPhone}
          onChange={(event) => set({ customerPhone: event.currentTarget.value })}
        />
      </div>
    </>
  );
}

const LastShare = ({ bill, left, onPrint }: { bill: RestaurantBill; left: number; onPrint(): void }) => (
  <div className={styles.lastShare} role="status">
    <p>
      <b>
        ✅ {bill.billNumber} ({bill.tableLabel}) Settled — {formatInr(bill.grossTotal)} ({bill.paymentMode})
      </b>
      {left > 0
        ? `Table par abhi ${left} item line(s) bachi hain — agla bill select karein.`
        : "Table ke sabhi items settle ho chuke hain!"}
    </p>
    <Button variant="default" leftSection={<Printer size={18} aria-hidden />} onClick={onPrint}>
      Print Receipt
    </Button>
  </div>
);
