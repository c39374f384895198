import type { ReactNode } from "react";
import { isWalkInName } from "../../shared/khata.ts";
import { formatInr } from "../../shared/money.ts";
import { soldText } from "../../shared/units.ts";
import type { QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import { type BadgeTone, StateBadge } from "../kit/figures/StateBadge.tsx";
import { rowTime } from "../kit/hooks/days.ts";
import { ListRow } from "../kit/lists/ListRow.tsx";

/** What a row shows of a bill; counter and restaurant bills both become one. */
export interface BillRowData {
  billNumber: string;
  /** The customer, or the table. */
  party: string;
  /** A table has no name of its own: a Hindi screen reads it, as it does on the floor. */
  isTable?: boolean;
  paymentMode: string;
  createdAt: string;
  total: number;
  /** "2× Doodh 500 ml, 1× Bread 400 g" */
  itemsText?: string;
  /** Missing means approved. */
  approvalStatus?: string | undefined;
}

interface BillRowProps {
  bill: BillRowData;
  /** `RowTool`s: Edit, Trash, Approve ... */
  actions?: ReactNode;
  onOpen?(): void;
}

const modeTones: Record<string, BadgeTone> = { UDHAAR: "red", SPLIT: "yellow" };

export function BillRow({ bill, actions, onOpen }: BillRowProps) {
  const isVoid = bill.approvalStatus === "REJECTED";
  const isWaiting = bill.approvalStatus === "PENDING_APPROVAL";
  return (
    <ListRow
      name={bill.party}
      isOwnName={!bill.isTable && !isWalkInName(bill.party)}
      findsByBeside
      beside={bill.billNumber}
      details={bill.itemsText}
      time={rowTime(bill.createdAt)}
      badge={
        isVoid ? (
          <StateBadge tone="gray">VOID</StateBadge>
        ) : isWaiting ? (
          <StateBadge tone="yellow">PENDING</StateBadge>
        ) : (
          <StateBadge tone={modeTones[bill.paymentMode] ?? "gray"}>{bill.paymentMode}</StateBadge>
        )
      }
      amount={isVoid ? <s>{formatInr(bill.total)}</s> : formatInr(bill.total)}
      tools={actions}
      onClick={onOpen}
    />
  );
}

/** "2× Bread 400 g, 1.5 Kg Cheeni"; "3 item(s)" stands for a bill whose lines are not kept. */
export const itemsText = (items: readonly Parameters<typeof soldText>[0][], count = 0): string =>
  items.map(soldText).join(", ") || `${count} item(s)`;

export const counterBillRow = (bill: QuickBill): BillRowData => ({
  billNumber: bill.billNumber,
  party: bill.customerName,
  paymentMode: bill.paymentMode,
  createdAt: bill.createdAt,
  total: bill.grandTotal,
  itemsText: itemsText(bill.items),
  approvalStatus: bill.approvalStatus,
});
