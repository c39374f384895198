/**
 * What a device sends, looked at once before it meets the books. A record that would break whoever reads it is named and
 * stays where it came from; and nothing counts from a day that has not come, or it would decide until then.
 */
import type { SoldGoods } from "../../shared/bill.ts";
import { nowIso, nowMs } from "../../shared/clock.ts";
import { parseAmount } from "../../shared/money.ts";
import { stampAfter } from "../../shared/stamps.ts";
import { isMap } from "../../utils/documents/records.ts";
import { type CashList, cashLists, movesCash } from "../../utils/restaurantOmniEngine/merge/drawerCash.ts";
import type { RecordList } from "../../utils/restaurantOmniEngine/merge/lists.ts";
import { own } from "../../utils/restaurantOmniEngine/merge/marks.ts";
import { type MirrorName, mirrors } from "../../utils/restaurantOmniEngine/merge/mirrors.ts";
import type { Rec } from "../../utils/restaurantOmniEngine/merge/records.ts";
import type { KhataEntry } from "../../utils/restaurantOmniEngine/merge/types.ts";
import type {
  DishStock,
  EventOrder,
  EventPayment,
  KitchenExpense,
  KotChange,
  MenuDish,
  MirroredPayment,
  OrderPart,
  OrderTake,
  OtherMoney,
  QrOrderSession,
  RestaurantBill,
  RestaurantGallaClearance,
  RestaurantGallaMoneyIn,
  RestaurantKhataCustomer,
  RestaurantKot,
  RestaurantLateChange,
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
  /** Keys of what had a time to come. */
  redated: string[];
}

export function lookThrough(sent: Books): Arrival {
  const arrival: Arrival = { state: {}, unusable: [], redated: [] };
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

const dayMs = 24 * 60 * 60 * 1000;
/** Clocks are wrong by hours. Whoever is further ahead is taken to mean now. */
const isAhead = (time: unknown): boolean => typeof time === "string" && time > new Date(nowMs() + dayMs).toISOString();
/** Of two changes the later one holds. After such a time there is no later one, and nobody could change the record again. */
const isLastEver = (time: unknown): boolean =>
  typeof time === "string" &&
  time > nowIso() &&
  (time > new Date(nowMs() + 36_500 * dayMs).toISOString() || stampAfter("", time) <= time);

function redateMarks({ state, redated }: Arrival): void {
  if (isLastEver(state.categoriesChangedAt)) state.categoriesChangedAt = nowIso();
  // No time is later than a map: nobody could clear the drawer again.
  const marks = ["gallaClearedAtIso", "dayStartCutoffIso", "dayStartCutoffDateKey"] as const;
  for (const field of marks.filter((each) => !text(state.restaurantMeta?.[each]))) {
    state.restaurantMeta = { ...state.restaurantMeta, [field]: undefined };
  }
  for (const field of ["gallaClearedAtIso", "dayStartCutoffIso"] as const) {
    if (!isAhead(state.restaurantMeta?.[field])) continue;
    state.restaurantMeta = { ...state.restaurantMeta, [field]: nowIso() };
    redated.push(`restaurantMeta/${field}`);
  }
  const cleared = Object.entries(state.clearedLists ?? {});
  if (cleared.some(([, at]) => isAhead(at))) {
    state.clearedLists = Object.fromEntries(cleared.map(([list, at]) => [list, isAhead(at) ? nowIso() : at]));
  }
  for (const [id, mark] of Object.entries(state.deletedIds ?? {})) {
    if (!isLastEver(mark?.at)) continue;
    state.deletedIds = { ...state.deletedIds, [id]: { ...mark, at: nowIso() } };
    redated.push(`deletedIds/${id}`);
  }
}

function usableIn(list: string, values: unknown[], { unusable, redated }: Arrival): unknown[] {
  const fits = own(forms, list) ?? isMap;
  return values.flatMap((value): unknown[] => {
    if (typeof value === "string") return [value];
    if (typeof value !== "object" || value === null || namesOnly.has(list)) return [];
    const record = (list === "tables" ? withoutHoles(value) : value) as Rec;
    const key = `${list}/${record.id}`;
    if (!fits(record)) {
      unusable.push(key);
      return [];
    }
    const ofDrawer = isOfDrawer(list, record) ? times : [];
    const ahead = Object.keys(record).filter(
      (field) =>
        (ofDrawer.includes(field) && isAhead(record[field])) || (/At$/.test(field) && isLastEver(record[field])),
    );
    if (ahead.length === 0) return [record];
    redated.push(key);
    return [{ ...record, ...Object.fromEntries(ahead.map((field) => [field, nowIso()])) }];
  });
}

const namesOnly = new Set(["menuCategories", "customCategories"]);
const times = ["createdAt", "dateIso", "at", "countsFrom"];

/** The drawer is cleared up to the latest of them. A voucher's cost alone may be dated ahead. */
const isOfDrawer = (list: string, record: Rec): boolean =>
  cashLists.includes(list as CashList) && (list !== "otherMoney" || movesCash(list, record));

/** An order has lists inside its lists. */
function withoutHoles(value: unknown): unknown {
  if (Array.isArray(value)) return value.filter((each) => each !== null).map(withoutHoles);
  if (!isMap(value)) return value;
  return Object.fromEntries(Object.entries(value).map(([name, inner]) => [name, withoutHoles(inner)]));
}

type Fits = (value: unknown) => boolean;

/** Screens look up the words for a status or a category by it, and every object knows "__proto__" and "constructor". */
const isText: Fits = (value) => typeof value === "string" && !(value in {});
const isTextIfSent: Fits = (value) => value === undefined || isText(value);
const isTime: Fits = (value) =>
  !value || (isText(value) && Number.isFinite(Date.parse(String(value))) && !isLastEver(value));
/** Screens count with the end of that day, and of "1 Jan 2027" there is none. A year typed wrong is the shop's to correct. */
const isDay: Fits = (value) =>
  !value || (isText(value) && Number.isFinite(Date.parse(`${String(value).slice(0, 10)}T23:59:59`)));
/** Above it a sum loses its paise, and soon everything that was added up with it. */
const mostMoney = Number.MAX_SAFE_INTEGER / 100;
/** Added up as it stands: one that is no number would turn a whole khata, booking or day into nothing. */
const isSum: Fits = (value) => typeof value === "number" && Math.abs(value) <= mostMoney;
const maybe =
  (fits: Fits): Fits =>
  (value) =>
    value === undefined || value === null || fits(value);
const text = maybe(isText);
const sum = maybe(isSum);
const listWith = (fits: Fits): Fits => maybe((value) => Array.isArray(value) && value.every(fits));

/** Fields that hold more than a text, a number or a yes. */
type Composite<Form> = { [Field in keyof Form]-?: NonNullable<Form[Field]> extends object ? Field : never }[keyof Form];
type Fields<Form> = Record<Composite<Form>, Fits> & { [Field in keyof Form]?: Fits };

const isPlain: Fits = (value) => typeof value !== "object" || value === null;
const words = "id|at|of|name|phone|label|code|note|notes|reason|mode|status|category|text|unit|purpose|platform|kind";
const endings =
  "Id|At|By|Iso|Date|Time|From|Name|Phone|Label|Note|Reason|Role|Mode|Status|Type|Tag|Summary|Waiter|Zone|Slot";
const isTextField = new RegExp(`^(?:${words})$|(?:${endings})$`);
/** `isTaxInPrice` is a yes. */
const isSumField =
  /^(?!is[A-Z])(?:amount|cash|upi|qty|quantity|running|rate|total|total[A-Z]\w*|(?:cash|upi|card|advance)Paid|\w*(?:Amount|Total|Price|Cost|Qty|Charge|Adjustment|Balance|Cash))$/;
/** Screens draw it as it is, and search texts for words: one wrong kind of value would take a whole screen down. */
const isDrawable = ([name, value]: [string, unknown]): boolean =>
  isPlain(value) && (!isTextField.test(name) || text(value)) && (!isSumField.test(name) || sum(value));

/** Every field that is not named here is plain. */
const recordWith = <Form extends object>(fields: Fields<Form>): Fits => {
  const named = Object.entries<Fits>(fields);
  return (value) =>
    isMap(value) &&
    named.every(([name, fits]) => fits(value[name])) &&
    Object.entries(value).every((field) => Object.hasOwn(fields, field[0]) || isDrawable(field));
};

const keys = listWith(isText);
const plainMap: Fits = (value) => isMap(value) && Object.entries(value).every(isDrawable);
/** What was never worked out is written as null, and adds nothing. */
const sums: Fits = (value) => isMap(value) && Object.values(value).every(sum);
const lines = listWith(recordWith<TableOrderItem>({ portion: text }));
const ticketLines = listWith(recordWith<KotChange>({ portion: text, was: maybe(plainMap) }));
const plates = listWith(
  recordWith<OrderTake>({
    lines: (value) =>
      Array.isArray(value) && value.every(recordWith<TakenLine>({ portion: text, as: maybe(plainMap) })),
  }),
);
const guestOrder = recordWith<QrOrderSession>({ items: lines });
/** Read with care: the books of before may have an amount as it was typed. */
const typedSum: Fits = (value) => isPlain(value) && isSum(parseAmount(value));
const payment = recordWith<Pick<MirroredPayment, "amount" | "paymentDate">>({ amount: typedSum, paymentDate: isDay });
const soldGoods = maybe(recordWith<SoldGoods>({ items: listWith(plainMap) }));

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
};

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
    activeKotNumbers: listWith(isPlain),
    qrSession: maybe(guestOrder),
    earlierQrSessions: listWith(guestOrder),
    orderParts: listWith(recordWith<OrderPart>({ lines, from: plates, unsent: lines })),
    closedParts: keys,
    printedParts: keys,
  }),
  bills: recordWith<RestaurantBill>({
    billNumber: text,
    tableLabel: text,
    paymentMode: text,
    items: lines,
    takenOff: lines,
    takes: plates,
    closedParts: keys,
  }),
  menu: recordWith<MenuDish>({
    name: isTextIfSent,
    category: text,
    foodIcon: text,
    stock: maybe(recordWith<DishStock>({ countedAt: isTime, sold: sums })),
  }),
  khataCustomers: recordWith<RestaurantKhataCustomer>({
    billHistory: listWith(plainMap),
    recoveryHistory: listWith(plainMap),
    directUdhaarEntries: listWith(plainMap),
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
    bookingNumber: text,
    servingTime: text,
    venueAddress: text,
    menuItems: listWith(plainMap),
    payments: listWith(recordWith<EventPayment>({ amount: isSum, receiptNumber: text, paymentDate: isDay })),
  }),
  lateChanges: recordWith<RestaurantLateChange>({
    cash: text,
    was: sums,
    is: sums,
    sold: maybe(recordWith<NonNullable<RestaurantLateChange["sold"]>>({ was: soldGoods, is: soldGoods })),
    buyer: maybe(plainMap),
  }),
  otherMoney: recordWith<OtherMoney>({ sale: maybe(sums) }),
  whatsappOrders: recordWith<WhatsAppOrder>({ items: listWith(plainMap) }),
  "rawMaterialState.payments": payment,
  "staffPayrollState.payments": payment,
} satisfies Record<RecordList | `${MirrorName}.payments`, Fits>;
