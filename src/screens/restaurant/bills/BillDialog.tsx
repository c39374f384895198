import { Button } from "@mantine/core";
import { restaurantReceipt } from "../../../engines/printing/index.ts";
import { isWalkInName } from "../../../shared/khata.ts";
import { formatInr } from "../../../shared/money.ts";
import { Dialog } from "../../../ui/kit/layers/Dialog.tsx";
import { partOfBill, type RestaurantBill } from "../../../utils/restaurantOmniEngine/index.ts";
import { BillLines } from "../BillLines.tsx";
import styles from "../TouchPos.module.css";
import { isPending, isVoid } from "./billFigures.ts";

export const guestOfBill = ({ khataCustomerName, customerName }: RestaurantBill): string | undefined =>
  khataCustomerName || (isWalkInName(customerName) ? undefined : customerName);

interface BillDialogProps {
  bill: RestaurantBill;
  isOwner: boolean;
  onClose(): void;
  onPrint(): void;
  onSend(): void;
  onEdit(): void;
  onVoid(): void;
  onApprove(): void;
}

/** One settled bill: its dishes, how the total came about, how it was paid, and what can be done with it. */
export function BillDialog({ bill, isOwner, ...on }: BillDialogProps) {
  const tools: [label: string, onClick: () => void][] = [["Print", on.onPrint]];
  // Nobody is sent a bill that no longer counts.
  if (!isVoid(bill)) tools.push(["WhatsApp", on.onSend], ["Edit", on.onEdit], ["Void", on.onVoid]);
  if (isOwner && isPending(bill)) tools.push(["Approve", on.onApprove]);
  if (isOwner && isVoid(bill)) tools.push(["Restore", on.onApprove]);
  return (
    <Dialog
      title={`${bill.billNumber} · ${bill.tableLabel}`}
      subtitle={[guestOfBill(bill), bill.actorLabel].filter(Boolean).join(" · ")}
      tools={<b className={styles.billTotal}>{formatInr(bill.grossTotal)}</b>}
      onClose={on.onClose}
      footer={tools.map(([label, onClick]) => (
        <Button key={label} variant="default" px="sm" onClick={onClick}>
          {label}
        </Button>
      ))}
    >
      <div className={styles.billLines}>
        <BillLines lines={bill.items} />
      </div>
      <div className={styles.billSums}>
        {sumsOf(bill).map(([name, amount]) => (
          <p key={name}>
            <span>{name}</span>
            <span>{formatInr(amount)}</span>
          </p>
        ))}
        {bill.rejectedReason && <p>Void: {bill.rejectedReason}</p>}
        {bill.actorEditedLabel && <p>Changed by {bill.actorEditedLabel}</p>}
      </div>
    </Dialog>
  );
}

/** What stands between the dishes and the total, then how it was paid. */
function sumsOf(bill: RestaurantBill): [name: string, amount: number][] {
  // As on the guest's slip, so that both add up in the same way.
  const { roundOffAdjustment = bill.roundOffAdjustment } = restaurantReceipt(bill, { shopName: "", cashierName: "" });
  const sums: [name: string, amount: number | undefined][] = [
    [bill.offerLabel ? `Discount (${bill.offerLabel})` : "Discount", -bill.discountAmount],
    ["Packaging", bill.packagingCharge],
    [bill.isTaxInPrice ? "GST incl." : "GST", bill.gstAmount],
    ["Round-off", roundOffAdjustment],
    ["Cash paid", partOfBill(bill, "CASH")],
    ["UPI paid", partOfBill(bill, "UPI")],
    ["Card paid", partOfBill(bill, "CARD")],
    ["Udhaar", partOfBill(bill, "UDHAAR")],
  ];
  return sums.flatMap(([name, amount]) => (amount ? [[name, amount]] : []));
}
