/**
 * The ways to pay, and the purse of each. All types of payments stand on this table: a new way is a line here, and the
 * compiler names every book, sum and button that it needs.
 */
export const waysToPay = {
  CASH: { label: "Cash", account: "CASH", inKhata: "CASH" },
  UPI: { label: "UPI", account: "UPI", inKhata: "UPI" },
  CARD: { label: "Card", account: "CARD_SETTLEMENT", inKhata: "BANK" },
  BANK_TRANSFER: { label: "Bank", account: "BANK", inKhata: "BANK" },
} as const;

export type WayToPay = keyof typeof waysToPay;
export type AccountType = (typeof waysToPay)[WayToPay]["account"];
/** What the counter's khata and instalments have always called it. */
export type KhataWay = (typeof waysToPay)[WayToPay]["inKhata"];

/** Wages and vendors' payments call the drawer "GALLA". */
export const isFromDrawer = (way?: string): boolean => way === "CASH" || way === "GALLA";

/** Leaves the drawer alone. Old books may have words of their own. */
export const isCashless = (way: string): way is Exclude<WayToPay, "CASH"> =>
  way !== "CASH" && Object.hasOwn(waysToPay, way);

/** Where the money of a payment lies; what nobody knows counts as cash. */
export const accountOfMethod = (way: string): AccountType => waysToPay[isCashless(way) ? way : "CASH"].account;

export const wayOfAccount = (type: AccountType): WayToPay =>
  (Object.keys(waysToPay) as WayToPay[]).find((way) => waysToPay[way].account === type) ?? "CASH";

export const payChoices = Object.entries(waysToPay).map(([value, { label }]) => ({ value: value as WayToPay, label }));
