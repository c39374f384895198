import type { ViewProps } from "../../ui/page/view.ts";
import { CoreReportsScreen } from "./CoreReportsScreen.tsx";
import { RestaurantReportsScreen } from "./RestaurantReportsScreen.tsx";

export default function ReportsView({ businessId, shop, industry, actor, openView }: ViewProps<"reports">) {
  if (industry === "RESTAURANT_CAFE_KESTRAVA") {
    return <RestaurantReportsScreen businessId={businessId} businessName={shop.businessName} />;
  }
  return (
    <CoreReportsScreen
      businessId={businessId}
      businessName={shop.businessName}
      userRole={actor.role}
      openView={openView}
      onOpenTestRunner={() => openView("phase13a-tester")}
    />
  );
}
