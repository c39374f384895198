/*
 * Lays the given orders out as a table, one row per order, and hands an order back through onOpen
 * when somebody wants to see it in full. It keeps no state and neither sorts nor filters: what
 * comes in as orders goes to the table unchanged, so the caller decides on sequence and selection.
 * Each cell function receives a whole order and picks out the part that its column shows.
 */
import { Button } from "@mantine/core";
import type { RestaurantOrder } from "../../../engines/partnerOrders/index.ts";
import { time12 } from "../../../shared/days.ts";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { DataTable, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { paise, spaced } from "../food.ts";
import styles from "./orders.module.css";
import { statusTones } from "./stages.ts";

interface OrderListProps {
  orders: readonly RestaurantOrder[];
  onOpen(order: RestaurantOrder): void;
}

export const OrderList = ({ orders, onOpen }: OrderListProps) => (
  <div className={styles.list}>
    <DataTable
      label="Orders"
      rows={orders}
      keyOf={({ orderId }) => orderId}
      onOpen={onOpen}
      empty={<EmptyText>No matching orders found.</EmptyText>}
      columns={[
        { key: "number", label: "Order Number", tight: true, phone: "beside", cell: ({ orderNumber }) => orderNumber },
        {
          key: "guest",
          label: "Customer / Seating",
          phone: "name",
          // Under the name stands the table, or the phone number where the table is missing or an
          // empty text.
          cell: ({ customerSnapshot: { customerName, phone }, tableName }) => (
            <NameCell name={customerName}>{tableName || phone}</NameCell>
          ),
        },
        {
          key: "items",
          label: "Items Summary",
          width: "28%",
          // Joins the dishes into one text, such as "Dosa (×2), Tea (×1)". The fixed width and the
          // one-line style keep a long order from stretching its row.
          cell: ({ items }) => (
            <span className={styles.oneLine}>
              {items.map(({ itemName, quantity }) => `${itemName} (×${quantity})`).join(", ")}
            </span>
          ),
        },
        {
          key: "way",
          label: "Fulfillment",
          tight: true,
          phone: "hidden",
          cell: ({ fulfillmentType }) => spaced(fulfillmentType),
        },
        { key: "source", label: "Source", phone: "hidden", cell: ({ orderSource }) => orderSource },
        {
          key: "total",
          label: "Grand Total",
          number: true,
          phone: "amount",
          cell: ({ pricingSnapshot }) => paise(pricingSnapshot.grandTotal),
        },
        {
          key: "status",
          label: "Status",
          phone: "badge",
          // Tone and text come from the same status, and the tones are those of the detail view,
          // so an order looks alike in both.
          cell: ({ orderStatus }) => <StateBadge tone={statusTones[orderStatus]}>{orderStatus}</StateBadge>,
        },
        { key: "time", label: "Time", tight: true, phone: "time", cell: ({ createdAt }) => time12(createdAt) },
        {
          key: "view",
          label: "Actions",
          phone: "hidden",
          // Leads to the same place as opening the row. The label carries the order number, since
          // a column of keys that just say "View" could not be told apart by ear.
          cell: (order) => (
            <Button
              variant="subtle"
              color="accent"
              aria-label={`View ${order.orderNumber}`}
              onClick={() => onOpen(order)}
            >
              View
            </Button>
          ),
        },
      ]}
    />
  </div>
);
