import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { addressFromLine } from "../../shared/address.ts";
import { newId } from "../../shared/ids.ts";
import { newBrowser, openTestWindow } from "../../utils/documents/testBrowser.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { getGstBillingConfig } from "../../utils/gstBilling.ts";
import { getBusinessProfile, updateBusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { productCatalogEngine } from "../../utils/productCatalogEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { beginOneAccount, counterSummary } from "../account/money.ts";
import { peopleOf } from "../account/people.ts";
import { productOfItem } from "../account/shelf.ts";
import { changeBillWithPlan, collectInstallmentAndSave, createContractAndSave, planFromBill } from "../emi/index.ts";
import { followGstPreferences, saveGstPreferences } from "./gstPreferences.ts";
import { hearShopProfile } from "./heardProfile.ts";
import {
  type ResetOptions,
  resetTestData,
  saveShopLogo,
  saveShopSettings,
  showLogoOnBills,
  trialBillsOf,
} from "./index.ts";

let shop = "";
let answer: () => Response;
const sent: { path: string; body: Record<string, unknown> }[] = [];
beforeEach(() => {
  shop = newId("biz_settings");
  sent.length = 0;
  answer = () => Response.json({ success: true });
  vi.stubGlobal("fetch", async (path: string, { body }: RequestInit) => {
    sent.push({ path, body: JSON.parse(String(body ?? "{}")) });
    return answer();
  });
});
afterEach(() => vi.unstubAllGlobals());

const header = () => RestaurantOmniEngine.getState(shop).restaurantMeta ?? {};
const bodiesTo = (path: string) => sent.filter((call) => call.path.endsWith(path)).map(({ body }) => body);

test("what the owner typed stands in the profile, on the menus, in the GST bill and at the server alike", async () => {
  const edits = {
    businessName: "Asha Kirana",
    description: "Since 1998",
    "address.city": "Indore",
    "address.addressLine1": "  ",
    "taxSettings.gstin": "23ABCDE1234F1Z5",
    "invoiceSettings.defaultNotes": "",
  };
  const { isSaved } = await saveShopSettings(shop, edits, "asha@example.in");
  expect(isSaved).toBe(true);
  const common = { tagline: "Since 1998", address: "Indore", gstin: "23ABCDE1234F1Z5", footerNote: "" };
  expect(header()).toMatchObject({ name: "Asha Kirana", ...common });
  expect(bodiesTo("/api/tenants/settings")[0]).toMatchObject({ tradeName: "Asha Kirana", ...common });
  // Nothing that this device never heard of reaches the others.
  expect(bodiesTo("/api/tenants/settings")[0]).not.toHaveProperty("fssai");
  expect(getGstBillingConfig(shop).gstin).toBe("23ABCDE1234F1Z5");
});

test("a new device takes over what the others have said, and keeps what it could not send yet", async () => {
  updateBusinessProfile(shop, { businessName: "Asha", address: addressFromLine("5 MG Road, Indore, 452001") }, "");
  answer = () => Response.json({ message: "Later" }, { status: 503 });
  await saveShopSettings(shop, { fssaiNumber: "222" }, "");
  const profileFields = { "address.addressLine2": "Palasia", "invoiceSettings.prefix": "AK-" };
  answer = () =>
    Response.json({
      success: true,
      address: "5 MG Road, Palasia, Indore, 452001",
      fssai: "111",
      footerNote: "Namaste",
      profileFields: { ...profileFields, "address.addressLine1": "5 MG Road", "address.city": "Indore" },
    });
  await hearShopProfile(shop);
  expect(getBusinessProfile(shop)).toMatchObject({
    address: { addressLine1: "5 MG Road", addressLine2: "Palasia", city: "Indore", postalCode: "452001" },
    fssaiNumber: "222",
    invoiceSettings: { prefix: "AK-", defaultNotes: "Namaste" },
  });
  sent.length = 0;
  await saveShopSettings(shop, { tagline: "Sasta" }, "");
  const [body] = bodiesTo("/api/tenants/settings");
  expect(body).toMatchObject({ tagline: "Sasta", fssai: "222", fields: { tagline: "Sasta", fssaiNumber: "222" } });
  // Another device may have given the shop a new name meanwhile.
  for (const untyped of ["gstin", "tradeName", "legalName"]) expect(body).not.toHaveProperty(untyped);
});

test("a new device reads the address back as it was typed, also the parts that were left as they stood", async () => {
  const address = { ...addressFromLine("Indore"), state: "MP" };
  updateBusinessProfile(shop, { address }, "");
  await saveShopSettings(shop, { "address.addressLine1": "12 Sarafa", "address.postalCode": "452001" }, "");
  const [told] = bodiesTo("/api/tenants/settings");
  const typed = getBusinessProfile(shop)!.address;
  shop = newId("biz_settings");
  updateBusinessProfile(shop, { address: addressFromLine(String(told?.address)) }, "");
  answer = () => Response.json({ success: true, address: told?.address, profileFields: told?.fields });
  await hearShopProfile(shop);
  expect(getBusinessProfile(shop)!.address).toEqual(typed);
});

test("what is typed and saved while the server's answer is on its way is newer than that answer", async () => {
  updateBusinessProfile(shop, { businessName: "Asha", tagline: "Old" }, "");
  let arrive = (_: Response) => {};
  answer = () => new Promise<Response>((resolve) => (arrive = resolve)) as never;
  const heard = hearShopProfile(shop);
  answer = () => Response.json({ success: true });
  await saveShopSettings(shop, { tagline: "Sasta" }, "");
  arrive(Response.json({ success: true, tagline: "Old", fssai: "111" }));
  await heard;
  expect(getBusinessProfile(shop)).toMatchObject({ tagline: "Sasta", fssaiNumber: "111" });
});

test("GST preferences set at one till hold at the others", () => {
  saveGstPreferences(shop, { defaultSlabPercent: 12 });
  expect(header().gstBilling).toMatchObject({ defaultSlabPercent: 12, taxPreference: "EXCLUSIVE" });
  const others = { ...header().gstBilling!, defaultSlabPercent: 18, taxPreference: "INCLUSIVE" as const };
  RestaurantOmniEngine.syncRestaurantMeta(shop, { gstBilling: others });
  followGstPreferences(shop);
  expect(getGstBillingConfig(shop)).toEqual({ businessId: shop, ...others });
});

test("a GSTIN that an older version kept beside the preferences alone stays until it is removed", async () => {
  saveGstPreferences(shop, { gstin: "23ABCDE1234F1Z5" });
  // That version told the header an empty number with whatever else was saved.
  RestaurantOmniEngine.syncRestaurantMeta(shop, { gstin: "" });
  await saveShopSettings(shop, { tagline: "Sasta" }, "");
  expect(getGstBillingConfig(shop).gstin).toBe("23ABCDE1234F1Z5");
  await saveShopSettings(shop, { "taxSettings.gstin": "" }, "");
  expect(getGstBillingConfig(shop).gstin).toBe("");
});

test("a save lays only what was edited over what another screen has changed since, and an emptied address is gone", async () => {
  await saveShopSettings(shop, { businessName: "Asha", "address.city": "Indore" }, "");
  updateBusinessProfile(shop, { ownerMobile: "9826012345" }, "");
  await saveShopSettings(shop, { "address.city": "" }, "");
  expect(getBusinessProfile(shop)).toMatchObject({ businessName: "Asha", ownerMobile: "9826012345" });
  expect(header().address).toBe("");
});

test.each([
  [() => Response.json({ message: "Not yours" }, { status: 403 }), false, false],
  [() => Promise.reject(new TypeError("offline")) as never, false, true],
])("nothing counts as saved live that the server has not taken (case %#)", async (given, isSaved, isLogoSaved) => {
  answer = given;
  const outcome = await saveShopSettings(shop, { businessName: "Asha" }, "");
  expect(outcome).toEqual({
    isSaved,
    message: "Settings saved locally, but cloud sync returned an error. Click Save All Settings to retry.",
  });
  const picture = {
    fileName: "a.png",
    mimeType: "image/png",
    sizeBytes: 9,
    fileUrl: "data:colour",
    monoFileUrl: "data:mono",
  };
  const logo = await saveShopLogo(shop, { ...picture, width: 320, height: 180 }, "");
  expect(logo.isSaved).toBe(isLogoSaved);
  expect(header()).toMatchObject({ logoUrl: "data:colour", monoLogoUrl: "data:mono" });
  await showLogoOnBills(shop, false, "");
  expect([getBusinessProfile(shop)!.invoiceSettings.showLogo, header().showLogo]).toEqual([false, false]);
});

test("cleared test data leaves drawer, stock and khata as if nothing had been tried", async () => {
  beginOneAccount(shop);
  const rice = { id: "rice", name: "Chawal", category: "Kirana", unit: "Kg", buyingRate: 50, sellingRate: 60 };
  DukanStoreEngine.upsertStockItem({ ...rice, availableQty: 10, minStockLevel: 1 }, shop);
  const line = { id: "rice", name: "Chawal", price: 60, quantity: 4, unit: "Kg", gstRate: 0 };
  const sale = { items: [line], subTotal: 240, gstTotal: 0, grandTotal: 240, isGstBill: false };
  const person = { customerName: "Meena", customerPhone: "9826041200" };
  const paid = { paymentMode: "SPLIT", cashPaid: 40, upiPaid: 0, udhaarAmount: 200 } as const;
  DukanStoreEngine.addQuickBill({ ...sale, ...person, ...paid }, shop);
  const { id } = DukanStoreEngine.getState(shop).customers[0]!;
  DukanStoreEngine.collectUdhaarPayment(id, 150, "CASH", "", shop);
  DukanStoreEngine.collectUdhaarPayment(id, 50, "UPI", "", shop);
  DukanStoreEngine.addGallaMoneyIn(500, "", "", shop);
  DukanStoreEngine.addPettyExpense(30, "CHAI_SAMOSA", "", "GALLAH", undefined, shop);
  const owed = { items: [], paymentMode: "UDHAAR", cashPaid: 0, upiPaid: 0, udhaarAmount: 240 } as const;
  const onCredit = (customerName: string, customerPhone: string) =>
    DukanStoreEngine.addQuickBill({ ...sale, ...owed, customerName, customerPhone }, shop);
  const pay = async (
    { id: contractId, installments }: ReturnType<typeof planFromBill>,
    shownPaid: number,
    paymentMethod: "UPI" | "CASH",
  ) => {
    const payment = { contractId, installmentId: installments[0]!.id, shownPaid, paymentMethod, paidAmount: 50 };
    const receipt = { ...payment, receiptNumber: newId("RCP") };
    expect(await collectInstallmentAndSave(shop, receipt, { server: "leave out" })).toMatchObject({ success: true });
  };
  const running = planFromBill(shop, onCredit("Moti", "9826041201"), { tenureMonths: 2 });
  await pay(running, 0, "UPI");
  await pay(running, 50, "CASH");
  const returned = onCredit("Heera", "9826041202");
  await pay(planFromBill(shop, returned, { tenureMonths: 2 }), 0, "CASH");
  await changeBillWithPlan(shop, returned, () => DukanStoreEngine.voidQuickBill(returned.id, "Wapas", "Asha", shop));
  onCredit("Gopal", "9826041203");
  onCredit("Gopal", "9826041203");
  const { id: customerId, name: customerName, mobile: customerPhone } = peopleOf(shop).find(({ due }) => due === 480)!;
  const terms = { assetName: "Kursi", assetTotalAmount: 480, downPayment: 0, interestRatePercentage: 0 };
  await createContractAndSave({ tenantId: shop, customerId, customerName, customerPhone, ...terms }, newId("form"), {
    server: "leave out",
    takesUdhaar: true,
  });
  expect(trialBillsOf(shop)).toBe(5);
  await resetTestData(shop, "RESET DATA", { clearBills: true, clearUdhaar: true, clearExpenses: true } as ResetOptions);
  const { netCashBalance, netUpiBalance } = counterSummary(shop);
  const { stockOverrides, recycleBin } = DukanStoreEngine.getState(shop);
  expect([netCashBalance, netUpiBalance, stockOverrides.rice?.availableQty, recycleBin]).toEqual([0, 0, 10, []]);
  expect(peopleOf(shop).map(({ name, netOutstanding }) => [name, netOutstanding])).toEqual([
    ["Gopal", 0],
    ["Heera", 0],
    ["Moti", 0],
  ]);
  DukanStoreEngine.startNewDashboardDay(shop);
  expect(trialBillsOf(shop)).toBeUndefined();
});

test("trial bills go only after the server has agreed, and the numbers go on", async () => {
  const sell = () =>
    DukanStoreEngine.addQuickBill(
      {
        customerName: "",
        items: [{ id: "tea", name: "Tea", price: 10, quantity: 1, gstRate: 0 }],
        subTotal: 10,
        gstTotal: 0,
        grandTotal: 10,
        paymentMode: "CASH",
        cashPaid: 10,
        upiPaid: 0,
        udhaarAmount: 0,
        isGstBill: false,
      },
      shop,
    );
  const first = sell();
  const options = { clearBills: true, clearSuppliers: true } as ResetOptions;
  expect((await resetTestData(shop, "  ", options)).message).toContain("type RESET DATA");
  answer = () => Response.json({ message: "Wrong password" }, { status: 403 });
  expect(await resetTestData(shop, "x", options)).toEqual({ isSaved: false, message: "Wrong password" });
  expect(DukanStoreEngine.getState(shop).bills).toHaveLength(1);
  answer = () => Response.json({ success: true });
  expect((await resetTestData(shop, "RESET DATA", options)).isSaved).toBe(true);
  expect(DukanStoreEngine.getState(shop).bills).toEqual([]);
  expect(sell().billNumber).not.toBe(first.billNumber);
});

test("a reset that a full device could not keep is not called done", async () => {
  newBrowser();
  const program = await openTestWindow(() => import("./index.ts"));
  const put = vi.spyOn(IDBObjectStore.prototype, "put").mockImplementation(() => {
    throw new DOMException("", "QuotaExceededError");
  });
  const options = { clearBills: true, clearSuppliers: true } as ResetOptions;
  expect(await program.resetTestData(shop, "RESET DATA", options)).toMatchObject({
    isSaved: false,
    message: expect.stringContaining("This device is full"),
  });
  put.mockRestore();
});

test("goods without a rate of their own follow the shop's usual one, also once they were purchased", () => {
  const owner = { id: "asha", name: "Asha" };
  const filed = [undefined, 12].map((gstRate, at) => {
    const item = DukanStoreEngine.upsertStockItem({ name: `Bulb ${at}`, sellingRate: 95, gstRate }, shop);
    return productOfItem(shop, item, owner);
  });
  const taxes = () => filed.map((id) => productCatalogEngine.getProductById(shop, id)!.taxConfig);
  expect(taxes()).toMatchObject([{ gstRate: 5 }, { gstRate: 12 }]);
  const { taxType } = taxes()[0]!;
  const rename = (name: string, gstRate?: number) =>
    productCatalogEngine.updateProduct(shop, filed[0]!, { name, taxConfig: { taxType, gstRate } }, owner);
  rename("LED Bulb");
  // Set at this device or heard from another one: the page looks after each change.
  saveGstPreferences(shop, { defaultSlabPercent: 18 });
  followGstPreferences(shop);
  expect(taxes()).toMatchObject([{ gstRate: 18, cgstRate: 9 }, { gstRate: 12 }]);
  // Whoever says a rate means it, also where the shop's usual one is the same.
  rename("Bulb", 18);
  saveGstPreferences(shop, { defaultSlabPercent: 5 });
  followGstPreferences(shop);
  expect(taxes()).toMatchObject([{ gstRate: 18 }, { gstRate: 12 }]);

  // A new device has the goods before it hears how the shop taxes.
  const there = newId("shop_second_device");
  const taxConfig = { taxType, gstRate: 18, isUsualRate: true } as const;
  const bulb = {
    name: "Bulb",
    categoryId: "general",
    unitId: "unit_pcs",
    purchasePrice: 60,
    sellingPrice: 90,
    taxConfig,
  };
  productCatalogEngine.createProduct(there, bulb, owner);
  followGstPreferences(there);
  expect(productCatalogEngine.getBusinessProducts(there)).toMatchObject([{ taxConfig: { gstRate: 18 } }]);
  // What it hears then may be what it began with.
  const { businessId: _, ...heard } = getGstBillingConfig(there);
  RestaurantOmniEngine.syncRestaurantMeta(there, { gstBilling: heard });
  followGstPreferences(there);
  expect(productCatalogEngine.getBusinessProducts(there)).toMatchObject([{ taxConfig: { gstRate: 5 } }]);
});
