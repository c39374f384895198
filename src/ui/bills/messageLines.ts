/** What a bill's message takes from its slip, so that the customer reads the same on the phone as on paper. */
import type { ReceiptPayload } from "../../engines/printing/index.ts";
import { formatInr } from "../../shared/money.ts";
import { khataLine, sumLines } from "../../utils/printing/receiptFacts.ts";

export function messageLines(slip: ReceiptPayload) {
  const khata = khataLine(slip);
  return {
    /** Of the bill, also when it is sent a week later. */
    dateText: new Date(slip.createdAtIso ?? "").toLocaleString("en-IN"),
    /** "Discount: *-₹50*": what lies between the items and the total. */
    sums: sumLines(slip).map(({ label, sign, amount }) => `${label}: *${sign}${formatInr(amount)}*`),
    khataText: khata ? `📒 ${khata.label.replace(" :", ":")} ${formatInr(khata.amount)}` : "",
  };
}
