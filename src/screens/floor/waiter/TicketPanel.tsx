import { TextInput } from "@mantine/core";
import type { Ref } from "react";
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { OrderLine } from "../../../ui/bills/OrderLine.tsx";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { QuickNotes } from "../../../ui/kit/fields/QuickNotes.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { KOT_QUICK_NOTES } from "../../../ui/tables/kotNotes.ts";
import type { RestaurantTableSlot } from "../../../utils/restaurantOmniEngine/index.ts";
import { platesOf, totalOf } from "./orderRules.ts";
import type { WaiterOrder } from "./useWaiterOrder.ts";
import styles from "./WaiterApp.module.css";

const portions = { HALF: "Half", FULL: "Full" } as const;

/** What the table has already, what goes to the kitchen now, and how it is to be cooked. */
export function TicketPanel({ order, ref }: { order: WaiterOrder; ref: Ref<HTMLElement> }) {
  const { table, lines, note } = order;
  const isNarrow = useNarrow();
  const total = totalOf(lines);
  const plates = platesOf(lines);
  return (
    <aside ref={ref} className={styles.ticket} aria-label="KOT Ticket">
      <header className={styles.ticketHead}>
        <h3>{table?.label} · KOT Ticket</h3>
        <b>{formatInr(total)}</b>
      </header>
      <div className={styles.ticketBody}>
        {table && <BeforeThis table={table} />}
        {lines.length === 0 && <p className={styles.hint}>Tap dishes from Menu to add to this Waiter KOT.</p>}
        {lines.map((line) => (
          <OrderLine
            key={`${line.dishId} ${line.portion} ${line.unitPrice}`}
            name={line.name}
            details={
              <>
                {portions[line.portion]} · {formatInr(line.unitPrice)}
                {!line.itemNote && <span className={styles.addNote}> · + Note</span>}
              </>
            }
            note={line.itemNote}
            qty={line.qty}
            unitPrice={line.unitPrice}
            onStep={(by) => order.step({ id: line.dishId }, line.portion, by)}
            onNote={(text) => order.noteLine(line, text)}
          />
        ))}
        <div className={styles.notes}>
          <h4>Cooking / Chef Notes</h4>
          <QuickNotes notes={KOT_QUICK_NOTES} onAdd={order.addQuickNote} />
          <TextInput
            aria-label="Cooking / Chef Notes"
            placeholder="e.g. Less oil, serve starters first..."
            value={note}
            onChange={(event) => order.setNote(event.currentTarget.value)}
          />
        </div>
      </div>
      {/* A phone has the bar at the thumb as soon as there is something to send. */}
      {!(isNarrow && plates > 0) && (
        <TotalsBox label={countOf(plates, "item")} total={total}>
          <MainButton disabled={lines.length === 0} onClick={order.send}>
            Create & Send KOT to Kitchen
          </MainButton>
        </TotalsBox>
      )}
    </aside>
  );
}

function BeforeThis({ table }: { table: RestaurantTableSlot }) {
  const { qrSession: guest, activeItems, heldDraftItems = [] } = table;
  return (
    <>
      {guest && (
        <div className={styles.guest}>
          <b>QR Order · {table.label}</b>
          <StateBadge tone={guest.status === "CONFIRMED" ? "green" : "yellow"}>
            {guest.status === "CONFIRMED" ? "CONFIRMED" : "5m EDITABLE"}
          </StateBadge>
          {guest.customerName && (
            <p>
              Customer: {guest.customerName}
              {guest.customerPhone && ` (${guest.customerPhone})`}
            </p>
          )}
        </div>
      )}
      <LinesThere title="Already Sent to Kitchen" lines={activeItems} />
      <LinesThere title="Held at the Counter, not sent yet" lines={heldDraftItems} />
    </>
  );
}

function LinesThere({ title, lines }: { title: string; lines: RestaurantTableSlot["activeItems"] }) {
  if (lines.length === 0) return null;
  return (
    <section className={styles.sent} aria-label={title}>
      <h4>{title}</h4>
      {lines.map((line) => (
        <p key={`${line.dishId} ${line.portion} ${line.unitPrice}`}>
          <span>
            <span translate="no">{line.name}</span> ({line.portion})
          </span>
          <b>×{line.qty}</b>
        </p>
      ))}
    </section>
  );
}
