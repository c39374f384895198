/** How a bill's amount falls onto cash, UPI, card and udhaar. */
import { formatInr, parseAmount, roundPaise } from "../../shared/money.ts";

export type PayMode = "CASH" | "UPI" | "CARD" | "SPLIT" | "UDHAAR";

export interface PaymentParts {
  cash: number;
  upi: number;
  card: number;
  udhaar: number;
}

export interface SplitPayment {
  /** Never more than the total together, whatever was typed. */
  parts: PaymentParts;
  /** What stays on credit and needs a customer. */
  due: number;
  /** Set when more was typed than the bill comes to; a screen that refuses shows it. */
  error?: string;
}

export function splitPayment(mode: PayMode, total: number, cash: unknown = 0, upi: unknown = 0): SplitPayment {
  const all = Math.max(0, roundPaise(total));
  const none: PaymentParts = { cash: 0, upi: 0, card: 0, udhaar: 0 };
  if (mode === "CASH") return { parts: { ...none, cash: all }, due: 0 };
  if (mode === "UPI") return { parts: { ...none, upi: all }, due: 0 };
  if (mode === "CARD") return { parts: { ...none, card: all }, due: 0 };
  if (mode === "UDHAAR") return { parts: { ...none, udhaar: all }, due: all };

  const typedCash = Math.max(0, roundPaise(parseAmount(cash)));
  const typedUpi = Math.max(0, roundPaise(parseAmount(upi)));
  const cashPart = Math.min(typedCash, all);
  const upiPart = Math.min(typedUpi, roundPaise(all - cashPart));
  const due = roundPaise(all - cashPart - upiPart);
  const isTooMuch = roundPaise(typedCash + typedUpi) > all;
  return {
    parts: { ...none, cash: cashPart, upi: upiPart, udhaar: due },
    due,
    ...(isTooMuch && {
      error: `Cash (${formatInr(typedCash)}) + UPI (${formatInr(typedUpi)}) total cannot exceed Bill Total ${formatInr(all)}.`,
    }),
  };
}
