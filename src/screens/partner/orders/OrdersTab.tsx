/** The outlet's order desk: who waits for an answer, what is cooking, what goes out. */
import { ActionIcon, Button, Popover, Select } from "@mantine/core";
import { Columns3, ListFilter, Plus, Rows3 } from "lucide-react";
import { useDeferredValue, useMemo, useRef, useState } from "react";
import {
  restaurantOrderEngine as engine,
  orderAndSave,
  PARTNER_ORDERS_EVENT,
  type RestaurantOrder,
} from "../../../engines/partnerOrders/index.ts";
import { time12 } from "../../../shared/days.ts";
import { SearchBox } from "../../../ui/kit/fields/SearchBox.tsx";
import { useStrayLetters } from "../../../ui/kit/fields/TileKeys.tsx";
import { Figure, FigureLine } from "../../../ui/kit/figures/FigureLine.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { lazyLayer } from "../../../ui/kit/layers/lazyPart.tsx";
import { restMs, restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { DataTable, NameCell } from "../../../ui/kit/lists/DataTable.tsx";
import { EmptyText } from "../../../ui/kit/lists/EmptyText.tsx";
import { keepPlace, leavingMs } from "../../../ui/kit/lists/keepPlace.ts";
import { paise, spaced } from "../food.ts";
import { outletActor } from "../outletActor.ts";
import { useChange } from "../useChange.ts";
import type { PartnerTabProps } from "../usePartner.ts";
import { OrderColumns } from "./OrderColumns.tsx";
import styles from "./orders.module.css";
import { statusTones, stepOf } from "./stages.ts";

const OrderDetailModal = lazyLayer(() => import("./OrderDetailModal.tsx"));
const OrderActionReasonModal = lazyLayer(() => import("./OrderActionReasonModal.tsx"));
const PosNewOrderModal = lazyLayer(() => import("./PosNewOrderModal.tsx"));

const everything = { status: "ALL", fulfillmentType: "ALL", orderSource: "ALL" };
type Filters = typeof everything;

const choices: readonly { name: keyof Filters; label: string; data: { value: string; label: string }[] }[] = [
  {
    name: "status",
    label: "Status",
    data: [
      { value: "ALL", label: "All Statuses" },
      { value: "PLACED", label: "Placed" },
      { value: "CONFIRMED", label: "Confirmed" },
      { value: "PREPARING", label: "Preparing" },
      { value: "READY", label: "Ready" },
      { value: "COMPLETED", label: "Completed" },
      { value: "CANCELLED", label: "Cancelled" },
      { value: "REJECTED", label: "Rejected" },
    ],
  },
  {
    name: "fulfillmentType",
    label: "Fulfillment",
    data: [
      { value: "ALL", label: "All Fulfillments" },
      { value: "DINE_IN", label: "Dine In" },
      { value: "TAKEAWAY", label: "Takeaway" },
      { value: "DELIVERY", label: "Delivery" },
      { value: "PICKUP", label: "Pickup" },
    ],
  },
  {
    name: "orderSource",
    label: "Source",
    data: [
      { value: "ALL", label: "All Sources" },
      { value: "POS", label: "POS Terminal" },
      { value: "QR", label: "QR Ordering" },
      { value: "ONLINE", label: "Online Platform" },
      { value: "PHONE", label: "Phone Order" },
    ],
  },
];

type Layer = { kind: "DETAIL"; orderId: string } | { kind: "REJECT" | "CANCEL"; orderId: string } | { kind: "NEW" };

export default function RestaurantOrdersBoard({ profile, session, onOpenTestRunner }: PartnerTabProps) {
  const { businessId, id: restaurantId } = profile;
  const outlet = [businessId, restaurantId] as const;
  const isNarrow = useNarrow();
  const actor = useMemo(() => outletActor(session, profile, engine.getDefaultOrderActor), [session, profile]);
  const [isList, setList] = useState(false);
  const [typed, setTyped] = useState("");
  const [filters, setFilters] = useState(everything);
  const [layer, setLayer] = useState<Layer>();
  const change = useChange(orderAndSave);
  /** Orders whose next step is being saved. */
  const underWay = useRef(new Set<string>());
  const searchBox = useRef<HTMLInputElement>(null);
  useStrayLetters(searchBox);

  const search = useDeferredValue(typed);
  const orders = useStore(() => engine.listOrdersAtWork(...outlet, { ...filters, search }), PARTNER_ORDERS_EVENT);
  const stats = useStore(() => engine.getRestaurantOrderStats(...outlet), PARTNER_ORDERS_EVENT);
  const opened = useStore(
    () => (layer && "orderId" in layer ? engine.getRestaurantOrderById(layer.orderId, ...outlet) : undefined),
    PARTNER_ORDERS_EVENT,
  );
  const close = () => setLayer(undefined);
  const open = ({ orderId }: RestaurantOrder) => setLayer({ kind: "DETAIL", orderId });

  const goOn = async (order: RestaurantOrder) => {
    const step = stepOf(order);
    if (!step || underWay.current.has(order.orderId)) return;
    underWay.current.add(order.orderId);
    // The card leaves its column, and the second press of two would take the next guest's order along.
    restSpot();
    const goBack = keepPlace(document.activeElement);
    setTimeout(goBack, restMs);
    await change(() => step.take(order.orderId, ...outlet, actor));
    underWay.current.delete(order.orderId);
    setTimeout(goBack, leavingMs);
  };

  const newOrder = (
    <Button
      variant={stats.placedCount > 0 ? "default" : "filled"}
      leftSection={<Plus size={18} aria-hidden />}
      onClick={() => setLayer({ kind: "NEW" })}
    >
      New Order (POS)
    </Button>
  );
  const views = (
    <div className={styles.views} role="group" aria-label="View">
      <ActionIcon
        aria-label="Live Kitchen Pipeline View"
        title="Live Kitchen Pipeline View"
        aria-pressed={!isList}
        onClick={() => setList(false)}
      >
        <Columns3 size={18} aria-hidden />
      </ActionIcon>
      <ActionIcon
        aria-label="Detailed Table List View"
        title="Detailed Table List View"
        aria-pressed={isList}
        onClick={() => setList(true)}
      >
        <Rows3 size={18} aria-hidden />
      </ActionIcon>
    </div>
  );
  const selects = choices.map(({ name, label, data }) => (
    <Select
      key={name}
      aria-label={label}
      data={data}
      value={filters[name]}
      allowDeselect={false}
      comboboxProps={{ withinPortal: !isNarrow }}
      onChange={(value) => setFilters({ ...filters, [name]: value ?? "ALL" })}
    />
  ));
  const isFiltered = Object.values(filters).some((value) => value !== "ALL");

  return (
    <div className={styles.board}>
      <FigureLine label="Orders">
        <Figure loud value={stats.placedCount} word="Placed" note="Awaiting kitchen" />
        <Figure value={stats.preparingCount} word="Preparing" note="Cooking on line" />
        <Figure value={stats.readyCount} word="Ready" note="Ready to serve" />
        <Figure value={paise(stats.todayVolume)} word="Today's Volume" note="Gross sales volume" />
        <Figure value={stats.todayOrdersCount} word="Today's Orders" note="Active shift" />
        <Figure value={stats.totalOrders.toLocaleString("en-IN")} word="Total Orders" note="Lifetime count" />
      </FigureLine>

      <div className={styles.tools}>
        <SearchBox
          ref={searchBox}
          value={typed}
          placeholder="Search by order #, customer, table..."
          onChange={setTyped}
        />
        {isNarrow ? (
          <Popover position="bottom-end" trapFocus>
            <Popover.Target>
              <ActionIcon aria-label="Filters and view" data-on={isFiltered || undefined} className={styles.filterKey}>
                <ListFilter size={20} aria-hidden />
              </ActionIcon>
            </Popover.Target>
            <Popover.Dropdown>
              <div className={styles.filters}>
                {selects}
                {views}
                <Button variant="subtle" color="gray" onClick={onOpenTestRunner}>
                  Phase 11C Suite
                </Button>
              </div>
            </Popover.Dropdown>
          </Popover>
        ) : (
          <>
            {selects}
            {views}
            {newOrder}
          </>
        )}
      </div>

      {isList ? (
        <OrderList orders={orders} onOpen={open} />
      ) : (
        <OrderColumns
          orders={orders}
          onOpen={open}
          onStep={(order) => void goOn(order)}
          onReject={({ orderId }) => setLayer({ kind: "REJECT", orderId })}
        />
      )}
      {isNarrow && <div className={styles.thumb}>{newOrder}</div>}

      {layer?.kind === "DETAIL" && opened && (
        <OrderDetailModal
          order={opened}
          actor={actor}
          onClose={close}
          onReason={(kind) => setLayer({ kind, orderId: opened.orderId })}
        />
      )}
      {(layer?.kind === "REJECT" || layer?.kind === "CANCEL") && opened && (
        <OrderActionReasonModal order={opened} mode={layer.kind} actor={actor} onClose={close} />
      )}
      {layer?.kind === "NEW" && (
        <PosNewOrderModal
          businessId={businessId}
          restaurantId={restaurantId}
          actor={actor}
          onClose={close}
          onOrderCreated={open}
        />
      )}
    </div>
  );
}

interface OrderListProps {
  orders: readonly RestaurantOrder[];
  onOpen(order: RestaurantOrder): void;
}

const OrderList = ({ orders, onOpen }: OrderListProps) => (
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
          cell: ({ customerSnapshot: { customerName, phone }, tableName }) => (
            <NameCell name={customerName}>{tableName || phone}</NameCell>
          ),
        },
        {
          key: "items",
          label: "Items Summary",
          width: "28%",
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
          cell: ({ orderStatus }) => <StateBadge tone={statusTones[orderStatus]}>{orderStatus}</StateBadge>,
        },
        { key: "time", label: "Time", tight: true, phone: "time", cell: ({ createdAt }) => time12(createdAt) },
        {
          key: "view",
          label: "Actions",
          phone: "hidden",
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
