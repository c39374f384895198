import type { ViewProps } from "../../ui/page/view.ts";
import { MonthlyProfitMarginScreen } from "./MonthlyProfitMarginScreen.tsx";
import { RestaurantReportsScreen } from "./RestaurantReportsScreen.tsx";

/** A restaurant reads its reports here; every other shop what each piece has left over. */
export default function MonthlyProfitMarginView(props: ViewProps<"monthly-profit-margin">) {
  const { businessId, shop, industry, openView } = props;
  if (industry !== "RESTAURANT_CAFE_KESTRAVA") {
    return <MonthlyProfitMarginScreen businessId={businessId} businessName={shop.businessName} />;
  }
  return (
    <RestaurantReportsScreen
      businessId={businessId}
      businessName={shop.businessName}
      onNavigate={openView}
      onOpenDailyClosing={() => openView("daily-closing")}
    />
  );
}
