import { expect, test } from "vitest";
import { prepend, replaced, without } from "../../shared/lists.ts";
import type { QuickBill } from "../../utils/dukanStoreEngine/index.ts";
import type { RestaurantBill } from "../../utils/restaurantOmniEngine/index.ts";
import { BillBook } from "./billBook.ts";
import { type BillFilter, billMatcher } from "./listedBills.ts";
import { entryMatcher, moneyEntries } from "./moneyEntries.ts";

const at = (minute: number) => `2026-12-26T10:${String(minute).padStart(2, "0")}:00.000Z`;
const retail = (billNumber: string, minute: number, more: Partial<QuickBill> = {}) =>
  ({
    billNumber,
    createdAt: at(minute),
    customerName: "Guest",
    paymentMode: "CASH",
    grandTotal: 100,
    ...more,
  }) as QuickBill;
const table = (billNumber: string, minute: number, more: Partial<RestaurantBill> = {}) =>
  ({
    billNumber,
    createdAt: at(minute).replace("00.000Z", "30.000Z"),
    tableLabel: "T-1",
    paymentMode: "UPI",
    grossTotal: 40,
    ...more,
  }) as RestaurantBill;

const counterBills = [
  retail("B4", 1, { customerPhone: "9826011876", actorLabel: "Admin (Asha)" }), // restored: older than what follows
  retail("B3", 9, {
    approvalStatus: "REJECTED",
    items: [{ id: "p", name: "Phone", price: 100, quantity: 1, detail: "IMEI 350000000000011" }],
  }),
  retail("B2", 5, { customerName: "Sunita", invoiceNumber: "ZR-KIRANA-549036" }),
];
const tableBills = [table("K2", 7, { approvalStatus: "PENDING_APPROVAL", khataCustomerName: "Imran" }), table("K1", 3)];
const book = new BillBook();
const listed = book.follow(counterBills, tableBills);
const all: BillFilter = { validity: "ALL", paymentMode: "ALL", actor: "ALL", search: "" };
const found = (filter: Partial<BillFilter>) =>
  listed.bills.filter(billMatcher({ ...all, ...filter }) ?? (() => true)).map(({ billNumber }) => billNumber);

test("bills of both counters stand in one list, newest first, and are joined once", () => {
  expect(found({})).toEqual(["B3", "K2", "B2", "K1", "B4"]);
  expect(book.follow(counterBills, tableBills)).toBe(listed);
});

test("voided and waiting bills are listed and not counted", () => {
  expect(listed).toMatchObject({ void: 1, pending: 1, total: 240, actors: ["Admin (Asha)", "Admin"] });
});

test("following bill after bill ends where looking at everything does", () => {
  const following = new BillBook();
  let [counter, tables]: [readonly QuickBill[], readonly RestaurantBill[]] = [[], []];
  const step = (next: typeof counter, nextTables = tables) => {
    [counter, tables] = [next, nextTables];
    const { actors, ...followed } = following.follow(counter, tables);
    const { actors: allActors, ...whole } = new BillBook().follow(counter, tables);
    expect(followed).toEqual(whole);
    expect([...actors].sort()).toEqual([...allActors].sort());
  };
  const many = Array.from({ length: 60 }, (_, minute) => retail(`M${minute}`, 59 - minute));
  step(many);
  step(prepend(retail("first", 59), counter));
  step(prepend(retail("old", 40), counter));
  step(counter, tableBills);
  step(prepend(retail("new", 59, { grandTotal: 0.1, actorLabel: "Waiter (Ravi)" }), counter));
  step(replaced(counter, many[30]!, { ...many[30]!, approvalStatus: "REJECTED" }));
  step(without(counter, counter[0]!), prepend(table("K3", 8), tables));
  step(prepend(retail("restored", 2), counter));
  step([]);
});

test.each<[Partial<BillFilter>, string[]]>([
  [{ validity: "VOID" }, ["B3"]],
  [{ validity: "VALID", paymentMode: "CASH" }, ["B2", "B4"]],
  [{ actor: "Admin (Asha)" }, ["B4"]],
  [{ search: " imran" }, ["K2"]],
  [{ search: "98260" }, ["B4"]],
  [{ search: "549036" }, ["B2"]],
  [{ search: "350000000000011" }, ["B3"]],
  [{ search: "t-1", paymentMode: "UPI" }, ["K2", "K1"]],
])("finds bills by %o", (filter, numbers) => expect(found(filter)).toEqual(numbers));

test("a mobile finds the collection that names it", () => {
  const entries = moneyEntries({
    expenses: [{ id: "e", createdAt: at(1), categoryLabel: "Petrol", paidBy: "UPI", amount: 60 } as never],
    kitchenExpenses: [{ id: "k", createdAt: at(3), categoryLabel: "Gas", note: "", amount: 90 } as never],
    udhaarPayments: [
      {
        id: "u",
        paidAt: at(2),
        customerName: "Imran",
        customerPhone: "9752060314",
        note: "",
        amountPaid: 500,
      } as never,
    ],
  });
  expect(entries.map(({ title, subtitle }) => `${title}, ${subtitle}`)).toEqual([
    "Kitchen: Gas, Kitchen Kharcha",
    "Udhaar Jama: Imran, 9752060314",
    "Expense: Petrol, UPI",
  ]);
  expect(entries.filter(entryMatcher({ actor: "ALL", search: "97520" })!).map(({ id }) => id)).toEqual(["u"]);
});
