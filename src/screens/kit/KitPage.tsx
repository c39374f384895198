import { lazy, Suspense } from "react";
import { KitProvider } from "../../ui/KitProvider.tsx";

const plates: Record<string, React.LazyExoticComponent<() => React.ReactNode>> = {
  dashboard: lazy(async () => ({ default: (await import("./DashboardPlate.tsx")).DashboardPlate })),
  "pos-fast": lazy(async () => ({ default: (await import("./PosFastPlate.tsx")).PosFastPlate })),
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
