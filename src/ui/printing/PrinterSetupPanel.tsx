/** Connects the shop's receipt printer and tries it. Settings show it whole, the bill dialog in its short form. */
import { Button } from "@mantine/core";
import { Printer } from "lucide-react";
import { MainButton } from "../kit/fields/MainButton.tsx";
import { Toast } from "../kit/layers/Toast.tsx";
import { Chips } from "../kit/lists/Chips.tsx";
import { useIndustry } from "../page/useIndustry.ts";
import { ConnectPrinter } from "./printerSetup/ConnectPrinter.tsx";
import styles from "./printerSetup/PrinterSetup.module.css";
import { LookSettings, PaperSettings } from "./printerSetup/SlipSettings.tsx";
import { type PrinterSetup, usePrinterSetup } from "./printerSetup/usePrinterSetup.ts";
import type { TestTicket } from "./printerSetup/useTestSlip.ts";
import { ReceiptPreview } from "./ReceiptPreview.tsx";

interface PrinterSetupPanelProps {
  shopName?: string;
  businessId?: string;
  /** Connection, paper and a test slip only. */
  compact?: boolean;
}

export function PrinterSetupPanel({ shopName = "Quenvo Rezu", businessId, compact }: PrinterSetupPanelProps) {
  const setup = usePrinterSetup(businessId, shopName);
  const { isRestaurant } = useIndustry();
  if (compact)
    return (
      <div className={styles.panel}>
        <ConnectPrinter setup={setup} />
        <PaperSettings setup={setup} />
        <TestPrint setup={setup} compact />
      </div>
    );
  return (
    <div className={styles.full}>
      <div className={styles.settings}>
        <ConnectPrinter setup={setup} />
        <PaperSettings setup={setup} />
        <LookSettings setup={setup} />
      </div>
      <aside className={styles.trial} aria-label="Test slip">
        {isRestaurant && (
          <Chips<TestTicket>
            label="Test slip"
            items={[
              { value: "BILL", label: "Test bill" },
              { value: "KOT", label: "Test KOT" },
            ]}
            value={setup.ticket}
            onChange={setup.setTicket}
          />
        )}
        <div className={styles.slip}>
          <ReceiptPreview
            payload={{ ...setup.testSlip, framing: undefined }}
            paperWidth={setup.prefs.paperWidth}
            framing={setup.prefs}
          />
        </div>
        <TestPrint setup={setup} />
      </aside>
    </div>
  );
}

/** Beside another screen's main button, as in the bill dialog, trying the printer is not the next step. */
function TestPrint({ setup, compact }: { setup: PrinterSetup; compact?: boolean }) {
  const { message } = setup;
  const isPrinting = setup.task === "TEST_PRINT";
  const icon = <Printer size={18} aria-hidden />;
  const print = () => void setup.printTest();
  return (
    <div className={styles.test} data-keep-clear="">
      {message && (
        <div className={styles.answer}>
          <Toast text={message.text} tone={message.kind === "ok" ? "success" : "error"} onClose={setup.clearMessage} />
        </div>
      )}
      {compact ? (
        <Button variant="default" leftSection={icon} loading={isPrinting} onClick={print}>
          Print Test Slip
        </Button>
      ) : (
        <MainButton icon={icon} busy={isPrinting} onClick={print}>
          Print Test Slip
        </MainButton>
      )}
    </div>
  );
}
