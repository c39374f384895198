/** The register at its place in the shop: its bills go into the counter's books. */
import { Button } from "@mantine/core";
import { Zap } from "lucide-react";
import { useCallback } from "react";
import { planFromBill } from "../../../engines/emi/index.ts";
import { PageBar } from "../../../ui/kit/layers/PageHeader.tsx";
import type { ViewProps } from "../../../ui/page/view.ts";
import { allOrNothing } from "../../../utils/books/allOrNothing.ts";
import { whenSaved } from "../../../utils/documents/index.ts";
import { DukanStoreEngine } from "../../../utils/dukanStoreEngine/index.ts";
import { DetailedGstRegisterPos } from "./DetailedGstRegisterPos.tsx";
import { bookedBill, type GstRegisterInvoice, isPlanned } from "./registerBill.ts";

const planTermsOf = ({ months, items }: GstRegisterInvoice) => ({
  tenureMonths: months,
  imeiNumber: items.find(({ industryData }) => industryData.imei1)?.industryData.imei1,
});

export default function RegisterView({ businessId, openView, goBack }: ViewProps) {
  const book = useCallback(
    (invoice: GstRegisterInvoice) => {
      allOrNothing(() => {
        const bill = DukanStoreEngine.addQuickBill(bookedBill(invoice), businessId);
        if (isPlanned(invoice)) planFromBill(businessId, bill, planTermsOf(invoice));
      });
      return whenSaved().then(({ saved }) => saved);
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
