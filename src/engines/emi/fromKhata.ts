/** A phone that was billed on credit and is then paid by a plan is owed once: the plan takes its price out of the khata. */
import { roundPaise } from "../../shared/money.ts";
import { type Refusal, Refused } from "../../shared/refused.ts";
import { currentActor } from "../../utils/actor.ts";
import { customerEngine } from "../../utils/customerEngine/index.ts";
import type { EmiContract } from "../../utils/emi/index.ts";
import { findPerson, type Person } from "../account/people.ts";

/** No money moves. What the customer owes beyond the plan stays in his khata. */
export function takeOverUdhaar({ tenantId, customerId, principalFinanced, assetName }: EmiContract): void {
  const person = findPerson(tenantId, customerId);
  const amount = roundPaise(Math.min(person?.due ?? 0, principalFinanced));
  if (!person || amount <= 0) return;
  const { id = "counter", name } = currentActor();
  const actor = { id, name };
  const reason = `Kisht plan: ${assetName}`;
  const office = person.office ?? filed(tenantId, actor, person);
  done(customerEngine.recordCustomerLedgerAdjustment(tenantId, actor, office.id, amount, "CREDIT", reason));
}

/** Whom only the counter knows gets the ledger that such an entry stands in. */
function filed(businessId: string, actor: { id: string; name: string }, { name, mobile }: Person) {
  const groupId = customerEngine.getActiveCustomerGroups(businessId)[0]?.id ?? "grp_retail_01";
  return done(customerEngine.createCustomer(businessId, actor, { name, mobile, groupId })).customer;
}

function done<Answer extends { success: true }>(answer: Answer | Refusal): Answer {
  if (!answer.success) throw new Refused(answer.errorCode, answer.message);
  return answer;
}
