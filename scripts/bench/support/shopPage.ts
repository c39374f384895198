/** The page that the figures are measured in, and the journeys of the store: the counter's engine without screens. */
import "../../../src/shared/olderBrowsers.ts";
import { onSavingTrouble, openDocuments, savingTrouble, whenSaved } from "../../../src/utils/documents/index.ts";
import { DukanStoreEngine } from "../../../src/utils/dukanStoreEngine/index.ts";
import { safeStorage } from "../../../src/utils/safeStorage.ts";
import { booksOfBusyShop, type ShopSize } from "./busyYear.ts";

const shop = {
  /** How long it took until everything stored was in memory. */
  openedInMs: 0,
  engine: DukanStoreEngine,
  whenSaved,
  savingTrouble,
  onSavingTrouble,
  safeStorage,

  async fill(businessId: string, size: ShopSize) {
    safeStorage.setItem(`zr_${businessId}_dukan_store_v1`, JSON.stringify(booksOfBusyShop(size)));
    return whenSaved();
  },

  sell(businessId: string, customerName = "Walk-in Customer") {
    const item = Object.values(DukanStoreEngine.getState(businessId).stockOverrides)[0];
    const line = { id: item?.id ?? "tea", name: item?.name ?? "Tea", price: 10, quantity: 1, gstRate: 0 };
    return DukanStoreEngine.addQuickBill(
      {
        customerName,
        items: [line],
        subTotal: 10,
        gstTotal: 0,
        grandTotal: 10,
        paymentMode: "CASH",
        cashPaid: 10,
        upiPaid: 0,
        udhaarAmount: 0,
        isGstBill: false,
      },
      businessId,
    );
  },

  /** Milliseconds of the middle one of several sales, until the engine answered and until the bill was on disk. */
  async timeSales(businessId: string, count: number) {
    const times: { engine: number; stored: number }[] = [];
    for (let sale = 0; sale < count; sale++) {
      const start = performance.now();
      shop.sell(businessId);
      const engine = performance.now() - start;
      await whenSaved();
      times.push({ engine, stored: performance.now() - start });
      await new Promise((rest) => setTimeout(rest, 20));
    }
    const middle = (values: number[]) => values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!;
    return { engine: middle(times.map(({ engine }) => engine)), stored: middle(times.map(({ stored }) => stored)) };
  },
};

export type Shop = typeof shop;

declare global {
  interface Window {
    shop?: Shop;
  }
}

const start = performance.now();
await openDocuments();
shop.openedInMs = performance.now() - start;
window.shop = shop;
