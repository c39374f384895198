/*
 * Shows a business's purchase returns as a searchable list with three figures, and opens the
 * dialogs for making and viewing a return. One directory query answers both the rows and the
 * figures, so they come from the same result. Which dialog is open is held in one state value:
 * picking a completed purchase replaces the picker with the create dialog, and opening a row leads
 * to the detail dialog. The dialogs report back through callbacks, on which the panel shows a
 * message; closing is a separate callback that clears the state.
 */
import { Button } from "@mantine/core";
import { Undo2 } from "lucide-react";
import { useState } from "react";
import {
  PURCHASES_UPDATED_EVENT,
  type PurchaseDraft,
  type PurchaseReturn,
  type PurchaseReturnQuery,
  purchaseEngine,
  purchaseReturnEngine,
} from "../../engines/purchases/index.ts";
import { dayText } from "../../shared/days.ts";
import { isDemonstrationBusiness } from "../../shared/demonstration.ts";
import { formatInr } from "../../shared/money.ts";
import { StatCard } from "../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../ui/kit/figures/StateBadge.tsx";
import { useDirectory } from "../../ui/kit/hooks/useDirectory.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { lazyLayer } from "../../ui/kit/layers/lazyPart.tsx";
import { SelfTest } from "../../ui/kit/layers/SelfTest.tsx";
import { badgeColumn, type Column, rupeeColumn } from "../../ui/kit/lists/DataTable.tsx";
import { Directory } from "../../ui/kit/lists/Directory.tsx";
import { EmptyText } from "../../ui/kit/lists/EmptyText.tsx";
import { ListRow, RowTool } from "../../ui/kit/lists/ListRow.tsx";
import { VirtualList } from "../../ui/kit/lists/VirtualList.tsx";
import { useSavedToast } from "../../ui/page/useSavedToast.ts";
import { PurchaseReturnCreateModal, type ReturnDialogProps } from "./PurchaseReturnCreateModal.tsx";
import { PurchaseReturnDetailModal } from "./PurchaseReturnDetailModal.tsx";
import { returnTones, termsTones } from "./statuses.ts";

/**
 * Made once at module level so that the component keeps its identity between renders; made inside
 * the panel, it would be a new component each time and lose its state. The import stands in a
 * function, which keeps the tester out of this module's static imports.
 */
const Phase8cTester = lazyLayer(() => import("./Phase8cTester.tsx"));

/**
 * The starting criteria of the directory. Its keys must match what the query takes, as they are
 * spread into it, and "ALL" must stay equal to the first status choice in the filters below.
 */
const everything = { search: "", status: "ALL" };

/**
 * What lies over the list, at most one at a time; undefined means nothing does. The create and
 * detail cases carry their own document, so neither dialog can be opened without one, and checking
 * `is` is what lets the render below read `layer.purchase` or `layer.purchaseReturn`.
 */
type Layer =
  | { is: "picker" }
  | { is: "tests" }
  | { is: "create"; purchase: PurchaseDraft }
  | { is: "detail"; purchaseReturn: PurchaseReturn };

/** Goods that went back, and the way to send more back. */
export function PurchaseReturnsPanel({ businessId, actor }: Omit<ReturnDialogProps, "onClose">) {
  const [layer, setLayer] = useState<Layer>();
  const say = useSavedToast(4000, "purchases");
  // Criteria are spread last, so a `limit` among them would win over the 100 asked for here. The
  // list therefore asks for no more than 100 returns at once, and older ones have to be reached by
  // searching or filtering. The cast is needed because `everything` types its status as a plain
  // string, which is wider than the query's own type; a misspelt status would thus pass the type
  // check.
  const list = useDirectory(
    everything,
    (criteria) =>
      purchaseReturnEngine.queryPurchaseReturns({ businessId, limit: 100, ...criteria } as PurchaseReturnQuery),
    PURCHASES_UPDATED_EVENT,
  );
  const { returns, metrics } = list.answer;
  // Serves all the layers alike, since clearing the one state value takes away whichever is open.
  const close = () => setLayer(undefined);
  // Completed purchases are fetched while rendering, but only when the picker is open. Saving in
  // the create or detail dialog just brings up a message here; the layer stays until the dialog
  // calls `onClose`. A return saved with status DRAFT is announced as "saved", one with another
  // status as "completed".
  return (
    <Directory
      title="Purchase Returns & Reversals"
      {...(isDemonstrationBusiness(businessId)
        ? {
            badge: <StateBadge>Phase 8C</StateBadge>,
            line: "Authoritative return management, inventory OUT, supplier ledger adjustment & credit issuing.",
          }
        : { line: "Maal wapas karein: stock, khata aur paisa ek saath theek hote hain." })}
      actions={
        <>
          <SelfTest businessId={businessId} label="Run Phase 8C Tests" onClick={() => setLayer({ is: "tests" })} />
          <Button leftSection={<Undo2 size={18} aria-hidden />} onClick={() => setLayer({ is: "picker" })}>
            Process Purchase Return
          </Button>
        </>
      }
      figures={
        <>
          <StatCard label="Completed Returns" value={metrics.totalReturnsCount} />
          <StatCard label="Total Return Value" value={formatInr(metrics.completedReturnsValue)} />
          <StatCard label="Supplier Credits Issued" value={formatInr(metrics.totalCreditsIssuedValue)} />
        </>
      }
      list={list}
      search="Search by Return #, Purchase #, Supplier Name or Invoice..."
      filters={{
        status: [
          ["ALL", "All Return Statuses"],
          ["DRAFT", "Draft"],
          ["COMPLETED", "Completed"],
          ["VOIDED", "Voided"],
          ["FAILED", "Failed"],
        ],
      }}
      label="Purchase returns"
      columns={columns((purchaseReturn) => setLayer({ is: "detail", purchaseReturn }))}
      rows={returns}
      keyOf={({ id }) => id}
      onOpen={(purchaseReturn) => setLayer({ is: "detail", purchaseReturn })}
      empty={{
        text: "No purchase returns recorded.",
        hint: 'Click "Process Purchase Return" to record a return against a completed purchase.',
      }}
    >
      {layer?.is === "picker" && (
        <PurchasePicker
          purchases={purchaseEngine.listCompletedPurchases(businessId)}
          onPick={(purchase) => setLayer({ is: "create", purchase })}
          onClose={close}
        />
      )}
      {layer?.is === "tests" && <Phase8cTester businessId={businessId} onClose={close} />}
      {layer?.is === "create" && (
        <PurchaseReturnCreateModal
          businessId={businessId}
          actor={actor}
          purchase={layer.purchase}
          onReturnCreated={({ returnNumber, status }) =>
            void say(`Purchase Return ${returnNumber} ${status === "DRAFT" ? "saved" : "completed"}.`)
          }
          onClose={close}
        />
      )}
      {layer?.is === "detail" && (
        <PurchaseReturnDetailModal
          businessId={businessId}
          actor={actor}
          purchaseReturn={layer.purchaseReturn}
          onReturnUpdated={() => void say(`Purchase Return ${layer.purchaseReturn.returnNumber} updated.`)}
          onClose={close}
        />
      )}
    </Directory>
  );
}

interface PurchasePickerProps {
  purchases: readonly PurchaseDraft[];
  /**
   * Hands over the whole purchase rather than its id, because the create layer keeps the document
   * itself.
   */
  onPick(purchase: PurchaseDraft): void;
  onClose(): void;
}

/**
 * Holds no choice of its own: a click passes the purchase straight on, and the panel then swaps
 * this dialog for the create one. The first row takes the keyboard, so Enter can pick it at once.
 * With no purchases the hint appears above a list that is rendered empty.
 */
const PurchasePicker = ({ purchases, onPick, onClose }: PurchasePickerProps) => (
  <Dialog title="Select Completed Purchase to Return" width={640} onClose={onClose}>
    {purchases.length === 0 && (
      <EmptyText>
        No COMPLETED purchases found to return. Please finalize a purchase draft in the Purchases tab first.
      </EmptyText>
    )}
    <VirtualList items={purchases} keyOf={({ id }) => id} label="Purchases">
      {(purchase, at) => (
        <ListRow
          autoFocus={at === 0}
          name={purchase.purchaseNumber}
          badge={<StateBadge tone={termsTones[purchase.paymentTerms]}>{purchase.paymentTerms}</StateBadge>}
          details={`Supplier: ${purchase.supplier.supplierName} • Date: ${dayText(purchase.purchaseDate)} • ${purchase.items.length} Item(s)`}
          amount={formatInr(purchase.grandTotal)}
          onClick={() => onPick(purchase)}
        />
      )}
    </VirtualList>
  </Dialog>
);

/**
 * Takes the opener as a parameter because it stands outside the component and cannot reach its
 * state. The "View" tool is hidden on a phone, where opening the row itself leads to the same
 * dialog through the panel's `onOpen`.
 */
const columns = (open: (purchaseReturn: PurchaseReturn) => void): Column<PurchaseReturn>[] => [
  {
    key: "number",
    label: "Return # & Date",
    phone: "beside",
    tight: true,
    cell: ({ returnNumber, returnDate }) => (
      <>
        <b>{returnNumber}</b> <small>{dayText(returnDate)}</small>
      </>
    ),
  },
  {
    key: "purchase",
    label: "Original Purchase #",
    tight: true,
    cell: ({ originalPurchaseNumber }) => originalPurchaseNumber,
  },
  {
    key: "supplier",
    label: "Supplier",
    phone: "name",
    cell: ({ supplierName, supplierCode }) => (
      <>
        {supplierName} <small>{supplierCode}</small>
      </>
    ),
  },
  { key: "reason", label: "Reason", cell: ({ reason }) => reason },
  rupeeColumn("value", "Return Value", ({ grandTotal }) => grandTotal, "amount"),
  badgeColumn("status", "Status", ({ status }) => [status, returnTones[status]]),
  { key: "adjustment", label: "Adjustment", phone: "hidden", cell: ({ adjustmentStatus }) => adjustmentStatus },
  {
    key: "tools",
    label: "Actions",
    phone: "hidden",
    cell: (purchaseReturn) => (
      <RowTool label="View" hint={`View ${purchaseReturn.returnNumber}`} onClick={() => open(purchaseReturn)} />
    ),
  },
];
