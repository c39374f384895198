import { nowMs } from "../../../shared/clock.ts";
import { sumOf } from "../../../shared/money.ts";
import { logIndustryAuditEvent } from "../store.ts";
import type { IndustryActor } from "../types.ts";

/** "JC-482913": a prefix and the last digits of the time. */
export const documentNumber = (prefix: string, digits = 6): string => `${prefix}-${String(nowMs()).slice(-digits)}`;

/** What is left to pay: the payment counts, else the advance; paying more leaves nothing open. */
export const outstanding = (total: number, paid?: number, advance?: number): number =>
  Math.max(0, total - (paid || advance || 0));

export const addUp = (amounts: readonly (number | undefined)[]): number => sumOf(amounts, (amount) => amount ?? 0);

/** What the engine adds to a record of a business. */
export interface Kept {
  id: string;
  businessId: string;
}

/** Who put a record into the books of a trade; it names the record and tells nothing that stands in it. */
export const noteNewRecord = (
  businessId: string,
  actor: IndustryActor,
  industryCode: string,
  metadata: Record<string, unknown>,
): unknown =>
  logIndustryAuditEvent({ businessId, ...actor, action: "VERTICAL_RECORD_CREATED", industryCode, metadata });
