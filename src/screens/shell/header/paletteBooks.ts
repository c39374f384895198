/** What the search finds in the shop's books: customers, bills and items, a few of each. */
import type { RawMaterial } from "../../../engines/kitchen/kitchenInventoryTypes.ts";
import { groupIndian } from "../../../shared/money.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngineSession.ts";
import type { QuickBill, StockItem, UdhaarAccount } from "../../../utils/dukanStoreEngine/index.ts";
import type { MenuDish, RestaurantBill, RestaurantKhataCustomer } from "../../../utils/restaurantOmniEngine/types.ts";

/** The books as the engines hand them out. They are only read, and bills only as far as the search has to. */
export interface SearchableBooks {
  customers: readonly UdhaarAccount[];
  khataCustomers: readonly RestaurantKhataCustomer[];
  counterBills: readonly QuickBill[];
  restaurantBills: readonly RestaurantBill[];
  dishes: readonly MenuDish[];
  stock: readonly StockItem[];
  rawMaterials: readonly RawMaterial[];
}

export interface FoundCustomer {
  id: string;
  name: string;
  phone: string;
  due: number;
}
export interface FoundBill {
  id: string;
  number: string;
  customer: string;
  total: number;
  target: string;
}
export interface FoundItem {
  id: string;
  name: string;
  sub: string;
  target: string;
}

const mostCustomers = 6;
const mostBills = 6;
const mostItems = 8;

type Person = Pick<ActiveStaffSession, "mode" | "canAccessBilling" | "canAccessStock" | "canAccessKhata">;

export function searchBooks(query: string, books: SearchableBooks, person: Person) {
  const isStaff = person.mode === "STAFF";
  const fits = (...texts: (string | undefined)[]) => texts.some((text) => text?.toLowerCase().includes(query));
  return {
    customers: isStaff && !person.canAccessKhata ? [] : findCustomers(books, fits),
    bills: isStaff && !person.canAccessBilling ? [] : findBills(books, fits, isStaff),
    items: findItems(books, fits, isStaff, person.canAccessStock),
  };
}

type Fits = (...texts: (string | undefined)[]) => boolean;

/** Somebody known to both books is listed once, at the counter's place, with what the restaurant's khata says. */
function findCustomers({ customers, khataCustomers }: SearchableBooks, fits: Fits): FoundCustomer[] {
  const found = new Map<string, FoundCustomer>();
  for (const { id, name, phone = "", totalUdhaar } of [...customers, ...khataCustomers]) {
    if (fits(name, phone)) found.set(id, { id, name, phone, due: totalUdhaar || 0 });
  }
  return [...found.values()].slice(0, mostCustomers);
}

function findBills({ counterBills, restaurantBills }: SearchableBooks, fits: Fits, isStaff: boolean): FoundBill[] {
  const counter = firstOf(counterBills, mostBills, (bill) => fits(bill.billNumber, bill.customerName));
  const restaurant = firstOf(restaurantBills, mostBills - counter.length, (bill) =>
    fits(bill.billNumber, bill.customerName, bill.tableLabel),
  );
  return [
    ...counter.map((bill) => ({
      id: bill.id,
      number: bill.billNumber,
      customer: bill.customerName,
      total: bill.grandTotal,
      target: isStaff ? "sales-pos" : "sales-invoices",
    })),
    ...restaurant.map((bill) => ({
      id: bill.id,
      number: bill.billNumber,
      customer: bill.customerName || bill.tableLabel,
      total: bill.grossTotal,
      target: "sales-pos",
    })),
  ];
}

function findItems(books: SearchableBooks, fits: Fits, isStaff: boolean, canAccessStock: boolean): FoundItem[] {
  const dishes = books.dishes
    .filter(({ name, category }) => fits(name, category))
    .map(({ id, name, category, fullPrice }) => ({
      id,
      name,
      sub: `${category} · Full ₹${groupIndian(fullPrice)}`,
      target: canAccessStock ? "restaurant-menu:READY_MENU" : "sales-pos",
    }));
  const stock = books.stock
    .filter(({ name, category }) => fits(name, category))
    .map(({ id, name, category, availableQty, unit }) => ({
      id,
      name,
      sub: `${category} · Stock ${availableQty} ${unit}`,
      target: isStaff ? "sales-pos" : "inventory",
    }));
  const materials = books.rawMaterials
    .filter(({ name, masalaName }) => fits(name, masalaName))
    .map(({ id, name, masalaName, availableQty, unit }) => ({
      id,
      name: masalaName ? `${name} (${masalaName})` : name,
      sub: `Kachha Maal · ${availableQty} ${unit}`,
      target: "restaurant-menu:KACHHA_MAAL",
    }));
  return [...dishes, ...stock, ...materials].slice(0, mostItems);
}

/** Stops at the last record that is needed, because years of bills stand behind it. */
function firstOf<T>(records: readonly T[], count: number, fits: (record: T) => boolean): T[] {
  const found: T[] = [];
  for (const record of records) {
    if (found.length >= count) break;
    if (fits(record)) found.push(record);
  }
  return found;
}
