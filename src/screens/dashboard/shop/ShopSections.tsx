/** What stands below the day: stock, what is owed to vendors and staff, who is at work, and how the shop is doing. */
import type { BusinessDay } from "../../../ui/kit/hooks/businessDay.ts";
import { lazyPart } from "../../../ui/kit/layers/lazyPart.tsx";
import type { OpenView } from "../../../ui/page/view.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngine/session.ts";
import { BrandFooter } from "../BrandFooter.tsx";
import { Fold } from "../Fold.tsx";
import type { Layer } from "../layers.ts";
import { VendorsAndStaff } from "../staff/VendorsAndStaff.tsx";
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
  return (
    <>
      <Fold label="Stock" line="Kya hai, kya khatam ho raha hai">
        <StockPanel businessId={businessId} hideBuyingRate={session.hideOwnerProfit} onOpen={onOpen} />
      </Fold>
      <VendorsAndStaff businessId={businessId} day={day} session={session} openView={openView} />
      <Fold label="Bikri ka graph" line="Din, hafte aur mahine">
        <TrendSection businessId={businessId} today={day.today} hideProfit={session.hideOwnerProfit} />
      </Fold>
      <BrandFooter />
    </>
  );
}
