/** A phone that was billed on credit and is then paid by a plan is owed once: the plan takes its price out of the khata. */
import { type Refusal, Refused } from "../../shared/refused.ts";
import { currentActor } from "../../utils/actor.ts";
import { type CustomerLedgerEntry, customerEngine } from "../../utils/customerEngine/index.ts";
import type { EmiContract } from "../../utils/emi/index.ts";
import { findPerson } from "../account/people.ts";

const takingOver = ({ assetName }: EmiContract): string => `Kisht plan: ${assetName}`;

/** No money moves. What the customer owes beyond the plan stays in his khata. Answers the entry by which it left. */
export const takeOverUdhaar = (contract: EmiContract, amount: number): string | undefined =>
  amount > 0 ? creditKhata(contract, amount, takingOver(contract)) : undefined;

/** That entry, unless it was undone; plans from before they kept it find it by its words. */
export function khataEntryOf(contract: EmiContract): CustomerLedgerEntry | undefined {
  const { khataEntryId } = contract;
  const ledger = ledgerOf(contract);
  return ledger.find(
    (entry) =>
      (khataEntryId ? entry.id === khataEntryId : entry.credit > 0 && entry.description === takingOver(contract)) &&
      !isUndone(ledger, entry.id),
  );
}

export function ledgerOf({ tenantId, customerId }: EmiContract): readonly CustomerLedgerEntry[] {
  const office = findPerson(tenantId, customerId)?.office;
  return office ? customerEngine.getCustomerLedger(tenantId, office.id) : [];
}

const isUndone = (ledger: readonly CustomerLedgerEntry[], entryId: string): boolean =>
  ledger.some(({ reversesEntryId }) => reversesEntryId === entryId);

/** What the shop owes a customer stands in the ledger of the back office; whom only the counter knows gets one. */
export function creditKhata(contract: EmiContract, amount: number, reason: string): string {
  const { tenantId, customerId, customerName: name, customerPhone: mobile } = contract;
  const actor = whoActs();
  const person = findPerson(tenantId, customerId);
  const who = { name: person?.name ?? name, mobile: person?.mobile || mobile };
  const office = person?.office ?? filed(tenantId, actor, who);
  return done(customerEngine.recordCustomerLedgerAdjustment(tenantId, actor, office.id, amount, "CREDIT", reason)).entry
    .id;
}

/** What somebody has undone by hand already stays as it is. */
export function undoKhataEntry(contract: EmiContract, entryId: string, reason: string): void {
  if (isUndone(ledgerOf(contract), entryId)) return;
  done(customerEngine.reverseCustomerLedgerEntry(contract.tenantId, whoActs(), entryId, reason));
}

export function whoActs(): { id: string; name: string } {
  const { id = "counter", name } = currentActor();
  return { id, name };
}

function filed(businessId: string, actor: { id: string; name: string }, who: { name: string; mobile: string }) {
  const groupId = customerEngine.getActiveCustomerGroups(businessId)[0]?.id ?? "grp_retail_01";
  const { name, mobile } = who;
  return done(customerEngine.createCustomer(businessId, actor, { name, mobile, groupId, mayShare: true })).customer;
}

function done<Answer extends { success: true }>(answer: Answer | Refusal): Answer {
  if (!answer.success) throw new Refused(answer.errorCode, answer.message);
  return answer;
}
