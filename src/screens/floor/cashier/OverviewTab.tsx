import { Button } from "@mantine/core";
import { formatInr } from "../../../shared/money.ts";
import { BillRow } from "../../../ui/bills/BillRow.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { orderLinesOf } from "../../../ui/tables/slotFigures.ts";
import { adjustmentsOf, gstOf, itemCount, tableBill } from "../../../ui/tables/tableBill.ts";
import { stateOfStatus, tableWords } from "../../../ui/tables/tableState.ts";
import { GST_BILLING_CONFIG_UPDATED_EVENT } from "../../../utils/gstBilling.ts";
import type { RestaurantBill, RestaurantTableSlot } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./CashierDashboard.module.css";

interface OverviewTabProps {
  businessId: string;
  running: readonly RestaurantTableSlot[];
  bills: readonly RestaurantBill[];
  onOpenPos(tableId?: string): void;
}

const billsShown = 12;

export function OverviewTab({ businessId, running, bills, onOpenPos }: OverviewTabProps) {
  const tables = useStore(
    () =>
      running.map((slot) => ({
        slot,
        bill: tableBill(orderLinesOf(slot), adjustmentsOf(businessId, slot), gstOf(businessId, slot)),
      })),
    // The tax may change at another till, and a discount be typed in another window.
    [GST_BILLING_CONFIG_UPDATED_EVENT, "storage"],
  );
  return (
    <div className={styles.pair}>
      <section>
        <PageTitle section ruled title="Active Tables Ready for Billing">
          <Button variant="subtle" color="accent" onClick={() => onOpenPos()}>
            Open POS →
          </Button>
        </PageTitle>
        {tables.length === 0 && (
          <EmptyText>No running tables right now. Tap Open Touch POS to start a new bill.</EmptyText>
        )}
        {tables.map(({ slot, bill }) => (
          <ListRow
            key={slot.id}
            name={slot.label}
            beside={slot.assignedWaiter && `· Waiter: ${slot.assignedWaiter}`}
            details={`${itemCount(bill.pieces)} · ${tableWords[stateOfStatus(slot.status)]}`}
            tools={
              <Button variant="default" onClick={() => onOpenPos(slot.id)}>
                Settle {formatInr(bill.total)}
              </Button>
            }
          />
        ))}
      </section>
      <section>
        <PageTitle section ruled title="Recent Counter Bills (Read-Only Summary)" />
        {bills.length === 0 && <EmptyText>No bills created yet today.</EmptyText>}
        {bills.slice(0, billsShown).map((bill) => (
          <BillRow
            key={bill.id}
            bill={{
              billNumber: `${bill.billNumber} · ${bill.tableLabel}`,
              party: bill.customerName || "Walk-in",
              paymentMode: bill.paymentMode,
              createdAt: bill.createdAt,
              total: bill.grossTotal,
              approvalStatus: bill.approvalStatus,
            }}
          />
        ))}
      </section>
    </div>
  );
}
