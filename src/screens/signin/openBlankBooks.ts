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
  if (counter.openingCash === 0 && isUntouched(counter)) DukanStoreEngine.ensureCleanBlankTenant(shopId);
  // Every restaurant starts with tables.
  const { tables: _, restaurantMeta: __, ...restaurant } = RestaurantOmniEngine.getState(shopId);
  if (isUntouched(restaurant)) RestaurantOmniEngine.ensureCleanBlankTenant(shopId);
}

const isUntouched = (books: object): boolean =>
  Object.values(books).every((part) => typeof part !== "object" || Object.keys(part ?? {}).length === 0);
