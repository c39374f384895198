/** The books of a busy shop after a year: 200 bills a day, 500 items, regular customers with udhaar. Always the same. */
import type {
  DukanState,
  PettyExpense,
  QuickBill,
  StockItem,
  UdhaarAccount,
  UdhaarPayment,
} from "../../../src/utils/dukanStoreEngine/types.ts";

export interface ShopSize {
  days: number;
  billsADay: number;
  items: number;
  customers: number;
}

/**
 * Comes to 73,000 bills, 1,460 expenses and 3,650 payments of udhaar.
 */
export const busyYear: ShopSize = { days: 365, billsADay: 200, items: 500, customers: 400 };

const dayMs = 24 * 3600 * 1000;
/** The newest bill is an hour old, so that screens of today have something to show. */
const hourAgo = (): number => Date.now() - 3600 * 1000;

/**
 * One set of dice is thrown for items, customers, bills, expenses and payments in turn, so another
 * throw anywhere changes all figures after it. Amounts are the same in every run; dates follow the
 * last bill, which by default moves with the clock.
 */
export function booksOfBusyShop(size: ShopSize = busyYear, lastBillAt = hourAgo()): DukanState {
  const dice = seededDice(2026);
  const items = Array.from({ length: size.items }, (_, at) => stockItem(at, dice));
  const customers = Array.from({ length: size.customers }, (_, at) => customer(at, lastBillAt, dice));
  const count = size.days * size.billsADay;
  // With 200 bills a day one comes every 432,000 ms, a little over seven minutes, day and night.
  // At least 1 is taken, so that a shop without bills doesn't divide by zero.
  const spacing = dayMs / Math.max(size.billsADay, 1);
  // Newest first: position 0 gets the highest number and the time of the last bill, and the final
  // one gets number 1. The highest number is thus also the last bill sequence of the state.
  const bills = Array.from({ length: count }, (_, at) =>
    bill(count - at, new Date(lastBillAt - at * spacing).toISOString(), items, customers, dice),
  );
  return {
    openingCash: 2000,
    moneyInEntries: [],
    gallaClearances: [],
    lastBillSequence: count,
    bills,
    expenses: Array.from({ length: size.days * 4 }, (_, at) => expense(at, lastBillAt - (at * dayMs) / 4, dice)),
    customers,
    udhaarPayments: Array.from({ length: size.days * 10 }, (_, at) =>
      payment(at, lastBillAt - (at * dayMs) / 10, customers, dice),
    ),
    stockOverrides: Object.fromEntries(items.map((item) => [item.id, item])),
    stockValue: 0,
    stockCount: 0,
    lowStockItemsCount: 0,
    usedCars: [],
    mobileJobs: [],
    recycleBin: [],
    businessCategory: "RETAIL",
  };
}

type Dice = (sides: number) => number;

/**
 * The product stays below 2^53, so it is exact and the row of throws is the same everywhere. From
 * 2026 the first state is 97,797,046, which for 200 sides gives 46, so the first item is bought at
 * 66. A seed of 0 would give 0 for ever.
 */
function seededDice(seed: number): Dice {
  let state = seed;
  return (sides) => {
    state = (state * 48271) % 2147483647;
    return state % sides;
  };
}

const goods = ["Basmati Rice", "Toor Dal", "Mustard Oil", "Atta", "Sugar", "Tea", "Ghee", "Soap", "Biscuit", "Masala"];
const people = ["Asha", "Ravi", "Imran", "Meena", "Joseph", "Gurpreet", "Lakshmi", "Sanjay", "Farah", "Deepak"];

/**
 * The number in the name goes up after each round of the ten goods: item 0 is Basmati Rice 1, item
 * 10 is Basmati Rice 2 and item 499 is Masala 50.
 */
const stockItem = (at: number, dice: Dice): StockItem => ({
  id: `stk_${at}`,
  name: `${goods[at % goods.length]} ${1 + Math.floor(at / goods.length)}`,
  category: "Grocery",
  buyingRate: 20 + dice(200),
  sellingRate: 30 + dice(300),
  availableQty: 100_000,
  minStockLevel: 5,
  unit: "Pc",
});

/**
 * The phone is 98 and eight digits, from 9810000000 on, so each customer has a number of ten
 * digits that no other has.
 */
const customer = (at: number, lastBillAt: number, dice: Dice): UdhaarAccount => ({
  id: `cust_${at}`,
  name: `${people[at % people.length]} ${at}`,
  phone: `98${String(10_000_000 + at)}`,
  totalUdhaar: dice(5000),
  totalUdhaarGiven: 20_000,
  totalPaid: 15_000,
  udhaarGivenAt: new Date(lastBillAt - dice(90) * dayMs).toISOString(),
  billItemNote: "Counter Udhaar Ledger",
  billHistory: [],
  lastBillDate: "Today",
});

function bill(sequence: number, at: string, stock: StockItem[], customers: UdhaarAccount[], dice: Dice): QuickBill {
  // One to four lines, and the same item may come twice. Without stock the dice answer NaN, which
  // finds no item, so the filter leaves a bill with no lines and a total of 0.
  const lines = Array.from({ length: 1 + dice(4) }, () => stock[dice(stock.length)]).filter(
    (item) => item !== undefined,
  );
  const items = lines.map(({ id, name, sellingRate }) => ({
    id,
    name,
    price: sellingRate,
    quantity: 1 + dice(3),
    gstRate: 0,
  }));
  const total = items.reduce((sum, { price, quantity }) => sum + price * quantity, 0);
  // Two sides of six are cash, three are UPI and one is udhaar, so of 200 bills a day about 33 are
  // on credit. The whole total goes to just one of the three paid amounts below.
  const paymentMode = (["CASH", "CASH", "UPI", "UPI", "UPI", "UDHAAR"] as const)[dice(6)]!;
  // Only udhaar needs a known buyer. Without customers the dice get one side and answer 0, which
  // finds nobody, and the bill falls back to the walk-in name without a phone.
  const buyer = paymentMode === "UDHAAR" ? customers[dice(customers.length || 1)] : undefined;
  return {
    id: `bill_${sequence}`,
    billNumber: `BILL-${1000 + sequence}`,
    customerName: buyer?.name ?? "Walk-in Customer",
    ...(buyer && { customerPhone: buyer.phone }),
    items,
    subTotal: total,
    discountAmount: 0,
    gstTotal: 0,
    grandTotal: total,
    paymentMode,
    cashPaid: paymentMode === "CASH" ? total : 0,
    upiPaid: paymentMode === "UPI" ? total : 0,
    udhaarAmount: paymentMode === "UDHAAR" ? total : 0,
    isGstBill: false,
    createdByName: "Shop Owner",
    createdByRole: "OWNER",
    actorLabel: "Admin (Shop Owner)",
    createdAt: at,
  };
}

/**
 * The caller spaces these six hours apart, back from the last bill; amounts run from 20 to 419.
 */
const expense = (at: number, time: number, dice: Dice): PettyExpense => ({
  id: `exp_${at}`,
  createdAt: new Date(time).toISOString(),
  amount: 20 + dice(400),
  category: "CHAI_NASHTA",
  categoryLabel: "Chai / Nashta",
  paymentSource: "GALLAH",
  paidBy: "Gallay Ka Cash",
  addedByName: "Shop Owner",
  addedByRole: "OWNER",
  actorLabel: "Admin (Shop Owner)",
});

/**
 * The caller spaces these 2.4 hours apart. Any customer may be drawn, whether or not a bill of
 * theirs was on credit; with no customers at all the id, name and phone are empty.
 */
function payment(at: number, time: number, customers: UdhaarAccount[], dice: Dice): UdhaarPayment {
  const { id = "", name = "", phone = "" } = customers[dice(customers.length || 1)] ?? {};
  return {
    id: `upay_${at}`,
    customerId: id,
    customerName: name,
    customerPhone: phone,
    amountPaid: 100 + dice(900),
    paymentMode: "CASH",
    remainingBalanceAfter: dice(4000),
    paidAt: new Date(time).toISOString(),
    note: "Udhaar Jama via CASH",
  };
}
