import { lazy, Suspense } from "react";
import { KitProvider } from "../../ui/KitProvider.tsx";

const plates: Record<string, React.LazyExoticComponent<() => React.ReactNode>> = {
  dashboard: lazy(async () => ({ default: (await import("./DashboardPlate.tsx")).DashboardPlate })),
  customers: lazy(async () => ({ default: (await import("./CustomersPlate.tsx")).CustomersPlate })),
  waiter: lazy(async () => ({ default: (await import("./WaiterPlate.tsx")).WaiterPlate })),
  "quick-bill": lazy(async () => ({ default: (await import("./QuickBillPlate.tsx")).QuickBillPlate })),
  "sign-in": lazy(async () => ({ default: (await import("./SignInPlate.tsx")).SignInPlate })),
  "guest-menu": lazy(async () => ({ default: (await import("./GuestMenuPlate.tsx")).GuestMenuPlate })),
  "pos-fast": lazy(async () => ({ default: (await import("./PosFastPlate.tsx")).PosFastPlate })),
  restaurant: lazy(async () => {
    const { RestaurantPlate } = await import("./RestaurantPlate.tsx");
    return { default: () => <RestaurantPlate /> };
  }),
  settle: lazy(async () => {
    const { RestaurantPlate } = await import("./RestaurantPlate.tsx");
    return { default: () => <RestaurantPlate isSettling /> };
  }),
};

export function KitPage() {
  const Plate = plates[location.hash.slice(1)];
  return (
    <KitProvider>
      {Plate ? (
        <Suspense>
          <Plate />
        </Suspense>
      ) : (
        Object.keys(plates).map((name) => (
          <a key={name} href={`#${name}`}>
            {name}
          </a>
        ))
      )}
    </KitProvider>
  );
}
