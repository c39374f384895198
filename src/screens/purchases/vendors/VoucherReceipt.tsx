/*
 * Shows one payment voucher as a receipt that can be printed or sent to the vendor. The figures
 * are those stored on the voucher, so the receipt shows the balance as it stood after that payment
 * and not today's. Sending is left to the caller through `onSend`, and the outcome comes back as
 * the `status` text.
 */
import { Button } from "@mantine/core";
import { MessageCircle, Printer } from "lucide-react";
import { useRef } from "react";
import type { SupplierPaymentVoucher } from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { dayText } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import { printPart } from "../../../ui/kit/hooks/usePrinting.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { Sums } from "../../../ui/kit/layers/EditorPage.tsx";
import { PageTitle } from "../../../ui/kit/layers/PageHeader.tsx";
import styles from "./Vendors.module.css";
import { modeWords } from "./vendorKhata.ts";

interface VoucherReceiptProps {
  voucher: SupplierPaymentVoucher;
  businessName: string;
  logoUrl?: string | undefined;
  /** What became of the last WhatsApp update. */
  status: string;
  onSend(voucher: SupplierPaymentVoucher): void;
  onClose(): void;
}

/** Proof of one payment, for the vendor and for the drawer. */
export function VoucherReceipt({ voucher, businessName, logoUrl, status, onSend, onClose }: VoucherReceiptProps) {
  // Marks the part that goes to the printer. The buttons and the status line are rendered outside
  // this element, so they stay off the paper.
  const paper = useRef<HTMLDivElement>(null);
  // The text fallbacks use `||`, so an empty string is replaced as well as a missing value: a
  // blank `paidTo` prints the supplier's name. The mode is looked up in `modeWords` and printed as
  // stored when it has no entry there, so BANK_TRANSFER reads "Bank" while CASH stays CASH.
  return (
    <Dialog
      title="Payment Receipt"
      width={480}
      onClose={onClose}
      footer={
        <>
          <Button
            variant="default"
            leftSection={<MessageCircle size={18} aria-hidden />}
            onClick={() => onSend(voucher)}
          >
            Send WhatsApp Update
          </Button>
          <Button leftSection={<Printer size={18} aria-hidden />} onClick={() => printPart(paper.current)}>
            Print Receipt
          </Button>
        </>
      }
    >
      <div ref={paper} className={styles.receipt}>
        {logoUrl && <img src={logoUrl} alt="" />}
        <PageTitle title={businessName} line={`Payment Voucher ${voucher.voucherNumber}`} />
        <Sums
          items={[
            ["Date", dayText(voucher.paymentDate)],
            ["Vendor", voucher.supplierName],
            ["Kis liye", voucher.linkedPurchaseSummary || voucher.itemName || "Account Balance Payment"],
            ["Paid By", voucher.paidBy || "Owner / Admin"],
            ["Paid To", voucher.paidTo || voucher.supplierName],
            ["Mode", modeWords[voucher.mode] ?? voucher.mode],
            ["Total Maal", formatInr(voucher.totalBillBefore)],
            ["Paid Till Date", formatInr(voucher.paidTillDateAfter)],
          ]}
        />
        <p className={styles.amount}>
          Paid <b>{formatInr(voucher.amount)}</b>
        </p>
        <p>
          Is khate mein baaki: <b>{formatInr(voucher.remainingBalanceAfter ?? 0)}</b>
        </p>
        {voucher.note && <p>{voucher.note}</p>}
      </div>
      <p className={styles.status} role="status">
        {status}
      </p>
    </Dialog>
  );
}
