import { expect, test } from "vitest";
import { billTotals, COUNTERS } from "../../shared/bill.ts";
import { roundPaise, sumOf } from "../../shared/money.ts";
import { taxLines } from "../../utils/printing/receiptFacts.ts";
import type { ReceiptPayload } from "../../utils/printing/types.ts";
import { RestaurantOmniEngine as restaurant } from "../../utils/restaurantOmniEngine/index.ts";
import { line, newShop } from "../../utils/restaurantOmniEngine/testRestaurant.ts";
import { restaurantReceipt, retailReceipt } from "./billReceipts.ts";
import { getReceiptShopHeader } from "./shopHeader.ts";

const shop = getReceiptShopHeader();

/** What a customer gets who adds the paper up. */
const addedUp = (slip: ReceiptPayload) =>
  roundPaise(
    sumOf(slip.items, ({ price, quantity }) => roundPaise(price * quantity)) -
      (slip.discountAmount ?? 0) +
      (slip.isTaxInPrice ? 0 : sumOf(taxLines(slip), ({ amount }) => amount)) +
      (slip.roundOffAdjustment ?? 0),
  );

test("what a slip lists comes to what it asks for, with paise in the prices and the tax on top or inside", () => {
  const prices = [12.5, 15.25, 40.1, 99.99, 0.75, 33.33];
  for (const isInPrice of [false, true])
    for (const first of prices)
      for (const second of prices) {
        const sold = [
          { price: first, quantity: 1.25 },
          { price: second, quantity: 3 },
        ];
        const gst = { slabPercent: 5, isInPrice };
        const made = billTotals(sold, { discount: 0.5, gst }, COUNTERS.toTheRupee);
        const tax = { isTaxInPrice: isInPrice, gstAmount: made.gstTotal };

        const biz = newShop();
        const dishes = sold.map(({ price, quantity }, at) => line(`dish ${at}`, price, Math.ceil(quantity)));
        const table = billTotals(
          dishes.map(({ unitPrice, qty }) => ({ price: unitPrice, quantity: qty })),
          { gst },
          COUNTERS.toTheRupee,
        );
        restaurant.sendKotToKitchen(biz, "T1", dishes);
        const settled = restaurant.settleTableBill(biz, "T1", "CASH", {
          gstEnabled: true,
          gstSlabPercent: 5,
          gstAmount: table.gstTotal,
          cgstAmount: table.cgstAmount,
          sgstAmount: table.sgstAmount,
          isTaxInPrice: isInPrice,
        });
        const atTable = restaurantReceipt(settled, shop);
        expect(addedUp(atTable), `table ${first} + ${second}`).toBe(atTable.grandTotal);

        const atCounter = retailReceipt(
          {
            billNumber: "BILL-1",
            createdAt: "2026-03-05T09:35:00Z",
            customerName: "",
            paymentMode: "CASH",
            cashPaid: made.total,
            upiPaid: 0,
            udhaarAmount: 0,
            isGstBill: true,
            ...tax,
            items: sold.map((item, at) => ({ id: `${at}`, name: `Item ${at}`, ...item })),
            subTotal: made.subTotal,
            discountAmount: 0.5,
            gstTotal: made.gstTotal,
            grandTotal: made.total,
          },
          { shop, gst: { slabPercent: 5, splitCgstSgst: true } },
        );
        expect(addedUp(atCounter), `counter ${first} + ${second}`).toBe(atCounter.grandTotal);
        expect(taxLines(atCounter).map(({ amount }) => amount)).toEqual([made.cgstAmount, made.sgstAmount]);
      }
});
