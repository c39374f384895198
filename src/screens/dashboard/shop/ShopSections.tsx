/** What stands below the day: stock, what is owed to vendors and staff, who is at work, and how the shop is doing. */

import type { BusinessDay } from "../../../ui/kit/businessDay.ts";
import { lazyPart } from "../../../ui/kit/lazyPart.tsx";
import type { OpenView } from "../../../ui/page/view.ts";
import { useRestaurantPull } from "../../../ui/tables/useRestaurantPull.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngineSession.ts";
import { BrandFooter } from "../BrandFooter.tsx";
import type { Layer } from "../layers.ts";
import { SupplierStaffLedgerCards } from "../staff/SupplierStaffLedgerCards.tsx";
import { StockPanel } from "./StockPanel.tsx";

const TrendSection = lazyPart(() => import("./TrendSection.tsx"));

interface ShopSectionsProps {
  businessId: string;
  day: BusinessDay;
  session: ActiveStaffSession;
  openView: OpenView;
  onOpen(layer: Layer): void;
}

export default function ShopSections({ businessId, day, session, openView, onOpen }: ShopSectionsProps) {
  useRestaurantPull(businessId);
  const isOwner = session.mode === "OWNER";
  return (
    <>
      <StockPanel businessId={businessId} hideBuyingRate={session.hideOwnerProfit} onOpen={onOpen} />
      <SupplierStaffLedgerCards
        businessId={businessId}
        isOwner={isOwner}
        canSeeSuppliers={isOwner || session.allowedModules.includes("RAW_MATERIALS")}
        selectedDateKey={day.selected}
        onNavigate={openView}
      />
      <TrendSection businessId={businessId} today={day.today} hideProfit={session.hideOwnerProfit} />
      <BrandFooter />
    </>
  );
}
