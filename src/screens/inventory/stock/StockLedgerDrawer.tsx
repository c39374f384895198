/*
 * Lists the movements of one product at a chosen location, with the current balance and the result
 * of checking it against the ledger. Lines, balance and check are read from the engine on each
 * render; the search only narrows what the table shows. Picking Reverse on a line keeps that line
 * in state, which opens a small form for the reason, and the form's answer goes to the engine as a
 * counter-movement.
 */
import { Button, TextInput } from "@mantine/core";
import { Download } from "lucide-react";
import { useState } from "react";
import { type StockLedgerLine, inventoryEngine as stock } from "../../../engines/inventory/index.ts";
import { dateTimeText } from "../../../shared/days.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useForm } from "../../../ui/kit/hooks/useForm.ts";
import { FormDialog } from "../../../ui/kit/layers/FormDialog.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { SidePanel } from "../../../ui/kit/layers/SidePanel.tsx";
import { type Column, DataTable } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { LocationSelect } from "./LocationSelect.tsx";
import styles from "./Stock.module.css";
import type { StockDialogProps } from "./StockAdjustmentModal.tsx";
import { exportLedger } from "./stockCsv.ts";

/** Every movement of one product at one place, and the only way to put one right: its reversal. */
export function StockLedgerDrawer({ businessId, product, actor, onSuccess, onClose }: StockDialogProps) {
  const { unitCode, sku } = product;
  // Starts at the first location listed, not at the store chosen on the screen behind, which is
  // not passed in. The business must have at least one location. The function form makes this a
  // starting value only, so later renders keep the user's choice.
  const [locationId, setLocation] = useState(() => stock.getStockLocations(businessId)[0]!.id);
  const [search, setSearch] = useState("");
  // The line waiting to be reversed. Undefined means that the reversal form is closed.
  const [reversed, setReversed] = useState<StockLedgerLine>();
  // The full ledger for the location. The movement total in the footer and the CSV export use
  // these lines, while the table and its record count use the searched ones below.
  const lines = stock.getStockLedger(businessId, product.id, locationId);
  const currentStock = stock.stockAt(businessId, product.id, locationId);
  // The engine's verdict on whether the balance agrees with the movements; it drives the audit
  // card and does not lock anything in the drawer.
  const { matches } = stock.verifyStockBalance(businessId, product.id, locationId);
  // Lower-cased once here and compared with lower-cased text below, so capitals do not matter.
  const term = search.toLowerCase();
  // A line stays if any one of its four texts contains the term: "count" finds the reason
  // "Physical count". A missing text yields undefined and simply does not match. An empty search
  // keeps the lines, since every string contains the empty one.
  const shown = lines.filter((line) =>
    [line.movementType, line.referenceId, line.reason, line.userName].some((text) =>
      text?.toLowerCase().includes(term),
    ),
  );
  return (
    <SidePanel
      title="Stock Ledger & Movement History"
      line={`${product.name} • SKU: ${sku}`}
      onClose={onClose}
      footer={
        <div className={styles.foot}>
          Total Movements: {lines.length}
          <Button variant="default" onClick={onClose}>
            Close Ledger Drawer
          </Button>
        </div>
      }
    >
      <div className={styles.panel}>
        <StatStrip label="Stock">
          <StatCard
            label="Current Balance"
            value={`${currentStock} ${unitCode}`}
            tone={currentStock < 0 ? "due" : "plain"}
          />
          <StatCard
            label="Ledger Audit Check"
            value={matches ? "VERIFIED" : "DISCREPANCY"}
            tone={matches ? "paid" : "due"}
            lines={[matches ? "(100% MATCH)" : "DETECTED"]}
          />
        </StatStrip>
        <div className={styles.tools}>
          <SearchBox
            value={search}
            placeholder="Search movements by type, ref, user, or reason..."
            onChange={setSearch}
          />
          <LocationSelect
            ariaLabel="Store Location"
            mark="(Default)"
            businessId={businessId}
            value={locationId}
            onChange={setLocation}
          />
          <Button
            variant="default"
            leftSection={<Download size={18} aria-hidden />}
            onClick={() => exportLedger(sku, lines)}
          >
            Export CSV
          </Button>
        </div>
        <PageTitle
          section
          title={`Chronological Stock Ledger (${shown.length} Records)`}
          badge={<StateBadge>Source of Truth</StateBadge>}
        />
        <DataTable
          label="Stock Ledger"
          columns={columns(unitCode, setReversed)}
          rows={shown}
          keyOf={({ movementId }) => movementId}
          empty={
            <EmptyText hint="Record opening stock or execute a stock adjustment to create movements.">
              No stock movements recorded yet
            </EmptyText>
          }
        />
      </div>
      {reversed && (
        <ReversalForm
          onReverse={(reason) => {
            // The movement is named by its id alone; direction and quantity are left for the
            // engine to take from its own record, so nothing shown in the table can alter what is
            // reversed.
            const outcome = stock.reverseStockMovement(businessId, reversed.movementId, reason, actor.id, actor.name);
            // The drawer stays open after a reversal, as the screen only shows a toast.
            if (outcome.success) onSuccess();
            // The form gets true, the engine's reason, or the general text, in that order of
            // preference.
            return outcome.success || outcome.error || "Failed to reverse stock movement.";
          }}
          onClose={() => setReversed(undefined)}
        />
      )}
    </SidePanel>
  );
}

/**
 * Knows nothing of stock: it collects a reason and passes on whatever onReverse returns as the
 * answer to the save. It is mounted only while a line is waiting, so each opening starts with an
 * empty reason.
 */
function ReversalForm({ onReverse, onClose }: { onReverse(reason: string): unknown; onClose(): void }) {
  // A reason of spaces only is refused. The same trim is applied before the reason is handed over,
  // so what was checked is what gets sent.
  const form = useForm({ reason: "" }, ({ reason }) => ({
    reason: !reason.trim() && "Please enter a valid reason for reversing this stock movement.",
  }));
  return (
    <FormDialog
      title="Execute Immutable Movement Reversal"
      form={form}
      saveLabel="Post Reversal Movement"
      danger
      onSave={({ reason }) => onReverse(reason.trim())}
      onClose={onClose}
    >
      <p className={styles.note}>
        In compliance with accounting standards, movements cannot be edited or deleted. Proceeding will post an opposing
        counter-movement to offset the selected record.
      </p>
      <TextInput
        aria-label="Reason"
        data-autofocus
        placeholder="Reason for reversal (e.g. Cancelled invoice / accidental duplicate)..."
        {...form.field("reason")}
      />
    </FormDialog>
  );
}

/**
 * The unit comes in from the product because the quantity and balance cells print it beside
 * figures taken from the line. The second argument is the setter that opens the reversal form.
 */
const columns = (unitCode: string, onReverse: (line: StockLedgerLine) => void): Column<StockLedgerLine>[] => [
  {
    key: "type",
    label: "Movement",
    phone: "name",
    // The direction gives the badge its colour, green for IN and yellow for the rest; the type and
    // the reference only name the movement.
    cell: ({ movementType, direction, referenceId }) => (
      <>
        <StateBadge tone={direction === "IN" ? "green" : "yellow"}>{direction}</StateBadge> <b>{movementType}</b>
        <span className={styles.two}>{referenceId}</span>
      </>
    ),
  },
  {
    key: "when",
    label: "By",
    // The cost is the one stored on this movement, so it may differ from the product's present
    // purchase price. The reason takes a second row only when there is one.
    cell: ({ timestamp, userName, unitCost, reason }) => (
      <>
        {dateTimeText(timestamp)} · By: {userName} · Cost: ₹{unitCost}/unit
        {reason && <span className={styles.two}>Reason: {reason}</span>}
      </>
    ),
  },
  {
    key: "quantity",
    label: "Quantity",
    number: true,
    tight: true,
    phone: "beside",
    // Each direction has its own quantity field and the sign is added here: an OUT line with a
    // quantityOut of 5 in kg reads "-5 kg". Reading the other field would show the wrong side of
    // the movement.
    cell: ({ direction, quantityIn, quantityOut }) =>
      direction === "IN" ? `+${quantityIn} ${unitCode}` : `-${quantityOut} ${unitCode}`,
  },
  {
    key: "balance",
    label: "Balance After",
    number: true,
    tight: true,
    phone: "amount",
    // Taken from the line and not summed up from the rows, so it stays right when a search hides
    // the movements in between.
    cell: ({ balanceAfter }) => (
      <b>
        {balanceAfter} {unitCode}
      </b>
    ),
  },
  {
    key: "tools",
    label: "Action",
    phone: "tools",
    // A reversal gets no button, so it cannot itself be reversed from this drawer; the false that
    // the condition then yields draws nothing. The hint names type and reference, which tells
    // apart buttons that all read "Reverse".
    cell: (line) =>
      line.movementType !== "REVERSAL" && (
        <RowTool
          label="Reverse"
          hint={`Reverse ${line.movementType} ${line.referenceId}`}
          onClick={() => onReverse(line)}
        />
      ),
  },
];
