import { Button, TextInput } from "@mantine/core";
import { Printer } from "lucide-react";
import { useRef, useState } from "react";
import { mayOwe } from "../../../shared/bill.ts";
import { formatInr } from "../../../shared/money.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { AccountSelect } from "../../../ui/khata/AccountSelect.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { PayModes } from "../../../ui/kit/fields/PayModes.tsx";
import { QtyStepper } from "../../../ui/kit/fields/QtyStepper.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import { orderLinesOf } from "../../../ui/tables/slotFigures.ts";
import { whenSaved } from "../../../utils/documents/index.ts";
import {
  linesAfterPrint,
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantBill,
  RestaurantOmniEngine,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { allOfIt, halfOfAll, lineKey, nextTag, type Shares, sharedLines, shareTotal, withStep } from "../splitBill.ts";
import styles from "../TouchPos.module.css";
import type { TableOrder } from "../useTableOrder.ts";
import { printSettledBill } from "./printSettledBill.ts";
import { UnsentDishes, unheardLines } from "./UnsentDishes.tsx";
import type { TableDesk } from "./useTableDesk.ts";

const noGuest = { mode: "CASH", customerName: "", customerPhone: "", accountId: "" } as const;
interface Guest {
  mode: "CASH" | "UPI" | "CARD" | "UDHAAR";
  customerName: string;
  customerPhone: string;
  accountId: string;
}

interface SplitDialogProps {
  businessId: string;
  order: TableOrder;
  desk: TableDesk;
  onClose(): void;
}

/** Guests at one table pay one after the other, each for their own plates; the last one frees the table. */
export function SplitDialog({ businessId, order, desk, onClose }: SplitDialogProps) {
  const isNarrow = useNarrow();
  const sayWhenSaved = useSavedToast(3500, "pos");
  const accounts = useStore(() => RestaurantOmniEngine.getKhataCustomers(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const [tag, setTag] = useState("A");
  const [shares, setShares] = useState<Shares>({});
  const [guest, setGuest] = useState<Guest>(noGuest);
  const [sendsKot, setSendsKot] = useState(true);
  const [lastBill, setLastBill] = useState<RestaurantBill>();
  const [refusal, setRefusal] = useState<string>();
  const isSettling = useRef(false);
  const set = (fields: Partial<Guest>) => setGuest((now) => ({ ...now, ...fields }));

  const { slot, lines } = order;
  const { gst } = desk.open;
  const label = slot?.label ?? "";
  const { total } = shareTotal(sharedLines(lines, shares), gst);
  const guestTag = tag.trim() || "Split";

  const settle = async () => {
    const now = order.slotNow();
    if (!now || isSettling.current) return;
    const taken = sharedLines(orderLinesOf(now), shares);
    if (taken.length === 0) return setRefusal("Guest ke liye kam se kam 1 item select karein.");
    const account = guest.mode === "UDHAAR" ? accounts.find(({ id }) => id === guest.accountId) : undefined;
    const name = guest.customerName.trim() || account?.name;
    const phone = guest.customerPhone.trim() || account?.phone;
    if (guest.mode === "UDHAAR" && !mayOwe.atCounter({ accountId: account?.id, name, phone })) {
      return setRefusal("Udhaari ke liye Regular Khata select karein ya Customer Name + 10-digit Mobile bharein.");
    }
    setRefusal(undefined);
    isSettling.current = true;
    try {
      const { bill, remainingItemsCount } = RestaurantOmniEngine.settleTableSplitBill(
        businessId,
        now.id,
        taken,
        guest.mode,
        {
          pendingDraftItems: [...linesAfterPrint(now), ...(now.heldDraftItems ?? [])],
          leavesUnsent: !sendsKot,
          splitSuffix: guestTag,
          ...(account && { khataCustomerId: account.id }),
          customerName: name ?? "Walk-in Guest",
          ...(phone && { customerPhone: phone }),
          gstEnabled: gst.isOn,
          gstSlabPercent: gst.slabPercent,
          ...(gst.isInPrice && { isTaxInPrice: true }),
          gstAmount: shareTotal(taken, gst).gstAmount,
        },
      );
      restSpot();
      setLastBill(bill);
      setGuest({ ...noGuest, mode: guest.mode });
      setShares({});
      setTag(nextTag);
      const settled = `${bill.billNumber} (${bill.tableLabel}) settled`;
      void sayWhenSaved(
        remainingItemsCount === 0
          ? `${settled} — Table poore tarah Vacant ho gaya!`
          : `${settled} ₹${bill.grossTotal}! Ab agle customer ka split bill bana sakte hain.`,
      );
      const { saved } = await whenSaved();
      if (saved) void printSettledBill(desk.receipts.receiptOf(bill));
    } catch (error) {
      setRefusal(sentenceOf(error, "Split bill failed."));
    } finally {
      isSettling.current = false;
    }
  };

  const isDone = lines.length === 0;
  return (
    <Dialog
      title={`Split Table Bills — ${label}`}
      subtitle="Ek hi table par baithe alag-alag customers ke liye alag bill & payment settle karein"
      width={640}
      error={refusal}
      onClose={onClose}
      footer={
        isDone ? (
          <MainButton onClick={onClose}>Done & Return to Tables</MainButton>
        ) : (
          <TotalsBox inline label={`Split Bill Total (${label} - ${guestTag})`} total={total}>
            <MainButton onClick={() => void settle()}>Settle Split Bill ({formatInr(total)}) & Print</MainButton>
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
          <p>Table {label} is now completely settled & vacant.</p>
        ) : (
          <>
            <div className={styles.splitTools}>
              <TextInput
                label="Guest Tag:"
                placeholder="A / Guest 1"
                value={tag}
                onChange={(event) => setTag(event.currentTarget.value)}
              />
              <Button variant="default" onClick={() => setShares(halfOfAll(lines))}>
                Auto Half Qty
              </Button>
              <Button variant="default" onClick={() => setShares(allOfIt(lines))}>
                Select Remaining All
              </Button>
            </div>
            <div>
              {lines.map((line) => (
                <div key={lineKey(line)} className={styles.share}>
                  <span>
                    <b>
                      {line.name} ({line.portion})
                    </b>
                    Available on Table: {line.qty} · ₹{line.unitPrice}/unit
                  </span>
                  <QtyStepper
                    qty={shares[lineKey(line)] ?? 0}
                    label={line.name}
                    onStep={(step) => setShares((now) => withStep(now, line, step))}
                  />
                </div>
              ))}
            </div>
            <UnsentDishes lines={unheardLines(slot)} sends={sendsKot} onChange={setSendsKot} />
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
                textOf={({ name, phone, totalUdhaar }) => `${name} (${phone}) · Due ${formatInr(totalUdhaar)}`}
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
        )}
      </div>
    </Dialog>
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
