/** The shop's people: the counter's credit book, and the directory of everybody with terms of their own. */
import { useState } from "react";
import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { PageTools } from "../../ui/kit/layers/PageTools.tsx";
import { Tabs } from "../../ui/kit/lists/Tabs.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { CustomerManagementScreen } from "./customers/CustomerManagementScreen.tsx";
import { UdhaarKhataHub } from "./hub/UdhaarKhataHub.tsx";

type Tab = "UDHAAR_HUB" | "DIRECTORY";

export default function CustomersView({ businessId, shop, actor, openView }: ViewProps<"customers">) {
  const [tab, setTab] = useState<Tab>("UDHAAR_HUB");
  const isNarrow = useNarrow();
  const tabs = (
    <Tabs<Tab>
      label="Customers"
      items={[
        { value: "UDHAAR_HUB", label: "📒 Udhaari Hub (Diye vs Pataye)" },
        { value: "DIRECTORY", label: "👥 All Customer Directory" },
      ]}
      value={tab}
      onChange={setTab}
    />
  );
  return (
    <>
      {isNarrow ? tabs : <PageTools>{tabs}</PageTools>}
      {tab === "UDHAAR_HUB" ? (
        <UdhaarKhataHub businessId={businessId} />
      ) : (
        <CustomerManagementScreen
          businessId={businessId}
          businessName={shop.businessName}
          user={actor}
          // A suite is read on a wide screen.
          onOpenTestRunner={isNarrow ? undefined : () => openView("phase6a-tester")}
        />
      )}
    </>
  );
}

/** The credit book by itself, on the account that a bill or the search has named. */
export const DetailedKhata = ({ businessId, openedWith }: ViewProps<"customer-detailed-khata">) => (
  <UdhaarKhataHub key={openedWith.customerId} businessId={businessId} customerId={openedWith.customerId} />
);
