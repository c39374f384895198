/** The number of the bill that somebody chose in the page's search: the bills register opens with it. */
import { takenOnce } from "../kit/oneShot.ts";

let sought: { businessId: string; billNumber: string } | undefined;

export const soughtBill = {
  /** Call it right before opening `sales-invoices`. */
  put(businessId: string, billNumber: string): void {
    sought = { businessId, billNumber };
  },
  take: takenOnce((businessId: string): string | undefined => {
    if (sought?.businessId !== businessId) return undefined;
    const { billNumber } = sought;
    sought = undefined;
    return billNumber;
  }),
};
