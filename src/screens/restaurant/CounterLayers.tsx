/** Whatever lies over the billing counter; fetched with the first one that is opened. */
import { formatInr } from "../../shared/money.ts";
import { OnlineOrderEntryModal } from "../../ui/bills/OnlineOrderEntryModal.tsx";
import { useSavedToast } from "../../ui/page/useSavedToast.ts";
import type { ViewProps } from "../../ui/page/view.ts";
import { TableQrCardsModal } from "../../ui/tables/TableQrCardsModal.tsx";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { BillsPanel } from "./bills/BillsPanel.tsx";
import { AddCategoryDialog } from "./menu/AddCategoryDialog.tsx";
import { AddDishDialog } from "./menu/AddDishDialog.tsx";
import { LowerLineDialog } from "./order/LowerLineDialog.tsx";
import { SettleDialog } from "./order/SettleDialog.tsx";
import { SplitDialog } from "./order/SplitDialog.tsx";
import type { TableDesk } from "./order/useTableDesk.ts";
import type { Layer } from "./RestaurantTouchPos.tsx";
import { AddTableDialog, GuestDialog, KitchenNoteDialog, ReserveDialog } from "./TableDialogs.tsx";
import type { TableOrder } from "./useTableOrder.ts";

interface CounterLayersProps {
  layer: Layer | "lower";
  view: ViewProps;
  businessName: string;
  order: TableOrder;
  desk: TableDesk;
  category: string;
  onCategory(category: string): void;
  qrTableId: string | undefined;
  onOpenTable(tableId: string): void;
  onClose(): void;
}

export default function CounterLayers(props: CounterLayersProps) {
  const { layer, view, businessName, order, desk, category, onCategory, onClose } = props;
  const sayWhenSaved = useSavedToast(3500, "pos");
  const { businessId } = view;
  const { slot } = order;
  const common = { businessId, order, desk, onClose };
  switch (layer) {
    case "settle":
      return <SettleDialog {...common} />;
    case "split":
      return <SplitDialog {...common} />;
    case "bills":
      return <BillsPanel {...common} />;
    case "lower":
      return order.lowered && <LowerLineDialog order={order} lowered={order.lowered} />;
    case "guest":
      return slot && <GuestDialog businessId={businessId} slot={slot} onClose={onClose} />;
    case "note":
      return slot && <KitchenNoteDialog businessId={businessId} slot={slot} onClose={onClose} />;
    case "reserve":
      return <ReserveDialog businessId={businessId} slot={slot} onClose={onClose} />;
    case "addTable":
      return <AddTableDialog businessId={businessId} onAdded={props.onOpenTable} onClose={onClose} />;
    case "addCategory":
      return <AddCategoryDialog businessId={businessId} onAdded={onCategory} onClose={onClose} />;
    case "addDish": {
      const categories = RestaurantOmniEngine.getCategories(businessId);
      return (
        <AddDishDialog
          businessId={businessId}
          categories={categories}
          category={category === "All" ? (categories[0] ?? "Main Course") : category}
          tableLabel={slot?.label}
          onAdd={order.add}
          onClose={onClose}
        />
      );
    }
    case "qrCards":
      return (
        <TableQrCardsModal
          isOpen
          onClose={onClose}
          businessId={businessId}
          businessName={businessName}
          businessLogoUrl={view.shop.logoUrl}
          tenantSlug={view.tenantSlug}
          tables={order.slots}
          initialTableId={props.qrTableId || undefined}
        />
      );
    case "onlineOrder":
      return (
        <OnlineOrderEntryModal
          isOpen
          onClose={onClose}
          businessId={businessId}
          businessName={businessName}
          onSaved={(bill) => {
            void sayWhenSaved(`Logged ${bill.tableLabel} (${bill.billNumber}) · ${formatInr(bill.grossTotal)}!`);
          }}
        />
      );
    default:
      return null;
  }
}
