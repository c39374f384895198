/** The register at its place in the shop: its bills go into the counter's books. */
import { Button } from "@mantine/core";
import { Zap } from "lucide-react";
import { useCallback } from "react";
import { PageBar } from "../../../ui/kit/layers/PageHeader.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { whenSaved } from "../../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { DetailedGstRegisterPos } from "./DetailedGstRegisterPos.tsx";
import { bookedBill, type GstRegisterInvoice } from "./registerBill.ts";

export default function RegisterView({ businessId, openView, goBack }: ViewProps) {
  const book = useCallback(
    async (invoice: GstRegisterInvoice) => {
      DukanStoreEngine.addQuickBill(bookedBill(invoice), businessId);
      return (await whenSaved()).saved;
    },
    [businessId],
  );
  return (
    <DetailedGstRegisterPos
      businessId={businessId}
      bar={
        <PageBar name="Detailed GST Register Mode" onBack={goBack}>
          <Button
            variant="subtle"
            color="gray"
            leftSection={<Zap size={18} aria-hidden />}
            onClick={() => openView("sales-pos", { tab: "fast-touch" })}
          >
            Switch to 3-Tap Fast Touch POS
          </Button>
        </PageBar>
      }
      onInvoiceCreated={book}
      onInvoiceClosed={() => openView("dashboard")}
      onNavigateToKhata={(customerId) => openView("customer-detailed-khata", { customerId })}
    />
  );
}
