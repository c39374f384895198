/** Every ticket that the kitchen still remembers, finished or not. */
import { Button, Select } from "@mantine/core";
import { useState } from "react";
import {
  type KitchenOrderTicket,
  type KitchenStation,
  restaurantKitchenEngine as kitchen,
  PARTNER_KITCHEN_EVENT,
} from "../../../engines/partnerKitchen/index.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { badgeColumn, type Column, DataTable, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { KotElapsed } from "./KotElapsed.tsx";
import styles from "./kitchen.module.css";
import { priorityTones, statusTones, whenText } from "./words.ts";

interface HistoryProps {
  businessId: string;
  restaurantId: string;
  stations: readonly KitchenStation[];
  /**
   * Called from two places, a tap on the row and its View key, both with the ticket's id.
   */
  onOpen(kotId: string): void;
}

/**
 * Both the first state and what Reset goes back to. Changes are spread into a new object, so this
 * one keeps its values. Its keys are also the names that `choice` accepts, and the whole object is
 * handed to the query as it is.
 */
const all = { stationId: "ALL", status: "ALL", priority: "ALL", search: "" };

/**
 * The values go to the query unchanged and have to match the statuses that tickets carry; the
 * labels are free. Unlike the columns of the kitchen display, finished and cancelled tickets can
 * be chosen here.
 */
const statuses = [
  { value: "ALL", label: "All Statuses" },
  { value: "QUEUED", label: "Queued" },
  { value: "PREPARING", label: "Preparing" },
  { value: "READY", label: "Ready" },
  { value: "COMPLETED", label: "Completed" },
  { value: "CANCELLED", label: "Cancelled" },
];
const priorities = [
  { value: "ALL", label: "All Priorities" },
  { value: "NORMAL", label: "Normal" },
  { value: "HIGH", label: "High" },
  { value: "URGENT", label: "Urgent" },
];

/**
 * Holds the filters and lets the engine do the filtering: each change of a field makes a new
 * filter object, the query runs with it, and the table shows what comes back.
 */
export default function KotHistoryPanel({ businessId, restaurantId, stations, onOpen }: HistoryProps) {
  const [filters, setFilters] = useState(all);
  // Closes over the present `filters`, so a new choice asks a new question; the event has it asked
  // again when the kitchen changes.
  const { tickets } = useStore(
    () => kitchen.queryKitchenTickets(businessId, restaurantId, filters),
    PARTNER_KITCHEN_EVENT,
  );
  // A plain function that returns a `Select`, not a component: a component defined in here would
  // be a new type on each render, and React would build its field anew. `name` picks the key to
  // read and to replace, the other filters stay. Should the field report null, the filter falls
  // back to "ALL".
  const choice = (name: keyof typeof all, label: string, data: { value: string; label: string }[]) => (
    <Select
      aria-label={label}
      data={data}
      value={filters[name]}
      allowDeselect={false}
      onChange={(value) => setFilters({ ...filters, [name]: value ?? "ALL" })}
    />
  );
  return (
    <div className={styles.history}>
      <PageTitle
        section
        title="Kitchen Tickets & Preparation Log"
        line="Historical archive of kitchen order tickets, preparation timelines, and SLA metrics"
      />
      <div className={styles.filters}>
        <SearchBox
          value={filters.search}
          placeholder="Search KOT, Order, Dish..."
          onChange={(search) => setFilters({ ...filters, search })}
        />
        {choice("stationId", "Station", [
          { value: "ALL", label: "All Stations" },
          ...stations.map(({ stationId: value, name: label }) => ({ value, label })),
        ])}
        {choice("status", "Status", statuses)}
        {choice("priority", "Priority", priorities)}
        <Button variant="default" onClick={() => setFilters(all)}>
          Reset Filters
        </Button>
      </div>
      <DataTable
        label="Kitchen tickets"
        columns={columnsFor(onOpen)}
        rows={tickets}
        keyOf={({ kotId }) => kotId}
        onOpen={({ kotId }) => onOpen(kotId)}
        empty={<EmptyText>No kitchen tickets match the selected filters.</EmptyText>}
      />
    </div>
  );
}

/**
 * A function because the last column needs `onOpen`. The cells work from the ticket alone, so a
 * column can be moved or dropped without touching the others.
 */
const columnsFor = (onOpen: HistoryProps["onOpen"]): readonly Column<KitchenOrderTicket>[] => [
  {
    key: "ticket",
    label: "Ticket / Order",
    cell: ({ kotNumber, orderNumber }) => <NameCell name={kotNumber}>{orderNumber}</NameCell>,
    tight: true,
    phone: "name",
  },
  {
    key: "time",
    label: "Created / Elapsed",
    // Takes the whole ticket, since the clock and the delay are both worked out from it. Without
    // `bar` the seconds aren't padded: 725 seconds read "12m 5s". The word "(Delayed)" is decided
    // when the cell is rendered.
    cell: (kot) => (
      <>
        {whenText(kot.createdAt)}
        <span className={styles.small}>
          <KotElapsed kot={kot} /> {kitchen.computeKotSlaMetrics(kot).delayStatus === "DELAYED" && "(Delayed)"}
        </span>
      </>
    ),
    tight: true,
  },
  {
    key: "type",
    label: "Type / Destination",
    // Names the table, else the customer, else "Guest". `||` also passes over an empty name, which
    // `??` would print as a blank.
    cell: ({ fulfillmentType, tableName, customerName }) => (
      <>
        {fulfillmentType}
        <span className={styles.small}>{tableName || customerName || "Guest"}</span>
      </>
    ),
  },
  {
    key: "items",
    label: "Ordered Items",
    // The number adds up quantities, not lines: 2x Naan and 1x Dal give "3 Items" above "2x Naan,
    // 1x Dal".
    cell: ({ items }) => (
      <>
        {items.reduce((sum, { quantity }) => sum + quantity, 0)} Items
        <span className={`${styles.small} ${styles.cut}`}>
          {items.map(({ quantity, itemName }) => `${quantity}x ${itemName}`).join(", ")}
        </span>
      </>
    ),
  },
  {
    key: "priority",
    label: "Priority",
    cell: ({ priority }) => <StateBadge tone={priorityTones[priority]}>{priority}</StateBadge>,
    phone: "beside",
  },
  badgeColumn("status", "Status", ({ status }) => [status, statusTones[status]]),
  {
    key: "actions",
    label: "Actions",
    // The label carries the ticket's number, because a screen reader would otherwise read the same
    // "View" in each row. A phone can do without this column, as the row itself opens the ticket.
    cell: ({ kotId, kotNumber }) => (
      <Button variant="subtle" color="accent" aria-label={`View ${kotNumber}`} onClick={() => onOpen(kotId)}>
        View
      </Button>
    ),
    phone: "hidden",
  },
];
