import { useMemo, useState } from "react";
import { formatInr } from "../../../shared/money.ts";
import { isWhatsAppNumber } from "../../../shared/phones.ts";
import { BillRow, itemsText } from "../../../ui/bills/BillRow.tsx";
import { RestaurantBillEditor } from "../../../ui/bills/RestaurantBillEditor.tsx";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { VoidForm } from "../../../ui/bills/VoidForm.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import type { Period } from "../../../ui/kit/hooks/days.ts";
import { useBusinessDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { SidePanel } from "../../../ui/kit/layers/SidePanel.tsx";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { PeriodChips } from "../../../ui/kit/lists/PeriodChips.tsx";
import { VirtualList } from "../../../ui/kit/lists/VirtualList.tsx";
import { useSavedToast } from "../../../ui/page/useSavedToast.ts";
import { usePinGate } from "../../../ui/staff/usePinGate.tsx";
import { getActiveSession } from "../../../utils/counterStaffEngine/session.ts";
import {
  plateName,
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantBill,
  RestaurantOmniEngine,
} from "../../../utils/restaurantOmniEngine/index.ts";
import type { TableDesk } from "../order/useTableDesk.ts";
import styles from "../TouchPos.module.css";
import { settledBillMessage } from "../whatsAppBill.ts";
import { BillDialog, guestOfBill } from "./BillDialog.tsx";
import { billFigures, billsOfPeriod, isVoid, type Validity } from "./billFigures.ts";

interface BillsPanelProps {
  businessId: string;
  desk: TableDesk;
  onClose(): void;
}

const periods: readonly Period[] = ["all", "today", "yesterday", "week", "custom"];

/** Settled bills: looked through, sent again, corrected and voided. */
export function BillsPanel({ businessId, desk, onClose }: BillsPanelProps) {
  const isNarrow = useNarrow();
  const bills = useStore(() => RestaurantOmniEngine.getBills(businessId), RESTAURANT_OMNI_UPDATED_EVENT);
  const [[period, customDay], setPeriod] = useState<[Period, string]>(["today", ""]);
  const [validity, setValidity] = useState<Validity>("ALL");
  const { today } = useBusinessDay();
  const ofPeriod = useMemo(() => billsOfPeriod(bills, period, customDay, today), [bills, period, customDay, today]);
  const figures = useMemo(() => billFigures(ofPeriod), [ofPeriod]);
  const shown = useMemo(
    () => (validity === "ALL" ? ofPeriod : ofPeriod.filter((bill) => isVoid(bill) === (validity === "VOID"))),
    [ofPeriod, validity],
  );
  const actions = useBillActions(businessId, desk);
  return (
    <SidePanel title="Bills" onClose={onClose}>
      <div className={styles.stack}>
        <PeriodChips
          periods={periods}
          value={period}
          customDay={customDay}
          onChange={(next, day) => setPeriod([next, next === "custom" ? day : customDay])}
        />
        <StatStrip small={isNarrow ? undefined : "row"} label="Bills of the period">
          <StatCard label="Total Sell" value={formatInr(figures.sales)} />
          <StatCard label="Total Bills" value={figures.all} />
          <StatCard label="Cash" value={formatInr(figures.cash)} />
          <StatCard label="UPI" value={formatInr(figures.upi)} />
          <StatCard label="Card" value={formatInr(figures.card)} />
          <StatCard
            label="Udhaar Given"
            value={formatInr(figures.udhaar)}
            tone={figures.udhaar > 0 ? "due" : "plain"}
          />
          {figures.online > 0 && <StatCard label="Zomato + Swiggy" value={formatInr(figures.online)} />}
        </StatStrip>
        <Chips<Validity>
          label="Bills"
          items={[
            { value: "ALL", label: "All" },
            { value: "VALID", label: "Valid / Non-Void" },
            { value: "VOID", label: "Void / Rejected" },
          ]}
          counts={{ ALL: figures.all, VALID: figures.all - figures.void, VOID: figures.void }}
          value={validity}
          onChange={setValidity}
        />
        {shown.length === 0 && <EmptyText>Is period mein koi bill nahi</EmptyText>}
        <VirtualList items={shown} keyOf={({ id }) => id} label="Bills" rowHeight={51}>
          {(bill) => (
            <BillRow
              bill={{
                billNumber: bill.billNumber,
                party: [bill.tableLabel, guestOfBill(bill)].filter(Boolean).join(" · "),
                isTable: true,
                paymentMode: bill.paymentMode,
                createdAt: bill.createdAt,
                total: bill.grossTotal,
                itemsText:
                  bill.rejectedReason ||
                  itemsText(bill.items.map((line) => ({ name: plateName(line), quantity: line.qty }))),
                approvalStatus: bill.approvalStatus,
              }}
              onOpen={() => actions.look(bill)}
            />
          )}
        </VirtualList>
      </div>
      {actions.layer()}
    </SidePanel>
  );
}

type Step = { bill: RestaurantBill; is: "open" | "edited" | "editing" | "voiding" };

function useBillActions(businessId: string, desk: TableDesk) {
  const toast = useToast(3500, "pos");
  const sayWhenSaved = useSavedToast(3500, "pos");
  const whatsApp = useWhatsApp();
  const pin = usePinGate(businessId);
  const [chosen, setStep] = useState<Step>();
  // Another till may correct the bill whose slip or sums stand here.
  const billNow = useStore(
    () => chosen && RestaurantOmniEngine.getBills(businessId).find(({ id }) => id === chosen.bill.id),
    RESTAURANT_OMNI_UPDATED_EVENT,
  );
  const step = chosen && billNow && chosen.is !== "editing" ? { ...chosen, bill: billNow } : chosen;
  const close = () => setStep(undefined);
  // Staff never approve their own bills.
  const isOwner = !getActiveSession().hideDeleteAndRecycleBin;
  const actor = () => getActiveSession().staffName || "Admin";

  const approve = (bill: RestaurantBill) => {
    if (!RestaurantOmniEngine.approveBill(businessId, bill.id, actor())) return;
    void sayWhenSaved(
      isVoid(bill)
        ? `Bill ${bill.billNumber} restored to active valid bills.`
        : `Bill ${bill.billNumber} approved and counted in live Cash/UPI/Sales!`,
    );
    close();
  };
  const guard = (bill: RestaurantBill, is: "editing" | "voiding") =>
    pin.request({
      title: is === "editing" ? `Edit ${bill.billNumber}?` : `Void ${bill.billNumber}?`,
      description: `${bill.tableLabel} · ${formatInr(bill.grossTotal)}`,
      confirmLabel: is === "editing" ? "Edit Bill" : "Void Bill",
      action: () => setStep({ bill, is }),
    });
  const send = async (bill: RestaurantBill, isEdited: boolean) => {
    if (isEdited && !isWhatsAppNumber(bill.customerPhone)) {
      toast.error("Enter customer 10-digit mobile via Edit Bill to send WhatsApp.");
      return;
    }
    const sent = isEdited
      ? "Updated WhatsApp bill sent via connected Shop QR!"
      : `${bill.billNumber} sent via Shop WhatsApp!`;
    const texts = { sent, link: `WhatsApp khula hai. ${bill.billNumber} wahan se bhejein.` };
    await whatsApp.send({ ...settledBillMessage(businessId, bill, desk.receipts.receiptOf(bill)), texts });
  };

  const layer = () => (
    <>
      {pin.gate}
      {step?.is === "editing" && (
        <RestaurantBillEditor
          businessId={businessId}
          bill={step.bill}
          onClose={close}
          onSaved={(bill) => {
            setStep({ bill, is: "edited" });
            void sayWhenSaved(`${bill.billNumber} updated & re-generated (${formatInr(bill.grossTotal)})!`);
          }}
        />
      )}
      {step?.is === "voiding" && (
        <Dialog title={`Void ${step.bill.billNumber}`} onClose={close}>
          <VoidForm
            bill={{ ...step.bill, total: step.bill.grossTotal }}
            missingText="Void / Reject karne ke liye reason likhna zaroori hai."
            onConfirm={(reason) => {
              const voided = RestaurantOmniEngine.rejectBill(businessId, step.bill.id, reason, actor());
              if (!voided) return "Yeh bill ab nahi hai.";
              void sayWhenSaved(`Bill ${voided.billNumber} marked VOID / REJECTED (excluded from all totals).`);
              return close();
            }}
          />
        </Dialog>
      )}
      {(step?.is === "open" || step?.is === "edited") && (
        <BillDialog
          bill={step.bill}
          isOwner={isOwner}
          onClose={close}
          onPrint={() => void desk.print(desk.receipts.receiptOf(step.bill))}
          onSend={() => void send(step.bill, step.is === "edited")}
          onEdit={() => guard(step.bill, "editing")}
          onVoid={() => guard(step.bill, "voiding")}
          onApprove={() => approve(step.bill)}
        />
      )}
    </>
  );
  return { look: (bill: RestaurantBill) => setStep({ bill, is: "open" }), layer };
}
