/** The counter's copy of the admin PIN's hash. */
import {
  type AdminSecurityPinRecord,
  keepAdminPinCopyBy,
  setAdminSecurityPin as setPin,
} from "../adminSecurityPinEngine.ts";
import { changeCounter, readBooks } from "./books.ts";

keepAdminPinCopyBy("counter", (businessId) => readBooks(businessId || "default"), syncAdminSecurityPinMeta);

export function setAdminSecurityPin(businessId: string, newPin: string, actor = "Owner"): void {
  syncAdminSecurityPinMeta(businessId, setPin(businessId, newPin, actor));
}

export function syncAdminSecurityPinMeta(businessId: string, record: AdminSecurityPinRecord): void {
  changeCounter(businessId, (books) => [
    {
      ...books,
      adminSecurityPinHash: record.pinHash,
      adminSecurityPinLength: record.pinLength,
      adminSecurityPinUpdatedAt: record.updatedAt,
    },
    undefined,
  ]);
}
