import { roundPaise, roundRupee } from "./money.ts";

export interface GstSplit {
  cgstRate: number;
  sgstRate: number;
  igstRate: number;
  cgstAmount: number;
  sgstAmount: number;
  igstAmount: number;
  taxAmount: number;
}

/** The tax on an amount without tax: one IGST between two states, else CGST and SGST at half the rate each, to the paisa. */
export function splitGst(taxableAmount: number, rate: number, isInterState: boolean): GstSplit {
  const half = isInterState ? 0 : Math.max(0, rate) / 2;
  const igstRate = isInterState ? Math.max(0, rate) : 0;
  const each = roundPaise((taxableAmount * half) / 100);
  const igstAmount = roundPaise((taxableAmount * igstRate) / 100);
  return {
    cgstRate: half,
    sgstRate: half,
    igstRate,
    cgstAmount: each,
    sgstAmount: each,
    igstAmount,
    taxAmount: roundPaise(each + each + igstAmount),
  };
}

/** Documents end on whole rupees; what that adds or takes is their round-off. */
export function rupeeTotal(exact: number): { grandTotal: number; roundOff: number } {
  const grandTotal = roundRupee(exact);
  return { grandTotal, roundOff: roundPaise(grandTotal - exact) };
}
