/** The day's closing: one calculation for the owner's page, the nightly report and its PDF. */
export { besideRecords, type MovedMoney } from "./besideRecords.ts";
export { cashLeftBy } from "./cashLeftBy.ts";
export { closingFigures, type DayBill, type DayEntries, type DayExpense, type DayRecovery } from "./closingFigures.ts";
export { dayBookFileName } from "./dayBookFileName.ts";
export { type DaySpan, deviceDay, indianDay, isWithin } from "./daySpan.ts";
export { clearedFrom, type DrawerBook, drawerOfDay } from "./drawerOfDay.ts";
export { billsOn, type RestaurantBooks, restaurantDay } from "./restaurantDay.ts";
export * from "./types.ts";
