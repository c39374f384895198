import { useNarrow } from "../../ui/kit/hooks/useNarrow.ts";
import type { ViewProps } from "../../ui/page/view.ts";
import { SupplierManagementScreen } from "./suppliers/SupplierManagementScreen.tsx";

export default function SuppliersView({ businessId, actor, openView, openedWith }: ViewProps<"suppliers">) {
  // A suite is read on a wide screen.
  const openSuite = useNarrow() ? undefined : () => openView("phase6b-tester");
  return (
    <SupplierManagementScreen
      businessId={businessId}
      user={actor}
      supplierId={openedWith.supplierId}
      onOpenTestRunner={openSuite}
    />
  );
}
