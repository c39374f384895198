import { Button } from "@mantine/core";
import { type BusinessDay, dayTitle } from "../../../ui/kit/hooks/businessDay.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import type { RestaurantBill } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "../Dashboard.module.css";
import { OnlineOrderRow, platformTotals } from "./OnlineOrdersLedgerDialog.tsx";

interface OnlineOrdersPanelProps {
  day: BusinessDay;
  bills: readonly RestaurantBill[];
  onOpen(): void;
}

const rowsShown = 4;

export function OnlineOrdersPanel({ day, bills, onOpen }: OnlineOrdersPanelProps) {
  return (
    <section className={styles.panel}>
      <PageTitle section ruled title="Zomato & Swiggy" line={platformTotals(bills)}>
        <Button variant="subtle" color="accent" onClick={onOpen}>
          Orders Ledger ({bills.length}) →
        </Button>
      </PageTitle>
      {bills.length === 0 && <EmptyText>No Zomato / Swiggy orders logged for {dayTitle(day)}.</EmptyText>}
      {bills.slice(0, rowsShown).map((bill) => (
        <OnlineOrderRow key={bill.id} bill={bill} />
      ))}
    </section>
  );
}
