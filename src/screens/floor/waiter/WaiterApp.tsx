/** What a waiter carries to the table: floor, order and kitchen, three taps apart. */

import { ActionIcon, Button } from "@mantine/core";
import { BellRing, CalendarCheck, RefreshCw } from "lucide-react";
import { useRef, useState } from "react";
import { oncePerVersion } from "../../../shared/lists.ts";
import { formatInr } from "../../../shared/money.ts";
import { countOf } from "../../../shared/words.ts";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { BottomBar } from "../../../ui/kit/layers/BottomBar.tsx";
import { LeaveQuestion } from "../../../ui/kit/layers/LeaveQuestion.tsx";
import { PageBar, PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { useStaffSession } from "../../../ui/staff/useStaffSession.ts";
import { useRestaurantPull } from "../../../ui/tables/useRestaurantPull.ts";
import {
  getTicketChanges,
  isCancelled,
  RESTAURANT_OMNI_UPDATED_EVENT,
  RestaurantOmniEngine,
  type RestaurantOmniState,
  withoutSpareSlots,
} from "../../../utils/restaurantOmniEngine/index.ts";
import { KitchenTab } from "./KitchenTab.tsx";
import { MenuPanel } from "./MenuPanel.tsx";
import { platesOf, totalOf } from "./orderRules.ts";
import { TablesTab } from "./TablesTab.tsx";
import { TicketPanel } from "./TicketPanel.tsx";
import { useShopSync } from "./useShopSync.ts";
import { useWaiterOrder } from "./useWaiterOrder.ts";
import styles from "./WaiterApp.module.css";

/** Another shop's floor begins with an order of its own. */
export default function WaiterApp(props: ViewProps<"waiter-app">) {
  return <Waiter key={props.businessId} {...props} />;
}

/** Years of tickets are looked through once for each change, and not for each tap on a dish. */
const activeKots = oncePerVersion(({ businessId }: RestaurantOmniState) =>
  RestaurantOmniEngine.getActiveKots(businessId),
);

type Tab = "TABLES" | "ORDER" | "STATUS";

function Waiter({ businessId, shop, openView, goBack, openedWith: { tableId } }: ViewProps<"waiter-app">) {
  const session = useStaffSession();
  const isNarrow = useNarrow();
  const waiterName = session.staffName || "Waiter";
  const tables = useStore(() => RestaurantOmniEngine.getState(businessId).tables, RESTAURANT_OMNI_UPDATED_EVENT);
  const kots = useStore(() => activeKots(RestaurantOmniEngine.getState(businessId)), RESTAURANT_OMNI_UPDATED_EVENT);
  useRestaurantPull(businessId);
  const { isSyncing, pull, sync } = useShopSync(businessId);

  const order = useWaiterOrder(businessId, waiterName, tables, tableId);
  const { table, lines } = order;
  const [tab, setTab] = useState<Tab>(tableId || lines.length > 0 ? "ORDER" : "TABLES");
  /** The table that was tapped while another one's order was not sent yet. */
  const [asked, setAsked] = useState<string>();
  const plates = platesOf(lines);
  const changes = getTicketChanges(businessId);
  const readyCount = kots.filter((kot) => kot.status === "READY" && !isCancelled(kot, changes.get(kot.id))).length;

  const top = useRef<HTMLDivElement>(null);
  const ticket = useRef<HTMLElement>(null);
  const show = (next: Tab) => {
    setTab(next);
    // On a phone the ticket stands below the menu; the tab leads back up.
    if (isNarrow) top.current?.scrollIntoView?.({ block: "start" });
  };
  const choose = (tableId: string) => {
    order.choose(tableId);
    setAsked(undefined);
    show("ORDER");
  };
  const turnTo = (tableId: string) => (lines.length > 0 && tableId !== table?.id ? setAsked(tableId) : choose(tableId));

  const syncKey = (
    <ActionIcon
      variant="subtle"
      color="gray"
      size={44}
      title="Sync Live Tables & Menu from Shop"
      aria-label="Sync"
      onClick={() => void sync()}
    >
      <RefreshCw size={18} aria-hidden className={isSyncing ? styles.turning : undefined} />
    </ActionIcon>
  );
  /** Left of keys that stay where they are: it pushes away nothing that a finger is about to touch. */
  const bell = readyCount > 0 && (
    <button type="button" className={styles.ready} onClick={() => show("STATUS")}>
      <BellRing size={18} aria-hidden />
      {readyCount} Ready to Serve!
    </button>
  );
  const head = (
    <div className={styles.head}>
      <PageTitle
        section
        compact={isNarrow}
        title={isNarrow ? waiterName : `Waiter Table & Order App · ${shop.businessName || "Restaurant"}`}
        line={isNarrow ? "Waiter" : `Waiter: ${waiterName} (Auto-stamped on every KOT)`}
      >
        {isNarrow && bell}
        {isNarrow && syncKey}
      </PageTitle>
    </div>
  );

  return (
    <div ref={top} className={styles.screen} data-narrow={isNarrow || undefined}>
      {/* A phone has its ways back below, and the room is for dishes. */}
      {!isNarrow && (
        <PageBar name="Waiter Table & Order" onBack={goBack}>
          {bell}
          {syncKey}
          {session.mode === "STAFF" && (
            <Button
              variant="subtle"
              color="gray"
              leftSection={<CalendarCheck size={18} aria-hidden />}
              onClick={() => openView("staff-my-ledger")}
            >
              Haziri
            </Button>
          )}
        </PageBar>
      )}
      {!isNarrow && head}
      <div className={styles.tabs}>
        <Tabs<Tab>
          grow
          label="Waiter steps"
          items={[
            { value: "TABLES", label: "1. Tables" },
            { value: "ORDER", label: `2. Take Order (${lines.length})` },
            { value: "STATUS", label: `3. Kitchen (${kots.length})` },
          ]}
          value={tab}
          onChange={show}
        />
      </div>
      {isNarrow && tab !== "ORDER" && head}
      {tab === "TABLES" && (
        <TablesTab tables={withoutSpareSlots(tables, table?.id)} selectedId={table?.id} onChoose={turnTo} />
      )}
      {tab === "ORDER" && (
        <div className={styles.order}>
          <MenuPanel
            businessId={businessId}
            order={order}
            bell={isNarrow && bell}
            isSyncing={isSyncing}
            onRefresh={pull}
            onChangeTable={() => show("TABLES")}
          />
          <TicketPanel ref={ticket} order={order} />
        </div>
      )}
      {tab === "STATUS" && <KitchenTab businessId={businessId} kots={kots} />}
      {asked && table && (
        <LeaveQuestion
          title={`${table.label} ka order kitchen ko nahi gaya`}
          onLeave={() => choose(asked)}
          onStay={() => choose(table.id)}
        />
      )}
      {tab === "ORDER" && isNarrow && plates > 0 && (
        <BottomBar
          summary={`${table?.label} · Notes/Review ↓`}
          total={`${countOf(plates, "item")} · ${formatInr(totalOf(lines))}`}
          openLabel="Notes/Review"
          onOpen={() => ticket.current?.scrollIntoView({ behavior: "smooth", block: "start" })}
          action={<MainButton onClick={order.send}>Create & Send KOT</MainButton>}
        />
      )}
    </div>
  );
}
