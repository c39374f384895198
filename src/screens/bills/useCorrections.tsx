/** Everything that changes a bill or money entry here, with the PIN and the dialogs that it takes. */

import { type ReactNode, useState } from "react";
import { changeBillWithPlan, EMI_UPDATED_EVENT, type PaidBackBy, planOfBill } from "../../engines/emi/index.ts";
import { onlineStoreEngine } from "../../engines/onlineStore/index.ts";
import { formatInr } from "../../shared/money.ts";
import { RestaurantBillEditor } from "../../ui/bills/RestaurantBillEditor.tsx";
import { VoidForm } from "../../ui/bills/VoidForm.tsx";
import { ChoiceButtons } from "../../ui/kit/fields/ChoiceButtons.tsx";
import { useStore } from "../../ui/kit/hooks/useStore.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { restSpot } from "../../ui/kit/layers/restSpot.ts";
import { useSavedToast } from "../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../ui/page/view.ts";
import { deleteDrawerEntry, followDrawerEntry } from "../../ui/shop/followDrawerEntry.ts";
import { usePinGate } from "../../ui/staff/usePinGate.tsx";
import {
  DUKAN_STORE_UPDATED_EVENT,
  DukanStoreEngine,
  type QuickBill,
  type RecycleBinEntry,
} from "../../utils/dukanStoreEngine/index.ts";
import {
  RESTAURANT_OMNI_UPDATED_EVENT,
  type RestaurantBill,
  RestaurantOmniEngine,
} from "../../utils/restaurantOmniEngine/index.ts";
import { BillDialog } from "./BillDialog.tsx";
import { billReceipt } from "./billReceipt.ts";
import { type BillActions, toolsOf } from "./billTools.ts";
import { EntryEditor } from "./EntryEditor.tsx";
import { isOnlineBill, isRestaurantBill, type ListedBill, partyOf, totalOf } from "./listedBills.ts";
import type { MoneyEntry } from "./moneyEntries.ts";
import { RetailBillEditor } from "./RetailBillEditor.tsx";

type Layer = { is: "bill" | "editing" | "voiding"; bill: ListedBill } | { is: "entry"; entry: MoneyEntry } | undefined;

export interface Corrections extends BillActions {
  open(bill: ListedBill): void;
  approveAll(): void;
  editEntry(entry: MoneyEntry): void;
  trashEntry(entry: MoneyEntry): void;
  restoreEntry(entry: RecycleBinEntry): void;
  eraseEntry(entry: RecycleBinEntry): void;
}

export function useCorrections(
  { businessId, shop, actor, openView, openedWith }: ViewProps<"sales-invoices" | "recycle-bin">,
  isOwner: boolean,
): { corrections: Corrections; layer: ReactNode } {
  const [layer, setLayer] = useState<Layer>(() => editOf(businessId, openedWith.editBillId));
  const close = () => setLayer(undefined);
  // Another window or till may correct the bill whose slip or sums stand here.
  const billNow = useStore(
    () => (layer && "bill" in layer ? billOf(businessId, layer.bill.id) : undefined),
    [DUKAN_STORE_UPDATED_EVENT, RESTAURANT_OMNI_UPDATED_EVENT],
  );
  const notice = useSavedToast(3200, "bills");
  const toast = useToast(3200, "bills");
  const [paidBackBy, setPaidBackBy] = useState<PaidBackBy>("CASH");
  const pin = usePinGate(businessId, () => openView("settings", { tab: "security-pin" }));
  const by = actor.name || "Shop Owner";

  const guard = (bill: ListedBill, is: "editing" | "voiding") =>
    pin.request({
      title: `${is === "editing" ? "Edit" : voidWord(bill)} Bill ${bill.billNumber}`,
      description: `${partyOf(bill)} · ${formatInr(totalOf(bill))}`,
      confirmLabel: `Verify PIN & ${is === "editing" ? "Edit" : voidWord(bill)}`,
      action: () => setLayer({ is, bill }),
    });

  const corrections: Corrections = {
    open: (bill) => setLayer({ is: "bill", bill }),
    edit: (bill) => guard(bill, "editing"),
    voidBill: (bill) => guard(bill, "voiding"),
    approve: (bill) => {
      if (!RestaurantOmniEngine.approveBill(businessId, bill.id, by)) return;
      void notice(`Approved ${bill.billNumber} — now counted in Cash/UPI/Sales!`);
      close();
    },
    approveAll: () => {
      const count = RestaurantOmniEngine.approveAllPendingBills(businessId, by);
      if (count > 0) void notice(`Approved ${count} pending staff bill(s)!`);
    },
    restore: async (bill) => {
      const answer = isRestaurantBill(bill)
        ? { success: true as const, changed: RestaurantOmniEngine.approveBill(businessId, bill.id, by) }
        : await changeBillWithPlan(businessId, bill, () => DukanStoreEngine.unvoidQuickBill(bill.id, by, businessId));
      if (!answer.success) return toast.error(answer.message);
      if (!answer.changed) return;
      void notice(`Restored ${bill.billNumber} back into active valid bills.`);
      close();
    },
    editEntry: (entry) =>
      pin.request({
        title: `Edit ${entry.title}`,
        description: `${entry.subtitle} · ${formatInr(entry.amount)}`,
        confirmLabel: "Verify PIN & Edit",
        action: () => setLayer({ is: "entry", entry }),
      }),
    trashEntry: (entry) =>
      pin.request({
        title: `Move "${entry.title}" to Recycle Bin?`,
        description: `Entry of ${formatInr(entry.amount)} will be moved to Recycle Bin (reversed from active totals until restored).`,
        confirmLabel: "Move to Recycle Bin",
        danger: true,
        action: async () => {
          if (await softDelete(businessId, entry, by)) void notice("Entry moved to Recycle Bin.");
        },
      }),
    restoreEntry: async (entry) => {
      // The next entry comes under the finger.
      restSpot();
      const putBack = () => DukanStoreEngine.restoreFromRecycleBin(entry.id, businessId);
      const answer =
        entry.originalType === "BILL"
          ? await changeBillWithPlan(businessId, entry.payload as QuickBill, putBack)
          : { success: true as const, changed: putBack() };
      if (!answer.success) return toast.error(answer.message);
      if (!answer.changed) return;
      void followDrawerEntry(businessId, entry.originalId);
      void notice(`Restored "${entry.title}" back into active records!`);
    },
    eraseEntry: (entry) =>
      pin.request({
        title: "Permanently Delete Item?",
        description: `"${entry.title}" (${formatInr(entry.amount)}) will be permanently erased and cannot be restored.`,
        confirmLabel: "Permanent Delete",
        danger: true,
        action: () => {
          if (!DukanStoreEngine.permanentlyDeleteFromRecycleBin(entry.id, businessId)) return;
          void notice("Item permanently deleted from Recycle Bin.");
        },
      }),
  };

  const regenerated = (bill: ListedBill) => {
    const number = isRestaurantBill(bill) ? `Bill ${bill.billNumber}` : bill.billNumber;
    void notice(`Saved & Regenerated ${number} (${formatInr(totalOf(bill))}).`);
    corrections.open(bill);
  };
  const voided = async (bill: ListedBill, reason: string) => {
    if (isOnlineBill(bill)) {
      const who = { id: actor.id, name: by };
      const answer = await onlineStoreEngine.returnOnlineOrder(businessId, bill.id, reason, who);
      if (!answer.success) return answer;
      void notice(`${bill.billNumber} wapas ho gaya: saman shelf par hai, ${formatInr(totalOf(bill))} wapas diye.`);
      return close();
    }
    const answer = isRestaurantBill(bill)
      ? { success: true as const, changed: RestaurantOmniEngine.rejectBill(businessId, bill.id, reason, by) }
      : await changeBillWithPlan(
          businessId,
          bill,
          () => DukanStoreEngine.voidQuickBill(bill.id, reason, by, businessId),
          paidBackBy,
        );
    if (!answer.success) return answer;
    if (!answer.changed) return "Yeh bill ab nahi hai. List dobara dekhein.";
    void notice(`Voided ${bill.billNumber} (excluded from sales, cash/UPI collections, P&L & reports).`);
    return close();
  };

  const seen = layer && "bill" in layer ? (billNow ?? layer.bill) : undefined;
  const drawn = (
    <>
      {layer?.is === "bill" && seen && (
        <BillDialog
          businessId={businessId}
          bill={seen}
          receipt={billReceipt(seen, businessId, shop)}
          tools={toolsOf(seen, corrections, isOwner)}
          onClose={close}
        />
      )}
      {layer?.is === "editing" &&
        (isRestaurantBill(layer.bill) ? (
          <RestaurantBillEditor
            businessId={businessId}
            bill={layer.bill}
            texts={restaurantTexts}
            onSaved={regenerated}
            onClose={close}
          />
        ) : (
          <RetailBillEditor businessId={businessId} bill={layer.bill} onSaved={regenerated} onClose={close} />
        ))}
      {layer?.is === "voiding" && seen && (
        <Dialog title={`${voidWord(seen)} ${seen.billNumber}`} onClose={close}>
          <VoidForm
            bill={{ ...seen, total: totalOf(seen) }}
            confirmLabel={`${voidWord(seen)} ${seen.billNumber}`}
            onConfirm={(reason) => voided(seen, reason)}
          >
            {!isRestaurantBill(seen) && (
              <PlanEnds businessId={businessId} bill={seen} paidBackBy={paidBackBy} onPaidBackBy={setPaidBackBy} />
            )}
          </VoidForm>
        </Dialog>
      )}
      {layer?.is === "entry" && (
        <EntryEditor
          businessId={businessId}
          entry={layer.entry}
          onClose={close}
          onSaved={() => {
            void followDrawerEntry(businessId, layer.entry.id);
            void notice("Amount entry updated & ledger recalculated.");
            close();
          }}
        />
      )}
      {pin.gate}
    </>
  );
  return { corrections, layer: drawn };
}

interface PlanEndsProps {
  businessId: string;
  bill: QuickBill;
  paidBackBy: PaidBackBy;
  onPaidBackBy(by: PaidBackBy): void;
}

/** Goods that come back are not paid for in instalments any more. Another window may take one while this is read. */
function PlanEnds({ businessId, bill, paidBackBy, onPaidBackBy }: PlanEndsProps) {
  const plan = useStore(() => planOfBill(businessId, bill), EMI_UPDATED_EVENT);
  if (!plan) return null;
  return (
    <>
      <p>
        Iska kisht plan bhi band hoga
        {plan.totalPaid > 0 ? `. Kishton mein ${formatInr(plan.totalPaid)} jama hai:` : "."}
      </p>
      {plan.totalPaid > 0 && (
        <ChoiceButtons<PaidBackBy>
          label="Kishton ka paisa"
          items={[
            { value: "CASH", label: "Cash wapas" },
            { value: "KHATA", label: "Khata mein jama" },
          ]}
          value={paidBackBy}
          onChange={onPaidBackBy}
        />
      )}
    </>
  );
}

/** An order keeps its place in the store's list; its goods and its money go back. */
const voidWord = (bill: ListedBill): string => (isOnlineBill(bill) ? "Return" : "Void");

const restaurantTexts = {
  noLines: "Add at least 1 dish or use Void / Reject Bill for audit trail.",
  noCustomer: "Please select an Existing Udhaari Customer or enter Customer Name.",
  total: "Recalculated Total",
};

/** The bill whose PIN was asked for on the dashboard. */
function editOf(businessId: string, id: string | undefined): Layer {
  const bill = id && billOf(businessId, id);
  return bill ? { is: "editing", bill } : undefined;
}

const billOf = (businessId: string, id: string): QuickBill | RestaurantBill | undefined =>
  DukanStoreEngine.getState(businessId).bills.find((known) => known.id === id) ??
  RestaurantOmniEngine.getBills(businessId).find((known) => known.id === id);

async function softDelete(businessId: string, { kind, id }: MoneyEntry, by: string): Promise<boolean> {
  if (kind === "EXPENSE") return deleteDrawerEntry(businessId, id, by);
  if (kind === "KITCHEN_EXPENSE") {
    const isGone = !!RestaurantOmniEngine.softDeleteKitchenExpense(businessId, id, by);
    if (isGone) await followDrawerEntry(businessId, id);
    return isGone;
  }
  return !!DukanStoreEngine.softDeleteUdhaarPayment(id, by, businessId);
}
