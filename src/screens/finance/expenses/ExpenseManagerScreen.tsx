/** What the shop itself costs: vouchers from draft to posting, the quick expense from the drawer, and where it all goes. */
import { useState } from "react";
import { PageTools } from "../../../ui/kit/layers/PageTools.tsx";
import { Tabs } from "../../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { ExpenseAnalyticsDashboard } from "./ExpenseAnalyticsDashboard.tsx";
import { useVouchers } from "./useVouchers.ts";
import { VoucherLayers } from "./VoucherLayers.tsx";
import { VoucherList } from "./VoucherList.tsx";

type Tab = "vouchers" | "analytics";

export default function ExpenseManagerScreen({ businessId, actor }: ViewProps<"finance-expenses">) {
  const [tab, showTab] = useState<Tab>("vouchers");
  const vouchers = useVouchers({ businessId, actor });
  return (
    <>
      <PageTools>
        <Tabs<Tab>
          label="Expenses"
          value={tab}
          onChange={showTab}
          items={[
            { value: "vouchers", label: "Vouchers" },
            { value: "analytics", label: "Analytics" },
          ]}
        />
      </PageTools>
      {tab === "analytics" ? (
        <ExpenseAnalyticsDashboard businessId={businessId} onViewExpenseDetail={vouchers.open} />
      ) : (
        <VoucherList vouchers={vouchers} />
      )}
      <VoucherLayers vouchers={vouchers} />
    </>
  );
}
