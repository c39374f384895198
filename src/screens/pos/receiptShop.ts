import { getReceiptShopHeader } from "../../engines/printing/index.ts";
import { getEffectiveAuthSession } from "../../utils/apiBase.ts";

/**
 * The shop's part of a slip, as it stands when one is printed. Until its profile is filled in, a shop has the name it
 * signed up with; its trade's own line is about this counter's software, and nothing for a customer to read.
 */
export function receiptShop(businessId: string, trade: { name: string }) {
  const tenant = getEffectiveAuthSession()?.tenant;
  const signedUpAs = tenant?.id === businessId ? tenant.tradeName || tenant.legalName : undefined;
  return { shop: getReceiptShopHeader(businessId), unnamedShop: { name: signedUpAs || trade.name } };
}
