import { useState } from "react";
import { useBusinessDay } from "../../ui/kit/hooks/useBusinessDay.ts";
import { lazyLayer } from "../../ui/kit/layers/lazyPart.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { usePinGate } from "../../ui/staff/usePinGate.tsx";
import { useStaffSession } from "../../ui/staff/useStaffSession.ts";
import type { Layer } from "./layers.ts";
import { useAfterPaint } from "./useAfterPaint.ts";

// Nobody needs them for the first look, so they never delay it.
const loadLayers = () => import("./DashboardLayers.tsx");
const DashboardLayers = lazyLayer(loadLayers);

/** What a shop's and a restaurant's dashboard share: the day, who looks at it, and what can lie over the page. */
export function useDashboard({ businessId, shop, openView }: ViewProps, isRestaurant = false) {
  const { select, ...day } = useBusinessDay();
  const session = useStaffSession();
  const [layer, open] = useState<Layer>();
  const { request, gate } = usePinGate(businessId, () => openView("settings", { tab: "security-pin" }));
  const isPainted = useAfterPaint(loadLayers);
  const layers = (
    <>
      {layer && (
        <DashboardLayers
          isRestaurant={isRestaurant}
          businessId={businessId}
          shop={shop}
          day={day}
          session={session}
          layer={layer}
          openView={openView}
          onOpen={open}
          onGuarded={request}
          onClose={() => open(undefined)}
          onNewDay={() => select(day.today)}
        />
      )}
      {gate}
    </>
  );
  return { day, select, session, open, request, isPainted, layers };
}
