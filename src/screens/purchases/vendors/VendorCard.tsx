import { ActionIcon, Button } from "@mantine/core";
import { MessageCircle, Receipt, Trash2 } from "lucide-react";
import type {
  RawMaterialSupplierState,
  RawMaterialSupplierSummary,
  SupplierPaymentVoucher,
} from "../../../engines/rawMaterials/rawMaterialSupplierEngine.ts";
import { dmy } from "../../../shared/days.ts";
import { formatInr } from "../../../shared/money.ts";
import styles from "./Vendors.module.css";
import { modeWords, paymentTimeline } from "./vendorKhata.ts";

interface VendorCardProps {
  vendor: RawMaterialSupplierSummary;
  state: RawMaterialSupplierState;
  /** What he is owed besides, for purchases of the back office. */
  onBills?: number | undefined;
  onOpen(): void;
  onBill(): void;
  onPay(): void;
  onReceipt(voucher: SupplierPaymentVoucher): void;
  onSend(voucher: SupplierPaymentVoucher): void;
  onDelete(): void;
}

/** "26 Dec" */
const shortDay = (day: string): string => dmy(day).slice(0, -5) || day;

/** One vendor: what was taken, what was paid when, and what is still owed. */
export function VendorCard({ vendor, state, onBills = 0, ...on }: VendorCardProps) {
  const timeline = paymentTimeline(state, vendor);
  const last = timeline.at(-1)?.voucher;
  return (
    <article className={styles.card} aria-label={vendor.name}>
      <header>
        <button type="button" className={styles.name} title="Open Vendor Detail & Item-Wise Ledger" onClick={on.onOpen}>
          <b>{vendor.name}</b>
          <small>{[vendor.category, vendor.mobile].filter(Boolean).join(" · ")}</small>
        </button>
        <ActionIcon title="Delete supplier" aria-label={`Delete supplier ${vendor.name}`} onClick={on.onDelete}>
          <Trash2 size={18} aria-hidden />
        </ActionIcon>
      </header>
      <dl>
        <div>
          <dt>Total Maal Liya:</dt> <dd>{formatInr(vendor.totalPurchased)}</dd>
        </div>
        <div>
          <dt>Total Paid Till Date:</dt> <dd>{formatInr(vendor.totalPaid)}</dd>
        </div>
        <div data-due={vendor.remainingPayable > 0 ? "" : undefined}>
          <dt>Ab Baaki Dena Hai:</dt> <dd>{formatInr(vendor.remainingPayable)}</dd>
        </div>
        {onBills !== 0 && (
          <div>
            <dt>Kharid Ke Bill Ka Baaki:</dt> <dd>{formatInr(onBills)}</dd>
          </div>
        )}
      </dl>
      <h2>Payment Timeline (Kab Kitna Diya & Kaise Diya)</h2>
      {timeline.length === 0 && <p>Abhi koi kist (payment) nahi di gayi hai.</p>}
      <ul>
        {timeline.map(({ voucher, remaining }) => (
          <li key={voucher.id}>
            <span>
              {shortDay(voucher.paymentDate)}: <b>{formatInr(voucher.amount)}</b> (
              {modeWords[voucher.mode] ?? voucher.mode}) → Baaki {formatInr(remaining)}
            </span>
            <button
              type="button"
              title="Print Payment Receipt"
              aria-label={`Print Payment Receipt ${voucher.voucherNumber}`}
              onClick={() => on.onReceipt(voucher)}
            >
              <Receipt size={16} aria-hidden />
            </button>
          </li>
        ))}
      </ul>
      <footer>
        <Button variant="default" onClick={on.onBill}>
          + Maal Udhaar
        </Button>
        <Button variant="default" onClick={on.onPay}>
          Pay Kist
        </Button>
        {last && (
          <>
            <Button
              variant="subtle"
              color="gray"
              leftSection={<Receipt size={18} aria-hidden />}
              onClick={() => on.onReceipt(last)}
            >
              Receipt
            </Button>
            <Button
              variant="subtle"
              color="gray"
              leftSection={<MessageCircle size={18} aria-hidden />}
              onClick={() => on.onSend(last)}
            >
              WhatsApp
            </Button>
          </>
        )}
      </footer>
    </article>
  );
}
