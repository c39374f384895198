/**
 * What holds for each list of the restaurant's records, whoever joins, stores, sends, mends or guards them. The compiler
 * asks a new list for all of it, and a new field for what its list has to know of it.
 */
import type { StaffModuleKey } from "../../../shared/staffModules.ts";
import type { RestaurantOmniState } from "../types.ts";

type RecordIn<Value> = NonNullable<Value> extends readonly (infer Entry extends { id: string })[] ? Entry : never;
export type RecordList = {
  [Field in keyof RestaurantOmniState]-?: [RecordIn<RestaurantOmniState[Field]>] extends [never] ? never : Field;
}[keyof RestaurantOmniState];

export interface ListRules {
  /** Where a new record stands: by its time, or after all others. */
  order: "newest first" | "oldest first" | "as they come";
  /**
   * Its times are those of a device's clock, and are put right with it. Dishes and tables say how things stand, not when
   * they happened.
   */
  isDated: boolean;
  /**
   * Of a whole document, the records of a long one are taken in portions. What grows with every day comes by month: a new
   * device gets what is recent first, and the months before while it works.
   */
  size: "short" | "long" | "by month";
  /**
   * Bills are voided, tickets closed, tables freed and debts corrected, and what left the drawer has left it: no page
   * deletes any of them for its staff.
   */
  isKept: boolean;
  /** Each record may bring cash into the drawer or take it out, and counts there until a clearance names it. */
  movesCash: boolean;
  /** Whose changes count; everybody has the floor or the kitchen. */
  writers: readonly StaffModuleKey[] | "everybody";
  /** A copy may bring a part of what is known already; as a new record no screen could show it without these. */
  needs?: readonly string[];
  /** Photos are stored and sent by themselves, and an account's figures are worked out from its entries. */
  apart?: readonly string[];
  /** What a record always has, and every reader walks through. Older versions and rebuilt backups may lack it. */
  lists?: Readonly<Record<string, []>>;
}

type ListFields<Entry> = {
  [Field in keyof Entry]-?: Entry[Field] extends readonly unknown[] ? Field : never;
}[keyof Entry];

/** What the compiler can see of a record. */
type RulesFor<Entry> = ListRules & { needs?: readonly (keyof Entry)[]; apart?: readonly (keyof Entry)[] } & ([
    ListFields<Entry>,
  ] extends [never]
    ? { lists?: undefined }
    : { lists: Readonly<Record<ListFields<Entry>, []>> });

const khataModules = ["POS_BILLING", "CUSTOMERS_KHATA", "PAYMENTS_EXPENSES"] as const;
/** Whose screens book what goes into the drawer and out of it. */
export const cashModules = [
  "DASHBOARD",
  "POS_BILLING",
  "CUSTOMERS_KHATA",
  "PAYMENTS_EXPENSES",
  "RAW_MATERIALS",
  "REPORTS_CLOSING",
] as const satisfies readonly StaffModuleKey[];

/** In the order in which they are joined: a table asks its tickets what is still open. */
export const listRules = {
  kots: {
    order: "oldest first",
    isDated: true,
    size: "by month",
    isKept: true,
    movesCash: false,
    writers: "everybody",
    lists: { items: [] },
  },
  tables: {
    order: "as they come",
    isDated: false,
    size: "short",
    isKept: true,
    movesCash: false,
    writers: "everybody",
    needs: ["label", "code"],
    lists: { activeItems: [], activeKotNumbers: [] },
  },
  bills: {
    order: "newest first",
    isDated: true,
    size: "by month",
    isKept: true,
    movesCash: true,
    writers: ["POS_BILLING"],
    lists: { items: [] },
  },
  khataEntries: {
    order: "oldest first",
    isDated: true,
    size: "long",
    isKept: true,
    movesCash: true,
    writers: khataModules,
  },
  khataCustomers: {
    order: "newest first",
    isDated: true,
    size: "short",
    isKept: false,
    movesCash: false,
    writers: khataModules,
    apart: [
      "totalBilled",
      "totalPaid",
      "totalUdhaar",
      "advance",
      "billHistory",
      "recoveryHistory",
      "directUdhaarEntries",
    ],
  },
  menu: {
    order: "as they come",
    isDated: false,
    size: "short",
    isKept: false,
    movesCash: false,
    writers: "everybody",
    needs: ["name"],
    apart: ["imageUrl"],
  },
  kitchenExpenses: {
    order: "newest first",
    isDated: true,
    size: "by month",
    isKept: false,
    movesCash: true,
    writers: cashModules,
  },
  gallaMoneyInEntries: {
    order: "newest first",
    isDated: true,
    size: "by month",
    isKept: false,
    movesCash: true,
    writers: cashModules,
  },
  gallaClearances: {
    order: "newest first",
    isDated: true,
    size: "short",
    isKept: true,
    movesCash: false,
    writers: cashModules,
  },
  eventOrders: {
    order: "newest first",
    isDated: true,
    size: "long",
    isKept: false,
    // What a party pays stands in its order, and each payment counts by itself.
    movesCash: false,
    writers: cashModules,
    lists: { menuItems: [], payments: [] },
  },
  whatsappOrders: {
    order: "newest first",
    isDated: true,
    size: "short",
    isKept: true,
    movesCash: false,
    writers: "everybody",
    lists: { items: [] },
  },
  lateChanges: {
    order: "newest first",
    isDated: true,
    size: "long",
    isKept: true,
    movesCash: true,
    writers: cashModules,
  },
  otherMoney: {
    order: "newest first",
    isDated: true,
    size: "by month",
    isKept: false,
    movesCash: true,
    writers: cashModules,
  },
} as const satisfies { [List in RecordList]: RulesFor<RecordIn<RestaurantOmniState[List]>> };

export const recordLists = Object.keys(listRules) as RecordList[];

/** Those of which this is true. */
export type ListsWith<Rule extends "isDated" | "movesCash"> = {
  [List in RecordList]: (typeof listRules)[List][Rule] extends true ? List : never;
}[RecordList];

/** The running numbers: where each begins, and which records take them. */
export const counters = {
  nextKotNumber: { first: 1, list: "kots" },
  nextBillNumber: { first: 101, list: "bills" },
  nextEventNumber: { first: 201, list: "eventOrders" },
} as const satisfies Record<Extract<keyof RestaurantOmniState, `next${string}`>, { first: number; list: RecordList }>;
export type Counter = keyof typeof counters;
export const counterNames = Object.keys(counters) as Counter[];

/** One decision of the shop: they change, travel and are stored together. */
export const categoryFields = ["menuCategories", "customCategories", "categoriesChangedAt"] as const;

/** What holds for a list that is known by name alone; nothing for another field of the books. */
export const rulesOf = (list: string): ListRules | undefined =>
  Object.hasOwn(listRules, list) ? listRules[list as RecordList] : undefined;
