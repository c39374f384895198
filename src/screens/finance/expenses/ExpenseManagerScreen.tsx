/** What the shop itself costs: vouchers from draft to posting, what was paid at the counter, and where it all goes. */
import { CalendarSync, Tags } from "lucide-react";
import { useState } from "react";
import { PageTools } from "../../../ui/kit/layers/PageTools.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { ReportTool } from "../../../ui/reports/ReportFrame.tsx";
import { ExpenseAnalyticsDashboard } from "./ExpenseAnalyticsDashboard.tsx";
import { KharchaList } from "./KharchaList.tsx";
import { useVouchers } from "./useVouchers.ts";
import { VoucherLayers } from "./VoucherLayers.tsx";

type Tab = "kharcha" | "analytics";

export default function ExpenseManagerScreen({ businessId, actor, openView }: ViewProps<"finance-expenses">) {
  const [tab, showTab] = useState<Tab>("kharcha");
  const vouchers = useVouchers({ businessId, actor });
  return (
    <>
      <PageTools>
        <Tabs<Tab>
          label="Expenses"
          value={tab}
          onChange={showTab}
          items={[
            { value: "kharcha", label: "Kharcha" },
            { value: "analytics", label: "Analytics" },
          ]}
        />
        <ReportTool icon={Tags} label="Categories" onClick={() => vouchers.openLayer("categories")} />
        <ReportTool icon={CalendarSync} label="Recurring" onClick={() => vouchers.openLayer("recurring")} />
      </PageTools>
      {tab === "analytics" ? (
        <ExpenseAnalyticsDashboard businessId={businessId} onViewExpenseDetail={vouchers.open} />
      ) : (
        <KharchaList vouchers={vouchers} />
      )}
      <VoucherLayers vouchers={vouchers} onOpenDrawer={() => openView("dashboard")} />
    </>
  );
}
