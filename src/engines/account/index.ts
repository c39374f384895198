/**
 * The one account of a shop. Each event stands in one book; here they are added up, and whoever shows or quotes a sum asks
 * here. Screens, the assistant, instalments and the online store call:
 *
 * - `profitIn(shop, from, to)`: what was earned in some days, and what makes it up.
 * - `counterSummary(shop, day)`: the day's sales and purses, and the drawer now. `drawerOn(shop, day)` has the
 *   drawer of any evening.
 * - `debtors(shop)`, `duesOfShop(shop)`, `khataLines(shop, person)`: who owes what, and why. `collectFrom` takes money.
 * - `creditors(shop)`, `payablesOfShop(shop)`: whom the shop owes. `payTo` pays.
 * - `spendingOf(shop)`: what was spent, line by line.
 * - `onShelf(shop, product)`: what lies in the shop.
 * - `countedSales` and `moneyMovements` of `reports/records.ts`: every sale and every rupee, for reports.
 *
 * To move money of a new kind call `moveMoney` of the financial engine; it appears in all of these by itself.
 */
export { collectAndSave, collectFrom, whoCollects } from "./collect.ts";
export { drawerOn } from "./drawer.ts";
export { KHATA_EVENTS, khataLines, khataOf } from "./khata.ts";
export { counterSummary } from "./money.ts";
export { debtors, duesOfShop, findPerson, type Person, peopleOf } from "./people.ts";
export { PROFIT_EVENTS, profitIn } from "./profit.ts";
export { onShelf } from "./shelf.ts";
export { type SpendingLine, spendingOf } from "./spending.ts";
export { SUPPLIER_EVENTS, supplierLines } from "./supplierKhata.ts";
export { type Creditor, creditors, findSupplier, payAndSave, payablesOfShop, payTo, suppliersOf } from "./suppliers.ts";
