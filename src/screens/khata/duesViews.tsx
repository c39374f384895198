/** The views of dues, as the shell opens them. */
import type { ViewProps } from "../../ui/page/view.ts";
import { ReceivablesAnalyticsScreen } from "./analytics/ReceivablesAnalyticsScreen.tsx";
import { CustomerReceivablesScreen } from "./receivables/CustomerReceivablesScreen.tsx";

export const Receivables = ({ businessId, shop, actor }: ViewProps<"receivables">) => (
  <CustomerReceivablesScreen businessId={businessId} businessName={shop.businessName} user={actor} />
);

export const ReceivablesAnalytics = ({ businessId, shop, actor }: ViewProps<"receivables-analytics">) => (
  <ReceivablesAnalyticsScreen businessId={businessId} businessName={shop.businessName} actorUser={actor} />
);
