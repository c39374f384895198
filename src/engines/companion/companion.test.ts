/*
 * Tries the played phone through its client: who gets an answer, how a sale is totalled, and how
 * the shop counter's udhaar reaches it. The phone's state lives in module memory and is begun anew
 * before each test, so every test sets up its own session. A session carries one business id, and
 * the client compares the id in a call with it before it answers. The last test writes through the
 * counter's engine and reads through the phone, which shows that both draw on the same dues.
 */
import { beforeEach, expect, test } from "vitest";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import {
  MobileApiClient as client,
  createMobileSession,
  getMobileSession,
  type MobileSale,
  phone,
  setMobileNetworkState,
  setMobileSessionScope,
} from "./index.ts";

beforeEach(phone.beginAnew);

/**
 * The totals of 1 are deliberately wrong: two at 100 with 18% tax come to 236, so an answer that
 * trusted them would show.
 */
const sale = (more: Partial<MobileSale> = {}): MobileSale => ({
  items: [
    {
      productId: "p",
      productName: "Atta",
      sku: "",
      price: 100,
      quantity: 2,
      taxRate: 18,
      taxAmount: 1,
      total: 1,
      unit: "PCS",
    },
  ],
  subtotal: 1,
  taxTotal: 1,
  discountAmount: 0,
  discountType: "FIXED",
  grandTotal: 1,
  paymentMode: "UPI",
  ...more,
});

test("the phone answers only for the shop that is signed in on it", async () => {
  // With no session there is nothing to move to another branch, so the answer is false and no
  // session is made.
  expect(setMobileSessionScope("b", "c")).toBe(false);
  expect(await client.request("api/sales")).toMatchObject({ error: { code: "UNAUTHORIZED", status: 401 } });
  await createMobileSession("biz_test_mine");
  const codes = await Promise.all([
    client.getDashboardSummary("biz_test_other"),
    client.getSales("biz_test_other"),
    client.submitPosSale("biz_test_other", sale()),
    client.getProducts("biz_test_other"),
    client.getRestaurantOrders("biz_test_other"),
    client.sendWhatsAppInvoice("biz_test_other", "inv_1"),
  ]);
  // Promise.all keeps the order of the calls, so the codes line up with them. The same mismatch of
  // shops has three different codes, depending on the method asked.
  expect(codes.map(({ error }) => error?.code)).toEqual([
    "UNAUTHORIZED",
    "FORBIDDEN",
    "UNAUTHORIZED",
    ...Array(3).fill("FORBIDDEN_CROSS_TENANT"),
  ]);
  expect((await client.getDashboardSummary("biz_test_mine")).data?.todaySales).toBe(18450);

  // Somebody else's alert stays unread.
  await client.markNotificationRead("push_notif_001");
  // Signing in again replaces the session but leaves the notifications alone, so these flags show
  // what the other shop's attempt did to them.
  await createMobileSession();
  expect((await client.getNotifications("biz_delhi_retail_01")).data?.map(({ isRead }) => isRead)).toEqual([
    false,
    false,
    true,
  ]);
});

test("a bill is worked out anew, whatever totals it carries", async () => {
  // Asking for the session also makes the default one, without which the sales below would be
  // refused.
  const { businessId } = getMobileSession();
  setMobileNetworkState("OFFLINE");
  const net = async (more?: Partial<MobileSale>) =>
    (await client.submitPosSale(businessId, sale(more))).data?.summary.netPayable;
  expect(await net()).toBe(236);
  // The 10% is taken from the 200 before tax and the tax stays at 36: 200 + 36 - 20 = 216.
  expect(await net({ discountAmount: 10, discountType: "PERCENTAGE" })).toBe(216);
  expect(await client.submitPosSale(businessId, sale({ items: [] }))).toMatchObject({ error: { status: 422 } });
});

test("whoever has udhaar at the counter is among the customers, as among the dues", async () => {
  const shop = "biz_test_counter";
  counter.addUdhaarDebit({ customerName: "Imran", customerPhone: "9893041000", amount: 250 }, shop);
  await createMobileSession(shop);
  expect((await client.getCustomers(shop, "imr")).data).toMatchObject([{ name: "Imran" }]);
  expect((await client.getReceivables(shop)).data).toMatchObject([{ outstandingAmount: 250 }]);
});
