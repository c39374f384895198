/**
 * Name and mobile stand in every khata that somebody has with the shop, and tell that they are one person's. So they change
 * in all of them; else the debt would belong to two people from then on.
 */
import { findAccount, khataBalance } from "../../shared/khata.ts";
import { formatInr } from "../../shared/money.ts";
import { type CustomerChanges, type CustomerOutcome, customerEngine } from "../../utils/customerEngine/index.ts";
import { DukanStoreEngine, type UdhaarAccount } from "../../utils/dukanStoreEngine/index.ts";
import type { PartyActor } from "../../utils/parties/types.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { renameInPlans } from "../emi/register.ts";
import { KitchenInventoryEngine } from "../rawMaterials/kitchenInventoryEngine.ts";
import { RawMaterialSupplierEngine } from "../rawMaterials/rawMaterialSupplierEngine.ts";
import { type SupplierChanges, type SupplierOutcome, supplierEngine } from "../suppliers/index.ts";
import { findPerson, type Person } from "./people.ts";
import { findSupplier } from "./suppliers.ts";

/** Whom only the counter knows gets a record of his own with the first change; so does a supplier of the vendors' khatas. */
export function changeCustomer(
  businessId: string,
  actor: PartyActor,
  id: string,
  changes: CustomerChanges,
): CustomerOutcome {
  const person = findPerson(businessId, id);
  const { name = person?.name ?? "", mobile = person?.mobile ?? "" } = changes;
  const outcome =
    person && !person.office
      ? customerEngine.createCustomer(businessId, actor, { ...changes, name, mobile, mayShare: true })
      : customerEngine.updateCustomer(businessId, actor, person?.office?.id ?? id, changes);
  if (outcome.success && person?.counter) {
    const { counter } = person;
    const phone = mobile.trim();
    if (name.trim() !== counter.name || phone !== counter.phone) {
      const diners = dinersOf(businessId, counter.id);
      DukanStoreEngine.updateUdhaarAccount(counter.id, { name, phone }, businessId);
      renameDiners(businessId, diners, name, phone);
    }
  }
  if (outcome.success && person) renamePlans(businessId, person, outcome.customer);
  return outcome;
}

const renamePlans = (businessId: string, person: Person, now: Pick<Person, "name" | "mobile">): void =>
  renameInPlans(businessId, [person.id, person.counter?.id ?? "", person.office?.id ?? ""], person, now);

type AccountChanges = Required<Pick<UdhaarAccount, "name" | "phone" | "billItemNote" | "totalUdhaarGiven">>;

/** What the credit book corrects in an account of the counter. The answer is why it did not. */
export function changeAccount(
  businessId: string,
  actor: PartyActor,
  account: UdhaarAccount,
  changes: AccountChanges,
): string | undefined {
  const name = changes.name.trim() || account.name;
  const phone = changes.phone.trim() || account.phone;
  const person = name !== account.name || phone !== account.phone ? findPerson(businessId, account.id) : undefined;
  const office = person?.office;
  if (office) {
    const outcome = customerEngine.updateCustomer(businessId, actor, office.id, { name, mobile: phone });
    if (!outcome.success) return outcome.error;
  }
  const diners = person ? dinersOf(businessId, account.id) : [];
  if (!DukanStoreEngine.updateUdhaarAccount(account.id, changes, businessId)) return "Yeh khata ab nahi mila.";
  if (person) {
    renameDiners(businessId, diners, name, phone);
    renamePlans(businessId, person, { name, mobile: phone });
  }
  return undefined;
}

/**
 * A diner's debt is everybody's: it leaves the tables' khata, and the counter's follows; what was given at the counter goes,
 * too. The answer is why it did not: what a plan has taken over stands against this debt, and would be left as an advance.
 */
export function binAccount(businessId: string, accountId: string, deletedBy: string): string | undefined {
  const { name, counter, office } = findPerson(businessId, accountId) ?? {};
  const against = Math.min(counter ? khataBalance(counter) : 0, 0 - (office?.netOutstanding ?? 0));
  if (against > 0) {
    return `${name} ka ${formatInr(against)} isi udhaar ke badle jama hai. Entry hatane se woh advance ban jayega: hisab poora ho to customer ko archive karein.`;
  }
  for (const id of dinersOf(businessId, accountId))
    RestaurantOmniEngine.softDeleteKhataAccount(businessId, id, deletedBy);
  DukanStoreEngine.softDeleteUdhaarAccount(accountId, deletedBy, businessId);
  return undefined;
}

function renameDiners(businessId: string, diners: readonly string[], name: string, phone: string): void {
  for (const id of diners) RestaurantOmniEngine.updateKhataCustomer(businessId, id, { name, phone });
}

/**
 * The accounts of the tables that this device files with the counter's. Where two windows had opened two of these for one
 * person, the tables may still name the one that is gone.
 */
function dinersOf(businessId: string, accountId: string): string[] {
  const { khataCustomers, deviceSync } = RestaurantOmniEngine.getState(businessId);
  const { customers } = DukanStoreEngine.getState(businessId);
  const present = new Set(customers.map(({ id }) => id));
  return khataCustomers.flatMap((diner) => {
    const counterId = deviceSync?.mirrored?.[diner.id]?.counterId;
    if (!counterId) return [];
    const filedWith = present.has(counterId) ? counterId : findAccount(customers, diner)?.id;
    return filedWith === accountId ? diner.id : [];
  });
}

export function changeSupplier(
  businessId: string,
  actor: PartyActor,
  id: string,
  changes: SupplierChanges,
): SupplierOutcome {
  const known = findSupplier(businessId, id);
  const { name = known?.name ?? "", mobile = known?.mobile ?? "" } = changes;
  const outcome =
    known && !known.office
      ? supplierEngine.createSupplier(businessId, actor, { ...changes, name, mobile, mayShare: true })
      : supplierEngine.updateSupplier(businessId, actor, known?.office?.id ?? id, changes);
  if (outcome.success) {
    const { supplier } = outcome;
    if (known?.vendor)
      RawMaterialSupplierEngine.renameSupplier(businessId, known.vendor.id, supplier.name, supplier.mobile);
    if (known?.kitchen)
      KitchenInventoryEngine.renameSupplier(businessId, known.kitchen.id, supplier.name, supplier.mobile);
  }
  return outcome;
}
