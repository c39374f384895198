import { expect, test } from "vitest";
import { readCsv } from "../../shared/csv.ts";
import { newId } from "../../shared/ids.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { salesOfCounter } from "../account/sales.ts";
import { exportSalesInvoicesCsv } from "./csvLists.ts";
import { shopLists } from "./shopLists.ts";

test("a bill on udhaar stands in the file with what was paid and what is still due", () => {
  const shop = newId("csv");
  const items = [{ id: "sugar", name: "Cheeni", price: 40, quantity: 10 }];
  const total = { subTotal: 400, gstTotal: 0, grandTotal: 400, isGstBill: false };
  const paid = { paymentMode: "SPLIT", cashPaid: 100, upiPaid: 50, udhaarAmount: 250 } as const;
  const customer = { customerName: "Meena", customerPhone: "9826041211" };
  DukanStoreEngine.addQuickBill({ ...customer, items, ...total, ...paid }, shop);
  const [names = [], bill = []] = readCsv(exportSalesInvoicesCsv(salesOfCounter(shop)));
  expect([bill[names.indexOf("Total Paid")], bill[names.indexOf("Balance Due")]]).toEqual(["150", "250"]);
});

test("goods of the counter alone stand in the products' file with the GST that bills charge for them", () => {
  const shop = newId("csv");
  const goods = { buyingRate: 7, sellingRate: 12, availableQty: 5 };
  DukanStoreEngine.upsertStockItem({ ...goods, id: "lace", name: "Gota Lace" }, shop);
  DukanStoreEngine.upsertStockItem({ ...goods, id: "pin", name: "Safety Pin", gstRate: 12 }, shop);
  const [names = [], ...rows] = readCsv(shopLists.PRODUCTS(shop));
  expect(rows.map((row) => row[names.indexOf("GST Rate (%)")])).toEqual(["5", "12"]);
});

test("a haircut is no stock in any file", () => {
  const shop = newId("csv");
  const work = { name: "Haircut", unit: "Service", buyingRate: 0, sellingRate: 250, availableQty: 100 };
  DukanStoreEngine.upsertStockItem({ ...work, id: "cut" }, shop);
  const [names = [], cut = []] = readCsv(shopLists.PRODUCTS(shop));
  expect(cut[names.indexOf("Current Stock")]).toBe("0");
  expect(readCsv(shopLists.INVENTORY(shop))).toHaveLength(1);
});
