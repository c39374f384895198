import { Button } from "@mantine/core";
import { Printer } from "lucide-react";
import { getThermalPrinterPrefs, type ReceiptPayload } from "../../../engines/printing/index.ts";
import { MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { ReceiptPreview } from "../../../ui/printing/ReceiptPreview.tsx";
import { usePrint } from "../../../ui/printing/usePrint.ts";

interface InvoiceDialogProps {
  businessId: string;
  receipt: ReceiptPayload;
  onClose(): void;
  onPrinted(): void;
}

export function InvoiceDialog({ businessId, receipt, onClose, onPrinted }: InvoiceDialogProps) {
  const { paperWidth } = getThermalPrinterPrefs(businessId);
  const { print, busy } = usePrint();
  const toast = useToast();
  const printSlip = async () => {
    const result = await print(receipt);
    if (!result) return;
    if (!result.ok) return toast.error(result.message);
    onPrinted();
  };
  return (
    <Dialog
      title={receipt.billNumber}
      width={460}
      onClose={onClose}
      footer={
        <>
          <Button size="lg" variant="default" onClick={onClose}>
            Close
          </Button>
          <MainButton icon={<Printer size={20} aria-hidden />} busy={busy} onClick={() => void printSlip()}>
            Print Slip ({paperWidth})
          </MainButton>
        </>
      }
    >
      <div style={{ display: "grid", justifyContent: "center" }}>
        <ReceiptPreview payload={receipt} paperWidth={paperWidth} />
      </div>
    </Dialog>
  );
}
