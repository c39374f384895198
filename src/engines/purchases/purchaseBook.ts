/** Each business's purchases and returns: one document, so that a return and the purchase that it lowers change at once. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { stateOf } from "../../utils/books/allOrNothing.ts";
import { defineBackOfficeBook } from "../../utils/books/backOfficeBook.ts";
import { type Step, takeStep } from "../../utils/books/bookSteps.ts";
import type { KnownAnswers } from "../../utils/books/replayable.ts";
import type {
  PurchaseReturn,
  PurchaseReturnCascadeTrace,
  PurchaseReturnIdempotencyRecord,
  SupplierCredit,
} from "./returnTypes.ts";
import type {
  KeptAnswer,
  PurchaseAuditLog,
  PurchaseCascadeTrace,
  PurchaseDraft,
  PurchaseFinancialMovement,
  PurchaseIdempotencyRecord,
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
  answers: readonly PurchaseIdempotencyRecord[];
  auditLogs: readonly PurchaseAuditLog[];
  returns: readonly PurchaseReturn[];
  supplierCredits: readonly SupplierCredit[];
  returnTraces: readonly PurchaseReturnCascadeTrace[];
  returnAnswers: readonly PurchaseReturnIdempotencyRecord[];
  /** The last number given to a `purchase`, an `invoice` and a `return`. */
  counters: Readonly<Record<string, number>>;
}

const lists = [
  "purchases",
  "invoices",
  "payments",
  "financialMovements",
  "traces",
  "answers",
  "auditLogs",
  "returns",
  "supplierCredits",
  "returnTraces",
  "returnAnswers",
] as const;

export const book = defineBackOfficeBook<PurchasesState>({
  area: "purchases",
  updatedEvent: PURCHASES_UPDATED_EVENT,
  begin: () => ({
    ...(Object.fromEntries(lists.map((list) => [list, []])) as unknown as PurchasesState),
    counters: {},
  }),
  longLists: lists,
  // A purchase is long, and returns change older ones.
  rowLength: 16,
});

export const readPurchases = (businessId: string): PurchasesState => book.read(businessId);

export const changePurchases = <Result>(businessId: string, step: Step<PurchasesState, Result>): Result =>
  takeStep(book, businessId, step);

/** For a posting that fails: everything but the numbers, which may have been read out already. */
export const keepPurchases = (businessId: string) => stateOf(book, businessId, ["counters"]);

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

/** A second press comes within seconds; older answers would only double the books. */
const mostAnswers = 100;

/** The first answers of one kind, kept beside the records that they name. */
export function answersIn<Result>(
  businessId: string,
  list: "answers" | "returnAnswers",
  idPrefix: string,
  nameOf: (result: Result) => object,
): KnownAnswers<Result> {
  const known = () => readPurchases(businessId)[list] as unknown as readonly KeptAnswer<Result>[];
  return {
    find: (key) => known().find(({ idempotencyKey }) => idempotencyKey === key)?.result,
    keep: (idempotencyKey, result) => {
      const id = newId(idPrefix, 4);
      const record = { id, businessId, idempotencyKey, ...nameOf(result), result, createdAt: nowIso() };
      changePurchases(businessId, (state) => [
        { ...state, [list]: [...known(), record].slice(-mostAnswers) },
        undefined,
      ]);
    },
  };
}
