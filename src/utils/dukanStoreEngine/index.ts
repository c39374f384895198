/**
 * The working books of a retail counter: bills, cash drawer, petty expenses, udhaar khata, stock and recycle bin.
 * Each operation changes one business's books in a single step, then tells the sync queue and the activity log.
 * Without a tenant id it works on the business that is open.
 */
import { verifyAdminSecurityPin } from "../adminSecurityPinEngine.ts";
import { setAdminSecurityPin, syncAdminSecurityPinMeta } from "./adminPin.ts";
import {
  addQuickBill,
  getKhataHolders,
  keepsItsCredit,
  khataBalanceOf,
  khataWithoutBill,
  softDeleteQuickBill,
  unvoidQuickBill,
  updateQuickBill,
  voidQuickBill,
} from "./bills.ts";
import { ensureCleanBlankTenant, getActiveTenant, joinBooks, readBooks, setActiveTenant } from "./books.ts";
import { addMobileJob, addUsedCarDeal, setBusinessCategory } from "./extras.ts";
import {
  addGallaMoneyIn,
  addPettyExpense,
  clearGallaWithPin,
  deleteGallaMoneyIn,
  followClearance,
  softDeletePettyExpense,
  startNewDashboardDay,
  updatePettyExpense,
} from "./galla.ts";
import {
  emptyRecycleBin,
  getRecycleBin,
  permanentlyDeleteFromRecycleBin,
  pushToRecycleBin,
  registerExternalRestoreHandler,
  restoreFromRecycleBin,
} from "./recycleBin.ts";
import {
  answerJoins,
  linkProduct,
  priceGoods,
  receiveGoods,
  returnGoods,
  setPackSize,
  setUnit,
  shelveProducts,
} from "./shelving.ts";
import { adjustStockItem, getStockItemsForIndustry, restoreStock, upsertStockItem } from "./stock.ts";
import { getBillsByDay, getFigures, getSummary } from "./summary.ts";
import { hasClosedADay, resetTestData } from "./testData.ts";
import {
  addUdhaarDebit,
  collectUdhaarPayment,
  followRepayments,
  mirrorUdhaar,
  redateUdhaar,
  reverseUdhaarDebit,
  softDeleteUdhaarAccount,
  softDeleteUdhaarPayment,
  updateUdhaarAccount,
  updateUdhaarPayment,
} from "./udhaar.ts";

export { customerOfBill, isCounterBillCounted } from "./billRules.ts";
export { DUKAN_STORE_UPDATED_EVENT } from "./books.ts";
export { costOfBill, costOfLine } from "./costs.ts";
export { EXPENSE_LABELS } from "./galla.ts";
export { countOutsideKhatas, type KhataHolder, type OutsideKhata } from "./outsideKhata.ts";
export { countOutsideMoney, type OutsideMoney, type OutsideSale } from "./outsideMoney.ts";
export { isGoodsBought } from "./profit.ts";
export * as counterFigures from "./recordFigures.ts";
export { isOwnersExpense, isUpiExpense } from "./recordFigures.ts";
export type * from "./types.ts";

export const DukanStoreEngine = {
  setActiveTenant,
  getActiveTenant,
  ensureCleanBlankTenant,
  joinBooks,
  hasClosedADay,
  resetTestData,
  /** The books as they are now: a value that never changes, and the same one until something is booked. */
  getState: readBooks,
  getSummary,
  getFigures,
  getBillsByDay,
  getDashboardSummary: (tenantId?: string) => getSummary(tenantId),

  addQuickBill,
  updateQuickBill,
  voidQuickBill,
  unvoidQuickBill,
  softDeleteQuickBill,
  getKhataHolders,
  keepsItsCredit,
  khataBalanceOf,
  khataWithoutBill,

  addGallaMoneyIn,
  deleteGallaMoneyIn,
  addPettyExpense,
  updatePettyExpense,
  softDeletePettyExpense,
  startNewDashboardDay,
  clearGallaWithPin,
  followClearance,

  addUdhaarDebit,
  reverseUdhaarDebit,
  mirrorUdhaar,
  redateUdhaar,
  followRepayments,
  updateUdhaarAccount,
  softDeleteUdhaarAccount,
  collectUdhaarPayment,
  updateUdhaarPayment,
  softDeleteUdhaarPayment,

  getStockItemsForIndustry,
  restoreStock,
  upsertStockItem,
  adjustStockItem,
  linkProduct,
  answerJoins,
  receiveGoods,
  priceGoods,
  returnGoods,
  setPackSize,
  setUnit,
  shelveProducts,

  pushToRecycleBin,
  getRecycleBin,
  restoreFromRecycleBin,
  permanentlyDeleteFromRecycleBin,
  emptyRecycleBin,
  registerExternalRestoreHandler,

  setBusinessCategory,
  addUsedCarDeal,
  addMobileJob,

  verifyAdminSecurityPin,
  setAdminSecurityPin,
  syncAdminSecurityPinMeta,
};
