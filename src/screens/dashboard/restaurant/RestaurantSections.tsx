/** What stands below the restaurant's day: the kitchen's stock, vendors and staff, and who is at work. */
import {
  KITCHEN_INVENTORY_UPDATED_EVENT,
  KitchenInventoryEngine,
} from "../../../engines/rawMaterials/kitchenInventoryEngine.ts";
import { StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import type { OpenView } from "../../../ui/page/view.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngine/session.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { BrandFooter } from "../BrandFooter.tsx";
import type { Layer } from "../layers.ts";
import { VendorsAndStaff } from "../staff/VendorsAndStaff.tsx";
import { kitchenStockRows } from "../stockBreakdown.ts";

interface RestaurantSectionsProps {
  businessId: string;
  day: BusinessDay;
  session: ActiveStaffSession;
  openView: OpenView;
  onOpen(layer: Layer): void;
}

export default function RestaurantSections({ businessId, day, session, openView, onOpen }: RestaurantSectionsProps) {
  return (
    <>
      <KitchenStock businessId={businessId} onOpen={onOpen} />
      <VendorsAndStaff businessId={businessId} day={day} session={session} openView={openView} />
      <BrandFooter />
    </>
  );
}

function KitchenStock({ businessId, onOpen }: { businessId: string; onOpen(layer: Layer): void }) {
  const counts = useStore(() => {
    const { materials } = KitchenInventoryEngine.getState(businessId);
    const rows = kitchenStockRows(materials, RestaurantOmniEngine.getState(businessId).menu);
    const countOf = (state: string) => rows.filter(({ status }) => status === state).length;
    return { inStock: countOf("IN_STOCK"), low: countOf("LOW_STOCK"), out: countOf("OUT_OF_STOCK") };
  }, [RESTAURANT_OMNI_UPDATED_EVENT, KITCHEN_INVENTORY_UPDATED_EVENT]);
  const open = (mode: "AVAILABLE" | "LOW") => () => onOpen({ is: "stock", mode });
  return (
    <StatStrip small="row" label="Kitchen stock">
      <StatCard label="Kitchen stock" value={counts.inStock} onClick={open("AVAILABLE")} />
      <StatCard label="Low" value={counts.low} tone={counts.low ? "warn" : "plain"} onClick={open("LOW")} />
      <StatCard label="Out of stock" value={counts.out} tone={counts.out ? "due" : "plain"} onClick={open("LOW")} />
    </StatStrip>
  );
}
