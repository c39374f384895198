/** Two windows of one shop that collect at the same moment, and a device without room. */
import { beforeEach, expect, test, vi } from "vitest";
import { eventually } from "../../shared/testEventually.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";

const shop = "biz_two_tills";
const asha = { id: "u1", name: "Asha", role: "OWNER" };

const openWindow = () =>
  openTestWindow(async () => ({
    ...(await import("./collect.ts")),
    ...(await import("../receivables/index.ts")),
    ...(await import("../../utils/customerEngine/index.ts")),
    ...(await import("../../utils/financialEngine/index.ts")),
    ...(await import("../../utils/financialEngine/moneyBook.ts")),
    ...(await import("../../utils/safeStorage.ts")),
    ...(await import("../sales/sampleCreditInvoice.ts")),
  }));
type Window = Awaited<ReturnType<typeof openWindow>>;

function sellOnCredit({ customerEngine, safeStorage, sampleCreditInvoice }: Window, total: number): string {
  const made = customerEngine.createCustomer(shop, asha, { name: "Ravi", mobile: "9826041200" });
  if (!made.success) throw new Error(made.error);
  const invoice = sampleCreditInvoice({ customer: made.customer, total });
  safeStorage.setItem(`tolvenu_invoices_v1_${shop}`, JSON.stringify([invoice]));
  customerEngine.postCustomerLedgerEntry(shop, { customerId: made.customer.id, debit: total, credit: 0 });
  return made.customer.id;
}

const collect = ({ collectAndSave }: Window, customerId: string, due: number) =>
  collectAndSave(shop, customerId, due, due, "CASH", asha);

const booked = ({ receivablesEngine, financialEngine, customerEngine }: Window, customerId: string) => ({
  payments: receivablesEngine.getPaymentCollections(shop).length,
  allocations: receivablesEngine.getPaymentAllocations(shop).length,
  movements: financialEngine.getFinancialMovements(shop).length,
  events: financialEngine.getOutboxEvents(shop).length,
  owes: customerEngine.getCustomerById(shop, customerId)?.netOutstanding,
});

beforeEach(newBrowser);

test("two tills that collect the same dues at once book them once", async () => {
  const till = await openWindow();
  const customerId = sellOnCredit(till, 5_000);
  await till.whenSaved();
  const office = await openWindow();

  const results = await Promise.all([till, office].map((window) => collect(window, customerId, 5_000)));
  expect(results.map((result) => (result.success ? "booked" : result.errorCode)).sort()).toEqual([
    "DUES_CHANGED",
    "booked",
  ]);
  const once = { payments: 1, allocations: 1, movements: 1, events: 2, owes: 0 };
  for (const window of [till, office]) await eventually(() => expect(booked(window, customerId)).toEqual(once));
});

test("a payment that the device cannot store is taken back whole, and what else was booked meanwhile stays", async () => {
  const till = await openWindow();
  const customerId = sellOnCredit(till, 5_000);
  await till.whenSaved();
  const full = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("full", "QuotaExceededError");
  });
  const stop = till.movements.subscribe(() => {
    stop();
    queueMicrotask(() => {
      expect(booked(till, customerId).payments).toBe(1);
      till.customerEngine.recordCustomerLedgerAdjustment(shop, asha, customerId, 100, "DEBIT", "Delivery");
    });
  });
  expect(await collect(till, customerId, 5_000)).toMatchObject({ success: false, errorCode: "NOT_SAVED" });
  const nothing = { payments: 0, allocations: 0, movements: 0, events: 0, owes: 5_100 };
  expect(booked(till, customerId)).toEqual(nothing);

  full.mockRestore();
  await eventually(() => expect(till.savingTrouble()).toBeNull());
  expect(booked(await openWindow(), customerId)).toEqual(nothing);
});
