/** What other engines are told of the restaurant's books, and where its changes go: all of it in one place. */
import { keepAdminPinCopyBy } from "../adminSecurityPinEngine.ts";
import { DukanStoreEngine } from "../dukanStoreEngine/index.ts";
import { readShopCopyBy } from "../printing/shopCopy.ts";
import { hasBooks, loadState, onChangeHere } from "./books.ts";
import { followRepayment } from "./counterRepayments.ts";
import { answerRestores } from "./recycleBin.ts";
import { syncAdminSecurityPinMeta } from "./shopHeader.ts";
import { passOn } from "./sync.ts";

export function connectBooks(): void {
  onChangeHere(passOn);
  DukanStoreEngine.followRepayments(followRepayment);
  answerRestores();
  keepAdminPinCopyBy("restaurant", (businessId) => loadState(businessId).restaurantMeta, syncAdminSecurityPinMeta);
  readShopCopyBy((businessId) => (hasBooks(businessId) ? loadState(businessId).restaurantMeta : undefined));
}
