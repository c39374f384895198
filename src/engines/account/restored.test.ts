/** The counter's books and the back office's travel apart. Whichever comes back first, the shop is the one that it was. */
import { beforeEach, expect, test, vi } from "vitest";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";

const shop = "biz_one_account";

const openWindow = () =>
  openTestWindow(async () => ({
    counter: (await import("../../utils/dukanStoreEngine/index.ts")).DukanStoreEngine,
    ...(await import("../../utils/dukanStoreEngine/books.ts")),
    ...(await import("../backup/index.ts")),
    ...(await import("../backup/createBackup.ts")),
    ...(await import("../backup/testShop.ts")),
    ...(await import("./index.ts")),
  }));
type Program = Awaited<ReturnType<typeof openWindow>>;

beforeEach(() => {
  newBrowser();
  vi.spyOn(console, "error").mockImplementation(() => {});
});

/** What its owner would look at first. */
const figuresOf = ({ counter, ...account }: Program) => ({
  shelf: Object.values(counter.getState(shop).stockOverrides).map(({ name, availableQty }) => [name, availableQty]),
  drawer: counter.getSummary(shop).netCashBalance,
  dues: account.duesOfShop(shop),
  payables: account.payablesOfShop(shop),
  profit: account.profitIn(shop, "", "9999"),
});

test.each(["counter first", "back office first"])("restored on an empty device, %s", async (order) => {
  const program = await openWindow();
  const { counter } = program;
  counter.joinBooks(shop);
  counter.upsertStockItem({ id: "rice", name: "Rice", sellingRate: 50, buyingRate: 40, availableQty: 20 }, shop);
  program.bookOneDay(shop);
  const soap = Object.values(counter.getState(shop).stockOverrides).find(({ name }) => name === "Soap")!;
  const items = [{ id: soap.id, name: "Soap", price: 100, quantity: 6 }];
  const totals = { customerName: "Ramesh", customerPhone: "9811122233", subTotal: 600, gstTotal: 0, grandTotal: 600 };
  const paid = { paymentMode: "SPLIT", cashPaid: 250, upiPaid: 0, udhaarAmount: 350, isGstBill: false } as const;
  counter.addQuickBill({ items, ...totals, ...paid }, shop);
  const before = figuresOf(program);
  expect(before.shelf).toContainEqual(["Rice", 20]);
  const counterBooks = structuredClone(counter.getState(shop));
  const { metadata } = await program.createBackup({ businessId: shop });
  const backupPackage = (await program.backupStorage.getBackup(metadata.backupId, shop))!;

  newBrowser();
  const other = await openWindow();
  const steps = [
    async () => void other.restoreBooks(shop, counterBooks),
    async () => {
      const request = { backupPackage, targetBusinessId: shop, confirmationToken: shop, actorRole: "OWNER" };
      expect(await other.executeRestore(request)).toMatchObject({ status: "COMPLETED" });
    },
  ];
  for (const step of order === "counter first" ? steps : steps.reverse()) await step();
  expect(figuresOf(other)).toEqual(before);
  await other.whenSaved();
  expect(figuresOf(await openWindow())).toEqual(before);
});

test("a copy of the stock that is put back follows what the counter has sold and taken back since", async () => {
  const program = await openWindow();
  const { counter } = program;
  counter.upsertStockItem({ id: "rice", name: "Rice", sellingRate: 50, buyingRate: 40, availableQty: 20 }, shop);
  const sell = (quantity: number) => {
    const paid = {
      paymentMode: "CASH",
      cashPaid: 50 * quantity,
      upiPaid: 0,
      udhaarAmount: 0,
      isGstBill: false,
    } as const;
    const totals = { customerName: "", subTotal: 50 * quantity, gstTotal: 0, grandTotal: 50 * quantity };
    return counter.addQuickBill(
      { items: [{ id: "rice", name: "Rice", price: 50, quantity }], ...totals, ...paid },
      shop,
    );
  };
  const onShelf = () => counter.getState(shop).stockOverrides.rice?.availableQty;
  const kept = sell(2);
  const binned = sell(1);
  const voided = sell(3);
  const voidedBefore = sell(1);
  counter.voidQuickBill(voidedBefore.id, "wapas", "Owner", shop);
  const { metadata } = await program.createBackup({ businessId: shop });
  sell(5);
  counter.voidQuickBill(sell(4).id, "wapas", "Owner", shop);
  counter.voidQuickBill(voided.id, "wapas", "Owner", shop);
  counter.softDeleteQuickBill(binned.id, "Owner", shop);
  counter.softDeleteQuickBill(voidedBefore.id, "Owner", shop);
  expect(onShelf()).toBe(13);
  const backupPackage = (await program.backupStorage.getBackup(metadata.backupId, shop))!;
  const restore = { targetBusinessId: shop, confirmationToken: shop };
  expect(await program.executeRestore({ backupPackage, ...restore })).toMatchObject({ status: "COMPLETED" });
  expect([counter.getState(shop).bills.at(-1)!.id, onShelf()]).toEqual([kept.id, 13]);
});
