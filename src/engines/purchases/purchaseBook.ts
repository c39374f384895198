/** Each business's purchases and returns: one document, so that a return and the purchase that it lowers change at once. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { defineBackOfficeBook } from "../../utils/books/backOfficeBook.ts";
import { type Step, takeStep } from "../../utils/books/bookSteps.ts";
import type { PurchaseReturn, PurchaseReturnCascadeTrace, SupplierCredit } from "./returnTypes.ts";
import type {
  PurchaseAuditLog,
  PurchaseCascadeTrace,
  PurchaseDraft,
  PurchaseFinancialMovement,
  PurchaseInvoice,
  PurchasePayment,
} from "./types.ts";

export const PURCHASES_UPDATED_EVENT = "tolvenu:purchases-updated";

/** New records stand at the end. */
export interface PurchasesState {
  purchases: readonly PurchaseDraft[];
  invoices: readonly PurchaseInvoice[];
  payments: readonly PurchasePayment[];
  financialMovements: readonly PurchaseFinancialMovement[];
  traces: readonly PurchaseCascadeTrace[];
  auditLogs: readonly PurchaseAuditLog[];
  returns: readonly PurchaseReturn[];
  supplierCredits: readonly SupplierCredit[];
  returnTraces: readonly PurchaseReturnCascadeTrace[];
  /** The last number given to a `purchase`, an `invoice` and a `return`. */
  counters: Readonly<Record<string, number>>;
}

const lists = [
  "purchases",
  "invoices",
  "payments",
  "financialMovements",
  "traces",
  "auditLogs",
  "returns",
  "supplierCredits",
  "returnTraces",
] as const;

export const book = defineBackOfficeBook<PurchasesState>({
  area: "purchases",
  backup: "shop",
  reset: "never",
  afterFailure: ["counters"],
  updatedEvent: PURCHASES_UPDATED_EVENT,
  begin: () => ({
    ...(Object.fromEntries(lists.map((list) => [list, []])) as unknown as PurchasesState),
    counters: {},
  }),
  // A purchase is long, and returns change older ones.
  rowLength: 16,
});

export const readPurchases = (businessId: string): PurchasesState => book.read(businessId);

export const changePurchases = <Result>(businessId: string, step: Step<PurchasesState, Result>): Result =>
  takeStep(book, businessId, step);

export const logged = (
  purchase: PurchaseDraft,
  actor: { userId: string; userName: string },
  action: PurchaseAuditLog["action"],
  details: string,
): PurchaseAuditLog => ({
  id: newId("aud", 4),
  businessId: purchase.businessId,
  purchaseId: purchase.id,
  purchaseNumber: purchase.purchaseNumber,
  action,
  actorUserId: actor.userId,
  actorUserName: actor.userName,
  details,
  timestamp: nowIso(),
});
