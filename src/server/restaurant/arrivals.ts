/**
 * What a device sends, looked at once before it meets the books. A record that would break whoever reads it is named and
 * stays where it came from; and nothing counts from a day that has not come, or it would decide until then.
 */

import { storableText } from "../../db/storableText.ts";
import type { Buyer, SoldGoods, SoldLine } from "../../shared/bill.ts";
import { dayMs, nowIso, nowMs } from "../../shared/clock.ts";
import { mostMoney, parseAmount } from "../../shared/money.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { isMap } from "../../utils/documents/records.ts";
import type { SalaryPayment } from "../../utils/payroll/types.ts";
import { type CashList, cashLists, movesCash } from "../../utils/restaurantOmniEngine/merge/drawerCash.ts";
import type { Counter, RecordList } from "../../utils/restaurantOmniEngine/merge/listRules.ts";
import { own } from "../../utils/restaurantOmniEngine/merge/marks.ts";
import { dayMarks } from "../../utils/restaurantOmniEngine/merge/meta.ts";
import { type MirrorName, mirrors } from "../../utils/restaurantOmniEngine/merge/mirrors.ts";
import type { Rec } from "../../utils/restaurantOmniEngine/merge/records.ts";
import type { KhataEntry } from "../../utils/restaurantOmniEngine/merge/types.ts";
import type {
  Booking,
  DirectUdhaarEntry,
  DishStock,
  EventMenuLine,
  EventOrder,
  EventPayment,
  KhataBillEntry,
  KhataRecoveryEntry,
  KitchenExpense,
  KotChange,
  MenuDish,
  MirroredPayment,
  OrderPart,
  OrderTake,
  OtherMoney,
  PrintedTerms,
  QrOrderSession,
  RestaurantBill,
  RestaurantGallaClearance,
  RestaurantGallaMoneyIn,
  RestaurantKhataCustomer,
  RestaurantKot,
  RestaurantLateChange,
  RestaurantOmniState,
  RestaurantTableSlot,
  TableOrderItem,
  TakenLine,
  WhatsAppOrder,
} from "../../utils/restaurantOmniEngine/types.ts";
import type { Books } from "./books/pieces.ts";

export interface Arrival {
  state: Books;
  /** Keys of the records that can't be used. */
  unusable: string[];
  /** Keys of what is taken in another form than it came: the sender has to hear it. */
  putRight: string[];
}

export function lookThrough(sent: Books): Arrival {
  const arrival: Arrival = { state: {}, unusable: [], putRight: [] };
  const fields = Object.entries(sent).filter(([name, value]) => own(shapes, name)?.(value) ?? true);
  arrival.state = Object.fromEntries(
    fields.map(([name, value]) => [name, Array.isArray(value) ? usableIn(name, value, arrival) : value]),
  );
  for (const name of mirrors) {
    const { [name]: book } = arrival.state;
    if (!Array.isArray(book?.payments)) continue;
    const payments = usableIn(`${name}.payments`, book.payments, arrival) as MirroredPayment[];
    arrival.state = { ...arrival.state, [name]: { ...book, payments } };
  }
  redateMarks(arrival);
  return arrival;
}

/** Clocks are wrong by hours. Whoever is further ahead is taken to mean now. */
const isAhead = (time: unknown): boolean => typeof time === "string" && time > new Date(nowMs() + dayMs).toISOString();
/** Of two changes the later one holds. After such a time there is no later one, and nobody could change the record again. */
const isLastEver = (time: unknown): boolean =>
  typeof time === "string" &&
  time > nowIso() &&
  (time > new Date(nowMs() + 36_500 * dayMs).toISOString() || stampAfter("", time) <= time);

function redateMarks({ state, putRight }: Arrival): void {
  if (isLastEver(state.categoriesChangedAt)) state.categoriesChangedAt = nowIso();
  for (const field of dayMarks) {
    const mark = state.restaurantMeta?.[field];
    const isTimeAhead = field !== "dayStartCutoffDateKey" && isAhead(mark);
    if (text(mark) && !isTimeAhead) continue;
    // What is no text would count as later than every time: nobody could clear the drawer again.
    state.restaurantMeta = { ...state.restaurantMeta, [field]: isTimeAhead ? nowIso() : undefined };
    if (isTimeAhead) putRight.push(`restaurantMeta/${field}`);
  }
  const cleared = Object.entries(state.clearedLists ?? {});
  if (cleared.some(([, at]) => isAhead(at))) {
    state.clearedLists = Object.fromEntries(cleared.map(([list, at]) => [list, isAhead(at) ? nowIso() : at]));
  }
  for (const [id, mark] of Object.entries(state.deletedIds ?? {})) {
    if (!isLastEver(mark?.at)) continue;
    state.deletedIds = { ...state.deletedIds, [id]: { ...mark, at: nowIso() } };
    putRight.push(`deletedIds/${id}`);
  }
}

function usableIn(list: string, values: unknown[], { unusable, putRight }: Arrival): unknown[] {
  const fits = own(forms, list) ?? isMap;
  return values.flatMap((value): unknown[] => {
    if (typeof value === "string") return [value];
    if (typeof value !== "object" || value === null || namesOnly.has(list)) return [];
    const sent = value as Rec;
    const key = `${list}/${sent.id}`;
    const record = fits(sent) ? sent : (tidied(sent) as Rec);
    if (record !== sent && !fits(record)) {
      unusable.push(key);
      return [];
    }
    const ofDrawer = isOfDrawer(list, record) ? times : [];
    const ahead = Object.keys(record).filter(
      (field) =>
        (ofDrawer.includes(field) && isAhead(record[field])) || (/At$/.test(field) && isLastEver(record[field])),
    );
    if (record !== sent || ahead.length > 0) putRight.push(key);
    if (ahead.length === 0) return [record];
    return [{ ...record, ...Object.fromEntries(ahead.map((field) => [field, nowIso()])) }];
  });
}

const namesOnly = new Set(["menuCategories", "customCategories"]);
const times = ["createdAt", "dateIso", "at", "countsFrom"];

/** The drawer is cleared up to the latest of them. A voucher's cost alone may be dated ahead. */
const isOfDrawer = (list: string, record: Rec): boolean =>
  cashLists.includes(list as CashList) && (list !== "otherMoney" || movesCash(list, record));

type Fits = (value: unknown) => boolean;

/** Screens look up the words for a status or a category by it, and every object knows "__proto__" and "constructor". */
const inEveryObject = new Set<unknown>(Object.getOwnPropertyNames(Object.prototype));
const isText: Fits = (value) => typeof value === "string" && !inEveryObject.has(value) && storableText(value) === value;
const isTextIfSent: Fits = (value) => value === undefined || isText(value);
const isTime: Fits = (value) =>
  !value || (isText(value) && Number.isFinite(Date.parse(String(value))) && !isLastEver(value));
/** Screens count with the end of that day, and of "1 Jan 2027" there is none. A year typed wrong is the shop's to correct. */
const isDay: Fits = (value) =>
  !value || (isText(value) && Number.isFinite(Date.parse(`${String(value).slice(0, 10)}T23:59:59`)));
/** Added up as it stands: one that is no number would turn a whole khata, booking or day into nothing. */
const isSum: Fits = (value) => typeof value === "number" && Math.abs(value) <= mostMoney;
const maybe =
  (fits: Fits): Fits =>
  (value) =>
    value === undefined || value === null || fits(value);
const text = maybe(isText);
const sum = maybe(isSum);
const listWith = (fits: Fits): Fits => maybe((value) => Array.isArray(value) && value.every(fits));
const isPlain: Fits = (value) => typeof value !== "object" || value === null;

/**
 * What the fields of all records hold, where it is one value. Screens draw texts as they are and search them for words,
 * and add the numbers up: one of another kind would take a whole screen down.
 */
const textFields = [
  "accountId accountTag actorEditedLabel actorLabel addedBy addedByName addedByRole approvalStatus approvedAt",
  "approvedBy assignedWaiter at availabilityChangedAt billNumber bookedGuestName bookedPhone bookedTimeSlot",
  "bookingNumber by category categoryLabel changeKey clearedAt clearedBy code confirmedAt countedAt countsFrom",
  "createdAt createdByName createdByRole customerName customerPhone date dateIso deletedAt deviceId discountType",
  "dishId draftNote editedAt editedByName editedByRole editExpiresAt eventDate eventType externalOrderId floorZone",
  "foodIcon freedAt guestChangedAt heldBy heldChangedAt heldUpdatedAt hostName hostPhone id imageUrl inDrawerAt",
  "itemName itemNote itemsChangedAt itemsSummary khataCustomerId khataCustomerName khataCustomerPhone kind kotId",
  "label lastBillDate lastBillNumber mobile mode movedAt name note notes of offerLabel offTableAt onlinePaymentStatus",
  "ordered orderKey orderNumber orderSource orderType part paymentDate paymentMode payType phone placeChangedAt",
  "platform portion purpose qrConfirmedAt readyAt reason receiptNumber recordedByName recordedByRole recordId",
  "rejectedReason roleLabel sentAs servedAt servingTime sessionId sharesOrderWith since slipNumber slotType staffId",
  "staffName staffPhone startedAt startedPreparingAt status supplierId supplierName tableId tableLabel text ticket",
  "undoes unit updatedAt venueAddress waiterName way",
] as const;
const numberFields = [
  "advance advancePaid amount billed cardPaid cash cashPaid cgstAmount clearedAmount cost discountAmount",
  "discountValue drawerCash due fullMakingCost fullPrice grandTotal grossTotal gstAmount gstRate gstSlabPercent",
  "gstTotal guestCount halfMakingCost halfPrice kotNumber listRank makingCost makingCostTotal packagingCharge paid",
  "paidAmount platformPayoutAmount price qty quantity rate remainingAfter remainingBalance roundOff",
  "roundOffAdjustment running seats seen sgstAmount sortOrder stockQty subTotal subTotalBeforeDiscount total",
  "totalAmount totalBilled totalPaid totalUdhaar udhaarAmount unitMakingCost unitPrice upi upiPaid voids",
] as const;

type WordsOf<Line extends string, Found = never> = Line extends `${infer Word} ${infer Rest}`
  ? WordsOf<Rest, Found | Word>
  : Found | Line;
type TextField = WordsOf<(typeof textFields)[number]>;
type NumberField = WordsOf<(typeof numberFields)[number]>;

const texts = new Set(textFields.join(" ").split(" "));
const numbers = new Set(numberFields.join(" ").split(" "));

/** Those of which the two lists don't say what they hold, or say something else: the compiler asks for them by name. */
type Unlisted<Form> = {
  [Field in keyof Form]-?: NonNullable<Form[Field]> extends string
    ? Exclude<Field, TextField>
    : NonNullable<Form[Field]> extends number
      ? Exclude<Field, NumberField>
      : NonNullable<Form[Field]> extends boolean
        ? Extract<Field, TextField | NumberField>
        : Field;
}[keyof Form];
type Fields<Form> = Record<Unlisted<Form>, Fits> & { [Field in keyof Form]?: Fits };

const recordWith = <Form extends object>(fields: Fields<Form>): Fits => {
  const named = Object.entries<Fits>(fields);
  return (value) =>
    isMap(value) &&
    named.every(([name, fits]) => fits(value[name])) &&
    Object.keys(value).every((name) => Object.hasOwn(fields, name) || isListed(name, value[name]));
};
const isListed = (name: string, value: unknown): boolean =>
  (texts.has(name) ? text : numbers.has(name) ? sum : isPlain)(value);

/** "₹1,200" and nothing at all, but not "zzz". */
const isTypedAmount = (value: unknown): boolean =>
  typeof value === "string" && (parseAmount(value) !== 0 || /^[₹\s0.,-]*$/.test(value));

/**
 * As books of before may have it: an amount as it was typed, a phone as a number, a hole in a list, a table's code cut
 * off in an emoji. Who is called "constructor" gets a space behind it, and has a name like any other.
 */
function tidied(value: unknown, name = ""): unknown {
  if (Array.isArray(value)) return value.filter((each) => each !== null).map((each) => tidied(each));
  if (isMap(value)) {
    return Object.fromEntries(Object.entries(value).map(([field, inner]) => [field, tidied(inner, field)]));
  }
  if (numbers.has(name)) return isTypedAmount(value) ? parseAmount(value) : value;
  if (!texts.has(name)) return value;
  if (typeof value === "number") return String(value);
  if (typeof value !== "string" || name === "id") return value;
  return inEveryObject.has(value) ? `${value} ` : storableText(value);
}

const keys = listWith(isText);
const plainMap = recordWith<object>({});
/** What was never worked out is written as null, and adds nothing. */
const sums: Fits = (value) => isMap(value) && Object.values(value).every(sum);
const lines = listWith(recordWith<TableOrderItem>({}));
const ticketLines = listWith(recordWith<KotChange>({ was: maybe(plainMap) }));
const plates = listWith(
  recordWith<OrderTake>({
    lines: (value) => Array.isArray(value) && value.every(recordWith<TakenLine>({ as: maybe(plainMap) })),
  }),
);
const guestOrder = recordWith<QrOrderSession>({ items: lines });
/** Read with care: the books of before may have an amount as it was typed. */
const typedSum: Fits = (value) => isPlain(value) && isSum(parseAmount(value));
const payment = recordWith<SalaryPayment>({ amount: typedSum, remainingBalanceAfter: typedSum, paymentDate: isDay });
const soldGoods = maybe(recordWith<SoldGoods>({ items: listWith(recordWith<SoldLine>({})) }));
const soldBefore = maybe(recordWith<NonNullable<RestaurantLateChange["sold"]>>({ was: soldGoods, is: soldGoods }));

/** What is no list of records. */
const shapes: Readonly<Partial<Record<string, Fits>>> = {
  deletedIds: isMap,
  clearedLists: isMap,
  restaurantMeta: isMap,
  rawMaterialState: isMap,
  staffPayrollState: isMap,
  menuCategories: maybe(Array.isArray),
  customCategories: maybe(Array.isArray),
  categoriesChangedAt: text,
} satisfies Record<Exclude<keyof RestaurantOmniState, RecordList | Counter | "businessId" | "deviceSync">, Fits>;

/** Whatever joining, drawer, closing and the others' screens go into. Other sums are read with care. */
const forms: Readonly<Partial<Record<string, Fits>>> = {
  kots: recordWith<RestaurantKot>({
    items: ticketLines,
    changes: ticketLines,
    billedParts: maybe((value) => isMap(value) && Object.values(value).every(ticketLines)),
    printedBy: maybe(plainMap),
  }),
  tables: recordWith<RestaurantTableSlot>({
    label: isTextIfSent,
    code: isTextIfSent,
    activeItems: lines,
    heldDraftItems: lines,
    heldOver: maybe(recordWith<NonNullable<RestaurantTableSlot["heldOver"]>>({ lines })),
    activeKotNumbers: listWith((value) => value !== null && isPlain(value)),
    qrSession: maybe(guestOrder),
    earlierQrSessions: listWith(guestOrder),
    orderParts: listWith(recordWith<OrderPart>({ lines, from: plates, unsent: lines })),
    closedParts: keys,
    printedParts: keys,
    bookingBefore: maybe(recordWith<Booking>({})),
    printedTerms: maybe(recordWith<PrintedTerms>({})),
  }),
  bills: recordWith<RestaurantBill>({
    items: lines,
    takenOff: lines,
    takes: plates,
    closedParts: keys,
  }),
  menu: recordWith<MenuDish>({
    name: isTextIfSent,
    stock: maybe(recordWith<DishStock>({ counted: sum, countedAt: isTime, sold: sums })),
  }),
  khataCustomers: recordWith<RestaurantKhataCustomer>({
    billHistory: listWith(recordWith<KhataBillEntry>({})),
    recoveryHistory: listWith(recordWith<KhataRecoveryEntry>({})),
    directUdhaarEntries: listWith(recordWith<DirectUdhaarEntry>({})),
  }),
  khataEntries: recordWith<KhataEntry>({ billed: isSum, paid: isSum, due: isSum, shown: maybe(plainMap) }),
  kitchenExpenses: recordWith<KitchenExpense>({}),
  gallaMoneyInEntries: recordWith<RestaurantGallaMoneyIn>({}),
  gallaClearances: recordWith<RestaurantGallaClearance>({
    clearedAt: isTime,
    counted: keys,
    countedBefore: maybe(plainMap),
    otherCash: maybe(sums),
    awaited: keys,
    left: keys,
  }),
  eventOrders: recordWith<EventOrder>({
    menuItems: listWith(recordWith<EventMenuLine>({})),
    payments: listWith(recordWith<EventPayment>({ amount: isSum, paymentDate: isDay })),
  }),
  lateChanges: recordWith<RestaurantLateChange>({
    cash: text,
    was: sums,
    is: sums,
    sold: soldBefore,
    buyer: maybe(recordWith<Buyer>({})),
  }),
  otherMoney: recordWith<OtherMoney>({ sale: maybe(sums), sold: soldBefore }),
  whatsappOrders: recordWith<WhatsAppOrder>({ items: listWith(plainMap) }),
  "rawMaterialState.payments": payment,
  "staffPayrollState.payments": payment,
} satisfies Record<RecordList | `${MirrorName}.payments`, Fits>;
