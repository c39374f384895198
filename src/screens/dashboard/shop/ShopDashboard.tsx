/** The counter's home screen: what came in today, what went out, and who owes what. */

import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { lazyPart } from "../../../ui/kit/layers/lazyPart.tsx";
import { useBooksOpen } from "../../../ui/page/useBooksOpen.ts";
import type { ViewProps } from "../../../ui/page/view.ts";
import { DUKAN_STORE_UPDATED_EVENT, DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { forgetsAfterAWeek } from "../../../utils/platform.ts";
import { ActionBar } from "../ActionBar.tsx";
import styles from "../Dashboard.module.css";
import { DayHead } from "../DayHead.tsx";
import { startedAnewAt } from "../dayStart.ts";
import { openQuickBill } from "../layers.ts";
import { useDashboard } from "../useDashboard.tsx";
import { BillsPanel } from "./BillsPanel.tsx";
import { ComingDay } from "./ComingDay.tsx";
import { DayFigures } from "./DayFigures.tsx";
import { ExpensesPanel } from "./ExpensesPanel.tsx";
import { FirstDay } from "./FirstDay.tsx";

// Nobody needs them for the first look, so they never delay it.
const JoinedNotice = lazyPart(() => import("../JoinedNotice.tsx"));
const SafariNotice = lazyPart(() => import("./SafariNotice.tsx"));
const ShopSections = lazyPart(() => import("./ShopSections.tsx"));

export default function ShopDashboard(props: ViewProps) {
  const { businessId, openView } = props;
  const { day, select, session, open, request, isPainted, layers } = useDashboard(props);
  const areBooksOpen = useBooksOpen();
  const startedAt = useStore(
    () => startedAnewAt(DukanStoreEngine.getState(businessId), day),
    DUKAN_STORE_UPDATED_EVENT,
  );
  return (
    <div className={styles.page}>
      <DayHead day={day} startedAt={startedAt} onSelect={select} onStartNewDay={() => open({ is: "new-day" })} />
      <ActionBar
        session={session}
        bill={{ onClick: openQuickBill, shortcut: "F2" }}
        onExpense={() => open({ is: "expense" })}
        onUdhaar={() => open({ is: "udhaar" })}
        onOpen={open}
      />
      {areBooksOpen ? (
        <>
          {isPainted && session.mode === "OWNER" && <JoinedNotice businessId={businessId} />}
          <FirstDay businessId={businessId} isOwner={session.mode === "OWNER"} openView={openView} onOpen={open}>
            {isPainted && session.mode === "OWNER" && forgetsAfterAWeek() && <SafariNotice openView={openView} />}
            <DayFigures businessId={businessId} day={day} session={session} onOpen={open} />
          </FirstDay>
          <div className={styles.beside}>
            <BillsPanel
              businessId={businessId}
              day={day}
              startedAt={startedAt}
              session={session}
              openView={openView}
              onGuarded={request}
            />
            <ExpensesPanel
              businessId={businessId}
              day={day}
              onShowAll={(period, customDay) => open({ is: "expenses", period, customDay })}
            />
          </div>
          {isPainted && (
            <ShopSections businessId={businessId} day={day} session={session} openView={openView} onOpen={open} />
          )}
          {layers}
        </>
      ) : (
        <ComingDay />
      )}
    </div>
  );
}
