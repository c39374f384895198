import { afterEach, expect, test, vi } from "vitest";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { billsOutsideFile, buildBusinessDataset, copyOutside, noteBillsFile, noteCopyFile } from "./index.ts";

afterEach(() => vi.useRealTimers());

test("what was sold since the last file is outside it, whatever day a wrong clock told when it was made or since", () => {
  const shop = "biz_wrong_clock";
  const sellOn = (time: string) => {
    vi.setSystemTime(time);
    const bill = { subTotal: 10, gstTotal: 0, grandTotal: 10, paymentMode: "CASH", cashPaid: 10, upiPaid: 0 } as const;
    const items = [{ id: "pen", name: "Pen", price: 10, quantity: 1, gstRate: 0 }];
    DukanStoreEngine.addQuickBill({ ...bill, customerName: "", items, udhaarAmount: 0, isGstBill: false }, shop);
  };
  sellOn("2027-03-02T10:00:00Z");
  noteBillsFile(shop, buildBusinessDataset(shop));
  noteCopyFile(shop, "2027-03-02T10:00:00.000Z");
  expect(billsOutsideFile(shop)).toMatchObject({ count: 0, hasNewMoney: false });

  sellOn("2027-01-01T10:00:00Z");
  expect(billsOutsideFile(shop).count).toBe(1);
  noteCopyFile(shop, "2027-01-01T10:00:00.000Z");
  expect(copyOutside(shop)).toBe("2027-01-01T10:00:00.000Z");
  noteBillsFile(shop, buildBusinessDataset(shop));
  expect(billsOutsideFile(shop).count).toBe(0);

  sellOn("2027-01-01T11:00:00Z");
  sellOn("2026-12-31T11:00:00Z");
  expect(billsOutsideFile(shop).count).toBe(2);
});
