/** A clean start after trying things out. Accounts, staff and payroll stay; what is cleared stays cleared on every device. */
import { isDatabaseConfigured } from "../../db/client.ts";
import { createInitialState } from "../../utils/restaurantOmniEngine/floor.ts";
import { firstText } from "../accounts/identifiers.ts";
import { provePassword } from "../accounts/proof.ts";
import { accounts } from "../accounts/store.ts";
import { clearStaffActivities } from "../activity/staffActivity.ts";
import { type Call, refuse } from "../http/route.ts";
import { readOmniSnapshot, resetOmniSnapshot } from "../restaurant/snapshots.ts";

export async function resetTestData(call: Call) {
  const { body, tenant: caller } = call;
  const { tenantId } = caller;
  await requireConfirmation(call);

  const isSet = (option: string) => body[option] !== false;
  const options = {
    keepMenu: isSet("keepMenu"),
    clearBills: isSet("clearBills"),
    clearKots: isSet("clearKots"),
    clearUdhaar: isSet("clearUdhaar"),
    clearExpenses: isSet("clearExpenses"),
    clearSuppliers: Boolean(body.clearSuppliers),
    resetTables: isSet("resetTables"),
  };
  // Also a shop that never pushed notes the clearing: its other devices may still bring their test bills.
  await resetOmniSnapshot(tenantId, options, createInitialState(tenantId));
  if (options.clearBills) await clearStaffActivities(tenantId);
  return { message: "Test data cleared cleanly.", state: (await readOmniSnapshot(tenantId))?.state };
}

async function requireConfirmation({ body, request, tenant }: Call): Promise<void> {
  const confirmation = firstText(body, "confirmation");
  if (!confirmation) {
    refuse(400, "CONFIRMATION_REQUIRED", "Enter your account password or type RESET DATA to confirm.");
  }
  if (confirmation.toUpperCase() === "RESET DATA") return;
  const refuseWrong = () => {
    const message = "Incorrect password or confirmation phrase. Type RESET DATA to confirm.";
    return refuse(403, "INVALID_CONFIRMATION", message);
  };
  const account = isDatabaseConfigured ? await accounts().findById(tenant.userId) : undefined;
  const { passwordHash } = account?.user ?? refuseWrong();
  await provePassword(request, { userId: tenant.userId, tenantId: null, passwordHash }, confirmation, refuseWrong);
}
