/** The restaurant cashier's home: what came in, which tables wait for their bill, udhaar and kharcha. */
import { Button } from "@mantine/core";
import { ReceiptIndianRupee } from "lucide-react";
import { useEffect, useMemo, useRef, useState } from "react";
import { formatInr, sumOf } from "../../../shared/money.ts";
import { InkStat, StatCard, StatStrip } from "../../../ui/kit/figures/StatCard.tsx";
import { StateBadge } from "../../../ui/kit/figures/StateBadge.tsx";
import { useBusinessDay } from "../../../ui/kit/hooks/useBusinessDay.ts";
import { useNarrow } from "../../../ui/kit/hooks/useNarrow.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { useStaffSession } from "../../../ui/staff/useStaffSession.ts";
import { useRestaurantPull } from "../../../ui/tables/useRestaurantPull.ts";
import { DUKAN_STORE_UPDATED_EVENT } from "../../../utils/dukanStoreEngine/index.ts";
import { RESTAURANT_OMNI_UPDATED_EVENT, RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import styles from "./CashierDashboard.module.css";
import { cashierDayFigures } from "./dayFigures.ts";
import { KharchaTab } from "./KharchaTab.tsx";
import { KhataTab } from "./KhataTab.tsx";
import { OverviewTab } from "./OverviewTab.tsx";

type Tab = "OVERVIEW" | "KHATA" | "KHARCHA";

export default function CashierDashboard(props: ViewProps) {
  return <Cashier {...props} opensOn="OVERVIEW" />;
}

/** The same screen for whoever comes to write down an expense. */
export function CashierKharcha(props: ViewProps) {
  return <Cashier {...props} opensOn="KHARCHA" />;
}

function Cashier({ businessId, shop, openView, opensOn }: ViewProps & { opensOn: Tab }) {
  const { staffName } = useStaffSession();
  const isNarrow = useNarrow();
  const { today } = useBusinessDay();
  const books = useStore(() => {
    const { bills, tables, kitchenExpenses } = RestaurantOmniEngine.getState(businessId);
    return { bills, tables, kitchenExpenses };
  }, RESTAURANT_OMNI_UPDATED_EVENT);
  const khatas = useStore(
    () => RestaurantOmniEngine.getKhataHolders(businessId),
    [RESTAURANT_OMNI_UPDATED_EVENT, DUKAN_STORE_UPDATED_EVENT],
  );
  useRestaurantPull(businessId);
  const [tab, setTab] = useState(opensOn);

  const shopName = shop.businessName || "Restaurant";
  const day = useMemo(() => cashierDayFigures(books, today), [books, today]);
  const running = books.tables.filter(({ status }) => status === "OCCUPIED" || status === "BILL_PRINTED");
  const tabs = useRef<HTMLDivElement>(null);
  // On a phone the tabs lie below the figures that lead to them.
  const goToTabs = () => {
    if (isNarrow) tabs.current?.scrollIntoView({ behavior: "smooth" });
  };
  const show = (next: Tab) => {
    setTab(next);
    goToTabs();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the screen opens
  useEffect(() => {
    if (opensOn !== "OVERVIEW") goToTabs();
  }, []);
  const openPos = (tableId?: string) => openView("sales-pos", { tableId });
  return (
    <div className={styles.page}>
      <PageTitle
        section={isNarrow}
        title={`Cashier Operations Dashboard · ${shopName}`}
        badge={<StateBadge tone="accent">Cashier Mode</StateBadge>}
        line={`Signed in as ${staffName} · Bills, Udhaar Recovery & Daily Kharcha auto-sync to Store Admin`}
      >
        <Button
          size="lg"
          fullWidth={isNarrow}
          leftSection={<ReceiptIndianRupee size={18} aria-hidden />}
          onClick={() => openPos()}
        >
          Open Touch POS & Billing
        </Button>
      </PageTitle>
      <StatStrip label="The day's figures">
        <InkStat
          label="Today's Collection"
          amount={day.collection}
          parts={[
            ["Cash:", formatInr(day.cash)],
            ["UPI:", formatInr(day.upi)],
            ...(day.card > 0 ? [["Card:", formatInr(day.card)] as const] : []),
          ]}
        />
        <StatCard
          label="Bills Created Today"
          value={day.billCount}
          lines={[line(`${running.length} active running table(s)`)]}
        />
        <StatCard
          label="Udhaar Pending (Total)"
          value={formatInr(sumOf(khatas, ({ totalUdhaar }) => totalUdhaar))}
          tone="due"
          lines={[line("Manage Khata & Recovery →")]}
          onClick={() => show("KHATA")}
        />
        <StatCard
          label="Today's Kharcha (Expenses)"
          value={formatInr(day.todayExpenses)}
          lines={[line("+ Record Daily Expense →")]}
          onClick={() => show("KHARCHA")}
        />
      </StatStrip>
      <div ref={tabs}>
        <Tabs<Tab>
          label="Cashier's work"
          items={[
            { value: "OVERVIEW", label: "Running Tables & Recent Bills" },
            { value: "KHATA", label: `Udhaar Khata (${khatas.length})` },
            { value: "KHARCHA", label: `Daily Kharcha (${books.kitchenExpenses.length})` },
          ]}
          value={tab}
          onChange={setTab}
        />
      </div>
      {tab === "OVERVIEW" && (
        <OverviewTab businessId={businessId} running={running} bills={books.bills} onOpenPos={openPos} />
      )}
      {tab === "KHATA" && <KhataTab businessId={businessId} shopName={shopName} accounts={khatas} />}
      {tab === "KHARCHA" && (
        <KharchaTab businessId={businessId} staffName={staffName} expenses={books.kitchenExpenses} />
      )}
    </div>
  );
}

/** Runs on below instead of being cut off. */
const line = (text: string) => <span className={styles.line}>{text}</span>;
