/** What stands below the day: stock, what is owed to vendors and staff, who is at work, and how the shop is doing. */
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import { lazyPart } from "../../../ui/kit/layers/lazyPart.tsx";
import type { OpenView } from "../../../ui/page/view.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngine/session.ts";
import { BrandFooter } from "../BrandFooter.tsx";
import { Fold } from "../Fold.tsx";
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
  const isOwner = session.mode === "OWNER";
  const canSeeSuppliers = isOwner || session.allowedModules.includes("RAW_MATERIALS");
  return (
    <>
      <Fold label="Stock" line="Kya hai, kya khatam ho raha hai">
        <StockPanel businessId={businessId} hideBuyingRate={session.hideOwnerProfit} onOpen={onOpen} />
      </Fold>
      {(isOwner || canSeeSuppliers) && (
        <Fold label="Vendor aur staff" line="Kisko kitna dena hai, kaun kaam par hai">
          <SupplierStaffLedgerCards
            businessId={businessId}
            isOwner={isOwner}
            canSeeSuppliers={canSeeSuppliers}
            selectedDateKey={day.selected}
            onNavigate={openView}
          />
        </Fold>
      )}
      <Fold label="Bikri ka graph" line="Din, hafte aur mahine">
        <TrendSection businessId={businessId} today={day.today} hideProfit={session.hideOwnerProfit} />
      </Fold>
      <BrandFooter />
    </>
  );
}
