/** What a locked device is to show. Nothing here reaches the device: it is written down for a program on it. */
import { trimmed } from "../../shared/given.ts";
import { roundPaise } from "../../shared/money.ts";
import { type Refusal, refused } from "../../shared/refused.ts";
import { emiMessages, openOn } from "./collect.ts";
import { isEnded, isOpen, refreshed, withoutLock } from "./contracts.ts";
import type { EmiContract } from "./types.ts";

export interface KioskLock {
  shopName?: string | undefined;
  shopPhone?: string | undefined;
  message?: string | undefined;
  /** 0 counts as none. */
  customBalanceDue?: number | undefined;
}

export const standardLockMessage = "Kripya is mahine ki kisht dukan par jama karwayein. Phone turant unlock ho jayega.";

export type DeviceChanged = { success: true; contract: EmiContract };

export function lockDevice(found: EmiContract, lock: KioskLock, now: number): DeviceChanged | Refusal {
  const contract = refreshed(found, now);
  if (isEnded(contract) || !contract.installments.some(isOpen)) return refused("SETTLED", emiMessages.settled);
  const late = contract.installments.filter(({ status }) => status === "OVERDUE");
  const balance = lock.customBalanceDue || (late[0] ? openOn(late[0]) : contract.remainingBalance);
  const lockedAt = new Date(now).toISOString();
  return {
    success: true,
    contract: {
      ...contract,
      deviceRestrictionState: "LOCKED",
      lockPayload: {
        shopName: trimmed(lock.shopName) ?? "Quenvo Authorized Store",
        shopkeeperPhone: lock.shopPhone?.trim() ?? "",
        balanceDue: roundPaise(balance),
        message: trimmed(lock.message) ?? standardLockMessage,
        lockedAt,
        emergencyNumber: "112",
      },
      updatedAt: lockedAt,
    },
  };
}

export function unlockDevice(found: EmiContract, reason: string | undefined, now: number): DeviceChanged {
  const contract = withoutLock(refreshed(found, now));
  const isLate = contract.installments.some(({ status }) => status === "OVERDUE");
  const notes = reason?.trim() && [contract.notes, `Unlocked: ${reason.trim()}`].filter(Boolean).join(" | ");
  return {
    success: true,
    contract: {
      ...contract,
      deviceRestrictionState: isLate ? "OVERDUE" : "ACTIVE",
      ...(notes && { notes }),
      updatedAt: new Date(now).toISOString(),
    },
  };
}
