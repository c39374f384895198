/**
 * The admin PIN asked for on one screen lets the bills register open that one bill for editing without asking again.
 * Kept in memory only, and not for long: a grant that nobody used must not open a bill an hour later.
 */
import { nowMs } from "../../shared/clock.ts";
import { takenOnce } from "../kit/oneShot.ts";

const lastsMs = 60_000;
let granted: { businessId: string; billId: string; until: number } | undefined;

export const billEditGrant = {
  /** Call it with a verified PIN, right before opening `sales-invoices`. */
  put(businessId: string, billId: string): void {
    granted = { businessId, billId, until: nowMs() + lastsMs };
  },
  /** The bill to open for editing, once. */
  take: takenOnce((businessId: string): string | undefined => {
    const grant = granted;
    if (grant?.businessId !== businessId) return undefined;
    granted = undefined;
    return grant.until > nowMs() ? grant.billId : undefined;
  }),
};
