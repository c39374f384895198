/** A restaurant's home screen: the floor first, then what was sold, who owes what, and online orders. */
import { mayEditMenu } from "../../../ui/dishes/mayEditMenu.ts";
import { lazyPart } from "../../../ui/kit/layers/lazyPart.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { useRestaurantPull } from "../../../ui/tables/useRestaurantPull.ts";
import { ActionBar } from "../ActionBar.tsx";
import styles from "../Dashboard.module.css";
import { DayHead } from "../DayHead.tsx";
import { Fold } from "../Fold.tsx";
import { useDashboard } from "../useDashboard.tsx";
import { DishSalesPanel } from "./DishSalesPanel.tsx";
import { FirstEvening } from "./FirstEvening.tsx";
import { FloorPanel } from "./FloorPanel.tsx";
import { OnlineOrdersPanel } from "./OnlineOrdersPanel.tsx";
import { RestaurantFigures } from "./RestaurantFigures.tsx";
import { useRestaurantDay } from "./useRestaurantDay.ts";

const JoinedNotice = lazyPart(() => import("../JoinedNotice.tsx"));
const KhataPanel = lazyPart(() => import("./KhataPanel.tsx"));
const RestaurantSections = lazyPart(() => import("./RestaurantSections.tsx"));

export default function RestaurantDashboard(props: ViewProps) {
  const { businessId, shop, openView } = props;
  const { day, select, session, open, isPainted, layers } = useDashboard(props, true);
  useRestaurantPull(businessId);

  const { startedAt, bills, online } = useRestaurantDay(businessId, day);
  return (
    <div className={styles.page}>
      <DayHead day={day} startedAt={startedAt} onSelect={select} onStartNewDay={() => open({ is: "new-day" })} />
      <ActionBar
        session={session}
        bill={{ onClick: () => openView("sales-pos") }}
        onExpense={() => openView("finance-expenses")}
        onUdhaar={() => openView("customers")}
        onOpen={open}
      />
      {isPainted && session.mode === "OWNER" && <JoinedNotice businessId={businessId} />}
      <FirstEvening businessId={businessId} isOwner={session.mode === "OWNER"} openView={openView} onOpen={open}>
        <RestaurantFigures
          businessId={businessId}
          day={day}
          online={online}
          session={session}
          openView={openView}
          onOpen={open}
        />
      </FirstEvening>
      <FloorPanel businessId={businessId} openView={openView} onBook={() => open({ is: "booking" })} />
      <Fold label="Dish sales aur udhaar" line="Kya bika, kiska baaki hai">
        <div className={styles.pair}>
          <DishSalesPanel businessId={businessId} bills={bills} editsRates={mayEditMenu(props.actor)} />
          {session.canAccessKhata && (
            <KhataPanel businessId={businessId} shopName={shop.businessName} openView={openView} />
          )}
        </div>
      </Fold>
      <Fold label="Online orders" line="Apps se aaye order">
        <OnlineOrdersPanel day={day} bills={online} onOpen={() => open({ is: "online-orders" })} />
      </Fold>
      {isPainted && (
        <RestaurantSections businessId={businessId} day={day} session={session} openView={openView} onOpen={open} />
      )}
      {layers}
    </div>
  );
}
