/** Every dialog of the dashboard; fetched when the first one opens. */
import { formatInr } from "../../shared/money.ts";
import { OnlineOrderEntryModal } from "../../ui/bills/OnlineOrderEntryModal.tsx";
import { UdhaarCollectionDialog } from "../../ui/khata/UdhaarCollectionDialog.tsx";
import type { BusinessDay } from "../../ui/kit/hooks/businessDay.ts";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import type { OpenView } from "../../ui/page/view.ts";
import { QuickExpenseDialog } from "../../ui/shop/QuickExpenseDialog.tsx";
import { QuickPurchaseDialog } from "../../ui/shop/QuickPurchaseDialog.tsx";
import type { GuardedAction } from "../../ui/staff/usePinGate.tsx";
import type { ActiveStaffSession } from "../../utils/counterStaffEngine/session.ts";
import { whenSaved } from "../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import type { BusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { GallaDialog } from "./GallaDialog.tsx";
import { GallaHistoryDialog } from "./GallaHistoryDialog.tsx";
import type { Layer } from "./layers.ts";
import { BookingDialog } from "./restaurant/BookingDialog.tsx";
import { OnlineOrdersLedgerDialog } from "./restaurant/OnlineOrdersLedgerDialog.tsx";
import { StartNewDayDialog } from "./StartNewDayDialog.tsx";
import { StockBreakdownDialog } from "./StockBreakdownDialog.tsx";
import { ExpensesDialog } from "./shop/ExpensesDialog.tsx";

interface DashboardLayersProps {
  /**
   * Chooses the engine whose day is started anew and goes on to the dialogs that differ by trade;
   * left out, it counts as false.
   */
  isRestaurant?: boolean;
  businessId: string;
  shop: BusinessProfile;
  day: BusinessDay;
  session: ActiveStaffSession;
  layer: Layer;
  openView: OpenView;
  onOpen(layer: Layer): void;
  /** What needs the admin PIN first. */
  onGuarded(action: GuardedAction): void;
  onClose(): void;
  /** Today's figures have begun anew. */
  onNewDay(): void;
}

/**
 * Turns the current layer into one dialog. Going from one dialog to another means calling onOpen
 * with a new layer, so the parent holds which one is open and two cases are not rendered together.
 */
export default function DashboardLayers(props: DashboardLayersProps) {
  const { isRestaurant = false, businessId, shop, day, session, layer, openView, onOpen, onClose } = props;
  const toast = useToast(4000);
  const common = { businessId, onClose };

  const startNewDay = async () => {
    // The staff name comes first, then the owner's, then "Owner"; since || is used, an empty name
    // is passed over too.
    const actor = session.staffName || shop.ownerName || "Owner";
    if (isRestaurant) RestaurantOmniEngine.startNewDashboardDay(businessId, actor);
    else DukanStoreEngine.startNewDashboardDay(businessId, actor);
    // Waiting has to follow the engine call, so that it covers that write. The new figures are
    // announced and the layer is closed whatever the result; it only decides between the success
    // toast and the warning, because the day has already begun by then.
    const { saved } = await whenSaved();
    props.onNewDay();
    onClose();
    if (saved) {
      toast.success("Started New Day cleanly! Daily counters reset to ₹0 while Galla Cash & History stayed intact.");
    } else toast.warning("Naya din shuru hua, par abhi is device par save nahi hua.");
  };

  /** A cashier does not set the owner's sales back to nothing by himself. */
  const startWithPin = () => {
    // The dialog goes away before the PIN is asked for, and startNewDay is handed over as the
    // guarded action, so the confirm button alone does not reset anything.
    onClose();
    props.onGuarded({
      title: "Start New Day",
      description: "Aaj ki ab tak ki sale Yesterday mein dikhegi. Galla Cash waisa hi rahega.",
      confirmLabel: "Verify PIN & Start",
      // The promise is not handed back, so the PIN gate does not wait for the save; the toast
      // tells the outcome later.
      action: () => void startNewDay(),
    });
  };

  // Testing layer.is narrows the type, which is why layer.mode can be read under "stock" and the
  // layer itself passed as the start of "expenses".
  switch (layer.is) {
    case "new-day":
      return <StartNewDayDialog onConfirm={startWithPin} onClose={onClose} />;
    case "galla":
      return (
        <GallaDialog
          {...common}
          isRestaurant={isRestaurant}
          canClear={session.mode === "OWNER"}
          onHistory={() => onOpen({ is: "galla-history" })}
          onGuarded={(action) => {
            // Same order as in startWithPin: close this dialog first, then pass the action on to
            // the PIN step.
            onClose();
            props.onGuarded(action);
          }}
        />
      );
    case "galla-history":
      return <GallaHistoryDialog {...common} isRestaurant={isRestaurant} openView={openView} />;
    case "expense":
      return <QuickExpenseDialog {...common} />;
    case "expenses":
      return <ExpensesDialog {...common} start={layer} openView={openView} />;
    case "udhaar":
      return <UdhaarCollectionDialog {...common} />;
    case "stock":
      return (
        <StockBreakdownDialog {...common} isRestaurant={isRestaurant} startMode={layer.mode} openView={openView} />
      );
    case "booking":
      return <BookingDialog {...common} />;
    case "online-orders":
      // Logging an order replaces the ledger with the entry form. That form gets the plain
      // onClose, so no way back to the ledger is built in here.
      return <OnlineOrdersLedgerDialog {...common} day={day} onLogOrder={() => onOpen({ is: "online-entry" })} />;
    case "online-entry":
      // Being rendered is what opens this modal, so isOpen is constant. Its onSaved only shows a
      // toast and does not close the layer.
      return (
        <OnlineOrderEntryModal
          {...common}
          isOpen
          businessName={shop.businessName}
          onSaved={({ tableLabel, billNumber, grossTotal }) =>
            toast.success(`Saved ${tableLabel} (${billNumber}) · ${formatInr(grossTotal)} into Today's Sales!`)
          }
        />
      );
    case "purchase":
      return <QuickPurchaseDialog {...common} />;
  }
}
