import {
  counterReceipt,
  getReceiptShopHeader,
  type ReceiptPayload,
  restaurantReceipt,
} from "../../engines/printing/index.ts";
import type { BusinessProfile } from "../../utils/onboardingEngine/index.ts";
import { isOnlineBill, isRestaurantBill, type ListedBill } from "./listedBills.ts";

/** The slip of a stored bill; an invoice keeps its date, whatever is put right on it. */
export function billReceipt(bill: ListedBill, businessId: string, profile: BusinessProfile): ReceiptPayload {
  const header = getReceiptShopHeader(businessId);
  // Until its profile is filled in, a shop has the name it signed up with.
  // The slip names who made the bill, whoever prints it again.
  const cashierName = bill.createdByName || header.cashierName;
  const shop = { ...header, shopName: profile.businessName || header.shopName, cashierName };
  if (isRestaurantBill(bill)) return restaurantReceipt(bill, shop);
  const receipt = counterReceipt(businessId, bill, { shop });
  // It has no number among the shop's tax invoices.
  return isOnlineBill(bill) ? { ...receipt, billTypeLabel: "ONLINE ORDER" } : receipt;
}
