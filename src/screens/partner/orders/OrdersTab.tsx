/** The outlet's order desk: who waits for an answer, what is cooking, what goes out. */
import { Button } from "@mantine/core";
import { Plus } from "lucide-react";
import { useDeferredValue, useEffect, useMemo, useRef, useState } from "react";
import {
  restaurantOrderEngine as engine,
  orderAndSave,
  PARTNER_ORDERS_EVENT,
  type RestaurantOrder,
} from "../../../engines/partnerOrders/index.ts";
import { Figure, FigureLine } from "../../../ui/kit/figures/FigureLine.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { lazyLayer } from "../../../ui/kit/layers/lazyPart.tsx";
import { restMs, restSpot } from "../../../ui/kit/layers/restSpot.ts";
import { keepPlace, leavingMs } from "../../../ui/kit/lists/keepPlace.ts";
import { paise } from "../food.ts";
import { outletActor } from "../outletActor.ts";
import { useChange } from "../useChange.ts";
import type { PartnerTabProps } from "../usePartner.ts";
import { OrderColumns } from "./OrderColumns.tsx";
import { OrderList } from "./OrderList.tsx";
import { everything, OrderTools } from "./OrderTools.tsx";
import styles from "./orders.module.css";
import { stepOf } from "./stages.ts";

/**
 * The dialogs come through dynamic imports, so their code is not among the board's static imports
 * and is asked for apart from it.
 */
const OrderDetailModal = lazyLayer(() => import("./OrderDetailModal.tsx"));
const OrderActionReasonModal = lazyLayer(() => import("./OrderActionReasonModal.tsx"));
const PosNewOrderModal = lazyLayer(() => import("./PosNewOrderModal.tsx"));

/**
 * At most one dialog stands over the board, since one state holds them all: asking for a reason
 * from the opened order replaces the detail. An order is held by its id alone, so what a dialog
 * shows is looked up again and not a copy from the moment of the press.
 */
type Layer = { kind: "DETAIL"; orderId: string } | { kind: "REJECT" | "CANCEL"; orderId: string } | { kind: "NEW" };

export default function RestaurantOrdersBoard({ profile, session, onOpenTestRunner }: PartnerTabProps) {
  const { businessId, id: restaurantId } = profile;
  const outlet = [businessId, restaurantId] as const;
  const isNarrow = useNarrow();
  const actor = useMemo(() => outletActor(session, profile), [session, profile]);
  // Cards keep the keys that they were first drawn with, and somebody else may have signed in since.
  const who = useRef(actor);
  // Without a dependency list this runs after every commit of the board, so a later press finds
  // the actor of the latest render in the ref.
  useEffect(() => {
    who.current = actor;
  });
  const [isList, setList] = useState(false);
  const [typed, setTyped] = useState("");
  const [filters, setFilters] = useState(everything);
  const [layer, setLayer] = useState<Layer>();
  const change = useChange(orderAndSave);
  /** Orders whose next step is being saved. */
  const underWay = useRef(new Set<string>());

  // The field shows the typed text at once, while the query may lag behind: after "dal" is typed,
  // the cards may for a moment still be those for "da".
  const search = useDeferredValue(typed);
  // The search is spread in last, so it wins over a key of the same name in the filters. List and
  // columns both draw from this one result.
  const orders = useStore(() => engine.listOrdersAtWork(...outlet, { ...filters, search }), PARTNER_ORDERS_EVENT);
  // Asked for the outlet alone, without filters or search, so narrowing the cards leaves the
  // figures as they are.
  const stats = useStore(() => engine.getRestaurantOrderStats(...outlet), PARTNER_ORDERS_EVENT);
  // Gives undefined with no layer, for a new order and for an id that finds nothing. The dialogs
  // about an order ask for this value as well as the layer, so none is drawn without its order.
  const opened = useStore(
    () => (layer && "orderId" in layer ? engine.getRestaurantOrderById(layer.orderId, ...outlet) : undefined),
    PARTNER_ORDERS_EVENT,
  );
  const close = () => setLayer(undefined);
  // Also the answer to a freshly placed counter order: setting the detail layer takes the place of
  // "NEW", so that dialog goes and the new order opens in one change.
  const open = ({ orderId }: RestaurantOrder) => setLayer({ kind: "DETAIL", orderId });

  const goOn = async (order: RestaurantOrder) => {
    const step = stepOf(order);
    // A ref and not state, because a second press can come before the next render. Only the same
    // order is held back; two different orders may be saved at the same time.
    if (!step || underWay.current.has(order.orderId)) return;
    underWay.current.add(order.orderId);
    // The card leaves its column, and the second press of two would take the next guest's order along.
    restSpot();
    // Taken before the step is saved, while the pressed button still has the focus. The function
    // it returns runs twice: once after restMs, and again leavingMs after the save has ended.
    const goBack = keepPlace(document.activeElement);
    setTimeout(goBack, restMs);
    // The actor is read here, at the moment of the step, so a card with an older handler still
    // acts for whoever is signed in now.
    await change(() => step.take(order.orderId, ...outlet, who.current));
    // Frees the order for its next step: once "Accept" is saved, "Start Cooking" on the same order
    // has to pass the check above.
    underWay.current.delete(order.orderId);
    setTimeout(goBack, leavingMs);
  };

  // One button for two places: among the tools on a wide screen, in the thumb's reach on a narrow
  // one. With 3 orders waiting for an answer it is plain, with none it is filled.
  const newOrder = (
    <Button
      variant={stats.placedCount > 0 ? "default" : "filled"}
      leftSection={<Plus size={18} aria-hidden />}
      onClick={() => setLayer({ kind: "NEW" })}
    >
      New Order (POS)
    </Button>
  );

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

      <OrderTools
        search={typed}
        onSearch={setTyped}
        filters={filters}
        onFilters={setFilters}
        isList={isList}
        onList={setList}
        onOpenTestRunner={onOpenTestRunner}
      >
        {!isNarrow && newOrder}
      </OrderTools>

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
