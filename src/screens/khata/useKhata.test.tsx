import { renderHook, waitFor } from "@testing-library/react";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { safeStorage } from "../../utils/safeStorage.ts";
import { useKhata } from "./useKhata.ts";

const shop = "biz_khata_loader";

beforeEach(() => {
  safeStorage.clear();
  customerEngine.createCustomer(shop, { id: "u1", name: "Asha" }, { name: "Ravi", mobile: "9826041200" });
});
afterEach(() => vi.unstubAllGlobals());

test("the server's khata comes in this device's words", async () => {
  const answers: Record<string, object> = {
    customers: { customers: [{ id: "c9", name: "Meera", phoneNumber: "9826041299", currentBalance: 250 }] },
    summary: { summary: { totalCustomers: 1, totalSuppliers: 2, totalReceivable: 250 } },
  };
  vi.stubGlobal("fetch", async (url: string) => Response.json(answers[url.split("/").at(-1)!]));
  const { result } = renderHook(() => useKhata(shop));
  expect(result.current.customers).toMatchObject([{ name: "Ravi" }]);
  await waitFor(() => expect(result.current.loading).toBe(false));
  expect(result.current.customers).toEqual([{ id: "c9", name: "Meera", mobile: "9826041299", netOutstanding: 250 }]);
  expect(result.current.summary.totalSuppliers).toBe(2);
});

test("without a server all of this device's customers count, however many there are", () => {
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("Failed to fetch")));
  for (let number = 10; number < 30; number++) {
    const customer = { name: `Customer ${number}`, mobile: `98260413${number}` };
    customerEngine.createCustomer(shop, { id: "u1", name: "Asha" }, customer);
  }
  expect(renderHook(() => useKhata(shop)).result.current.summary.totalCustomers).toBe(21);
});

test("without a server this device's customers stay, and an empty galla is no invented cash", async () => {
  vi.stubGlobal("fetch", () => Promise.reject(new TypeError("Failed to fetch")));
  const { result } = renderHook(() => useKhata(shop));
  await waitFor(() => expect(result.current.error).toBeTruthy());
  expect(result.current.customers).toMatchObject([{ name: "Ravi", mobile: "9826041200" }]);
  expect(result.current.cashInHand).toBe(0);
  expect(result.current.validateGallaExpense(0)).toMatchObject({ isOverdraw: false, recommendedSource: "GALLAH" });
  expect(result.current.validateGallaExpense(1)).toMatchObject({
    isOverdraw: true,
    recommendedSource: "OWNER_PERSONAL",
  });
});
