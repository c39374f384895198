/** The fast touch POS of a shop with 500 items, as it stands at the counter. */
import { createRoot } from "react-dom/client";
import "../../../src/ui/page/styles.css";
import { FastTouchPos } from "../../../src/screens/pos/fast/FastTouchPos.tsx";
import { KitProvider } from "../../../src/ui/page/KitProvider.tsx";
import { openDocuments } from "../../../src/utils/documents/index.ts";
import { safeStorage } from "../../../src/utils/safeStorage.ts";
import { booksOfBusyShop, busyYear } from "./busyYear.ts";

await openDocuments();
// The `year` in this key is the `businessId` given to the screen below; the two have to stay the
// same. The books are put in before the first render, so the screen starts with them.
safeStorage.setItem("zr_year_dukan_store_v1", JSON.stringify(booksOfBusyShop(busyYear)));
const place = document.createElement("div");
// The element has no height of its own before the screen is rendered.
place.style.height = "100vh";
document.body.append(place);
createRoot(place).render(
  <KitProvider>
    <FastTouchPos
      businessId="year"
      onSwitchToDetailedRegister={() => {}}
      onNavigateToKhata={() => {}}
      onVoidBill={() => {}}
    />
  </KitProvider>,
);
