import {
  getThermalPrinterPrefs,
  PrintFailure,
  printReceiptViaPrinter,
  type ReceiptPayload,
} from "../../../engines/printing/index.ts";
import { showToast } from "../../../ui/kit/hooks/useToast.ts";

/**
 * The slip that comes out by itself after the payment, where the shop wants it. No print dialog: the next guest may
 * be ordering already. But nobody should wait for paper that will not come.
 */
export async function printSettledBill(receipt: ReceiptPayload): Promise<void> {
  if (!getThermalPrinterPrefs().autoPrintOnSave) return;
  try {
    await printReceiptViaPrinter(receipt);
  } catch (failure) {
    const isCertain = !(failure instanceof PrintFailure) || failure.onPaper === "none";
    const what = isCertain ? "print nahi hua." : "shayad poora print nahi hua. Pehle printer dekhein, phir";
    showToast(`${receipt.billNumber} ${what} "Print Receipt" dabayein.`, "warning", 10_000);
  }
}
