/**
 * A new shop starts with blank books on this device. Books that hold anything stay as they are:
 * the shop may have worked here before its set-up was finished.
 */
export async function openBlankBooks(shopId: string): Promise<void> {
  const [{ DukanStoreEngine }, { RestaurantOmniEngine }] = await Promise.all([
    import("../../utils/dukanStoreEngine/index.ts"),
    import("../../utils/restaurantOmniEngine/index.ts"),
  ]);
  const counter = DukanStoreEngine.getState(shopId);
  if (isUntouched(counter.bills, counter.expenses, counter.customers, counter.moneyInEntries)) {
    DukanStoreEngine.ensureCleanBlankTenant(shopId);
  }
  const restaurant = RestaurantOmniEngine.getState(shopId);
  if (isUntouched(restaurant.bills, restaurant.kots, restaurant.menu)) {
    RestaurantOmniEngine.ensureCleanBlankTenant(shopId);
  }
}

const isUntouched = (...lists: readonly (readonly unknown[])[]): boolean => lists.every((list) => list.length === 0);
