import { useEffect } from "react";
import { useLanguage } from "../../ui/kit/hooks/useLanguage.ts";

/** For who reads Hindi: the names in the books stay as the shop wrote them, also where a longer text speaks of them. */
export function useOwnNames(businessId: string, isRestaurant: boolean, areBooksOpen: boolean): void {
  const { language } = useLanguage();
  useEffect(() => {
    if (language !== "hi" || !areBooksOpen) return;
    let isOver = false;
    void Promise.all([
      import("../../ui/page/hindi/inHindi.ts"),
      isRestaurant ? namesOfRestaurant(businessId) : namesOfCounter(businessId),
    ]).then(
      ([{ keepNames }, names]) => isOver || keepNames(names),
      () => undefined,
    );
    return () => {
      isOver = true;
    };
  }, [businessId, isRestaurant, areBooksOpen, language]);
}

const namesOf = (things: readonly { name: string; category?: string }[], people: readonly { name: string }[]) => [
  ...things.flatMap(({ name, category = "" }) => [name, category]),
  ...people.map(({ name }) => name),
];

async function namesOfRestaurant(businessId: string): Promise<string[]> {
  const { RestaurantOmniEngine } = await import("../../utils/restaurantOmniEngine/index.ts");
  return namesOf(RestaurantOmniEngine.getMenu(businessId), RestaurantOmniEngine.getKhataHolders(businessId));
}

async function namesOfCounter(businessId: string): Promise<string[]> {
  const { DukanStoreEngine } = await import("../../utils/dukanStoreEngine/index.ts");
  const { stockOverrides } = DukanStoreEngine.getState(businessId);
  return namesOf(Object.values(stockOverrides), DukanStoreEngine.getKhataHolders(businessId));
}
