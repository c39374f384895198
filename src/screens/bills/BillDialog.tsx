import { Button } from "@mantine/core";
import { Printer } from "lucide-react";
import { getThermalPrinterPrefs, type ReceiptPayload } from "../../engines/printing/index.ts";
import formStyles from "../../ui/kit/fields/Form.module.css";
import { MainButton } from "../../ui/kit/fields/MainButton.tsx";
import { useToast } from "../../ui/kit/hooks/useToast.ts";
import { Dialog } from "../../ui/kit/layers/Dialog.tsx";
import { ReceiptPreview } from "../../ui/printing/ReceiptPreview.tsx";
import { usePrint } from "../../ui/printing/usePrint.ts";
import styles from "./BillsRegister.module.css";
import type { BillTool } from "./billTools.ts";
import { actorOf, isVoid, type ListedBill, partyOf, voidReasonOf } from "./listedBills.ts";

interface BillDialogProps {
  businessId: string;
  bill: ListedBill;
  receipt: ReceiptPayload;
  tools: readonly BillTool[];
  onClose(): void;
}

/** One bill as its customer got it, or gets it anew after a correction. */
export function BillDialog({ businessId, bill, receipt, tools, onClose }: BillDialogProps) {
  const { paperWidth } = getThermalPrinterPrefs(businessId);
  const { print, busy } = usePrint();
  const toast = useToast();
  const printSlip = async () => {
    const result = await print(receipt);
    if (result) toast[result.ok ? "success" : "error"](result.message);
  };
  return (
    <Dialog
      title={bill.billNumber}
      subtitle={`${partyOf(bill)} · ${actorOf(bill)}`}
      width={480}
      onClose={onClose}
      footer={
        <div className={styles.billFoot}>
          {tools.map((tool) => (
            <Button key={tool.label} size="lg" variant="default" onClick={tool.run}>
              {tool.label}
            </Button>
          ))}
          <MainButton icon={<Printer size={20} aria-hidden />} busy={busy} onClick={() => void printSlip()}>
            Print Slip
          </MainButton>
        </div>
      }
    >
      {isVoid(bill) && <p className={formStyles.advice}>VOID: {voidReasonOf(bill) || "No reason noted"}</p>}
      <div className={styles.slip}>
        <ReceiptPreview payload={receipt} paperWidth={paperWidth} />
      </div>
    </Dialog>
  );
}
