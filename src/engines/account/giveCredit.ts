/** Credit that no bill was written for. */
import { formatInr } from "../../shared/money.ts";
import { DukanStoreEngine, type UdhaarDebitInput } from "../../utils/dukanStoreEngine/index.ts";
import { RestaurantOmniEngine } from "../../utils/restaurantOmniEngine/index.ts";
import { StaffActivityEngine } from "../../utils/staffActivityEngine.ts";

/**
 * A restaurant's khata is everybody's: what is written there reaches the tables and the other tills, and the counter's own
 * khata follows. Answers whether there was anything to write.
 */
export function giveCredit(
  businessId: string,
  credit: UdhaarDebitInput & { customerName: string; amount: number },
  isRestaurant: boolean,
): boolean {
  if (!isRestaurant) return !!DukanStoreEngine.addUdhaarDebit(credit, businessId);
  const { customerName, customerPhone = "", amount, billItemNote = "" } = credit;
  const diner = RestaurantOmniEngine.addKhataCustomer(businessId, {
    name: customerName,
    phone: customerPhone,
    accountTag: "Regular Diner",
    initialUdhaar: amount,
  });
  const counterId = RestaurantOmniEngine.getState(businessId).deviceSync?.mirrored?.[diner.id]?.counterId;
  if (counterId && billItemNote.trim()) DukanStoreEngine.updateUdhaarAccount(counterId, { billItemNote }, businessId);
  void StaffActivityEngine.logAction({
    businessId,
    actionType: "UDHAAR_ADDED",
    actionSummary: `Udhaar added for ${diner.name} · ${formatInr(amount, "upToThree")}`,
    amount,
    tableOrRef: diner.name,
  });
  return true;
}
