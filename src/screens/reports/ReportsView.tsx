import type { ViewProps } from "../../ui/page/view.ts";
import { CoreReportsScreen } from "./CoreReportsScreen.tsx";

export default function ReportsView({ businessId, shop, actor, openView }: ViewProps<"reports">) {
  return (
    <CoreReportsScreen
      businessId={businessId}
      businessName={shop.businessName}
      userRole={actor.role}
      onOpenTestRunner={() => openView("phase13a-tester")}
    />
  );
}
