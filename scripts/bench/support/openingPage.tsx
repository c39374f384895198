/** Two shops with a year of bills, a kirana and a restaurant, as they stand after a start: on the dashboard. */
import type { FunctionComponent } from "react";
import "../../../src/ui/page/styles.css";
import BillsRegister from "../../../src/screens/bills/BillsRegister.tsx";
import DailyClosingScreen from "../../../src/screens/closing/DailyClosingScreen.tsx";
import ReportsView from "../../../src/screens/reports/ReportsView.tsx";
import { setClock } from "../../../src/shared/clock.ts";
import { openDocuments, whenSaved } from "../../../src/utils/documents/index.ts";
import { DukanStoreEngine } from "../../../src/utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../../src/utils/restaurantOmniEngine/index.ts";
import { safeStorage } from "../../../src/utils/safeStorage.ts";
import { booksOfBusyShop } from "./busyYear.ts";
import { booksOfRestaurant } from "./restaurantBooks.ts";
import { timeOpening } from "./timeOpening.tsx";

const industries = { kirana: "KIRANA_GENERAL_RETAIL", restaurant: "RESTAURANT_CAFE_KESTRAVA" };
const views = { reports: ReportsView, closing: DailyClosingScreen, bills: BillsRegister };

const yearOldShops = {
  fill() {
    safeStorage.setItem("zr_kirana_dukan_store_v1", JSON.stringify(booksOfBusyShop()));
    const books = booksOfRestaurant("restaurant", { days: 240, dishes: 200, photos: 0 });
    safeStorage.setItem("zr_restaurant_restaurant_omni_v1", JSON.stringify(books));
    return whenSaved();
  },

  timeOpening(shop: keyof typeof industries, view: keyof typeof views): Promise<number> {
    // Late in the evening, whenever it is measured: the day then has all of its bills.
    const lastEvening = new Date().setHours(-1);
    setClock(() => lastEvening);
    if (shop === "kirana") DukanStoreEngine.getSummary(shop);
    else {
      RestaurantOmniEngine.getProfitSummary(shop, "TODAY");
      RestaurantOmniEngine.getCarriedGallaBalance(shop);
    }
    const View = views[view] as unknown as FunctionComponent<Record<string, unknown>>;
    const actor = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
    return timeOpening(
      <View
        businessId={shop}
        shop={{ businessName: "Sharma Stores" }}
        industry={industries[shop]}
        actor={actor}
        openedWith={{}}
        openView={() => {}}
      />,
    );
  },
};

declare global {
  interface Window {
    yearOldShops?: typeof yearOldShops;
  }
}

await openDocuments();
window.yearOldShops = yearOldShops;
