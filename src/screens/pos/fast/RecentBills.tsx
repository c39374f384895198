import { ActionIcon, Button, getDefaultZIndex, Popover } from "@mantine/core";
import { ChevronDown, History } from "lucide-react";
import { useState } from "react";
import { formatInr } from "../../../shared/money.ts";
import { BillRow, counterBillRow } from "../../../ui/bills/BillRow.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { RowTool } from "../../../ui/kit/lists/ListRow.tsx";
import { usePinGate } from "../../../ui/staff/usePinGate.tsx";
import {
  DUKAN_STORE_UPDATED_EVENT,
  DukanStoreEngine,
  isCounterBillCounted,
  type QuickBill,
} from "../../../utils/dukanStoreEngine/index.ts";
import styles from "./FastTouchPos.module.css";

const mostShown = 15;

/** The newest bills that count; the list may hold years, so the search ends with the fifteenth. */
function newestBills(bills: readonly QuickBill[]): QuickBill[] {
  const newest: QuickBill[] = [];
  for (const bill of bills) {
    if (newest.length === mostShown) break;
    if (isCounterBillCounted(bill)) newest.push(bill);
  }
  return newest;
}

export interface RecentBillsProps {
  businessId: string;
  isNarrow: boolean;
  /** A bill that is not saved yet would be lost; the cashier is told first. */
  hasOpenCart(): boolean;
  onEdit(bill: QuickBill): void;
}

export function RecentBills({ businessId, isNarrow, hasOpenCart, onEdit }: RecentBillsProps) {
  const [isOpen, setOpen] = useState(false);
  const { request, gate } = usePinGate(businessId);
  // As in the bills register: what a customer has paid for is corrected with the owner's PIN.
  const edit = (bill: QuickBill) => {
    setOpen(false);
    request({
      title: `Edit Bill ${bill.billNumber}`,
      description: hasOpenCart()
        ? "Abhi ka cart save nahi hua hai aur hat jayega."
        : `${bill.customerName} · ${formatInr(bill.grandTotal)}`,
      confirmLabel: "Verify PIN & Edit",
      action: () => onEdit(bill),
    });
  };
  return (
    <>
      <Popover
        opened={isOpen}
        onChange={setOpen}
        position="bottom-end"
        width="min(35rem, calc(100vw - 1.5rem))"
        // F2 and the search open over it.
        zIndex={getDefaultZIndex("modal") - 1}
        trapFocus
      >
        <Popover.Target>
          {isNarrow ? (
            <ActionIcon
              variant="subtle"
              color="gray"
              size={44}
              aria-label="Recent bills"
              aria-expanded={isOpen}
              onClick={() => setOpen(!isOpen)}
            >
              <History size={20} aria-hidden />
            </ActionIcon>
          ) : (
            <Button
              variant="subtle"
              color="gray"
              leftSection={<History size={18} aria-hidden />}
              rightSection={<ChevronDown size={16} aria-hidden />}
              aria-expanded={isOpen}
              onClick={() => setOpen(!isOpen)}
            >
              Recent bills
            </Button>
          )}
        </Popover.Target>
        <Popover.Dropdown className={styles.recent}>
          <BillList businessId={businessId} onEdit={edit} />
        </Popover.Dropdown>
      </Popover>
      {gate}
    </>
  );
}

function BillList({ businessId, onEdit }: Pick<RecentBillsProps, "businessId" | "onEdit">) {
  const bills = useStore(() => newestBills(DukanStoreEngine.getState(businessId).bills), DUKAN_STORE_UPDATED_EVENT);
  if (bills.length === 0) return <EmptyText>Abhi koi bill nahi hai</EmptyText>;
  return bills.map((bill) => (
    <BillRow
      key={bill.id}
      bill={counterBillRow(bill)}
      actions={<RowTool label="Edit" hint={`Edit ${bill.billNumber}`} onClick={() => onEdit(bill)} />}
    />
  ));
}
