import type { ViewProps } from "../../ui/page/view.ts";
import { CoreReportsScreen } from "./CoreReportsScreen.tsx";
import { RestaurantReportsScreen } from "./RestaurantReportsScreen.tsx";

export default function ReportsView(props: ViewProps<"reports">) {
  const { businessId, shop, industry, actor, openView, openedWith } = props;
  if (industry === "RESTAURANT_CAFE_KESTRAVA") {
    return (
      <RestaurantReportsScreen
        businessId={businessId}
        businessName={shop.businessName}
        firstPeriod={openedWith.period}
      />
    );
  }
  return (
    <CoreReportsScreen
      businessId={businessId}
      businessName={shop.businessName}
      userRole={actor.role}
      openView={openView}
      first={openedWith}
      onOpenTestRunner={() => openView("phase13a-tester")}
    />
  );
}
