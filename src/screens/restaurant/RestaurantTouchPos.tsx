/** The restaurant's billing counter: floor, menu and order beside each other; a phone shows one of them at a time. */

import { useCallback, useEffect, useState } from "react";
import { formatInr } from "../../shared/money.ts";
import { VIEWS } from "../../shared/views.ts";
import { countOf } from "../../shared/words.ts";
import { mayEditMenu } from "../../ui/dishes/mayEditMenu.ts";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { BottomBar } from "../../ui/kit/layers/BottomBar.tsx";
import { lazyLayer } from "../../ui/kit/layers/lazyPart.tsx";
import { PageBar } from "../../ui/kit/layers/PageHeader.tsx";
import { restSpot } from "../../ui/kit/layers/restSpot.ts";
import { SidePanel } from "../../ui/kit/layers/SidePanel.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { useRestaurantPull } from "../../ui/tables/useRestaurantPull.ts";
import {
  QR_ORDER_ALERT_EVENT,
  type RestaurantKot,
  RestaurantOmniEngine,
} from "../../utils/restaurantOmniEngine/index.ts";
import { CounterTools } from "./CounterTools.tsx";
import { FloorPanel } from "./floor/FloorPanel.tsx";
import { KitchenQueue } from "./kitchen/KitchenQueue.tsx";
import { MenuPanel } from "./menu/MenuPanel.tsx";
import { OrderPanel } from "./order/OrderPanel.tsx";
import { useTableDesk } from "./order/useTableDesk.ts";
import styles from "./TouchPos.module.css";
import { useTableOrder } from "./useTableOrder.ts";

const loadLayers = () => import("./CounterLayers.tsx");
const CounterLayers = lazyLayer(loadLayers);

export type Layer =
  | "settle"
  | "split"
  | "guest"
  | "note"
  | "reserve"
  | "addTable"
  | "addDish"
  | "addCategory"
  | "qrCards"
  | "onlineOrder"
  | "bills"
  | "kitchen";

interface RestaurantTouchPosProps extends ViewProps<"sales-pos" | "restaurant-kot"> {
  /** Opened as the kitchen's display. */
  showsKitchen?: boolean;
}

export default function RestaurantTouchPos(props: RestaurantTouchPosProps) {
  const { actor, businessId } = props;
  const takesBills = actor.isAdmin || actor.allowedModules.includes("POS_BILLING");
  if (takesBills) return <Counter key={businessId} {...props} />;
  return (
    <div className={styles.kitchen}>
      <PageBar name="Kitchen" onBack={props.goBack} />
      <div className={styles.kitchenTickets}>
        <KitchenQueue businessId={businessId} />
      </div>
    </div>
  );
}

type Panel = "tables" | "menu" | "order";

function Counter(props: RestaurantTouchPosProps) {
  const { businessId, shop, showsKitchen } = props;
  const editsMenu = mayEditMenu(props.actor);
  const businessName = shop.businessName || "My Business";
  useRestaurantPull(businessId);
  useGuestOrderNews();
  const order = useTableOrder(businessId, props.openedWith.tableId);
  const desk = useTableDesk(businessId, businessName, order);
  const toast = useToast(3500, "pos");

  const [panel, setPanel] = useState<Panel>("tables");
  const [layer, setLayer] = useState<Layer | undefined>(showsKitchen ? "kitchen" : undefined);
  const [category, setCategory] = useState("All");
  const [qrTableId, setQrTableId] = useState<string>();

  // The same functions at every drawing, so that one more dish does not draw forty tables anew.
  const { open } = order;
  const openTable = useCallback(
    (tableId: string) => {
      open(tableId);
      setPanel("menu");
    },
    [open],
  );
  const openQrCard = useCallback((tableId: string | undefined) => {
    setQrTableId(tableId);
    setLayer("qrCards");
  }, []);
  const { slotNow } = order;
  const openQrCards = useCallback(() => {
    const now = slotNow();
    openQrCard(now?.slotType === "TABLE" ? now.id : undefined);
  }, [openQrCard, slotNow]);
  /** Where the bar's key was, the order has the keys that take money. */
  const showOrder = () => {
    restSpot();
    setPanel("order");
  };
  const settle = () => {
    if (order.lines.length > 0) setLayer("settle");
    else toast.error("Table par koi dish nahi hai. Pehle item add karein.");
  };
  // Money is also taken when the network has gone since the screen was opened.
  useEffect(() => {
    loadLayers().catch(() => undefined);
    RestaurantOmniEngine.getReadyToBill(businessId);
  }, [businessId]);

  const { slot, lines } = order;
  const { bill } = desk.open;
  const upper = order.lowered ? "lower" : layer;

  return (
    <div className={styles.root}>
      <div className={styles.screen} data-panel={panel}>
        <div className={styles.left}>
          <PageBar name={VIEWS["sales-pos"].name} onBack={props.goBack}>
            <CounterTools
              businessId={businessId}
              tableId={slot?.id}
              isBooked={slot?.status === "BOOKED"}
              editsMenu={editsMenu}
              onOpen={setLayer}
              onQrCards={openQrCards}
              openView={props.openView}
            />
          </PageBar>
          <div className={styles.panels}>
            <Tabs<Panel>
              grow
              label="Billing steps"
              items={[
                { value: "tables", label: "Tables" },
                { value: "menu", label: slot ? `Menu · ${slot.code}` : "Menu" },
                { value: "order", label: `Order (${bill.pieces})` },
              ]}
              value={panel}
              onChange={setPanel}
            />
          </div>
          <div className={styles.floorAndMenu}>
            <FloorPanel businessId={businessId} order={order} onOpen={openTable} onQrCard={openQrCard} />
            <MenuPanel
              businessId={businessId}
              order={order}
              category={category}
              onCategory={setCategory}
              onNewDish={editsMenu ? () => setLayer("addDish") : undefined}
            />
          </div>
          {slot && lines.length > 0 && (
            <div className={styles.orderBar}>
              <BottomBar
                summary={slot.label}
                total={`${countOf(bill.pieces, "item")} · ${formatInr(bill.total)}`}
                onOpen={showOrder}
                action={<MainButton onClick={showOrder}>View Order / KOT →</MainButton>}
              />
            </div>
          )}
        </div>
        <OrderPanel
          order={order}
          desk={desk}
          onGuest={() => setLayer(slot?.status === "BOOKED" ? "reserve" : "guest")}
          onNote={() => setLayer("note")}
          onSettle={settle}
          onSplit={() => setLayer("split")}
        />
      </div>
      {layer === "kitchen" && (
        <SidePanel title="Kitchen" line="Har KOT, kisi ne bhi bheja ho" onClose={() => setLayer(undefined)}>
          <div className={styles.ticketsBeside}>
            <KitchenQueue businessId={businessId} />
          </div>
        </SidePanel>
      )}
      {upper && upper !== "kitchen" && (
        <CounterLayers
          layer={upper}
          view={props}
          businessName={businessName}
          order={order}
          desk={desk}
          category={category}
          onCategory={setCategory}
          qrTableId={qrTableId}
          onOpenTable={openTable}
          onClose={() => {
            setLayer(undefined);
            // The guest has paid; the next one is among the tables.
            if ((layer === "settle" || layer === "split") && lines.length === 0) setPanel("tables");
          }}
        />
      )}
    </div>
  );
}

function useGuestOrderNews(): void {
  const toast = useToast(3500, "pos");
  useEffect(() => {
    const onOrder = (event: Event) => {
      const { kot } = (event as CustomEvent<{ kot?: Partial<RestaurantKot> } | undefined>).detail ?? {};
      if (kot) toast.success(`QR Order · ${kot.tableLabel || "Table"} (KOT #${kot.kotNumber}) received!`);
    };
    window.addEventListener(QR_ORDER_ALERT_EVENT, onOrder);
    return () => window.removeEventListener(QR_ORDER_ALERT_EVENT, onOrder);
  }, [toast]);
}
