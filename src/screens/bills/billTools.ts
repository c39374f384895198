/** What can be done with a bill: a word in its row, a button in its dialog. */
import { isOnlineBill, isPending, isVoid, type ListedBill } from "./listedBills.ts";

export interface BillTool {
  label: string;
  /** The whole, for people who hear the page. */
  hint: string;
  run(): void;
}

export interface BillActions {
  edit(bill: ListedBill): void;
  voidBill(bill: ListedBill): void;
  approve(bill: ListedBill): void;
  restore(bill: ListedBill): void;
}

/** Staff never approve their own bills, nor bring back what the owner has voided. */
export function toolsOf(bill: ListedBill, actions: BillActions, isOwner: boolean): BillTool[] {
  const tool = (label: string, action: (bill: ListedBill) => void): BillTool => ({
    label,
    hint: `${label} ${bill.billNumber}`,
    run: () => action(bill),
  });
  if (isOnlineBill(bill)) return isVoid(bill) ? [] : [tool("Return", actions.voidBill)];
  if (isVoid(bill)) return isOwner ? [tool("Restore", actions.restore)] : [];
  return [
    ...(isOwner && isPending(bill) ? [tool("Approve", actions.approve)] : []),
    tool("Edit", actions.edit),
    tool("Void", actions.voidBill),
  ];
}
