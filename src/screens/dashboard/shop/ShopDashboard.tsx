/** The counter's home screen: what came in today, what went out, and who owes what. */
import { lazy, Suspense } from "react";
import { usePinGate } from "../../../ui/usePinGate.tsx";
import { useStaffSession } from "../../../ui/useStaffSession.ts";
import type { ViewProps } from "../../../ui/view.ts";
import { ActionBar } from "../ActionBar.tsx";
import styles from "../Dashboard.module.css";
import { DayHead } from "../DayHead.tsx";
import { openQuickBill, useLayers } from "../layers.ts";
import { useAfterPaint } from "../useAfterPaint.ts";
import { useBusinessDay } from "../useBusinessDay.ts";
import { BillsPanel } from "./BillsPanel.tsx";
import { DayFigures } from "./DayFigures.tsx";
import { ExpensesPanel } from "./ExpensesPanel.tsx";

// Nobody needs them for the first look, so they never delay it.
const ShopSections = lazy(() => import("./ShopSections.tsx"));
const loadLayers = () => import("../DashboardLayers.tsx");
const DashboardLayers = lazy(loadLayers);

export default function ShopDashboard({ businessId, shop, openView }: ViewProps) {
  const { select, ...day } = useBusinessDay();
  const session = useStaffSession();
  const { layer, open, close } = useLayers();
  const { request, gate } = usePinGate(businessId, () => openView("settings:security-pin"));
  const isPainted = useAfterPaint(loadLayers);
  return (
    <div className={styles.page}>
      <DayHead day={day} onSelect={select} onStartNewDay={() => open({ is: "new-day" })} />
      <ActionBar
        session={session}
        bill={{ onClick: openQuickBill, shortcut: "F2" }}
        onExpense={() => open({ is: "expense" })}
        onUdhaar={() => open({ is: "udhaar" })}
        onOpen={open}
      />
      <DayFigures businessId={businessId} day={day} session={session} onOpen={open} />
      <div className={styles.beside}>
        <BillsPanel businessId={businessId} day={day} session={session} openView={openView} onGuarded={request} />
        <ExpensesPanel
          businessId={businessId}
          day={day}
          onShowAll={(period, customDay) => open({ is: "expenses", period, customDay })}
        />
      </div>
      {isPainted && (
        <Suspense>
          <ShopSections businessId={businessId} day={day} session={session} openView={openView} onOpen={open} />
        </Suspense>
      )}
      {layer && (
        <Suspense>
          <DashboardLayers
            businessId={businessId}
            shop={shop}
            day={day}
            session={session}
            layer={layer}
            openView={openView}
            onOpen={open}
            onGuarded={request}
            onClose={close}
            onNewDay={() => select(day.today)}
          />
        </Suspense>
      )}
      {gate}
    </div>
  );
}
