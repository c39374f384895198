/** What the search finds in the shop's books: customers, bills and items, a few of each. */

import type { Person as Debtor } from "../../../engines/account/people.ts";
import type { RawMaterial } from "../../../engines/rawMaterials/kitchenInventoryTypes.ts";
import { groupIndian } from "../../../shared/money.ts";
import { isService } from "../../../shared/units.ts";
import type { ActiveStaffSession } from "../../../utils/counterStaffEngine/session.ts";
import type { QuickBill, StockItem } from "../../../utils/dukanStoreEngine/index.ts";
import type { MenuDish, RestaurantBill } from "../../../utils/restaurantOmniEngine/types.ts";

type AnyBill = QuickBill | RestaurantBill;

/** The books as the engines hand them out. They are only read. */
export interface SearchableBooks {
  /** Everybody with a khata, once. */
  people: readonly Pick<Debtor, "id" | "name" | "mobile" | "due">[];
  /** The counter's, then the restaurant's. */
  bills: readonly AnyBill[];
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
  target: "sales-pos" | "sales-invoices";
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

export function searchBooks(query: string, books: Omit<SearchableBooks, "bills">, person: Person) {
  const isStaff = person.mode === "STAFF";
  const fits = fitsTo(query);
  return {
    customers: isStaff && !person.canAccessKhata ? [] : findCustomers(books, fits),
    items: findItems(books, fits, isStaff, person.canAccessStock),
  };
}

/** Bills are looked through piece by piece, because years of them stand here: this tells which one is meant. */
export function billSearch(query: string, person: Person): ((bill: AnyBill) => boolean) | undefined {
  if (!query || (person.mode === "STAFF" && !person.canAccessBilling)) return undefined;
  const fits = fitsTo(query);
  return (bill) =>
    "tableLabel" in bill
      ? fits(bill.billNumber, bill.customerName, bill.tableLabel)
      : fits(bill.billNumber, bill.customerName, bill.invoiceNumber) ||
        !!bill.items?.some(({ detail }) => fits(detail));
}

export const showBills = (bills: readonly AnyBill[], person: Person): FoundBill[] =>
  bills.slice(0, mostBills).map((bill) => ({
    id: bill.id,
    number: bill.billNumber,
    ...("grossTotal" in bill
      ? { customer: bill.customerName || bill.tableLabel, total: bill.grossTotal }
      : { customer: bill.customerName, total: bill.grandTotal }),
    target: person.mode === "STAFF" ? "sales-pos" : "sales-invoices",
  }));

const fitsTo =
  (query: string): Fits =>
  (...texts) =>
    texts.some((text) => text?.toLowerCase().includes(query));

type Fits = (...texts: (string | undefined)[]) => boolean;

const findCustomers = ({ people }: Pick<SearchableBooks, "people">, fits: Fits): FoundCustomer[] =>
  people
    .filter(({ name, mobile }) => fits(name, mobile))
    .slice(0, mostCustomers)
    .map(({ id, name, mobile: phone, due }) => ({ id, name, phone, due: Math.max(0, due) }));

function findItems(
  books: Omit<SearchableBooks, "bills">,
  fits: Fits,
  isStaff: boolean,
  canAccessStock: boolean,
): FoundItem[] {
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
      sub: isService(unit) ? category : `${category} · Stock ${availableQty} ${unit}`,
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
