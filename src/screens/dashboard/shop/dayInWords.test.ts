import { afterEach, expect, test } from "vitest";
import { counterSummary } from "../../../engines/account/money.ts";
import { setClock } from "../../../shared/clock.ts";
import { newId } from "../../../shared/ids.ts";
import { DukanStoreEngine as counter } from "../../../utils/dukanStoreEngine/index.ts";
import { dayInWords } from "./dayInWords.ts";

afterEach(() => setClock());

test.each([false, true])(
  "yesterday's bill that was UPI and not cash is no sale of today, its cash cleared: %s",
  (isCleared) => {
    const shop = newId("day_in_words");
    const sell = (grandTotal: number) => {
      const bill = { customerName: "", customerPhone: "", items: [], subTotal: grandTotal, gstTotal: 0, grandTotal };
      const paid = { paymentMode: "CASH", cashPaid: grandTotal, upiPaid: 0, udhaarAmount: 0 } as const;
      return counter.addQuickBill({ ...bill, ...paid, isGstBill: false }, shop);
    };
    setClock(() => new Date(2026, 11, 30, 12).getTime());
    const { id } = sell(525);
    if (isCleared) counter.followClearance(new Date(2026, 11, 30, 20).toISOString(), shop);
    setClock(() => new Date(2026, 11, 31, 12).getTime());
    sell(1000);
    counter.updateQuickBill(id, { paymentMode: "UPI", cashPaid: 0, upiPaid: 525 }, shop);
    const { sales } = dayInWords(counterSummary(shop), undefined, "today");
    expect([sales.text, ...sales.parts.map((part) => part.join(" "))]).toEqual([
      "₹1,000",
      "Cash ₹1,000",
      "UPI ₹525",
      "Udhaar ₹0",
      "Purane bill -₹525",
    ]);
  },
);
