/** What belongs to a day beside its own records: corrections of other days' records, and money of the shop's other books. */
import { payModeOf } from "../../shared/bill.ts";
import type { WayToPay } from "../../shared/waysToPay.ts";
import { differencesOf, joinedByDay, type LateChange } from "../lateChanges.ts";
import type { OtherMoney } from "../restaurantOmniEngine/types.ts";
import type { DayBill, DayEntries } from "./closingFigures.ts";

/** Money that another book moved. */
export type MovedMoney = Omit<OtherMoney, "id">;

type Beside = Pick<DayEntries, "bills" | "recoveries" | "expenses" | "vendorPayouts" | "otherReceipts" | "moneyIn">;

/** Cash that somebody put into the drawer at the quick counter. */
const isPutIn = ({ purpose, label }: MovedMoney): boolean => purpose === "OTHER_IN" && label === "Galla";

export function besideRecords(
  changes: readonly LateChange[],
  money: readonly MovedMoney[],
  isOfDay: (time: string) => boolean,
  /** Where a bill that was changed later had been served. */
  orderTypeOf: (billId: string) => string = () => "COUNTER",
): Beside {
  const moved = money.filter(({ createdAt }) => isOfDay(createdAt));
  const late = joinedByDay(differencesOf(changes).filter(({ at }) => isOfDay(at)));
  const lateOf = (kind: LateChange["kind"]) => late.filter((change) => change.kind === kind);
  const byPurse = (cash = 0, upi = 0, way: WayToPay = "UPI") => [
    ["CASH", cash] as const,
    [way === "CASH" ? "UPI" : way, upi] as const,
  ];
  // A party that was reopened on the day of its sale leaves nothing; a bill that was paid in another way moves money.
  const sold = moved.flatMap(({ sale, ...money }) =>
    sale && [money.cash, money.upi, ...Object.values(sale)].some(Boolean) ? [{ ...money, sale }] : [],
  );
  return {
    bills: [
      ...sold.map(({ text, createdAt, cash, upi, sale, label = "Quick bill", customerName, isLateChange }): DayBill => {
        const paid = { cash, upi, card: 0, udhaar: sale.udhaar };
        return {
          line: {
            billNumber: text,
            tableLabel: "Counter",
            orderType: "COUNTER",
            customerName: customerName || "Walk-in",
            itemsSummary: label,
            grossTotal: sale.sales,
            // What a party paid came before it was over.
            paymentMode: cash || upi || sale.udhaar ? payModeOf(paid) : "PAID",
            createdAt,
            count: sale.count,
            ...(isLateChange && { isLateChange }),
          },
          gst: sale.gst,
          makingCost: sale.cost,
          paid,
        };
      }),
      ...lateOf("BILL").map(({ recordId, text, at, isOwnDay, figures }): DayBill => {
        const { sales = 0, gst = 0, cost = 0, cash = 0, upi = 0, card = 0, udhaar = 0, count } = figures;
        const paid = { cash, upi, card, udhaar };
        return {
          line: {
            billNumber: text,
            tableLabel: "",
            orderType: orderTypeOf(recordId),
            customerName: "",
            itemsSummary: isOwnDay ? "Voided or changed later" : "Voided or changed today",
            grossTotal: sales,
            paymentMode: payModeOf(paid),
            createdAt: at,
            count,
            ...(isOwnDay ? { isChangedLater: true as const } : { isLateChange: true as const }),
          },
          gst,
          makingCost: cost,
          paid,
        };
      }),
    ],
    recoveries: [
      ...lateOf("PAYMENT").flatMap(({ text, at, figures: { cash, upi } }) =>
        byPurse(cash, upi).map(([mode, amount]) => ({ customerName: text, mode, amount, remainingAfter: 0, at })),
      ),
      ...moved
        .filter(({ purpose }) => purpose === "COLLECTION")
        .flatMap(({ text, cash, upi, way, createdAt }) =>
          byPurse(cash, upi, way).map(([mode, amount]) => ({
            customerName: text,
            mode,
            amount,
            remainingAfter: 0,
            at: createdAt,
          })),
        ),
    ].filter(({ amount }) => amount !== 0),
    expenses: [
      ...lateOf("EXPENSE").flatMap(({ text, figures: { all = 0, cash = 0, upi = 0, running = all } }) =>
        [...byPurse(cash, upi), ["OWNER", all - cash - upi] as const].map(([paymentMode, amount], at) => ({
          categoryLabel: text,
          note: "Changed later",
          amount,
          paymentMode,
          running: at === 0 ? running : 0,
        })),
      ),
      ...moved
        .filter(({ purpose }) => purpose === "EXPENSE" || purpose === "OTHER_OUT")
        .flatMap(({ text, cash, upi, way, label = "Voucher", running = 0 }) =>
          byPurse(cash, upi, way).map(([paymentMode, amount], at) => ({
            categoryLabel: label,
            note: text,
            amount: 0 - amount,
            paymentMode,
            running: at === 0 ? running : 0,
          })),
        ),
    ].filter(({ amount, running }) => amount !== 0 || running !== 0),
    vendorPayouts: moved
      .filter(({ purpose }) => purpose === "PURCHASE")
      .flatMap(({ text, cash, upi, way }) =>
        byPurse(cash, upi, way).map(([mode, amount]) => ({ supplierName: text, mode, amount: 0 - amount })),
      )
      .filter(({ amount }) => amount !== 0),
    otherReceipts: moved
      .filter((money) => money.purpose === "OTHER_IN" && !isPutIn(money))
      .flatMap(({ label: name = "Other", cash, upi, way }) =>
        byPurse(cash, upi, way).map(([mode, amount]) => ({ name, mode, amount })),
      ),
    moneyIn: [
      ...lateOf("MONEY_IN").map(({ text, at, figures }) => ({
        amount: figures.all ?? 0,
        reason: text,
        addedBy: "",
        at,
      })),
      ...moved
        .filter(isPutIn)
        .map(({ text, cash, createdAt }) => ({ amount: cash, reason: text, addedBy: "", at: createdAt })),
    ],
  };
}
