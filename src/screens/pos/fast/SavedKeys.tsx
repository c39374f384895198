/** What can still be done with the bill just saved, and the way to the next one. */
import { MessageCircle, Pencil, Plus, Printer } from "lucide-react";
import { InkKey, KeyRow, MainButton } from "../../../ui/kit/fields/MainButton.tsx";
import { TotalsBox } from "../../../ui/kit/figures/TotalsBox.tsx";
import type { QuickBill } from "../../../utils/dukanStoreEngine/index.ts";
import { useUnsaved } from "../useUnsaved.ts";
import type { FastBill } from "./useFastBill.ts";

export function SavedKeys({ fast, bill }: { fast: FastBill; bill: QuickBill }) {
  const unsaved = useUnsaved();
  const isPrinted = fast.printedBill === bill;
  const isDone = !unsaved && !fast.isStoring;
  return (
    <TotalsBox
      label={isDone ? `${bill.billNumber} saved` : `${bill.billNumber} abhi save nahi hua`}
      note={unsaved ?? ((isPrinted && fast.printing.message) || bill.paymentMode)}
      total={bill.grandTotal}
    >
      <KeyRow>
        <InkKey
          icon={<Printer size={18} aria-hidden />}
          busy={fast.printing.busy}
          onClick={() => void fast.printAgain()}
        >
          {isPrinted ? "Print again" : "Print"}
        </InkKey>
        <InkKey
          icon={<MessageCircle size={18} aria-hidden />}
          busy={fast.isSending}
          onClick={() => void fast.sendOnWhatsApp()}
        >
          WhatsApp
        </InkKey>
        <InkKey icon={<Pencil size={18} aria-hidden />} onClick={() => fast.edit(bill)}>
          Edit
        </InkKey>
      </KeyRow>
      <MainButton icon={<Plus size={20} aria-hidden />} onClick={fast.startNew}>
        Naya bill
      </MainButton>
    </TotalsBox>
  );
}
