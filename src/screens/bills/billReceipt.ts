import {
  getReceiptShopHeader,
  type ReceiptPayload,
  restaurantReceipt,
  retailReceipt,
} from "../../engines/printing/index.ts";
import { DukanStoreEngine } from "../../utils/dukanStoreEngine/index.ts";
import { chargedGst, getGstBillingConfig } from "../../utils/gstBilling.ts";
import type { BusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { isRestaurantBill, type ListedBill } from "./listedBills.ts";

/** The slip of a stored bill; an invoice keeps its date, whatever is put right on it. */
export function billReceipt(bill: ListedBill, businessId: string, profile: BusinessProfile): ReceiptPayload {
  const header = getReceiptShopHeader(businessId);
  // Until its profile is filled in, a shop has the name it signed up with.
  // The slip names who made the bill, whoever prints it again.
  const cashierName = bill.createdByName || header.cashierName;
  const shop = { ...header, shopName: profile.businessName || header.shopName, cashierName };
  if (isRestaurantBill(bill)) return restaurantReceipt(bill, shop);
  const gst = chargedGst(bill.items, getGstBillingConfig(businessId).splitCgstSgst);
  const khataBalance = DukanStoreEngine.khataBalanceOf(bill, businessId);
  return retailReceipt(bill, { shop, khataBalance, gst });
}
