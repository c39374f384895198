/** After the bill: its number, the slip, WhatsApp, and the next customer. */
import { Button } from "@mantine/core";
import { CircleCheck, HardDrive, MessageCircle, Printer, Settings2 } from "lucide-react";
import { useEffect, useMemo, useRef, useState } from "react";
import {
  counterReceipt,
  getThermalPrinterPrefs,
  PRINTER_PREFS_UPDATED_EVENT,
} from "../../../engines/printing/index.ts";
import { formatInr } from "../../../shared/money.ts";
import { hasTenDigits } from "../../../shared/phones.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { useStore } from "../../../ui/kit/hooks/useStore.ts";
import { useIndustry } from "../../../ui/page/useIndustry.ts";
import { PrinterSetupPanel } from "../../../ui/printing/PrinterSetupPanel.tsx";
import { ReceiptPreview } from "../../../ui/printing/ReceiptPreview.tsx";
import { usePrint } from "../../../ui/printing/usePrint.ts";
import { BUSINESS_PROFILE_UPDATED_EVENT } from "../../../utils/onboardingEngine/index.ts";
import { receiptShop } from "../receiptShop.ts";
import { useUnsaved } from "../useUnsaved.ts";
import { quickBillMessage } from "../whatsAppBill.ts";
import styles from "./QuickBillingPos.module.css";
import type { useQuickBill } from "./useQuickBill.ts";

/** Of an open chat nobody knows whether the cashier has sent it off. */
const whatsAppWords = {
  sent: "Sent to Customer ✓",
  link: "WhatsApp khul gaya, wahan se bhejein",
  none: "Send Bill to Customer (WhatsApp)",
};

interface DoneViewProps {
  businessId: string;
  quick: ReturnType<typeof useQuickBill>;
  onNext(): void;
}

export function DoneView({ businessId, quick, onNext }: DoneViewProps) {
  const bill = quick.draft.bill!;
  const { profile } = useIndustry();
  const paperWidth = useStore(() => getThermalPrinterPrefs(businessId).paperWidth, PRINTER_PREFS_UPDATED_EVENT);
  // A new shop's address arrives when the counter is open already.
  const shop = useStore(
    () => receiptShop(businessId, profile),
    [BUSINESS_PROFILE_UPDATED_EVENT, PRINTER_PREFS_UPDATED_EVENT],
  );
  const receipt = useMemo(
    () => counterReceipt(businessId, bill, { ...shop, footerIfNone: `Printed (${paperWidth})` }),
    [bill, shop, businessId, paperWidth],
  );
  const unsaved = useUnsaved();
  const printing = usePrint();
  const whatsApp = useWhatsApp();
  const [isSetupOpen, setSetupOpen] = useState(false);

  const printKey = useRef<HTMLButtonElement>(null);
  const nextKey = useRef<HTMLButtonElement>(null);
  useEffect(() => printKey.current?.focus(), []);
  const print = async () => {
    await printing.print(receipt);
    nextKey.current?.focus();
  };
  const send = async () => {
    const result = await whatsApp.send(quickBillMessage(businessId, bill));
    // Without a number only a chat stands open, and the cashier still has to choose who gets the bill.
    if (result && result.how !== "failed" && hasTenDigits(bill.customerPhone)) quick.set({ onWhatsApp: result.how });
  };

  return (
    <div className={styles.done}>
      <div className={styles.doneActions}>
        <div className={styles.doneHead} data-unsaved={unsaved ? true : undefined} role="status">
          {unsaved ? <HardDrive size={32} aria-hidden /> : <CircleCheck size={32} aria-hidden />}
          <h2>{unsaved ? "Bill abhi save nahi hua" : "Bill Successfully Ban Gaya! 🎉"}</h2>
          <p>
            Invoice Number: {bill.billNumber} · Amount: {formatInr(bill.grandTotal, "paise")}
          </p>
          {unsaved && <p>{unsaved}</p>}
        </div>
        <Button
          ref={printKey}
          size="lg"
          variant="default"
          leftSection={<Printer size={18} aria-hidden />}
          loading={printing.busy}
          onClick={() => void print()}
        >
          1-Click Thermal Print ({paperWidth})
        </Button>
        <Button
          size="lg"
          variant="default"
          leftSection={<MessageCircle size={18} aria-hidden />}
          loading={whatsApp.busy}
          onClick={() => void send()}
        >
          {whatsAppWords[quick.draft.onWhatsApp ?? "none"]}
        </Button>
        <Button
          variant="subtle"
          color="gray"
          leftSection={<Settings2 size={18} aria-hidden />}
          aria-expanded={isSetupOpen}
          onClick={() => setSetupOpen(!isSetupOpen)}
        >
          {isSetupOpen ? "Hide Printer Setup" : "Wi-Fi / BT Setup"}
        </Button>
        {printing.message && (
          <p className={styles.printed} role="status">
            {printing.message}
          </p>
        )}
        <Button ref={nextKey} size="lg" onClick={onNext}>
          + Agla Naya Bill Banayein
        </Button>
        {isSetupOpen && <PrinterSetupPanel compact businessId={businessId} shopName={profile.name} />}
      </div>
      <div className={styles.slip}>
        <ReceiptPreview payload={receipt} paperWidth={paperWidth} />
      </div>
    </div>
  );
}
