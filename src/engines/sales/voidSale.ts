/** A completed sale is taken back along its trace; its own entries stay, each beside its opposite. */

import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { append } from "../../shared/lists.ts";
import { sumOf } from "../../shared/money.ts";
import { refused } from "../../shared/refused.ts";
import { allOrNothing } from "../../utils/books/allOrNothing.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import {
  type CogsEntry,
  type FinancialMovement,
  financialEngine,
  type RevenueEntry,
  type SaleCascadeTrace,
  type SaleReversalRecord,
} from "../../utils/financialEngine/index.ts";
import { inventoryEngine } from "../inventory/index.ts";

export interface SaleVoidRequest {
  businessId: string;
  saleId: string;
  reason: string;
  actorUser: { id: string; name: string };
}

export interface SaleVoidResult {
  success: boolean;
  message: string;
  reversalRecord?: SaleReversalRecord;
}

export function voidSaleCascade(request: SaleVoidRequest): SaleVoidResult {
  const { businessId, saleId } = request;
  const trace = financialEngine.findCascadeTrace(businessId, saleId);
  if (!trace) return refused("NOT_FOUND", `Cascade record for sale ID ${saleId} not found.`);
  const { saleNumber, invoiceNumber } = trace;
  if (financialEngine.getSaleReversals(businessId).some(({ originalSaleId }) => originalSaleId === saleId)) {
    return refused("ALREADY_EXISTS", `Sale #${saleNumber} has already been voided.`);
  }
  const reversalRecord = allOrNothing(() => post(trace, request));
  const message = `Sale #${saleNumber} (Invoice #${invoiceNumber}) was voided and all financial cascade entries were reversed cleanly.`;
  return { success: true, message, reversalRecord };
}

function post(trace: SaleCascadeTrace, { businessId, saleId, reason, actorUser }: SaleVoidRequest): SaleReversalRecord {
  const now = nowIso();
  const reference = `VOID_${saleId}`;
  const { reversals } = financialEngine.saleLists;
  const { sold, earned, moneyBack, revenueBack, costsBack } = takeSaleBack(businessId, saleId, {
    at: now,
    reference,
    description: `Reversal for voided sale #${trace.saleNumber}`,
    actor: actorUser,
  });
  const inventoryReversalMovementIds = sold.flatMap((entry) => bringBack(entry, reference, reason, actorUser));
  const ledgerReversalEntryId = creditBack(trace, earned, moneyBack, reference, actorUser);

  financialEngine.recordOutboxEvent({
    businessId,
    eventType: "SALE_VOIDED",
    aggregateType: "SALE",
    aggregateId: saleId,
    payload: { saleId, invoiceNumber: trace.invoiceNumber, reason, voidedBy: actorUser.name },
  });
  const record: SaleReversalRecord = {
    id: newId("rev_rec", 4),
    businessId,
    originalSaleId: saleId,
    originalInvoiceNumber: trace.invoiceNumber,
    reason,
    reversalDate: now,
    reversedByUserId: actorUser.id,
    reversedByUserName: actorUser.name,
    inventoryReversalMovementIds,
    ledgerReversalEntryId,
    paymentReversalIds: moneyBack.map(({ id }) => id),
    revenueReversalEntryId: revenueBack?.id,
    cogsReversalEntryIds: costsBack.map(({ id }) => id),
    status: "COMPLETED",
  };
  reversals.advance(businessId, append(reversals.read(businessId), [record]));
  return record;
}

interface SaleBack {
  at: string;
  reference: string;
  description: string;
  actor: SaleVoidRequest["actorUser"];
}

/** The opposite of the money, the revenue and the cost that a sale wrote. It counts on the day on which it is written. */
export function takeSaleBack(businessId: string, saleId: string, { at, reference, description, actor }: SaleBack) {
  const { costs, revenue } = financialEngine.saleLists;
  const sold = costs.read(businessId).filter((entry) => entry.saleId === saleId);
  const earned = revenue.read(businessId).find((entry) => entry.saleId === saleId);
  const moneyBack = financialEngine
    .getFinancialMovements(businessId)
    .filter((movement) => movement.saleId === saleId)
    .map(
      ({ paymentId: _, ...movement }): FinancialMovement => ({
        ...movement,
        id: newId("mvt_rev", 4),
        direction: "OUT",
        reference,
        description,
        createdAt: at,
        createdByUserId: actor.id,
        createdByUserName: actor.name,
      }),
    );
  financialEngine.appendFinancialMovements(businessId, moneyBack);
  const revenueBack = earned && { ...negated(earned, at), createdByUserId: actor.id };
  if (revenueBack) revenue.advance(businessId, append(revenue.read(businessId), [revenueBack]));
  const costsBack = sold.map((entry) => ({
    ...entry,
    id: newId("cogs_void", 4),
    quantity: 0 - entry.quantity,
    totalCost: 0 - entry.totalCost,
    createdAt: at,
  }));
  costs.advance(businessId, append(costs.read(businessId), costsBack));
  return { sold, earned, moneyBack, revenueBack, costsBack };
}

/** To where the goods came from. What the sale never took out of stock, such as a service, does not come into it now. */
function bringBack(
  entry: CogsEntry,
  referenceId: string,
  reason: string,
  actor: SaleVoidRequest["actorUser"],
): string[] {
  const { businessId, productId, productName, sku, quantity, unitCost, inventoryMovementId } = entry;
  const taken = inventoryEngine.getStockMovements(businessId).find(({ id }) => id === inventoryMovementId);
  if (!taken) return [];
  const outcome = inventoryEngine.recordStockMovement({
    businessId,
    productId,
    productName,
    productSku: sku,
    quantity,
    unitCost,
    locationId: taken.locationId,
    unitCode: taken.unitCode,
    movementType: "SALES_RETURN",
    direction: "IN",
    referenceType: "REVERSAL",
    referenceId,
    reason: `Sale Void Reversal: ${reason}`,
    createdByUserId: actor.id,
    createdByUserName: actor.name,
  });
  return outcome.success ? [outcome.movement.id] : [];
}

/** The whole invoice comes off the khata; what is paid back now would else stay there as an advance. */
function creditBack(
  trace: SaleCascadeTrace,
  earned: RevenueEntry | undefined,
  moneyBack: readonly FinancialMovement[],
  referenceId: string,
  actor: SaleVoidRequest["actorUser"],
): string | undefined {
  const customerId = trace.customerSnapshot?.customerId;
  if (!trace.customerLedgerEntryId || !customerId || !earned) return undefined;
  const { businessId } = earned;
  const posting = { customerId, referenceType: "REVERSAL" as const, referenceId };
  const by = { createdByUserId: actor.id, createdByUserName: actor.name };
  const note = customerEngine.postCustomerLedgerEntry(businessId, {
    ...posting,
    entryType: "CREDIT_NOTE",
    debit: 0,
    credit: earned.grossAmount,
    description: `Reversal for Voided Sale #${trace.saleNumber}`,
    ...by,
  });
  const paidBack = sumOf(moneyBack, ({ amount }) => amount);
  if (paidBack > 0) {
    customerEngine.postCustomerLedgerEntry(businessId, {
      ...posting,
      entryType: "REVERSAL",
      debit: paidBack,
      credit: 0,
      description: `Money paid back for voided sale #${trace.saleNumber}`,
      ...by,
    });
  }
  return note.id;
}

const negated = (entry: RevenueEntry, now: string): RevenueEntry => ({
  ...entry,
  id: newId("rev_void", 4),
  saleDate: now,
  grossAmount: 0 - entry.grossAmount,
  taxableAmount: 0 - entry.taxableAmount,
  cgstAmount: 0 - entry.cgstAmount,
  sgstAmount: 0 - entry.sgstAmount,
  igstAmount: 0 - entry.igstAmount,
  totalTaxAmount: 0 - entry.totalTaxAmount,
  netRevenue: 0 - entry.netRevenue,
  createdAt: now,
});
