/*
 * Shows how a made-up invoice comes out on the paper chosen above it. The choice decides both the
 * template and the engine's formatter, and the resulting text is drawn unchanged in a `pre`, which
 * keeps its spaces and line breaks. The slip is exported too, for the dialog of a test print.
 */
import { useState } from "react";
import {
  HardwareEngine as engine,
  type HardwarePrintPayload,
  type PaperSize,
  type PrintTemplate,
} from "../../../engines/hardware/index.ts";
import { Chips } from "../../../ui/kit/lists/Chips.tsx";
import styles from "./hardware.module.css";
import { papers } from "./words.ts";

/**
 * The totals are written out, not computed, so a changed item needs them changed too: 900 + 300 +
 * 560 = 1760, less 60, plus 98 tax (49 + 49), is 1798.
 */
const sampleInvoice = (businessName: string): HardwarePrintPayload => ({
  documentType: "INVOICE",
  documentId: "inv_sample_101",
  documentNumber: "INV-2026-8801",
  businessSnapshot: {
    businessName,
    legalName: `${businessName} Pvt Ltd`,
    gstin: "07AABCS1234F1Z5",
    address: "12 Station Road, New Delhi",
    phone: "+91 98100 12345",
    email: "hello@example.in",
  },
  customerSnapshot: { name: "Neha Kapoor", mobile: "+91 98260 54321", gstin: "27AAACK5678L1Z2" },
  items: [
    { name: "Kaju Katli 500 g", quantity: 2, rate: 450, taxRate: 5, amount: 900 },
    { name: "Gulab Jamun 1 kg", quantity: 1, rate: 300, taxRate: 5, amount: 300 },
    { name: "Namkeen Mix 400 g", quantity: 2, rate: 280, taxRate: 12, amount: 560 },
  ],
  summary: {
    subtotal: 1760,
    discountTotal: 60,
    taxTotal: 98,
    cgstTotal: 49,
    sgstTotal: 49,
    roundOff: 0,
    grandTotal: 1798,
    paidAmount: 1798,
    balanceDue: 0,
    paymentMode: "UPI",
  },
});

/** A sample invoice as plain text, by the shop's template for each paper. */
export function ReceiptPreviews({
  templates,
  businessName,
}: {
  templates: readonly PrintTemplate[];
  businessName: string;
}) {
  const [paper, setPaper] = useState<PaperSize>("80MM");
  // Without a template for this paper the first one serves; with an empty list it is undefined,
  // and the formatter is called with that.
  const template = templates.find(({ paperSize }) => paperSize === paper) ?? templates[0];
  // Papers other than 58MM get the 80 mm layout. The function is taken off the engine and called
  // on its own, so neither formatter may count on `this`.
  const format = paper === "58MM" ? engine.formatReceipt58mm : engine.formatInvoice80mm;
  return (
    <div className={styles.preview}>
      <Chips<PaperSize>
        label="Paper"
        items={papers as { value: PaperSize; label: string }[]}
        value={paper}
        onChange={setPaper}
      />
      <Slip text={format(sampleInvoice(businessName), template)} />
    </div>
  );
}

/** A slip's plain text, as it would stand on the paper. */
export const Slip = ({ text }: { text: string }) => (
  <div className={styles.slip}>
    <pre>{text}</pre>
  </div>
);
