/** The open table's paperwork: the guest's bill, another kitchen ticket, the bill on WhatsApp. */
import { isWhatsAppNumber, readablePhone } from "../../../shared/phones.ts";
import { sentenceOf } from "../../../shared/refused.ts";
import { useWhatsApp } from "../../../ui/bills/useWhatsApp.ts";
import { useToast } from "../../../ui/kit/hooks/useToast.ts";
import { usePrint } from "../../../ui/printing/usePrint.ts";
import { termsOf } from "../../../ui/tables/tableBill.ts";
import { whenSaved } from "../../../utils/documents/index.ts";
import { RestaurantOmniEngine } from "../../../utils/restaurantOmniEngine/index.ts";
import { guestOf } from "../currentTable.ts";
import { reprintTickets } from "../kotPrinting.ts";
import type { TableOrder } from "../useTableOrder.ts";
import { billMessage } from "../whatsAppBill.ts";
import { useReceipts } from "./useReceipts.ts";
import { useTableBill } from "./useTableBill.ts";

export function useTableDesk(businessId: string, businessName: string, order: TableOrder) {
  const toast = useToast(3500, "pos");
  const printing = usePrint();
  const whatsApp = useWhatsApp();
  const receipts = useReceipts(businessId, businessName);
  const open = useTableBill(businessId, order.slot, order.lines);

  /** Fixes the bill's number, then puts it into the guest's hand. */
  const printBill = async () => {
    const now = order.slotNow();
    if (!now) return;
    try {
      const terms = termsOf(open.adjustments);
      const printed = RestaurantOmniEngine.markBillPrinted(businessId, now.id, now.heldDraftItems ?? [], terms);
      const { saved } = await whenSaved();
      if (!saved)
        return toast.warning(`${printed.lastBillNumber} abhi is device par save nahi hua. Dobara Print dabayein.`);
      toast.success(`Bill ${printed.lastBillNumber} marked Printed on ${printed.label}.`);
      await printing.print(receipts.guestSlipOf(printed, printed.activeItems, open));
    } catch (error) {
      toast.error(sentenceOf(error, "Add items first to print bill."));
    }
  };

  /** For a kitchen that lost its paper; nothing is ordered by it. */
  const reprintKot = () => {
    const now = order.slotNow();
    if (!now) return;
    const numbers = reprintTickets(businessId, now.id);
    if (numbers.length === 0) toast.error("Is table ka koi KOT abhi kitchen mein nahi hai.");
    else toast.success(`KOT ${numbers.map((number) => `#${number}`).join(", ")} dobara print: ${now.label}`);
  };

  const sendOnWhatsApp = async (askForPhone: () => void) => {
    const now = order.slotNow();
    if (!now || order.lines.length === 0) return toast.error("Add items first to send bill on WhatsApp.");
    const { customerName, customerPhone } = guestOf(now);
    if (!isWhatsAppNumber(customerPhone)) {
      askForPhone();
      return toast.error("Enter Customer 10-digit WhatsApp Mobile to Send Bill.");
    }
    const kotNumber = now.activeKotNumbers.at(-1);
    const slip = { ...receipts.guestSlipOf(now, order.lines, open), customerName, customerPhone };
    const message = billMessage(
      businessId,
      { ...slip, billNumber: kotNumber ? `KOT-${kotNumber}` : "DRAFT-BILL" },
      { udhaarAmount: slip.grandTotal },
      { head: "Bill Summary", total: "Total Payable", close: "Dhanyawad!" },
    );
    const to = readablePhone(customerPhone);
    await whatsApp.send({
      ...message,
      texts: {
        sent: `Bill sent to Customer (${to}) via Connected WhatsApp!`,
        link: `WhatsApp bill for ${to} is open. Press Send there.`,
      },
    });
  };

  return {
    open,
    receipts,
    printBill,
    reprintKot,
    sendOnWhatsApp,
    isPrinting: printing.busy,
    isSending: whatsApp.busy,
    print: printing.print,
  };
}

export type TableDesk = ReturnType<typeof useTableDesk>;
