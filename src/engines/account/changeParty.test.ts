/*
 * Checks that a person or vendor whose name, mobile or limit changes in one khata stays one party
 * with one balance in the others. The tests fill the khatas through their own engines, without
 * mocks, make the change through changeCustomer, changeAccount, changeSupplier or binAccount, and
 * then read the merged result from debtors or creditors, or from the plans and the tables' khata.
 * State is not reset between tests, so most take a business id of their own. Two share one id, but
 * the first fills it with customers and the other with suppliers.
 */
import { expect, test } from "vitest";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import { DukanStoreEngine as counter } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine as tables } from "../../utils/restaurantOmniEngine/index.ts";
import { planFromBill } from "../emi/billPlans.ts";
import { EmiEngine } from "../emi/index.ts";
import { findDebtor, getPendingUdhaar } from "../messageRounds/index.ts";
import { RawMaterialSupplierEngine as vendors } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { receivablesEngine } from "../receivables/index.ts";
import { supplierEngine } from "../suppliers/index.ts";
import { binAccount, changeAccount, changeCustomer, changeSupplier } from "./changeParty.ts";
import { giveCredit } from "./giveCredit.ts";
import { debtors } from "./people.ts";
import { creditors } from "./suppliers.ts";

const shop = "biz_renamed";
const asha = { id: "u1", name: "Asha", role: "CLIENT_ADMIN" };
/**
 * Whole rows are compared, so a person who had split in two would show up as an extra row and not
 * merely as a wrong sum.
 */
const dues = () => debtors(shop).map(({ name, mobile, due, creditLimit }) => [name, mobile, due, creditLimit]);

test("whoever is renamed stays one person with one due, in whichever khata it was done", () => {
  const credit = { customerName: "Ramesh", customerPhone: "9826041200", amount: 700 };
  const account = counter.addUdhaarDebit(credit, shop)!;
  const promise = { customerId: account.id, promisedAmount: 700, promiseDate: "2026-12-31", actorUser: asha };
  receivablesEngine.recordPromiseToPay(shop, promise);
  // Known to the counter alone, he gets a record of his own.
  const limited = { name: "Ramesh Verma", mobile: "9826041209", creditLimit: 2000 };
  // No office record exists yet, so this goes through createCustomer and then writes the new name
  // and phone to the counter's account. The 700 stays at the counter, while the limit of 2000
  // comes with the new record.
  expect(changeCustomer(shop, asha, account.id, limited)).toMatchObject({ success: true });
  expect(dues()).toEqual([["Ramesh Verma", "9826041209", 700, 2000]]);

  // The promise was recorded under the counter account's id, before he had a record. It must still
  // be found by the id that debtors gives him now.
  expect(receivablesEngine.getPromisesToPay(shop, debtors(shop)[0]!.id)).toHaveLength(1);

  const [ramesh] = customerEngine.getAllCustomers(shop);
  // This debit stands in the office khata only, so the due becomes 700 + 300 = 1000 and shows that
  // both khatas are added up for one person.
  customerEngine.postCustomerLedgerEntry(shop, { customerId: ramesh!.id, debit: 300, credit: 0 });
  expect(changeCustomer(shop, asha, ramesh!.id, { mobile: "9826041201" })).toMatchObject({ success: true });
  expect(dues()).toEqual([["Ramesh Verma", "9826041201", 1000, 2000]]);

  // Read afresh, because changeAccount compares what was typed with the account it is handed to
  // decide whether the person's other khatas need the change.
  const now = counter.getState(shop).customers[0]!;
  const typed = { name: "Ramesh V", phone: "9826041202", billItemNote: "", totalUdhaarGiven: now.totalUdhaarGiven };
  expect(changeAccount(shop, asha, now, typed)).toBeUndefined();
  expect(dues()).toEqual([["Ramesh V", "9826041202", 1000, 2000]]);
  // The office record is updated first and refuses the short number, so changeAccount returns that
  // error before it writes to the counter. In the other order the two khatas would be left with
  // different numbers.
  expect(changeAccount(shop, asha, counter.getState(shop).customers[0]!, { ...typed, phone: "98260" })).toMatch(
    /mobile/i,
  );
  expect(dues()).toEqual([["Ramesh V", "9826041202", 1000, 2000]]);
});

test("two who share a mobile from now on each owe what they owed, in both khatas", () => {
  const family = "biz_one_mobile";
  const kavita = { name: "Kavita", mobile: "9826051000" };
  const sushila = { name: "Sushila", mobile: "9826051001" };
  for (const { name, mobile } of [kavita, sushila])
    counter.addUdhaarDebit({ customerName: name, customerPhone: mobile, amount: 400 }, family);
  // The credits differ on purpose: 400 - 200 leaves Sushila 200 and 400 - 100 leaves Kavita 300.
  // With equal amounts, records swapped between the two would go unnoticed.
  for (const [who, credit] of [
    [sushila, 200],
    [kavita, 100],
  ] as const) {
    const made = customerEngine.createCustomer(family, asha, who);
    if (!made.success) throw new Error(made.error);
    customerEngine.postCustomerLedgerEntry(family, { customerId: made.customer.id, debit: 0, credit });
  }
  const owed = () => new Map(debtors(family).map(({ name, due }) => [name, due]));
  const before = new Map(Object.entries({ Sushila: 200, Kavita: 300 }));
  expect(owed()).toEqual(before);
  // Sushila first takes Kavita's number, so both share it; then Kavita moves to the number Sushila
  // gave up, and at last returns to the shared one. A match by mobile alone would mix up their
  // debts along the way.
  for (const [wanted, phone] of [
    ["Sushila", "9826051000"],
    ["Kavita", "9826051001"],
    ["Kavita", "9826051000"],
  ] as const) {
    const account = counter.getState(family).customers.find(({ name }) => name === wanted)!;
    const typed = { name: wanted, phone, billItemNote: "", totalUdhaarGiven: account.totalUdhaarGiven };
    expect(changeAccount(family, asha, account, typed)).toBeUndefined();
    expect(owed()).toEqual(before);
  }
  // With one number for both, only the name can tell whose credit this is: 200 + 10 makes 210 and
  // 300 + 10 makes 310.
  for (const customerName of ["Kavita", "Sushila"])
    counter.addUdhaarDebit({ customerName, customerPhone: "9826051000", amount: 10 }, family);
  expect(owed()).toEqual(new Map(Object.entries({ Sushila: 210, Kavita: 310 })));
  // Each pending id has to lead back to its own debtor, although the mobile fits both.
  const reminded = getPendingUdhaar(family).map(({ id }) => findDebtor(family, { id }));
  expect(reminded.map((debtor) => debtor && [debtor.name, debtor.amount])).toEqual([
    ["Kavita", 310],
    ["Sushila", 210],
  ]);
});

test("the second of a family with one mobile gets a credit limit of her own, and each vendor his goods", () => {
  const family = "biz_second_of_family";
  for (const [customerName, customerPhone] of [
    ["Kavita", "9826051000"],
    ["Sushila", "9826051001"],
  ] as const)
    counter.addUdhaarDebit({ customerName, customerPhone, amount: 400 }, family);
  const sushila = counter.getState(family).customers.find(({ name }) => name === "Sushila")!;
  // The number is shared straight in the counter's book, while neither has an office record. So
  // the changes below must create two records with the same mobile.
  counter.updateUdhaarAccount(sushila.id, { phone: "9826051000" }, family);
  // The list of ids is taken once, before the first record is created, so the second id must still
  // find its person afterwards.
  for (const { id } of debtors(family))
    expect(changeCustomer(family, asha, id, { creditLimit: 5000 })).toMatchObject({ success: true });
  expect(debtors(family).map(({ due, creditLimit }) => [due, creditLimit])).toEqual([
    [400, 5000],
    [400, 5000],
  ]);

  const [, gupta] = ["Raju", "Gupta"].map((name, at) =>
    vendors.addSupplier(family, { name, mobile: `982604120${at}`, category: "Sabzi" }),
  );
  // Raju was entered with 9826041200 and Gupta with 9826041201, so from here on both vendors have
  // Raju's number and differ by name only.
  expect(changeSupplier(family, asha, gupta!.id, { mobile: "9826041200" })).toMatchObject({ success: true });
  for (const name of ["Raju", "Gupta"]) {
    expect(vendors.mobileOfAnother(family, name, "9826041200")).toBeUndefined();
    expect(vendors.addSupplier(family, { name, mobile: "9826041200", category: "Sabzi" }).name).toBe(name);
  }
});

test("an instalment is asked for at a customer's new number, unless the plan had one of its own", () => {
  const mobiles = "biz_renamed_mobiles";
  const made = customerEngine.createCustomer(mobiles, asha, { name: "Deepak", mobile: "9826033001" });
  if (!made.success) throw new Error(made.error);
  const { id: customerId } = made.customer;
  const sell = (customerName: string, customerPhone: string) =>
    EmiEngine.createContract({
      tenantId: mobiles,
      customerId,
      customerName,
      customerPhone,
      assetName: "Phone",
      assetTotalAmount: 9000,
      downPayment: 0,
    });
  // Written with country code and spaces, yet it is the customer's own number, so the plan has to
  // follow him. The plan below has the same customerId but another name and number, and keeps
  // both.
  sell("Deepak", "+91 98260 33001");
  sell("Beta", "9826033009");
  const called = () => EmiEngine.getContracts(mobiles).map((plan) => [plan.customerName, plan.customerPhone]);
  expect(changeCustomer(mobiles, asha, customerId, { mobile: "9826033002" })).toMatchObject({ success: true });
  expect(called()).toEqual([
    ["Beta", "9826033009"],
    ["Deepak", "9826033002"],
  ]);
  const credit = { customerName: "Deepak", customerPhone: "9826033002", amount: 100 };
  const account = counter.addUdhaarDebit(credit, mobiles)!;
  const renamed = { name: "Deepak Rao", phone: "9826033003", billItemNote: "", totalUdhaarGiven: 100 };
  // This time the change starts from the counter's account, and renamePlans looks for plans under
  // the ids of the person, the counter account and the office record.
  expect(changeAccount(mobiles, asha, account, renamed)).toBeUndefined();
  expect(called()).toEqual([
    ["Beta", "9826033009"],
    ["Deepak Rao", "9826033003"],
  ]);
});

test("a supplier with a new number is still owed the goods of the vendor khata", () => {
  const jain = { name: "Jain Traders", mobile: "9826077001" };
  const made = supplierEngine.createSupplier(shop, asha, {
    ...jain,
    openingBalance: 500,
    openingBalanceType: "PAYABLE",
  });
  if (!made.success) throw new Error(made.error);
  vendors.addMultiItemPurchaseBill(shop, {
    supplierName: jain.name,
    supplierMobile: jain.mobile,
    category: "Kirana",
    items: [{ itemName: "Cheeni", quantity: 10, unit: "Kg", ratePerUnit: 40, rowTotal: 400 }],
  });
  // The opening 500 stands in the office record and the goods' 400 in the vendor khata. Both must
  // get the new number to be added up as one due of 900.
  changeSupplier(shop, asha, made.supplier.id, { mobile: "9826077002" });
  const owed = () => creditors(shop).map(({ mobile, due }) => [mobile, due]);
  expect(owed()).toEqual([["9826077002", 900]]);

  vendors.addSupplier(shop, { name: "Rakesh Sabzi", mobile: "9826077003", category: "Sabzi" });
  const rakesh = creditors(shop).find(({ name }) => name === "Rakesh Sabzi")!;
  // Rakesh is known to the vendor khata alone, so the change creates his record and renames the
  // vendor entry too. He stays one row, with nothing due.
  expect(changeSupplier(shop, asha, rakesh.id, { mobile: "9826077004" })).toMatchObject({ success: true });
  expect(owed()).toEqual([
    ["9826077002", 900],
    ["9826077004", 0],
  ]);
});

test("a restaurant's khata is one: credit given by hand, a new name and the recycle bin reach the tables, too", () => {
  const dhaba = "biz_renamed_dhaba";
  const atTables = () => tables.getKhataHolders(dhaba).map(({ name, totalUdhaar }) => [name, totalUdhaar]);
  const credit = { customerName: "Sohan", customerPhone: "9826088002", amount: 500, billItemNote: "2 thali" };
  giveCredit(dhaba, credit, true);
  expect(atTables()).toEqual([["Sohan", 500]]);
  const [account] = counter.getState(dhaba).customers;
  expect(account).toMatchObject({ totalUdhaar: 500, billItemNote: "2 thali" });
  // An empty phone means the old one stays: changeAccount falls back to the account's own, and the
  // new name alone is enough to carry the change to the tables.
  const renamed = { name: "Sohan Lal", phone: "", billItemNote: "", totalUdhaarGiven: 500 };
  expect(changeAccount(dhaba, asha, account!, renamed)).toBeUndefined();
  expect(atTables()).toEqual([["Sohan Lal", 500]]);
  // Binning is refused only where an advance in the office record stands against the debt. Here
  // the tables' account goes first and the counter's after it, so the debt is gone from both.
  binAccount(dhaba, account!.id, "Asha");
  expect(atTables()).toEqual([]);
  expect(debtors(dhaba)).toEqual([]);
});

test("two of one name who have a khata each get a record each, and can buy on instalments", () => {
  const bazaar = "biz_namesakes";
  for (const [at, mobile] of ["9826099001", "9826099002", "9826099003"].entries()) {
    const ramesh = { customerName: "Ramesh", customerPhone: mobile };
    const paid = { paymentMode: "UDHAAR", cashPaid: 0, upiPaid: 0, udhaarAmount: 900, isGstBill: false } as const;
    const bill = counter.addQuickBill(
      { ...ramesh, ...paid, items: [], subTotal: 900, gstTotal: 0, grandTotal: 900 },
      bazaar,
    );
    // Empty changes are enough to create a record, since name and mobile come from the person
    // found. The third Ramesh gets his through the plan instead, which takes over his 900 and
    // leaves him 0 due.
    if (at === 2) planFromBill(bazaar, bill, { tenureMonths: 3 });
    else expect(changeCustomer(bazaar, asha, bill.khataPosting!.accountId!, {})).toMatchObject({ success: true });
    const { id } = vendors.addSupplier(bazaar, { name: "Ramu", mobile, category: "Doodh" });
    expect(changeSupplier(bazaar, asha, id, {})).toMatchObject({ success: true, supplier: { mobile } });
  }
  expect(
    debtors(bazaar)
      .map(({ mobile, due, office }) => [mobile, due, office?.mobile])
      .toSorted(),
  ).toEqual([
    ["9826099001", 900, "9826099001"],
    ["9826099002", 900, "9826099002"],
    ["9826099003", 0, "9826099003"],
  ]);
  // Whoever is entered by hand may be one of them.
  const typed = { name: "Ramesh", mobile: "9826099004" };
  // changeCustomer passes mayShare for people already known by their khata. Without it, the same
  // name is refused even with a new number.
  expect(customerEngine.createCustomer(bazaar, asha, typed)).toMatchObject({ errorCode: "DUPLICATE_CUSTOMER" });
});
