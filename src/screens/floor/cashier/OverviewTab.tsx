import { Button } from "@mantine/core";
import { formatInr } from "../../../shared/money.ts";
import { BillRow } from "../../../ui/bills/BillRow.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { ListRow } from "../../../ui/kit/lists/ListRow.tsx";
import { orderLinesOf } from "../../../ui/tables/slotFigures.ts";
import { adjustmentsOf, gstOf, itemCount, tableBill } from "../../../ui/tables/tableBill.ts";
import { stateOfStatus, tableWords } from "../../../ui/tables/tableState.ts";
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
  return (
    <div className={styles.pair}>
      <section>
        <PageTitle section ruled title="Active Tables Ready for Billing">
          <Button variant="subtle" color="accent" onClick={() => onOpenPos()}>
            Open POS →
          </Button>
        </PageTitle>
        {running.length === 0 && (
          <EmptyText>No running tables right now. Tap Open Touch POS to start a new bill.</EmptyText>
        )}
        {running.map((slot) => {
          const bill = tableBill(orderLinesOf(slot), adjustmentsOf(businessId, slot), gstOf(businessId, slot));
          return (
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
          );
        })}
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
