/**
 * A plan stands and falls with the bill that it pays for. When the bill is voided or deleted, the plan ends, its credit is
 * the khata's again, and what was paid goes back; a bill that is restored brings its plan along.
 */
import { nowMs } from "../../shared/clock.ts";
import { isWalkInName } from "../../shared/khata.ts";
import { roundPaise } from "../../shared/money.ts";
import type { Refusal } from "../../shared/refused.ts";
import type { KhataWay } from "../../shared/waysToPay.ts";
import { bookAndSave } from "../../utils/books/bookAndSave.ts";
import {
  type BillCredit,
  DukanStoreEngine,
  isCounterBillCounted,
  type QuickBill,
  type UdhaarBillRecord,
} from "../../utils/dukanStoreEngine/index.ts";
import {
  type EmiContract,
  type EmiEnd,
  type EmiReceipt,
  endedPlan,
  isEnded,
  resumedPlan,
  whyNotEnded,
} from "../../utils/emi/index.ts";
import { moveMoney } from "../../utils/financialEngine/index.ts";
import { findPerson } from "../account/people.ts";
import { creditKhata, khataEntryOf, ledgerOf, takeOverUdhaar, undoKhataEntry, whoActs } from "./fromKhata.ts";
import { EmiEngine, putPlan } from "./register.ts";

export interface BillPlanTerms {
  tenureMonths: number;
  imeiNumber?: string | undefined;
}

/**
 * The plan of a bill that was sold in instalments, without interest, fee or fine. Its due leaves the khata. Call it in the
 * same posting as the bill.
 */
export function planFromBill(businessId: string, bill: QuickBill, terms: BillPlanTerms): EmiContract {
  const { id, customerPhone = "", khataPosting, items, grandTotal, udhaarAmount } = bill;
  // Who gave only a mobile is called after it in the khata.
  const account = isWalkInName(bill.customerName) && findPerson(businessId, khataPosting?.accountId ?? "");
  const customerName = account ? account.name : bill.customerName;
  const contract = EmiEngine.createContract({
    ...terms,
    tenantId: businessId,
    invoiceId: id,
    customerId: khataPosting?.accountId ?? "",
    customerName,
    customerPhone,
    assetName: items.map(({ name }) => name).join(", "),
    assetTotalAmount: grandTotal,
    downPayment: roundPaise(grandTotal - udhaarAmount),
    interestRatePercentage: 0,
    processingFee: 0,
    lateFinePerDay: 0,
  });
  return takeOver(contract, udhaarAmount);
}

/** Takes the bill's credit out of the khata, and keeps by which entry; all that is due there, unless `most` says less. */
export function takeOver(
  contract: EmiContract,
  most: number = findPerson(contract.tenantId, contract.customerId)?.due ?? 0,
): EmiContract {
  const { tenantId, invoiceId, principalFinanced } = contract;
  const bill = DukanStoreEngine.getState(tenantId).bills.find(({ id }) => id === invoiceId);
  const credit = bill && isRounded(bill, principalFinanced) ? bill.udhaarAmount : principalFinanced;
  const khataEntryId = takeOverUdhaar(contract, roundPaise(Math.min(most, credit)));
  return khataEntryId ? putPlan({ ...contract, khataEntryId }) : contract;
}

/** The counter bills whole rupees, and the plan's price may have been worked out to the paisa. */
const isRounded = ({ udhaarAmount }: Pick<QuickBill, "udhaarAmount">, principal: number): boolean =>
  Math.abs(udhaarAmount - principal) < 1;

/** The credit that a new plan takes over: of a bill that left just that much, else of the newest that left more. */
export function creditToTakeOver(
  credits: readonly UdhaarBillRecord[],
  principal: number,
): { credit: UdhaarBillRecord; isExact: boolean } | undefined {
  const exact = credits.find((credit) => isRounded(credit, principal));
  const credit = exact ?? credits.find(({ udhaarAmount }) => udhaarAmount > principal);
  return credit && { credit, isExact: !!exact };
}

/** Its bill, unless another plan pays for that already. */
export function billOfCredit(businessId: string, { billNumber, dateIso }: UdhaarBillRecord): QuickBill | undefined {
  const { bills } = DukanStoreEngine.getState(businessId);
  const found = bills.find((bill) => bill.billNumber === billNumber && bill.createdAt === dateIso);
  return found && !planOfBill(businessId, found) ? found : undefined;
}

const plansOf = (businessId: string, bill: QuickBill): readonly EmiContract[] =>
  EmiEngine.getContracts(businessId).filter((contract) =>
    contract.invoiceId ? contract.invoiceId === bill.id : isOlderPlanOf(contract, bill),
  );

/** Before plans kept their bill, one took over the whole of what that had left on credit. */
const isOlderPlanOf = (contract: EmiContract, { createdAt, udhaarAmount, khataPosting }: QuickBill): boolean =>
  contract.principalFinanced === udhaarAmount &&
  contract.createdAt >= createdAt &&
  khataPosting?.accountId !== undefined &&
  findPerson(contract.tenantId, contract.customerId)?.counter?.id === khataPosting.accountId &&
  khataEntryOf(contract) !== undefined;

/** The plan that ends when this bill is voided; a settled one, too. */
export const planOfBill = (businessId: string, bill: QuickBill): EmiContract | undefined =>
  plansOf(businessId, bill).find((contract) => !isEnded(contract));

/** The plan would go on asking for what the bill no longer says, or somebody who no longer has it. */
export const whyNotCorrected = (businessId: string, bill: QuickBill, corrected: BillCredit): string | undefined =>
  !DukanStoreEngine.keepsItsCredit(bill, corrected, businessId) && planOfBill(businessId, bill)
    ? "Is bill ka kisht plan hai. Udhaar badalna ho to bill void karein aur naya banayein."
    : undefined;

export type PaidBackBy = EmiEnd["paidBackBy"];

/** `change` voids, deletes or restores the bill; its plan follows in the same posting. */
export const changeBillWithPlan = <Changed>(
  businessId: string,
  bill: QuickBill,
  change: () => Changed,
  paidBackBy: PaidBackBy = "KHATA",
): Promise<{ success: true; changed: Changed } | Refusal> =>
  bookAndSave(businessId, undefined, () => {
    const changed = change();
    followBill(businessId, bill, paidBackBy);
    return { success: true, changed };
  });

function followBill(businessId: string, bill: QuickBill, paidBackBy: PaidBackBy): void {
  const stored = DukanStoreEngine.getState(businessId).bills.find(({ id }) => id === bill.id);
  if (!stored || !isCounterBillCounted(stored)) {
    const running = planOfBill(businessId, bill);
    if (running) end({ ...running, invoiceId: bill.id }, "BILL_VOIDED", paidBackBy);
  } else if (!planOfBill(businessId, bill)) {
    const ended = plansOf(businessId, bill).find(({ ends }) => ends?.at(-1)?.reason === "BILL_VOIDED");
    if (ended) resume(ended);
  }
}

/**
 * The plans of sales that were only tried out, while the khata still has those: their credit is the khata's again, and each
 * payment leaves the way it came, also where it has become credit with a voided bill.
 */
export const endTriedPlansAndSave = (businessId: string): Promise<{ success: true } | Refusal> =>
  bookAndSave(businessId, undefined, () => {
    for (const plan of EmiEngine.getContracts(businessId).filter(isOfCounterSale)) {
      const isCredit = isEnded(plan) && plan.ends!.at(-1)!.creditEntryId;
      const running = isCredit ? resume(plan) : plan;
      if (!isEnded(running)) end(running, "BILL_VOIDED", "CASH", running.receipts);
    }
    return { success: true };
  });

/** Of one bill, or of several that the khata had together. Other debts are no trial: they came from an older khata. */
const isOfCounterSale = (contract: EmiContract): boolean =>
  !!contract.invoiceId ||
  (!!khataEntryOf(contract) &&
    !!findPerson(contract.tenantId, contract.customerId)?.counter?.billHistory.some(
      ({ udhaarAmount }) => udhaarAmount,
    ));

/** A plan that should never have been made. What its bill had left on credit is owed in the khata again. */
export const endPlanAndSave = (businessId: string, contractId: string): Promise<{ success: true } | Refusal> =>
  bookAndSave(businessId, undefined, () => {
    const contract = EmiEngine.getContractById(contractId)!;
    const refusal = whyNotEnded(contract);
    if (refusal) return refusal;
    end(contract, "MISTAKE", "KHATA");
    return { success: true };
  });

function end(
  contract: EmiContract,
  reason: EmiEnd["reason"],
  paidBackBy: PaidBackBy,
  inMoney: readonly Pick<EmiReceipt, "amount" | "method">[] = [{ amount: contract.totalPaid, method: "CASH" }],
): void {
  const { assetName, totalPaid } = contract;
  const taken = khataEntryOf(contract);
  if (taken) undoKhataEntry(contract, taken.id, `Kisht plan band: ${assetName}`);
  const isCredit = totalPaid > 0 && paidBackBy === "KHATA";
  const creditEntryId = isCredit ? creditKhata(contract, totalPaid, `Kisht wapas: ${assetName}`) : undefined;
  if (!isCredit) for (const { amount, method } of inMoney) moveBack(contract, 0 - amount, method, "Kisht wapas");
  const ended = endedPlan(contract, { reason, paidBackBy, ...(creditEntryId && { creditEntryId }) }, nowMs());
  putPlan({ ...ended, ...(taken && { khataEntryId: taken.id }) });
}

function resume(contract: EmiContract): EmiContract {
  const { assetName, khataEntryId } = contract;
  const { paidBack, paidBackBy, creditEntryId } = contract.ends!.at(-1)!;
  const reason = `Kisht plan phir chalu: ${assetName}`;
  if (creditEntryId) undoKhataEntry(contract, creditEntryId, reason);
  if (paidBackBy === "CASH") moveBack(contract, paidBack, "CASH", "Kisht plan phir chalu");
  const taken = ledgerOf(contract).find(({ id }) => id === khataEntryId);
  const resumed = putPlan(resumedPlan(contract, nowMs()));
  // The record with that entry may have been archived since: then all of the bill's credit goes, whatever was paid ahead.
  return khataEntryId ? takeOver(resumed, taken?.credit ?? Infinity) : resumed;
}

/** As with a voided bill, the money leaves or enters today's drawer. */
function moveBack(contract: EmiContract, amount: number, method: KhataWay, what: string): void {
  if (amount !== 0) moveInstalment(contract, what, { amount, method, paymentId: contract.id });
}

export function moveInstalment(
  { tenantId, customerName: partyName, assetName }: EmiContract,
  what: string,
  { method, ...money }: { amount: number; method: KhataWay; paymentId: string; reference?: string },
): void {
  moveMoney(tenantId, {
    ...money,
    purpose: "Instalment",
    method: method === "BANK" ? "BANK_TRANSFER" : method,
    partyName,
    description: `${what}: ${partyName}, ${assetName}`,
    actor: whoActs(),
  });
}
