import type { ViewProps } from "../../ui/page/view.ts";
import RestaurantTouchPos from "./RestaurantTouchPos.tsx";

/** The kitchen's tickets; whoever takes bills finds the billing screen beneath them. */
export default function KitchenView(props: ViewProps<"restaurant-kot">) {
  return <RestaurantTouchPos {...props} showsKitchen />;
}
