import { beforeEach, expect, test } from "vitest";
import { salesOfCounter } from "../../engines/account/sales.ts";
import { counterReceipt, getReceiptShopHeader } from "../../engines/printing/index.ts";
import { newId } from "../../shared/ids.ts";
import { DukanStoreEngine as counter, type NewQuickBill } from "../../utils/dukanStoreEngine/index.ts";
import { getGstBillingConfig, gstTermsOf, saveGstBillingConfig } from "../../utils/gstBilling.ts";
import { sumLines } from "../../utils/printing/receiptFacts.ts";
import { productCatalogEngine as catalog } from "../../utils/productCatalogEngine/index.ts";
import { emptyFastDraft, fastBill, fastLines } from "./fast/fastBill.ts";
import { counterItems } from "./items.ts";
import { billOf, emptyDraft, quickItems } from "./quick/quickBill.ts";
import { bookedBill, invoiceOf, type RegisterLine, type RegisterTerms, withItem } from "./register/registerBill.ts";

let shop: string;
beforeEach(() => {
  shop = newId("shop");
  saveGstBillingConfig(shop, { gstin: "23ABCDE1234F1Z5", gstEnabledDefault: true });
  const product = (name: string, sellingPrice: number, gstRate: number, isInclusiveOfTax: boolean) =>
    catalog.createProduct(
      shop,
      {
        name,
        categoryId: "c",
        unitId: "unit_pcs",
        sellingPrice,
        taxConfig: { taxType: "TAXABLE", gstRate, isInclusiveOfTax },
      },
      { id: "u1", name: "Asha" },
    );
  product("Bag", 400, 18, true);
  product("Atta", 100, 5, false);
});

const offered = () => counterItems([], catalog.getBusinessProducts(shop));
const gst = () => gstTermsOf(getGstBillingConfig(shop));
const counters: Record<string, () => { bill: NewQuickBill } | { refusal: string }> = {
  quick: () => {
    const lines = quickItems(offered()).map((item) => ({ ...item, quantity: 1 }));
    return billOf({ ...emptyDraft({ isGstBill: true, isTaxInPrice: gst().isInPrice }), lines });
  },
  touch: () => {
    const draft = { ...emptyFastDraft(true), counts: Object.fromEntries(offered().map(({ id }) => [id, 1])) };
    return fastBill(fastLines(offered(), draft), draft, gst());
  },
  register: () => {
    const lines = offered().reduce<readonly RegisterLine[]>((before, item, at) => {
      const next = withItem(before, item, {}, "KIRANA_GENERAL_RETAIL", at);
      return "lines" in next ? next.lines : before;
    }, []);
    const terms: RegisterTerms = {
      ...gst(),
      paymentMode: "UPI",
      discountPercent: "",
      downPayment: "",
      months: "",
      isGstOn: true,
    };
    const about = { invoiceNumber: "ZR-1", customerName: "", customerPhone: "", date: "2026-12-27T10:00:00.000Z" };
    return { bill: bookedBill(invoiceOf(lines, terms, { ...about, industry: "KIRANA_GENERAL_RETAIL" })) };
  },
};

test.each(Object.keys(counters))(
  "goods marked with the tax in the price cost that price at the %s counter, beside others",
  (name) => {
    const made = counters[name]!();
    if ("refusal" in made) throw new Error(made.refusal);
    // 400 with 61.02 in it, and 100 with 5 on top.
    expect(made.bill).toMatchObject({ subTotal: 438.98, gstTotal: 66.02, grandTotal: 505 });
    const bill = counter.addQuickBill(made.bill, shop);

    const paid = () =>
      Object.fromEntries(
        salesOfCounter(shop)[0]!.items.map(({ productName, itemNetTotal, taxDetails }) => [
          productName,
          [itemNetTotal, taxDetails.totalTaxAmount],
        ]),
      );
    expect(paid()).toEqual({ Bag: [400, 61.02], Atta: [105, 5] });
    const slip = counterReceipt(shop, bill, { shop: getReceiptShopHeader(shop) });
    expect(sumLines(slip).map(({ label, amount }) => `${label} ${amount}`)).toEqual([
      "CGST (2.5%) 2.5",
      "SGST (2.5%) 2.5",
      "CGST (9.0%) incl. 30.51",
      "SGST (9.0%) incl. 30.51",
    ]);

    // The shop's own prices change over; this bill was made before.
    saveGstBillingConfig(shop, { taxPreference: "INCLUSIVE" });
    const items = bill.items.map((item) => ({ ...item, quantity: 2 }));
    expect(counter.updateQuickBill(bill.id, { items, discountAmount: 100 }, shop)).toMatchObject({ grandTotal: 909 });
    expect(paid()).toEqual({ Bag: [720, 109.83], Atta: [189, 9] });
  },
);
