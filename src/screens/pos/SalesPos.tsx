/** A shop's billing screen: the fast touch POS on phones and wherever it is chosen, else the detailed GST register. */

import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import { lazyPart } from "../../ui/kit/layers/lazyPart.tsx";
import type { ViewProps } from "../../ui/page/view.ts";
import { FastTouchPos } from "./fast/FastTouchPos.tsx";

const RegisterView = lazyPart(() => import("./register/RegisterView.tsx"));

export default function SalesPos(props: ViewProps<"sales-pos">) {
  const isNarrow = useNarrow();
  if (props.openedWith.tab === "detailed" && !isNarrow) {
    return <RegisterView {...props} />;
  }
  return (
    <FastTouchPos
      key={props.businessId}
      businessId={props.businessId}
      businessName={props.shop.businessName || "My Business"}
      onSwitchToDetailedRegister={() => props.openView("sales-pos", { tab: "detailed" })}
      onNavigateToKhata={(customerId) => props.openView("customer-detailed-khata", { customerId })}
      onVoidBill={(search) => props.openView("sales-invoices", { search })}
      onBack={props.goBack}
    />
  );
}
