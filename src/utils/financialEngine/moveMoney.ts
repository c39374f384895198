/** Money of a kind that has no journal of its own, such as instalments: drawer, closing and reports add it up by itself. */
import { nowIso } from "../../shared/clock.ts";
import { newId } from "../../shared/ids.ts";
import { roundPaise } from "../../shared/money.ts";
import { accountOfMethod, type WayToPay } from "../../shared/waysToPay.ts";
import { appendFinancialMovements, type FinancialMovement } from "./moneyBook.ts";

export interface MoneyMove {
  /** What it was for, as every report shows it, such as "Instalment". */
  purpose: string;
  /** What came in; below zero what was paid, or given back. */
  amount: number;
  method: WayToPay;
  /** The record behind it, such as the instalment or the online order. */
  paymentId: string;
  /** Where it paid for a sale that the revenue has as well. */
  saleId?: string;
  /** Who gave it or got it. */
  partyName: string;
  /** The number on its paper. */
  reference?: string;
  description?: string;
  actor: { id: string; name: string };
}

/**
 * Writes down money as it moves, once. It is a step of the posting that it belongs to, and is taken back with it.
 * What is undone later moves again, the other way, on the day on which that happens.
 */
export function moveMoney(businessId: string, { purpose, ...move }: MoneyMove): FinancialMovement {
  const amount = roundPaise(move.amount);
  if (!Number.isFinite(amount) || amount === 0) throw new RangeError(`No money moved for "${purpose}"`);
  const description = move.description || `${purpose}: ${move.partyName}`;
  return writeDown(businessId, { purpose }, { ...move, amount, description });
}

export type SupplierMove = Moved & { supplierId: string };

/** What a supplier is paid: reports have a place of its own for that, beside the purposes. */
export const moveToSupplier = (businessId: string, { supplierId, ...move }: SupplierMove): FinancialMovement =>
  writeDown(businessId, { supplierId }, { ...move, amount: 0 - roundPaise(move.amount) });

type Moved = Omit<MoneyMove, "purpose" | "description"> & { description: string };

function writeDown(
  businessId: string,
  kind: { purpose: string } | { supplierId: string },
  { amount, method, paymentId, saleId, partyName, reference, description, actor }: Moved,
): FinancialMovement {
  const movement: FinancialMovement = {
    id: newId("fin_mvt", 5),
    businessId,
    ...kind,
    paymentId,
    ...(saleId && { saleId }),
    partyName,
    accountType: accountOfMethod(method),
    direction: amount > 0 ? "IN" : "OUT",
    amount: Math.abs(amount),
    reference: reference || paymentId,
    description,
    createdAt: nowIso(),
    createdByUserId: actor.id,
    createdByUserName: actor.name,
  };
  appendFinancialMovements(businessId, [movement]);
  return movement;
}
