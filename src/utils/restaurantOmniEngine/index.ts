/**
 * The restaurant's working books: tables, kitchen tickets, bills, menu, khata, drawer, catering. Every screen reads
 * and changes them through this one object; each operation is one step, saved at once and carried to the server.
 */
import { verifyAdminSecurityPin } from "../adminSecurityPinEngine.ts";
import { getBills, markBillPrinted, settleTableBill, settleTableSplitBill } from "./bills.ts";
import { loadState } from "./books.ts";
import { addCategory, deleteCategory, getCategories, renameCategory, reorderCategories } from "./categories.ts";
import { connectBooks } from "./connectBooks.ts";
import { approveAllPendingBills, approveBill, rejectBill, softDeleteBill, updateBill } from "./corrections.ts";
import { openCounterSlot } from "./counterSlots.ts";
import { createEventOrder, deleteEventOrder, getEventOrders, recordEventPayment, updateEventOrder } from "./events.ts";
import { addKitchenExpense, getKitchenExpenses, softDeleteKitchenExpense, updateKitchenExpense } from "./expenses.ts";
import { getDashboardStats, getProfitSummary } from "./figures.ts";
import {
  addGallaMoneyIn,
  clearGallaWithPin,
  deleteGallaMoneyIn,
  getCarriedGallaBalance,
  startNewDashboardDay,
} from "./galla.ts";
import {
  addKhataCustomer,
  getKhataCustomers,
  recordKhataPayment,
  softDeleteKhataAccount,
  updateKhataCustomer,
} from "./khataAccounts.ts";
import { getKhataHolders } from "./khataHolders.ts";
import { getBillsByDay, getFigures, getSales, type RestaurantFigures } from "./ledgers.ts";
import {
  addDish,
  bulkImportMenuDishes,
  getMenu,
  moveDishToCategory,
  moveMenuDishRelative,
  reorderMenuDishes,
  softDeleteMenuDish,
  toggleDishAvailability,
  updateDish,
} from "./menu.ts";
import { getParcelOrdersSummary, recordOnlinePlatformOrder } from "./onlineOrders.ts";
import { syncOtherMoney, syncRawMaterialState, syncStaffPayrollState } from "./otherBooks.ts";
import { ensureCleanBlankTenant, resetRestaurantTestData } from "./reset.ts";
import { followShopProfile, setAdminSecurityPin, syncAdminSecurityPinMeta, syncRestaurantMeta } from "./shopHeader.ts";
import { followServer, getReadyToBill, pullFromServer } from "./sync.ts";
import {
  addTable,
  assignTableWaiter,
  getTables,
  releaseTableBooking,
  reserveTable,
  saveTableHeldOrder,
  setTableCustomer,
  syncTableDraftOccupancy,
  updateActiveTableItem,
  updateTableZone,
} from "./tables.ts";
import {
  bumpKotReady,
  claimTicket,
  getActiveKots,
  getTicketsOfTable,
  markKotServed,
  sendKotToKitchen,
  sendUnsentToKitchen,
  startPreparingKot,
} from "./tickets.ts";
import { getWaitingWhatsAppOrders, takeWhatsAppOrder } from "./whatsappOrders.ts";

export { toLocalDateKey } from "../../shared/days.ts";
export { FOOD_ICON_CATALOG, suggestFoodIcon } from "../../shared/foodIcons.ts";
export {
  followServerClock,
  getRestaurantOmniStorageKey,
  hasBooks,
  loadState,
  RESTAURANT_OMNI_UPDATED_EVENT,
  shopNowMs,
} from "./books.ts";
export { DEFAULT_RESTAURANT_MENU_CATEGORIES } from "./categories.ts";
export { keepTyped, openTableOf, rememberTable, typedFor } from "./counterMemory.ts";
export { hasFreeSlot, withoutSpareSlots } from "./counterSlots.ts";
export { createInitialState, resolveTableFloorZone, TABLE_FLOOR_ZONES } from "./floor.ts";
export type { TableKhata } from "./khataHolders.ts";
export { getTicketChanges } from "./kitchenChanges.ts";
export { goodsOfBill } from "./lateAtTables.ts";
export { paymentsOf, timeOfPayment } from "./ledgers.ts";
export { addLine, addLines, dishCost, dishPrice, isSameLine, plateName, sellsHalf } from "./lines.ts";
export { hasPlateCount } from "./merge/dishes.ts";
export { isBillCountedInTotals, partOfBill } from "./merge/khata.ts";
export { lateChangesIn } from "./merge/lateOrder.ts";
export * as recordFigures from "./merge/recordFigures.ts";
export { followRestoredKhata, saveState } from "./outsideChanges.ts";
export { PARCEL_MOVED_EVENT, type ParcelMoved } from "./ownPicks.ts";
export { isZomatoSwiggyOrderBill, resolveKitchenExpensePaymentMode, resolveOnlineOrderPlatform } from "./paidBy.ts";
export type * from "./payloads.ts";
export { QR_ORDER_ALERT_EVENT } from "./serverAnswers.ts";
/** Lines of orders that arrived after a table's bill was printed: pass them as pending lines when it is settled. */
export { linesAfterPrint, unsentLines } from "./slots.ts";
export { hasUnsent, knowsTime, whenPushed } from "./sync.ts";
export { dishKey, isCancelled, type TicketChange, wantedOn } from "./ticketLines.ts";
export type * from "./types.ts";
export { OMNI_BROADCAST_CHANNEL } from "./windows.ts";
export type { RestaurantFigures };

export const RestaurantOmniEngine = {
  ensureCleanBlankTenant,
  /** The books as they are now: a value that never changes, and the same one until something is booked. */
  getState: loadState,

  getTables,
  getMenu,
  getCategories,
  addCategory,
  renameCategory,
  reorderCategories,
  reorderMenuDishes,
  moveMenuDishRelative,
  moveDishToCategory,
  deleteCategory,
  addTable,
  openCounterSlot,
  updateTableZone,
  updateActiveTableItem,

  getBills,
  syncRestaurantMeta,
  followShopProfile,
  syncOtherMoney,
  syncRawMaterialState,
  syncStaffPayrollState,
  getActiveKots,
  followServer,
  pullFromServer,
  getKhataCustomers,
  getKhataHolders,
  getKitchenExpenses,

  reserveTable,
  releaseTableBooking,
  assignTableWaiter,
  setTableCustomer,
  saveTableHeldOrder,
  syncTableDraftOccupancy,
  sendKotToKitchen,
  sendUnsentToKitchen,
  getTicketsOfTable,
  getWaitingWhatsAppOrders,
  takeWhatsAppOrder,

  getReadyToBill,
  markBillPrinted,
  settleTableBill,
  settleTableSplitBill,
  updateBill,
  approveBill,
  approveAllPendingBills,
  rejectBill,
  softDeleteBill,

  claimTicket,
  startPreparingKot,
  bumpKotReady,
  markKotServed,

  toggleDishAvailability,
  addDish,
  bulkImportMenuDishes,
  resetRestaurantTestData,
  updateDish,

  recordKhataPayment,
  addKhataCustomer,
  addKitchenExpense,
  updateKitchenExpense,
  softDeleteKitchenExpense,
  softDeleteMenuDish,
  softDeleteKhataAccount,
  updateKhataCustomer,

  getProfitSummary,
  /** Of some days, with what was changed later and what the other books moved. */
  getFigures,
  getSales,
  getBillsByDay,
  getParcelOrdersSummary,
  getEventOrders,
  createEventOrder,
  updateEventOrder,
  recordEventPayment,
  deleteEventOrder,

  addGallaMoneyIn,
  deleteGallaMoneyIn,
  getDashboardStats,
  verifyAdminSecurityPin,
  setAdminSecurityPin,
  syncAdminSecurityPinMeta,
  getCarriedGallaBalance,
  clearGallaWithPin,
  startNewDashboardDay,
  recordOnlinePlatformOrder,
};

// Here everybody passes who uses these books, a screen as well as a suite or another tool: a repayment at the counter or a
// restored bill would be lost without a word where somebody forgot to say it.
connectBooks();
