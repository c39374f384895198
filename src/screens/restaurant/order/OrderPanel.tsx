import { ActionIcon } from "@mantine/core";
import { Columns2, IndianRupee, MessageCircle, Pause, Printer, StickyNote, User, UtensilsCrossed } from "lucide-react";
import { type ReactNode, useState } from "react";
import { formatInr } from "../../../shared/money.ts";
import { OrderLine } from "../../../ui/bills/OrderLine.tsx";
import { InkKey, KeyRow, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import { useClock } from "../../../ui/kit/hooks/useClock.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { elapsedText, slotFigures } from "../../../ui/tables/slotFigures.ts";
import { howItCameAbout, itemCount } from "../../../ui/tables/tableBill.ts";
import {
  linesAfterPrint,
  plateName,
  type TableOrderItem,
  unsentLines,
} from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "../TouchPos.module.css";
import type { LineChange } from "../useOrderLines.ts";
import type { TableOrder } from "../useTableOrder.ts";
import type { TableDesk } from "./useTableDesk.ts";

interface OrderPanelProps {
  order: TableOrder;
  desk: TableDesk;
  onGuest(): void;
  onNote(): void;
  onSettle(): void;
  onSplit(): void;
}

/** The open table: what the kitchen has, what is new, what it comes to, and the next step. */
export function OrderPanel({ order, desk, onGuest, onNote, onSettle, onSplit }: OrderPanelProps) {
  const now = useClock(15_000);
  const { slot, lines } = order;
  if (!slot) return null;
  const { minutes } = slotFigures(slot, now);
  const { bill } = desk.open;
  const draft = slot.heldDraftItems ?? [];
  const booking = slot.status === "BOOKED" && [slot.bookedGuestName || "Reserved", slot.bookedTimeSlot];
  const about = booking || [slot.lastBillNumber, minutes > 0 && elapsedText(minutes), slot.assignedWaiter];
  const isEmpty = lines.length === 0;

  const sendKey = { onClick: order.sendKot, children: "Send KOT" };
  const settleKey = { onClick: onSettle, children: "Settle" };
  const hasDraft = draft.length > 0;
  // A bill may be printed before any ticket went out.
  const unsent = unsentLines(slot);
  const isSent = slot.activeKotNumbers.length > 0 || unsent.length === 0;
  return (
    <aside className={styles.order} aria-label="Order">
      <div className={styles.orderHead}>
        <PageTitle section compact title={slot.label} line={about.filter(Boolean).join(" · ") || "Vacant"}>
          <HeadTool label="Customer & waiter" icon={<User size={18} />} isSet={!!slot.customerName} onClick={onGuest} />
          <HeadTool label="Kitchen note" icon={<StickyNote size={18} />} isSet={!!slot.draftNote} onClick={onNote} />
          <HeadTool
            label="Bill on WhatsApp"
            icon={<MessageCircle size={18} />}
            isBusy={desk.isSending}
            onClick={() => void desk.sendOnWhatsApp(onSettle)}
          />
        </PageTitle>
      </div>
      <div className={styles.lines}>
        {isEmpty && (
          <EmptyText icon={<UtensilsCrossed size={24} />} hint="Menu se dish par tap karein.">
            {booking ? "Table booked hai" : "Order khaali hai"}
          </EmptyText>
        )}
        <LineGroup
          title={isSent ? "Sent to kitchen" : "On the bill, no KOT yet"}
          aside={
            isSent
              ? {
                  text: slot.activeKotNumbers.length > 0 ? `KOT #${slot.activeKotNumbers.at(-1)}` : "KOT",
                  icon: <Printer size={14} aria-hidden />,
                  hint: "Print KOT again",
                  onClick: desk.reprintKot,
                }
              : itemCount(unsent.reduce((sum, { qty }) => sum + qty, 0))
          }
          lines={slot.activeItems}
          edits={order.running}
        />
        {isSent && unsent.length > 0 && (
          <GroupTitle
            isNew
            title="No KOT yet"
            aside={unsent.map((line) => `${line.qty}× ${plateName(line)}`).join(", ")}
          />
        )}
        <ArrivedLines lines={linesAfterPrint(slot)} />
        <LineGroup
          isNew
          title="New"
          aside={itemCount(draft.reduce((sum, { qty }) => sum + qty, 0))}
          lines={draft}
          edits={order.draft}
        />
        {slot.draftNote && <p className={styles.kitchenNote}>Kitchen note: {slot.draftNote}</p>}
      </div>
      <TotalsBox label={itemCount(bill.pieces)} note={howItCameAbout(bill)} total={bill.total}>
        {/* The keys keep their places; the next step is the red one. */}
        <KeyRow>
          {hasDraft || isEmpty ? (
            <MainButton shortcut="F8" {...sendKey} disabled={isEmpty} />
          ) : (
            <InkKey {...sendKey} disabled={unsent.length === 0} />
          )}
          <InkKey icon={<Pause size={18} aria-hidden />} disabled={isEmpty} onClick={() => order.hold(bill.total)}>
            HOLD
          </InkKey>
        </KeyRow>
        <KeyRow>
          <InkKey
            icon={<Printer size={18} aria-hidden />}
            disabled={isEmpty}
            busy={desk.isPrinting}
            onClick={() => void desk.printBill()}
          >
            Print
          </InkKey>
          <InkKey
            icon={<Columns2 size={18} aria-hidden />}
            disabled={isEmpty || slot.orderType === "ZOMATO_SWIGGY"}
            onClick={onSplit}
          >
            Split
          </InkKey>
          {hasDraft || isEmpty ? (
            <InkKey icon={<IndianRupee size={18} aria-hidden />} {...settleKey} disabled={isEmpty} />
          ) : (
            <MainButton shortcut="F8" {...settleKey} />
          )}
        </KeyRow>
      </TotalsBox>
    </aside>
  );
}

interface HeadToolProps {
  label: string;
  icon: ReactNode;
  isSet?: boolean;
  isBusy?: boolean;
  onClick(): void;
}

const HeadTool = ({ label, icon, isSet, isBusy = false, onClick }: HeadToolProps) => (
  <ActionIcon
    variant="subtle"
    color={isSet ? "accent" : "gray"}
    size={44}
    aria-label={label}
    title={label}
    loading={isBusy}
    onClick={onClick}
  >
    {icon}
  </ActionIcon>
);

interface GroupTitleProps {
  title: string;
  /** What stands at the end of the line: a word, or a key. */
  aside: string | { text: string; icon: ReactNode; hint?: string; onClick(): void };
  isNew?: boolean | undefined;
}

const GroupTitle = ({ title, aside, isNew }: GroupTitleProps) => (
  <p className={styles.group} data-new={isNew}>
    <span>{title}</span>
    {typeof aside === "string" ? (
      <span>{aside}</span>
    ) : (
      <button type="button" title={aside.hint} onClick={aside.onClick}>
        {aside.text} {aside.icon}
      </button>
    )}
  </p>
);

interface LineGroupProps extends GroupTitleProps {
  lines: readonly TableOrderItem[];
  edits: TableOrder["draft"];
}

function LineGroup({ lines, edits, ...title }: LineGroupProps) {
  if (lines.length === 0) return null;
  return (
    <>
      <GroupTitle {...title} />
      {lines.map((line) => (
        <EditableLine key={`${line.dishId}/${line.portion}/${line.unitPrice}`} line={line} edits={edits} />
      ))}
    </>
  );
}

const portionNames = { FULL: "Full", HALF: "Half" };
const detailsOf = ({ portion, unitPrice }: TableOrderItem) => `${portionNames[portion]} · ${formatInr(unitPrice)}`;

/** Price and note count when the row is left: a price half typed is no price. */
function EditableLine({ line, edits }: { line: TableOrderItem; edits: TableOrder["draft"] }) {
  const [typed, setTyped] = useState<LineChange>({});
  const finish = () => {
    if (typed.unitPrice === undefined && typed.itemNote === undefined) return;
    setTyped({});
    edits.edit(line, typed);
  };
  const switchPortion = () => {
    // The line becomes another one; what was typed for it goes along.
    if (typed.itemNote !== undefined) edits.edit(line, { itemNote: typed.itemNote });
    edits.switchPortion(line);
  };
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only listens to the fields inside it
    <div
      className={styles.editable}
      onBlur={({ currentTarget, relatedTarget }) => currentTarget.contains(relatedTarget) || finish()}
      onKeyDown={({ key }) => key === "Enter" && finish()}
    >
      <OrderLine
        name={line.name}
        details={detailsOf(line)}
        note={typed.itemNote ?? line.itemNote}
        qty={line.qty}
        unitPrice={line.unitPrice}
        onStep={(by) => edits.step(line, by)}
        onQty={(qty) => edits.step(line, qty - line.qty)}
        onPrice={(unitPrice) => setTyped((now) => ({ ...now, unitPrice }))}
        onNote={(itemNote) => setTyped((now) => ({ ...now, itemNote }))}
        onPortion={switchPortion}
        portionLabel={line.portion === "FULL" ? "Make it Half" : "Make it Full"}
      />
    </div>
  );
}

/** On the table, and not on the paper in the guest's hand: the settlement takes them in. */
const ArrivedLines = ({ lines }: { lines: readonly TableOrderItem[] }) =>
  lines.length > 0 && (
    <>
      <p className={styles.group} data-new="">
        <span>Came after the bill was printed</span>
      </p>
      {lines.map((line) => (
        <p key={`${line.dishId}/${line.portion}/${line.unitPrice}`} className={styles.arrived}>
          <span>
            {line.qty}× <span translate="no">{plateName(line)}</span>
          </span>
          <b>{formatInr(line.qty * line.unitPrice)}</b>
        </p>
      ))}
    </>
  );
